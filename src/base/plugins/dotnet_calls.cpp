#include "base/plugins/dotnet_calls.h"

#include <algorithm>
#include <set>
#include <string>
#include <string_view>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "fundora/file.h"
#include "fundora/log.h"

namespace {

const char* const changeManagerAssembly = "ChangeManager, Culture=neutral, PublicKeyToken=null, Custom=null";

bool LoadDotNetAssembly(const std::string& assembly) {
    static std::set<std::string> loaded;
    if (optOptions_c::Get().GetBool("QZ_DISABLE_DOTNET_FEATURES")) return false;
    if (loaded.contains(assembly)) return true;
    if (das_registercsharpdll(assembly.c_str()) != FNK_ERROR_OK) {
        logPrintf(1, "Error loading plugin %s!\n", assembly.c_str());
        return false;
    }
    logPrintf(1, "Loaded Plugin %s!\n", assembly.c_str());
    loaded.insert(assembly);
    return true;
}

// The dialog kit finds the parameter in an action, named by class and method. Empty when the method is no "Class.Method".
std::string CreateDotNetMethodAction(const std::string& method, const char* parameter) {
    if (std::ranges::count(method, '.') != 1 || method.starts_with('.') || method.ends_with('.')) return {};
    std::string name = method;
    std::erase(name, '.');
    if (const int old = kit_dao_findobject(1, "action", name.c_str(), 3)) kit_dao_deleteobject(old);
    return dao_createobject(1, "action", name.c_str(), 4, {{"METHOD", method}, {"METHODPARAMETER", parameter ? parameter : ""}})
               ? name
               : std::string();
}

}  // namespace

bool dotIsInstalled(const char* plugin) {
    return tool_exist_file(applJoinPath(applJoinPath(optOptions_c::Get().GetString("QZBIN"), "plugins"), plugin));
}

bool CallDotNetStaticMethod(const char* assembly, const char* method) {
    if (!LoadDotNetAssembly(assembly)) return true;
    if (kit_das_startaction(method) == FNK_ERROR_OK) return true;
    logPrintf(1, "Failed to execute %s from %s!\n", method, assembly);
    return false;
}

bool RunDotNetMethodWithParameter(const char* assembly, const char* method, const char* parameter) {
    if (!qzAssert(assembly && method, "pDllName && pMethodName")) return false;
    const std::string action = CreateDotNetMethodAction(method, parameter);
    return !action.empty() && CallDotNetStaticMethod(assembly, action.c_str());
}

bool dotRaiseEvent(const char* event) {
    const std::string_view name = event;
    const bool isRaised = CallDotNetStaticMethod(name.starts_with("OnDM") ? dotDirectManipulationAssembly : dotModelAssembly, event);
    if (name == "OnModelLoad") dotRaiseEvent("OnDMViewIdentifiersChanged");
    return isRaised;
}

bool RunChangeManager(const char* method) {
    return dotIsInstalled("ChangeManager.dll") && CallDotNetStaticMethod(changeManagerAssembly, method);
}

void ReloadSiteTaskManager() {
    if (dotIsInstalled("Vorsk.Girdex.SiteManager.dll")) CallDotNetStaticMethod(dotSiteManagerAssembly, "ReloadTaskManager");
}
