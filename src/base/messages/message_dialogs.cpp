/*
 * Builds message texts and shows them in dialogs or in the status line. The msgShow functions
 * fetch a text by group and id, put in the arguments and end in msgShowDialogText, which fills the
 * frame and leaves the caller's dialog current. gr_display_the_warning takes raw arrays instead
 * and can also write to the status line, where it tells the error listener too. Apart from these,
 * a callback shows a last dialog before the program exits, with a text that
 * msgDatabaseFatalError_c sets for as long as it lives.
 */
#include "base/messages/message_dialogs.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/tools/tool_scan.h"
#include "fundora/directory.h"
#include "fundora/log.h"

namespace {

// An empty argument leaves the text as it is.
std::string withArguments(std::string text, std::initializer_list<std::string_view> arguments) {
    // One empty argument is enough to keep the others out as well, and a "%s" then stays visible
    // in the text.
    if (std::ranges::any_of(arguments, &std::string_view::empty)) return text;
    // Settled before the loop, as filling a place changes the answer. "Copied" with A and B
    // becomes "Copied A B", but "Copied %s" becomes "Copied A", and B is left out.
    const bool hasPlace = text.find("%s") != std::string::npos;
    size_t position = 0;
    for (const std::string_view argument : arguments)
        if (!hasPlace)
            text.append(" ").append(argument);
        else
            msgPutArgument(text, position, argument);
    return text;
}

bool areTextsAvailable = false;
std::string fatalText;  // while a database file is loaded

void msgAssertExitCallback(const char* file, int line, const char* message) {
    logPrintf(2, "AssertExitCallback: %s %d %s\n", file, line, message);
    kit_dad_displayquestiondialog(diaGetLabelText("albl_Error"), "main_frame", "warning", fatalText.empty() ? message : fatalText.c_str(),
                                  diaGetLabelText("albl__OK"), nullptr, nullptr, nullptr, nullptr, nullptr);
    das_exit(0);
}

}  // namespace

bool msgShowDialogText(const std::string& frame, const std::string& text, int kind) {
    const char *title = "warning_dialog_title", *bitmap = "warning";
    if (kind == msgError) title = "error_dialog_title";
    if (kind == msgMessage) {
        title = "message_dialog_title";
        bitmap = "win_message";
    }
    // Only the picture differs; the title stays that of a warning.
    if (kind == msgCaution) bitmap = "caution";

    // The calls below that name no frame work on the current dialog, so the caller's is saved here
    // and put back at the end.
    char* current = diaSaveCurrentDialog();
    if (kit_dad_getdialogstate(frame.c_str()) == 3) {
        kit_daf_raiseframe(frame.c_str());
        kit_dad_setcurrentdialog(frame.c_str());
    } else {
        kit_dad_displaydialog(frame.c_str(), "warning_message", nullptr);
    }
    if (frame.find("NoOK") != std::string::npos) kit_dad_setfieldvisible("warning_ok", 0);
    // The old text has to go before the frame is made small, or a long one would still count for
    // the size when a short one follows.
    kit_dad_labeltext("message_text", " ");
    kit_daf_setframesize(frame.c_str(), 10, 10);  // it grows with the text
    kit_dad_labeltext("message_text", text.c_str());
    kit_daf_setframetitle(frame.c_str(), msgGetText("dialog_err", title).c_str());
    diaSetTextLabelBitmap(frame.c_str(), "message_bmp", bitmap);
    kit_dad_flush();
    kit_daf_refreshframe(frame.c_str());
    // Cautions and unknown kinds ring too.
    if (kind != msgMessage) msgBell();
    return diaRestoreCurrentDialog(&current);
}

void msgShowMessageDialog(std::string_view group, std::string_view id) { msgShowWarningDialog("Message dialog", group, id); }

void msgShowWarningDialog(const std::string& frame, std::string_view group, std::string_view id) {
    msgShowDialogText(frame, msgGetText(group, id), msgWarning);
}

void msgShowInfoDialog(const std::string& frame, std::string_view group, std::string_view id) {
    msgShowDialogText(frame, msgGetText(group, id), msgMessage);
}

