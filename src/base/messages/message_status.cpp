/*
 * Makes texts out of message ids, arguments, lengths and angles and hands them to
 * diaPrintStatusMessage as the prompt or the info. Errors and refusals are also marked as such,
 * told to a listener and accompanied by the bell. Whether the bell rings now, later or not at all
 * depends on the state in bell, which lasts from call to call.
 */
#include "base/messages/message_status.h"

#include <cmath>
#include <string>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/messages/message_log.h"
#include "base/messages/status_message.h"
#include "base/tools/unit_settings.h"
#include "fundora/conversion.h"
#include "fundora/log.h"
#include "lineara/worlds.h"

namespace {

constexpr int lengthQuantity = 10;

// isPending is set only by a bell that comes while isDeferred is on, and taken back when the
// deferring ends.
struct Bell_s {
    bool isEnabled = true, isDeferred = false, isPending = false;
} bell;

// The argument is appended, without a blank, when msgPutArgument finds no place for it.
std::string textOf(std::string_view group, std::string_view id, std::string_view argument) {
    std::string text = msgGetTextOrDefault(group, id, id);
    size_t position = 0;
    if (!msgPutArgument(text, position, argument)) text += argument;
    return text;
}

std::string numberedId(int number) { return "msg_no_" + std::to_string(number); }

std::string lengthWithUnit(double value) {
    const std::string unit = untGetUnitLabel(lengthQuantity);
    return untFormatUnitValue(lengthQuantity, value, 1) + (unit == "ft-in" ? "" : " " + unit);
}

std::string pointText(const double* point) {
    const auto text = [&](int i) { return untFormatUnitValue(lengthQuantity, point[i], 0); };
    return " (" + text(0) + ", " + text(1) + ", " + text(2) + ")";
}

}  // namespace

void msgShowPromptText(std::string_view group, std::string_view id, std::string_view argument) {
    diaPrintStatusMessage(textOf(group, id, argument).c_str(), nullptr);
}

void msgShowInfoText(std::string_view group, std::string_view id, std::string_view argument) {
    diaPrintStatusMessage(nullptr, textOf(group, id, argument).c_str());
}

void msgShowPrompt(std::string_view group, std::string_view id) { msgShowPromptText(group, id, ""); }
void msgShowInfo(std::string_view group, std::string_view id) { msgShowInfoText(group, id, ""); }
void msgShowNumberedPrompt(int number) { msgShowPrompt("by_number", numberedId(number)); }
void msgShowInfoLabel(const char* labelKey) { diaPrintStatusMessage(nullptr, diaGetLabelText(labelKey)); }
void msgShowInfoRaw(std::string_view text) { diaPrintStatusMessage(nullptr, std::string(text).c_str()); }

void msgShowError(const std::string& text) {
    msgShowInfoRaw(text);
    // Has to follow the printing: a new text that isn't empty takes the mark of a refusal away.
    diaMessageIsRefusal();
    msgTellErrorListener(text);
    msgBell();
}

int msgShowByMode(std::string_view group, std::string_view id, int mode) { return msgShowTextByMode(group, id, "", mode); }

// Modes other than msgInfo show a prompt, unknown ones too; only msgPromptAndBell goes on to the
// mark, the listener and the bell.
int msgShowTextByMode(std::string_view group, std::string_view id, std::string_view argument, int mode) {
    mode == msgInfo ? msgShowInfoText(group, id, argument) : msgShowPromptText(group, id, argument);
    if (mode != msgPromptAndBell) return 1;
    diaMessageIsRefusal();
    msgTellErrorListener(textOf(group, id, argument));
    return msgBell();
}

int msgShowNumbered(int number, int mode) { return msgShowByMode("by_number", numberedId(number), mode); }

void msgShowInPassing(int number) { diaTellInPassing(textOf("by_number", numberedId(number), "")); }

