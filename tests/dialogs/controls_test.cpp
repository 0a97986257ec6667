/*
 * Works the table, tree, list, menu and text controls of one described dialog, and checks what
 * they hold after direct calls and driven user input. The fixture describes the dialog first, then
 * shows it, and the controls find their fields by name. Table rows have a lasting key and a
 * changing position, both counted from 1, and the tests keep the two apart.
 */
#include <cstring>

#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/controls/tree_control.h"
#include "dialogs/described.h"
#include "dialogs/framework/da_dialogs.h"

namespace drive = fenestra::drive;

namespace {

struct test_bolt_row_t {
    char standard[16];
    int32_t size;
};
DA_RECORD(test_bolt_row_t);
constexpr da_field_t columns[] = {DA_FIELD(test_bolt_row_t, "standard", standard), DA_FIELD(test_bolt_row_t, "size", size), {}};
DA_DIALOG(test_controls, columns);

constexpr const char* dialog = "test_controls";

class Controls : public testing::Test {
protected:
    Controls() {
        // The columns must agree with test_bolt_row_t: standard takes 15 characters in an array of
        // 16, which leaves room for the closing zero.
        describe(system, R"(dialog test_controls {
            table bolts STRUCT test_bolt_row_t MULTISELECT TRUE { column standard TYPE char LENGTH 15; column size TYPE int EDITABLE TRUE }
            treecontrol catalog; list names MULTISELECT TRUE; optionmenu grade TYPE int; optionmenu folder TYPE char
            text notes TYPE char MULTILINE TRUE
        })");
        // Removes the dialog of an earlier test, so that each one starts with empty controls.
        diaDeleteKitDialog(dialog);
        EXPECT_TRUE(diaShowKitDialog(dialog, dialog, nullptr));
    }

    static std::vector<int> sizes() {
        std::vector<int> all;
        // Asks for the position after those already read until the table has no such row.
        for (test_bolt_row_t row; diaTableGetRowAt("bolts", all.size() + 1, &row);) all.push_back(row.size);
        return all;
    }

    System system;
};

}  // namespace

TEST_F(Controls, TableRowsKeepTheirKeysThroughSortingAndDeleting) {
    diaCommonTableControl_ci table("bolts", diaFindDialogObject(dialog));
    const test_bolt_row_t rows[] = {{"7990", 24}, {"7990", 12}, {"6914", 20}, {"6914", 16}};
    ASSERT_EQ(diaTableInsertRows("bolts", 4, nullptr, sizeof *rows, rows), 4);
    table.SelectRow(1, true);
    // The sizes 24, 12, 20, 16 have the keys 1 to 4 and end up in the key order 2, 4, 3, 1. So the
    // selected row with key 1 moves to position 4.
    table.Sort([](const void* a, const void* b, int, int) {
        return static_cast<const test_bolt_row_t*>(a)->size - static_cast<const test_bolt_row_t*>(b)->size;
    });
    EXPECT_EQ(sizes(), (std::vector{12, 16, 20, 24}));
    std::vector<int> keys, positions;
    diaTableGetSelection("bolts", keys, positions);
    EXPECT_EQ(std::pair(keys, positions), std::pair(std::vector{1}, std::vector{4}));

    // Positions 2 and 3 are selected, while the first row comes back as key 4, the row of size 16.
    ASSERT_TRUE(drive::SelectRows(dialog, "bolts", {2, 3}));
    int first = 0, count = 0;
    EXPECT_TRUE(table.GetSelectedRows(&first, &count));
    EXPECT_EQ(std::pair(first, count), std::pair(4, 2));
    table.DeleteSelectedRows();
    EXPECT_EQ(sizes(), (std::vector{12, 24}));

    EXPECT_TRUE(table.AddColumnOptionInt("M30", 30, "m30", nullptr, dialog, "size", 0));
    // Refused because the third argument, m30, is already taken.
    EXPECT_FALSE(table.AddColumnOptionInt("M36", 36, "m30", nullptr, dialog, "size", 0));
    ASSERT_TRUE(drive::EditCell(dialog, "bolts", 2, "size", "M30"));
    test_bolt_row_t row{};
    // Key 1 still names the row that was edited at position 2.
    EXPECT_TRUE(table.GetRow(1, &row));
    EXPECT_EQ(row.size, 30);
    table.SetColumnEditable("size", false);
    drive::EditCell(dialog, "bolts", 2, "size", "31");
    EXPECT_EQ(sizes(), (std::vector{12, 30})) << "only its choices are left";

    // Another control on the same table starts it empty.
    const diaCommonTableControl_ci next("bolts", diaFindDialogObject(dialog));
    EXPECT_TRUE(sizes().empty());
}

