/*
 * Holds the pointers to the application's two callback objects and hands out a neutral object with
 * the default answers while none is registered. Pointers and buffers are function-local statics,
 * so they exist at first use, even if registration runs during static initialisation elsewhere.
 */
#include "corpa/model/callbacks.h"

#include "corpa/model/analysis_callbacks.h"
#include "corpa/records/component_input.h"

namespace model {

namespace {

ModelCB_i*& registered() {
    static ModelCB_i* object = nullptr;
    return object;
}
ModelAnalysisCB_i*& registeredAnalysis() {
    static ModelAnalysisCB_i* object = nullptr;
    return object;
}
macroInput_t& inputBuffer() {
    static macroInput_t buffer;
    return buffer;
}

}  // namespace

bool ModelCB_i::RegisterModelCB(ModelCB_i* object) {
    // Null leaves an earlier registration in place; a second object replaces the first.
    if (object) registered() = object;
    return object;
}
bool ModelCB_i::IsRegistered() { return registered(); }

ModelCB_i& callbacks() {
    static ModelCB_i neutral;
    return registered() ? *registered() : neutral;
}

macroInput_t& ModelCB_i::MacroInputBuffer() { return inputBuffer(); }
macroInput_t& ModelCB_i::MacroInputClear() { return inputBuffer() = {}; }
macroParamList_t& ModelCB_i::MacroParamListFree() {
    static macroParamList_t list;
    // The one list is emptied at each call, so earlier contents are lost.
    return list = {};
}

bool ModelAnalysisCB_i::RegisterModelAnalysisCB(ModelAnalysisCB_i* object) {
    if (object) registeredAnalysis() = object;
    return object;
}
ModelAnalysisCB_i& analysisCallbacks() {
    static ModelAnalysisCB_i neutral;
    return registeredAnalysis() ? *registeredAnalysis() : neutral;
}

}  // namespace model
