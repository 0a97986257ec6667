/*
 * Runs the commands for preliminary marks and for clearing numbers on two columns of which only
 * one is ever selected, so that the other shows what a command must leave alone. The order counts:
 * a mark is refused while the column has no number, given once it is numbered, and then the
 * numbers are taken away in two stages.
 */
#include <gtest/gtest.h>

#include "corpa/model/model.h"
#include "corpa/records/types.h"
#include "model/operations/part_creation.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

TEST(NumberMarks, SelectedPartsKeepTheirMarkAndLoseTheirNumbers) {
    System system;
    system.NewModel();
    model::Model_i& library = *model::Model_i::Get();
    const int column = cmdCreateColumn("", {0, 0, 0}), other = cmdCreateColumn("", {3000, 0, 0}), assembly = library.GetAssemblyOf(column);
    library.CommitChanges();
    std::string mark;
    selt_select_object(SELT_ADD, column, 0, SEL_PART);
    system.Run("acmd_prelim_mark_selected");
    EXPECT_FALSE(library.GetAttribute(column, "PRELIM_MARK", mark)) << "it has no number yet";
    fenestra::drive::CloseFrame("run_numbering_selected");

    ASSERT_TRUE(fenestra::drive::RunAction("NumberModified"));
    selt_select_object(SELT_ADD, column, 0, SEL_PART);
    system.Run("acmd_prelim_mark_selected");
    EXPECT_TRUE(library.GetAttribute(column, "PRELIM_MARK", mark) && mark.starts_with('P')) << mark;
    EXPECT_FALSE(library.GetAttribute(other, "PRELIM_MARK", mark));

    // The flags stand for the column, its assembly and the other column. Clearing assemblies turns
    // only the second off, ClearNumbers the first too.
    const auto numbered = [&] { return std::tuple(library.IsNumbered(column), library.IsNumbered(assembly), library.IsNumbered(other)); };
    system.Run("acmd_unnumber_selected_parts", "assemblies");
    EXPECT_EQ(numbered(), std::tuple(true, false, true));
    ASSERT_TRUE(fenestra::drive::RunAction("ClearNumbers"));
    EXPECT_EQ(numbered(), std::tuple(false, false, true));
}