TEST_F(Controls, TreeRowsAreFoundByNumberAndText) {
    diaCommonTreeControl_ci tree("catalog", diaFindDialogObject(dialog));
    EXPECT_TRUE(tree.Clear());
    EXPECT_TRUE(tree.InsertRow(0, 10, 0, "I profiles", "folder"));
    EXPECT_TRUE(tree.InsertRow(10, 0, 0, "HE300A", "") && tree.InsertRow(10, 0, 0, "HE400A", "profile"));
    EXPECT_FALSE(tree.IsRowOpened(10));
    EXPECT_TRUE(tree.SelectRowByText("HE400A"));
    int parent = 0, position = 0;
    DString_c text;
    EXPECT_TRUE(tree.GetSelectedRow(&parent, nullptr, &position, text));
    // Position 2, since it is the second row below 10.
    EXPECT_EQ(std::tuple(parent, position, text.String()), std::tuple(10, 2, "HE400A"));
    EXPECT_FALSE(tree.SelectRowByText("IPE80"));
    EXPECT_TRUE(tree.Clear());
    EXPECT_FALSE(tree.GetRowText(10, text));
}

TEST_F(Controls, LabelsStayWithTheirValues) {
    diaCommonIntegerOptionMenuControl_ci grade("grade");
    EXPECT_TRUE(grade.AddEntry("S235", 235));
    // Neither a value nor a label may come twice.
    EXPECT_FALSE(grade.AddEntry("St37", 235));
    EXPECT_FALSE(grade.AddEntry("S235", 240));
    EXPECT_TRUE(grade.AddEntry("S355", 355));
    grade.UpdateList();
    ASSERT_TRUE(drive::Choose(dialog, "grade", "S355"));
    int32_t value = 0;
    grade.GetValue(&value);
    EXPECT_EQ(value, 355);

    diaCommonListControl_ci list("names");
    EXPECT_TRUE(list.AddItem("a", 7) && !list.AddItem("a", 8) && list.AddItem("b", 9));
    drive::SelectRows(dialog, "names", {2});
    // The text already in the vector must stay, as the selected ones are appended.
    std::vector<std::string> texts{"before"};
    list.GetSelectedStrings(texts);
    EXPECT_EQ(texts, (std::vector<std::string>{"before", "b"}));
    EXPECT_EQ(diaListGetSelectedItemVector("names"), std::vector{9});
    list.DeselectSelected();
    EXPECT_TRUE(diaListGetSelectedItemVector("names").empty());
}

TEST_F(Controls, AMenuRemembersTheLastEntriesForItsNextDialog) {
    diaCommonCompletingMemoryOptionMenuControl_ci menu("folder"), next("folder");
    menu.SetCapacity(3);
    menu.SetRegistryKey("folder");
    // The newest goes first, a repeated entry moves up and the fourth drops out: a, ba, cba, acb,
    // dac.
    for (const char* typed : {"a", "b", "c", "a", "d"}) menu.Remember(typed, typed);
    std::string stored;
    for (const char* index : {"0", "1", "2", "3"}) stored += diaGetRegistryText("OptionMenu", "folder", index);
    EXPECT_EQ(stored, "dac");

    next.LoadRemembered();
    next.UpdateList();
    EXPECT_EQ(drive::Text(dialog, "folder"), "d");
    EXPECT_TRUE(drive::Choose(dialog, "folder", "c"));
    EXPECT_FALSE(next.IsRemembered("b", "b"));
}

TEST_F(Controls, LongTextsAreCutBetweenCharacters) {
    const std::string kept(1023, 'x');
    // The letter after the 1023 bytes takes two in UTF-8, and the text is cut before it instead of
    // keeping its first half.
    ASSERT_TRUE(drive::Type(dialog, "notes", kept + "ä" + std::string(5000, 'y')));
    std::string read;
    EXPECT_TRUE(diaFieldGetString("notes", read));
    EXPECT_EQ(read, kept);
    EXPECT_FALSE(diaFieldSetInt("no_such_field", 1));
}
