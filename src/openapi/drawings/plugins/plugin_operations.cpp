#include "openapi/drawings/plugins/plugin_operations.h"

#include "fundora/log.h"
#include "openapi/drawings/object_handler.h"
#include "openapi/drawings/plugins/drawing_plugins.h"
#include "openapi/drawings/plugins/plugin_manager.h"
#include "plana/scopes.h"

namespace {

drawings::Drawings_i& plana() { return dotGrLibrary(); }
grpluManager_c& manager() { return grpluGetManager(); }
grpluRunFinished_t runFinished = nullptr;

bool runInItsView() {
    const drawings::ViewScope view(manager().GetInputView());
    return manager().RunPlugin();
}

bool insertAndRun() {
    constexpr int keepOne = 8;
    const drawings::EventScope batch;
    for (const int code : {GR_E_VIEW_FRAME, GR_E_VIEW_CONTENT, GR_E_REBUILD}) plana().SetEventMode(code, keepOne);
    if (!manager().InsertPluginObject()) return false;
    if (std::string dialog; manager().GetPluginDialog(manager().GetPluginName(), dialog))
        manager().SetAttributesFromODTreeDialogValues(dialog, 0);
    manager().StartPlugin();  // with the values of its object
    return runInItsView();
}

struct ActiveObject_s {  // one that is there: the next run would delete it if it stayed active
    explicit ActiveObject_s(int id) { manager().ActivatePluginObject(id); }
    ~ActiveObject_s() { manager().ResetDefineInput(); }
    ActiveObject_s(const ActiveObject_s&) = delete;
    ActiveObject_s& operator=(const ActiveObject_s&) = delete;
};

bool runAgain(int id) {
    const ActiveObject_s active(id);
    manager().StartPlugin();
    return runInItsView();
}

}  // namespace

// --- New ones ----------------------------------------------------------------------------------------------

bool grpluRunPlugin(const std::string& plugin) {
    if (!qzAssert(!manager().GetPluginDefineInputRunning(), "We should never have another plugin DefineInputRunning.")) return false;
    manager().StartDefineInput(plugin);
    if (!manager().StartPlugin()) return false;
    manager().SetPluginDefineInputRunning(true);
    const bool isCalled = manager().CallDefineInput();
    if (!isCalled) manager().SetPluginDefineInputRunning(false);  // nobody would end it
    return isCalled;
}

bool grpluRunDefinedPlugin() {
    if (!qzAssert(!manager().GetPluginDefineInputRunning(), "Running a new plugin while DefineInput is still supposedly in progress"))
        manager().SetPluginDefineInputRunning(false);
    const bool isDone = insertAndRun();
    plana().DispatchEvents();

    const int object = manager().GetActivePlugin();
    const std::string name = manager().GetPluginName();
    manager().ResetDefineInput();
    plana().RefreshDrawingsAfterChange();
    if (runFinished) runFinished(isDone, object, name);
    return isDone;
}

void grpluSetRunFinishedCallback(grpluRunFinished_t callback) { runFinished = callback; }

// --- Those that are there ----------------------------------------------------------------------------------

bool grpluUpdatePluginObjects(int id) {
    drPlugin_s record;
    if (!plana().GetPluginRecord(id, record)) return false;
    if (!manager().IsPluginRegistered(record.name)) {
        logPrintf(2, "Error: Plugin %s missing, cannot update\n", record.name.c_str());
        return false;
    }
    for (const int child : std::set<int>(record.children.begin(), record.children.end())) plana().DeleteObjectById(child);
    const bool isDone = runAgain(id);
    plana().Update();
    return isDone;
}

bool grpluOnDeletePluginObject(int id) {
    if (!plana().IsValidObject(id)) return false;
    plana().NotifyObjectChange(id);
    return true;
}

bool grpluExplodePluginObject(int id) {
    const std::unique_ptr<grclaPlugin_c> object = plana().GetPlugin(id, 0);
    return object && object->Explode();
}

void grpluNotifyType2PluginObjects() {
    constexpr int follower = 2;
    const std::set<std::string> names = manager().GetPluginsOfType(follower);
    if (names.empty()) return;
    for (const int id : plana().GetObjectIds(GR_O_PLUGIN))
        if (drPlugin_s record; plana().GetPluginRecord(id, record) && names.contains(record.name))
            plana().PostEvent(GR_E_RUN_PLUGIN, 0, id, record.view, GR_O_PLUGIN);
}

// --- Names -------------------------------------------------------------------------------------------------

bool grpluGetPluginName(const std::string& plugin, std::string& dialog) { return manager().GetPluginDialog(plugin, dialog); }
void grpluGetNewPlugins(std::vector<std::string>& names, std::vector<std::string>& labels) { manager().GetNewPlugins(names, labels); }
bool grpluIsPluginDialog(const std::string& dialog) {
    std::string plugin;
    return manager().FindPluginByDialog(dialog, plugin);
}
bool grpluGetPluginObjectName(int id, std::string& name) {
    drPlugin_s record;
    if (!plana().GetPluginRecord(id, record)) return false;
    name = record.name;
    return true;
}
