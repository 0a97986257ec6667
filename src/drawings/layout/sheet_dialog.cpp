// The sheets of a layout: margins, spaces between the views, and the tables that stand on them.

#include <cstdio>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/layout/layout_dialog.h"
#include "drawings/layout/layout_records.h"
#include "drawings/layout/list_fields.h"
#include "drawings/layout/sheet_tables.h"

namespace {

constexpr char sheetDialog[] = "gr_sheet", list[] = "gr_sheet_list";

// What the fields show and what they are read into: diaSetFieldValues() and diaGetFieldValues()
// work on it through the table below. The initial values are the proposal for a new sheet, since
// show(0) puts them back.
struct gr_sheet_t {
    char name[64] = "";
    double spaceX = 5, spaceY = 5, marginX = 10, marginY = 10;
} record;
DA_RECORD(gr_sheet_t);
constexpr da_field_t fields[] = {DA_FIELD(gr_sheet_t, "gr_selected_sheet", name),    DA_FIELD(gr_sheet_t, "gr_sheet_space_h", spaceX),
                                 DA_FIELD(gr_sheet_t, "gr_sheet_space_v", spaceY),   DA_FIELD(gr_sheet_t, "gr_sheet_margin_h", marginX),
                                 DA_FIELD(gr_sheet_t, "gr_sheet_margin_v", marginY), {}};
DA_DIALOG(gr_sheet, fields);

// Working copies of the sheets, loaded by grRefreshSheets() and dropped when the dialog closes;
// the layout keeps its own until gr_sheet_commit_cb().
grLayoutRecords_c<gr_layout_sheet_t> sheets;

void show(int identifier) {
    record = {};
    if (const gr_layout_sheet_t* sheet = sheets.Find(identifier)) {
        std::snprintf(record.name, sizeof record.name, "%s", sheet->name);
        record.spaceX = sheet->space_x;
        record.spaceY = sheet->space_y;
        record.marginX = sheet->margin_x;
        record.marginY = sheet->margin_y;
    }
    diaSetFieldValues();
}

// Identifier and state are not filled in; the caller that stores the sheet sees to the identifier,
// the records to the state.
gr_layout_sheet_t typed() {
    diaGetFieldValues();
    gr_layout_sheet_t sheet;
    std::snprintf(sheet.name, sizeof sheet.name, "%s", record.name);
    std::snprintf(sheet.table_set, sizeof sheet.table_set, "e3_sheet_tab");
    sheet.space_x = record.spaceX;
    sheet.space_y = record.spaceY;
    sheet.margin_x = record.marginX;
    sheet.margin_y = record.marginY;
    return sheet;
}

int gr_sheet_list_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    show(grListSelected(list));
    return 0;
}

int gr_add_sheet_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    gr_layout_sheet_t sheet = typed();
    if (!*sheet.name) return 0;
    // The name decides between a new sheet and a change. A deleted one is found too, so typing its
    // name again brings it back under its old identifier.
    sheet.identifier = sheets.FindName(sheet.name);
    const gr_layout_sheet_t* known = sheets.Find(sheet.identifier);
    // Nothing to do if no length differs by 0.001 or more: 10.0004 against 10 counts as the same,
    // 10.002 is a change. Without this a commit would mark an untouched sheet as modified, as it
    // also runs this callback.
    if (known && known->state != GR_DELETED && grIsSameLength(known->space_x, sheet.space_x) &&
        grIsSameLength(known->space_y, sheet.space_y) && grIsSameLength(known->margin_x, sheet.margin_x) &&
        grIsSameLength(known->margin_y, sheet.margin_y))
        return 0;
    if (sheet.identifier)
        sheets.Update(sheet);
    else
        sheet.identifier = sheets.Add(sheet);
    if (sheet.identifier) gr_styl_list_insert_sorted(list, sheet.name, sheet.identifier);
    return 0;
}

int gr_delete_sheet_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const std::string name = typed().name;
    if (name.empty()) return 0;
    // The typed name counts, not the selection. Deleted sheets have left the list, so they are not
    // found again.
    if (const int identifier = gr_styl_list_find_text(list, name)) {
        sheets.Delete(identifier);
        grListDelete(list, identifier);
    }
    show(0);
    return 0;
}

int gr_sheet_commit_cb(const char* dialog) {
    gr_add_sheet_cb(dialog);  // what was typed last
    drLayout_c* layout = grCurrentLayout();
    std::vector<int> deleted;
    sheets.Commit([=](gr_layout_sheet_t& sheet) { grLayouts().InsertSheet(layout, sheet); },
                  [=](const gr_layout_sheet_t& sheet) { grLayouts().ModifySheet(layout, sheet); },
                  [&](int identifier) {
                      grLayouts().DeleteSheet(layout, identifier);
                      // Only sheets that were loaded or committed get here: a new one that is
                      // deleted before a commit leaves the records at once.
                      deleted.push_back(identifier);
                  });
    // After the commit, as the menus of the sizes are filled from the layout; also without
    // deletions, since new sheets are to be offered.
    grSheetsChanged(deleted);
    return 0;
}

int gr_tables_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const int sheet = gr_styl_list_find_text(list, typed().name);
    if (sheet) grShowSheetTables(dialog, sheet);
    return 0;
}

int gr_ml_sheet_cb(const char* parent) {
    // The dialog has to be there first: without it the refresh returns before loading.
    gr_layout_open_child_dialog(parent, sheetDialog, &record, [] { sheets.Clear(); });
    grRefreshSheets();
    return 0;
}

}  // namespace

DA_CALLBACK(gr_ml_sheet_cb);
DA_CALLBACK(gr_sheet_list_cb);
DA_CALLBACK(gr_add_sheet_cb);
DA_CALLBACK(gr_delete_sheet_cb);
DA_CALLBACK(gr_sheet_commit_cb);
DA_CALLBACK(gr_tables_cb);

void grRefreshSheets() {
    const diaCurrentDialogScope_c scope{sheetDialog};
    if (!scope) return;
    sheets.Load(grLayouts().ListSheets(grCurrentLayout()));
    gr_styl_fill_list(list, GR_LIST, grLayoutItems(sheets.All()));
    show(0);
}
