/*
 * Runs the table dialog in which the load combinations of the current analysis model are edited,
 * removed, sorted and kept in .lco files. The model holds the data; the table holds a text copy
 * whose rows are keyed by combination number. What is typed stays in the table until a change of
 * selection or a button calls diaApplyCombinationRow, which hands the row in currentRow to takeRow
 * to be checked and written. Cells and columns are matched by their position in shown, so
 * setUpColumns has to fill it before rowOf builds a row. Edits go into the model at once, and
 * Cancel undoes them from the copy in kept.
 */
#include "analysis/dialogs/load_combinations.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "analysis/dialogs/combination_generation.h"
#include "analysis/dialogs/load_combination_dialog.h"
#include "analysis/dialogs/table_sorting.h"
#include "analysis/loads/load_groups_dialog.h"
#include "analysis/loads/load_types.h"
#include "analysis/manager/analysis_results.h"
#include "analysis/manager/model_manager.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/tools/tool_scan.h"
#include "calvix/analysis.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/questions/error_dialogs.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/text.h"

namespace {

constexpr const char *dialogName = "dia_all_combinations", *table = "combinations", *extension = ".lco";
// Sizes both the row buffer and the set of table columns, which are named Column_Load1 to
// Column_Load50; load groups beyond that get no column.
constexpr int columnCount = 50;

// Numbers of the messages that refuse shows. CombinationExists has two uses: it stops a new
// combination, but after an edit it is a mere notice.
enum Error_e {
    CombinationExists = -2209,
    NumberExists = -2210,
    NameMissing = -2212,
    NumberNotPositive = -2213,
    CheckFormat = -2214,
    NameExists = -2216,
    TooManyGroups = -2218
};
// The result is false in every case, so that a check can show its message and fail in one
// expression, as in "return refuse(CheckFormat)".
bool refuse(Error_e error) {
    diaShowErrorDialog(error, nullptr, nullptr);
    return false;
}

// One table row as plain text buffers. boundFields hands the offsets and sizes of these members to
// the dialog, so a member can change its place or length but has to stay an array inside the row.
struct dia_all_combinations_table_t {
    int id;
    char name[81], type[21], load[columnCount][24];
};
using Row_t = dia_all_combinations_table_t;

// What the fields outside the table are bound to; it is passed to diaShowKitDialog and so has to
// outlive the dialog.
struct dia_all_combinations_t {
    int count = 0;
    char get_menu[81] = "standard", saveas_file[81] = "standard";
} record;

std::vector<diaCombinedGroup_s> shown;  // load groups of the columns; those past the last have none
std::vector<LoadCombination_c> kept;    // as they were when the dialog was opened
int shownModel = 0;                     // the analysis model that they are of
int currentRow = 0;                     // whose edits are not taken over yet
// Shared by the header callback, which notes the pressed column here, and compareRows, which asks
// it for the order. It starts with the combination number.
diaTableSorting_s sorting{"Column_Id", "", 1};

std::string columnName(int n) { return "Column_Load" + std::to_string(n); }

// Lists the fixed fields first, then adds one field per load column. The names are in a static
// array because the fields are given pointers to their characters, which must stay valid after the
// return.
const da_field_t* boundFields() {
    static std::array<std::string, columnCount> names;
    static std::vector<da_field_t> fields = {DA_FIELD(Row_t, "Column_Id", id),
                                             DA_FIELD(Row_t, "Column_Name", name),
                                             DA_FIELD(Row_t, "Column_Type", type),
                                             DA_FIELD(dia_all_combinations_t, "Combination_count", count),
                                             DA_FIELD(dia_all_combinations_t, "get_menu", get_menu),
                                             DA_FIELD(dia_all_combinations_t, "saveas_file", saveas_file)};
    constexpr int size = sizeof Row_t::load[0];
    // The cells lie one after the other in the row: with 24 bytes each, Column_Load3 (i = 2)
    // begins 48 bytes after the start of load.
    for (int i = 0; i < columnCount; ++i)
        fields.push_back({(names[i] = columnName(i + 1)).c_str(), int(offsetof(Row_t, load)) + i * size, size});
    // The empty entry marks the end of the list.
    fields.push_back({});
    return fields.data();
}

// Logs a line when there is no model. Code for which that is no error, such as refreshCount, asks
// analysisGetCurrentModel directly.
analysis::AnalysisModel_i* currentModel() {
    analysis::AnalysisModel_i* const current = analysisGetCurrentModel();
    if (!current) logPrintf(1, "No Analysis model selected! %d\n", 0);
    return current;
}

// Returns copies, so the model's walk is finished before a caller begins to delete or insert
// combinations.
std::vector<LoadCombination_c> listCombinations(analysis::AnalysisModel_i& of) {
    std::vector<LoadCombination_c> all;
    of.BeginCombinations();
    for (LoadCombination_c combination; of.NextCombination(combination);) all.push_back(combination);
    of.EndCombinations();
    return all;
}

// The text is empty both for a group that isn't in the combination and for one whose factors
// multiply to zero. takeCells compares with this same text to find out what was typed.
std::string cellOf(const LoadCombination_c& combination, int group) {
    const auto found = std::ranges::find(combination.entries, group, &CombinationEntry_s::group);
    return found == combination.entries.end() || found->Product() == 0 ? "" : diaCombinationFactorText(*found);
}

// Cell i belongs to shown[i], so shown must be current. The cells past the last load group stay
// empty because the row starts zeroed.
Row_t rowOf(const LoadCombination_c& combination) {
    Row_t row{};
    row.id = combination.id;
    tools::CopyUtf8(row.name, combination.name);
    tools::CopyUtf8(row.type, CombinationKindText(combination.kind));
    for (size_t i = 0; i < shown.size(); ++i) tools::CopyUtf8(row.load[i], cellOf(combination, shown[i].id));
    return row;
}

// The record gets its count even when the dialog isn't displayed; the field is written only when
// it is. The field is made insensitive because the number is counted, not typed.
void refreshCount() {
    const diaCurrentDialogScope_c scope{dialogName};
    analysis::AnalysisModel_i* const current = analysisGetCurrentModel();
    record.count = current ? current->GetCombinationCount() : 0;
    if (!scope) return;
    diaSetFieldValue("Combination_count", &record.count);
    diaSetFieldAttributeFlag("Combination_count", diaFieldSensitive, false);
}

// Fits the prepared columns to the load groups: with 12 groups, columns 1 to 12 are labelled and
// visible, and 13 to 50 are hidden. The caller must have made sure that there is a current model,
// because its load modelling code is read below without a check.
void setUpColumns() {
    shown = diaListCombinedGroups();
    // Noted before the list is cut, since the size no longer tells afterwards. The message waits
    // until the columns are ready.
    const bool areTooMany = shown.size() > columnCount;
    if (areTooMany) shown.resize(columnCount);
    for (int n = 1; n <= columnCount; ++n) {
        const int column = diaFindTableColumn(dialogName, table, columnName(n).c_str());
        const bool isUsed = n <= std::ssize(shown);
        if (isUsed) kit_dao_setattributes(column, "LABEL", shown[n - 1].group.name.c_str());
        kit_dao_setattributes(column, "VISIBLE", isUsed ? "TRUE" : "FALSE");
    }
    // The choices in the type column depend on the code of the model, so the old buttons are
    // deleted before those of this model are created; otherwise each refill would add to them.
    if (const int column = diaFindTableColumn(dialogName, table, "Column_Type")) {
        while (const int item = kit_dao_findobject(column, "optionbutton", nullptr, 3)) kit_dao_deleteobject(item);
        for (const int kind : diaCombinationKindsOfCode(currentModel()->GetLoadModellingCode())) {
            const std::string text = CombinationKindText(kind);
            dao_createobject(column, "optionbutton", ("type " + text).c_str(), 0, {{"LABEL", text.c_str()}, {"VALUESTRING", text.c_str()}});
        }
    }
    if (areTooMany) refuse(TooManyGroups);
}

// A missing row comes before an existing one, and two missing rows are equal. Load cells are
// compared as text, so "1.00x1.35" comes before "1.00x1.50" and an empty cell before both.
int compareRows(const void* first, const void* second, int positionA, int positionB) {
    if (!first || !second) return bool(first) - bool(second);
    const Row_t &a = *static_cast<const Row_t*>(first), &b = *static_cast<const Row_t*>(second);
    const auto by = [&](const std::string& column) {
        if (column == "Column_Id") return a.id - b.id;
        if (column == "Column_Name") return tool_strcmp_natural(a.name, b.name);
        if (column == "Column_Type") return std::strcmp(a.type, b.type);
        // The number begins after the 11 characters of "Column_Load". An unknown column gives 0
        // and thus makes the rows equal instead of reading outside the cells.
        const int n = column.starts_with("Column_Load") ? std::atoi(column.c_str() + 11) : 0;
        return n < 1 || n > columnCount ? 0 : std::strcmp(a.load[n - 1], b.load[n - 1]);
    };
    return sorting.Order(by, positionA, positionB);
}

// --- Taking over what was typed

// What still reads as before keeps its exact factors, and so do load groups without a column.
bool takeCells(const Row_t& row, LoadCombination_c& combination) {
    // The comparison needs the untouched state, because entries are erased and set in the loop. A
    // factor of 1.333 is shown as 1.33; as long as the cell still reads 1.33, the stored 1.333
    // isn't replaced by the rounded number.
    const LoadCombination_c before = combination;
    for (size_t i = 0; i < shown.size(); ++i) {
        const std::string text(tools::Trimmed(row.load[i]));
        const int group = shown[i].id;
        if (text == cellOf(before, group)) continue;
        // The old entry goes first, so an emptied cell takes the load group out of the
        // combination. When a later cell is refused, the combination is left half changed, which
        // does no harm because takeRow works on a copy.
        std::erase_if(combination.entries, [group](const CombinationEntry_s& e) { return e.group == group; });
        if (text.empty()) continue;
        CombinationEntry_s entry;
        if (!diaParseCombinationFactors(text, entry)) return refuse(CheckFormat);
        combination.SetFactors(group, entry.a, entry.b, entry.c);
    }
    return true;
}

// Checks the typed row step by step on a copy and writes to the model only after the last refusal
// is past. The key is the number that the combination had when the row was made; row.id may
// already be another one. False means that the row was refused and nothing was written.
bool takeRow(analysis::AnalysisModel_i& of, int key) {
    Row_t row;
    LoadCombination_c before;
    if (!diaTableGetRowSelector(table, key, &row) || !of.GetCombination(key, before)) return true;  // removed meanwhile
    LoadCombination_c combination = before;
    // An unchanged text keeps the kind as it is, without a way back from text to number. A text
    // that gives no kind ends in false without a message.
    combination.kind = row.type == CombinationKindText(before.kind) ? before.kind : diaCombinationKindFromText(row.type);
    if (!combination.kind) return false;
    if (row.id < 1) return refuse(NumberNotPositive);
    combination.id = row.id;
    combination.name = tools::Trimmed(row.name);
    // A name that was not changed isn't checked again, so a row can still be edited if its name
    // was already in use elsewhere.
    if (combination.name != before.name && !diaCheckCombinationName(key, combination.name)) return false;
    if (!takeCells(row, combination)) return false;
    // An unchanged row ends here, so that merely moving through the table neither commits anything
    // nor alters the source.
    if (combination.id == before.id && combination.kind == before.kind && combination.name == before.name &&
        combination.entries == before.entries)
        return true;
    if (!combination.IsValid()) return refuse(CheckFormat);  // no load group would be left
    // A new number must be free before anything is deleted, because a change of number is carried
    // out below as a deletion and an insertion.
    if (LoadCombination_c other; combination.id != key && of.GetCombination(combination.id, other)) return refuse(NumberExists);
    // New factors make it a combination by hand; a new name, number or kind alone leaves its
    // source as it was.
    if (!combination.HasSameFactors(before)) combination.source = LoadCombination_c::byHand;
    // Asked before the change is written, while the model still holds the old factors under this
    // number. An equal combination doesn't stop the edit.
    const bool isOther = !combination.HasSameFactors(before) && of.HasEqualCombination(combination);
    if (combination.id == key) {
        of.ReplaceCombination(combination);
    } else {
        of.DeleteCombination(key);
        of.InsertCombination(combination, combination.id);
    }
    models().CommitChanges();
    // The row is built again from the combination, so what was typed as "1.5" now reads
    // "1.00x1.50". With a new number the row has to be replaced, since the number is its key.
    const Row_t fresh = rowOf(combination);
    if (combination.id == key) {
        diaTableSetRow(table, key, FNK_BY_KEY, &fresh);
    } else {
        diaTableDeleteRow(table, key);
        diaTableInsertRowAt(table, combination.id, &fresh);
    }
    if (isOther) refuse(CombinationExists);  // it stands all the same
    return true;
}

// Returns 0 when no row is selected. That can't be mistaken for a combination, as takeRow refuses
// numbers below 1.
int selectedRow() {
    int key = FNK_ALL, position = 1;
    return kit_dad_tablegetrowselected(table, &key, &position, nullptr) ? key : 0;
}

// Takes over the row that the user leaves. If he goes from row 3 to row 5, currentRow is still 3
// while the selection is already 5: row 3 is checked and written, then 5 becomes the current one.
// With force the row is taken over even if the selection hasn't moved, as needed before closing,
// saving or opening the dialog for a new combination.
bool diaApplyCombinationRow(bool force) {
    const diaCurrentDialogScope_c scope{dialogName};
    analysis::AnalysisModel_i* const of = scope ? currentModel() : nullptr;
    if (!of) return false;
    const int selected = selectedRow();
    // With no current row there is nothing to take over, so the selection is only noted.
    if (!currentRow || (!force && selected == currentRow)) {
        currentRow = selected;
        return true;
    }
    if (!takeRow(*of, currentRow)) {  // back to it, as it was typed
        // After a refusal currentRow stays, and the selection returns to it, so the next attempt
        // checks the same row again.
        if (selected != currentRow) {
            diaTableSelectRow(table, FNK_ALL, FNK_ALL_ROWS, 0, false);
            diaTableSelectRow(table, currentRow, FNK_BY_KEY, 0, true);
        }
        return false;
    }
    currentRow = selected;
    refreshCount();
    return true;
}

// Compares in order and includes the source, so a combination that was edited and typed back by
// hand can still count as changed.
bool isChanged(const std::vector<LoadCombination_c>& now) {
    return !std::ranges::equal(now, kept, [](const LoadCombination_c& a, const LoadCombination_c& b) {
        return a.id == b.id && a.kind == b.kind && a.name == b.name && a.entries == b.entries && a.source == b.source;
    });
}

// Puts back the combinations that kept holds. If they belong to another model, or nothing differs,
// the current ones are left alone and the result is true.
bool restore(analysis::AnalysisModel_i& of) {
    const std::vector<LoadCombination_c> now = listCombinations(of);
    if (shownModel != of.GetId() || !isChanged(now)) return true;
    // All are removed before the first is inserted, because a kept number may meanwhile be in use
    // by another combination.
    for (const LoadCombination_c& combination : now) of.DeleteCombination(combination.id);
    bool isWhole = true;
    // The insertion is called for each one, even after a failure, so that one refused combination
    // doesn't cost the others; the result then is false.
    for (const LoadCombination_c& combination : kept) isWhole &= of.InsertCombination(combination, combination.id);
    models().CommitChanges();
    return isWhole;
}

// --- Events

int diaLoadCombinationsPBC(const char* dialog, const char* button, int reason) {
    constexpr int cancelled = 3, refused = 8;
    const diaCurrentDialogScope_c scope{dialog};
    analysis::AnalysisModel_i* const of = scope ? currentModel() : nullptr;
    // Without a model or a displayed dialog, closing by cancel is still accepted, while anything
    // else is refused.
    if (!of) return reason == cancelled ? 0 : refused;
    if (reason == cancelled || (button && std::string_view(button) == "cancel")) return restore(*of) ? 0 : refused;
    return diaApplyCombinationRow(true) ? 0 : refused;
}

int diaSelectCombinationCB() { return diaApplyCombinationRow(false) ? 0 : 8; }

// The typed row goes into the model first. The dialog function returns 1 when it is shown, which
// is turned into the 0 that stands for success here.
int diaNewCombinationPBC() { return diaApplyCombinationRow(true) ? !diaOpenLoadCombinationDialog() : 8; }

int diaRemoveCombinationPBC() {
    std::vector<int> rows, positions;
    const diaCurrentDialogScope_c scope{dialogName};
    analysis::AnalysisModel_i* const of = scope ? currentModel() : nullptr;
    if (!of || !diaTableGetSelection(table, rows, positions)) return 0;
    // The pending row is forgotten before rows disappear, so a selection callback during the
    // deletion finds nothing to take over.
    currentRow = 0;
    for (const int key : rows)
        if (diaTableDeleteRow(table, key)) of->DeleteCombination(key);
    models().CommitChanges();
    refreshCount();
    return 0;
}

// The table is read again with keep false, so the copy for Cancel is untouched and the removal can
// be undone. Combinations that are still in the model afterwards make the result 8.
int diaRemoveAllPBC() {
    analysis::AnalysisModel_i* const of = currentModel();
    if (!of) return 8;
    for (const LoadCombination_c& combination : listCombinations(*of)) of->DeleteCombination(combination.id);
    models().CommitChanges();
    diaReadCombinationsIntoTable(false);
    return of->GetCombinationCount() ? 8 : 0;
}

// The column is noted before sorting, because compareRows gets its order from the shared sorting
// state.
int diaLoadCombinationListSortFuncCB(const char*, const char*, int, const int* column) {
    const diaCurrentDialogScope_c scope{dialogName};
    sorting.Press(column);
    if (scope) diaTableSortKeepSelection(table, compareRows);
    return 0;
}

int diaCombinationsDialogPBC() { return diaLoadMCheckLoadGroupTypes() ? diaOpenCombinationsDialog() : 0; }

}  // namespace

