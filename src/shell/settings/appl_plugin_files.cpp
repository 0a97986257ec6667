/*
 * Writes the dialog definitions of plug-ins to .inp files and then their names to application.inp.
 * applWritePluginInputFiles collects the plug-ins from the enumeration of plug-in pages and leaves
 * the writing to applWritePluginFiles, which also takes a list from elsewhere.
 */
#include "shell/settings/appl_plugin_files.h"

#include <string>
#include <vector>

#include "base/options/opt_options.h"
#include "base/plugins/plugin_manager.h"
#include "base/process/appl_path.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"

namespace {

// A broken file is written again at the next start, so nobody waits for the disk.
bool writeWhenChanged(const std::string& path, const std::string& text) {
    if (tools::LoadFile(path) == text) return true;
    ToolFilePtr file = tool_open(path, "w");
    // An empty text needs no write to succeed. Closing belongs to the test, since buffered text
    // may fail to reach the disk only then.
    return file && (text.empty() || tool_fwrite(text, file.get())) && tool_close(file);
}

}  // namespace

void applWritePluginInputFiles() {
    std::vector<plgPluginPage_s> plugins;
    ResetPluginPages();
    for (plgPluginPage_s plugin; NextPluginPage(plugin);) plugins.push_back(plugin);
    applWritePluginFiles(plugins);
}

void applWritePluginFiles(std::span<const plgPluginPage_s> plugins) {
    optOptions_c& options = optOptions_c::Get();
    const bool keepsFiles = options.GetBool("QZ_DO_NOT_OVERWRITE_PLUGIN_INP_FILE");
    std::string folder = options.GetString("QZUSERDATADIR");
    if (folder.empty()) folder = options.GetString("QZDATADIR");
    if (folder.empty()) return;  // an installation without settings: nobody would look for them in the current folder
    folder = applJoinPath(folder, "Runtime/plugins");
    tool_mkdir(folder);

    std::string list;
    for (const plgPluginPage_s& plugin : plugins) {
        if (plugin.hasNoPages) continue;
        const std::string name = plugin.name + ".inp", path = applJoinPath(folder, name);
        if (!tool_is_valid_filename(name)) {
            logPrintf(2, "Error: the name of the plug-in %s can't be that of a file\n", plugin.name.c_str());
            continue;
        }
        // The option protects only a file that exists; a missing one is written all the same.
        if (!plugin.definition.empty() && !(keepsFiles && tool_exist_file(path))) writeWhenChanged(path, plugin.definition);
        // The disk decides, not the result of the write: a file left from an earlier start is
        // listed even if the plug-in brought no definition this time, and a name without a file
        // stays out.
        if (tool_exist_file(path)) list += name + '\n';
    }
    if (const std::string path = applJoinPath(folder, "application.inp"); !writeWhenChanged(path, list))
        logPrintf(2, "Error: the list of plug-in dialogs can't be written: %s\n", path.c_str());
}