// Each text ends with a line feed, the last one included. The frame is the one that
// msgShowMessageDialog uses, so either replaces the other's message.
void msgShowMessageListDialog(std::string_view group, std::span<const std::string> ids) {
    std::string text;
    for (const std::string& id : ids) text += msgGetText(group, id) + "\n";
    msgShowDialogText("Message dialog", text, msgWarning);
}

void msgShowMessageDialogWithArgument(const std::string& frame, std::string_view group, std::string_view id, std::string_view argument,
                                      int kind) {
    msgShowDialogText(frame, withArguments(msgGetText(group, id), {argument}), kind);
}

void msgShowMessage1Dialog(std::string_view group, std::string_view id, std::string_view argument, int kind) {
    msgShowMessageDialogWithArgument("Message 1 dialog", group, id, argument, kind);
}

void msgShowMessage2Dialog(std::string_view group, std::string_view id, std::string_view argument1, std::string_view argument2, int kind) {
    msgShowDialogText("Message 2 dialog", withArguments(msgGetText(group, id), {argument1, argument2}), kind);
}

int gr_display_the_warning(const char* target, const char* group, int idCount, const char* const* ids, int argumentCount,
                           const char* const* arguments, int kind) {
    // Only the first id must be there; later ones that are null are skipped.
    if (!target || idCount < 1 || !ids || !ids[0]) {
        std::puts("Illegal parameter in function gr_display_the_warning!");
        return 0;
    }
    std::string text;
    for (const char* id : std::span(ids, static_cast<size_t>(idCount)))
        if (id) text += group ? msgGetText(group, id) : id;
    size_t position = 0;
    // Unlike withArguments, this appends what finds no place, and without a blank: "Load %s" with
    // A and B becomes "Load AB". A null argument leaves its place to the next one, while an empty
    // one uses it up.
    for (int i = 0; arguments && i < argumentCount; ++i)
        if (arguments[i] && !msgPutArgument(text, position, arguments[i])) position = text.append(arguments[i]).size();

    const std::string_view place = target;
    // The comparison is by content, as place is a string_view; with the bare pointers it would
    // depend on the address.
    if (place != "main_message_text" && place != "main_error_text") {
        msgShowDialogText(target, text, kind);
        return 0;
    }
    place == "main_message_text" ? diaPrintStatusMessage(nullptr, text.c_str()) : diaPrintStatusMessage(text.c_str(), nullptr);
    // The kind decides here, not the target: a warning in "main_message_text" also reaches the
    // error listener.
    if (kind != msgMessage) {
        msgTellErrorListener(text);
        msgBell();
    }
    return 0;
}

std::string msgExpandLabel(const char* labelKey, const std::function<std::optional<std::string>(const std::string&)>& lookup) {
    const auto usual = [](const std::string& name) -> std::optional<std::string> {
        if (name == "PROGRAM_NAME") return diaGetProductName();
        if (name == "MODEL_NAME") return db_get_current_model_name();
        return {};
    };
    // A given lookup replaces the usual one completely, so it has to answer PROGRAM_NAME and
    // MODEL_NAME itself if the label uses them.
    return toolExpandVariables(diaGetLabelText(labelKey), "%", "%", lookup ? lookup : usual);
}

msgDatabaseFatalError_c::msgDatabaseFatalError_c(std::string_view path) {
    // The text is made in advance, so that the callback has nothing to look up for it after the
    // fault. Before msgRegisterAssertExitCallback has run it stays empty, and the dialog shows the
    // message of the fault.
    if (areTextsAvailable) fatalText = withArguments(diaGetLabelText("albl_LoadFailedAssertExit"), {path});
}

// All objects share one text, so the first to end clears it for any other that still lives.
msgDatabaseFatalError_c::~msgDatabaseFatalError_c() { fatalText.clear(); }

void msgRegisterAssertExitCallback() {
    dbv::SetAssertExitCallback(msgAssertExitCallback);
    areTextsAvailable = true;
}
