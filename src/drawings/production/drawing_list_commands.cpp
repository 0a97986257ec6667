// What the drawing list dialog does with the selected drawings: its buttons and its popup menu.

#include <algorithm>
#include <set>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/enter_key.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/user_attributes.h"
#include "dialogs/questions/question.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/editor/drawing_updater.h"
#include "drawings/panels/panel_trees.h"
#include "drawings/production/drawing_cloning.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/drawing_list_search.h"
#include "drawings/production/drawing_services.h"
#include "drawings/properties/open_drawing_attributes.h"
#include "fundora/log.h"
#include "os/input.h"
#include "plana/change_symbols.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

std::vector<int> selection() {
    std::vector<int> selected;
    gr_get_selected_drawings(selected);
    return selected;
}

// The selected drawings that still exist, as one step to undo.
template <class Change>
int changeSelected(Change change) {
    const grDrawingListHold_c hold;
    for (const int drawing : selection())
        if (db_drawing_c_tag entry; plana().ReadDrawingEntry(drawing, entry)) change(entry);
    models().CommitChanges();
    plana().RefreshDrawingsAfterChange();
    return 0;
}

bool ask(const char* title, const std::string& message) {
    diaQuestion_c question;
    question.SetTitle(title);
    question.SetMessage(message.c_str());
    question.SetSecondText("main_frame");
    question.SetThirdText("warning");
    question.SetButton1("albl__Yes", 1);
    question.SetButton2("albl__No", 0);
    return question.Ask();
}

// --- Issue, lock, freeze

int gr_issue_on_mcb() {
    return changeSelected([](const db_drawing_c_tag& entry) { plana().SetDrawingIssued(entry.id, true); });
}

int gr_remove_change_symbols_mcb() {
    const grDrawingListHold_c hold;
    std::vector<int> selected = selection();
    const size_t chosen = selected.size();
    std::erase_if(selected, [](int drawing) { return plana().GetDrawingStatus(drawing) & drawings::STATUS_LOCKED; });
    const int cleaned = drawings::RemoveChangeSymbolsIn(selected);
    models().CommitChanges();
    plana().Update();
    plana().RefreshDrawingsAfterChange();
    if (selected.size() < chosen) msgShowByMode("drawing", "locked_drawings_not_updated", msgPrompt);
    msgShowInfoText("drawing", "change_symbols_removed", std::to_string(cleaned));
    return 0;
}

int gr_issue_off_mcb() {
    return changeSelected([](const db_drawing_c_tag& entry) { plana().SetDrawingIssued(entry.id, false); });
}

int dia_issue_drawing_cb(const char*, const char*, const char* parameter) {
    return parameter && std::string_view(parameter) == "off" ? gr_issue_off_mcb() : gr_issue_on_mcb();
}

enum Lock_e { LOCKED = 1, FROZEN = 2 };

int gr_lock_on_mcb() {
    const std::string user = gr_drawing_list_profile().empty() ? models().GetCurrentUser() : gr_drawing_list_profile();
    return changeSelected([&](const db_drawing_c_tag& entry) {
        plana().SetDrawingLocks(entry.id, entry.lock | LOCKED);
        qzAssert(plana().SetModelUserProperty(entry.id, "DrawingLockedByAcc", user.substr(0, 49)), "rc != 0");
    });
}

int gr_lock_off_mcb() {
    return changeSelected([](const db_drawing_c_tag& entry) {
        plana().SetDrawingLocks(entry.id, entry.lock & ~LOCKED);
        plana().SetModelUserProperty(entry.id, "DrawingLockedByAcc", std::string());
    });
}

int gr_freeze_on_mcb() {
    return changeSelected([](const db_drawing_c_tag& entry) { plana().SetDrawingLocks(entry.id, entry.lock | FROZEN); });
}

int gr_freeze_off_mcb() {
    return changeSelected([](const db_drawing_c_tag& entry) { plana().SetDrawingLocks(entry.id, entry.lock & ~FROZEN); });
}

