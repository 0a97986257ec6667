/*
 * Keeps two lists of named views in step with the view rows of the model, where the sign of a view
 * number decides the list. The callbacks that open and close views get fresh rows from selectedIn,
 * change the rows or close their worlds, and end in finish, which commits and refreshes. A refresh
 * refills both lists from the database, so apart from the selection they hold nothing of their
 * own. While views are closed, isRefreshSuppressed holds that refill back.
 */
#include "dialogs/views/view_lists.h"

#include <algorithm>
#include <set>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "corpa/model/unsaved_changes.h"
#include "dialogs/questions/question.h"
#include "dialogs/views/view_dialogs.h"
#include "drawings/production/drawing_commands.h"
#include "fundora/log.h"
#include "plana/drawings.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/view_worlds.h"

namespace {

struct List_s {
    const char* field;
    int sign;  // of the numbers of its views

    // View number -3 times the sign -1 gives 3, so the view belongs to named; times 1 it stays
    // negative and is not in visible. Number 0 and an empty name fit neither list.
    bool Has(const applView_t& view) const { return !view.name.empty() && view.view_number * sign > 0; }
};
constexpr List_s named{"dia_named_view_list", -1}, visible{"dia_visible_view_list", 1};

bool isRefreshSuppressed = false;  // while several views are closed: the lists hold what is to be done

std::vector<applView_t> allViews() {
    const drawings::DatabaseScope database("Model");
    return database ? applReadAllViewRows() : std::vector<applView_t>();
}

// --- The lists, in the current dialog

void fill(const List_s& list) {
    const std::vector<applView_t> views = allViews();
    // These pointers lead into the strings of views, which must stay alive and unchanged until the
    // kit has been given the items.
    std::vector<const char*> names;
    std::vector<int> keys;
    for (const applView_t& view : views)
        if (list.Has(view)) {
            keys.push_back(view.id);
            names.push_back(view.name.c_str());
        }
    // Cleared before the check for keys, so that the list also becomes empty when its last view
    // has gone.
    kit_dad_listclearitems(list.field);
    if (!keys.empty()) {
        kit_dad_listsetitems(list.field, names.data(), keys.data(), int(keys.size()));
        kit_dad_listsort(list.field);
    }
    diaGADrawingNotifyViewChange({}, 2);
}

// Goes from the selected keys to their texts and from these to rows. If one of two open views
// named Plan is selected, both rows come back; without the dialog or a selection, none.
std::vector<applView_t> selectedIn(const List_s& list) {  // a name stands for all views that have it
    const diaCurrentDialogScope_c scope{diaNamedViewsDialog};
    std::vector<int> keys;
    std::vector<std::string> names;
    if (!scope || dad_listgetselecteditems(list.field, &keys) != FNK_ERROR_OK || keys.empty()) return {};
    kit_dad_listitemstostrings(list.field, keys.data(), int(keys.size()), &names);
    std::vector<applView_t> views = allViews();
    // Has is tested as well because a closed and an open view can share a name: selecting one must
    // not bring in the other.
    std::erase_if(views, [&](const applView_t& view) { return !list.Has(view) || !std::ranges::count(names, view.name); });
    return views;
}

int diaUpdateViewListButtons() {
    const diaCurrentDialogScope_c scope{diaNamedViewsDialog};
    if (!scope) return 0;
    const bool hasNamed = !selectedIn(named).empty(), hasVisible = !selectedIn(visible).empty();
    diaSetFieldAttributeFlag("DeleteSelectedViewsButton", diaFieldSensitive, hasNamed || hasVisible);
    diaSetFieldAttributeFlag("ViewToVisibleButton", diaFieldSensitive, hasNamed);
    diaSetFieldAttributeFlag("ViewToNamedButton", diaFieldSensitive, hasVisible);
    return 1;
}

int dia_named_view_list_cb() {
    diaUpdateViewListButtons();
    return 0;
}

int dia_visible_view_list_cb() {
    diaUpdateViewListButtons();
    const std::vector<applView_t> views = selectedIn(visible);
    // Goes on only when the selected rows share one name; if several views have it, the first row
    // decides which is activated.
    if (views.empty() || std::ranges::any_of(views, [&](const applView_t& view) { return view.name != views.front().name; })) return 0;
    if (const int view = views.front().view_number; view != wrld_get_current_world() && wrld_set_current_world(view))
        daw_mdi_activate(applGetViewFirstWindowName(view).c_str());
    return 0;
}

// --- Opening, closing, deleting

bool is(const char* mode, std::string_view name) { return mode && mode == name; }

// NO_UPDATE leaves out the commit and the refresh, but the buttons are brought up to date in
// either case.
int finish(const char* mode, bool isChanged) {
    if (!is(mode, "NO_UPDATE")) {
        if (isChanged) models().CommitChanges();
        diaRefreshViewLists();
    }
    diaUpdateViewListButtons();
    return 0;
}

// Who opens a view goes on with its properties, which are those of the selected one. Only the grid, from which it was made, and other views
// leave the selection for it: parts stay selected.
void selectOpened(const drSelection_t& opened) {
    const auto mayLeave = [](const drSelected_s& row) { return row.type == DB_VIEW || row.type == SEL_GRID; };
    // An empty selection passes all_of, so the opened views become selected then, too.
    if (!opened.empty() && std::ranges::all_of(selt_get_rows(), mayLeave)) selt_replace(opened);
}

int dia_view_to_visible_pcb(const char*, const char*, const char* mode) {
    const drawings::DatabaseScope database("Model");
    const model::NoUnsavedChangesScope_c onlyShown;
    bool isChanged = false;
    drSelection_t opened;
    for (applView_t& view : selectedIn(named)) {
        view.visibility = 1;
        // Each round asks for a number after the row of the round before was handled. A 0 ends the
        // loop, but views opened until then stay open and are still committed by finish.
        view.view_number = applGetFreeModelViewNumber();
        if (!view.view_number) {
            diaReportTooManyViews();
            break;
        }
        if (!applUpdateViewRowAndRedraw(view)) continue;
        isChanged = true;
        opened.push_back({view.view_number, 0, DB_VIEW});
    }
    finish(mode, isChanged);
    selectOpened(opened);
    return 0;
}

int dia_view_to_named_pcb(const char*, const char*, const char* mode) {
    const drawings::DatabaseScope database("Model");
    // Both selections are read before the first view is closed, since closing can change the rows
    // that selectedIn goes by. Closed views count only in DELETE mode.
    const std::vector<applView_t> open = selectedIn(visible), closed = is(mode, "DELETE") ? selectedIn(named) : std::vector<applView_t>();
    isRefreshSuppressed = true;
    for (const applView_t& view : open) wrld_close_modelling_world(view.view_number);
    for (const applView_t& view : closed) wrld_delete_view_record(view.view_number);
    // Must be off again before finish, whose refresh would otherwise return without filling the
    // lists.
    isRefreshSuppressed = false;
    return finish(mode, !open.empty() || !closed.empty());
}

int diaDeleteSelectedViewsPCB(const char* dialog, const char* button) {
    // As a set, views with the same name make one line of the question, though the deletion takes
    // in each of them.
    std::set<std::string> names;  // an open view is selected when its window is active, too
    for (const List_s& list : {named, visible})
        for (const applView_t& view : selectedIn(list)) names.insert(view.name);
    std::string text = diaGetLabelText("albl_Are_you_sure_view_del_");
    for (const std::string& name : names) text += '\n' + name;
    diaQuestion_c question;
    question.SetTitle("albl_Confirm_view_delete");
    question.SetSecondText("main_frame");
    question.SetThirdText("warning");
    question.SetMessage(text.c_str());
    question.SetButton1("albl__Yes", 1);
    question.SetButton2("albl__No", 0);
    if (!question.Ask()) return 0;
    // The setting holds for this one call and then gets its former value back, so that views
    // closed later are treated as before.
    const int before = applSetDeleteViewRowsOnClose(1);
    dia_view_to_named_pcb(dialog, button, "DELETE");
    applSetDeleteViewRowsOnClose(before);
    return 0;
}

int dia_named_view_cancel_cb() {
    diaDeleteKitDialog(diaNamedViewsDialog);
    return 0;
}

}  // namespace

