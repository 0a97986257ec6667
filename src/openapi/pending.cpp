#include "commands/callback.h"
#include "fundora/pending_call.h"
#include "openapi/analysis/analysis_proxy.h"
#include "openapi/drawings/drawing_startup.h"
#include "openapi/model/dialog_events.h"
#include "openapi/model/dotnet_calls.h"
#include "openapi/model/model_bridge.h"
#include "openapi/model/plugin_manager.h"

int dotdiaNotifySetSettings() { return pendingCall("dotdiaNotifySetSettings"), 1; }
int dotdiaInitDotNetDialogs() { return pendingCall("dotdiaInitDotNetDialogs"), 1; }
void grInitDrawings() { pendingCall("grInitDrawings"); }
bool StartModelBridge(const char* assembly, const char* method) {
    return pendingCall("StartModelBridge"), CallDotNetStaticMethod(assembly, method);
}
bool StartDotNetAnalysisProxy(const char* assembly, const char* method) {
    return pendingCall("StartDotNetAnalysisProxy"), CallDotNetStaticMethod(assembly, method);
}
bool InitPluginManager(const char* assembly, const char* method) {
    return pendingCall("InitPluginManager"), CallDotNetStaticMethod(assembly, method);
}
void ResetPluginPages() { pendingCall("ResetPluginPages"); }
bool NextPluginPage(plgPluginPage_s&) { return pendingCall("NextPluginPage"), false; }
int dotdiaReloadDotNetDialogs() { return pendingCall("dotdiaReloadDotNetDialogs"), 1; }

// Dialog bridge exports
PENDING_CALLBACK(dotdiaOpenDialog);

// Others
PENDING_CALLBACK(dotOnDMStartDebugFeature);