int gr_set_selected_drawing_lock(const char* command) {
    const std::string_view name = command ? command : "";
    if (name == "dia_draw_lock_on") return gr_lock_on_mcb();
    if (name == "dia_draw_lock_off") return gr_lock_off_mcb();
    if (name == "dia_draw_freeze_on") return gr_freeze_on_mcb();
    return name == "dia_draw_freeze_off" ? gr_freeze_off_mcb() : 0;
}

// --- Delete

bool deleteDrawing(const db_drawing_c_tag& entry) {
    if (entry.id != plana().GetActiveDrawingId()) return plana().DeleteDrawing(entry.id);
    if (!ask("albl_Confirm_drawing_delete", "albl_Are_you_sure_you_want_del_current_drawing_")) return false;
    gr_close_drawing_and_editor();
    return plana().CloseDrawing("no") && plana().DeleteDrawing(entry.id);
}

int dia_delete_drawing_cb() {
    const std::vector<int> selected = selection();
    constexpr int shift = 16;
    if (selected.empty() || (!os::GetKeyState(shift) && !ask("albl_Confirm_drawing_delete", "albl_Are_you_sure_you_want_del_"))) return 0;
    bool isAnyLocked = false;
    changeSelected([&](const db_drawing_c_tag& entry) {
        if (plana().GetDrawingStatus(entry) & drawings::STATUS_LOCKED)
            isAnyLocked = true;
        else
            deleteDrawing(entry);
    });
    if (isAnyLocked) msgShowMessageDialog("drawing", "cant_delete_locked");
    return 0;
}

// --- Update, make anew

int dia_update_drawing_cb() {
    gr_update_drawings(0);
    plana().RefreshDrawingsAfterChange();
    return 0;
}

std::string recreateQuestion(const std::vector<int>& selected) {
    if (selected.size() > 1) return diaGetLabelText("albl_Are_you_sure_you_want_recreate_or_clone");
    grClonePattern_t pattern;
    if (!gr_get_clone_pattern(selected.front(), pattern)) return diaGetLabelText("albl_Are_you_sure_you_want_recreate");
    const std::string mark = " [" + pattern.mark + "]";
    if (pattern.isOtherSheet) return diaGetLabelText("albl_Do_you_want_to_copy_drawing_again") + mark + '?';
    const std::string model = pattern.folder.empty() ? diaGetLabelText("albl_in_") + std::string(diaGetLabelText("albl_current_model"))
                                                     : diaGetLabelText("albl_in_model") + (' ' + pattern.folder);
    return diaGetLabelText("albl_Are_you_sure_you_want_recreate_by_cloning") + mark + ' ' + model + '?';
}

int diaRecreateDrawingCB() {
    const std::vector<int> selected = selection();
    const auto canOnlyBeUpdated = [](int drawing) {
        const int kind = plana().GetDrawingKind(drawing);
        return kind == drawings::KIND_GENERAL || kind == drawings::KIND_MULTI;
    };
    if (!selected.empty() && std::ranges::all_of(selected, canOnlyBeUpdated)) {  // nothing to ask
        msgShowMessageDialog("drawing", "cant_recreate_ga_or_multi_drawings");
        return 0;
    }
    if (selected.empty() || !ask("albl_Confirm_drawing_recreate", recreateQuestion(selected))) return 0;
    gr_update_drawings(1);
    plana().RefreshDrawingsAfterChange();
    return 0;
}

// --- Which drawings the table shows

int diaSelectAllCB() { return gr_select_all_drawings(); }

int gr_drawing_filter_by_parts_cb() {
    gr_drawing_list_t list;
    gr_drawings_of_selected_objects(list);
    gr_drawing_list_show_chosen(std::move(list));
    return 0;
}

int gr_drawing_filter_by_selected_drawings() {
    gr_drawing_list_t list;
    gr_get_selected_drawings(list);
    gr_drawing_list_show_chosen(std::move(list));
    return 0;
}

int gr_drawing_display_others() {
    gr_drawing_list_t others;
    gr_get_all_drawings(others);
    std::set<int> shown;
    for (const gr_drawing_list_table_t& row : gr_get_dialog_drawings()) shown.insert(row.id);
    std::erase_if(others, [&](const gr_drawing_list_table_t& row) { return shown.contains(row.id); });
    gr_drawing_list_show_chosen(std::move(others));
    return 0;
}

