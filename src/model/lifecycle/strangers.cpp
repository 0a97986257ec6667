/*
 * Keeps a model from being opened while entries in its folder lead out of it. What
 * os::FindStrangers reports is logged in full, then shown to the user in a shortened list; on
 * consent the entries are removed and noted in a text file in the folder. The answer tells the
 * caller whether opening may go on.
 */
#include "model/lifecycle/strangers.h"

#include <algorithm>
#include <filesystem>
#include <vector>

#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/process/appl_path.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "model/lifecycle/warnings.h"
#include "os/inside.h"

namespace {

constexpr char listName[] = "removed_links.txt";

std::string lineOf(const os::Stranger_s& stranger) {
    constexpr size_t longest = 200;  // the names of others stay on the screen
    std::string line = tools::CutUtf8(stranger.name, longest);
    if (!stranger.target.empty()) line += " -> " + tools::CutUtf8(stranger.target, longest);
    // A line break in a name would otherwise look like a further entry. The cast keeps bytes of
    // UTF-8 letters, which are negative where char is signed, from being replaced too.
    std::ranges::replace_if(
        line, [](char c) { return static_cast<unsigned char>(c) < ' '; }, '?');
    return line + '\n';
}

std::string questionAbout(const std::vector<os::Stranger_s>& strangers) {
    constexpr size_t shown = 10;
    std::string list, text = msgGetText("dialog_err", "model_leads_out");
    for (size_t i = 0; i < std::min(shown, strangers.size()); ++i) list += lineOf(strangers[i]);
    // With twelve entries the dialog shows ten and "..."; the log has them all.
    if (strangers.size() > shown) list += "...\n";
    size_t position = 0;
    msgPutArgument(text, position, list);
    return text;
}

}  // namespace

bool cmdTakeOutStrangers(const std::string& database) {
    const std::string folder = PathDirectoryOf(database);
    const std::vector<os::Stranger_s> strangers = os::FindStrangers(folder);
    if (strangers.empty()) return true;

    std::string list;
    for (const os::Stranger_s& stranger : strangers) list += lineOf(stranger);
    logText(2, "Warning: this leads out of the folder of the model, and is not followed:\n" + list);
    // If the database itself leads elsewhere, removing the link would take the model away, so this
    // ends before the question and nothing is removed.
    if (const auto own = std::ranges::find(strangers, tools::GetFileName(database), &os::Stranger_s::name); own != strangers.end()) {
        msgShowMessage1Dialog("dialog_err", "model_file_is_elsewhere", own->target, msgError);
        return false;
    }
    if (cmdAskWarning("albl_Open", questionAbout(strangers), "albl__Yes", "albl__No") != 1) return false;

    const std::string file = applJoinPath(folder, listName);
    std::error_code error;
    for (const os::Stranger_s& stranger : strangers) {
        // Removing a symbolic link leaves its target untouched. An entry that is already gone also
        // counts as a failure here.
        if (!std::filesystem::remove(applJoinPath(folder, stranger.name), error)) {
            msgShowMessage1Dialog("dialog_err", "link_not_removed", stranger.name, msgError);
            return false;
        }
    }
    // The new entries go behind what earlier openings have noted, so the list grows.
    tools::SaveFile(file, tools::LoadFile(file).value_or("") + list);
    return true;
}
