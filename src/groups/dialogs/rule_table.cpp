/*
 * Keeps the rules of an object group in a dialog table and fills the column menus for its selected
 * row. rowOf and cellsOf translate between the fixed-size cells of the kit and ObjectGroupRule_s;
 * an edit reads a row, changes the copy and writes it back. A row has a key, which stays with its
 * place when contents move, and a position counted from 1. The category decides which properties
 * are offered, and both together decide the conditions and values, so a change in one column calls
 * for refilling those that depend on it.
 */
#include "groups/dialogs/rule_table.h"

#include <algorithm>
#include <cstring>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/questions/questions.h"
#include "fundora/text.h"
#include "groups/rules/properties.h"
#include "groups/rules/value_types.h"
#include "view/selection/filter_values.h"

DA_RECORD(dia_object_group_table_t);

namespace {

using Row = ObjectGroupRule_s;
using Property = coParameterizationProperty_c;

constexpr const char* templateCategory = "TemplateCategory";

// The fields are filled by their order, so this list must follow the declaration of
// ObjectGroupRule_s. A field added to the cells has to be added here and in cellsOf, or it gets
// lost whenever a row is rewritten.
Row rowOf(const dia_object_group_table_t& cells) {
    return {cells.ParenthesisOpen, cells.CheckBox != 0, cells.Category, cells.PropertyName,      cells.Property,
            cells.ConditionCode,   cells.Condition,     cells.Value,    cells.ParenthesisClosed, cells.AndOr};
}

dia_object_group_table_t cellsOf(const Row& row) {
    dia_object_group_table_t cells{};
    cells.ParenthesisOpen = row.openParentheses;
    cells.CheckBox = row.isEnabled;
    tools::CopyUtf8(cells.Category, row.category);
    tools::CopyUtf8(cells.PropertyName, row.property);
    tools::CopyUtf8(cells.Property, row.propertyText);
    tools::CopyUtf8(cells.ConditionCode, row.condition);
    tools::CopyUtf8(cells.Condition, row.conditionText);
    tools::CopyUtf8(cells.Value, row.value);
    cells.ParenthesisClosed = row.closeParentheses;
    tools::CopyUtf8(cells.AndOr, row.joint);
    return cells;
}

void addEntry(int menu, const char* name, const char* label, const char* bitmap = "") {
    // The name is also the value of the entry, so a choice puts the name in the cell and not the
    // label. TakePropertyChoice and TakeConditionChoice sort that out afterwards.
    const int entry = dao_createobject(menu, "optionbutton", name, 0, {{"LABEL", label}, {"VALUESTRING", name}});
    if (*bitmap) kit_dao_setattributes(entry, "BITMAP", bitmap);
}

// The result points into the list: it is valid only while the list lives and does not grow.
const Property* findByName(const diaProperties_t& list, const std::string& name) {
    const auto found = std::ranges::find(list, name, &Property::GetName);
    return found == list.end() ? nullptr : &*found;
}

int AskParenthesesAction() {  // 1 clear, 2 keep
    const std::string message = std::string(diaGetLabelText("albl_Opening_and_closing_parenthesis_doesnt_match")) + "\n" +
                                diaGetLabelText("albl_Clear_parenthesis_or_keep_and_correct_them_manually_");
    // The answer can be remembered, in which case the user is not asked again.
    // CheckRuleParentheses treats anything but 1 alike, so cancelling has the same effect there as
    // keeping.
    return diaAskQuestionRemembered(diaGetLabelText("albl_Parentheses"), "ObjectGroupParentheses", "warning", message.c_str(),
                                    {diaGetLabelText("albl_Clear"), diaGetLabelText("albl_Keep"), diaGetLabelText("albl__Cancel")},
                                    diaGetLabelText("albl_do_not_show_this_message_again"));
}

}  // namespace

// Each field is listed twice, under its plain name and with the prefix of the second table, and
// both lead to the same member. PropertyName and ConditionCode have no column: they hold the codes
// behind the labels shown in Property and Condition.
std::span<const da_field_t> diaRuleTableColumns() {
#define COLUMN(name) DA_FIELD(dia_object_group_table_t, #name, name), DA_FIELD(dia_object_group_table_t, "gr_vnpfilter_" #name, name)
    static constexpr da_field_t columns[] = {COLUMN(CheckBox),  COLUMN(ParenthesisOpen), COLUMN(Category),          COLUMN(Property),
                                             COLUMN(Condition), COLUMN(Value),           COLUMN(ParenthesisClosed), COLUMN(AndOr)};
#undef COLUMN
    return columns;
}

