/*
 * Wraps the kit's dialogs for the model commands: titles and button texts arrive as label keys and
 * are looked up here, while the message is passed on as finished text.
 */
#include "model/lifecycle/warnings.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"

std::string cmdModelExistsText(std::string_view name) {
    std::string text = diaGetLabelText("albl_Model_name_already_exists");
    size_t position = 0;
    msgPutArgument(text, position, name);
    return text;
}

void cmdShowWarning(const char* title, const std::string& message) {
    kit_dad_displayconfirmdialog(diaGetLabelText(title), "main_frame", "warning", message.c_str(), diaGetLabelText("albl__OK"));
}

int cmdAskWarning(const char* title, const std::string& message, const char* button1, const char* button2, const char* button3) {
    // A button without a key stays null and is not looked up, which is how a question with fewer
    // buttons leaves out the rest.
    const auto text = [](const char* key) { return key ? diaGetLabelText(key) : nullptr; };
    return kit_dad_displayquestiondialog(diaGetLabelText(title), "main_frame", "warning", message.c_str(), text(button1), text(button2),
                                         text(button3), nullptr, nullptr, nullptr);
}
