/*
 * Keeps a table of the model's drawings in step with the model while the dialog is open, and
 * answers what is selected in it. Announced changes collect ids in "changed"; a commit or the end
 * of a suspension has refresh() read those drawings again and pass a new list to
 * gr_drawing_list_dialog_show_list, which brings table, arrows, totals and command counters up to
 * date. A second path compares rows with the model in idle time, because some changes are not
 * announced. Both paths compare against "listed", so it must keep the rows of the last complete
 * fill.
 */
#include "drawings/production/drawing_list_dialog.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_idlehandler.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/editor/command_groups.h"
#include "drawings/production/drawing_commands.h"
#include "drawings/production/drawing_list_search.h"
#include "drawings/production/drawing_list_sort.h"
#include "drawings/production/drawing_list_states.h"
#include "fundora/cancel.h"
#include "fundora/log.h"
#include "model/operations/reference_models.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

dia_drawing_list_dialog_t fields{};
gr_drawing_list_t listed;    // what the table shows
bool isReloadNeeded = true;  // the next opening lists all drawings
bool isSuspended = false;
std::set<int> changed;  // drawings whose rows are no longer right
std::set<int> added;    // those of them that are new
std::set<int> ahead;    // rows that the table shows newer than they are in "listed"
size_t checked = 0;     // rows that have been compared since the model has changed
// True while checkWhenIdle is registered as an idle function; checkOthersLater relies on it to
// register the function only once.
bool isChecking = false;
std::string profile;
std::vector<std::function<void()>> selectionListeners;

bool isDisplayed() { return diaIsDialogDisplayed(drawingListDialog); }

// --- The table

std::vector<int> selectedIds() {
    std::vector<int> rows, positions;
    diaTableGetSelection(drawingListTable, rows, positions);
    return rows;
}

// Keeps the order of the list, so two equal results mean the same drawings in the same order.
// fillTable depends on that.
std::vector<int> idsOf(const gr_drawing_list_t& list) {
    std::vector<int> ids;
    ids.reserve(list.size());
    for (const gr_drawing_list_table_t& row : list) ids.push_back(row.id);
    return ids;
}

// Compares the whole records byte by byte, bytes that nobody sees included. A difference in those
// costs one more update of a row; equal bytes mean that nothing has changed.
bool isSame(const gr_drawing_list_table_t& a, const gr_drawing_list_table_t& b) { return std::memcmp(&a, &b, sizeof a) == 0; }

void showInformation() {
    const diaCurrentDialogScope_c scope{drawingListDialog};
    if (!scope) return;
    const std::string text = std::to_string(listed.size()) + ' ' +
                             diaGetLabelText(listed.size() == 1 ? "albl_Drawing_found" : "albl_Drawings_found") + ", " +
                             std::to_string(selectedIds().size()) + ' ' + diaGetLabelText("albl_selected");
    diaSetTextLabelText(drawingListDialog, "grSearchInformation", text.c_str());
}

void showSortArrows() {
    const gr_drawing_sort_t& sort = gr_drawing_list_sort_settings();
    // The secondary column gets twice its direction, so a direction of -1 is passed as -2 and can
    // be told from the primary one. The primary column comes last, so that its arrow stays if both
    // are the same column.
    dad_tablesetsortarrow(gr_drawing_column_field(sort.secondaryColumn).c_str(), 2 * sort.secondaryDirection);
    dad_tablesetsortarrow(gr_drawing_column_field(sort.column).c_str(), sort.direction);
}

void updateCommandStates();

void fillTable(gr_drawing_list_t list) {
    // Rows that checkSome has already written into the table differ from "listed" there. They must
    // be written again even if the new row equals the old one, or the table would keep the interim
    // values.
    const std::set<int> newer = std::exchange(ahead, {});
    gr_drawing_list_sort(list);
    // With the same ids in the same order, rows are replaced in place and the selection is left
    // alone. An empty list takes the long way below, so that a table which still has rows is
    // emptied.
    if (idsOf(list) == idsOf(listed) && !list.empty()) {  // most changes touch a few rows
        for (size_t i = 0; i < list.size(); ++i)
            if (!isSame(list[i], listed[i]) || newer.contains(list[i].id))
                diaTableSetRow(drawingListTable, list[i].id, FNK_BY_KEY, &list[i]);
        listed = std::move(list);
        return;
    }
    // The selection is read before the rows are deleted, and the ids are taken before the list is
    // moved away. Afterwards only drawings that are still shown are selected again: with 4, 7 and
    // 9 selected and 7 gone, 4 and 9 remain.
    const std::vector<int> selected = selectedIds(), ids = idsOf(list);
    const std::unordered_set<int> shown(ids.begin(), ids.end());
    listed = std::move(list);
    diaTableDeleteAllRows(drawingListTable);
    diaTableInsertRows(drawingListTable, static_cast<int>(ids.size()), ids.data(), sizeof(gr_drawing_list_table_t), listed.data());
    std::vector<int> kept;
    std::ranges::copy_if(selected, std::back_inserter(kept), [&](int id) { return shown.contains(id); });
    if (!kept.empty()) diaListSelectItems(drawingListTable, static_cast<int>(kept.size()), kept.data());
}