// The status line and the listener get the text with argument; the log gets the one with inLog,
// unless that is empty. So the log can name more than fits into the line.
void msgShowWarning(std::string_view id, std::string_view argument, std::string_view inLog) {
    const std::string text = textOf("info", id, argument);
    diaAddWarningToMessage(text);
    logText(logOfCommands, (inLog.empty() ? text : textOf("info", id, inLog)) + '\n');
    msgTellWarningListener(text);
}

void msgShowCancelled() {
    msgClearPrompt();  // its warnings are of what has been taken back
    msgShowPrompt("info", "operation_canceled");
    diaMessageIsRefusal();
}

// The empty text, unlike null, also makes diaPrintStatusMessage forget the warnings, which
// msgShowCancelled relies on.
void msgClearPrompt() { diaPrintStatusMessage("", nullptr); }
// When the info is emptied, the prompt of the running command comes back in its place.
void msgClearInfo() { diaPrintStatusMessage(nullptr, ""); }

void msgClearStatusPart(int part) {
    if (part == 0) msgClearInfo();
    if (part == 1 || part == 2) msgClearPrompt();
}

int msgResetInfo() {
    msgClearInfo();
    return 1;
}

// However many bells come while they are deferred, they leave one mark. A disabled bell leaves
// none.
int msgBell() {
    if (bell.isEnabled && bell.isDeferred)
        bell.isPending = true;
    else if (bell.isEnabled)
        ziv_b_bell();
    return 1;
}

bool msgSetBellEnabled(bool isEnabled) { return std::exchange(bell.isEnabled, isEnabled); }

bool msgSetBellDeferred(bool isDeferred) {
    const bool before = std::exchange(bell.isDeferred, isDeferred);
    // isDeferred is already off here, so msgBell rings instead of setting the mark again. If the
    // bell has been disabled meanwhile, the waiting one is dropped silently.
    if (!isDeferred && std::exchange(bell.isPending, false)) msgBell();
    return before;
}

int msgShowPercentCompleted(int percent) {
    // Begins at -1 so that 0 percent is shown as well. Of the calls with 5, 5 and 6 only the first
    // and the third print.
    static int shown = -1;
    if (std::exchange(shown, percent) != percent) msgShowInfoText("info", "percent_completed", std::to_string(percent));
    return 1;
}

int msgShowDimensionInfo(char kind, const std::array<double, 7>& values) {
    std::string text = lengthWithUnit(values[0]);
    if (kind == 'x' || kind == 'y') {
        msgShowPromptText("info", kind == 'x' ? "x_dimension" : "y_dimension", text);
        return 1;
    }
    const double *const first = &values[1], *const second = &values[4];
    bool differ = false;
    // Points count as different from 0.001 on in any one coordinate; for kind 'b' closer ones are
    // shown as one point.
    for (int i = 0; i < 3; ++i) differ = differ || std::abs(first[i] - second[i]) >= 0.001;
    if (kind == 'v' || kind == 'b') text += pointText(first);
    if (kind == 'w' || (kind == 'b' && differ)) text += pointText(second);
    msgShowPromptText("info", "dimension", text);
    return 1;
}

int msgShowArcDimensionInfo(double length1, double length2) {
    std::string text = msgGetText("info", "arc_dimension");
    size_t position = 0;
    // The position is handed on from the first length to the second. Unlike in textOf, a length
    // without a place in the text is not appended.
    for (const double length : {length1, length2}) msgPutArgument(text, position, lengthWithUnit(length));
    diaPrintStatusMessage(text.c_str(), nullptr);
    return 1;
}

void msgShowAngleInfo(double degrees) {
    conversion::set_no_of_input(1);  // a plain number, whatever the unit of lengths
    const std::string text = conversion::Format("%.3f", degrees);
    // Set back before msgShowPromptText, so that the setting serves this one number alone.
    conversion::set_no_of_input(0);
    msgShowPromptText("info", "angle_dimension", text);
}
