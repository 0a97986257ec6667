#pragma once

// The object behind the exports that speak of the model as a whole: most exports of core_exports.cpp hand their record to the interface
// that is current, the one made last. The first one lives as long as the process; one that is made for a while answers some calls in a
// way of its own.

#include "openapi/model/object_records.h"

struct dotEnumerateObjectsRecord_s;
struct dotSolidRecord_s;
struct dotIntersectionSolidRecord_s;

struct dotTransformationPlaneRecord_s {
    geoMatrix4x3_t toLocal, toGlobal;  // mode 2 takes origin, x point and plane point from the first nine numbers
    int32_t mode;                      // 1 the current work plane, 2 that of three points
    int32_t result;
};
static_assert(sizeof(dotTransformationPlaneRecord_s) == 200);

struct dotIntersectionPointsRecord_s {
    int32_t id, gap;
    Vector_c plane[3];  // origin, x point, plane point
    int32_t reserved[2];
    dotPointColumns_t points;
    int32_t next;    // the first point wanted; moves on
    int32_t status;  // 1 these were the last, 3 there are more
};
static_assert(sizeof(dotIntersectionPointsRecord_s) == 2472);

struct dotProjectInfoRecord_s {
    char first[80], texts[11][82];
    char synchronisationFolder[256], synchronisationServer[256];
    char guid[64];  // only told
};
static_assert(sizeof(dotProjectInfoRecord_s) == 1558);

struct dotModelInfoRecord_s {
    char folder[1024], name[256];
    double north;      // degrees
    int32_t mode;      // 0 tells of the open model, else opens the one in the folder
    int32_t autosave;  // there is an autosaved version; or: open that one
    int32_t version, isShared;
};
static_assert(sizeof(dotModelInfoRecord_s) == 1304);

struct dotDatabaseVersionRecord_s {
    char folder[1024], name[280];
    int32_t first, second;
};
static_assert(sizeof(dotDatabaseVersionRecord_s) == 1312);

struct dotNewModelRecord_s {
    char folder[1024], name[276];
    int32_t isShared;
};
static_assert(sizeof(dotNewModelRecord_s) == 1304);

struct dotWebModelRecord_s {
    int32_t word;
    char file[512], text[1024];
    int32_t result;
};
static_assert(sizeof(dotWebModelRecord_s) == 1544);

struct dotSaveOperationRecord_s {
    int32_t operation;  // 0 save, 1 open the folder, 2 save without telling anybody, 3 exit
    char folder[1024];
};

struct dotProgressBarRecord_s {
    int32_t operation;  // 1 show, 2 close, 3 update, 4 ask
    int32_t maximum;
    char title[128], message[128], button[128], progress[128];
    int32_t position, isCancelled;
};
static_assert(sizeof(dotProgressBarRecord_s) == 528);

struct dotAdvancedOptionRecord_s {
    char name[256];
    int32_t type;  // 0 boolean, 1 integer, 2 text, 3 double; 4 back to the default
    int32_t boolean, integer;
    char text[81], gap[3];
    double number;
    int32_t chunk;  // of the text, see GetAdvancedOption
    int32_t gap2;
};
static_assert(sizeof(dotAdvancedOptionRecord_s) == 368);

struct dotModstampRecord_s {
    char key[80], value[80];
    int32_t mode;  // 0 set, 1 get
};

struct dotModificationStampRecord_s {
    int32_t first, second;
};

struct dotPartMarkRecord_s {
    int32_t id;
    char reserved[68], mark[80];
};
static_assert(sizeof(dotPartMarkRecord_s) == 152);

struct dotIdentifierByGuidRecord_s {
    int32_t id, second;
    char reserved[64], guid[64];
};
static_assert(sizeof(dotIdentifierByGuidRecord_s) == 136);

struct dotReportRecord_s {
    int32_t isOfSelected;
    char reportTemplate[128], file[512], titles[3][128];
};
static_assert(sizeof(dotReportRecord_s) == 1028);

struct dotNCRecord_s {
    int32_t isOfSelected;
    char settings[128];  // their name
    int32_t flag;
    char text2[128];
    int32_t listType;  // -1: NC files
    char file[256], folder[512];
};
static_assert(offsetof(dotNCRecord_s, folder) == 524);

struct dotProfileDataRecord_s {
    int32_t type, gap;
    double values[10];
    int32_t words[12];
    char profile[128], shown[128];  // as it is stored, and in the user's units
};
static_assert(sizeof(dotProfileDataRecord_s) == 392);

struct dotTypeRecord_s {
    dotIdentifier_t object;
    dotObjectType_t type;
};

struct dotSharingRecord_s;