// --- Following the model

void readAgain(gr_drawing_list_t& list, const std::set<int>& ids) {
    // Places are looked up by id once. They stay right during the loop because new rows are only
    // appended and no row is erased until the end.
    std::unordered_map<int, size_t> places;
    for (size_t i = 0; i < list.size(); ++i) places[list[i].id] = i;
    for (const int id : ids) {
        db_drawing_c_tag entry;
        gr_drawing_list_table_t row;
        const bool isThere = plana().ReadDrawingEntry(id, entry) && gr_drawing_list_fill_row(entry, row);
        const auto place = places.find(id);
        if (place == places.end()) {
            // A drawing that is not in the list joins it if it fits the current search. A list
            // chosen by hand has no such rule, so there only newly inserted drawings join.
            const bool isWanted = gr_drawing_list_is_chosen() ? added.contains(id) : gr_drawing_list_row_is_searched(row);
            if (isThere && isWanted) list.push_back(row);
            continue;
        }
        gr_drawing_list_table_t& shown = list[place->second];  // the search has found it, or something else has brought it there
        // The old row is tested too: a drawing leaves only if it fitted the search before and does
        // not now. If the search is for "A*" in one column and that text changes from "A1" to
        // "B1", the row goes; a row that never fitted stays.
        const bool isFoundNoMore = gr_drawing_list_row_is_searched(shown) && !gr_drawing_list_row_is_searched(row);
        // A drawing that is gone gets an empty row with id 0, which the erase_if below takes out.
        shown = isThere && !isFoundNoMore ? row : gr_drawing_list_table_t();
    }
    std::erase_if(list, [](const gr_drawing_list_table_t& row) { return row.id == 0; });
    added.clear();
}

void refresh() {
    if (isSuspended || !isDisplayed()) return;
    // Opening also does the complete reload, for a dialog that is already displayed as well.
    if (isReloadNeeded) return void(gr_show_drawing_list_dialog());
    if (changed.empty()) return;
    // Works on a copy, since fillTable finds the rows to update by comparing the new list with
    // "listed". The ids are taken out of "changed" in the same step, so each batch is read once.
    gr_drawing_list_t list = listed;
    readAgain(list, std::exchange(changed, {}));
    gr_drawing_list_dialog_show_list(std::move(list));
}

// Whether drawings still fit the model takes a look at what each of them shows: a few at a time. Each row tells it at once; the list is
// sorted and searched again when all are known.
void checkSome(std::chrono::milliseconds time) {
    const diaCurrentDialogScope_c scope{drawingListDialog};
    const auto end = std::chrono::steady_clock::now() + time;
    // The clock is looked at before each row, so the last row may run past the time given.
    // "checked" keeps the place, and the next call goes on from there.
    for (; checked < listed.size() && std::chrono::steady_clock::now() < end; ++checked) {
        const gr_drawing_list_table_t& row = listed[checked];
        db_drawing_c_tag entry;
        gr_drawing_list_table_t now;
        const bool isThere = plana().ReadDrawingEntry(row.id, entry) && gr_drawing_list_fill_row(entry, now);
        if (isThere && isSame(row, now)) continue;
        // "listed" keeps the old row on purpose: readAgain needs it to see whether the drawing
        // fitted the search before. The id is noted in "ahead" only if the table really took the
        // new row.
        changed.insert(row.id);
        if (isThere && scope && diaTableSetRow(drawingListTable, row.id, FNK_BY_KEY, &now)) ahead.insert(row.id);
    }
}
// Runs again and again in idle time, about 20 ms each, until all rows are compared or the dialog
// is closed. Then it unregisters itself and lets refresh() handle what was found. While suspended
// it does nothing but stays registered, so the check resumes later.
void checkWhenIdle() {
    if (isSuspended) return;
    if (isDisplayed()) checkSome(std::chrono::milliseconds(20));
    if (isDisplayed() && checked < listed.size()) return;
    applRemoveIdleFunction(checkWhenIdle);
    isChecking = false;
    refresh();
}
// Goes on from the row reached so far, whereas checkLater starts again from the first row.
void checkOthersLater() {
    if (!std::exchange(isChecking, true)) applAddIdleFunction(1, checkWhenIdle);
}
void checkLater() {
    checked = 0;
    checkOthersLater();
}

