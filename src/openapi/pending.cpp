#include "base/kit/callback.h"
#include "fundora/pending_call.h"
#include "openapi/drawings/drawing_picker.h"
#include "openapi/drawings/drawing_plugins.h"
#include "openapi/drawings/plugin_manager.h"
#include "openapi/drawings/plugin_operations.h"
#include "openapi/model/core_interface.h"
#include "openapi/model/dialog_events.h"
#include "openapi/model/dotnet_calls.h"
#include "openapi/model/plugin_dialogs.h"

int dotPluginInterface_ci::SaveAsWebModel(dotWebModelRecord_s&) { return pendingCall("SaveAsWebModel"), 0; }
int dotPluginInterface_ci::SharingOperation(dotSharingRecord_s&) { return pendingCall("SharingOperation"), 0; }
int dotPluginInterface_ci::StartCustomComponentCreation(int32_t&) { return pendingCall("StartCustomComponentCreation"), 0; }

// Others
PENDING_CALLBACK(dotOnDMStartDebugFeature);

bool dotGrIsPluginInputClient(const dotClientId_t&) { return false; }  // until there are drawing plug-ins
bool dotGrAnswerPickFromScriptedPicks(dotGrPickerRecord&) { return pendingCall("dotGrAnswerPickFromScriptedPicks"), false; }
bool grpluGetPluginName(const std::string&, std::string&) { return pendingCall("grpluGetPluginName"), false; }
bool grpluRunPlugin(const std::string&) { return pendingCall("grpluRunPlugin"), false; }
bool grpluExplodePluginObject(int) { return pendingCall("grpluExplodePluginObject"), false; }
bool grpluUpdatePluginObjects(int) { return pendingCall("grpluUpdatePluginObjects"), false; }
bool grpluOnDeletePluginObject(int) { return pendingCall("grpluOnDeletePluginObject"), false; }
void grpluNotifyType2PluginObjects() { pendingCall("grpluNotifyType2PluginObjects"); }
bool grpluManager_c::IsPluginObjectOfDialog(const char*, int) { return pendingCall("grpluManager_c::IsPluginObjectOfDialog"), false; }
void grpluManager_c::PutAttributesToODTree(const char*, int) { pendingCall("grpluManager_c::PutAttributesToODTree"); }
void grpluManager_c::SetAttributesFromODTreeDialogValues(const char*, int) {
    pendingCall("grpluManager_c::SetAttributesFromODTreeDialogValues");
}
grpluManager_c& grpluGetManager() {
    static grpluManager_c manager;
    return pendingCall("grpluGetManager"), manager;
}
