#include <string>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "dialogs/controls/field_helpers.h"
#include "misc/interaction/small_dialogs.h"
#include "shell/startup/appl_language.h"

namespace {

constexpr const char* dialogName = "dia_language_selection";

std::string labelOf(std::string language) {  // in the user's language, where there is a text
    std::string key = "albl_" + language;
    for (char& c : key)
        if (c == ' ') c = '_';
    const std::string label = diaGetLabelText(key.c_str());
    return label == key ? language : label;
}

int diaLanguageSelectionOKPCB() {
    const diaCurrentDialogScope_c scope{dialogName};
    std::string language;
    const bool isChanged = scope && diaFieldGetString("Language", language) && applSetApplicationLanguage(language.c_str());
    msgShowDialogText("language_changed",
                      diaGetLabelText(isChanged ? "albl_Language_changed_message" : "albl_Language_change_failed_message"),
                      isChanged ? msgMessage : msgWarning);
    return 0;
}

}  // namespace

DA_CALLBACK(diaLanguageSelectionOKPCB);

int langShowSelectionDialog() {
    tool_strlist_t installed;
    applGetAvailableLanguages(&installed);
    const std::vector<std::string> languages(installed.items, installed.items + installed.count);
    tool_strlist_free(&installed);
    if (languages.empty() || diaDisplayKitDialog(dialogName, dialogName, nullptr) != 0) return 0;
    std::vector<std::string> labels;
    std::vector<const char*> texts, values;
    for (const std::string& language : languages) {
        labels.push_back(labelOf(language));
        values.push_back(language.c_str());
    }
    for (const std::string& label : labels) texts.push_back(label.c_str());
    const diaCurrentDialogScope_c scope{dialogName};
    diaSetOptionMenuStrings("Language", texts.data(), values.data(), int(texts.size()));
    diaFieldSetString("Language", applGetLanguage().c_str());
    return 0;
}