DA_CALLBACK(dia_named_view_cancel_cb);
DA_CALLBACK(dia_named_view_list_cb);
DA_CALLBACK(dia_visible_view_list_cb);
DA_CALLBACK(dia_view_to_visible_pcb);
DA_CALLBACK_AS(dia_view_to_visible_acb, dia_view_to_visible_pcb);
DA_CALLBACK(dia_view_to_named_pcb);
DA_CALLBACK_AS(dia_view_to_named_acb, dia_view_to_named_pcb);
DA_CALLBACK(diaDeleteSelectedViewsPCB);

void diaDisplayNamedViews() {
    if (!diaShowKitDialog(diaNamedViewsDialog, "dia_named_view_dialog", nullptr) || !diaSetCurrentDialog(diaNamedViewsDialog)) return;
    // Filling clears the lists, so the first line can be selected only afterwards. The buttons
    // need another update then, as the refresh set them before that selection.
    diaRefreshViewLists();
    kit_dad_listselectpos(named.field, 1, 1);
    diaUpdateViewListButtons();
}

bool diaIsNamedViewsDialogOpen() { return diaIsDialogDisplayed(diaNamedViewsDialog); }

int diaRefreshViewLists() {
    const diaCurrentDialogScope_c scope{diaNamedViewsDialog};
    if (!scope || isRefreshSuppressed) return 0;
    fill(named);
    fill(visible);
    diaUpdateViewListButtons();
    return 0;
}

void diaSelectVisibleView(int view) {
    const diaCurrentDialogScope_c scope{diaNamedViewsDialog};
    if (!scope || applGetViewName(view).empty()) return;
    std::vector<int> keys;
    kit_dad_listgetitems(visible.field, &keys);
    // The old selection goes first, so that just this view remains selected. Lines are found by
    // row id, the key that fill gave them, not by view number.
    kit_dad_listdeselectitems(visible.field, keys.data(), int(keys.size()));
    const int row = applGetViewRowId(view);
    kit_dad_listselectitems(visible.field, &row, 1);
    diaUpdateViewListButtons();
}

int diaFindViewByName(const std::string& name) {
    const std::vector<applView_t> views = allViews();
    const auto found = std::ranges::find(views, name, &applView_t::name);
    // A closed view gives a negative number, so a caller who asks whether the name exists must
    // compare with 0.
    return found == views.end() ? 0 : found->view_number;
}

void diaReportTooManyViews() {
    logPrintf(1, "Tried to open a view though model already has open maximum number of views\n");
    msgShowMessageDialog("dialog_err", "max_num_views_already_open");
}