DA_RECORD(dia_all_combinations_table_t);
DA_RECORD(dia_all_combinations_t);
DA_DIALOG(dia_all_combinations, boundFields());
DA_CALLBACK(diaCombinationsDialogPBC);
DA_CALLBACK(diaLoadCombinationsPBC);
DA_CALLBACK(diaSelectCombinationCB);
DA_CALLBACK(diaNewCombinationPBC);
DA_CALLBACK(diaRemoveCombinationPBC);
DA_CALLBACK(diaRemoveAllPBC);
DA_CALLBACK(diaLoadCombinationListSortFuncCB);

// The dialog has to be displayed before the table can be read, since reading needs it as the
// current dialog. Keep is true here: what is in the model now is what Cancel brings back.
int diaOpenCombinationsDialog() {
    analysisActivateOnlyModel();
    if (!currentModel()) {
        msgShowMessageDialog("info", "no_analysis_model_for_combinations");
        return 8;
    }
    if (!diaShowKitDialog(dialogName, dialogName, &record) || !diaReadCombinationsIntoTable(true)) return 8;
    diaRefreshCombinationFileMenu();
    return 0;
}

// Leaves out groups of seismic mass and groups whose data can't be read. The result is empty
// without a model; the walk is ended only if it was begun.
std::vector<diaCombinedGroup_s> diaListCombinedGroups() {
    std::vector<diaCombinedGroup_s> groups;
    analysis::AnalysisModel_i* const of = analysisGetCurrentModel();
    if (!of || !of->BeginLoadGroups()) return groups;
    for (vamLoadGroup_c walked; of->NextLoadGroup(walked);)
        if (LoadGroup_s group; of->GetLoadGroup(walked.id, group) && group.type != LOAD_TYPE_SEISMIC_MASS)
            groups.push_back({walked.id, group});
    of->EndLoadGroups();
    return groups;
}

