/*
 * Registers the callback libraries and then starts the .NET proxies, so that the callback objects
 * are in place before .NET code begins to run. The plug-in manager comes last, and its answer
 * alone reaches the caller; results of the earlier steps are not looked at.
 */
#include "shell/settings/appl_siblings.h"

#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "base/plugins/plugin_manager.h"
#include "openapi/analysis/analysis_proxy.h"
#include "openapi/model/model_bridge.h"
#include "shell/callbacks/registration.h"

bool applStartDotNetProxies() {
    applRegisterCommonLibrary();
    applRegisterModelLibrary();
    applRegisterDrawingsLibrary();
    applRegisterAnalysisLibrary();

    optOptions_c& options = optOptions_c::Get();
    StartModelBridge(dotModelAssembly, "RunDotNetModelProxy");
    CallDotNetStaticMethod(dotBaseAssembly, "RunDotNetProxy");
    CallDotNetStaticMethod(dotCatalogsAssembly, "RunDotNetCatalogProxy");
    CallDotNetStaticMethod(dotDrawingAssembly, "RunDotNetDrawingProxy");
    StartDotNetAnalysisProxy(dotAnalysisAssembly, "RunDotNetAnalysisProxy");
    // Started by default; the option switches it off.
    if (!options.GetBool("QZ_DISABLE_DIRECT_MANIPULATION"))
        CallDotNetStaticMethod(dotDirectManipulationAssembly, "InitializeDirectManipulationManager");
    const bool isForDevelopers = options.GetBool("QZ_PLUGIN_DEVELOPER_MODE");
    // Both modes use the same assembly and differ only in the method that is called.
    return InitPluginManager(dotPluginsAssembly,
                             isForDevelopers ? "RunPluginManagerInDeveloperMode" : "RunPluginManagerInDefaultAppDomain");
}
