#include "fundora/cancel.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <ctime>
#include <list>
#include <map>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

#include "fundora/long_work.h"

namespace {

// Loops over whole models ask it for each object: some milliseconds more or less don't count, the time for asking does.
struct Clock_t {
    using duration = std::chrono::nanoseconds;
    using rep = duration::rep;
    using period = duration::period;
    using time_point = std::chrono::time_point<Clock_t>;
    static constexpr bool is_steady = true;
    static time_point now() {
        timespec time{};
        clock_gettime(CLOCK_MONOTONIC_COARSE, &time);
        return time_point(std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec));
    }
};

constexpr char hiddenButton[] = "cancel_button_hidden";

struct Dialog_s {
    int handle;  // 0: the usual one
    Clock_t::time_point due;
    std::string message, title, option, progressText;  // translated
    int bars = 0;
    std::array<int, 3> position{};
    std::map<int, std::string> lines;
    bool pressed = false;

    bool HasButton() const { return option != hiddenButton; }
};

struct {
    std::function<int(const char*, const char*, const char*, const char*, int)> display;
    std::function<int()> remove;
    std::function<int(int, const char*)> setText;
    std::function<int(int, int)> setPosition;
    std::function<int()> getStatus;
} kit;

std::function<std::string(const std::string&)> translate;
std::string productName;
bool enabled = true;

std::thread::id userThread = std::this_thread::get_id();              // the one that loads the library, until somebody shows dialogs
bool isWorker() { return std::this_thread::get_id() != userThread; }  // as of an autosave: nobody hears how far it is

std::list<Dialog_s> dialogs;  // in the order of opening; the kit shows the last one whose time has come
int openCount = 0;            // how often the usual one was asked for
int lastHandle = 0;
int shownHandle = -1;
Clock_t::time_point lastAsked;

struct Share_s {
    double from, to;  // per cent of the main bar
    bool hasPieces;
    int last = 0;  // as told by the piece that runs
};
std::vector<Share_s> shares;  // each inside the one before it
double filled = 0;

struct Way_s {  // of the work that is taken back
    int position;
    std::vector<Share_s> shares;
    double filled;
};
std::optional<Way_s> wayBack;

void openShare(double ofTheRest, bool hasPieces) {
    if (shares.empty()) filled = 0;
    const double end = shares.empty() ? 100 : shares.back().to;
    shares.push_back({filled, filled + (end - filled) * ofTheRest, hasPieces});
}

int placeOnBar(int percent) {
    if (shares.empty()) return percent;
    Share_s& share = shares.back();
    if (share.hasPieces && percent < share.last / 2) share.from = filled;  // another piece begins
    share.last = percent;
    const double room = (share.to - share.from) / (share.hasPieces ? 3 : 1);
    filled = std::max(filled, share.from + room * percent / 100);
    return static_cast<int>(filled);
}

std::string translated(std::string_view key) {
    const std::string text(key);
    return translate && !text.empty() ? translate(text) : text;
}

Dialog_s* find(int handle) {
    const auto found = std::ranges::find(dialogs, handle, &Dialog_s::handle);
    return found == dialogs.end() ? nullptr : &*found;
}

void hide() {
    if (shownHandle >= 0 && kit.remove) kit.remove();
    shownHandle = -1;
}

// Brings what the kit shows up to date.
void refresh() {
    const auto now = Clock_t::now();
    const auto top = std::find_if(dialogs.rbegin(), dialogs.rend(), [&](const Dialog_s& dialog) { return dialog.due <= now; });
    const int handle = enabled && top != dialogs.rend() ? top->handle : -1;
    if (handle == shownHandle) return;
    hide();
    if (handle < 0 || !kit.display) return;
    if (kit.display(top->message.c_str(), top->title.c_str(), top->option.c_str(), top->progressText.c_str(), top->bars) != 1)
        return;  // it shows one at a time, and somebody else's now; the next look tries again
    shownHandle = handle;
    for (const auto& [line, text] : top->lines)
        if (kit.setText) kit.setText(line, text.c_str());
    for (int bar = 1; bar <= 2; ++bar)
        if (kit.setPosition && top->position[bar] > 0) kit.setPosition(bar, top->position[bar]);
}

void open(int handle, int delayMs, std::string_view message, std::string_view title, std::string_view option, std::string_view progressText,
          int bars) {
    const bool isKeyword = option == hiddenButton;
    dialogs.push_back({handle,
                       Clock_t::now() + std::chrono::milliseconds(std::max(delayMs, 0)),
                       translated(message),
                       title.empty() ? productName : translated(title),
                       isKeyword ? std::string(option) : translated(option),
                       translated(progressText),
                       bars,
                       {},
                       {}});
    refresh();
}

