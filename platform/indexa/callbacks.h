#pragma once

// What the catalogs ask of the system: messages and label texts. The numbered relays lead to operations of the model library.

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "geometry/plain.h"

class coCommonObject_c;

namespace catalogs {

class ProfileCatalogsCB_i {
public:
    static bool RegisterProfileCatalogsCB(ProfileCatalogsCB_i*);  // not owned; false for null

    virtual ~ProfileCatalogsCB_i() = default;
    virtual void ShowInfo(const std::string& group, const std::string& key) = 0;
    virtual void ShowPromptText(const std::string& group, const std::string& key, const std::string& argument) = 0;
    virtual void ShowMessage1Dialog(const std::string& group, const std::string& key, const std::string& argument, int flag) = 0;
    virtual void ShowMessageDialog(const std::string& group, const std::string& key) = 0;
    virtual int ModelOp19() = 0;                           // NextObjectId
    virtual geoTransformation_t ModelOp18(int plane) = 0;  // GetPlaneTransformation
    virtual int ModelOp09(int database) = 0;               // SetCurrentDatabase
    virtual coCommonObject_c* CoCreatorOp34(const std::string& name) = 0;
    virtual coCommonObject_c* CoCreatorOp01(const std::string& name) = 0;
    virtual std::string GetLabelText(const std::string& key) = 0;
    virtual bool ReadAilFile(const std::string& path) = 0;
    virtual int ModelOp15() = 0;  // GetEditContext
    virtual void* GetStructuralModelRecord(void* result) = 0;
    virtual int ModelOp07(int id) = 0;          // dbGetObjectType
    virtual std::string ModelOp08(int id) = 0;  // GetGuidText
    virtual bool ModelOp06(int id) = 0;         // IsKnownObject
    virtual void SplitFilterValues(const std::string& text, std::vector<std::string>&) = 0;
    virtual void ShowNumberedPrompt(int number) = 0;
    virtual void ShowMessageByKey(const std::string& group, const std::string& key, bool error) = 0;
    virtual std::string ModelOp12(std::span<const double>) = 0;            // FormatList
    virtual bool ModelOp11(const std::string&, std::vector<double>&) = 0;  // ParseList
    virtual int ModelOp10() = 0;                                           // GetCurrentDatabase
    virtual std::string ModelOp04(const std::string&) = 0;                 // ProfileToCurrent
    virtual std::string ModelOp03(const std::string&) = 0;                 // ProfileToInternal
    virtual std::string ModelOp05(const std::string&) = 0;                 // ConvertProfileName
    virtual std::string ModelOp02With50(int id, int hint) = 0;             // GetText
    virtual int ModelOp13(const std::string& guid) = 0;                    // GetObjectByGuid
    virtual bool ModelOp20(const char* comment) = 0;                       // CommitChanges
    virtual int ModelOp16(int context) = 0;                                // SetEditContext
    virtual void ShowPromptText2(const std::string& group, const std::string& key, const std::string& argument) = 0;
    virtual int ModelOp21(int id) = 0;  // GetPhaseOfObject
    virtual bool ModelOp01() = 0;       // IsModelOpen
    virtual int ModelOp22() = 0;        // GetCurrentSketch
};

}  // namespace catalogs
