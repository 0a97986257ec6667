#include "dialogs/frame/macro_folders.h"

#include <string>

#include "base/options/opt_options.h"
#include "scriva/macro.h"
#include "shell/settings/appl_start_up.h"

void diaInitMacroFolders(int kind) {
    optOptions_c& options = optOptions_c::Get();
    if (options.GetBool("QZ_DISABLE_DOTNET_FEATURES")) return;
    const auto [global, local] = applMacroFoldersFor(kind == 1 ? "modeling" : "drawings");
    MacroInitialize(global, local, {}, options.GetString("QZ_MACRO_REFERENCES"));
    MacroSetTimestamps(options.GetBool("QZ_MACRO_ENABLE_TIMESTAMP"));
}
