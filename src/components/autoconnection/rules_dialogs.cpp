/*
 * Lets the user edit the name and conditions of one rule, with the same code for both kinds of
 * dialog. Showing a dialog remembers the rule's row number and fills two tables, one with the
 * rule's conditions and one with those on offer. The add and delete buttons change only table
 * rows; the rule itself changes on OK, when the rows become a new list that replaces the old one.
 * The rule is looked up by its row number each time, so one deleted in the meantime is noticed.
 */
#include "components/autoconnection/rules_dialogs.h"

#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/tools/tool_dstring.h"
#include "components/autoconnection/rule_tree.h"
#include "dialogs/controls/text_field_formatters.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/misc.h"
#include "fundora/text.h"

struct dia_autoconnection_rules_t {  // a row of both tables
    char label[51];
    int32_t code;
    // rowOf fills either value or the bounds; when a row is read back, a filled value wins over
    // them.
    char min[51], max[51], value[51];
    int32_t type;
};

namespace {

using Row_t = dia_autoconnection_rules_t;
constexpr char rulesTable[] = "rules_table", offeredTable[] = "rules_list", nameField[] = "txtRuleSetDescription";
constexpr char isRange[] = "DEF";  // the text of a rule that has bounds instead
constexpr int alwaysTrue = 10000;  // what a rule without conditions keeps

constexpr da_field_t fields[] = {DA_FIELD(Row_t, "label", label), DA_FIELD(Row_t, "min", min),       DA_FIELD(Row_t, "max", max),
                                 DA_FIELD(Row_t, "value", value), DA_FIELD(Row_t, "offered", label), {}};

// Row numbers in the setup tree, not pointers; 0 stands for none, as autoJointFindRow finds
// nothing for it.
int editedRows[2];  // which rule the dialog of each kind is about

const char* dialogOf(int kind) { return kind == autoJointConnections ? "diaAutoConnectionRules" : "diaAutoDefaultRules"; }
int kindOf(std::string_view dialog) { return dialog == dialogOf(autoJointConnections) ? autoJointConnections : autoJointDefaults; }
int& editedRow(int kind) { return editedRows[kind == autoJointDefaults]; }

autoJointNode_t* editedNode(int kind) {
    const autoJointPlace_t place = autoJointFindRow(kind, editedRow(kind));
    return place.IsNode() ? place.node : nullptr;
}

Row_t rowOf(int kind, const autoJointRule_t& rule) {
    Row_t row{};
    const char* label = autoJointPropertyLabel(kind, rule.property);
    tools::CopyUtf8(row.label, label ? diaGetLabelText(label) : diaGetLabelText("albl_Unknown_rule"));
    row.code = rule.property;
    row.type = rule.valueType;
    if (rule.text != isRange) {
        tools::CopyUtf8(row.value, rule.text);
        return row;
    }
    tools::CopyUtf8(row.min, autoJointValueText(rule.lower, rule.valueType));
    tools::CopyUtf8(row.max, autoJointValueText(rule.upper, rule.valueType));
    return row;
}

// A value of 8 gives the text 8 and both bounds 8. Without a value the text is DEF: min 5 with an
// empty max gives 5 and autoJointUndefined, and so does min 5 with max 3. The text is tested for
// being empty, not the number, so a typed minimum of 0 stays a bound.
autoJointRule_t ruleOf(const Row_t& row, int fileSelection) {
    const auto number = [](const char* text) { return *text ? tool_atof(text) : autoJointUndefined; };
    autoJointRule_t rule;
    rule.fileSelection = fileSelection;
    rule.property = row.code;
    rule.valueType = row.type;
    rule.text = *row.value ? row.value : isRange;
    const bool hasBounds = rule.text == isRange;
    rule.lower = hasBounds ? number(row.min) : tool_atof(row.value);
    rule.upper = hasBounds ? number(row.max) : rule.lower;
    if (rule.upper != autoJointUndefined && rule.upper < rule.lower) rule.upper = autoJointUndefined;  // only the minimum was typed
    return rule;
}

// Limits only what can be added: a rule that already has such a condition still shows it, since
// fill asks this for the second table alone.
bool isOffered(int kind, int code) {
    if (kind == autoJointConnections) return code != 13 && code != 14;
    return code != 3 && code != 17 && code != 18 && (code < 28 || code > 32);
}

void fill(int kind, const autoJointNode_t& node) {
    diaSetFieldValue(nameField, tools::CutUtf8(node.name, 255).c_str());
    for (const char* table : {rulesTable, offeredTable}) kit_dad_tabledeleterow(table, FNK_ALL, FNK_ALL_ROWS, 0);
    for (const autoJointRule_t* rule = node.rules; rule; rule = rule->next)
        if (const Row_t row = rowOf(kind, *rule); rule->property != alwaysTrue) kit_dad_tableinsertrow(rulesTable, 0, 0, &row);
    // Ends at the first code without a label, so a code after a gap would not be offered.
    for (int code = 0; autoJointPropertyLabel(kind, code); ++code)
        if (const Row_t row = rowOf(kind, autoJointRuleTemplate(kind, code)); isOffered(kind, code))
            kit_dad_tableinsertrow(offeredTable, 0, 0, &row);
}

int refresh(int kind) {
    const diaCurrentDialogScope_c scope{dialogOf(kind)};
    Row_t row;
    // Rows are written back with the values they had, so that the cells are formatted again.
    for (int position = 1, key = 0; scope && kit_dad_tablegetrow(rulesTable, &key, &position, &row); ++position)
        kit_dad_tablesetrow(rulesTable, 0, position, &row);
    return 0;
}

// --- Buttons and cells

int diaAutoConnectionRulesAddCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    Row_t row;
    // Here wanted counts the selected rows; position and key are set anew because the call gets
    // their addresses. With rows 2 and 5 selected, the first round adds row 2, the second row 5,
    // and the third ends the loop. A condition already in the table is simply added once more.
    for (int wanted = 1, position = 1, key = FNK_ALL; scope && kit_dad_tablegetrowselected(offeredTable, &key, &position, &row);
         position = ++wanted, key = FNK_ALL)
        kit_dad_tableinsertrow(rulesTable, 0, 0, &row);
    return 0;
}

int diaAutoConnectionRulesDeleteCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    // Asks for the first selected row each time, because the deleted one no longer counts: with
    // rows 2 and 5 selected, the former row 5 is the first in the second round.
    for (int position = 1, key = FNK_ALL; scope && kit_dad_tablegetrowselected(rulesTable, &key, &position, nullptr);
         position = 1, key = FNK_ALL)
        kit_dad_tabledeleterow(rulesTable, key, FNK_BY_KEY, 0);
    return 0;
}

int diaAutoConnectionRulesOKCB(const char* dialog) {
    const int kind = kindOf(dialog ? dialog : "");
    autoJointNode_t* node = editedNode(kind);
    if (!node) return 0;  // deleted in the meantime
    {
        const diaCurrentDialogScope_c scope{dialog};
        char name[1024] = {};
        if (!scope || !diaGetFieldValue(nameField, name)) return 1;
        // The table has no column for fileSelection, so the value of the first old condition is
        // carried over to the new ones.
        const int fileSelection = node->rules ? node->rules->fileSelection : 0;
        autoJointRule_t* rules = nullptr;
        Row_t row;
        for (int position = 1, key = 0; kit_dad_tablegetrow(rulesTable, &key, &position, &row); ++position)
            autoJointAppendRule(rules, ruleOf(row, fileSelection));
        if (!rules) {
            autoJointRule_t none;
            none.property = alwaysTrue;
            none.lower = none.upper = 0;
            autoJointAppendRule(rules, none);
        }
        std::swap(node->rules, rules);
        autoJointFree(rules);
        node->name = name;
    }
    // The block above ends its dialog scope before the tree makes the setup dialog the current
    // one.
    if (autoJointTree_c tree(kind); tree) tree.Show();
    return 0;
}

const void* diaFormatAutoConnectionRuleFCB(const char* dialog, const char* column, int callbackType, const char* value) {
    const std::string_view name = column ? column : "";
    if (!value || (name != "min" && name != "max" && name != "value")) return nullptr;
    constexpr int accept = 3;
    if (callbackType == accept && !*value) return value;  // emptied: open on this side
    const diaCurrentDialogScope_c scope{dialog};
    const int table = scope ? kit_dao_findobject(diaFindDialogObject(dialog), "table", rulesTable, 0) : 0;
    int position = 0, key = 0;
    Row_t row;
    // The row being formatted is asked for first, and the current row serves when there is none.
    // The row's type then decides the unit.
    if (dao_getattributes(table, {{"CURRENTFORMATROW", &position}}) != FNK_ERROR_OK || position < 1)
        dao_getattributes(table, {{"CURRENTROW", &position}});
    if (position < 1 || !kit_dad_tablegetrow(rulesTable, &key, &position, &row)) return nullptr;
    return diaTextFieldFormatter_c(value, autoJointUnitKind(row.type)).Format(callbackType);
}

}  // namespace

int diaShowAutoJointRules(int kind, int row) {
    const char* const dialog = dialogOf(kind);
    // Must be worked out before the dialog is shown and editedRow changes. Showing the same rule
    // again keeps what was typed but not confirmed; another rule replaces it.
    const bool isSame = diaIsDialogDisplayed(dialog) && editedRow(kind) == row;
    kit_dau_setdlgminmaxbutton(1);
    const bool isShown = diaShowKitDialog(dialog, dialog, nullptr);
    kit_dau_setdlgminmaxbutton(0);
    if (!isShown || isSame) return isShown;
    editedRow(kind) = row;
    const diaCurrentDialogScope_c scope{dialog};
    if (const autoJointNode_t* node = editedNode(kind)) fill(kind, *node);
    return 1;
}

void diaCloseAutoJointRules(int kind) {
    if (diaIsDialogDisplayed(dialogOf(kind))) diaDeleteKitDialog(dialogOf(kind));
    editedRow(kind) = 0;
}

void diaRefreshAutoConnectionRules() { refresh(autoJointConnections); }
void diaRefreshAutoDefaultRules() { refresh(autoJointDefaults); }

DA_RECORD(dia_autoconnection_rules_t);
DA_DIALOG(diaAutoConnectionRules, fields);
DA_DIALOG(diaAutoDefaultRules, fields);
DA_CALLBACK(diaAutoConnectionRulesAddCB);
DA_CALLBACK_AS(diaAutoConnectionRulesAddActivCB, diaAutoConnectionRulesAddCB);
DA_CALLBACK(diaAutoConnectionRulesDeleteCB);
DA_CALLBACK(diaAutoConnectionRulesOKCB);
DA_CALLBACK(diaFormatAutoConnectionRuleFCB);
