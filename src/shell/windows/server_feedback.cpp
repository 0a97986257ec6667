/*
 * Reports trouble with the server of a shared model and collects the user's answer. SetProgress
 * keeps the attempt number and the decision to stop, which IsCancelled hands out; Message uses the
 * same attempt number for the countdown in its warning. Error codes go straight to the error
 * dialog.
 */
#include "shell/windows/server_feedback.h"

#include <optional>
#include <string_view>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/tools/dstring.h"
#include "corpa/model/model.h"
#include "dialogs/questions/error_dialogs.h"
#include "fundora/log.h"

namespace {

const char *const mainFrame = "main_frame", *const notResponding = "server_not_responding_NoOK";

// Any answer other than 2 counts as the first button, so the caller goes on trying.
bool isSecondButton(const char* message, const char* first, const char* second) {
    return kit_dad_displayquestiondialog(kit_das_getstring("albl_Vorsk_Girdex_server"), mainFrame, "warning", message,
                                         kit_das_getstring(first), kit_das_getstring(second), nullptr, nullptr, nullptr, nullptr) == 2;
}

// The text of a line "<kind>|…|<text>"
std::optional<std::string> textOf(std::string_view line, std::string_view kind) {
    if (!line.starts_with(kind) || !line.substr(kind.size()).starts_with('|')) return {};
    line.remove_prefix(kind.size() + 1);
    // The search starts before the last character, so a bar that ends the line stays in the text:
    // WARNING|a|b| gives b|. With fewer than two characters size() - 2 would wrap around.
    const size_t bar = line.size() < 2 ? std::string_view::npos : line.rfind('|', line.size() - 2);
    return bar == std::string_view::npos ? std::nullopt : std::optional(std::string(line.substr(bar + 1)));
}

}  // namespace

void ComDbProcessControl_c::CloseNotResponding() {
    if (attempts > 0) kit_dad_deletedialog(notResponding);
}

bool ComDbProcessControl_c::SetProgress(int attempt) {
    if (attempt == -1) {
        isStopped = isSecondButton(kit_das_getstring("albl_Could_not_get_id_from_server"), "albl_Retry", "albl_Exit");
        return isStopped;
    }
    attempts = attempt;
    if (attempt == 0) isStopped = false;
    // Only attempts 10, 20, 30 and so on get past this; the others repeat the last answer without
    // asking.
    if (attempt < 10 || attempt % 10 != 0) return isStopped;

    std::string question = kit_das_getstring("albl_Server_not_responding_after_trying");
    StdStringReplaceAll(question, "%d", std::to_string(model::Model_i::Get()->GetServerRetryCount()));
    isStopped = isSecondButton(question.c_str(), "albl_Retry", "albl_Ignore");
    kit_daf_refreshframe(notResponding);
    kit_daf_refreshframe(mainFrame);
    if (!isStopped) CloseNotResponding();
    return isStopped;
}

void ComDbProcessControl_c::Message(const std::string& line) {
    if (const auto text = textOf(line, "WARNING")) {
        // Counts down to the next question: attempt 1 gives 9, attempt 9 gives 1, attempt 10 gives
        // 0, and attempt 11 starts again at 9.
        const std::string countdown = std::to_string(9 - (attempts - 1) % 10);
        const char *const id = "database_server_not_responding", *const arguments[] = {text->c_str(), countdown.c_str()};
        gr_display_the_warning(notResponding, "dialog_err", 1, &id, 2, arguments, msgWarning);
    } else if (const auto information = textOf(line, "INFORMATIONAL")) {
        logText(1, *information + '\n');
    }
}

void CoUtilErrorHandler_c::Error(int code) { diaShowErrorDialog(code, nullptr, nullptr); }
