/*
 * Turns error codes into warnings or questions and reports the pressed button to a callback. Show
 * and ShowCode store the callback first and then pick a text by code. A warning stays open while
 * the program goes on, and its buttons come back later through diaErrorACB; a question waits and
 * reports before it returns. Both ways end in ReportAnswer, which uses the one stored callback, so
 * a newer error takes over the answers of an older one that is still open.
 */
#include "dialogs/questions/error_dialogs.h"

#include <algorithm>
#include <string>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "corpa/model/autosave_worker.h"

namespace {

// The values follow one another from 10, on which diaAskErrorQuestion relies when it adds the
// button's number.
enum Answer_e { FirstButton = 10, SecondButton, ThirdButton };
// The codes that need more than a plain text from the table, such as a question or an extra
// button.
enum Code_e { LoadDistributionFailure = 4054, TooManyLoads = -2218, DeleteLoadGroup = -2005, OutOfMemory = -1001 };

constexpr struct Message_s {
    int code;
    const char* key;
} messages[] = {
#include "dialogs/questions/error_codes.inc"
};

// Shared by all errors and not cleared after an answer. An error without a callback sets it to
// null.
diaErrorAnswer_t answerCallback = nullptr;

std::string text(const char* key) { return diaGetLabelTextOrEmpty(key); }

// The second button gets no label and is therefore hidden; the third appears if it has one.
void warn(const std::string& message, const char* third = nullptr) { diaShowCoWarning(message.c_str(), "albl_OK", nullptr, third); }

void confirm(const std::string& message) {
    kit_dad_displayconfirmdialog("albl_Vorsk_Girdex", "main_frame", "warning", message.c_str(), "albl__OK");
}

// The reason goes on a line of its own in brackets, and is left out when none is known.
void showWithReason(std::string message) {
    if (const std::string reason = model::LastFileProblem(); !reason.empty()) message += "\n(" + reason + ')';
    msgShowDialogText("Message dialog", message, msgWarning);
}

// Reason 0 stands for the first button and 3 for the second; the third is known by its field name.
// Other events are answered with 0 and reach no callback.
int diaErrorACB(const char* dialog, const char* field, int reason) {
    diaSetCurrentDialog(dialog);
    if (reason == 0) return diaError_c(FirstButton).ReportAnswer();
    if (reason == 3) return diaError_c(SecondButton).ReportAnswer();
    return field && std::string_view(field) == "Button3" ? diaError_c(ThirdButton).ReportAnswer() : 0;
}

}  // namespace

DA_CALLBACK(diaErrorACB);

const char* diaGetLabelTextOrEmpty(const char* labelKey) {
    const char* const found = diaGetLabelText(labelKey);
    // The pointers are compared, not the texts: getting the key itself back means that no label
    // was found.
    return found && found != labelKey ? found : "";
}

int diaShowErrorDialog(int code, diaErrorAnswer_t callback, const char* detail) {
    // The detail decides which set of codes is looked at, so a code known to just one of the two
    // shows nothing when it comes the other way.
    detail ? diaError_c().Show(code, callback, detail) : diaError_c().ShowCode(code, callback);
    return 0;
}

void diaError_c::Show(int code, diaErrorAnswer_t callback, const char* detail) {
    answerCallback = callback;
    // Without a detail the label stands alone, with no separator after it.
    const auto detailed = [&](const char* key, const char* between = " ") { return detail ? text(key) + between + detail : text(key); };
    if (code == -2201) warn(detailed("albl_Warning_MaterialProperties"));
    if (code == -2202) warn(detailed("albl_Warning_ProfileProperties"));
    if (code == -2204) diaAskErrorQuestion(detailed("albl_Warning_LoadDecompOffset").c_str(), "albl_OK", "albl_Cancel", nullptr, code);
    if (code == -2207) warn(detailed("albl_Warning_UndefMaterialProp"));
    if (code == 4053) diaShowCoWarning(detailed("albl_Warning_TrussMemberChangedToNormal", " \n ").c_str(), "albl_Yes", "albl_No", nullptr);
    // Here the detail is the whole message, so there is nothing to show without one.
    if (code == 4055 && detail) warn(detail, "albl_Details__");
}

