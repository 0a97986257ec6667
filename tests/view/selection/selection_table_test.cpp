/*
 * Exercises the table of selected objects: what it holds, what its listeners hear, how cursors
 * pass over it while it changes, and what the model and drawing libraries read from it. The table
 * is shared state, so the fixture empties it around each test. A change listener writes each event
 * to a trace and asks the table about the same row while the change is still going on. The last
 * test needs no selection and checks which types the select switches allow.
 */
#include "view/selection/selection_table.h"

#include <gtest/gtest.h>

#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "corpa/records/types.h"
#include "fenestra/commands.h"
#include "plana/callbacks.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/select_switches.h"

namespace {

std::string trace;
bool isSelectedMeanwhile, isCountedMeanwhile;
void onChange(int type, int id, int sub, int event) {
    trace += (event == 1 ? " +" : " -") + std::to_string(id) + "." + std::to_string(sub) + ":" + std::to_string(type);
    // The two queries differ in their last argument only. During a removal they disagree: with 0
    // the row is already gone, with 1 it is still found.
    isSelectedMeanwhile = selt_is_object_selected(id, sub, 0);
    isCountedMeanwhile = selt_is_object_selected(id, sub, 1);
}
int calls = 0;
void leave() {
    ++calls;
    // Removes itself while the listeners are being called, which must not make the next one miss
    // its turn.
    sel_remove_listener(leave);
}
void stay() { ++calls; }

class Selection : public testing::Test {
protected:
    void SetUp() override {
        // Emptied before the listener is added, so rows left from earlier don't reach the trace.
        selt_unselect_all();
        trace.clear();
        selt_add_change_listener(onChange);
    }
    void TearDown() override {
        selt_remove_change_listener(onChange);
        selt_unselect_all();
    }

    static std::string All() {
        std::string ids;
        // The fetch below uses the table's own cursor, which has to be put back to the start
        // before each full pass.
        selt_reset_select_cursor();
        for (int id, sub; selt_fetch_selected(&id, &sub, nullptr);)
            ids += " " + std::to_string(id) + (sub ? "." + std::to_string(sub) : "");
        return ids;
    }

    System system;
};

}  // namespace

TEST_F(Selection, HoldsEachObjectAndPieceOnce) {
    selt_select_object(SELT_ADD, 7, -9999, SEL_PART);  // a mark of the whole object
    EXPECT_TRUE(isSelectedMeanwhile);
    // The mark above was stored with sub 0, so this is the same row again and sends no event.
    selt_select_object(SELT_ADD, 7, 0, SEL_PART);
    selt_select_object(SELT_ADD, 3, 2, SEL_GRID);
    selt_select_object(SELT_ADD, 3, 0, SEL_GRID);
    EXPECT_EQ(trace, " +7.0:4 +3.2:54 +3.0:54");
    EXPECT_EQ(All(), " 7 3.2 3");
    // A sub of -1 asks whether some piece of the object is selected; a row for the whole object
    // doesn't count.
    EXPECT_TRUE(selt_is_object_selected(3, -1, 0));
    EXPECT_FALSE(selt_is_object_selected(7, -1, 0)) << "no piece of it";
    // With false, objects are counted (7 and 3); with true, rows (7, 3.2 and 3).
    EXPECT_EQ(selt_count_selected(false), 2);
    EXPECT_EQ(selt_count_selected(true), 3);

    trace.clear();
    selt_select_object(FNK_EVENT_TOGGLE, 7, 0, SEL_PART);
    EXPECT_EQ(trace, " -7.0:4") << "a toggle";
    EXPECT_FALSE(isSelectedMeanwhile);
    EXPECT_TRUE(isCountedMeanwhile);
    EXPECT_EQ(selt_unselect_object(7, 0), 0);
    // Takes away 3.2 and returns how many rows went; the row of the whole object stays.
    EXPECT_EQ(selt_remove_object_sub_rows(3), 1);
    EXPECT_EQ(All(), " 3");
}