// The order matters: the pending row is dropped before its table row is deleted, and the columns
// are set up before rowOf uses shown. False means no dialog or no model, and then nothing was
// changed.
bool diaReadCombinationsIntoTable(bool keep) {
    const diaCurrentDialogScope_c scope{dialogName};
    analysis::AnalysisModel_i* const of = scope ? currentModel() : nullptr;
    if (!of) return false;
    currentRow = 0;
    diaTableDeleteAllRows(table);
    setUpColumns();
    const std::vector<LoadCombination_c> all = listCombinations(*of);
    for (const LoadCombination_c& combination : all) {
        const Row_t row = rowOf(combination);
        diaTableInsertRowAt(table, combination.id, &row);
    }
    diaTableSortKeepSelection(table, compareRows);
    // After loading a file or removing all, keep is false and the older copy remains, so Cancel
    // undoes that as well. A copy of another model is always replaced.
    if (keep || shownModel != of->GetId()) {
        kept = all;
        shownModel = of->GetId();
    }
    diaSetTextLabelText(dialogName, "weight_note", analysisTextOfWeight(of).c_str());
    refreshCount();
    return true;
}

// The first factor is left out when it is within 0.01 of 1: factors 1, 1 and 1.5 give "1.00x1.50",
// while 1.1, 1 and 1.5 give "1.10x1.00x1.50".
std::string diaCombinationFactorText(const CombinationEntry_s& e) {
    return std::abs(e.a - 1) < 0.01 ? tools::FormatText("%.2fx%.2f", e.b, e.c) : tools::FormatText("%.2fx%.2fx%.2f", e.a, e.b, e.c);
}

