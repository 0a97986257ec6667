#pragma once

// The roads from the analysis library back into the application.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "calvix/loads.h"
#include "calvix/results.h"
#include "calvix/settings.h"
#include "corpa/records/object.h"
#include "geometry/plain.h"

class selFilter_c;
namespace catalogs {
class ProfileManager_i;
}
namespace analysis {

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>);  // null: a private system again

class AnalysisModel_i;

class AnalysisCB_i {  // registered once, kept for the life of the process. The order of the operations is fixed
public:
    static bool RegisterAnalysisCB(AnalysisCB_i*);  // false for null

    virtual ~AnalysisCB_i() = default;
    virtual selFilter_c* NewSelectFilter() = 0;
    virtual void ResetSelectCursor() = 0;
    virtual int FetchNextSelected(int* id, int* type, int* sub) = 0;  // 0 at the end
    virtual int GetViewCamera(Vector_c& min, Vector_c& max) = 0;      // the work area of the current view, global; 0 without a view
    virtual std::string GetLabelText(const std::string& key) = 0;
    virtual void ClearInfo() = 0;
    virtual std::string DrawingsOp07(int object, int kind, int) = 0;
    virtual int SetAnalysisStateWord(int) = 0;
    virtual void ShowInfoText(const std::string& group, const std::string& key, const std::string& argument) = 0;
    virtual std::string GetCurrentLanguage() = 0;  // "ENGLISH"
    virtual bool DrawingsOp76(const std::string& name, int object, std::string&) = 0;
    virtual int RunPlugin(const std::string& name, int) = 0;
    virtual int DisplayQuestionDialog(const std::string (&texts)[10]) = 0;
    virtual AnalysisModel_i* GetCurrentAnalysisModel() = 0;
    virtual int ReadAilFile(const std::string& path, int) = 0;
    // Profiles that an engine proposes: one by one and then shown, or all at once. Each part has its design group.
    virtual int ExportAnalysisModelObjects(const Ids_t& parts, const std::vector<std::string>& groups) = 0;
    virtual int GetAnalysisModelValue(int key, const std::string& profile) = 0;
    virtual int CollectAnalysisObjects(const Ids_t& parts, const std::vector<std::string>& profiles,
                                       const std::vector<std::string>& groups) = 0;
    virtual int CreatePartFromPoints(const Vector_c&, const Vector_c&, const std::string& profile, const std::string& material) = 0;
    virtual void ShowInfo(const std::string& group, const std::string& key) = 0;
    virtual std::string GetUserName() = 0;
    virtual int ShowLogFile(const std::string& name, int) = 0;
    virtual void ShowMessage1Dialog(const std::string& group, const std::string& key, const std::string& argument, int) = 0;
    virtual void ShowErrorDialog(int code, const std::string& text, int) = 0;
    virtual bool CatalogFileAction(catalogs::ProfileManager_i*, int kind) = 0;
};
AnalysisCB_i* callbacks();  // null until one is registered

struct ModelCallbacks_s {  // set when a building model is opened; each may be empty
    std::function<int()> currentModel;
    std::function<bool(int)> setCurrentModel;
    std::function<bool(AnalysisModel_i*)> modelCreated;
    std::function<bool(int)> modelChanged, modelDeleted;
    std::function<bool(const ImportedMember_s&)> importedMember;
    std::function<bool()> autoRefresh;
    std::function<void(int model, int n)> partCount, loadCount, warningCount;
    std::function<Ids_t()> displayedModels;
    std::function<bool(int)> isDisplayed;
    std::function<void(int, bool)> setDisplayed;
    std::function<bool(GeometryDefaults_s&)> geometryDefaults;
    // By which load combinations of a design code are generated today
    std::function<bool(int code, std::vector<vamCombinationFactor_t>&, vamCombinationGenerationParameters_t&)> combinationFactors;
    std::function<bool(const std::string& filter, int part)> passesFilter;    // a selection filter by its name
    std::function<int(int code, int value, const char* text)> engineMessage;  // writes texts into the log. To code 101: 0 cancels
    std::function<bool(AnalysisModel_i*, bool selectedOnly)> resultView;      // opens it
    std::function<void()> closeResultView;
};

}  // namespace analysis