TEST_F(Selection, MayChangeDuringAPass) {
    for (int id = 1; id <= 5; ++id) selt_select_object(SELT_ADD, id, 0, SEL_PART);
    std::string seen;
    const int pass = selt_open_select_cursor();
    for (int id; selt_fetch_row(pass, &id, nullptr, nullptr);) {
        seen += std::to_string(id);
        selt_unselect_object(id, 0);
        // Object 4 goes before the cursor gets to it, so it is never seen.
        selt_unselect_object(4, 0);
        // The new row for 1 goes to the end, where the open cursor still finds it: 1, 2, 3, 5 and
        // 1 again.
        if (id == 5) selt_select_object(SELT_ADD, 1, 0, SEL_PART);
    }
    sel_close_cursor(pass);
    EXPECT_EQ(seen, "12351");
    EXPECT_EQ(All(), "");

    selt_select_object(SELT_ADD, 1, 0, SEL_PART);
    selt_select_object(SELT_ADD, 2, 0, SEL_ASSEMBLY);
    // The filter hides rows from the cursor and from the count without unselecting them. It stays
    // set until an empty one replaces it.
    selt_set_cursor_filter([](const drSelected_s& row) { return row.type != 4 || row.id != 1; });
    EXPECT_EQ(All(), " 2");
    EXPECT_EQ(selt_count_selected(true), 1);
    selt_set_cursor_filter({});
}

TEST_F(Selection, TellsItsListeners) {
    // The second stay adds nothing: the first round makes two calls, one for each function, and
    // the second round only one.
    for (auto* listener : {leave, stay, stay}) sel_add_listener(listener);
    calls = 0;
    sel_notify_listeners();
    EXPECT_EQ(calls, 2) << "each once, also behind one that leaves";
    sel_notify_listeners();
    EXPECT_EQ(calls, 3);
    sel_remove_listener(stay);
}

TEST_F(Selection, IsWhatTheLibrariesSee) {
    system.NewModel();
    model::Model_i& library = *model::Model_i::Get();
    db_part_s column;
    column.profile = "HEA300";
    const int a = library.CreateBeam(column, {0, 0, 0}, {0, 0, 3000}), b = library.CreateBeam(column, {1000, 0, 0}, {1000, 0, 3000});
    library.CommitChanges("columns");
    // Selected against the order of creation, to tell the two interfaces below apart: the arrays
    // begin with a, the cursor with b.
    selt_select_object(SELT_ADD, b, 0, sel_get_object_select_type(b));
    selt_select_object(SELT_ADD, a, 0, sel_get_object_select_type(a));
    std::vector<int> ids, subs, types;
    EXPECT_EQ(model::callbacks().GetSelectionArrays(ids, subs, types), 2);
    EXPECT_EQ(ids, (std::vector{a, b}));
    EXPECT_EQ(types, (std::vector{4, 4}));

    const int cursor = drawings::callbacks().OpenAllRecordsCursor();
    int id = 0;
    EXPECT_EQ(drawings::callbacks().FetchCursorObject(cursor, &id, nullptr, nullptr), 1);
    EXPECT_EQ(id, b) << "in the order of selection";
    drawings::callbacks().CloseSelectionCursor(cursor);
    EXPECT_EQ(drawings::callbacks().FetchCursorObject(cursor, &id, nullptr, nullptr), 0);

    // Only b is left selected, so inverting must swap the two columns.
    selt_unselect_object(a, 0);
    sel_apply_switches_to_picker();
    selt_invert_selection();
    EXPECT_TRUE(selt_is_object_selected(a, 0, 0));
    EXPECT_FALSE(selt_is_object_selected(b, 0, 0));
    EXPECT_EQ(selt_select_object_by_text(("ID" + library.GetGuidText(b)).c_str(), false), DB_PART);
    EXPECT_TRUE(selt_is_object_selected(b, 0, 0));
}

TEST(SelectSwitches, SayWhatCanBeSelected) {
    const sel_select_filter_t standard;
    // The order and the repeated types, such as 64 and 85, are part of what is compared.
    EXPECT_EQ(sel_get_selectable_types(standard),
              (std::vector{3,   103, 14,  114, 88,  188, 4,   85, 110, 111, 104, 185, 59,  96,  85,  196, 185, 5,  6,   105,
                           106, 9,   109, 64,  164, 64,  164, 63, 163, 64,  164, 65,  82,  165, 182, 13,  113, 54, 154, 86,
                           186, 87,  187, 98,  198, 91,  191, 51, 151, 52,  152, 53,  153, 92,  192, 93,  193, 95}));
    sel_select_filter_t alone;
    alone.sel_custom_objects = 0;
    alone.select_assemblies = 1;
    std::vector<int> inComponents = sel_get_selectable_types(alone);
    // Leaves the types above 100 other than 110 and 111. Of the two that remain, 197 isn't in the
    // standard list.
    std::erase_if(inComponents, [](int type) { return type <= 100 || type == 110 || type == 111; });
    EXPECT_EQ(inComponents, (std::vector{104, 197}));
}