// Announced changes are shown first; the idle check then starts from the top, because refresh()
// may have put the rows in another order. With the dialog closed there is nothing to follow.
int onCommit() {
    if (!isDisplayed()) return 0;
    refresh();
    checkLater();
    return 0;
}

// --- What depends on the selection

enum Counter_e { ALL = 1, SINGLE_PART, ASSEMBLY, GENERAL, MULTI, OUT_OF_DATE = 40, CAST_UNIT = 83 };

// The enumerators' numbers are passed on to gr_set_counter, so their values matter: a new name put
// after ALL would shift SINGLE_PART from 2 to 3. Both kinds of cast unit share one counter. An
// unknown kind is logged and returned as ALL, which the caller leaves out of the counts by kind.
Counter_e counterOf(int kind) {
    switch (kind) {
        case drawings::KIND_SINGLE_PART: return SINGLE_PART;
        case drawings::KIND_ASSEMBLY: return ASSEMBLY;
        case drawings::KIND_GENERAL: return GENERAL;
        case drawings::KIND_MULTI: return MULTI;
        case drawings::KIND_CAST_UNIT:
        case drawings::KIND_CAST_UNIT_ALONE: return CAST_UNIT;
        default: logPrintf(2, "Warning: FILE '%s' LINE %d: Illegal drawing type\n", "drawing_list_dialog", __LINE__); return ALL;
    }
}

void updateCommandStates() {
    std::map<Counter_e, int> counts;
    gr_drawing_list_t selected;
    gr_get_selected_drawings(selected);
    const int open = plana().GetActiveDrawingId();
    const auto count = [&](int kind) {
        if (const Counter_e counter = counterOf(kind); counter != ALL) ++counts[counter];
    };
    for (const gr_drawing_list_table_t& row : selected) {
        // Locked drawings are not counted by kind. The open one is left out here and counted once
        // after the loop, whether it is selected or not.
        if (!(row.lock_flags & 1) && row.id != open) count(plana().GetDrawingKind(row.id));
        const int fine[] = {drawings::CHANGE_NONE, drawings::CHANGE_UPDATED, drawings::CHANGE_ALL_DELETED, drawings::CHANGE_CLONED,
                            drawings::CHANGE_PARTS_CHECK};
        if (std::ranges::find(fine, row.status) == std::end(fine)) ++counts[OUT_OF_DATE];
    }
    if (open) count(plana().GetDrawingKind(open));
    // ALL counts the locked ones too. With a locked assembly drawing, the open general one and a
    // multi-drawing selected, ALL is 3, GENERAL 1, MULTI 1 and ASSEMBLY 0.
    counts[ALL] = static_cast<int>(selected.size());
    // Each counter is set, also those that are 0, or a value from the previous selection would
    // remain.
    for (const Counter_e counter : {ALL, SINGLE_PART, ASSEMBLY, GENERAL, MULTI, CAST_UNIT, OUT_OF_DATE})
        gr_set_counter(counter, counts[counter]);
}

void showButtons() {
    // In the drawing editor, the buttons for deleting, updating and cloning give way to those for
    // the previous and next drawing, and the table gets another popup menu. The wizard's dialog is
    // adjusted only if it is there.
    const bool isEditing = plana().GetEditorMode() == drawings::EDITOR_DRAWING;
    for (const char* field : {"dia_draw_select_delete", "dia_draw_select_update", "dia_display_drawing_cloning"})
        diaSetFieldAttributeFlag(field, diaFieldVisible, !isEditing);
    for (const char* field : {"dia_draw_open_previous", "dia_draw_open_next"}) diaSetFieldAttributeFlag(field, diaFieldVisible, isEditing);
    const int table = diaFindKitObject(diaFindDialogObject(drawingListDialog), drawingListTable);
    if (table) kit_dao_setattributes(table, "POPUPMENU", isEditing ? "drawing_list_popup2" : "drawing_list_popup");
    if (const diaCurrentDialogScope_c wizards{"dia_auto_drawings"}; wizards)
        for (const char* button : {"auto_drawings_create", "auto_drawings_create_selected"})
            diaSetFieldAttributeFlag(button, diaFieldSensitive, !isEditing);
}

