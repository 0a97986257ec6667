/*
 * Checks the list of drawings by its rows and by its dialog. Rows made by one helper go straight
 * into the functions that compare and match them, without a model or a window. The last test
 * instead opens a model, makes drawings by script lines and repeats a button of the dialog while
 * it watches the heap.
 */
#include <gtest/gtest.h>
#include <malloc.h>

#include <cstring>

#include "base/options/opt_options.h"
#include "drawings/production/drawing_list_search.h"
#include "drawings/production/drawing_list_sort.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace {

// The texts are copied without a check of their length, so marks and dates given here must fit the
// fields of the row. Dates are written day.month.year.
gr_drawing_list_table_t row(int id, const char* mark, const char* created = "", int status = 1) {
    gr_drawing_list_table_t made{};
    made.id = id;
    made.status = status;
    std::strcpy(made.mark, mark);
    std::strcpy(made.create_date, created);
    std::strcpy(made.type, "W");
    gr_drawing_list_set_row_icons(made);
    return made;
}

}  // namespace

TEST(DrawingList, SortsByTwoColumnsThenByMarkAndIdentifier) {
    const gr_drawing_list_table_t nine = row(1, "[A.9]", "01.02.2020"), ten = row(2, "[A.10]", "31.01.2020", 2), twin = row(3, "[A.9]");
    // The cases hold references, so the three rows above must stay alive as long as they do. The
    // marks A.9 and A.10 differ in order by number and by text, and the twin has the same mark as
    // the first row, which leaves the identifier to decide. Nobody has locked a row, so sorting by
    // that column falls back to the mark.
    const struct {
        const gr_drawing_list_table_t &first, &second;
        gr_drawing_sort_t sort;
    } cases[] = {{nine, ten, {}},  // by the value of numbers
                 {nine, twin, {}},
                 {ten, nine, {.direction = -1}},
                 {nine, ten, {.column = GR_COLUMN_CREATED}},  // the newest first
                 {ten, nine, {.column = GR_COLUMN_UP_TO_DATE, .direction = -1}},
                 {nine, ten, {.column = GR_COLUMN_LOCKED_BY}}};
    for (const auto& [first, second, sort] : cases) {
        EXPECT_LT(gr_compare_drawing_rows(first, second, sort), 0) << first.mark << ' ' << second.mark << ' ' << sort.column;
        // Also compared the other way round, because a sort needs a comparison that changes its
        // sign when the rows are swapped.
        EXPECT_GT(gr_compare_drawing_rows(second, first, sort), 0) << first.mark << ' ' << second.mark << ' ' << sort.column;
    }
}

// A row matches only if it meets every criterion, so no criteria at all match any row. Case is
// ignored.
TEST(DrawingList, FindsByAllCriteriaTogether) {
    gr_drawing_list_table_t old = row(1, "[A.1]", "", 2);
    std::strcpy(old.revision, "11");
    optOptions_c::Get().SetBool("QZ_SHOW_REVISION_MARK_ON_DRAWING_LIST", false);
    EXPECT_TRUE(gr_drawing_list_row_matches(old, {}));
    EXPECT_TRUE(gr_drawing_list_row_matches(old, {{GR_COLUMN_ALL, "a.1"}, {GR_COLUMN_UP_TO_DATE, "NOTE"}}));
    EXPECT_FALSE(gr_drawing_list_row_matches(old, {{GR_COLUMN_ALL, "a.1"}, {GR_COLUMN_UP_TO_DATE, "EMPTY"}}));
    EXPECT_FALSE(gr_drawing_list_row_matches(old, {{GR_COLUMN_REVISION, "1"}})) << "numbers of revisions are meant whole";
    EXPECT_FALSE(gr_drawing_list_row_matches(old, {{GR_COLUMN_ISSUE, "IS"}}));
    EXPECT_FALSE(gr_drawing_list_row_matches(old, {{GR_COLUMN_ALL, "gr"}})) << "that is in the names of its icons";
    EXPECT_TRUE(gr_drawing_list_row_matches(old, {{GR_COLUMN_ALL, "[a.1]"}}));
    // Brackets are plain characters here. Read as a set of letters, [a.2] would hit the A of the
    // mark.
    EXPECT_FALSE(gr_drawing_list_row_matches(old, {{GR_COLUMN_ALL, "[a.2]"}}));
}

TEST(DrawingList, TakesNoMoreMemoryEachTimeItShowsAll) {
    System system;
    system.NewModel();
    const auto play = [](std::initializer_list<const char*> lines) {
        // The ASSERT leaves only this lambda, so the test itself goes on after a line that fails.
        for (const char* line : lines) ASSERT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    };
    play({"action CreateBeam", "keyin 0,0,0", "keyin 6000,0,0", "action NumberModified", "action SelectAll",
          "action CreateSinglePartDrawings", "action DrawingList"});
    const auto usedAfter = [&](int times) {
        while (times-- > 0) play({"push Drawing_selection show_all"});
        return mallinfo2().uordblks;
    };
    // The first five rounds let one-time allocations happen before the base is taken. The next 50
    // may then add less than 50,000 bytes, under 1,000 a round, so even a small leak per round
    // shows.
    const size_t before = usedAfter(5);
    EXPECT_LT(usedAfter(50), before + 50'000);
}
