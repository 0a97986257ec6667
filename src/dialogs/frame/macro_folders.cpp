#include "dialogs/frame/macro_folders.h"

#include <string>
#include <vector>

#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "scriva/macro.h"
#include "shell/settings/appl_start_up.h"

void diaInitMacroFolders(int kind) {
    optOptions_c& options = optOptions_c::Get();
    std::vector<std::string> folders = applSplitAtSeparator(applGetMacroDirectory(), ';');
    if (options.GetBool("QZ_DISABLE_DOTNET_FEATURES") || folders.size() > 2) return;
    folders.resize(2);
    for (std::string& folder : folders) {
        if (folder.empty()) continue;
        folder = applJoinPath(folder, kind == 1 ? "modeling" : "drawings");
        if (tool_exist_directory(folder) || tool_mkdir(folder)) continue;
        logPrintf(1, "Macro folder does not exist and could not be created: %s\n", folder.c_str());
        folder.clear();  // the other one is still good
    }
    MacroInitialize(folders[0], folders[1], {}, options.GetString("QZ_MACRO_REFERENCES"));
    MacroSetTimestamps(options.GetBool("QZ_MACRO_ENABLE_TIMESTAMP"));
}
