/*
 * Edits the tables that stand on one sheet of the layout: which they are, at which corner, edge or
 * centre they touch the frame or another table, and with what offset and scale.
 * grShowSheetTables() sets the sheet, opens the dialog and loads working copies of its tables. The
 * callbacks move values between the fields, which are bound to one record, and these copies; the
 * layout changes only in gr_table_commit_cb(). A key plan takes a detour: a second dialog lists
 * the drawings, and the selected row comes back as a table.
 */
#include "drawings/layout/sheet_tables.h"

#include <algorithm>
#include <cstdio>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/controls/file_fields.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/layout/layout_dialog.h"
#include "drawings/layout/layout_records.h"
#include "drawings/layout/list_fields.h"
#include "drawings/production/drawing_list.h"
#include "drawings/production/drawing_list_sort.h"
#include "fundora/directory.h"
#include "fundora/misc.h"
#include "reports/content/template_files.h"

namespace {

constexpr char tableDialog[] = "gr_sheet_table", available[] = "gr_table_avail", chosen[] = "gr_table_choosen";
constexpr char keyPlanDialog[] = "dia_keyplan_dialog", keyPlanList[] = "dia_drawing_list";

// Four toggles of the dialog, lower left corner first. The comparison is by exact values, so a
// toggle has to be 0 or 1 to match an anchor.
struct Corners_s {
    int32_t on[4] = {1, 0, 0, 0};
    friend bool operator==(const Corners_s&, const Corners_s&) = default;
};

// Bound to the fields as a whole. reference is the identifier of the table that carries this one,
// or 0 for the drawing frame; identifier holds the table's file, not its number.
struct gr_she_tb_t {
    char name[256] = "";
    double offsetX = 0, offsetY = 0, scale = 1;
    int32_t reference = 0;
    Corners_s referenceCorners, corners;
    int32_t transparent = 0;
    char identifier[256] = "";
} record;
DA_RECORD(gr_she_tb_t);
constexpr da_field_t fields[] = {DA_FIELD(gr_she_tb_t, "gr_table_current", name),
                                 DA_FIELD(gr_she_tb_t, "gr_table_vec_x", offsetX),
                                 DA_FIELD(gr_she_tb_t, "gr_table_vec_y", offsetY),
                                 DA_FIELD(gr_she_tb_t, "gr_table_scale", scale),
                                 DA_FIELD(gr_she_tb_t, "gr_table_ref", reference),
                                 DA_FIELD(gr_she_tb_t, "gr_table_ref_1", referenceCorners.on[0]),
                                 DA_FIELD(gr_she_tb_t, "gr_table_ref_2", referenceCorners.on[1]),
                                 DA_FIELD(gr_she_tb_t, "gr_table_ref_3", referenceCorners.on[2]),
                                 DA_FIELD(gr_she_tb_t, "gr_table_ref_4", referenceCorners.on[3]),
                                 DA_FIELD(gr_she_tb_t, "gr_table_cur_1", corners.on[0]),
                                 DA_FIELD(gr_she_tb_t, "gr_table_cur_2", corners.on[1]),
                                 DA_FIELD(gr_she_tb_t, "gr_table_cur_3", corners.on[2]),
                                 DA_FIELD(gr_she_tb_t, "gr_table_cur_4", corners.on[3]),
                                 DA_FIELD(gr_she_tb_t, "gr_table_transparent", transparent),
                                 DA_FIELD(gr_she_tb_t, "identifier", identifier),
                                 {}};
DA_DIALOG(gr_sheet_table, fields);

#define COLUMN(name) DA_FIELD(gr_drawing_list_table_t, #name, name)
constexpr da_field_t keyPlanColumns[] = {COLUMN(type), COLUMN(mark), COLUMN(name), COLUMN(size), {}};
#undef COLUMN
DA_DIALOG(dia_keyplan_dialog, keyPlanColumns);

grLayoutRecords_c<gr_layout_table_t> tables;
// The sheet that the dialog shows. typed() puts it into the table it returns, and ListTables() is
// asked for it.
int sheet = 0;

template <size_t Size>
void setText(char (&field)[Size], std::string_view text) {
    // copy() writes no terminator and returns how much it wrote, at most Size - 1, so the 0 behind
    // it still fits: for 256 bytes, 255 of text.
    field[tools::CutUtf8(text, Size - 1).copy(field, Size - 1)] = 0;
}

// Anchors: corners run from the lower left one against the clock. Two of them are the middle of their edge, two across the centre.
// ----------------------------------------------------------

struct Anchor_s {
    int anchor;  // as gr_layout_table_t tells it
    Corners_s corners;
};
// The numbers run in rows of three from below: 1 2 3, 4 5 6, 7 8 9. Toggles 1 and 2 make 2, the
// middle of the lower edge. 5 is there twice, for either diagonal; the search from the front turns
// it back into toggles 1 and 3.
constexpr Anchor_s anchors[] = {{1, {{1, 0, 0, 0}}}, {3, {{0, 1, 0, 0}}}, {9, {{0, 0, 1, 0}}}, {7, {{0, 0, 0, 1}}}, {2, {{1, 1, 0, 0}}},
                                {6, {{0, 1, 1, 0}}}, {8, {{0, 0, 1, 1}}}, {4, {{1, 0, 0, 1}}}, {5, {{1, 0, 1, 0}}}, {5, {{0, 1, 0, 1}}}};

int gr_table_anchor_code(const Corners_s& corners) {
    const auto found = std::ranges::find(anchors, corners, &Anchor_s::corners);
    return found == std::end(anchors) ? 1 : found->anchor;
}

Corners_s gr_table_anchor_toggles(int anchor) {
    const auto found = std::ranges::find(anchors, anchor, &Anchor_s::anchor);
    return (found == std::end(anchors) ? anchors[0] : *found).corners;
}

// Keeps one or two toggles on. With three or four on, the clicked one alone stays; with none, the
// first is set. Example: 1 and 2 are on and gr_table_cur_3 is clicked; three are on now, the
// character behind the prefix is '3', '3' - '1' is 2, so only the third stays on.
int keepValid(const char* dialog, const char* clicked, const std::string& prefix) {
    const diaCurrentDialogScope_c scope{dialog};
    int32_t corners[4] = {};
    for (int i = 0; i < 4; ++i) diaGetFieldValue((prefix + std::to_string(i + 1)).c_str(), &corners[i]);
    const auto count = std::ranges::count_if(corners, [](int32_t on) { return on != 0; });
    if (count == 1 || count == 2) return 0;
    const int wanted = count && clicked && std::string_view(clicked).starts_with(prefix) ? clicked[prefix.size()] - '1' : 0;
    for (int i = 0; i < 4; ++i) {
        const int32_t on = i == wanted;
        diaSetFieldValue((prefix + std::to_string(i + 1)).c_str(), &on);
    }
    return 0;
}

int gr_table_cur_cb(const char* dialog, const char* clicked) { return keepValid(dialog, clicked, "gr_table_cur_"); }
int gr_table_ref_cb(const char* dialog, const char* clicked) { return keepValid(dialog, clicked, "gr_table_ref_"); }

// One table in the fields
// ---------------------------------------------------------------------------------------------------------------------------------

bool gr_table_refers_to(int table, int wanted) {  // also by way of others
    // The tables passed on the way. References might run in a circle that does not contain wanted,
    // and the walk would not end without this.
    std::vector<int> seen;
    for (const gr_layout_table_t* at = tables.Find(table); at && at->reference; at = tables.Find(at->reference)) {
        if (at->reference == wanted) return true;
        if (std::ranges::count(seen, at->identifier)) return false;
        seen.push_back(at->identifier);
    }
    return false;
}

void gr_table_fill_reference_menu(int edited) {  // what may carry it
    std::vector<grListItem_s> items{{0, diaGetLabelText("albl_Drawing_frame")}};
    // Left out are deleted tables, the edited one and what stands on it, directly or not. If 2
    // stands on 1 and 3 on 2, editing 1 offers neither 2 nor 3, as choosing one would close a
    // circle.
    for (const gr_layout_table_t& table : tables.All())
        if (table.state != GR_DELETED && table.identifier != edited && !(edited && gr_table_refers_to(table.identifier, edited)))
            items.push_back({table.identifier, table.name});
    gr_styl_fill_list("gr_table_ref", GR_MENU, std::move(items));
}

void show(int identifier) {
    record = {};
    if (const gr_layout_table_t* table = tables.Find(identifier)) {
        setText(record.name, table->name);
        setText(record.identifier, table->file);
        record.offsetX = table->offset_x;
        record.offsetY = table->offset_y;
        record.scale = table->scale;
        record.reference = table->reference;
        record.referenceCorners = gr_table_anchor_toggles(table->reference_anchor);
        record.corners = gr_table_anchor_toggles(table->anchor);
        record.transparent = (table->flags & GR_TABLE_TRANSPARENT) != 0;
    }
    gr_table_fill_reference_menu(identifier);
    diaSetFieldValues();
}

gr_layout_table_t typed() {
    diaGetFieldValues();
    gr_layout_table_t table;
    setText(table.name, record.name);
    table.sheet = sheet;
    table.reference = record.reference;
    table.scale = record.scale > 0 ? record.scale : 1;
    table.offset_x = record.offsetX;
    table.offset_y = record.offsetY;
    table.anchor = gr_table_anchor_code(record.corners);
    table.reference_anchor = gr_table_anchor_code(record.referenceCorners);
    table.flags = record.transparent ? GR_TABLE_TRANSPARENT : 0;
    return table;
}

void apply() {  // the fields into the chosen table, which stays what it is
    const gr_layout_table_t* known = tables.Find(grListSelected(chosen));
    if (!known) return;
    gr_layout_table_t table = typed();
    table.identifier = known->identifier;
    // typed() knows only the transparent flag; the kind, key plan or foreign file, is taken over
    // from the record.
    table.flags |= known->flags & ~GR_TABLE_TRANSPARENT;
    setText(table.file, known->file);
    if (!*table.name) setText(table.name, known->name);
    const std::string foreign = diaGetLabelText("albl_DWG_DXF") + std::string(" : ");  // behind it stands its file
    // The file follows the name only for foreign files: from the label, " : " and "plan.dxf"
    // behind them, "plan.dxf" goes into file. Any other name leaves the file as it was.
    if (table.flags & GR_TABLE_FOREIGN && std::string_view(table.name).starts_with(foreign))
        setText(table.file, table.name + foreign.size());
    // Compared before Update(), as known points to the record that Update() overwrites.
    const bool isRenamed = std::string_view(table.name) != known->name;
    tables.Update(table);
    if (!isRenamed) return;
    // The item is taken out and put in again under its new name, which loses the selection, so
    // that is set anew.
    grListDelete(chosen, table.identifier);
    gr_styl_list_insert_sorted(chosen, table.name, table.identifier);
    grListSelect(chosen, table.identifier);
}

void gr_table_add_record(const std::string& name, const std::string& file, int kind) {
    // Starts from what the fields show, so offset, scale, anchors and reference of the table shown
    // last carry over to the new one.
    gr_layout_table_t table = typed();
    setText(table.name, name);
    setText(table.file, file);
    table.flags |= kind;
    const int identifier = tables.Add(table);
    if (!identifier) return;
    gr_styl_list_insert_sorted(chosen, table.name, identifier);
    grListSelect(chosen, identifier);
    show(identifier);
}

// What can be added
// ---------------------------------------------------------------------------------------------------------------------------------------

std::string remembered;  // a file that was browsed for

bool gr_table_browse_file(const char* button) {
    constexpr char specification[] = "identifier, , browse_foreign_object_title, , dwg_dxf_file_filter";
    // Cleared first, so that browsing without a choice leaves it empty and the result is false.
    // The callback captures nothing and hands the path over through this variable.
    remembered.clear();
    const std::string start = diaGetRegistryText("Common", "FileBrowsingDialog", "LastBrowsedDWGFile");
    diaBrowseFile(button, specification, start.c_str(), [](const char* path) {
        remembered = path ? path : "";
        return 0;
    });
    if (remembered.empty()) return false;
    diaSetRegistryString("Common", "FileBrowsingDialog", "LastBrowsedDWGFile", tool_get_dir_from_filename(remembered).c_str());
    return true;
}

int gr_keyplan_show_dialog() {
    if (diaIsDialogDisplayed(keyPlanDialog)) return diaRaiseKitDialog(keyPlanDialog);
    if (!diaShowKitDialog(keyPlanDialog, keyPlanDialog, nullptr)) return 0;
    const diaCurrentDialogScope_c scope{keyPlanDialog};
    gr_drawing_list_t drawings;
    gr_get_all_drawings(drawings);
    gr_drawing_list_sort(drawings);
    for (const gr_drawing_list_table_t& row : drawings) kit_dad_tableinsertrow(keyPlanList, row.id, 0, &row);
    return 0;
}

int grAddKeyPlanToTable() {
    gr_drawing_list_table_t row{};
    // The row is read in the scope of the key plan dialog; the record is added in that of the
    // table dialog, because typed() and the list work on the current one. If the key plan dialog
    // is not there, row.key stays empty and the check below returns.
    if (const diaCurrentDialogScope_c scope{keyPlanDialog}) {
        int key = FNK_ALL, position = 1;
        if (!kit_dad_tablegetrowselected(keyPlanList, &key, &position, &row)) return 0;
    }
    const diaCurrentDialogScope_c scope{tableDialog};
    if (!scope || !*row.key) return 0;
    gr_table_add_record(diaGetLabelText("albl_key_plan") + std::string(" : ") + row.key, row.key, GR_TABLE_KEY_PLAN);
    return 0;
}

int grAddKeyPlanToTableACB(const char* dialog) {
    grAddKeyPlanToTable();
    diaDeleteKitDialog(dialog);
    return 0;
}

int gr_table_add_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const std::string name = grListSelectedText(available), foreign = diaGetLabelText("albl_DWG_DXF");
    if (name.empty()) return 0;
    // Key plans are added later, by grAddKeyPlanToTable(). For a template the name is also the
    // file; a foreign file is browsed for, and without a choice nothing is added.
    if (name == diaGetLabelText("albl_key_plan")) {
        gr_keyplan_show_dialog();
        return 0;
    }
    if (name != foreign)
        gr_table_add_record(name, name, 0);
    else if (gr_table_browse_file("gr_table_add"))
        gr_table_add_record(foreign + " : " + remembered, remembered, GR_TABLE_FOREIGN);
    return 0;
}