using dotMacroCallback_t = int (*)(int code);

class dotPluginInterface_c {  // of the model, and of other parts of the programming interface
public:
    virtual ~dotPluginInterface_c() = default;
};

class dotPluginInterface_ci : public dotPluginInterface_c {  // answers are 0 when nothing was done
public:
    dotPluginInterface_ci();  // is current from now on
    ~dotPluginInterface_ci() override;
    dotPluginInterface_ci(const dotPluginInterface_ci&) = delete;
    dotPluginInterface_ci& operator=(const dotPluginInterface_ci&) = delete;

    // Named values, for interfaces that know what to do with them: this one tells nothing.
    virtual int SetIntValue(const char* name, int) { return name != nullptr; }
    virtual int GetIntValue(const char*, int*) { return 0; }
    virtual int SetDoubleValue(const char* name, double) { return name != nullptr; }
    virtual int GetDoubleValue(const char*, double*) { return 0; }
    virtual int SetStringValue(const char* name, const char*) { return name != nullptr; }
    virtual int GetStringValue(const char*, char*) { return 0; }

    // The program
    virtual int GetEnvironmentString(const char& option, char& out);  // 256 bytes
    virtual int GetCurrentProgramVersion(char& out);
    virtual int GetCurrentUser(char& out);
    virtual int GetCurrentCommand(int32_t& out) {
        out = 0;
        return 1;
    }
    virtual int GetAdvancedOption(dotAdvancedOptionRecord_s&);  // texts in chunks of 80 bytes, whose number goes in; out: 1 there are more
    virtual int SetAdvancedOption(dotAdvancedOptionRecord_s&);  // texts in chunks: ±1 the first, below 0 the last
    virtual int DisplayPrompt(const char&);
    virtual int ProgressBarOperation(dotProgressBarRecord_s&);
    virtual int RunMacroWithCallback(const char* name, dotMacroCallback_t);

    // The open model
    virtual int CommitChanges(const char* comment);
    virtual int GetCurrentModelDirectory(char& out);
    virtual int GetSetModelInfo(dotModelInfoRecord_s&);
    virtual int GetProjectInfo(dotProjectInfoRecord_s&);
    virtual int ModifyProjectInfo(dotProjectInfoRecord_s&);
    virtual int GetDataBaseVersionInfoFromModel(dotDatabaseVersionRecord_s&);
    virtual int CreateEmptyModel(dotNewModelRecord_s&);
    virtual int SaveOperation(dotSaveOperationRecord_s&);
    virtual int SharingOperation(dotSharingRecord_s&);
    virtual int SaveAsWebModel(dotWebModelRecord_s&);
    virtual int GetModificationStamp(dotModificationStampRecord_s&);
    virtual int GetModificationStampGuid(char& out);  // 39 bytes
    virtual int GetWriteOutStampGuid(char& out);
    virtual int GetSetModstamp(dotModstampRecord_s&);

    // Work plane
    virtual int GetTransformationPlane(dotTransformationPlaneRecord_s&);
    virtual int SetTransformationPlane(dotTransformationPlaneRecord_s&);

    // Objects
    virtual int GetDotType(dotTypeRecord_s&);
    virtual int GetIdentifierByGUID(dotIdentifierByGuidRecord_s&);
    virtual int GetFatherComponent(int id, int32_t& out);
    virtual int DeleteObject(dotIdentifier_t&);
    virtual int EnumerateObjects(dotEnumerateObjectsRecord_s&);
    virtual int ObjectMatchesToFilter(dotIdentifier_t&, const char& filter);
    virtual int CompareTwoObjects(dotIdentifier_t&, dotIdentifier_t&);  // as numbering does
    virtual int GetPartMark(dotPartMarkRecord_s&);
    virtual int GetCoordinateSystem(int32_t& id, Vector_c& threePoints);
    virtual int GetColorRepresentationForObject(int32_t& id, double& fourComponents);  // red, green, blue, opacity; to 1
    virtual int GetMaterialProperties(const char& material, double& elasticity, double& poisson);
    virtual int GetProfileData(int id, dotProfileDataRecord_s&);
    virtual int GetSolid(dotSolidRecord_s&);
    virtual int GetIntersectionSolid(dotIntersectionSolidRecord_s&);
    virtual int GetIntersectionPoints(dotIntersectionPointsRecord_s&);

    // What comes of the model
    virtual int CreateReport(dotReportRecord_s&);
    virtual int DisplayReport(const char& file);
    virtual int CreateNC(dotNCRecord_s&);
    virtual int StartCustomComponentCreation(int32_t& number);
};

dotPluginInterface_ci* GetCurrentPluginInterface();  // null, and an assertion, before the start