std::string diaRuleCellText(std::string cell) {
    const std::string ends{' ', sel_get_filter_separator()};
    for (size_t at = 0; (at = cell.find("albl_", at)) != cell.npos;) {
        // A key runs up to the next space or filter separator. Without one find_first_of gives
        // npos, and substr then takes the rest of the cell.
        const std::string key = cell.substr(at, cell.find_first_of(ends, at) - at), text = diaGetLabelText(key.c_str());
        cell.replace(at, key.size(), text);
        // Goes on behind the translation, so a text that itself contains "albl_" is not looked up
        // again and cannot keep the loop running.
        at += text.size();
    }
    return cell;
}

diaRuleTableControl_ci::diaRuleTableControl_ci(const DString_c& table, const DString_c& dialog, int frame)
    : diaCommonTableControl_ci(table, frame), dialog(dialog), prefix(table.String()) {
    // Cuts the length of "RuleTable" off the end: "gr_vnpfilter_RuleTable" leaves "gr_vnpfilter_",
    // and "RuleTable" leaves nothing. The minimum keeps the size from wrapping around for a
    // shorter name.
    prefix.resize(prefix.size() - std::min(prefix.size(), std::strlen("RuleTable")));
}

// ---- Rows

int diaRuleTableControl_ci::RowCount() const {
    std::vector<int> keys;
    kit_dad_listgetitems(m_Name, &keys);
    return int(keys.size());
}

ObjectGroupRules_t diaRuleTableControl_ci::ReadRows() const {
    ObjectGroupRules_t rows;
    // Positions count from 1, so the next one is the number of rows read so far plus 1. The first
    // position without a row ends the loop.
    for (dia_object_group_table_t cells{}; diaTableGetRowAt(m_Name, int(rows.size()) + 1, &cells);) rows.push_back(rowOf(cells));
    return rows;
}

bool diaRuleTableControl_ci::ReplaceRows(std::span<const Row> rows) {
    return Clear() && std::ranges::all_of(rows, [&](const Row& row) {
               const dia_object_group_table_t cells = cellsOf(row);
               // lastKey is not reset when the table is cleared, so a key is not given out twice.
               // The first key is 1, which leaves 0 to mean no row. Position 0 appends.
               return InsertRow(++lastKey, 0, &cells);
           });
}

// Key 0 makes SetRow go by position. Only contents change, so the caller must pass the rows in
// table order and no more than the table has.
bool diaRuleTableControl_ci::RewriteRows(std::span<const Row> rows) {
    int position = 0;
    return std::ranges::all_of(rows, [&](const Row& row) {
        const dia_object_group_table_t cells = cellsOf(row);
        return SetRow(0, ++position, &cells);
    });
}

diaRuleTableControl_ci::Place_s diaRuleTableControl_ci::Selected() const {
    Place_s place{FNK_ALL, 1};
    // Without a selection both key and position are 0, which the callers test for.
    return kit_dad_tablegetrowselected(m_Name, &place.key, &place.position, nullptr) ? place : Place_s();
}

std::optional<Row> diaRuleTableControl_ci::SelectedRow() const {
    dia_object_group_table_t cells{};
    return GetRow(Selected().key, &cells) ? std::optional(rowOf(cells)) : std::nullopt;
}

// The function gets a copy and is not called without a selected row. The key is asked for again
// when writing, so the function must not change the selection.
bool diaRuleTableControl_ci::ChangeSelectedRow(const std::function<void(Row&)>& change) {
    std::optional<Row> row = SelectedRow();
    if (!row) return false;
    change(*row);
    const dia_object_group_table_t cells = cellsOf(*row);
    return SetRowAllColumns(Selected().key, &cells);
}

