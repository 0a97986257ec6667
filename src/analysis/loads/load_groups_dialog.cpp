/*
 * Runs the dialog that shows the load groups as a table, where they are edited, added, deleted,
 * made current and matched with selected loads. Rows are keyed by group identifier, and the model
 * is the source: rowOf fills a row from a record, writeRow checks a row and puts it back. After
 * most changes the model is committed, and the table, the lists of other dialogs and the toolbars
 * are filled anew. It also follows changes of the options, which may bring another code with other
 * load types.
 */
#include "analysis/loads/load_groups_dialog.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "analysis/dialogs/combination_generation.h"
#include "analysis/dialogs/load_dialogs.h"
#include "analysis/dialogs/load_modelling.h"
#include "analysis/dialogs/table_sorting.h"
#include "analysis/loads/current_load_group.h"
#include "analysis/loads/load_display_limits.h"
#include "analysis/loads/load_groups.h"
#include "analysis/loads/load_membership.h"
#include "analysis/loads/load_types.h"
#include "analysis/manager/analysis_questions.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/error_dialogs.h"
#include "fundora/text.h"
#include "view/selection/selection_table.h"

namespace {

// The texts need room for their terminator: a direction such as "-x" takes three of its four
// bytes.
struct dia_loadm_loadgroup_table_t {
    char mark[2], name[128], type[128], direction[4];
    int compatible, incompatible, colour;
};
using Row_t = dia_loadm_loadgroup_table_t;

DA_RECORD(dia_loadm_loadgroup_table_t);
// The column names are used again as plain strings in compareRows and fillTypes, so a renamed
// column has to be changed there too.
constexpr da_field_t columns[] = {DA_FIELD(Row_t, "CurrentGroupCol", mark),
                                  DA_FIELD(Row_t, "GroupNameCol", name),
                                  DA_FIELD(Row_t, "GroupTypeCol", type),
                                  DA_FIELD(Row_t, "GroupDirCol", direction),
                                  DA_FIELD(Row_t, "GroupCompatibleCol", compatible),
                                  DA_FIELD(Row_t, "GroupInCompatibleCol", incompatible),
                                  DA_FIELD(Row_t, "colColor", colour),
                                  {}};
DA_DIALOG(diaLoadMLoadGroups, columns);

// What the callbacks here return when they could not do what was asked.
constexpr int refused = 8;

diaTableSorting_s sorting{"GroupNameCol", "", 1};

// A missing row comes before a present one. Columns that are not named here, such as the mark and
// the colour, count as equal, which leaves the order to sorting.Order and the positions.
int compareRows(const void* first, const void* second, int positionA, int positionB) {
    if (!first || !second) return bool(first) - bool(second);
    const Row_t &a = *static_cast<const Row_t*>(first), &b = *static_cast<const Row_t*>(second);
    const auto by = [&](const std::string& column) {
        if (column == "GroupNameCol") return std::strcmp(a.name, b.name);
        if (column == "GroupTypeCol") return std::strcmp(a.type, b.type);
        if (column == "GroupDirCol") return std::strcmp(a.direction, b.direction);
        if (column == "GroupCompatibleCol") return a.compatible - b.compatible;
        return column == "GroupInCompatibleCol" ? a.incompatible - b.incompatible : 0;
    };
    return sorting.Order(by, positionA, positionB);
}

// The row starts zeroed, so the mark stays empty for all but the current group. Type and direction
// are shown as text, and writeRow has to translate them back.
Row_t rowOf(const db_loadgroup_s& group) {
    Row_t row{};
    if (group.id == diaGetCurrentLoadGroup()) std::strcpy(row.mark, "@");
    tools::CopyUtf8(row.name, group.name);
    tools::CopyUtf8(row.type, loadmLoadTypeName(group.kind));
    tools::CopyUtf8(row.direction, loadmDirectionText(group.direction));
    row.compatible = group.compatible;
    row.incompatible = group.incompatible;
    row.colour = group.colour;
    return row;
}

// Gives group identifiers, not positions in the table; empty if the dialog can't be made the
// current one.
std::vector<int> selectedRows() {
    std::vector<int> rows, positions;
    const diaCurrentDialogScope_c scope{loadGroupsDialog};
    if (scope) diaTableGetSelection(loadGroupsTable, rows, positions);
    return rows;
}

// The first selected group stands for the selection where only one can be used; 0 if there is
// none.
int selectedRow() {
    const std::vector<int> rows = selectedRows();
    return rows.empty() ? 0 : rows.front();
}

void updateExport() {  // the button, and the entry of the popup menu
    const bool isAny = !selectedRows().empty();
    const diaCurrentDialogScope_c scope{loadGroupsDialog};
    diaSetFieldAttributeFlag("pushbutton_export", diaFieldSensitive, isAny);
    // Import needs no selection, so its entry stays in the menu when export is taken out.
    kit_dao_setattributes(kit_dao_findobject(diaFindDialogObject(loadGroupsDialog), "table", loadGroupsTable, 2), "POPUPMENU",
                          isAny ? "load_groups_export_import_popup" : "load_groups_import_popup");
}

void refreshEverywhere() {
    models().CommitChanges();
    diaLoadMRefreshLoadGroupTable();
    diaRefreshAllLoadGroupLists();
    diaLoadMRebuildLoadGroupToolbars();
}

// What stands in the row goes into its group. False: the type or the direction can't be read, or the name is empty.
bool writeRow(int id) {
    // Nothing is written until the whole row has passed its checks.
    std::optional<db_loadgroup_s> group = loadmReadGroup(id);
    Row_t row;
    const diaCurrentDialogScope_c scope{loadGroupsDialog};
    if (!group || !scope || !diaTableGetRowSelector(loadGroupsTable, id, &row)) return false;
    const std::string name(tools::Trimmed(row.name));
    // A group may bear a type of a code that the model no longer uses. If its name was left as it
    // is, the type is looked up among those of the present code first.
    const bool isKept = row.type == loadmLoadTypeName(group->kind), isForeign = !loadmIsTypeOfCode(group->kind, loadmModelCode());
    int type = isKept && !isForeign ? group->kind : loadmLoadTypeFromName(row.type);  // another code may have one of the same name
    // The present code has no type of that name, so the group keeps its old one instead of being
    // refused for a cell that nobody touched.
    if (!type && isKept) type = group->kind;
    // A stored direction outside 1 to 6 is shown as an empty cell. An empty cell therefore means
    // "leave it", and only text that can't be read is an error.
    const int direction = *row.direction ? loadmDirectionFromText(row.direction) : group->direction;
    if (name.empty() || !type || (*row.direction && !direction)) {
        // The row goes back to the stored values as a whole, so valid edits in its other cells are
        // dropped as well.
        row = rowOf(*group);
        diaTableSetRow(loadGroupsTable, id, FNK_BY_KEY, &row);
        constexpr int nameMissing = -2003, checkFormat = -2214;
        diaShowErrorDialog(name.empty() ? nameMissing : checkFormat, nullptr, nullptr);
        return false;
    }
    const auto isTaken = [&](const loadmGroup_s& other) { return other.id != id && other.name == name; };
    // Only a changed name is checked, so groups that already share a name can still be edited in
    // their other columns.
    if (name != group->name && std::ranges::any_of(loadmListGroups(), isTaken)) {  // lists would offer two equal entries
        row = rowOf(*group);
        diaTableSetRow(loadGroupsTable, id, FNK_BY_KEY, &row);
        analysisWarn("albl_Load_group_name_taken");
        return false;
    }
    const db_loadgroup_s before = *group;
    group->name = name;
    group->kind = type;
    group->direction = direction;
    group->compatible = row.compatible;
    group->incompatible = row.incompatible;
    group->colour = row.colour;
    // An unchanged row counts as a success without touching the model. This matters for apply(),
    // which sends every row through here.
    const bool isSame = std::tie(before.name, before.kind, before.direction, before.compatible, before.incompatible, before.colour) ==
                        std::tie(group->name, group->kind, group->direction, group->compatible, group->incompatible, group->colour);
    return isSame || loadmModifyGroup(*group);
}

// --- New, delete

int insertNew() {
    db_loadgroup_s group;
    group.kind = loadmDefaultLoadTypeOfCode(loadmModelCode());
    group.direction = 3;
    group.colour = 5;
    // The first selected group serves as a pattern. Without a selection loadmReadGroup(0) gives
    // nothing, and the defaults above stay.
    if (const std::optional<db_loadgroup_s> like = loadmReadGroup(selectedRow())) {
        group.compatible = like->compatible;
        group.incompatible = like->incompatible;
        group.colour = like->colour;
        group.direction = like->direction ? like->direction : 3;
        // A type of another code is not passed on; the new group then keeps the default type of
        // the model's code.
        if (loadmIsTypeOfCode(like->kind, loadmModelCode())) group.kind = like->kind;
    }
    const std::vector<loadmGroup_s> groups = loadmListGroups();
    // Takes the lowest free number: if the names with 1 and 3 exist, the first pass tries 1, the
    // second finds 2 free.
    for (int number = 1; group.name.empty() || std::ranges::count(groups, group.name, &loadmGroup_s::name); ++number)
        group.name = std::string(diaGetLabelText("albl_Group")) + ' ' + std::to_string(number);
    if (!loadmInsertGroup(std::move(group))) return refused;
    refreshEverywhere();
    return 0;
}

int answer = 0;  // to the question before a group with loads goes
// No button counts as 0, which is not yes, so the group stays.
int onAnswer(int* button) {
    answer = button ? *button : 0;
    return 0;
}

int deleteSelected() {
    constexpr int onlyOne = -2006, withLoads = -2005, yes = 10;
    const int current = diaGetCurrentLoadGroup();
    const std::vector<int> rows = selectedRows();
    if (rows.empty()) return 0;
    for (const int id : rows) {
        // Counted anew for each group, as the ones before it may be gone: with three groups, all
        // selected and all confirmed, two are deleted and the third is refused.
        if (loadmListGroups().size() == 1) {
            diaShowErrorDialog(onlyOne, nullptr, nullptr);
            break;
        }
        if (!loadmReadGroup(id)) continue;
        // Set anew each time, so that a group without loads goes without a question and an earlier
        // answer has no effect.
        answer = yes;
        if (!models().GetLoadsOfGroup(id).empty() || !loadmAreasLoadedBy(id).empty()) diaShowErrorDialog(withLoads, onAnswer, nullptr);
        if (answer == yes) loadmDeleteGroup(id);
    }
    // The current group must be one that exists, so another takes its place if it was deleted.
    if (current && !loadmReadGroup(current)) {  // by name the first of those that are left
        const std::vector<loadmGroup_s> groups = loadmListGroups();
        if (!groups.empty()) diaLoadMSetCurrentLoadGroup(std::ranges::min(groups, {}, &loadmGroup_s::name).id);
    }
    refreshEverywhere();
    return 0;
}

// --- The current group, and loads of groups

int makeCurrent(const char* dialog, const char* field) {
    const int id = selectedRow();
    if (!dialog || !field) return refused;
    if (id) diaLoadMSetCurrentLoadGroup(id);
    return 0;
}

// Drops selected objects for which the model names no load group.
std::vector<int> selectedLoads() {
    std::vector<int> loads = selt_get_selected_ids();
    std::erase_if(loads, [](int id) { return !models().GetLoadGroup(id); });
    return loads;
}

int diaChangeLoadGroupCB(const char* dialog, const char* field) {
    const int group = selectedRow();
    if (!dialog || !field) return refused;
    if (!group) return 0;
    bool isMoved = false;
    // diaMoveLoadToGroup is false for a load that is already in the group, so nothing is committed
    // if none has moved.
    for (const int load : selectedLoads()) isMoved |= diaMoveLoadToGroup(load, group);
    if (isMoved) models().CommitChanges();
    return 0;
}

int diaSelectLoadGroupsByLoadsCB(const char* dialog, const char* field) {
    if (!dialog || !field) return refused;
    // The refresh selects again what was selected before, so the rows can be deselected only after
    // it.
    diaLoadMRefreshLoadGroupTable();
    const diaCurrentDialogScope_c scope{loadGroupsDialog};
    diaTableSelectRow(loadGroupsTable, FNK_ALL, FNK_ALL_ROWS, 0, false);  // not those that were selected before
    for (const int load : selectedLoads()) diaTableSelectRow(loadGroupsTable, models().GetLoadGroup(load), FNK_BY_KEY, 0, true);
    updateExport();
    return 0;
}

int diaSelectLoadsByLoadGroupsCB(const char* dialog, const char* field) {
    if (!dialog || !field) return refused;
    diaSelectLoadsOfGroups(selectedRows());
    return 0;
}

// --- Events of the dialog

int apply() {
    bool isSound = true;
    std::vector<int> groups;
    {
        // The identifiers are collected before any row is written, and the scope ends here because
        // writeRow opens its own.
        const diaCurrentDialogScope_c scope{loadGroupsDialog};
        kit_dad_listgetitems(loadGroupsTable, &groups);
    }
    // A refused row does not stop the others: they are written and committed, and only the result
    // tells of the failure.
    for (const int id : groups) isSound &= writeRow(id);
    refreshEverywhere();
    return isSound ? 0 : refused;
}

int diaLoadMLoadGroupACB(const char* dialog, const char*, int reason, const char* command) {
    constexpr int cancelled = 3;
    if (!diaIsDialogDisplayed(dialog)) return refused;
    const std::string_view what = command ? command : "";
    // New and delete commit at once, so a later cancel does not take them back.
    if (what == "2") return insertNew();
    if (what == "10") return deleteSelected();
    if (what == "options") {
        diaShowDialogByName("dia_option_settings");
        diaSendCommandToDialog("dia_option_settings", "load_modeling_tab", "cntr_LoadModelingCode");
        return 0;
    }
    // Every reason but cancelling writes the table to the model, whichever button it came from.
    if (reason != cancelled) return apply();
    diaRefreshAllLoadGroupLists();
    return 0;
}

int diaLoadMGroupTableCB() {
    updateExport();
    return 0;
}

int diaLoadMGroupTableVCB(const char*, const char*) {
    // Writes only the first selected row. The table itself is not rebuilt here, unlike in
    // refreshEverywhere, so other rows keep what was typed in them.
    if (const int id = selectedRow(); id && writeRow(id)) {
        models().CommitChanges();
        diaRefreshAllLoadGroupLists();
        diaLoadMRebuildLoadGroupToolbars();
    }
    return 0;
}

int diaLoadMLoadGroupListSortFuncCB(const char*, const char*, int, const int* column) {
    // The choice of column is stored first, since compareRows asks it for the order.
    sorting.Press(column);
    diaSortLoadGroups();
    return 0;
}

// The types on offer depend on the model's code, so the old options are all removed before the new
// ones are made.
void fillTypes() {
    const int column = diaFindTableColumn(loadGroupsDialog, loadGroupsTable, "GroupTypeCol");
    if (!column) return;
    while (const int item = kit_dao_findobject(column, "optionbutton", nullptr, 3)) kit_dao_deleteobject(item);
    for (const int type : loadmTypesOfCode(loadmModelCode())) {
        // The name serves as label and as value, so the cell holds just the text that
        // loadmLoadTypeFromName looks up later.
        const std::string name = loadmLoadTypeName(type);
        dao_createobject(column, "optionbutton", ("type " + name).c_str(), 0, {{"LABEL", name.c_str()}, {"VALUESTRING", name.c_str()}});
    }
}

}  // namespace

