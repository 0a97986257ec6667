/*
 * Exercises table, list and tree fields in a displayed dialog, mixing program calls (dad_) with
 * simulated user input (drive::), and compares rows, selection and callback trace. The tests share
 * one description, which has to be read before dad_displaydialog can show test_part. Rows are
 * addressed by a key that stays with the row or by a position counted from 1, and the checks
 * follow both through inserting, sorting and deleting.
 */
#include "fenestra/lists.h"

#include "fenestra/dialogs.h"
#include "fenestra/objects.h"
#include "kit.h"

using namespace fenestra;

namespace {

// The parameter row shows up in the trace as Rows.rows(30,row), while colName has none and leaves
// that place empty. LENGTH 23 leaves one byte of test_row_t::name for the closing null.
const char* const description = R"(
dialog test_part STRUCT test_part_t {
  table rows STRUCT test_row_t CALLBACK notePressed ACTIVATECALLBACK notePressed CALLBACKPARAMETER row {
    column colNumber "No" TYPE int EDITABLE FALSE
    column colName "Name" TYPE char LENGTH 23 CALLBACK notePressed
    column colWeight "Weight" TYPE double FORMATCALLBACK formatLength
  }
  list names CALLBACK notePressed
  treecontrol tree EDITABLE TRUE CALLBACK notePressed CHECKCALLBACK notePressed EDITCALLBACK notePressed
}
)";

std::string Positions(const char* field) {
    std::vector<int> positions;
    dad_listgetselectedpos(field, &positions);
    std::string text;
    for (const int position : positions) text += std::to_string(position) + ' ';
    return text;
}

}  // namespace

TEST_F(Kit, TablesAreReadSelectedAndSorted) {
    Describe(description);
    ASSERT_EQ(dad_displaydialog("Rows", "test_part", nullptr), 0);
    for (const test_row_t row : {test_row_t{3, "beam", 0.1}, test_row_t{1, "column", 0.3}, test_row_t{2, "plate", 0.2}})
        EXPECT_EQ(dad_tableinsertrow("rows", row.number * 10, 0, &row), 0);
    const test_row_t first{0, "first", 0};
    // Key 0 asks for a free key: the highest so far is 30, so the row gets 31. Position 1 puts it
    // in front, where position 0 above appended; the order is now 31, 30, 10, 20.
    EXPECT_EQ(dad_tableinsertrow("rows", 0, 1, &first), 0) << "the next free key, before the others";
    EXPECT_EQ(dad_tableinsertrow("rows", 20, 0, &first), FNK_ERROR_REFUSED) << "an existing key";

    struct Case {
        int key, position, newKey, newPosition;
        const char* name;
    };
    // Key 0 with position 0 means the last row, here plate at position 4. The call both reads and
    // writes key and position, so each case works on its own copies.
    for (const auto& [askedKey, askedPosition, wantedKey, wantedPosition, name] :
         {Case{20, FNK_BY_KEY, 20, 4, "plate"}, Case{0, 2, 30, 2, "beam"}, Case{0, 0, 20, 4, "plate"}, Case{0, 1, 31, 1, "first"}}) {
        int key = askedKey, position = askedPosition;
        test_row_t row{};
        EXPECT_EQ(dad_tablegetrow("rows", &key, &position, &row), 1);
        EXPECT_EQ(std::to_string(key) + ' ' + std::to_string(position) + ' ' + row.name,
                  std::to_string(wantedKey) + ' ' + std::to_string(wantedPosition) + ' ' + name);
    }
    int key = 0, position = 5;
    EXPECT_EQ(dad_tablegetrow("rows", &key, &position, nullptr), 0) << "callers count up until 0";

    EXPECT_TRUE(drive::SelectRows("Rows", "rows", {2}));
    EXPECT_TRUE(drive::SelectRows("Rows", "rows", {4}, 4));
    EXPECT_EQ(Positions("rows"), "2 3 4 ") << "Shift extends";
    EXPECT_TRUE(drive::SelectRows("Rows", "rows", {3}, 8));
    EXPECT_EQ(Positions("rows"), "2 4 ") << "Ctrl toggles";
    // The callback is told the key of the clicked row: positions 2, 4 and 3 hold keys 30, 20 and
    // 10. It also runs when Ctrl takes a row out of the selection.
    EXPECT_EQ(TakeTrace(), "Rows.rows(30,row) Rows.rows(20,row) Rows.rows(10,row) ");

    EXPECT_EQ(
        dad_tablesort("rows", [](const void* a, const void* b, int,
                                 int) { return static_cast<const test_row_t*>(a)->number - static_cast<const test_row_t*>(b)->number; }),
        0);
    // Sorted by number, the keys run 31, 10, 20, 30. The selected rows plate and beam are now at
    // positions 3 and 4, so the second selected row is beam.
    key = FNK_ALL;
    position = 2;
    test_row_t row{};
    EXPECT_EQ(dad_tablegetrowselected("rows", &key, &position, &row), 2) << "the selection goes with its rows";
    EXPECT_EQ(std::to_string(key) + row.name, "30beam");

    // A cell is named by its title or its column name. Row 2 now has key 10; formatLength turns
    // its 500 into "500 mm", and EDITABLE FALSE makes colNumber refuse input.
    EXPECT_TRUE(drive::EditCell("Rows", "rows", 2, "Weight", "500"));
    EXPECT_FALSE(drive::EditCell("Rows", "rows", 2, "colNumber", "5"));
    EXPECT_TRUE(drive::EditCell("Rows", "rows", 2, "colName", "post"));
    EXPECT_EQ(drive::Text("Rows", "rows"), "1 | post | 500 mm");
    EXPECT_EQ(TakeTrace(), "Rows.rows(10,row) Rows.colName(10,) ") << "the row first, then its cell";
    EXPECT_EQ(dad_tabledeleterow("rows", FNK_ALL, FNK_ALL_ROWS, 0), 0);
    EXPECT_FALSE(drive::SelectRows("Rows", "rows", {1}));
}

