/*
 * Stores a drawing with one cut view and one line, opens it with the kit's drawer in place, and
 * compares the dump of its 2-D world with the expected segments. The same view is then checked as
 * a copy made by the drawer and as the place of a rubber band. The drawer has to be set before the
 * drawing is opened, and the records are inserted while the tables are open. Closing the drawing
 * must empty the world again.
 */
#include <gtest/gtest.h>

#include "commands/kit/kit_drawer.h"
#include "fenestra/commands.h"
#include "fenestra/workareas.h"
#include "lineara/lineara.h"
#include "plana/drawings.h"
#include "support/system.h"

// What the drawing library shows reaches the 2-D kit, goes with its view, and leaves nothing behind.
TEST(DrawingPicture, FollowsTheDrawing) {
    System system;
    system.NewModel();
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    all.SetPresentationDrawer(&KitDrawerInstance());
    all.BeginCreationScope();
    all.OpenTables();
    grclaView_c view;
    view.Fields().origin = {100, 100, 0};
    view.Fields().scale = 10;
    view.Fields().box = geometry::Extrema_c{{0, 0, -100}, {1000, 500, 100}};
    // At scale 10 the box of 1000 by 500 becomes 100 by 50. The cut from 400 to 800 takes 40 of
    // that away, which leaves parts 40 and 20 wide; with a gap of 3 they lie at 0 to 40 and 43 to
    // 63.
    view.Fields().cuts_x = {{400, 800}};
    ASSERT_TRUE(view.Insert());
    drLine_c line;
    line.SetView(view.GetWorld());
    line.SetPoints({0, 0, 0}, {300, 0, 0});
    ASSERT_TRUE(line.Insert());
    const int drawing = all.StoreDrawing("G   [1]", 0, drawings::KIND_GENERAL, 0, {"Plan", "", "", ""}, 1);
    all.CloseTables();
    all.EndCreationScope();

    ASSERT_TRUE(all.OpenDrawing(drawing, 0));
    const std::string window = all.GetDrawingWindowName(), world = all.GetDrawingWorldName();
    // The world is looked up by name at each call, so no pointer to it is held while the drawing
    // is closed.
    const auto shown = [&] { return lineara::Dump(dxw_findworld(world.c_str())); };
    // Identifiers are told relative to the view: the sheet has the one before it, the line the one
    // after it.
    const auto id = [&](int after) { return " id " + std::to_string(view.GetId() + after) + '\n'; };
    const std::string sheet = "group 0,0\nsegment layer -1 class 266" + id(-1) + "  lines 0,0 410,0 410,287 0,287 0,0 colour 153" + id(-1);
    const std::string content =                                           // shortened by a gap
        "group 100,100\nsegment layer -1 class 260" + id(0) +             //
        "  lines 0,0 40,0 40,50 0,50 0,0 colour 152 type 2" + id(0) +     //
        "  lines 43,0 63,0 63,50 43,50 43,0 colour 152 type 2" + id(0) +  //
        "segment layer 2 class 278" + id(1) + "  lines 0,0 30,0 colour 155" + id(1);
    EXPECT_EQ(shown(), sheet + content);

    const auto copies = KitDrawerInstance().CreateViewsOfAllWorlds();
    ASSERT_FALSE(copies.empty());
    EXPECT_EQ(copies.back()->GetId(), view.GetWorld());
    // The gap lies between 40 and 43, and the shift of 3 below is its width. Without cuts in y the
    // other list stays empty.
    EXPECT_EQ(copies.back()->m_SplitX, (std::vector<double>{40, 43}));
    EXPECT_EQ(copies.back()->m_SplitY, std::vector<double>());
    EXPECT_DOUBLE_EQ(copies.back()->m_InverseScale, 0.1);
    EXPECT_DOUBLE_EQ(copies.back()->m_Shift, 3);
    EXPECT_EQ(copies.back()->GetPrimitiveCount(), 2);

    // A rubber band that begins in a view stays with it, wherever the pointer goes.
    const int place[] = {0, 0, 410, 287};
    const double area[] = {0, 0, 410, 287};
    daw_createworkarea(window.c_str(), "FNK_MDI_PARENT", place, world.c_str(), "Drawing");
    daw_displayworkarea(window.c_str(), area);
    das_startcommand("ail_draw_line_patch", "");
    // Pointer positions count y from the top, sheet coordinates from the bottom: 110 on the sheet
    // is 177 for the pointer. Click takes sheet coordinates.
    const auto move = [&](int x, int y) { fenestra::drive::Pointer(window, {.x = x, .y = 287 - y}); };
    move(120, 110);
    fenestra::drive::Click(window, 120, 110);
    move(150, 187);
    // The view's origin is 100,100, so the pointer at 150,187 is 50,87 in its group, although the
    // view's frame ends at 50.
    EXPECT_TRUE(shown().starts_with(sheet + content) && shown().ends_with(" 50,87 colour 7\n")) << shown();
    das_sendmessage("INTERRUPT");
    // After the interrupt the temporary line is gone and the stored content is as before.
    EXPECT_EQ(shown(), sheet + content);

    daw_deleteworkarea(window.c_str());
    all.CloseDrawing("no");
    EXPECT_EQ(shown(), "");
    // The drawer was set for the whole process, so it is taken back for the tests that follow.
    all.SetPresentationDrawer(nullptr);
}
