/*
 * Lets clients read and change analysis models through exported functions that take flat records.
 * Each function passes its record and a handler to dotAdServe or dotAdServeModel; the handler
 * finds the model, does the work and returns 1 or 0 in most cases. write copies a model into a
 * record and read copies the settings back, so a new field usually needs a line in both. Changes
 * to an existing model take effect through Commit, a new one through Insert into the model set.
 */
#include "openapi/analysis/analysis_model_exports.h"

#include "analysis/manager/lock_files.h"
#include "analysis/manager/model_manager.h"

namespace {

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }
bool isPartDefaults(const dotAdHead_t& head) { return dotRead(head.modelName) == dotAdPartDefaults; }

// The name wins; the id counts only when the name is empty. With neither, the answer is null,
// which the callers turn into 0.
analysis::AnalysisModel_i* modelOf(const dotAdHead_t& head) {
    if (*head.modelName) return dotAdGetAnalysisModel(head.modelName);
    return head.object.id > 0 ? library().GetModelSet()->Get(head.object.id) : nullptr;
}

void write(analysis::AnalysisModel_i& model, dotAdModelRecord& r) {
    dotWrite(r.head.modelName, model.GetName());
    r.head.object = {model.GetId(), 0, {}};
    r.creationMethod = model.GetCreationMethod();
    dotWrite(r.modelFilter, model.GetModelFilter());
    r.analysisMethod = model.GetAnalysisMethod();
    dotWrite(r.engine, model.GetEngine());
    r.modelMerge = model.GetModelMerge();
    r.iterationCount = model.GetIterationCount();
    r.integerSetting = model.GetIntegerSetting();
    r.iterationAccuracy = model.GetIterationAccuracy();
    r.transferValue = model.GetTransferValue();
    model.CheckStatus(r.status);
    dotWrite(r.problem, model.GetRunProblem());
    r.resultsFrozen = model.GetResultsFrozen();
    r.physicalFrozen = model.GetPhysicalFrozen();
    r.secondaryAutodetect = model.GetSecondaryAutodetect();
    dotWrite(r.secondaryFilter, model.GetSecondaryFilter());
    r.secondaryKeepAxis = model.GetSecondaryKeepAxis();
    r.doubleSetting1 = model.GetDoubleSetting1();
    r.doubleSetting2 = model.GetDoubleSetting2();
    r.curvedMode = model.GetCurvedMode();
    r.twinProfiles = model.GetTwinProfiles();
    r.memberAxisLocation = model.GetMemberAxisLocation();
    r.releaseByAutoJoint = model.GetReleaseByAutoJoint();
}

// The record is not const because transferValue goes the other way: the caller gets the model's
// value back. modelMerge, status and problem are not taken from the record.
void read(dotAdModelRecord& r, analysis::AnalysisModel_i& model) {
    model.SetName(dotRead(r.head.modelName));
    model.SetCreationMethod(r.creationMethod);
    model.SetModelFilter(dotRead(r.modelFilter));
    model.SetAnalysisMethod(r.analysisMethod);
    const std::string engine = dotRead(r.engine);
    // An empty engine name keeps the engine that the model has. EngineChanged comes after
    // SetEngine so that it meets the new engine, and it also runs without a change of engine while
    // the model has no design code.
    const bool isOther = !engine.empty() && engine != model.GetEngine();
    if (isOther) model.SetEngine(engine);
    if (isOther || !model.GetDesignCode(1)) library().EngineChanged(model);
    model.SetIterationCount(r.iterationCount);
    model.SetIntegerSetting(r.integerSetting);
    model.SetIterationAccuracy(r.iterationAccuracy);
    r.transferValue = model.GetTransferValue();
    model.SetResultsFrozen(r.resultsFrozen);
    model.SetPhysicalFrozen(r.physicalFrozen);
    model.SetSecondaryAutodetect(r.secondaryAutodetect);
    model.SetSecondaryFilter(dotRead(r.secondaryFilter));
    model.SetSecondaryKeepAxis(r.secondaryKeepAxis);
    model.SetDoubleSetting1(r.doubleSetting1);
    model.SetDoubleSetting2(r.doubleSetting2);
    model.SetCurvedMode(r.curvedMode);
    model.SetTwinProfiles(r.twinProfiles);
    if (r.memberAxisLocation) model.SetMemberAxisLocation(r.memberAxisLocation);  // 0 is what programs send that don't know the field
    model.SetReleaseByAutoJoint(r.releaseByAutoJoint);
}

