/*
 * Keeps the two parts of the status text, message and expected, and writes them joined to the
 * status bar with show(). New texts pass through beginMessage, which clears both parts if the user
 * has read them, and warnings gather in front of the message. The prompt of the running command is
 * remembered in waiting, so that it returns when an info is emptied. The callers report reading,
 * new deeds and the end of commands, and these calls decide how long a text stays.
 */
#include "base/messages/status_message.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_log.h"

namespace {

constexpr const char *frame = "main_frame", *field = "status_text_1";
// shown is the text last written from here; diaKeepMessageBesidePrompt compares the bar with it to
// see whether the kit has written something else.
std::string message, expected, shown;
std::string waiting;                // the prompt of the command that runs: an info covers it for a while
std::vector<std::string> warnings;  // of the last deed that had some
// Set when a deed begins, but the warnings go only with its first message, so a deed that says
// nothing leaves them standing.
bool areWarningsOld = false;
bool isMessageNew = false, isRead = false, isRefusal = false;
int count = 0, deeds = 0;

int show() {
    shown = message + (message.empty() || expected.empty() ? "" : " -- ") + expected;
    return kit_daf_setstatusbartext(frame, field, shown.c_str());
}

void forgetOldWarnings() {
    if (std::exchange(areWarningsOld, false)) warnings.clear();
}

// The warnings "A" and "B." before "C" give "A. B. C".
std::string warningsAnd(const std::string& text) {
    std::string all;
    for (const std::string& warning : warnings) all += warning + (warning.ends_with('.') ? " " : ". ");
    return all + text;
}

void beginMessage() {
    ++count;
    isRefusal = false;
    forgetOldWarnings();
    if (!std::exchange(isRead, false)) return;
    message.clear();
    expected.clear();
}

}  // namespace

int diaMessageCount() { return count; }
void diaMessageIsRead() { isRead = true; }
std::string diaUnreadInfo() { return isRead || expected == waiting ? "" : expected; }

void diaShowInfoAgain(const std::string& text) {
    expected = text;
    show();
}
void diaMessageIsRefusal() { isRefusal = true; }

void diaForgetReadRefusal() {
    // isRead is asked first, so a refusal that nobody has read keeps its mark.
    if (!isRead || !std::exchange(isRefusal, false)) return;
    message.clear();
    expected.clear();
    show();
}

int diaPrintStatusMessage(const char* prompt, const char* info) {
    if ((prompt && *prompt) || (info && *info)) beginMessage();
    for (const auto& [part, text] : {std::pair(&message, prompt), std::pair(&expected, info)}) {
        if (!text) continue;
        *part = text;
        if (!part->empty())
            diaMessageLogWrite(diaMessageChannelOfKind(logOfCommands), (*part + (part->ends_with('\n') ? "" : "\n")).c_str(), true);
    }
    if (expected.empty()) expected = waiting;
    if (prompt) {
        isMessageNew = *prompt;
        // The log has already got the bare text above; the warnings are put in front for the
        // status bar alone.
        if (isMessageNew)
            message = warningsAnd(message);
        else
            warnings.clear();
    }
    return show();
}

void diaTellInPassing(const std::string& text) {
    static std::string before;
    // before holds the last text told in passing. Such a text may be replaced by the next one even
    // unread, so progress doesn't block itself.
    if (!isRead && !message.empty() && message != before) {
        diaMessageLogWrite(diaMessageChannelOfKind(logOfCommands), (text + '\n').c_str(), true);
        return;
    }
    diaPrintStatusMessage(text.c_str(), nullptr);
    before = message;
}

void diaNextDeedBegins() {
    areWarningsOld = true;
    ++deeds;
}
int diaDeedCount() { return deeds; }

void diaAddWarningToMessage(const std::string& text) {
    constexpr size_t most = 10;  // where programs work on without a user
    beginMessage();
    // A warning that is repeated moves to the end instead of standing there twice.
    std::erase(warnings, text);
    if (warnings.size() == most) warnings.erase(warnings.begin());
    // Built before the new warning joins the others, or it would appear twice.
    message = warningsAnd(text);
    warnings.push_back(text);
    isMessageNew = true;
    show();
}

void diaKeepMessageBesidePrompt() {
    const char* prompt = daf_getstatusbartext(frame, field);
    if (!prompt || prompt == shown) return;  // this input has no prompt
    expected = waiting = prompt;
    isRead = false;
    // A new message survives the first prompt after it, which takes the flag; the second prompt
    // clears it.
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
