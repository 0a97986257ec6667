#include "base/messages/status_message.h"

#include <string>
#include <utility>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_log.h"

namespace {

constexpr const char *frame = "main_frame", *field = "status_text_1";
std::string message, expected, shown;
std::string waiting;  // the prompt of the command that runs: an info covers it for a while
bool isMessageNew = false, isRead = false, isRefusal = false;
int count = 0;

int show() {
    shown = message + (message.empty() || expected.empty() ? "" : " -- ") + expected;
    return kit_daf_setstatusbartext(frame, field, shown.c_str());
}

}  // namespace

int diaMessageCount() { return count; }
void diaMessageIsRead() { isRead = true; }
void diaMessageIsRefusal() { isRefusal = true; }

void diaForgetReadRefusal() {
    if (!isRead || !std::exchange(isRefusal, false)) return;
    message.clear();
    expected.clear();
    show();
}

int diaPrintStatusMessage(const char* prompt, const char* info) {
    if ((prompt && *prompt) || (info && *info)) {
        ++count;
        isRefusal = false;
        if (std::exchange(isRead, false)) {
            message.clear();
            expected.clear();
        }
    }
    for (const auto& [part, text] : {std::pair(&message, prompt), std::pair(&expected, info)}) {
        if (!text) continue;
        *part = text;
        if (!part->empty()) diaMessageLogPrintf(5, "%s%s", text, part->ends_with('\n') ? "" : "\n");
    }
    if (expected.empty()) expected = waiting;
    if (prompt) isMessageNew = *prompt;
    return show();
}

void diaKeepMessageBesidePrompt() {
    const char* prompt = daf_getstatusbartext(frame, field);
    if (!prompt || prompt == shown) return;  // this input has no prompt
    expected = waiting = prompt;
    isRead = false;
    if (!std::exchange(isMessageNew, false)) message.clear();
    show();
}

void diaForgetPrompt() {
    if (expected == waiting) expected.clear();  // an info that the command has left stays
    waiting.clear();
    show();
}

void diaDropMessageOfInput() {
    if (std::exchange(isMessageNew, false)) message.clear();
    expected = waiting;
    show();
}
