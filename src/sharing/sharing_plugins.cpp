/*
 * Keeps the registered plug-ins, passes a command to them in turn and gathers their results. Each
 * start gives a plug-in a new run number, which has to come back through shrReportPluginResult;
 * shrRunPlugins then waits for those that report on their own. It succeeds only if none is left
 * pending or failed, and so also when none is registered.
 */
#include "sharing/sharing_plugins.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "base/plugins/dotnet_calls.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/timer.h"
#include "sharing/sharing_log.h"

namespace {

enum Status_e { Pending, Succeeded, Failed };

struct SharingPlugin_s {
    std::string name;
    bool reportsOnItsOwn;
    int run = 0;
    Status_e status = Pending;
    SharingFailure_s failure{};  // its code stays until the next report
};

std::mutex guard;  // of the list: reports may come from another thread
std::vector<SharingPlugin_s> plugins;
int lastRun = 0;

std::string start(size_t index, const std::string& argument) {  // answers what the plug-in is told
    const std::lock_guard lock(guard);
    SharingPlugin_s& plugin = plugins[index];
    plugin.status = Pending;
    // One counter serves all plug-ins, so a number names both the plug-in and the run. A late
    // report of an earlier run finds no match and is ignored.
    plugin.run = ++lastRun;
    plugin.failure.message.clear();
    return std::to_string(plugin.run) + ';' + sysSystemDirectories_c::GetModelDirectory() + (argument.empty() ? "" : ';' + argument);
}

std::string stillWorking() {
    const std::lock_guard lock(guard);
    std::string names;
    for (const SharingPlugin_s& plugin : plugins)
        if (plugin.reportsOnItsOwn && plugin.status == Pending) names += plugin.name + ' ';
    return names;
}

void waitForReports() {
    constexpr int pause = 500, longest = 600'000;
    if (stillWorking().empty()) return;
    cncl_display_cancel_dialog(2 * pause, "albl_Waiting_for_sharing_plugins", "albl_Sharing");
    std::string names;
    // Looks every 500 ms, the last time after 600,500 ms, as a wait of exactly 600,000 still
    // passes. Cancelling ends it sooner.
    for (int waited = 0; !(names = stillWorking()).empty() && waited <= longest && !cncl_cancel_pressed(); waited += pause)
        tools::sleep(pause);
    cncl_delete_cancel_dialog();
    if (!names.empty()) logger::LogPrintToFileInModelFolder(shrLogFile, "ExecuteModelSharingPlugins timeout %s\n", names.c_str());
}

}  // namespace

int shrRegisterPlugin(const std::string& name, bool reportsOnItsOwn) {
    const std::lock_guard lock(guard);
    plugins.push_back({name, reportsOnItsOwn});
    return 1;
}

int shrReportPluginResult(int run, bool isSuccess, int code, const std::string& message) {
    const std::lock_guard lock(guard);
    const auto plugin = std::ranges::find(plugins, run, &SharingPlugin_s::run);
    if (plugin == plugins.end()) return 1;
    plugin->failure = {code, message};
    plugin->status = isSuccess ? Succeeded : Failed;
    return 1;
}

bool shrRunPlugins(const std::string& command, const std::string& argument, SharingFailure_s* failure) {
    for (size_t i = 0; i < plugins.size(); ++i) {  // one may register another
        const std::string told = start(i, argument), name = plugins[i].name;
        // Called without the lock, because a plug-in may report or register another from inside,
        // and both take it. The name is a copy, as registering can move the elements.
        if (!plugins[i].reportsOnItsOwn) RunDotNetMethodWithParameter(name.c_str(), (name + '.' + command).c_str(), told.c_str());
    }
    waitForReports();

    const std::lock_guard lock(guard);
    bool isSuccess = true;
    for (const SharingPlugin_s& plugin : plugins) {
        // Pending counts as failed, too. With several failures the last one in the list is handed
        // to the caller.
        if (plugin.status == Succeeded) continue;
        logger::LogPrintToFileInModelFolder(shrLogFile, "ModelSharingPluginsCommand %s %s ERROR\n", command.c_str(), plugin.name.c_str());
        if (failure) *failure = plugin.failure;
        isSuccess = false;
    }
    logger::LogPrintToFileInModelFolder(shrLogFile, "ModelSharingPluginsCommand %s %s\n", command.c_str(), isSuccess ? "OK" : "ERROR");
    return isSuccess;
}
