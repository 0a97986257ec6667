/*
 * Looks at slabs through a view of pours, in which a click hits the pour and not the slab that
 * belongs to it. Each test makes its slabs directly in the model and commits them, and only then
 * opens the view and picks in it by script lines. One asks what is selected and whether a pour can
 * be divided, the other whether a command that wants parts gets the right one out of a pour with
 * two.
 */
#include <gtest/gtest.h>

#include <string>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "fenestra/commands.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/snapping/object_lines.h"

TEST(Pours, StandForTheirPartsInAViewOfPours) {
    System system;
    system.NewModel();
    db_part_s slab;
    slab.profile = "250";
    slab.material = "C25/30";
    slab.castUnitType = 1;
    const int part = models().CreatePlate(slab, {{0, 0, 0}, {4000, 0, 0}, {4000, 3000, 0}, {0, 3000, 0}}, model::PLATE_SLAB);
    models().CommitChanges();
    for (const char* line : {"action SelectAll", "callback cmdCreatePourViewBySelectedObjectExtrema", "action UnselectAll",
                             "pick \"View_02 window_1\" 1000 1500 0"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    drSelection_t picked;
    selt_get_selected_list(picked);
    const int pour = models().GetPourAt(part, {1000, 1500, 0});
    EXPECT_EQ(picked, (drSelection_t{{pour, 0, 110}}));
    // Four corners at the top and four at the bottom.
    EXPECT_EQ(io_get_end_points(pour).size(), 8u) << "its corners can be picked";

    ASSERT_EQ(das_startcommand("ail_create_pour_break", ""), 0);
    // The first pick names the pour, the other two draw the break at x = 2000 across the whole
    // width of 3000. The places asked for below, 1000 and 3000, lie on either side of it.
    for (const char* place : {"1000 1500", "2000 0", "2000 3000"})
        EXPECT_TRUE(vgRunScriptLine(("pick \"View_02 window_1\" " + std::string(place) + " 0").c_str(), nullptr)) << place;
    const int left = models().GetPourAt(part, {1000, 1500, 0}), right = models().GetPourAt(part, {3000, 1500, 0});
    EXPECT_TRUE(left && right && left != right) << "a pour break takes a pour in place of the part";
}

TEST(Pours, GiveTheirPartsToCommandsThatWantParts) {
    System system;
    system.NewModel();
    db_part_s slab;
    slab.profile = "250";
    slab.material = "C25/30";
    slab.castUnitType = 1;
    const auto create = [&](double from) {  // two that are cast as one
        return models().CreatePlate(slab, {{from, 0, 0}, {from + 4000, 0, 0}, {from + 4000, 3000, 0}, {from, 3000, 0}}, model::PLATE_SLAB);
    };
    const int left = create(0), right = create(4000);
    models().CommitChanges();
    for (const char* line : {"action SelectAll", "callback cmdCreatePourViewBySelectedObjectExtrema", "action UnselectAll"})
        ASSERT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    // With one pour over both slabs, only the place of the click can tell which slab is meant. The
    // right one is picked first, so taking the first slab of the pour wouldn't do.
    ASSERT_EQ(models().GetPourAt(left, {1000, 1500, 0}), models().GetPourAt(right, {5000, 1500, 0}));

    ASSERT_TRUE(vgRunScriptLine("action CreateSurfacingByPart", nullptr));
    for (const char* place : {"5000 1500", "1000 1500"})
        EXPECT_TRUE(vgRunScriptLine(("pick \"View_02 window_1\" " + std::string(place) + " 0").c_str(), nullptr)) << place;
    EXPECT_EQ(models().GetRelated(right, DB_SURFACING).size(), 1u);
    EXPECT_EQ(models().GetRelated(left, DB_SURFACING).size(), 1u);
}
