/*
 * Carries the list of views between its text form and the table of a drawing dialog, and fits what
 * the cells offer to the selected row. On the way in the library parses the text and rowOf makes
 * table rows of it; on the way out viewOf turns them back for the library to format. Table access
 * works on the current dialog, so each entry point opens a scope before it reads rows or calls
 * refresh. Editing a row's setting opens the view dialog, and three variables tell that dialog
 * whether it serves a row and for which type of drawing.
 */
#include "drawings/attributes/view_table.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <set>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/attributes/drawing_resources.h"
#include "drawings/attributes/partial_sets.h"
#include "drawings/attributes/rule_tables.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/views/view_attributes.h"
#include "fundora/directory.h"
#include "fundora/misc.h"
#include "plana/drawings.h"

namespace {

constexpr char tableName[] = "table_ViewsTable", viewDialog[] = "view_dial";
// Rows of type 16 are not offered the automatic state, and from type 5 on the label cell can't be
// edited.
constexpr int view3d = 16, firstWithoutLabel = 5;
enum State_e { off = 0, automatic = 1, on = 2 };

struct grat_drawing_view_dialog_row_at_t {  // a row of the kit
    int32_t type;
    char state[16];
    char label[83];
    char file[81];
};
using Row_t = grat_drawing_view_dialog_row_at_t;
using View_t = grclaDrawingViewCreationRow_ci;

drawings::Drawings_i& library() { return *drawings::Drawings_i::Get(); }

// The cells hold these label texts and not the numbers, so states are compared by text elsewhere
// too.
std::string stateText(int state) { return diaGetLabelText(state == off ? "albl_Off" : state == automatic ? "albl_Auto" : "albl_On"); }

Row_t rowOf(const View_t& view) {
    Row_t row{};
    row.type = view.viewType;
    grSetText(row.state, stateText(view.creation));
    grSetText(row.label, view.label);
    grSetText(row.file, view.file);
    return row;
}

View_t viewOf(const Row_t& row) {
    // A text that is neither that of off nor that of automatic counts as on.
    const int state = row.state == stateText(off) ? off : row.state == stateText(automatic) ? automatic : on;
    return {row.type, state, row.label, row.file};
}

std::vector<Row_t> readRows() { return grat_ordered_table_read_rows<Row_t>(tableName); }
using Selected_s = grSelectedRule_s<Row_t>;
Selected_s selected() { return grat_selected_rule<Row_t>(tableName); }

// The settings of the view dialog, without those that the firm leaves out of its menus.
std::vector<std::string> listSettings(const std::set<std::string>& alwaysListed) {
    // A piece excludes a setting when it occurs anywhere in the file's path. Empty pieces, as in
    // "a;;b", are dropped, because an empty text is found in every path and would exclude all
    // files.
    std::vector<std::string> excluded, names;
    std::string rest = optOptions_c::Get().GetString("QZ_ATTRIBUTE_FILE_EXCLUDE_LIST");
    // The last piece has no semicolon after it, so npos itself is the length to erase. Adding 1 to
    // it would wrap to 0, erase nothing and never end the loop.
    for (size_t end; !rest.empty(); rest.erase(0, end == rest.npos ? end : end + 1)) {
        end = rest.find(';');
        if (const std::string piece = rest.substr(0, end); !piece.empty()) excluded.push_back(piece);
    }
    for (const std::string& folder : sysSystemDirectories_c::GetSystemDirectories("attributes"))
        for (const std::string& file : tools::CachedFileSystem_c::GetSystemFiles(folder, ".vi")) {
            const std::string name = toolStripExtension(tools::GetFileName(file));
            // A setting that a row already uses stays in the list even when it is excluded.
            const bool isWanted = alwaysListed.contains(name) ||
                                  std::ranges::none_of(excluded, [&](const std::string& piece) { return file.find(piece) != file.npos; });
            // A name found in several folders is listed once, at the place where it came up first.
            if (isWanted && !std::ranges::count(names, name)) names.push_back(name);
        }
    return names;
}

void setOptions(const char* dialog, const char* column, const std::vector<std::string>& texts) {
    const int object = diaFindTableColumn(dialog, tableName, column);
    // The search starts anew after each deletion until no option is left. A deletion that fails
    // must end the loop, or the same option would come up again and again.
    while (const int old = object ? kit_dao_findobject(object, "optionbutton", nullptr, 3) : 0)
        if (kit_dao_deleteobject(old) != FNK_ERROR_OK) break;
    for (const std::string& text : object ? texts : std::vector<std::string>())
        if (const int option = dao_createobject(object, "optionbutton", text.c_str(), 0, {}); option > 0)
            kit_dao_setattributes(option, {{"LABEL", text.c_str()}, {"VALUESTRING", text.c_str()}});
}

void refresh(const char* dialog) {  // what the cells offer depends on the selected row
    // Both this and the selection are read from the current dialog, so the caller must have opened
    // a scope for it.
    const std::vector<Row_t> rows = readRows();
    std::set<std::string> used;
    for (const Row_t& row : rows) used.insert(row.file);
    std::vector<std::string> files = listSettings(used);
    Selected_s current = selected();
    // Positions count from 1 and the vector from 0. If another row of type 1 has setting A, a
    // selected row of type 1 is not offered A, while one of type 3 still is.
    for (int i = 0; current.key && i < int(rows.size()); ++i)
        if (i + 1 != current.position && rows[i].type == current.row.type) std::erase(files, rows[i].file);  // once for each type
    Row_t& row = current.row;
    if (current.key && !*row.file) grSetText(row.file, files.empty() ? std::string() : files.front());
    // The loop above also takes away the row's own setting when another row of the same type has
    // it.
    if (current.key && !std::ranges::count(files, std::string(row.file))) files.insert(files.begin(), row.file);  // it may come back
    setOptions(dialog, "col_ViewProperties", files);
    // With no row selected the settings are still offered in full, but the state and label columns
    // stay as they were.
    if (!current.key) return;

    std::vector<std::string> states{stateText(off), stateText(on)};
    if (row.type != view3d) states.push_back(stateText(automatic));
    setOptions(dialog, "col_OnOff", states);
    // A row that was automatic before its type became 16 would hold a state that is no longer
    // offered.
    if (row.type == view3d && row.state == stateText(automatic)) grSetText(row.state, stateText(on));
    if (const int label = diaFindTableColumn(dialog, tableName, "col_ViewLabel"))
        kit_dao_setattributes(label, "EDITABLE", row.type < firstWithoutLabel ? "TRUE" : "FALSE");
    // The file or the state may have been corrected above, so the row is written back under its
    // key.
    diaTableSetRow(tableName, current.key, FNK_BY_KEY, &row);
}

// True just while gratDrawingViewEditCB fills the view dialog; the button functions below read it.
bool isEditingRow = false;  // in the view dialog
// What the buttons were last prepared for, to compare with what is wanted now.
bool isShownForRow = false;
// Unlike isEditingRow it outlasts the filling of the dialog; 0 stands for the open drawing.
int typeOfRow = 0;  // of the drawings that the edited row is for

int typeOfDrawingDialog(std::string_view dialog) {
    if (dialog == "cudv_dial" || dialog == "cudraw_dial") return 6;
    if (dialog == "adv_dial" || dialog == "adraw_dial") return 3;
    return dialog == "wdv_dial" || dialog == "wdraw_dial" ? 2 : 0;
}

// Callbacks
// -------------------------------------------------------------------------------------------------------------------------------------------

int gratDrawingViewsSelectCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    refresh(dialog);
    return 0;
}

