#include "catalogs/components/catalog_messages.h"

#include <map>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "base/tools/dstring.h"
#include "fundora/log.h"

namespace {

constexpr char mainFrame[] = "main_frame", catalogDialog[] = "ElementCatalogDialog";

int ask(const std::string& title, const char* frame, const char* bitmap, const std::string& message,
        std::initializer_list<const char*> keys) {
    std::string buttons[6];
    const char* texts[6] = {};
    for (size_t i = 0; const char* key : keys) {
        buttons[i] = dccLabel(key);
        texts[i] = buttons[i].c_str();
        ++i;
    }
    return kit_dad_displayquestiondialog(title.c_str(), frame, bitmap, message.c_str(), texts[0], texts[1], texts[2], texts[3], texts[4],
                                         texts[5]);
}

}  // namespace

bool catalogAskYesNo(const std::string& title, const std::string& message) {
    return ask(title, mainFrame, "win_message", message, {"albl__Yes", "albl__No"}) == 1;
}

void catalogTell(const std::string& title, const std::string& message) { ask(title, mainFrame, "win_message", message, {"albl__OK"}); }

void catalogTellNotImported(const std::vector<std::string>& entries) {
    constexpr size_t most = 20;  // the log has them all
    std::string names;
    for (size_t i = 0; i < entries.size(); ++i) {
        logPrintf(1, "Error: not imported: %s\n", entries[i].c_str());
        if (i <= most) names += i < most ? '\n' + entries[i] : "\n…";
    }
    if (!names.empty()) msgShowMessage1Dialog("info", "not_imported", names, msgWarning);
}

bool catalogConfirmDelete(const dccElements_t& elements) {
    constexpr int mostNames = 20;
    std::map<std::string, std::string> namesByQuestion;
    for (int count = 0; const dccElement_s& element : elements) {
        std::string& names = namesByQuestion[element.IsPublished()  ? "albl_Remove_published_entry"
                                             : element.IsSketched() ? "albl_Permanently_remove_profile"
                                                                    : "albl_Permanently_remove_custom_component"];
        if (++count > mostNames) {
            if (!names.ends_with("...")) names += "\n...";
            continue;
        }
        names += '\n' + element.ShownName();
        if (const size_t made = element.IsPublished() || element.IsSketched() ? 0 : models().GetInstances(element.name, 0).size())
            names += ": " + std::to_string(made) + " " + dccLabel("albl_in_the_model");
    }
    std::string message;
    for (const auto& [question, names] : namesByQuestion) message += (message.empty() ? "" : "\n\n") + dccLabel(question.c_str()) + names;
    return ask(dccLabel("albl_Delete_confirmation"), mainFrame, "warning", message, {"albl__Yes", "albl__No"}) == 1;
}

int catalogConfirmCustomComponentReplace(const std::string& component, const std::string& furtherText) {
    const std::string message = dccLabel("albl_Model_contains_custom_component") + " '" + component + "'.\n\n" + furtherText + '\n' +
                                dccLabel("albl_Would_you_like_to_replace_custom_component");
    const int answer =
        ask(dccLabel("albl_Confirm_custom_component_replace"), diaIsDialogDisplayed(catalogDialog) ? catalogDialog : mainFrame,
            "win_question", message, {"albl__Yes", "albl__Yes_for_all", "albl__No", "albl__No_for_all", "albl__Cancel"});
    constexpr int answers[] = {catalogCancel, catalogReplace, catalogReplaceAll, catalogKeep, catalogKeepAll, catalogCancel};
    return answers[answer];
}

void catalogShowPathWarning(const std::string& path, const char* titleKey, const char* messageKey) {
    std::string message = dccLabel(messageKey);
    StdStringReplaceAll(message, "[FILE]", StdPathFilenameOrEmpty(path));
    StdStringReplaceAll(message, "[FOLDER]", PathDirectoryOf(path));
    ask(dccLabel(titleKey), catalogDialog, "warning", message, {"albl__OK"});
}

void catalogShowWarning(const char* titleKey, const char* messageKey) {
    if (messageKey && *messageKey) ask(dccLabel(titleKey), mainFrame, "warning", dccLabel(messageKey), {"albl__OK"});
}