bool isPressed(int handle) {
    if (isWorker()) return false;
    const Dialog_s* const dialog = find(handle);
    if (!enabled || !dialog) return false;
    if (dialog->pressed) return true;
    const auto now = Clock_t::now();
    if (now - lastAsked >= std::chrono::milliseconds(50)) {
        lastAsked = now;
        refresh();
        // The kit handles waiting input here, which may open and close dialogs.
        const int shown = shownHandle;
        const Dialog_s* const top = find(shown);
        const bool pressed = top && top->HasButton() && kit.getStatus && kit.getStatus() == 1;
        if (Dialog_s* const still = find(shown); pressed && still) still->pressed = true;
    }
    const Dialog_s* const after = find(handle);
    return after && after->pressed;
}

}  // namespace

bool cncl_display_cancel_dialog(int delayMs, std::string_view message, std::string_view title, std::string_view option,
                                std::string_view progressText, int bars) {
    if (openCount++ == 0) open(0, delayMs, message, title, option, progressText, bars);
    return true;
}

bool cncl_delete_cancel_dialog() {
    if (openCount == 0 || --openCount > 0) return true;
    cncl_delete_cancel_dialog_n(0);
    return true;
}

bool cncl_is_displayed() { return enabled && openCount > 0; }
bool cncl_cancel_pressed() { return isPressed(0); }

void cncl_set_progress_pos(int bar, int percent) {
    if (isWorker()) return;
    Dialog_s* const dialog = find(0);
    if (!dialog || bar < 1 || bar > 2) return;
    if (dialog->pressed && !wayBack) return refresh();
    percent = placeOnBar(std::clamp(percent, 0, 100));
    if (wayBack) percent = wayBack->position * (100 - percent) / 100;
    const bool changed = std::exchange(dialog->position[bar], percent) != percent;
    refresh();
    if (changed && shownHandle == 0 && kit.setPosition) kit.setPosition(bar, percent);
}

void cncl_set_progress_text(int line, std::string_view key) {
    Dialog_s* const dialog = find(0);
    if (!dialog) return;
    const std::string text = dialog->lines[line] = translated(key);
    refresh();
    if (shownHandle == 0 && kit.setText) kit.setText(line, text.c_str());
}

cnclBox_c::cnclBox_c(size_t objects, std::string_view message, std::string_view option) {
    constexpr size_t plant = 50'000;
    cncl_display_cancel_dialog(objects > plant ? 0 : 1000, message, {}, option, {}, 1);
}
cnclBox_c::~cnclBox_c() { cncl_delete_cancel_dialog(); }

cnclPieces_c::cnclPieces_c() { openShare(1, true); }
cnclPieces_c::~cnclPieces_c() { shares.pop_back(); }

cnclShare_c::cnclShare_c(double ofTheRest) : isCounted(!isWorker() && !shares.empty()) {
    if (isCounted) openShare(ofTheRest / 100, false);
}
cnclShare_c::~cnclShare_c() {
    if (!isCounted) return;
    cncl_set_progress_pos(1, 100);
    shares.pop_back();
}

cnclTakingBack_c::cnclTakingBack_c() {
    const Dialog_s* const dialog = find(0);
    wayBack = {dialog ? dialog->position[1] : 0, std::exchange(shares, {}), filled};
    openShare(1, false);
}
cnclTakingBack_c::~cnclTakingBack_c() {
    shares = std::move(wayBack->shares);
    filled = wayBack->filled;
    wayBack.reset();
}
bool cnclTakingBack_c::IsAlive() { return wayBack && !isWorker(); }

int cncl_display_cancel_dialog_n(int delayMs, std::string_view message, std::string_view title, std::string_view button) {
    open(++lastHandle, delayMs, message, title, button, {}, 0);
    return lastHandle;
}

bool cncl_cancel_pressed_n(int handle) { return handle > 0 && isPressed(handle); }

void cncl_delete_cancel_dialog_n(int handle) {
    dialogs.remove_if([&](const Dialog_s& dialog) { return dialog.handle == handle; });
    refresh();
}

void cncl_initialize_cancel_library(std::string_view product) { productName = product; }
void cnclRegisterTranslationCB(std::function<std::string(const std::string& key)> function) { translate = std::move(function); }
void cnclSetProcessCreationData(std::string_view, std::string_view, std::string_view) {}  // no program of its own shows the dialog here

void cnclEnableProgressDialog(bool enable) {
    enabled = enable;
    refresh();
}

void cnclRegisterProgressDialogCallbacks(
    std::function<int(const char* message, const char* title, const char* option, const char* progressText, int bars)> display,
    std::function<int()> remove, std::function<int(int line, const char* text)> setText,
    std::function<int(int bar, int percent)> setPosition, std::function<int()> getStatus) {
    userThread = std::this_thread::get_id();
    hide();
    kit = {std::move(display), std::move(remove), std::move(setText), std::move(setPosition), std::move(getStatus)};
    refresh();
}

void cnclPressForTest() {
    Dialog_s* top = find(shownHandle);
    if (!top && !dialogs.empty()) top = &dialogs.back();
    if (top) top->pressed = top->HasButton();
}
