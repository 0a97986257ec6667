#pragma once

// The table of rules in a dialog, which must be the current one. The menus of its columns are those of the selected row, and what is
// about a row means that one: false without it.

#include <functional>
#include <optional>

#include "dialogs/controls/table_control.h"
#include "fenestra/binding.h"
#include "groups/rules/categories.h"
#include "view/selection/filters/filter_rule.h"

struct dia_object_group_table_t {  // a row as the dialog kit holds it
    int ParenthesisOpen, CheckBox;
    char Category[128], PropertyName[128], Property[128], ConditionCode[20], Condition[20];
    char Value[1 << 16];  // may list some thousand picked objects
    int ParenthesisClosed;
    char AndOr[20];
};

inline constexpr const char *diaPickFromModel = "SELECTFROMMODEL", *diaPickFromDrawing = "SELECTFROMDRAWING", *diaPickDate = "SELECTDATE";

std::span<const da_field_t> diaRuleTableColumns();  // of a dialog with panels, where a second table has names of its own

std::string diaRuleCellText(std::string cell);  // with its label keys translated, also among other words: "5 albl__days_before_review_date"

class diaRuleTableControl_ci : public diaCommonTableControl_ci {
public:
    diaRuleTableControl_ci(const DString_c& table, const DString_c& dialog, int frame);

    int RowCount() const;
    ObjectGroupRules_t ReadRows() const;
    bool ReplaceRows(std::span<const ObjectGroupRule_s>);
    std::optional<ObjectGroupRule_s> SelectedRow() const;
    bool ChangeSelectedRow(const std::function<void(ObjectGroupRule_s&)>&);

    bool AddRow();  // a copy of the selected one behind it, else of the last one
    bool DeleteRow();
    bool MoveRowUp() { return MoveRow(-1); }
    bool MoveRowDown() { return MoveRow(1); }
    void UpdateRowButtons() const;

    // A row whose property or condition is not in the menu gets the first one.
    bool FillCategoryMenu(const diaProperties_t&);
    bool FillPropertyMenu();
    bool FillConditionMenu();
    bool FillValueMenu();
    bool SetPropertyEditability();           // template attributes may be typed
    void RememberValue(const std::string&);  // the value menu offers the last eight
    void SetModelPick(bool isOn) { picksFromModel = isOn; }

    // The name of a chosen entry stands in the cell: it goes to its own field, and the cell gets the label.
    bool TakePropertyChoice();
    bool TakeConditionChoice();

    bool CheckRuleParentheses();  // true when they match, or the user has them cleared
    bool ClearRuleParentheses();

private:
    struct Place_s {
        int key = 0, position = 0;
    };
    Place_s Selected() const;
    bool RewriteRows(std::span<const ObjectGroupRule_s>);  // each keeps the key of its position
    bool MoveRow(int step);
    int EmptyMenu(const char* column) const;
    bool FillMenu(const char* column, const diaProperties_t&) const;

    DString_c dialog;
    std::string prefix;  // of the names of its columns and buttons
    int lastKey = 0;
    bool picksFromModel = true;
    std::vector<std::string> recentValues;  // the oldest first
};
