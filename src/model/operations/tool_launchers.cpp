#include "model/operations/tool_launchers.h"

#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "fundora/log.h"
#include "fundora/process.h"

int LaunchDotNetTool(const char* program, const char* parameters, bool expand) {
    optOptions_c& options = optOptions_c::Get();
    if (!program || options.GetBool("QZ_DISABLE_DOTNET_FEATURES")) return 0;
    const std::string path = applJoinPath(options.GetString("QZBIN"), std::string("applications/vorsk/model/") + program);
    const auto valueOf = [&](const std::string& name) { return options.GetString(name.c_str()); };
    if (tools::is_valid_shell(tools::shellexecute("Open", path, parameters ? parameters : "", "", 1, expand, valueOf))) return 1;
    logPrintf(1, "Couldn't find application '%s'\n", path.c_str());
    return 0;
}