// Splits at x or X and fills missing factors with 1 from the left. The entry may already be
// overwritten when the result is false, so a caller must not use it then.
bool diaParseCombinationFactors(const std::string& text, CombinationEntry_s& entry) {
    std::vector<double> numbers;
    for (size_t at = 0; at < text.size();) {
        const size_t end = std::min(text.find_first_of("xX", at), text.size());
        // Rounds to two decimals, so 1.125 becomes 1.13. A part that isn't a number counts as 0
        // and is refused below; an empty part, as after the last x in "1.35x", is skipped.
        if (end > at) numbers.push_back(std::floor(tools::ReadNumber(text.substr(at, end - at)).value_or(0) * 100 + 0.5) / 100);
        at = end + 1;
    }
    if (numbers.size() > 3) {
        logPrintf(1, "Can not parse combination factors from string %s\n", text.c_str());
        return false;
    }
    // "1.5" becomes 1, 1, 1.5 and "0.7x1.5" becomes 1, 0.7, 1.5. More than three numbers must have
    // been refused before, or the count to insert would wrap around.
    numbers.insert(numbers.begin(), 3 - numbers.size(), 1.0);
    entry.a = numbers[0];
    entry.b = numbers[1];
    entry.c = numbers[2];
    if (std::abs(entry.a) < 0.01 || std::abs(entry.b) < 0.01 || std::abs(entry.c) < 0.01) {
        logText(1, "Zero factors not allowed\n");
        return false;
    }
    // Only the last factor has to be positive; a negative sign is accepted in the other two.
    if (entry.c < 0) {
        logText(1, "Negative partialsafetyfactor not allowed\n");
        return false;
    }
    return true;
}

