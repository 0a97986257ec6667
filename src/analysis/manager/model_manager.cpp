#include "analysis/manager/model_manager.h"

#include "calvix/analysis.h"

namespace {
int current = 0;  // the active analysis model
}

int analysisGetCurrentModelId() { return current; }
bool analysisSetCurrentModelId(int id) { return current = id, true; }

analysis::AnalysisModel_i* analysisGetCurrentModel() {
    analysis::ModelSet_i* const models = analysis::Analysis_i::Get()->GetModelSet();
    return models && current ? models->Get(current) : nullptr;
}

bool analysisOnModelCreated(analysis::AnalysisModel_i* model) {
    if (model) current = model->GetId();  // the user goes on with it
    return true;
}
bool analysisOnModelDeleted(int id) {
    if (id == current) current = 0;
    return true;
}
void analysisManagerModelClosed() { current = 0; }