int selectModel(dotAdModelRecord& r) {
    analysis::AnalysisModel_i* const model = isPartDefaults(r.head) ? nullptr : modelOf(r.head);
    if (!model) return 0;
    // Comes before write so that the record shows the refreshed model.
    model->Refresh();
    library().SelectEngine(model->GetEngine());
    write(*model, r);
    return 1;
}

int insertModel(dotAdModelRecord& r) {
    if (isPartDefaults(r.head)) return 0;  // such a model would never be found
    std::unique_ptr<analysis::AnalysisModel_i> fresh = library().NewModel();
    read(r, *fresh);
    return library().GetModelSet()->Insert(std::move(fresh)) > 0;  // which also takes the parts that it is made of
}

int modifyModel(dotAdModelRecord& r) {
    // Only the name finds the model here; head.object is not looked at. As read sets the name from
    // the same field, this call can't rename a model.
    analysis::AnalysisModel_i* const model = isPartDefaults(r.head) ? nullptr : dotAdGetAnalysisModel(r.head.modelName);
    if (!model) return 0;
    read(r, *model);
    const bool isDone = model->Commit();
    // Sent whether or not Commit succeeded; the caller learns the outcome from isDone.
    analysisOnModelChanged(model->GetId());
    return isDone;
}

int deleteModel(dotAdHead_t& head) {
    const int id = isPartDefaults(head) ? 0 : library().GetModelSet()->FindByName(dotRead(head.modelName));
    // The lock file belongs to the active model, so for another model it is left alone. An id of 0
    // stands for no such model, and nothing is deleted.
    if (id && id == library().GetActiveModel()) analysisRemoveLockFile(dotRead(head.modelName));
    return id && library().GetModelSet()->Delete(id);
}

int changeObjects(dotAdModelObjectOperationRecord& r) {
    analysis::AnalysisModel_i* const model = isPartDefaults(r.head) ? nullptr : modelOf(r.head);
    if (!model) return 0;
    switch (r.operation) {
        case 1: return model->AddObjects({r.member.id}, true);
        case 2: return model->RemoveObjects({r.member.id}, true);
        default: return 0;
    }
}

int selectRule(analysis::AnalysisModel_i& model, dotAdConnectivityRuleRecord& r) {
    const std::vector<ConnectivityRule_s> rules = model.GetConnectivityRules();
    // A position outside the list, such as 3 or -1 with three rules, gives a default rule and
    // still returns 1, so the result does not tell where the list ends.
    const int i = r.head.object.id;
    const ConnectivityRule_s rule = i >= 0 && i < std::ssize(rules) ? rules[i] : ConnectivityRule_s();
    dotWrite(r.group1, rule.group1);
    dotWrite(r.group2, rule.group2);
    r.status = rule.status;
    r.distance = rule.distance;
    r.linkage1 = rule.linkage1;
    r.linkage2 = rule.linkage2;
    return 1;
}

}  // namespace

int DotAnalysisExportGetActiveAnalysisModel(dotAdHead_t* record) {
    return dotAdServe(
        [](dotAdHead_t& head) {
            head.object = {library().GetActiveModel(), 0, {}};
            return 1;
        },
        record);
}

int DotAnalysisExportSetActiveAnalysisModel(dotAdHead_t* record) {
    return dotAdServe(
        [](dotAdHead_t& head) {
            analysis::AnalysisModel_i* const model = isPartDefaults(head) ? nullptr : modelOf(head);
            // The null check has to come first, as the id is read from the model.
            return model && library().SetActiveModel(model->GetId());
        },
        record);
}

int DotAnalysisExportSelectAnalysisModel(dotAdModelRecord* record) { return dotAdServe(selectModel, record); }
int DotAnalysisExportInsertAnalysisModel(dotAdModelRecord* record) { return dotAdServe(insertModel, record); }
int DotAnalysisExportModifyAnalysisModel(dotAdModelRecord* record) { return dotAdServe(modifyModel, record); }
int DotAnalysisExportDeleteAnalysisModel(dotAdHead_t* record) { return dotAdServe(deleteModel, record); }
int DotAnalysisExportAnalysisModelObjectOperation(dotAdModelObjectOperationRecord* record) { return dotAdServe(changeObjects, record); }

int DotAnalysisExportSelectAnalysisModelConnectivityRule(dotAdConnectivityRuleRecord* record) {
    // dotAdServeModel hands the handler a model besides the record, so selectRule does no lookup
    // of its own.
    return dotAdServeModel(selectRule, record);
}