// The id is the combination's own number, under which its present name doesn't count as taken.
// Names are compared exactly, so "A" and "a" can stand side by side.
bool diaCheckCombinationName(int id, const std::string& name) {
    analysis::AnalysisModel_i* const of = currentModel();
    if (!of) return false;
    if (name.empty()) return refuse(NameMissing);
    const auto isOther = [&](const LoadCombination_c& other) { return other.id != id && other.name == name; };
    return std::ranges::none_of(listCombinations(*of), isOther) || refuse(NameExists);
}

// Unlike an edit in the table, a new combination is refused when an equal one exists. The model is
// changed first, and the row is added only if the table is displayed; otherwise it appears at the
// next reading.
bool diaInsertNewCombination(const LoadCombination_c& combination) {
    analysis::AnalysisModel_i* const of = currentModel();
    if (!of || !combination.IsValid()) return false;
    if (of->HasEqualCombination(combination)) return refuse(CombinationExists);
    if (!of->InsertCombination(combination, combination.id)) return refuse(NumberExists);
    models().CommitChanges();
    const diaCurrentDialogScope_c scope{dialogName};
    const Row_t row = rowOf(combination);
    if (scope) diaTableInsertRowAt(table, combination.id, &row);
    refreshCount();
    return true;
}

void diaSortListField(const char* dialog, const char* list) {
    const diaCurrentDialogScope_c scope{dialog};
    if (scope && list) kit_dad_listsort(list);
}

