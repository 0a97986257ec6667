// The dialog that makes general arrangement drawings of model views. Its list and the selection in the model follow each other.

#include <algorithm>
#include <string>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/production/drawing_commands.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/drawing_notes.h"
#include "drawings/production/general_drawings.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "model/operations/selected_objects.h"
#include "plana/drawings.h"
#include "plana/making_progress.h"
#include "view/selection/selection_table.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"

namespace {

// Callbacks and listeners hold no pointer to the dialog; they reach it through the manager by this
// name.
constexpr const char *dialogName = "Create GA-drawing", *listField = "dia_view_name_list", *openField = "dia_open_drawing";

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// The order counts: the dialog field dia_creation_mode holds these values as numbers, 0 to 2.
enum Mode_e { ONE_FOR_EACH, ONE_FOR_ALL, WITHOUT_VIEWS };
// The record outlives the dialog, so the mode chosen last is there when it opens again. Only the
// mode is tied to a field.
struct dia_ga_drawing_t {
    int32_t unused = 0, unused2 = 1, dia_creation_mode = ONE_FOR_ALL;
} record;

// List rows are known by the row id of a view, the selection in the model by its view number;
// rowOf() leads from the second to the first. Changes run both ways, and isListening keeps one
// from setting off the other.
class diaGADrawing_ci : public diaCommonDialog_ci {
public:
    diaGADrawing_ci(const DString_c& name, const DString_c& definition);
    // The listener is static and would go on being called after the dialog is gone.
    ~diaGADrawing_ci() override { selt_remove_change_listener(onSelection); }
    bool OnCommand(const DString_c& command) override;
    bool OnCommandData(const DString_c& command, void* data) override;

private:
    static void onSelection(int type, int id, int sub, int event);
    // The row id in removed is left out of the list; 0 stands for leaving out none.
    void FillList(int removed = 0);
    std::vector<int> SelectedViews() const {
        std::vector<int> rows;
        views.GetSelected(rows);
        return rows;
    }
    void SelectInModel();
    void SelectInList(int view, bool on);
    void UpdateFields(int selected);
    bool Create();

    diaCommonListControl_ci views{listField};
    // False while SelectInModel() changes the selection, so that the commands this sets off do not
    // change the list.
    bool isListening = true;
};

// Without access to the database the list is empty. Rows without a name, or whose number is not
// that of a model view, are dropped, and the rest is sorted by the name comparison of the
// drawings.
std::vector<applView_t> namedViews() {
    const drawings::DatabaseScope database("Model");
    std::vector<applView_t> rows = database ? applReadAllViewRows() : std::vector<applView_t>();
    std::erase_if(rows, [](const applView_t& row) { return !applIsModelViewIndex(row.view_number) || !applViewHasName(row); });
    std::ranges::sort(rows, [](const auto& a, const auto& b) { return plana().CompareNames(a.name.c_str(), b.name.c_str()) < 0; });
    return rows;
}

// A negative number is a row id with its sign turned, so -57 gives 57. Other numbers are looked up
// as view numbers.
int rowOf(int view) { return view < 0 ? -view : applGetViewRowId(view); }

diaGADrawing_ci::diaGADrawing_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
    static std::string folder;  // of the model that the mode was chosen for
    // The exchange returns the former folder, while the right side refers to the variable and is
    // read after it has changed. Another model, or the first opening, thus puts the mode back to
    // ONE_FOR_ALL.
    if (std::exchange(folder, db_get_project_directory_name()) != folder) record = {};
    Display(&record);
    FillList();
    int selected = 0;
    for (const int view : mopGetSelectedObjects({GR_O_MODEL_VIEW})) {
        SelectInList(view, true);
        ++selected;
    }
    UpdateFields(selected);
    // Added last, when the list already shows the selection of the model.
    selt_add_change_listener(onSelection);
}

void diaGADrawing_ci::onSelection(int type, int id, int, int event) {
    if (type != GR_O_MODEL_VIEW) return;
    // Event 1 is a selection; every other event is treated as the end of one.
    diaGetDialogManager()->SendCommandData(dialogName, event == 1 ? "command_view_selected" : "command_view_unselected", &id);
}

void diaGADrawing_ci::FillList(int removed) {
    // The selection is kept as row ids, not positions, because clearing loses it and new names can
    // move the rows.
    const std::vector<int> before = SelectedViews();
    views.Clear();
    for (const applView_t& row : namedViews())
        if (row.id != removed) views.AddEntry(row.name.c_str(), row.id);
    views.UpdateList();
    if (!before.empty()) views.SelectItems(before.data(), static_cast<int>(before.size()));
}