TEST_F(Kit, LongTablesStayFast) {
    Describe(description);
    ASSERT_EQ(dad_displaydialog("Rows", "test_part", nullptr), 0);
    constexpr int count = 100000;
    test_row_t row{};
    for (int i = 0; i < count; ++i) {
        // 7919 and 100000 share no factor, so this yields each number from 0 to 99999 once, in
        // scattered order. The largest product, 99999 * 7919 = 791892081, still fits a 32-bit int.
        row.number = i * 7919 % count;
        ASSERT_EQ(dad_tableinsertrow("rows", 0, 0, &row), 0);
    }
    dad_tablesort("rows", [](const void* a, const void* b, int, int) {
        return static_cast<const test_row_t*>(a)->number - static_cast<const test_row_t*>(b)->number;
    });
    int key = 0, position = count;
    dad_tablegetrow("rows", &key, &position, &row);
    EXPECT_EQ(row.number, count - 1);

    // Dialogs delete the first selected row until none is left.
    dad_tablesetrowselected("rows", FNK_ALL, FNK_ALL_ROWS, 0, 1);
    int deleted = 0;
    // key and position come back holding the row that was found, so both are set again before the
    // next search for the first selected row.
    for (key = FNK_ALL, position = 1; dad_tablegetrowselected("rows", &key, &position, nullptr); key = FNK_ALL, position = 1, ++deleted)
        dad_tabledeleterow("rows", key, FNK_BY_KEY, 0);
    EXPECT_EQ(deleted, count);
}