// An empty name, a missing model and a file that isn't found all end as an empty path and return 0
// without a message; a file that can't be read is reported.
int diaLoadCombinationAttributes(const char* set) {
    const std::string name(tools::Trimmed(set ? set : ""));
    analysis::AnalysisModel_i* const of = name.empty() ? nullptr : currentModel();
    const std::string path = of ? diaFindAttributeFile(extension, name.c_str()) : "";
    if (path.empty()) return 0;
    if (!of->LoadCombinations(path)) {
        msgShowMessage1Dialog("dialog_err", "load_combinations_not_read", path, msgWarning);
        return 0;
    }
    models().CommitChanges();
    diaReadCombinationsIntoTable(false);
    return 1;
}

// What is still being typed is taken over first, so that the file holds what the table shows; a
// refused row stops the saving.
int diaSaveCombinationAttributes(const char* set) {
    std::string name(tools::Trimmed(set ? set : ""));
    analysis::AnalysisModel_i* const of = name.empty() ? nullptr : currentModel();
    const std::string folder = sysSystemDirectories_c::GetModelDirectory();
    if (!of || folder.empty() || !diaApplyCombinationRow(true)) return 0;
    // "mine" becomes "mine.lco", and "mine.lco" stays as it is. The file goes into the folder
    // "attributes" of the model.
    if (!name.ends_with(extension)) name += extension;
    if (!tool_is_valid_filename(name)) return 0;
    const std::string attributes = tool_create_full_filename(folder, "attributes");
    tool_mkdir(attributes);
    const std::string path = tool_create_full_filename(attributes, name);
    if (!of->SaveCombinations(path)) {
        msgShowMessage1Dialog("dialog_err", "load_combinations_not_saved", path, msgWarning);
        return 0;
    }
    // The cached list of attribute files is from before the new file.
    ClearAttributeFileCache();
    return 1;
}

void diaRefreshCombinationFileMenu() {
    const diaCurrentDialogScope_c scope{dialogName};
    if (scope) FillAttributeFileOptionMenu("get_menu", extension);
}

// The copy and its model number have to go together: an empty copy that still carried the number
// of a model would make restore delete that model's combinations.
void diaResetCombinationRecords() {
    shown.clear();
    kept.clear();
    currentRow = shownModel = 0;
}