// --- One drawing

const char* propertiesOfSelected() {
    switch (gr_drawing_list_first_selected_kind()) {
        case drawings::KIND_SINGLE_PART: return "wdraw_dial";
        case drawings::KIND_ASSEMBLY: return "adraw_dial";
        case drawings::KIND_GENERAL: return "gdraw_dial";
        case drawings::KIND_MULTI: return "mdraw_dial";
        case drawings::KIND_CAST_UNIT:
        case drawings::KIND_CAST_UNIT_ALONE: return "cudraw_dial";
        default: return nullptr;
    }
}

int dia_show_drawing_properties_mcb() {
    if (plana().gr_get_drawing_visibility()) {  // it is the one that Modify changes
        ShowOpenDrawingProperties();
        return 0;
    }
    const char* dialog = propertiesOfSelected();
    if (dialog) {
        const diaEnterModifies_c enterModifies;
        gr_fill_attr_dialog(dialog);
        GetDrawingPropertiesIntoDialog(dialog);
    }
    return 0;
}

int grDisplaySelectedDrawingUDAs() {  // in their panel, or in a dialog of their own
    const char* dialog = propertiesOfSelected();
    if (!dialog) return 0;
    if (IsDialogWithPanels(dialog)) {
        dia_show_drawing_properties_mcb();
        ShowDialogPanel(dialog, "PanelContentUDA");
        return 0;
    }
    const char* attributes = std::string_view(dialog) == "gdraw_dial" ? "gadrawing" : "multidrawing";
    od_load_dialog_values(dialog, attributes);
    od_update_user_attribute_dialog(attributes);
    return 0;
}

int gr_drawing_list_activate_cb() {
    gr_open_drawing_by_id(gr_get_selected_drawings_or_warn());
    return 0;
}

int gr_drawing_select_parts_cb() {
    gr_drawing_select_model_objects();
    return 0;
}

int grCancelCB() {  // without an open drawing there is nothing to print
    const diaCurrentDialogScope_c scope{"Plot"};
    if (scope && !plana().GetActiveDrawingId()) diaSetFieldAttributeFlag("butPrint", diaFieldSensitive, false);
    return 0;
}

}  // namespace

DA_CALLBACK(gr_issue_on_mcb);
DA_CALLBACK(gr_issue_off_mcb);
DA_CALLBACK(gr_remove_change_symbols_mcb);
DA_CALLBACK(dia_issue_drawing_cb);
DA_CALLBACK(gr_lock_on_mcb);
DA_CALLBACK(gr_lock_off_mcb);
DA_CALLBACK(gr_freeze_on_mcb);
DA_CALLBACK(gr_freeze_off_mcb);
DA_CALLBACK(gr_set_selected_drawing_lock);
DA_CALLBACK(dia_delete_drawing_cb);
DA_CALLBACK_AS(dia_delete_drawing_activ_cb, dia_delete_drawing_cb);
DA_CALLBACK(dia_update_drawing_cb);
DA_CALLBACK_AS(dia_update_drawing_activ_cb, dia_update_drawing_cb);
DA_CALLBACK(diaRecreateDrawingCB);
DA_CALLBACK(diaSelectAllCB);
DA_CALLBACK(gr_drawing_filter_by_parts_cb);
DA_CALLBACK(gr_drawing_filter_by_selected_drawings);
DA_CALLBACK(gr_drawing_display_others);
DA_CALLBACK(dia_show_drawing_properties_mcb);
DA_CALLBACK(grDisplaySelectedDrawingUDAs);
DA_CALLBACK(gr_drawing_list_activate_cb);
DA_CALLBACK(gr_drawing_select_parts_cb);
DA_CALLBACK(grCancelCB);

void grOpenSelectedDrawings() {
    if (const int drawing = gr_get_selected_drawings_or_warn()) gr_open_drawing_by_id(drawing);
}