constexpr char enable[] = "gr_dv_cre_front_en";  // whether Modify takes the list

int gratDrawingViewsEditCellCB(const char* dialog) {
    gratDrawingViewsSelectCB(dialog);
    return diaEnableOnCB(dialog, tableName, enable);
}

int gratDrawingViewAddCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    // A new row starts as type 1, on, without a label.
    const Row_t row = rowOf({1, on, "", "standard"});
    diaTableInsertRowAt(tableName, 0, &row);
    refresh(dialog);
    return diaEnableOnCB(dialog, tableName, enable);
}

int gratDrawingViewDeleteCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    diaTableDeleteSelectedRows(tableName);
    return diaEnableOnCB(dialog, tableName, enable);
}

void showDrawingSettings(const char* drawingDialog) {  // in the view dialog
    const gr_attr_dialog_t *drawing = FindAttributeDialog(drawingDialog), *view = FindAttributeDialog(viewDialog);
    // The layout is checked because the record of the top dialog is cast to gr_wdr_at_t below.
    if (!drawing || !view || gr_get_dialog_layout_name(grTopDialog(*drawing).pDialogName) != gr_wdr_at_t::layout_name) return;
    // The drawing's record must be up to date before the view takes values from it, so the open
    // dialog's fields are read first.
    if (const diaCurrentDialogScope_c scope{drawingDialog}; scope) diaGetFieldValues();
    TakeFieldsAbove(*drawing);
    gr_view_take_drawing(*static_cast<gr_view_at_t*>(view->pCurrentAttributes),
                         *static_cast<const gr_wdr_at_t*>(grTopDialog(*drawing).pCurrentAttributes));
    // From here the view dialog has to be the current one, as its fields are the ones to be set
    // from the changed record.
    const diaCurrentDialogScope_c scope{viewDialog};
    diaSetFieldValues();
    if (view->pRefreshCB) view->pRefreshCB(viewDialog);
}