// --- Columns and the menu of the columns to search in

void showColumns() {
    gr_drawing_list_define_columns();
    const std::vector<std::string>& own = gr_drawing_list_column_labels();
    std::vector<std::string> labels{"albl_All_columns"};
    for (const char* key : {"albl_Changes", "albl_Created", "albl_Modified", "albl_Revision", "albl_Size", "albl_Type", "albl_Mark",
                            "albl_Name", "albl_Title_1", "albl_Title_2", "albl_Title_3"})
        labels.push_back(key);
    // Only the fixed labels are looked up; the user-defined columns' labels are appended after
    // this and used as they come.
    for (std::string& label : labels) label = diaGetLabelText(label.c_str());
    // Goes over all places for user-defined columns, so that unused ones are hidden and lose a
    // label from before. The label joins the menu even if the table has no such column, because
    // chosenColumn in the search code derives the column from the item's position.
    for (size_t i = 0; i < std::size(gr_drawing_list_table_t{}.uda); ++i) {
        const int column =
            diaFindTableColumn(drawingListDialog, drawingListTable, gr_drawing_column_field(GR_COLUMN_UDA_1 + int(i)).c_str());
        const bool isUsed = i < own.size();
        if (isUsed) labels.push_back(own[i]);
        if (column) kit_dao_setattributes(column, "LABEL", isUsed ? own[i].c_str() : "");
        if (column) kit_dao_setattributes(column, "VISIBLE", isUsed ? "TRUE" : "FALSE");
    }
    // The pointers refer to the strings in "labels", so they are collected only when nothing more
    // is appended to it.
    std::vector<const char*> texts;
    std::vector<int> values;
    for (const std::string& label : labels) {
        values.push_back(int(values.size()));
        texts.push_back(label.c_str());
    }
    diaSetOptionMenuInts("diaSearchInOptionMenu", texts.data(), values.data(), int(values.size()));
}

int gr_drawing_table_sort_cb(const char*, const char*, int, const int* header) {
    DString_c name;
    const int clicked = header && diaGetObjectName(name, *header) ? gr_drawing_column_of_field(std::string(name)) : 0;
    const diaCurrentDialogScope_c scope{drawingListDialog};
    if (!clicked || !scope) return 0;
    // A column that no longer takes part in the sorting has its arrow removed here, as
    // showSortArrows sets only the two in use.
    if (const int dropped = gr_drawing_list_sort_by_header(clicked)) dad_tablesetsortarrow(gr_drawing_column_field(dropped).c_str(), 0);
    // Passes a copy of the same rows. fillTable sorts it by the new settings and, if the order
    // differs, fills the table again and restores the selection.
    gr_drawing_list_dialog_show_list(listed);
    return 0;
}

int gr_drawing_list_cb() {
    // Goes over a copy, so a listener may add another one without invalidating the loop; the new
    // one runs from the next change on.
    for (const auto& listener : std::vector(selectionListeners)) listener();
    return 0;
}

int gdr_menu_select_active_draw() { return gr_show_drawing_list_dialog(); }