TEST_F(Kit, ListsKeepKeysWithTheirTexts) {
    Describe(description);
    ASSERT_EQ(dad_displaydialog("Lists", "test_part", nullptr), 0);
    const char* texts[] = {"part 10", "Part 2", "bolt"};
    const int keys[] = {7, 8, 9};
    EXPECT_EQ(dad_listsetitems("names", texts, keys, 3), 0);
    EXPECT_EQ(dad_listsort("names"), 0);
    std::vector<int> sorted;
    dad_listgetitems("names", &sorted);
    // Sorting ignores case and compares digits as numbers: bolt comes before Part 2, and 2 before
    // 10. The keys move with their texts.
    EXPECT_EQ(sorted, (std::vector{9, 8, 7}));
    const int chosen[] = {7, 9};
    dad_listselectitems("names", chosen, 2);
    EXPECT_EQ(Positions("names"), "1 3 ");
    EXPECT_TRUE(drive::ActivateRow("Lists", "names", 2));
    EXPECT_EQ(Positions("names"), "2 ");
    std::vector<std::string> found;
    dad_listitemstostrings("names", keys, 3, &found);
    EXPECT_EQ(found, (std::vector<std::string>{"part 10", "Part 2", "bolt"}));
    EXPECT_EQ(dad_tabledeleterow("names", 8, FNK_BY_KEY, 0), 0) << "table functions with selectors take lists too";
    // Deleting key 8 leaves keys 9 and 7, so position 2 now holds 7.
    EXPECT_EQ(dad_listpostoitem("names", 2, &sorted[0]), 0);
    EXPECT_EQ(sorted[0], 7);
}

TEST_F(Kit, TreesAreAddressedByRowOrPlace) {
    Describe(description);
    ASSERT_EQ(dad_displaydialog("Tree", "test_part", nullptr), 0);
    EXPECT_EQ(dad_treeinsertrow("tree", FNK_TREE_TOP, 5, 0, "Model"), 0);
    // Key 0 lets the tree choose the key, and position 0 appends. The next insertion takes
    // position 1 and so pushes Columns to position 2.
    EXPECT_EQ(dad_treeinsertrow("tree", 5, 0, 0, "Columns"), 0);
    EXPECT_EQ(dad_treeinsertrow("tree", 5, 20, 1, "Beams/girders"), 0);
    EXPECT_EQ(dad_treeinsertrow("tree", 5, 20, 0, "again"), FNK_ERROR_REFUSED);
    EXPECT_EQ(dad_treeinsertrow("tree", 99, 0, 0, "nowhere"), FNK_ERROR_REFUSED);
    std::string text;
    EXPECT_EQ(dad_treegetrow("tree", 5, 0, 2, &text), 0);
    EXPECT_EQ(text, "Columns");
    const int columns = dad_treefindrow("tree", "Columns");

    EXPECT_TRUE(drive::SelectTreeRow("Tree", "tree", columns));
    EXPECT_TRUE(drive::EditTreeRow("Tree", "tree", columns, "Posts"));
    // The row's own text contains the slash that also separates levels, so the path must be
    // matched against row texts and not simply split.
    drive::Operation_s check{"tree", {"Tree", "tree", "check", "Model/Beams/girders"}};
    EXPECT_EQ(drive::Run(check, nullptr), drive::Run_e::Done);
    EXPECT_EQ(drive::Dump("Tree"),
              "Tree \"\"\n"
              "  table rows\n"
              "      No | Name | Weight\n"
              "  list names\n"
              "  treecontrol tree\n"
              "    - Model\n"
              "        [x] Beams/girders\n"
              "       * Posts\n");
    int parent = 0, row = 0, position = 0;
    EXPECT_EQ(dad_treegetrowselected("tree", &parent, &row, &position, &text), 0);
    EXPECT_EQ(std::vector({parent, row, position}), (std::vector{5, columns, 2}));
    EXPECT_EQ(dad_treedeleterow("tree", 0, 5, FNK_BY_KEY, 0), 0) << "with its children";
    EXPECT_EQ(dad_treefindrow("tree", "Posts"), 0);
    EXPECT_EQ(dad_treegetrowselected("tree", nullptr, nullptr, nullptr, nullptr), FNK_ERROR_REFUSED);
}
