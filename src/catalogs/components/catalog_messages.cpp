#include "catalogs/components/catalog_messages.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/process/appl_path.h"
#include "base/tools/dstring.h"
#include "catalogs/components/element.h"

namespace {

constexpr char mainFrame[] = "main_frame", catalogDialog[] = "ElementCatalogDialog";

int ask(const std::string& title, const char* frame, const char* bitmap, const std::string& message,
        std::initializer_list<const char*> keys) {
    std::string buttons[6];
    const char* texts[6] = {};
    for (size_t i = 0; const char* key : keys) buttons[i] = dccLabel(key), texts[i] = buttons[i].c_str(), ++i;
    return kit_dad_displayquestiondialog(title.c_str(), frame, bitmap, message.c_str(), texts[0], texts[1], texts[2], texts[3], texts[4],
                                         texts[5]);
}

}  // namespace

bool catalogAskYesNo(const std::string& title, const std::string& message) {
    return ask(title, mainFrame, "win_message", message, {"albl__Yes", "albl__No"}) == 1;
}

void catalogTell(const std::string& title, const std::string& message) { ask(title, mainFrame, "win_message", message, {"albl__OK"}); }

bool catalogConfirmDelete() {
    return ask(dccLabel("albl_Delete_confirmation"), mainFrame, "warning", dccLabel("albl_Permanently_remove_custom_component"),
               {"albl__Yes", "albl__No"}) == 1;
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
