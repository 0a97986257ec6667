/*
 * Fills the inquiry dialog, adds to its text and empties it. The object's numbers and the text are
 * kept in two variables of this file, which outlive the calls because the dialog is bound to the
 * record and its text field is set as a whole. Showing goes in a fixed order: record, display,
 * making the dialog current, then title, fields and text. Adding and clearing make the dialog
 * current through a scope object and leave the fields alone if that fails.
 */
#include "reports/inquiry/inquiry_dialog.h"

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/framework/da_dialogs.h"
#include "view/libio/highlight.h"

namespace {

constexpr char dialog[] = "qz_inquire";
qz_inquire_list_dialog_t record;
// The whole text on display. A line is added by extending this string and setting the field again.
std::string shownText;

#define IN_DIALOG(member) DA_FIELD(qz_inquire_list_dialog_t, #member, member)
constexpr da_field_t dialogFields[] = {
    IN_DIALOG(qz_inq_id), IN_DIALOG(qz_inq_type), IN_DIALOG(qz_inq_sysno), IN_DIALOG(qz_inq_raw_sysno), {}};

void io_set_inquire_dialog_title(io_inquire_mode_e mode) {
    std::string title = diaGetLabelText(mode == IO_INQUIRE_MODEL_SIZE          ? "albl_Inquire_Model_Size"
                                        : mode == IO_INQUIRE_CENTER_OF_GRAVITY ? "albl_Inquire_Center_of_Gravity"
                                        : mode == IO_INQUIRE_PHASES            ? "albl_Inquire_Phases"
                                                                               : "albl_Inquire_Object");
    // The label can end in dots, as menu items do; a title goes without them.
    if (title.ends_with("...")) title.resize(title.size() - 3);
    kit_daf_setframetitle(dialog, title.c_str());
}

bool showText() { return diaSetFieldValue("inquire_object", shownText.c_str()); }

void io_set_inquire_text(const io_inquire_lines_t& lines) {
    shownText.clear();
    for (const std::string& line : lines) shownText += line + '\n';
    showText();
}

int qz_inquire_cancel_cb() {
    io_redraw_highlighted();
    return 0;
}

}  // namespace

int io_show_inquire_dialog(io_inquire_mode_e mode, const io_inquire_lines_t& lines, const qz_inquire_list_dialog_t& object) {
    record = object;
    diaSetMinMaxButtons(1);
    diaDisplayKitDialog(dialog, "qz_inquire_object", &record);
    // Switched back before the early return below, so that the setting doesn't stay on when the
    // dialog fails to show.
    diaSetMinMaxButtons(0);
    if (kit_dad_setcurrentdialog(dialog) != FNK_ERROR_OK) return 0;
    io_set_inquire_dialog_title(mode);
    // The container is visible for a single object and hidden for the other modes.
    kit_dad_setfieldvisible("Container_111", mode == IO_INQUIRE_OBJECT);
    diaSetFieldValues();
    io_set_inquire_text(lines);
    return 1;
}

bool io_append_inquire_text(const std::string& line) {
    const diaCurrentDialogScope_c scope(dialog);
    // Tested before the text grows, so a line for a closed dialog isn't kept.
    if (!scope) return false;
    shownText += line + '\n';
    return showText();
}

void io_clear_inquire_dialog() {
    // Emptied even when the dialog is closed, while the text is cleared only if the dialog can be
    // made current.
    record = {};
    if (const diaCurrentDialogScope_c scope{dialog}) {
        diaSetFieldValues();
        io_set_inquire_text({});
    }
}

DA_RECORD(qz_inquire_list_dialog_t);
DA_DIALOG(qz_inquire_object, dialogFields);
DA_CALLBACK(qz_inquire_cancel_cb);
