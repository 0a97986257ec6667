/*
 * Runs the dialog in which layouts are listed, opened, copied, saved and deleted. At most one
 * layout is current, and the callbacks take it from grCurrentLayout each time instead of keeping
 * it. Choosing another in the list switches at once or, if the current one has changes, by way of
 * a question whose answer arrives in a callback of its own. Dialogs opened from here are recorded
 * with their parents, so that closing one closes those below it, and closing the main one also
 * closes the layout.
 */
#include "drawings/layout/layout_dialog.h"

#include <algorithm>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/layout/layout_records.h"
#include "drawings/layout/list_fields.h"

namespace {

constexpr char mainDialog[] = "gr_main_lay", list[] = "gr_layout_list", nameField[] = "gr_selected_layout";

struct gr_main_lay_t {
    char gr_selected_layout[64] = "";
} record;
DA_RECORD(gr_main_lay_t);
constexpr da_field_t fields[] = {DA_FIELD(gr_main_lay_t, "gr_selected_layout", gr_selected_layout), {}};
DA_DIALOG(gr_main_lay, fields);

// Dialogs close with those that were opened from them
// -----------------------------------------------------------------------------------------------------------------------

struct Child_s {
    std::string parent;
    void (*closed)();
};
// By the name of the dialog that was opened. An entry stays until that dialog reports that it has
// closed.
std::map<std::string, Child_s, std::less<>> children;

int gr_pl_attr_delete_dialog_cb(const char* dialog) {  // a dialog has closed
    // Names are gathered first, because closing a dialog can lead back into this function, which
    // takes entries out of the map being walked.
    std::vector<std::string> below;
    for (const auto& [name, child] : children)
        if (child.parent == dialog) below.push_back(name);
    for (const std::string& name : below) diaDeleteKitDialog(name.c_str());
    // The entry is taken out before closed runs, so closed may open the same dialog again without
    // its new entry being lost. The main dialog has no entry and passes through.
    if (const auto own = children.extract(std::string(dialog)); own && own.mapped().closed) own.mapped().closed();
    // Comes last, so the dialogs below are closed while the layout they show is still open.
    if (std::string_view(dialog) == mainDialog) grLayouts().CloseCurrentLayout();  // with what nobody has saved
    return 0;
}

// The list
// ---------------------------------------------------------------------------------------------------------------------------------------------

std::string typedName() {
    char name[64] = "";
    diaGetFieldValue(nameField, name);
    return name;
}

void fillList() {
    std::vector<grListItem_s> items;
    for (std::string& name : grLayouts().ListLayouts()) items.push_back({int(items.size()) + 1, std::move(name)});
    gr_styl_fill_list(list, GR_LIST, std::move(items));
}

void switchTo(const std::string& name) {
    // The refreshes read the current layout, so they have to follow the switch. If it fails, they
    // and the name field are left alone.
    if (gr_layout_switch(name.c_str())) {
        grRefreshFixedSizes();
        grRefreshCalculatedSize();
        grRefreshSheets();
        grRefreshSheetTables();
        if (const diaCurrentDialogScope_c scope{mainDialog}) diaSetFieldValue(nameField, name.c_str());
    }
}

// Puts the selection back on the open layout after a click has moved it elsewhere.
void showCurrent() { grListSelect(list, gr_styl_list_find_text(list, grLayouts().GetLayoutName(grCurrentLayout()))); }

// True means that nothing is left to save, also when there was nothing to write. Callers stop on
// false, so that changes are not dropped.
bool save() {
    if (!grLayouts().IsLayoutModified(grCurrentLayout()) || grLayouts().SaveLayout(grCurrentLayout())) return true;
    msgShowByMode("dialog_err", "layout_not_saved", msgPromptAndBell);
    return false;
}

void askAboutChanges() {  // its buttons go on with what was chosen
    constexpr char query[] = "gr_query";
    // The question does not hold the name that was clicked. The answer reads the selection afresh,
    // so another click while it is open only raises it and the latest choice counts.
    if (diaIsDialogDisplayed(query)) return void(diaRaiseKitDialog(query));
    if (!diaShowKitDialog(query, query, nullptr)) return;
    const std::string question = msgExpandLabel(
        "albl_Layout_changed_question", [](const std::string&) { return std::optional(grLayouts().GetLayoutName(grCurrentLayout())); });
    diaSetTextLabelText(query, "gr_query_label_1", question.c_str());
}

int gr_layout_list_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const std::string name = grListSelectedText(list);
    if (name.empty() || name == grLayouts().GetLayoutName(grCurrentLayout())) return 0;
    if (grLayouts().IsLayoutModified(grCurrentLayout()))
        askAboutChanges();
    else
        switchTo(name);
    return 0;
}

int gr_query_callback(const char* dialog, const char*, const char* answer) {
    // No answer counts as "C", which keeps the open layout.
    const std::string_view said = answer ? answer : "C";
    diaDeleteKitDialog(dialog);
    const diaCurrentDialogScope_c scope{mainDialog};
    if (!scope) return 0;
    const std::string name = grListSelectedText(list);
    // "Y" goes on only if saving worked. Other answers switch without saving, and the changes go
    // when gr_layout_switch closes the layout.
    if (said == "C" || name.empty() || (said == "Y" && !save())) {
        showCurrent();
        return 0;
    }
    switchTo(name);
    return 0;
}

