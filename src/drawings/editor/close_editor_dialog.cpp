/*
 * Shows the question about unsaved changes and acts on the answer. The record and the number of
 * the next drawing wait in file-wide variables between showing the dialog and its callback. The
 * next drawing is opened only after the editor has been left.
 */
#include "drawings/editor/close_editor_dialog.h"

#include <cstdint>
#include <string_view>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/editor/drawing_session.h"
#include "plana/drawings.h"

namespace {

// The dialog is given the address of this record, so it must outlive the function that shows it.
struct gr_close_drawing_dialog_t {
    int32_t mode = 0, createSnapshot = 1, freeze = 0;
} record;
constexpr da_field_t fields[] = {DA_FIELD(gr_close_drawing_dialog_t, "gr_save_snapshot_with_the_drawing", createSnapshot),
                                 DA_FIELD(gr_close_drawing_dialog_t, "gr_close_save_dr_editor_freeze", freeze),
                                 {}};

constexpr char instance[] = "gr_close_dr_editor_confirm_instance";
int nextDrawing = 0;

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

int dia_confirm_close_drawing_editor_cb(const char*, const char*, const char* command) {
    // A missing command counts as cancel.
    const std::string_view answer = command ? command : "cancel";
    const diaCurrentDialogScope_c dialog{instance};
    // The fields must be read before the dialog is deleted in the next step.
    if (dialog) diaGetFieldValues();
    kit_dad_deletedialog(instance);
    // Cleared whatever the answer is, so that a cancelled request can't open its drawing later.
    const int next = std::exchange(nextDrawing, 0);
    if (answer == "cancel") return 0;

    plana().EditorSettings().createSnapshot = record.createSnapshot;
    // The freeze box counts only together with save; any other answer that gets here leaves
    // without saving.
    const char* action = answer != "save" ? "no" : record.freeze ? "freeze" : "save";
    if (!gr_leave_editor_after(action)) {
        if (answer == "save") msgShowMessageDialog("drawing", "drawing_cannot_be_saved");
        return 0;
    }
    models().CommitChanges();  // it keeps the lock of a frozen drawing
    if (next) gr_open_drawing_by_id(next);
    return 0;
}

}  // namespace

DA_RECORD(gr_close_drawing_dialog_t);
DA_DIALOG(gr_close_dr_editor_confirm, fields);
DA_CALLBACK(dia_confirm_close_drawing_editor_cb);

void gr_show_close_editor_dialog(int next) {
    nextDrawing = next;
    // The snapshot choice is carried over, while freeze starts at 0 each time.
    record = {.createSnapshot = plana().EditorSettings().createSnapshot};
    diaDisplayKitDialog(instance, "gr_close_dr_editor_confirm", &record);
    const diaCurrentDialogScope_c dialog{instance};
    if (!dialog) return;
    if (!optOptions_c::Get().GetBool("QZ_DRAWING_SNAPSHOT_CREATION"))
        diaSetFieldAttributeFlag("gr_save_snapshot_with_the_drawing", diaFieldVisible, false);
    // A drawing that can't be edited can't be saved or frozen either, so just those two fields are
    // disabled.
    if (plana().IsDrawingEditable(plana().GetDatabaseNameOfDrawing(plana().GetActiveDrawingId()))) return;
    for (const char* field : {"gr_close_save_dr_editor_yes", "gr_close_save_dr_editor_freeze"})
        diaSetFieldAttributeFlag(field, diaFieldSensitive, false);
}