// The chosen ones
// -----------------------------------------------------------------------------------------------------------------------------------------

int gr_table_delete_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    const int identifier = grListSelected(chosen);
    if (!identifier) return 0;
    tables.Delete(identifier);
    for (gr_layout_table_t& other : tables.All())  // what stood against it goes to the frame
        if (other.reference == identifier && other.state != GR_DELETED) {
            // Goes through Update() so that a stored table is marked modified; a reference changed
            // in place would be passed over by Commit(). Update() assigns within the vector, so
            // the loop can go on.
            gr_layout_table_t freed = other;
            freed.reference = 0;
            tables.Update(freed);
        }
    grListDelete(chosen, identifier);
    show(0);
    return 0;
}

int gr_table_choosen_list_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    show(grListSelected(chosen));
    return 0;
}

int gr_table_apply_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    apply();
    return 0;
}

int gr_table_commit_cb(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    // Without a selected table this does nothing, and the other changes are still committed.
    apply();
    drLayout_c* layout = grCurrentLayout();
    tables.Commit([=](gr_layout_table_t& table) { grLayouts().InsertTable(layout, table); },
                  [=](const gr_layout_table_t& table) { grLayouts().ModifyTable(layout, table); },
                  [=](int identifier) { grLayouts().DeleteTable(layout, identifier); });
    return 0;
}