bool diaRuleTableControl_ci::AddRow() {
    // Used as it stands only when the table is empty; otherwise a copy of an existing row takes
    // its place.
    Row row{0, false, "co_part", "proNAME", "albl_Name", "==", "albl_Equals", "", 0, "&&"};
    const int selected = Selected().position;
    if (ObjectGroupRules_t rows = ReadRows(); !rows.empty()) {
        Row& before = selected ? rows[selected - 1] : rows.back();
        row = before;
        // The last row has no joint, and it needs one now that another follows. The copy was taken
        // before this, so it keeps the empty joint and becomes the new last row.
        if (before.joint.empty()) {
            before.joint = "&&";
            RewriteRows(rows);
        }
    }
    if (selected) row.openParentheses = row.closeParentheses = 0;
    const dia_object_group_table_t cells = cellsOf(row);
    // With row 2 of 3 selected the new row goes to position 3. With the last one selected, or
    // none, the position is 0, which appends.
    return InsertRow(++lastKey, selected && selected < RowCount() ? selected + 1 : 0, &cells);
}

bool diaRuleTableControl_ci::DeleteRow() {
    const auto [key, position] = Selected();
    if (!key || !DeleteRows(key, FNK_BY_KEY)) return false;
    // The row behind the deleted one has moved up into its position and is selected. Deleting row
    // 4 of 4 selects nothing, as 4 is more than the 3 that remain.
    if (position <= RowCount()) diaTableSelectRow(m_Name, 0, position, 0, true);
    return true;
}

bool diaRuleTableControl_ci::MoveRow(int step) {
    ObjectGroupRules_t rows = ReadRows();
    const int from = Selected().position, to = from + step;
    if (!from || to < 1 || to > int(rows.size())) return false;
    std::swap(rows[from - 1], rows[to - 1]);
    // The swap may bring the row without a joint into the middle, so the joints are put in order
    // before writing.
    NormaliseRuleJoins(rows);
    // The contents have changed places but the keys have not, so the selection must be moved to
    // follow the row.
    return RewriteRows(rows) && DeselectAll() && diaTableSelectRow(m_Name, 0, to, 0, true);
}

// With 3 rows, row 1 can only move down and row 3 only up. Without a selection the position is 0
// and all three buttons are off.
void diaRuleTableControl_ci::UpdateRowButtons() const {
    const int position = Selected().position;
    diaFieldSetAttribute0(prefix + "delete_row_button", position > 0);
    diaFieldSetAttribute0(prefix + "MoveUp", position > 1);
    diaFieldSetAttribute0(prefix + "MoveDown", position > 0 && position < RowCount());
}

// ---- Menus

int diaRuleTableControl_ci::EmptyMenu(const char* column) const {
    // 0 when the column has no menu, which the Fill methods take as a failure.
    const int menu = GetColumnObject(dialog, (prefix + column).c_str());
    while (const int entry = menu ? kit_dao_findobject(menu, "optionbutton", nullptr, 0) : 0) kit_dao_deleteobject(entry);
    return menu;
}

bool diaRuleTableControl_ci::FillMenu(const char* column, const diaProperties_t& entries) const {
    const int menu = EmptyMenu(column);
    if (!menu) return false;
    for (const Property& entry : entries) addEntry(menu, entry.GetName().c_str(), entry.GetLabel().c_str());
    return true;
}

bool diaRuleTableControl_ci::FillCategoryMenu(const diaProperties_t& categories) { return FillMenu("Category", categories); }

bool diaRuleTableControl_ci::FillPropertyMenu() {
    const std::optional<Row> row = SelectedRow();
    diaProperties_t list;
    if (!row || !EmptyMenu("Property") || !BuildPropertyList(row->category, list) || list.empty()) return false;
    // A template attribute typed by hand stands in the text itself. A text that begins with
    // "albl_" is the label of a listed one, which is found by its property name instead.
    const bool isTyped = row->category == templateCategory && !row->propertyText.empty() && !row->propertyText.starts_with("albl_");
    const std::string& name = isTyped ? row->propertyText : row->property;
    // A typed attribute that is not in the list is added, or the row would fall back to the first
    // entry below.
    if (isTyped && !findByName(list, name)) list.emplace_back(name, name);
    // Looked up after the addition, since growing the list would leave an earlier pointer
    // dangling.
    const Property* own = findByName(list, name);
    const Property& chosen = own ? *own : list.front();
    return FillMenu("Property", list) && ChangeSelectedRow([&](Row& each) {
               each.property = chosen.GetName();
               each.propertyText = chosen.GetLabel();
           });
}