int gr_add_layout_cb(const char* dialog) {  // a copy of the one that is open
    const diaCurrentDialogScope_c scope{dialog};
    const std::string name = typedName();
    // Saved before the copy is made, because the current layout is closed further down and would
    // lose its changes.
    if (name.empty() || gr_styl_list_find_text(list, name) || !save()) return 0;
    drLayout_c* current = grCurrentLayout();
    drLayout_c* added = current ? grLayouts().CopyLayout(current, name.c_str()) : grLayouts().CreateLayout(name.c_str());
    if (!added) {
        msgShowByMode("dialog_err", "layout_name_invalid", msgPromptAndBell);
        return 0;
    }
    // CopyLayout has finished with current by now. From here on the pointer is only tested for
    // null.
    if (current) grLayouts().CloseCurrentLayout();
    grLayouts().SetCurrentLayout(added);
    if (!save()) return 0;
    fillList();
    showCurrent();
    // Only needed if no layout was open before: it opens the new one by name and refreshes what
    // depends on it.
    if (!current) switchTo(name);
    return 0;
}

int gr_delete_layout_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const std::string name = typedName();
    if (name.empty() || !gr_styl_list_find_text(list, name)) {
        msgShowByMode("dialog_err", "delete_layout", msgPromptAndBell);
        return 0;
    }
    // Found out before the deletion, while the current layout can still be asked for its name.
    const bool isCurrent = grCurrentLayout() && name == grLayouts().GetLayoutName(grCurrentLayout());
    if (!grLayouts().DeleteLayout(name.c_str())) {
        msgShowByMode("dialog_err", "delete_sys_layout", msgPromptAndBell);
        return 0;
    }
    fillList();
    // Another layout was deleted, so the list and the name field go back to the open one.
    // Otherwise the open one is gone, or there was none, and everything is emptied below.
    if (!isCurrent && grCurrentLayout()) {
        showCurrent();
        diaSetFieldValue(nameField, grLayouts().GetLayoutName(grCurrentLayout()).c_str());
        return 0;
    }
    grLayouts().CloseCurrentLayout();
    for (const char* child : {"gr_sheet", "gr_fixed_size", "gr_calc_size"}) diaDeleteKitDialog(child);  // they show what is gone
    diaSetFieldValue(nameField, "");
    return 0;
}

int gr_layout_apply_cb(const char* dialog) {  // 1: the dialog stays
    const diaCurrentDialogScope_c scope{dialog};
    // So 0 means saved, and a failed save keeps the dialog open with its changes.
    return !save();
}

}  // namespace

DA_CALLBACK(gr_pl_attr_delete_dialog_cb);
DA_CALLBACK(gr_layout_list_cb);
DA_CALLBACK(gr_query_callback);
DA_CALLBACK(gr_add_layout_cb);
DA_CALLBACK(gr_delete_layout_cb);
DA_CALLBACK(gr_layout_apply_cb);

void gr_layout_open_child_dialog(const char* parent, const char* dialog, void* data, void (*closed)()) {
    if (!grCurrentLayout()) return void(msgShowByMode("dialog_err", "choose_layout", msgPromptAndBell));
    // Recorded before the dialog is shown, so that its closing finds the entry. Opening it again
    // replaces the parent and closed.
    children.insert_or_assign(dialog, Child_s{parent, closed});
    diaShowKitDialog(dialog, dialog, data);
}

// Greater than each identifier in the current layout and than those given out before, as last
// outlives the call. If last is 4 and the layout holds 7 and 9, the result is 10, and the next
// call gives 11 even if 10 was never stored. 0 means that no layout is open.
int grNewLayoutIdentifier() {
    static int last = 0;
    drLayout_c* layout = grCurrentLayout();
    if (!layout) return 0;
    const auto pass = [](const auto& records) {
        for (const auto& record : records) last = std::max(last, record.identifier);
    };
    pass(grLayouts().ListFixedSizes(layout));
    pass(grLayouts().ListSheets(layout));
    pass(grLayouts().ListTables(layout));
    if (gr_layout_size_t size; grLayouts().GetCalculatedSize(layout, size)) last = std::max(last, size.identifier);
    return ++last;
}

// The old layout is closed first, with its unsaved changes, so callers save or ask beforehand. If
// the new one can't be opened, none is current afterwards.
bool gr_layout_switch(const char* name) {
    grLayouts().CloseCurrentLayout();
    drLayout_c* layout = grLayouts().OpenLayout(name);
    grLayouts().SetCurrentLayout(layout);
    return layout;
}

int gr_show_layout_dialog() {
    if (diaIsDialogDisplayed(mainDialog)) return diaRaiseKitDialog(mainDialog) == 0;
    // The record outlives the dialog, so the name from last time has to be cleared before it is
    // shown again.
    record = {};
    if (!diaShowKitDialog(mainDialog, mainDialog, &record)) return 0;
    const diaCurrentDialogScope_c scope{mainDialog};
    // The dialog starts with no layout open; one becomes current when it is chosen or added.
    grLayouts().CloseCurrentLayout();
    fillList();
    return 1;
}
