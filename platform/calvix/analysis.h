#pragma once

// The analysis library: analysis models of the building model. analysis::Analysis_i::Get()->Name(…). User-interface thread only.

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "calvix/callbacks.h"
#include "calvix/engines.h"
#include "calvix/model.h"
#include "corpa/model/analysis_callbacks.h"

class ToolFile_c;
namespace model {
class Model_i;
class ModelCoCreator_i;
}  // namespace model
namespace productmodel {
class StructuralPM_i;
}
namespace common {
struct Option_i;
}
namespace catalogs {
class ProfileCatalogs_i;
}

struct AnalysisProperties_s {  // what component commands set in one call
    int analysisType = 8, analysisClass = 0, memberAxis = 3, keepAxis = 0;
    std::string designGroup;
};
struct AnalysisProperties2_s {
    Restraint_s start, end;
    Vector_c startOffset, endOffset;
};

namespace analysis {

struct ModelAdapter_c {  // the roads into the model; not owned. False for null
    static bool Register(model::Model_i*, model::ModelCoCreator_i*, productmodel::StructuralPM_i*);
};
struct ProfileAdapter_c {
    static bool Register(catalogs::ProfileCatalogs_i*);
};
namespace options {
bool SetInstance(common::Option_i*);  // asked at each use
}

class ModelSet_i {
public:
    Ids_t GetIds();  // ascending
    AnalysisModel_i* Get(int id);
    AnalysisModel_i* GetPartDefaults(int = 0);     // a model that holds the defaults of new analysis parts
    int FindByName(const std::string&);            // 0 none
    int Insert(std::unique_ptr<AnalysisModel_i>);  // 0: its name is empty or taken
    bool Delete(int id);
    int Copy(int id);
};

class Analysis_i : public AnalysisEngines_i {
public:
    static Analysis_i* Get();  // never null

    void SetLanguage(int);
    std::string GetStaleFile();  // left by a crashed run; usually there is no such file
    ModelCallbacks_s& Callbacks();
    void BeginCallbacks();  // around their assignment
    void EndCallbacks();

    // The building model
    void OpenModels();
    void CloseModels();
    void ReleaseCurrentModelData();  // what is computed and shown
    void BeforeSave();               // these two before the building model is written
    void FlushResults(bool systemSave);

    ModelSet_i* GetModelSet();                    // null only when no building model is open
    std::unique_ptr<AnalysisModel_i> NewModel();  // in no list yet
    int GetActiveModel();
    bool SetActiveModel(int);
    int GetLoadModellingCode();
    bool SetLoadModellingCode(int);

    std::unique_ptr<coAnalysisPart_c> NewPart();
    void SetPartDefaultsCallback(std::function<bool(int analysisPart, bool copyFromDefaults)>);  // asked for each new analysis part
    std::string GetNextSection(const std::string& name, bool smaller);                           // of the same series; empty at its end

    // Results
    bool OpenTransfer(const AnalysisModel_i*, const std::string& name, int value, PositionCallback_t);
    void CloseTransfer();
    void NotifyObject(int event, int id);
    int DeleteResults(int model, int object);  // how many; object 0: all
    int GetResultPositions(Result_s&, std::vector<double>&, int count = 20);
    int QueryResult(Result_s&);  // 1 found
    int InsertResult(int type, int member, const std::string& guid, int loadCase, double position, double x, double y, double z,
                     int valueType, double value);
    void CloseLog();
    void StartLog();
    std::string GetLogPath();
    // At once on the disk, and to the session log. Where no log was started only the session log gets it, and of that only problems.
    void WriteLog(const std::string& line, bool isProblem = false);
    bool WriteDatabaseDump(int model);
    bool WriteGeometryDump(int model);
    bool CompareGeometryDump(int model, const std::string& reference);  // true: equal

    // Others
    bool ModifyPartProperties(int part, int type, const AnalysisProperties_s&, const AnalysisProperties2_s&);

    // What the model library asks
    int GetObjectNumber(int id);  // place of its analysis model, for colours
    bool GetResultValue(int kind, int part, double&);
    std::string GetDesignGroup(int part);
    std::string GetGroupText(int part);  // the same; without one its name and profile
    Ids_t GetAnalysisPartsOf(int physicalPart);
    int GetPhysicalPartOf(int analysisPart);
    void FreezePart(db_analysis_part_s&, bool on);  // it stays where it is, whatever its physical part does
    bool CopyProperties(int fromPart, int toPart);  // to a piece that was cut off
    void PartsCopied(std::span<const model::CopiedParts_s>);
    bool IsGroundFound(int analysisPart);  // the library looks for it, and no user has decided
    bool PartsCombined(int kept, int gone);
    void PartTurned(int part, const geoMatrix4x3_t& by, bool runsBack);  // runsBack: its ends have changed places
    Ids_t GetPartLoads(int part);
    Ids_t GetLoadParts(int load);
    std::vector<Vector_c> GetObjectPoints(int analysisObject);
    bool HasModels();
    bool IsInModel(int part, int analysisModel);  // 0: in any
    std::string GetModelName(int analysisModel);
    bool GetText(int analysisObject, const std::string& property, std::string&);
    void MarkOutOfDate(std::span<const int>);

    // The same by the numbers of model::ModelAnalysisCB_i
    int AnalysisOp01(int id) { return GetObjectNumber(id); }
    bool AnalysisOp02(int kind, int part, double& value) { return GetResultValue(kind, part, value); }
    std::string AnalysisOp03(int part) { return GetDesignGroup(part); }
    Ids_t AnalysisOp04(int physicalPart) { return GetAnalysisPartsOf(physicalPart); }
    int AnalysisOp05(int analysisPart) { return GetPhysicalPartOf(analysisPart); }
    bool AnalysisOp06(int fromPart, int toPart) { return CopyProperties(fromPart, toPart); }
    bool AnalysisOp07(int kept, int gone) { return PartsCombined(kept, gone); }
    Ids_t AnalysisOp08(int part) { return GetPartLoads(part); }
    Ids_t AnalysisOp09(int load) { return GetLoadParts(load); }
    std::vector<Vector_c> AnalysisOp10(int analysisObject) { return GetObjectPoints(analysisObject); }
    bool AnalysisOp11() { return HasModels(); }
    bool AnalysisOp12(int part, int analysisModel) { return IsInModel(part, analysisModel); }
    std::string AnalysisOp13(int analysisModel) { return GetModelName(analysisModel); }
    int AnalysisOp14() { return GetLoadModellingCode(); }
    bool AnalysisOp15(int code) { return SetLoadModellingCode(code); }
    bool AnalysisOp16(int analysisObject, const std::string& property, std::string& text) {
        return GetText(analysisObject, property, text);
    }
    void AnalysisOp17(std::span<const int> ids) { MarkOutOfDate(ids); }

private:
    Analysis_i() = default;
};

}  // namespace analysis