void diaGADrawing_ci::SelectInList(int view, bool on) {
    const int row = rowOf(view);
    on ? views.SelectItems(&row, 1) : views.DeselectItems(&row, 1);
}

// The selection in the model is replaced by the rows of the list. It is emptied before the list is
// read, so without the guard the listener could deselect the very rows that are to be read.
void diaGADrawing_ci::SelectInModel() {
    if (!std::exchange(isListening, false)) return;
    selt_unselect_all();
    // View numbers are tried from 1 until one is no longer valid. A view that is not open stays
    // chosen in the list but is not selected in the model.
    for (const int row : SelectedViews())
        for (int view = 1; applIsModelViewIndex(view); ++view)
            if (applIsViewOpen(view) && applGetViewRowId(view) == row) selt_select_object(SELT_ADD, view, 0, GR_O_MODEL_VIEW);
    diaSetSelectedCountStatus(0);
    isListening = true;
}

// The mode is read from the record, so the field values have to be fetched first. With
// ONE_FOR_EACH and two views the open field is disabled and cleared; with one view, or in another
// mode, it stays usable.
void diaGADrawing_ci::UpdateFields(int selected) {
    diaFieldGetValues();
    diaFieldSetAttribute0(listField, record.dia_creation_mode != WITHOUT_VIEWS);
    const bool canOpen = record.dia_creation_mode != ONE_FOR_EACH || selected <= 1;
    diaFieldSetAttribute0(openField, canOpen);
    if (!canOpen) diaFieldSetInt(openField, 0);
}

// The answer is also a result for the callbacks: send() makes 0 of true and 8 of false. This is
// how diaCreateGADrawingCB() learns whether the open field is ticked.
bool diaGADrawing_ci::OnCommand(const DString_c& command) {
    if (command == "command_create_ga_drawing") return Create();
    if (command == "command_is_drawing_opened") return diaIsCheckBoxOn(openField);
    if (command == "command_update_view_name_list") {
        FillList();
        return true;
    }
    // A clicked row and a changed mode both end in UpdateFields(), but only the click touches the
    // selection in the model.
    if (command == "command_view_list_row_clicked")
        SelectInModel();
    else if (command != "command_creation_mode_changed")
        return diaCommonDialog_ci::OnCommand(command);
    UpdateFields(static_cast<int>(SelectedViews().size()));
    return true;
}

bool diaGADrawing_ci::OnCommandData(const DString_c& command, void* data) {
    // Read before the command is known, so the data has to point to an int; the senders here pass
    // a view number.
    const int view = *static_cast<const int*>(data);
    if (command == "command_view_added") {
        FillList();
        return true;
    }
    if (command == "command_view_removed") {
        // The row is left out by its id, even if the table still returns it.
        FillList(rowOf(view));
        return true;
    }
    if (command != "command_view_selected" && command != "command_view_unselected") return diaCommonDialog_ci::OnCommandData(command, data);
    // Answered as handled, though nothing is done: the change came from the list itself.
    if (!isListening) return true;
    SelectInList(view, command == "command_view_selected");
    UpdateFields(static_cast<int>(SelectedViews().size()));
    return true;
}

