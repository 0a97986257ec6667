/*
 * Collects message texts from any thread in one queue for each pane and hands them on to the panes
 * of a dialog. A text is first queued under the lock. If it comes from the thread that last showed
 * the dialog, and the dialog is displayed, that thread then writes out what waits in all queues.
 * Texts of other threads stay queued until that thread logs something or the dialog is shown
 * again.
 */
#include "base/messages/message_log.h"

#include <array>
#include <cstdio>
#include <deque>
#include <mutex>
#include <string>
#include <thread>
#include <utility>

#include "base/kit/dialog_bars.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "fundora/date.h"
#include "fundora/misc.h"

namespace {

constexpr const char* dialog = "MessageDialog";
constexpr std::array panes{"BramixLogScroll", "NumberingHistoryScroll", "DrawingHistoryScroll", "MessagesScroll",
                           "MiscScroll",      "AnalysisScroll"};
constexpr int keptLines = 1000;

struct Log_s {
    std::mutex lock;
    std::array<std::deque<std::string>, panes.size()> waiting;
    // True while the last text of the pane has not ended its line; the text that goes on with it
    // gets no time.
    std::array<bool, panes.size()> isInsideLine{};
    std::thread::id kitThread;  // none before the dialog was shown; texts of other threads wait for the next one of this
};

Log_s& theLog() {
    static Log_s& log = *new Log_s;  // lines are logged until the very end of the process
    return log;
}

// Channels 1 to 6 give the panes 0 to 5. Whatever lies outside, 0 and negative numbers too, gives
// pane 0, so the result can always be used as an index.
size_t paneOf(int channel) { return channel >= 1 && channel <= std::ssize(panes) ? channel - 1 : 0; }

void writeWaiting() {
    const diaCurrentDialogScope_c scope(dialog);
    if (!scope) return;
    for (size_t pane = 0; pane < panes.size(); ++pane) {
        std::string texts;
        {
            // Held only while the texts are taken out. The kit call below stands outside, since
            // logging from within it would lock the same mutex again.
            const std::lock_guard guard(theLog().lock);
            for (const std::string& text : theLog().waiting[pane]) texts += text;
            theLog().waiting[pane].clear();
        }
        if (!texts.empty()) dad_textadd(panes[pane], texts.c_str());
    }
}

}  // namespace

// Kind 5, for example, gives channel 4 and so the pane "MessagesScroll". Kind 0 gives channel 0,
// which diaMessageLogWrite turns away.
int diaMessageChannelOfKind(int kind) { return kind == 0 ? 0 : kind >= 3 && kind <= 7 ? kind - 1 : 1; }

const char* diaMessagePaneName(int channel) { return panes[paneOf(channel)]; }

void diaMessageLogPrintf(int kind, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    diaMessageLogPrintHandler(kind, format, arguments);
    va_end(arguments);
}

void diaMessageLogPrintHandler(int kind, const char* format, va_list arguments) {
    char text[1024];
    const int length = format ? std::vsnprintf(text, sizeof text, format, arguments) : -1;
    if (length < 0) return;
    // vsnprintf returns the length that the whole text would have, so 1024 or more means that its
    // end is lost, with any line end it had.
    const std::string line = length < std::ssize(text) ? text : tools::CutUtf8(text, sizeof text - 2) + '\n';  // the next begins its own
    diaMessageLogWrite(diaMessageChannelOfKind(kind), line.c_str(), true);
}

bool diaMessageLogWrite(int channel, const char* text, bool stamp) {
    if (!channel || !text) return false;
    Log_s& log = theLog();
    std::unique_lock guard(log.lock);
    const size_t pane = paneOf(channel);
    // Stores whether this text leaves its line open and gets the state before it: of "a", "b\n"
    // and "c", written in turn, "a" and "c" are stamped.
    const bool beginsLine = !std::exchange(log.isInsideLine[pane], !std::string_view(text).ends_with('\n'));
    log.waiting[pane].push_back(stamp && beginsLine ? tools::get_current_time_string(false) + " - " + text : text);
    if (log.waiting[pane].size() > keptLines) log.waiting[pane].pop_front();
    const bool mayUseKit = log.kitThread == std::this_thread::get_id();
    // writeWaiting locks the same mutex, which is not recursive, so it has to be free by then.
    guard.unlock();
    if (mayUseKit && diaIsDialogDisplayed(dialog)) writeWaiting();
    return true;
}

bool diaShowMessageDialog() {
    const diaCurrentDialogScope_c scope;
    if (!diaShowDialogBar(dialog, dialog, nullptr)) return false;
    for (const char* pane : panes) kit_dao_setattributes(diaFindKitObject(diaFindDialogObject(dialog), pane), "MAXLINES", keptLines);
    {
        const std::lock_guard guard(theLog().lock);
        theLog().kitThread = std::this_thread::get_id();
    }
    writeWaiting();
    return true;
}

bool diaShowMessagesOfCommands() {
    if (!diaShowMessageDialog()) return false;
    const diaCurrentDialogScope_c scope(dialog);
    return scope && kit_dad_settabbeditem("messages_tab") == FNK_ERROR_OK;
}

bool diaHideMessageDialog() { return diaHideDialogBar(dialog); }