DA_CALLBACK(diaLoadMLoadGroupACB);
DA_CALLBACK(diaLoadMGroupTableCB);
DA_CALLBACK(diaLoadMGroupTableVCB);
// Activating a row and the command for the current group do the same.
DA_CALLBACK_AS(diaLoadMGroupTableActivateCB, makeCurrent);
DA_CALLBACK_AS(diaSetCurrentLoadGroupCB, makeCurrent);
DA_CALLBACK(diaChangeLoadGroupCB);
DA_CALLBACK(diaSelectLoadGroupsByLoadsCB);
DA_CALLBACK(diaSelectLoadsByLoadGroupsCB);
DA_CALLBACK(diaLoadMLoadGroupListSortFuncCB);
DA_CALLBACK(diaDisplayLoadMLoadGroupDialog);

int diaDisplayLoadMLoadGroupDialog() {
    if (!diaShowKitDialog(loadGroupsDialog, loadGroupsDialog, nullptr)) return 0;
    // The options for the types come before the rows whose cells show them.
    fillTypes();
    return diaLoadMRefreshLoadGroupTable();
}

int diaLoadMRefreshLoadGroupTable() {
    const diaCurrentDialogScope_c scope{loadGroupsDialog};
    if (!scope) return 1;
    // Deleting the rows loses the selection, so it is remembered by identifier and set again after
    // sorting. Edits that writeRow has not yet taken over are lost, since the new rows come from
    // the model.
    const std::vector<int> selected = selectedRows();
    diaTableDeleteAllRows(loadGroupsTable);
    for (const auto& [id, name] : loadmListGroups())
        if (const std::optional<db_loadgroup_s> group = loadmReadGroup(id)) {
            const Row_t row = rowOf(*group);
            diaTableInsertRowAt(loadGroupsTable, id, &row);
        }
    diaSortLoadGroups();
    for (const int id : selected) diaTableSelectRow(loadGroupsTable, id, FNK_BY_KEY, 0, true);
    // Last, because the export button follows the selection that was just restored.
    updateExport();
    return 1;
}