int grSheetTableDoubleClickACB(const char* dialog, const char* field) {
    // Any field but the list of available ones counts as the list of chosen ones, where a double
    // click deletes.
    return (std::string_view(field) == available ? gr_table_add_cb : gr_table_delete_cb)(dialog);
}

}  // namespace

DA_CALLBACK(gr_table_cur_cb);
DA_CALLBACK(gr_table_ref_cb);
DA_CALLBACK(grAddKeyPlanToTable);
DA_CALLBACK(grAddKeyPlanToTableACB);
DA_CALLBACK(gr_table_add_cb);
DA_CALLBACK(gr_table_delete_cb);
DA_CALLBACK(gr_table_choosen_list_cb);
DA_CALLBACK(gr_table_apply_cb);
DA_CALLBACK(gr_table_commit_cb);
DA_CALLBACK_AS(grTableOkCB, gr_table_commit_cb);
DA_CALLBACK(grSheetTableDoubleClickACB);

void grShowSheetTables(const char* parent, int onSheet) {
    sheet = onSheet;
    gr_layout_open_child_dialog(parent, tableDialog, &record, [] { tables.Clear(); });
    grRefreshSheetTables();
}

void grRefreshSheetTables() {
    const diaCurrentDialogScope_c scope{tableDialog};
    if (!scope) return;
    std::vector<std::string> names{diaGetLabelText("albl_key_plan"), diaGetLabelText("albl_DWG_DXF")};
    ListTemplateFiles(names, tplDrawingTemplate);
    std::vector<grListItem_s> items;
    // The numbers only tell the items apart, from 1 because 0 means none; gr_table_add_cb() goes
    // by the text.
    for (std::string& name : names) items.push_back({int(items.size()) + 1, std::move(name)});
    gr_styl_fill_list(available, GR_LIST, std::move(items));
    tables.Load(grLayouts().ListTables(grCurrentLayout(), sheet));
    gr_styl_fill_list(chosen, GR_LIST, grLayoutItems(tables.All()));
    show(0);
}