// True only if at least one drawing was made and nobody cancelled; the dialog is not closed
// otherwise.
bool diaGADrawing_ci::Create() {
    diaFieldGetValues();
    const std::vector<int> selected = record.dia_creation_mode == WITHOUT_VIEWS ? std::vector<int>() : SelectedViews();
    // One selected view counts as a single drawing even with ONE_FOR_EACH, so that drawing can be
    // opened and has its scale note told in full.
    const bool isOneForEach = record.dia_creation_mode == ONE_FOR_EACH && selected.size() > 1, opens = diaIsCheckBoxOn(openField);
    const grDrawingListHold_c hold;
    const grDrawingNotesScope_c notes;
    int made = 0, last = 0;
    bool isCancelled = false;
    std::string reduced;   // views
    gr_left_out_beside();  // by drawings that were made without the dialog
    gr_left_out_marks();
    gr_left_out_dimensions();
    const int count = isOneForEach ? static_cast<int>(selected.size()) : 1;
    cncl_display_cancel_dialog(isOneForEach ? 1 : 1000, "albl_Press_button_to_cancel_drawing_creation_", {}, {}, {}, 1);
    for (int done = 0; done < count && !isCancelled; ++done) {
        // Each drawing gets its share of the whole progress: with three they are 0 to 33, 33 to 66
        // and 66 to 100.
        const drawings::MakingProgress_c progress(done * 100 / count, (done + 1) * 100 / count);
        last = gr_make_general_drawing(isOneForEach ? std::vector{selected[static_cast<size_t>(done)]} : selected);
        made += last != 0;
        if (last && isOneForEach && !gr_scale_taken_instead().empty())
            reduced += (reduced.empty() ? "" : ", ") + drawings::Drawings_i::Get()->GetViewName(selected[static_cast<size_t>(done)]);
        // Asked after a drawing is finished, so that one is still counted in the number made.
        isCancelled = cncl_cancel_pressed();
    }
    cncl_delete_cancel_dialog();
    if (isCancelled) msgShowMessage1Dialog("cancel", "dr_cre_canceled", std::to_string(made), msgMessage);
    // This also keeps the scale note of a single drawing out of the text below.
    if (isOneForEach || isCancelled) last = 0;  // none of them opens
    models().CommitChanges();
    std::string note = last ? gr_scale_taken_instead() : std::string();
    if (!reduced.empty()) note = msgGetText("drawing", "scales_reduced") + reduced;
    // Replaces a note on the scale, if there was one.
    if (selected.empty() && record.dia_creation_mode != WITHOUT_VIEWS) note = msgGetText("drawing", "without_chosen_view");
    // The notes on marks, dimensions and parts beside the views are taken even if nothing was
    // made, which empties them for the next run. The two that search the model are left out then.
    for (const std::string& leftOut : {gr_left_out_marks(), gr_left_out_dimensions(), made ? gr_left_out_above(selected) : "",
                                       made ? gr_left_out_between(selected) : "", gr_left_out_beside()})
        if (!leftOut.empty()) note += (note.empty() ? "" : " ") + leftOut;
    // Two drawings without a note give "2"; with a note it follows after a comma.
    const std::string told = std::to_string(made) + (note.empty() ? "" : ", " + note);
    if (made) msgShowInfoText("drawing", "n_drawings_created", told);
    if (std::string text = msgGetText("drawing", "n_drawings_created"); made && !note.empty()) {  // also who works by scripts reads it
        size_t at = 0;
        msgPutArgument(text, at, told);
        msgTellWarningListener(text);
    }
    if (last && opens) gr_open_drawing_by_id(last);
    return made && !isCancelled;
}

int send(const char* command) { return diaGetDialogManager()->SendCommand(dialogName, command) ? 0 : 8; }

int diaCreateGADrawingCB() {
    const int answer = send("command_create_ga_drawing");
    // The dialog closes only if creation succeeded and the open field is ticked. Otherwise it
    // stays for further drawings.
    if (!answer && !send("command_is_drawing_opened")) diaGetDialogManager()->CloseDialog(dialogName);
    return answer;
}

int diaCreationModeChangedCB() { return send("command_creation_mode_changed"); }
int diaViewListCB() { return send("command_view_list_row_clicked"); }

// The empty entry ends the list.
constexpr da_field_t fields[] = {DA_FIELD(dia_ga_drawing_t, "dia_creation_mode", dia_creation_mode), {}};

}  // namespace

DA_RECORD(dia_ga_drawing_t);
DA_DIALOG(dia_cre_gdraw_dialog, fields);
DIA_FACTORY(diaGADrawing_ci);
DA_CALLBACK(diaCreateGADrawingCB);
DA_CALLBACK(diaCreationModeChangedCB);
DA_CALLBACK(diaViewListCB);

int diaShowGADrawingDialog() { return diaGetDialogManager()->ShowDialog(dialogName, "dia_cre_gdraw_dialog"); }

// Change 0 is a removed view, 2 has the list read again, and any other value is an added view.
// Without an open dialog the answer is 1 and nothing is sent.
int diaGADrawingNotifyViewChange(const applView_t& view, int change) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager || !manager->IsDialogOpen(dialogName)) return 1;
    if (change == 2) return manager->SendCommand(dialogName, "command_update_view_name_list");
    int number = view.view_number;
    return manager->SendCommandData(dialogName, change == 0 ? "command_view_removed" : "command_view_added", &number);
}
