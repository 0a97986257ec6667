#include "base/plugins/plugin_runs.h"

#include <utility>

#include "base/plugins/dotnet_calls.h"
#include "base/plugins/plugin_manager.h"

plgRun_s& plgCurrentRun() {
    static plgRun_s run;
    return run;
}

namespace {

plgRun_s& run = plgCurrentRun();

bool call(const char* method) { return CallDotNetStaticMethod(dotPluginsAssembly, method); }

}  // namespace

int StartPluginByName(const std::string& name, const model::PluginArguments_s& values) {
    run.name = name;
    run.values = values;
    run.executed = 0;
    call("StartPlugin");
    run.values = {};
    return run.executed;
}

int StartCurrentPlugin() {
    if (std::exchange(run.name, {}).empty()) return 0;
    const bool isDone = call("StartPlugin");
    run.values = {};
    return isDone;
}

void BeginPluginRun(const std::string& name, const model::PluginArguments_s& values) {
    run.name = name;
    run.values = values;
}

void EndPluginRun() {
    run.name.clear();
    run.values = {};
}

int RunCurrentPlugin(int object, const std::string& name) {
    if (name != run.name) return 0;
    const int outer = std::exchange(run.object, object);  // a plug-in may insert others
    const std::string ofOuter = std::exchange(run.running, name);
    call("RunPlugin");
    run.object = outer;
    run.running = ofOuter;
    if (outer) run.name = ofOuter;
    return std::exchange(run.result, 0);
}

int DefinePluginInputCallback() {
    if (!pluginManagerReady()) return 0;
    run.withInput = GetPluginRecordFlag(run.name) ? run.name : "";  // it may give its input before it returns
    const bool isDone = call("DefinePluginInput");
    if (!isDone) run.withInput.clear();
    return isDone;
}

void ForgetPluginWithInput() { run.withInput.clear(); }
std::string GetCurrentPluginName() { return run.name; }