// Ties the names of fields and columns to members of the two records. The names of the
// user-defined columns count from 01 but the array from 0, so "uda_01" is uda[0] and "uda_20" is
// uda[19].
constexpr da_field_t bound[] = {
#define FIELD(name) DA_FIELD(dia_drawing_list_dialog_t, #name, name)
    FIELD(diaDrawingListSearchCriteria),
    FIELD(diaSearchInOptionMenu),
    FIELD(diaSearchCurrentView),
    FIELD(diaSavedSearchOptionMenu),
#undef FIELD
#define COLUMN(name) DA_FIELD(gr_drawing_list_table_t, #name, name)
    COLUMN(issue),
    COLUMN(lock),
    COLUMN(lockedby),
    COLUMN(freeze),
    COLUMN(MasterDrawing),
    COLUMN(uptodate),
    COLUMN(changes),
    COLUMN(create_date),
    COLUMN(modify_date),
    COLUMN(revision),
    COLUMN(size),
    COLUMN(type),
    COLUMN(mark),
    COLUMN(name),
    COLUMN(title_1),
    COLUMN(title_2),
    COLUMN(title_3),
#undef COLUMN
#define COLUMN(number, index) DA_FIELD(gr_drawing_list_table_t, "uda_" number, uda[index])
    COLUMN("01", 0),
    COLUMN("02", 1),
    COLUMN("03", 2),
    COLUMN("04", 3),
    COLUMN("05", 4),
    COLUMN("06", 5),
    COLUMN("07", 6),
    COLUMN("08", 7),
    COLUMN("09", 8),
    COLUMN("10", 9),
    COLUMN("11", 10),
    COLUMN("12", 11),
    COLUMN("13", 12),
    COLUMN("14", 13),
    COLUMN("15", 14),
    COLUMN("16", 15),
    COLUMN("17", 16),
    COLUMN("18", 17),
    COLUMN("19", 18),
    COLUMN("20", 19),
#undef COLUMN
    {}};

}  // namespace

DA_RECORD(dia_drawing_list_dialog_t);
DA_RECORD(gr_drawing_list_table_t);
DA_DIALOG(dia_draw_dialog, bound);

DA_CALLBACK(gr_drawing_table_sort_cb);
DA_CALLBACK(gr_drawing_list_cb);
DA_CALLBACK(gdr_menu_select_active_draw);
DA_CALLBACK_AS(gdr_menu_select_active_draw_activ, gdr_menu_select_active_draw);

dia_drawing_list_dialog_t& gr_drawing_list_fields() { return fields; }
const gr_drawing_list_t& gr_get_dialog_drawings() { return listed; }

// --- Opening and closing

int gr_show_drawing_list_dialog() {
    // Already open and up to date: the window is only raised, and list and selection stay. The
    // saved searches are read again all the same, since their folders may have changed.
    if (isDisplayed() && !isReloadNeeded) {
        diaRaiseKitDialog(drawingListDialog);
        gr_drawing_list_rebuild_search_menu();
        const diaCurrentDialogScope_c scope{drawingListDialog};
        diaSetFieldValues();
        return 0;
    }
    diaSetMinMaxButtons(1);
    diaDisplayKitDialog(drawingListDialog, "dia_draw_dialog", &fields);
    diaSetMinMaxButtons(0);
    const diaCurrentDialogScope_c scope{drawingListDialog};
    if (!scope) return 0;
    showColumns();
    checked = 0;  // while it was closed, nobody looked
    // Compares the remembered rows for a short time before they are shown, so that readAgain can
    // correct what was found. The rest follows in idle time; checkLater starts from the first row
    // again because the list may be replaced below.
    if (!isReloadNeeded) checkSome(std::chrono::milliseconds(100));
    checkLater();
    gr_drawing_list_t list = listed;
    if (!isReloadNeeded) readAgain(list, std::exchange(changed, {}));
    // The flag is cleared only once the dialog is known to be there; if it could not be displayed,
    // the next opening still reloads. A reload makes the collected ids pointless and drops the
    // search and the fields' contents.
    if (std::exchange(isReloadNeeded, false)) {
        changed.clear();
        gr_drawing_list_reset_search();
        gr_get_all_drawings(list);
        fields = {};
        fields.diaSavedSearchOptionMenu = 1;  // all
    }
    gr_drawing_list_rebuild_search_menu();
    // Without this, an unchanged list would make fillTable update single rows in a table that has
    // none yet.
    listed.clear();  // the table is new
    gr_drawing_list_dialog_show_list(std::move(list));
    showButtons();
    gr_init_command_groups();
    diaSetFieldValues();
    return 0;
}

void gr_close_drawing_list_dialog() {
    if (isDisplayed()) diaDeleteKitDialog(drawingListDialog);
    // The next opening therefore starts with all drawings and no search.
    isReloadNeeded = true;
}

void gr_drawing_list_load_sort_settings() {
    gr_drawing_list_read_sort_settings();
    // Must be set before the call below, which would otherwise only raise the open dialog without
    // sorting anew.
    isReloadNeeded = true;
    if (isDisplayed()) gr_show_drawing_list_dialog();
}

// --- The selection