void diaLoadMShowCurrentRow() {
    diaLoadMRefreshLoadGroupTable();
    const diaCurrentDialogScope_c scope{loadGroupsDialog};
    if (scope) kit_dad_tableshowrow(loadGroupsTable, diaGetCurrentLoadGroup(), FNK_BY_KEY);
}

int diaSortLoadGroups() {
    const diaCurrentDialogScope_c scope{loadGroupsDialog};
    return scope && diaTableSortKeepSelection(loadGroupsTable, compareRows);
}

bool diaLoadMCheckLoadGroupTypes() {
    const auto isUndefined = [](const loadmGroup_s& group) { return loadmReadGroup(group.id)->kind == LOAD_TYPE_UNDEFINED; };
    if (std::ranges::none_of(loadmListGroups(), isUndefined)) return true;
    kit_dad_displayquestiondialog("albl_Analysis_et_Design", "main_frame", "warning", "albl_UndefinedLoadGroupTypesExist", "albl__OK",
                                  nullptr, nullptr, nullptr, nullptr, nullptr);
    diaDisplayLoadMLoadGroupDialog();
    return false;
}

int diaLoadMOptionsApplied() {
    // First, because the types, their names and the defaults that are used below go by the model's
    // code.
    loadmApplyAnalysisCode();
    const bool areUsable = diaLoadMCheckLoadGroupTypes();
    diaRefreshCombinationGenerationDialog(areUsable);
    // If a type is undefined, the check has opened the dialog already. Otherwise an open dialog is
    // shown again, to get the types of the new code.
    if (areUsable && diaIsDialogDisplayed(loadGroupsDialog)) diaDisplayLoadMLoadGroupDialog();
    loadmApplyLoadDisplayLimits();
    return 1;
}

bool diaApplyLoadModellingSettings() { return diaLoadMOptionsApplied(); }
