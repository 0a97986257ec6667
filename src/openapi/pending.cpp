#include "base/kit/callback.h"
#include "fundora/pending_call.h"
#include "openapi/analysis/analysis_proxy.h"
#include "openapi/drawings/drawing_picker.h"
#include "openapi/drawings/drawing_plugins.h"
#include "openapi/drawings/plugin_manager.h"
#include "openapi/drawings/plugin_operations.h"
#include "openapi/model/core_interface.h"
#include "openapi/model/dialog_events.h"
#include "openapi/model/dotnet_calls.h"
#include "openapi/model/plugin_dialogs.h"

// Others
PENDING_CALLBACK(dotOnDMStartDebugFeature);