bool gr_get_selected_drawings(std::vector<int>& drawings) {
    drawings.clear();
    const diaCurrentDialogScope_c scope{drawingListDialog};
    if (scope) drawings = selectedIds();
    return bool(scope);
}

int gr_get_selected_drawings(gr_drawing_list_t& list) {
    list.clear();
    std::vector<int> ids;
    gr_get_selected_drawings(ids);
    for (const int id : ids) gr_drawing_list_add_drawing(id, list);
    return static_cast<int>(list.size());
}

int gr_get_selected_drawings_or_warn() {
    std::vector<int> ids;
    gr_get_selected_drawings(ids);
    // Several selected drawings are refused just like none.
    if (ids.size() == 1) return ids.front();
    msgShowNumbered(msgSelectObjectsFirst, msgPromptAndBell);
    return 0;
}

int gr_drawing_list_first_selected_kind() {
    std::vector<int> ids;
    gr_get_selected_drawings(ids);
    return ids.empty() ? int(drawings::KIND_ASSEMBLY) : plana().GetDrawingKind(ids.front());
}

int gr_select_all_drawings() {
    const diaCurrentDialogScope_c scope{drawingListDialog};
    const std::vector<int> ids = idsOf(listed);
    const bool isDone = scope && diaListSelectItems(drawingListTable, static_cast<int>(ids.size()), ids.data());
    // The listeners run even if nothing could be selected; the result tells whether it worked.
    gr_drawing_list_cb();
    return isDone;
}

void gr_drawing_list_add_selection_listener(std::function<void()> listener) { selectionListeners.push_back(std::move(listener)); }

// --- What it shows

void gr_drawing_list_finish_checking() {
    if (!isChecking || isSuspended || !isDisplayed()) return;
    // The limit is generous, not endless: if rows are still left after it, checkWhenIdle does one
    // more portion and leaves the others to idle time. Otherwise it ends the check and refreshes
    // the list at once.
    checkSome(std::chrono::minutes(5));
    checkWhenIdle();
}

void gr_drawing_list_dialog_show_list(gr_drawing_list_t list) {
    const diaCurrentDialogScope_c scope{drawingListDialog};
    if (!scope) return;
    // Comes first, because the totals and counters are taken from "listed" and from the selection
    // in the table.
    fillTable(std::move(list));
    showSortArrows();
    showInformation();
    updateCommandStates();
}

int gr_drawing_list_update_drawing(const db_drawing_c_tag* now, const db_drawing_c_tag* old) {
    if (!now && !old) return 0;
    // New drawings are marked apart, as a list chosen by hand takes in no others. With the dialog
    // closed no ids are collected; the next opening reads everything.
    if (isDisplayed() && !old) added.insert(now->id);
    if (isDisplayed())
        changed.insert(now ? now->id : old->id);
    else
        isReloadNeeded = true;
    return 1;
}

bool gr_drawing_list_dialog_suspend_refresh(bool suspend) {
    const bool before = std::exchange(isSuspended, suspend);
    // Only the change from suspended to not suspended catches up. With nested holds, the inner one
    // puts back "true" and does nothing; the outermost does the work. The check precedes
    // refresh(), so that its findings are shown in the same pass.
    if (before && !suspend && isDisplayed()) {
        checked = 0;
        checkSome(std::chrono::seconds(1));  // drawings that were updated tell nobody
        refresh();
        if (checked < listed.size()) checkOthersLater();
    }
    return before;
}

void gr_drawing_list_start() {
    // A second call would register the listeners twice. The totals and the counters follow the
    // selection through the same list of listeners that others can join.
    models().AddCommitListener(onCommit);
    cmdAddReferenceListener([] { onCommit(); });  // plans show them
    gr_drawing_list_add_selection_listener(showInformation);
    gr_drawing_list_add_selection_listener(updateCommandStates);
}

void grdlNumberingProgress(int done, int all) {
    // 1 of 3 gives 33, since the fraction is cut off. Calculating in double keeps 100 * done from
    // overflowing, and a total of 0 is skipped instead of divided by.
    if (all > 0) cncl_set_progress_pos(1, static_cast<int>(100.0 * done / all));
}

void vgSetProfileToDrawingList(const char* name) { profile = name ? name : ""; }
const std::string& gr_drawing_list_profile() { return profile; }

void gr_drawing_list_update_command_states() { updateCommandStates(); }
void gr_drawing_list_show_buttons() {
    if (const diaCurrentDialogScope_c scope{drawingListDialog}) showButtons();
}
