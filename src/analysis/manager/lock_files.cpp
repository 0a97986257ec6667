/*
 * Keeps one empty lock file in the project folder for each pair of analysis model and user, with
 * both names in the file name. Creating a lock remembers its path for the removal later; listing
 * reads the holders back from the file names, and the confirmation uses that list to ask whether
 * to open the model all the same.
 */
#include "analysis/manager/lock_files.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "analysis/manager/analysis_questions.h"
#include "base/kit/dialog_kit_helpers.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"

namespace fs = std::filesystem;

namespace {

// What a file name can't hold is written by its number, so that no name leads out of the folder, and no two names meet.
std::string fileNameOf(const std::string& name) {
    // The percent sign is written by its number as well: "A/B" becomes "A%2FB", while a name that
    // really is "A%2FB" becomes "A%252FB".
    std::string safe;
    for (const char c : name)
        if (static_cast<unsigned char>(c) < 32 || std::string_view("/\\:*?\"<>|%").find(c) != std::string_view::npos)
            safe += tools::FormatText("%%%02X", static_cast<unsigned char>(c));
        else
            safe += c;
    return safe;
}
std::string beginningOf(const std::string& analysisModel) { return fileNameOf(analysisModel) + ".db6.locked."; }
std::string user() { return fileNameOf(db_get_username()); }
fs::path pathOf(const std::string& analysisModel, const std::string& user) {
    return fs::path(db_get_project_directory_name()) / (beginningOf(analysisModel) + user);
}

fs::path made;  // the last one; the model may have got another folder since

}  // namespace

bool analysisCreateLockFile(const std::string& analysisModel) {
    made = pathOf(analysisModel, user());
    return tools::SaveFile(made.string(), "");
}
bool analysisRemoveLockFile(const std::string& analysisModel) {
    std::error_code error;
    // The remembered file is tried first, in the folder where it was made, if it is for this model
    // and user. It is forgotten in the same step; when nothing was removed there, the present
    // folder is tried.
    if (made.filename() == pathOf(analysisModel, user()).filename() && fs::remove(std::exchange(made, {}), error)) return true;
    return fs::remove(pathOf(analysisModel, user()), error);
}

std::vector<std::string> analysisListLockHolders(const std::string& analysisModel) {
    std::vector<std::string> holders;
    const std::string beginning = beginningOf(analysisModel);
    std::error_code error;
    // A folder that can't be opened gives no entries, and so no holders.
    for (const fs::directory_entry& entry : fs::directory_iterator(db_get_project_directory_name(), error)) {
        const std::string name = entry.path().filename().string();
        // The user's own lock is left out. What follows the beginning is the holder, still in the
        // spelling of the file name.
        if (name.starts_with(beginning) && name != beginning + user()) holders.push_back(name.substr(beginning.size()));
    }
    std::ranges::sort(holders);
    return holders;
}

bool analysisConfirmLockedModel(const std::string& analysisModel) {
    const std::vector<std::string> holders = analysisListLockHolders(analysisModel);
    if (holders.empty()) return true;
    std::string names;
    for (const std::string& holder : holders) names += (names.empty() ? "" : ",") + holder;
    std::string message = diaGetLabelText("albl_Analysis_model_is_in_use_and_locked_by");
    // The two places are filled by hand, the model first and the holders second: "%s: %s" becomes
    // "Hall: ann,bob". A text without both places is shown as it is.
    if (const size_t first = message.find("%s"), second = message.find("%s", first + 2); first != message.npos && second != message.npos)
        message =
            message.substr(0, first) + analysisModel + message.substr(first + 2, second - first - 2) + names + message.substr(second + 2);
    message += std::string("\n\n") + diaGetLabelText("albl_Are_you_sure_you_want_to_open_model_");
    if (kit_dad_displayquestiondialog("albl_Locked_model", "main_frame", "warning", message.c_str(), "albl__Yes", "albl__No", nullptr,
                                      nullptr, nullptr, nullptr) != 1)
        return false;
    std::error_code error;
    // A "Yes" removes the locks of the others. The holders already have the spelling of file
    // names, so they go into the path as they are; converting them again would turn "%2F" into
    // "%252F" and miss the file.
    for (const std::string& holder : holders) fs::remove(pathOf(analysisModel, holder), error);
    return true;
}
