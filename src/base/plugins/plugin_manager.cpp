#include "base/plugins/plugin_manager.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <vector>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "base/process/appl_path.h"
#include "fundora/log.h"

namespace {

struct PluginRecord_s : plgPlugin_s {
    std::string label;
    int number = 0;  // of a component: below 0
    bool isValid = false;
};

std::map<std::string, PluginRecord_s, std::less<>> plugins;
std::string shownLast;  // by NextPluginPage
bool isReady = false;

const PluginRecord_s* find(const std::string& name) {
    const auto found = plugins.find(name);
    return found == plugins.end() ? nullptr : &found->second;
}

template <class T>
T ask(const std::string& name, T otherwise, T (*answer)(const PluginRecord_s&)) {
    const PluginRecord_s* plugin = find(name);
    return plugin ? answer(*plugin) : otherwise;
}

int pointsOfCode(int code) { return code == 1 ? 2 : code == 2 ? 99 : 0; }

const char* commandOf(const PluginRecord_s& plugin) {
    return plugin.isComponent ? "ail_create_joint_plugin" : plugin.isCustomPart ? "ail_create_custompart_plugin" : "ail_create_plugin";
}

// The user starts a plug-in by an action of the dialog kit.
bool createAction(const std::string& plugin, const PluginRecord_s& record) {
    const auto exists = [](const std::string& name) { return kit_dao_findobject(1, "action", name.c_str(), 3) != 0; };
    if (exists(plugin)) return false;
    std::string action = (record.isComponent ? "JointPlugin" : "ModelPlugin") + plugin;
    while (exists(action)) action += '_';
    return dao_createobject(1, "action", action.c_str(), 4,
                            {{"COMMAND", commandOf(record)},
                             {"COMMANDPARAMETER", plugin},
                             {"LABEL", plugin},
                             {"TIP", plugin},
                             {"BITMAP", plugin + ".bmp"}}) != 0;
}

std::string labelOf(const std::string& name) {
    std::string key = "albl_" + name;
    for (char& c : key)
        if (std::string_view("/()+- ").find(c) != std::string_view::npos) c = '_';
    const char* const text = kit_das_getstring(key.c_str());
    return !text || !*text || std::string_view(text).starts_with(key) ? name : text;
}

}  // namespace

bool InitPluginManager(const char* assembly, const char* method) {
    if (!assembly || !method) return false;
    plugins.clear();
    ResetPluginPages();
    const auto start = std::chrono::steady_clock::now();
    const bool isCalled = CallDotNetStaticMethod(assembly, method);
    const auto spent = std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - start);
    logPrintf(1, "Plug-in manager loaded with %d plug-ins in %d ms.\n", int(plugins.size()), int(spent.count()));
    isReady |= isCalled;
    return isCalled;
}

void AddPlugin(plgPlugin_s announced) {
    static int lastNumber = -200000;
    const std::string name = announced.name;
    PluginRecord_s record{std::move(announced), {}};
    if (const PluginRecord_s* known = find(name)) {
        logPrintf(1, "Plug-in %s already exists in %s, loading of %s failed. \n", name.c_str(), known->file.c_str(), record.file.c_str());
        return;
    }
    if (record.isComponent) record.number = ++lastNumber;
    record.isValid = createAction(name, record);
    logPrintf(1, "Plug-in %s in %s loaded successfully. \n", name.c_str(), record.file.c_str());
    plugins.emplace(name, std::move(record));
}

void ResetPluginPages() { shownLast.clear(); }

bool NextPluginPage(plgPluginPage_s& page) {
    for (auto next = plugins.upper_bound(shownLast); next != plugins.end(); ++next) {
        const auto& [name, plugin] = *next;
        if (!plugin.isValid) continue;
        shownLast = name;
        const bool hasNoPages = !plugin.dialog.empty() && plugin.dialog.find("page(\"") == std::string::npos;
        page = {name, plugin.dialog, hasNoPages, plugin.isComponent};
        return true;
    }
    return false;
}

// --- What a plug-in is -------------------------------------------------------------------------------------

bool pluginManagerReady() { return isReady; }
bool IsPluginName(const std::string& name) { return find(name) != nullptr; }
bool GetPluginRecordKindFlag(const std::string& name) { return IsPluginName(name); }
const char* GetPluginStartCommand(const std::string& name) { return ask<const char*>(name, "", commandOf); }

int GetPluginRecordFlag(const std::string& name) {
    return ask<int>(name, 1, [](const PluginRecord_s& plugin) { return plugin.kind; });
}
bool PluginNameIsSimple(const std::string& name) {
    return ask<bool>(name, false, [](const PluginRecord_s& plugin) { return plugin.dialog.find('(') == std::string::npos; });
}
bool GetPluginRecordName(const std::string& name, std::string& dialog) {
    const PluginRecord_s* plugin = find(name);
    if (!plugin) return false;
    dialog = plugin->dialog;
    return true;
}
std::string PluginOfDialog(const std::string& dialog) {
    if (dialog.empty() || IsPluginName(dialog)) return dialog;
    const auto found = std::ranges::find_if(plugins, [&](const auto& entry) { return entry.second.dialog == dialog; });
    return found == plugins.end() ? "" : found->first;
}

int pluginGetInputKind(const std::string& name) {
    return ask<int>(name, 0, [](const PluginRecord_s& plugin) {
        const int secondaries = plugin.secondaries;
        return secondaries == 0 ? 3 : secondaries == 1 ? 1 : 2;
    });
}
int pluginGetRepeatCount(const std::string& name) {
    return ask<int>(name, 0, [](const PluginRecord_s& plugin) {
        const int secondaries = plugin.secondaries;
        return secondaries >= 0 && secondaries <= 2 ? secondaries : 10;
    });
}
int pluginGetComponentType(const std::string& name) {
    return ask<int>(name, 0, [](const PluginRecord_s& plugin) {
        if (!plugin.isComponent) return 0;
        return plugin.points ? 3 : plugin.secondaries > 0 ? 1 : 2;
    });
}
int pluginGetPointCount(const std::string& name) {
    return ask<int>(name, 0, [](const PluginRecord_s& plugin) { return pointsOfCode(plugin.points); });
}
int pluginGetInputType(const std::string& name) {
    return ask<int>(name, 0, [](const PluginRecord_s& plugin) { return pointsOfCode(plugin.customPartCode); });
}

int PluginNumberByName(const std::string& name) {
    return ask<int>(name, 0, [](const PluginRecord_s& plugin) { return plugin.number; });
}
bool PluginNameByNumber(int number, std::string& name) {
    const auto found = std::ranges::find_if(plugins, [&](const auto& entry) { return number && entry.second.number == number; });
    if (found == plugins.end()) return false;
    name = found->first;
    return true;
}
bool PluginDisplayName(const std::string& name, std::string& shown) {
    const auto found = plugins.find(name);
    if (found == plugins.end()) return false;
    std::string& label = found->second.label;
    if (label.empty()) label = labelOf(name);
    shown = label;
    return true;
}
