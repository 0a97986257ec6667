#include "commands/callback.h"
#include "fundora/pending_call.h"
#include "openapi/drawings/drawing_startup.h"
#include "openapi/model/dialog_events.h"
#include "openapi/model/dotnet_calls.h"

int dotdiaNotifySetSettings() { return pendingCall("dotdiaNotifySetSettings"), 1; }
int dotdiaInitDotNetDialogs() { return pendingCall("dotdiaInitDotNetDialogs"), 1; }
bool CallDotNetStaticMethod(const char*, const char*) { return pendingCall("CallDotNetStaticMethod"), true; }
void grInitDrawings() { pendingCall("grInitDrawings"); }

// Dialog bridge exports
PENDING_CALLBACK(dotdiaOpenDialog);

// Others
PENDING_CALLBACK(dotOnDMStartDebugFeature);