int gratDrawingViewEditCB(const char* dialog) {
    std::string file;
    {
        // The row is read in a scope of its own, which ends before the view dialog is filled.
        const diaCurrentDialogScope_c scope{dialog};
        file = selected().row.file;
    }
    // Both variables must be set before the filling, since gr_prepare_view_dialog_buttons chooses
    // the buttons by the first and clears the second when no row is edited.
    isEditingRow = true;
    typeOfRow = typeOfDrawingDialog(dialog);
    gr_fill_attr_dialog(viewDialog);
    isEditingRow = false;
    if (file.empty()) file = "standard";
    LoadAttributeFileIntoDialog(viewDialog, file.c_str());
    // The drawing's values come after the file has been loaded, otherwise the file would overwrite
    // them.
    if (gr_view_file_leaves_it_to_drawing(file)) showDrawingSettings(dialog);
    return 0;
}

constexpr da_field_t columns[] = {DA_FIELD(Row_t, "col_ViewType", type),
                                  DA_FIELD(Row_t, "col_OnOff", state),
                                  DA_FIELD(Row_t, "col_ViewLabel", label),
                                  DA_FIELD(Row_t, "col_ViewProperties", file),
                                  {}};

}  // namespace

DA_RECORD(grat_drawing_view_dialog_row_at_t);
DA_CALLBACK(gratDrawingViewsSelectCB);
DA_CALLBACK(gratDrawingViewsEditCellCB);
DA_CALLBACK(gratDrawingViewAddCB);
DA_CALLBACK(gratDrawingViewDeleteCB);
DA_CALLBACK(gratDrawingViewEditCB);
// The panels use the same functions under names of their own.
DA_CALLBACK_AS(gratPanelDrawingViewsEditCellCB, gratDrawingViewsEditCellCB);
DA_CALLBACK_AS(gratPanelDrawingViewAddCB, gratDrawingViewAddCB);
DA_CALLBACK_AS(gratPanelDrawingViewDeleteCB, gratDrawingViewDeleteCB);

// The empty entry that closes the array is no column: of the 5 entries the first 4 are given.
std::span<const da_field_t> grat_views_table_columns() { return std::span(columns).first(std::size(columns) - 1); }

void grat_views_table_fill_from_text(const char* dialog, const std::string& views) {
    const diaCurrentDialogScope_c scope{dialog};
    // The text replaces the whole list, so old rows go before the parsed ones are inserted.
    diaTableDeleteAllRows(tableName);
    for (const View_t& view : library().ParseViewRows(views)) {
        const Row_t row = rowOf(view);
        diaTableInsertRowAt(tableName, 0, &row);
    }
    refresh(dialog);
}

std::string grat_views_table_to_text(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    std::vector<View_t> views;
    // The views keep the order of the table's rows.
    for (const Row_t& row : readRows()) views.push_back(viewOf(row));
    return library().FormatViewRows(views);
}

int gratGetViewPropertiesDrawingType() { return typeOfRow ? typeOfRow : library().GetOpenDrawingType(); }

void gr_refresh_views_tables() {
    // Dialogs whose scope can't be opened are passed over, and so are those with no row selected.
    for (const char* dialog : {"adv_dial", "wdv_dial", "cudv_dial", "cudraw_dial", "adraw_dial", "wdraw_dial"})
        if (const diaCurrentDialogScope_c scope{dialog}; scope && selected().key) refresh(dialog);
}

bool gr_view_dialog_has_right_buttons() { return isEditingRow == isShownForRow; }

void gr_prepare_view_dialog_buttons(const char* definition) {
    isShownForRow = isEditingRow;
    // A view dialog that serves no row must not keep the drawing type of the row edited before, or
    // gratGetViewPropertiesDrawingType would go on answering with it.
    if (!isEditingRow) typeOfRow = 0;
    (isEditingRow ? diaSetDialogUnmanaged : diaSetDialogManaged)(definition, "contViewDialogBottomButtons");
    (isEditingRow ? diaSetDialogManaged : diaSetDialogUnmanaged)(definition, "contViewDialogCloseButton");
}

std::string DefaultThreeDViewFile(const char* dialog) {
    const std::string_view name = dialog ? dialog : "";
    const std::vector<std::string> folders = sysSystemDirectories_c::GetSystemDirectories("attributes");
    const auto exists = [&](const std::string& file) { return !tools::CachedFileSystem_c::GetFileFullPath(folders, file + ".vi").empty(); };
    std::string file;
    if (name == "wdraw_dial" || name == "wdv_dial") file = "single_3D_view";
    if (name == "adraw_dial" || name == "adv_dial") file = "assembly_3D_view";
    // For these dialogs cu_3D_view is tried first, then 3dView. If neither file exists the last
    // line gives "standard", as it does for a null or unknown dialog.
    if (name == "cudraw_dial" || name == "cudv_dial") file = exists("cu_3D_view") ? "cu_3D_view" : "3dView";
    return !file.empty() && exists(file) ? file : "standard";
}