// Handles codes that come without a detail. The callback is replaced even when the code turns out
// to be unknown and nothing is shown.
void diaError_c::ShowCode(int code, diaErrorAnswer_t callback) {
    answerCallback = callback;
    if (code == LoadDistributionFailure) {
        std::string message = text("albl_Warning_LoadDistributionFailure") + '\n';
        for (const char* line :
             {"albl_Warning_LoadDistributionFailure0", "albl_Warning_LoadDistributionFailure1", "albl_Warning_LoadDistributionFailure2",
              "albl_Warning_LoadDistributionFailure3", "albl_Warning_LoadDistributionFailure4"})
            message += '\n' + text(line);
        // The third button reports ThirdButton; opening the log file is left to the callback.
        return warn(message, "albl_Open_log_file");
    }
    const auto found = std::ranges::find(messages, code, &Message_s::code);
    if (found == std::end(messages)) return;
    // The number is added here because the label's text ends before it.
    const std::string message = text(found->key) + (code == TooManyLoads ? " 50" : "");
    // These two offer a way to cancel, so they are asked as questions and their answer is there
    // before ShowCode returns.
    if (code == DeleteLoadGroup || code == OutOfMemory)
        diaAskErrorQuestion(message.c_str(), code == DeleteLoadGroup ? "albl_Delete" : "albl_OK", "albl_Cancel", nullptr, code);
    else
        warn(message);
}

int diaError_c::ReportAnswer() {
    // The callback gets a pointer to this object's member, and the objects used here are
    // temporary, so it must copy the answer if it needs it later. Its own result is dropped.
    if (answerCallback) answerCallback(&answer);
    return 0;
}

int diaShowCoWarning(const char* message, const char* first, const char* second, const char* third) {
    constexpr const char* dialog = "co_warning_message";
    // Gives the caller its current dialog back on each way out, as the calls below need this one
    // to be current.
    const diaCurrentDialogScope_c scope;
    // An earlier warning is removed first, so its text and buttons don't linger.
    if (diaIsDialogDisplayed(dialog)) diaDeleteKitDialog(dialog);
    if (!diaShowKitDialog(dialog, dialog, nullptr) || !diaSetCurrentDialog(dialog)) return 0;
    kit_dad_labeltext("comessage_text", message);
    kit_dad_labeltext("WarningOK", first ? first : "albl_OK");
    for (const auto& [button, label] : {std::pair("WarningCancel", second), std::pair("Button3", third)}) {
        // Set each time, in both directions. An empty label hides its button just as a null one
        // does.
        diaSetFieldAttributeFlag(button, diaFieldVisible, label && *label);
        if (label) kit_dad_labeltext(button, label);
    }
    return 0;
}

// Reports to the callback that Show or ShowCode stored last, so a direct call answers to that one
// as well. The code affects the title alone; other codes use the message as title.
int diaAskErrorQuestion(const char* message, const char* first, const char* second, const char* third, int code) {
    const diaCurrentDialogScope_c scope;
    const char* const title = code == DeleteLoadGroup ? diaGetLabelText("albl_DeleteLoadGroup")
                              : code == OutOfMemory   ? diaGetLabelText("albl_Warning_MallocErr")
                                                      : message;
    int pressed = kit_dad_displayquestiondialog(title, "main_frame", "warning", message, first ? first : "albl_OK", second ? second : "",
                                                third, nullptr, nullptr, nullptr);
    // Without a second button, closing counts as the first.
    if (pressed < 1 || pressed > 3) pressed = second ? 2 : 1;  // to close the question is no consent to delete
    // Button 2 gives 10 + 2 - 1 = 11, which is SecondButton.
    return diaError_c(FirstButton + pressed - 1).ReportAnswer();
}

// Shows one message even if several flags are set, and the order of the tests decides which: 0x6
// gives the text for 0x2, and 0x4004 the one for 0x4000. Flags not tested here, or none, end in
// the general read error, without a reason.
void diaShowDatabaseReadError(unsigned flags) {
    if (flags & 0x1) return showWithReason(msgGetText("dialog_err", "read_database_error"));
    if (flags & 0x2) return showWithReason(msgGetText("dialog_err", "corrupted_database_read"));
    if (flags & 0x4000) return msgShowMessageDialog("dialog_err", "corrupted2_database_read");
    if (flags & 0x4) return msgShowMessageDialog("dialog_err", "inconsistent_database");
    if (flags & 0x8) return msgShowMessageDialog("dialog_err", "version_conflict");
    if (flags & 0x40) return msgShowMessageDialog("dialog_err", "autosave_conflict");
    if (flags & 0x100) return confirm("albl_Errors_in_model_ID_s__Restart");
    if (flags & 0x400) return confirm("albl_Header_information_of_model_is_corrupted");
    if (flags & 0x1000)
        return confirm(text("albl_Internal_error_merging_model_changes") + '\n' + text("albl_Please_contact_Vorsk_Girdex_support"));
    msgShowMessageDialog("dialog_err", "read_database_error");
}