bool diaRuleTableControl_ci::FillConditionMenu() {
    return ChangeSelectedRow([&](Row& row) {
        const diaProperties_t conditions = ListConditions(row.category, row.property);
        const Property* own = findByName(conditions, row.condition);
        // The code alone is not enough to keep a condition: a text that differs from the label of
        // that code also leads to the first entry. The list must not be empty.
        const Property& chosen = own && (row.conditionText.empty() || row.conditionText == own->GetLabel()) ? *own : conditions.front();
        row.condition = chosen.GetName();
        row.conditionText = chosen.GetLabel();
        FillMenu("Condition", conditions);
    });
}

bool diaRuleTableControl_ci::FillValueMenu() {
    const std::optional<Row> row = SelectedRow();
    const int menu = row ? EmptyMenu("Value") : 0;
    if (!menu) return false;
    const std::optional<diaValueOptions_t> options = GetValueOptions(row->category, row->property);
    // Where fixed options exist the user may only choose among them, except for own attributes,
    // which can still be typed.
    SetColumnEditable((prefix + "Value").c_str(), !options || IsOwnAttribute(row->property));
    if (options) {
        for (const diaOptionButton_ci& option : *options) addEntry(menu, option.name, option.text, option.bitmap);
    } else {
        // The present value is remembered first, so it stands in the menu too, as the last of the
        // recent ones.
        RememberValue(row->value);
        for (const std::string& value : recentValues) addEntry(menu, value.c_str(), diaRuleCellText(value).c_str());
    }
    addEntry(menu, diaSeparatorName, diaSeparatorLabel);
    if (row->category != "LogicalBuildingAreaCategory")
        picksFromModel ? addEntry(menu, diaPickFromModel, "albl_select_from_model_")
                       : addEntry(menu, diaPickFromDrawing, "albl_select_from_drawing_");
    if (IsDateProperty(row->category, row->property)) addEntry(menu, diaPickDate, "albl_select_date_");
    return true;
}

void diaRuleTableControl_ci::RememberValue(const std::string& value) {
    if (value.empty()) return;
    // Taking out an equal value first moves it to the newest place and keeps a repeat from pushing
    // another out. With eight others present, a ninth drops the oldest.
    std::erase(recentValues, value);
    if (recentValues.size() == 8) recentValues.erase(recentValues.begin());
    recentValues.push_back(value);
}

bool diaRuleTableControl_ci::SetPropertyEditability() {
    const std::optional<Row> row = SelectedRow();
    return row && SetColumnEditable((prefix + "Property").c_str(), row->category == templateCategory);
}

bool diaRuleTableControl_ci::TakePropertyChoice() {
    return ChangeSelectedRow([](Row& row) {
        diaProperties_t list;
        BuildPropertyList(row.category, list);
        // The cell holds the name of the entry at this point, so the search by name uses the text.
        // A text that matches no name leaves the row unchanged, unless it is a template attribute.
        if (const Property* chosen = findByName(list, row.propertyText)) {
            row.property = chosen->GetName();
            row.propertyText = chosen->GetLabel();
        } else if (row.category == templateCategory) {
            // A typed template attribute serves as its own name, in the form that FillPropertyMenu
            // expects.
            row.property = row.propertyText;
        }
    });
}

bool diaRuleTableControl_ci::TakeConditionChoice() {
    return ChangeSelectedRow([](Row& row) {
        const diaProperties_t conditions = ListConditions(row.category, row.property);
        // A cell with "==" is split into the code "==" and its label. If the label is there
        // already, no name matches and the row stays as it is.
        if (const Property* chosen = findByName(conditions, row.conditionText)) {
            row.condition = chosen->GetName();
            row.conditionText = chosen->GetLabel();
        }
    });
}

// ---- Parentheses

bool diaRuleTableControl_ci::CheckRuleParentheses() {
    msgClearPrompt();
    if (AreRuleParenthesesBalanced(ReadRows())) return true;
    msgShowByMode("info", "incorrect_parentheses_in_object_group_dialog", msgPromptAndBell);
    if (AskParenthesesAction() != 1) return false;
    // The question may have made another dialog current, and the table can only be written while
    // its own is.
    diaSetCurrentDialog(dialog);
    ClearRuleParentheses();
    msgClearPrompt();
    return true;
}

// Clears the parentheses of every row, not just the unmatched ones. Answers false for an empty
// table.
bool diaRuleTableControl_ci::ClearRuleParentheses() {
    ObjectGroupRules_t rows = ReadRows();
    for (Row& row : rows) row.openParentheses = row.closeParentheses = 0;
    SetModified(true);
    return !rows.empty() && RewriteRows(rows);
}
