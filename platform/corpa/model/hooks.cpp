/*
 * Takes in what the surrounding program provides, such as catalogs, handlers and print functions,
 * and keeps it for the model. Most setters put their argument into the shared state behind
 * `hooks()`, from where the getters read it; objects that are only held go to `kept()`, and the
 * option source has a place of its own. A later call replaces what an earlier one has set, except
 * for empty mark point handlers.
 */
#include "corpa/model/hooks.h"

#include "corpa/model/events.h"
#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "fundora/common.h"
#include "geometry/current_system.h"

namespace model {

namespace {

struct Kept_s {  // given at start-up, needed by nobody today
    std::unique_ptr<cdbProcessControl_i> processControl;
    std::unique_ptr<common::ErrorFeedback_i> errorFeedback;
};
// Created at the first call, so it can be used while other static objects are still being set up.
// Setting an object again destroys the one held before.
Kept_s& kept() {
    static Kept_s data;
    return data;
}

// Answers a reference, so that SetInstance and Instance share one pointer. It is null until set,
// and the source is not owned.
common::Option_i*& optionSource() {
    static common::Option_i* source = nullptr;
    return source;
}

}  // namespace

void options::SetInstance(common::Option_i* source) { optionSource() = source; }
common::Option_i* options::Instance() { return optionSource(); }

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i> callback) {
    geometry::SetSystemCallback(std::move(callback));
}

// The three catalogs are kept as plain pointers: the caller owns them and must keep them alive as
// long as they are set.
void ModelHooks_i::SetProfileCatalogs(::catalogs::ProfileCatalogs_i* catalogs) { hooks().profiles = catalogs; }
void ModelHooks_i::SetMaterialCatalog(::catalogs::MaterialCatalog_i* catalog) { hooks().materials = catalog; }
void ModelHooks_i::SetBoltCatalog(::catalogs::BoltCatalog_i* catalog) { hooks().bolts = catalog; }
::catalogs::ProfileCatalogs_i* ModelHooks_i::GetProfileCatalogs() { return hooks().profiles; }
::catalogs::MaterialCatalog_i* ModelHooks_i::GetMaterialCatalog() { return hooks().materials; }
::catalogs::BoltCatalog_i* ModelHooks_i::GetBoltCatalog() { return hooks().bolts; }

// Neither function is stored or called; the answer only says whether both were given.
bool ModelHooks_i::SetIdleFunctions(int (*add)(int, void (*)()), void (*remove)(void (*)())) { return add && remove; }
void ModelHooks_i::InstallHooks() { Model_i::Get(); }

void ModelHooks_i::SetSessionItemHandler(std::function<void(const std::string&)> handler) { hooks().sessionItem = std::move(handler); }
void ModelHooks_i::SetPrintFunctions(PrintFn_t messages, PrintFn_t errors) {
    hooks().messages = std::move(messages);
    hooks().errors = std::move(errors);
}
void ModelHooks_i::SetViewLog(int on) { hooks().viewLog = on != 0; }
void ModelHooks_i::SetSolidErrorHandler(std::function<int(int)> handler) { hooks().solidError = std::move(handler); }
void ModelHooks_i::SetProcessControl(std::unique_ptr<cdbProcessControl_i> control) { kept().processControl = std::move(control); }
void ModelHooks_i::SetErrorFeedback(std::unique_ptr<common::ErrorFeedback_i> feedback) { kept().errorFeedback = std::move(feedback); }
void ModelHooks_i::SetPhaseStatusHandler(std::function<int()> handler) { hooks().phaseStatus = std::move(handler); }

// An empty handler leaves the present one in place, so either can be set alone, but none can be
// removed this way.
void ModelHooks_i::SetMarkPointHandlers(MarkPoints_t popMarks, MarkPoints_t scribing) {
    if (popMarks) hooks().popMarks = std::move(popMarks);
    if (scribing) hooks().scribing = std::move(scribing);
}
// Without a handler the answer is 0 and `points` stays as it is; calling an empty std::function
// would throw.
int ModelHooks_i::GetPopMarkPoints(int part, std::vector<Vector_c>& points) {
    return hooks().popMarks ? hooks().popMarks(part, points) : 0;
}
int ModelHooks_i::GetScribingPoints(int part, std::vector<Vector_c>& points) {
    return hooks().scribing ? hooks().scribing(part, points) : 0;
}

}  // namespace model
