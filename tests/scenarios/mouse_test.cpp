/*
 * Works commands in a rendered view with simulated mouse actions, script picks and macros, and
 * checks the result in the model, the selection or the camera. The fixture sets up one thick
 * block, a shaded view and a mouse bound to that view; tests start a command by its action and
 * then click or drag. Positions are given as model points, which the mouse's At turns into window
 * positions, or directly in pixels.
 */
#include <gtest/gtest.h>

#include "base/model_library.h"
#include "commands/acmd_command_stack.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fenestra/workareas.h"
#include "fundora/text.h"
#include "scriva/macro.h"
#include "shell/startup/appl_script.h"
#include "support/folders.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "support/view_mouse.h"
#include "view/mouse3d/clip_planes.h"
#include "view/mouse3d/pick_hits.h"
#include "view/selection/selection_table.h"
#include "view/snapping/snap_toolbar.h"

// The commands that are worked with the mouse in a rendered view.

namespace drive = fenestra::drive;

namespace {

class MouseCommands : public testing::Test {
protected:
    // The order matters: the block must be committed before its extent is asked for, the extent
    // gives the camera its target, and the mouse needs the view. That is why mouse is an optional,
    // filled at the end.
    MouseCommands() {
        system.NewModel();
        db_part_s record;
        record.profile = "1000*1000";
        record.material = "S235JR";
        block = models().CreateBeam(record, {0, 0, 0}, {6000, 0, 0});
        models().CommitChanges();
        models().GetExtrema(block, 3, box);
        view = openShadedView();
        lookAt(view, (box.min + box.max) / 2, geometry::Normalised({-1, 1, -0.7}), 15);
        mouse.emplace(view);
    }
    // Ends a command that a test has left running while the model and the view are still there,
    // for members are destroyed after this body.
    ~MouseCommands() override { drive::RunAction("Interrupt"); }

    glCamera_t Camera() const { return *glGetCamera(*glSelectWindowRow(view)); }
    // The height is the middle of the block's extent, not that of its input line, so the point
    // lies inside the block wherever the profile sits on that line.
    Vector_c OnAxis(double x) const { return {x, 0, (box.min.z + box.max.z) / 2}; }

    System system;
    int block, view;
    geometry::Extrema_c box;
    std::optional<ViewMouse> mouse;
};

}  // namespace

TEST_F(MouseCommands, AScriptPicksExactPoints) {
    ASSERT_TRUE(drive::RunAction("CreateBeam"));
    system.Pick(100.25, 3000, 3600);
    system.Pick(7200, 3000, 3600);
    const Ids_t parts = model::store::Db().Ids(DB_PART);
    ASSERT_EQ(parts.size(), 2u);
    geometry::Extrema_c made;
    // Of the two parts the new one is whichever is not the block, so the order of the ids does not
    // matter.
    models().GetExtrema(parts[0] == block ? parts[1] : parts[0], 3, made);
    EXPECT_NEAR(made.min.x, 100.25, 0.001);
    EXPECT_NEAR(made.max.x, 7200, 0.001);
    EXPECT_NEAR(made.max.z, 3600, 0.001);
}

TEST_F(MouseCommands, AScriptMeansThePartAtItsPointThoughAnotherComesNearerToTheEye) {
    db_part_s record;
    record.profile = "200*200";
    record.material = "S235JR";
    // 9000 mm further along the line of sight than the block's axis, then 1200 mm lower, so that
    // the block is nearer to the eye and close beside the point on the screen.
    const Vector_c behind = OnAxis(3000) + Camera().direction * 9000 - Vector_c{0, 0, 1200};
    const int rear = models().CreateBeam(record, behind - Vector_c{1000, 0, 0}, behind + Vector_c{1000, 0, 0});
    models().CommitChanges();
    lookAt(view, behind, Camera().direction, 100);  // from so far the block is only some pixels beside the point
    ASSERT_TRUE(drive::RunAction("Split"));
    system.Pick(behind.x, behind.y, behind.z);
    system.Pick(behind.x, behind.y, behind.z);
    EXPECT_EQ(model::store::Db().Ids(DB_PART).size(), 3u);
    // The beam was 2000 mm long with the picked point at its middle, so the piece that keeps its
    // id is 1000 mm long.
    EXPECT_NEAR(geometry::Distance(models().GetAxisPoints(rear)[0], models().GetAxisPoints(rear)[1]), 1000, 1);

    for (const int id : model::store::Db().Ids(DB_PART))
        if (id != block) models().DeleteObject(id);
    models().CommitChanges();
    const std::string pick = tools::FormatText("pick \"%s\" %f %f %f", dau_getactiveworkareaname(), behind.x, behind.y, behind.z);
    EXPECT_FALSE(vgRunScriptLine(pick.c_str(), nullptr)) << "it is gone, and no other part is meant";
}

TEST_F(MouseCommands, AMacroDragsAsTheSameLineOfAScript) {
    db_part_s record;
    record.profile = "200*200";
    record.material = "S235JR";
    const int other = models().CreateBeam(record, {0, 3000, 0}, {6000, 3000, 0});
    models().CommitChanges();
    lookAt(view, {3000, 1500, 0}, {0, 0, -1}, 15);
    const std::string window = dau_getactiveworkareaname();
    // Seen from above, the first four frames enclose the beam at y = 3000, the last one the block
    // at y = 0. The third is in feet: -2' to 22' is -609.6 to 6705.6 mm, 8' to 12' is 2438.4 to
    // 3657.6 mm.
    const struct {
        const char *script, *macro;
        Ids_t selected;
    } drags[] = {{" -500 2500 6500 3500", ", -500, 2500, 6500, 3500", {other}},
                 {" -500 2500 0 6500 3500 0", ", -500, 2500, 0, 6500, 3500, 0", {other}},
                 {" -2' 8' 22' 12'", R"(, "-2'", "8'", "22'", "12'")", {other}},
                 {" -500 2500 6500 3500 1 4", ", -500, 2500, 6500, 3500, 1, 4", {other}},  // with Shift
                 {" -500 -1000 6500 1000", ", -500, -1000, 6500, 1000", {block}}};
    for (const auto& [script, macro, selected] : drags) {
        selt_unselect_all();
        EXPECT_TRUE(vgRunScriptLine(("drag \"" + window + '"' + script).c_str(), nullptr)) << script;
        EXPECT_EQ(selt_get_selected_ids(), selected) << script;
        selt_unselect_all();
        writeFile(system / "drag.lua", "drag(\"" + window + '"' + macro + ')');
        EXPECT_EQ(MacroRunAndWait(system / "drag.lua"), 0) << macro;
        EXPECT_EQ(selt_get_selected_ids(), selected) << macro;
    }
}

TEST_F(MouseCommands, AMacroLeavesOutTheClickThatFoundNoPosition) {
    const TemporaryFolder folder;
    ASSERT_TRUE(MacroInitialize(folder / "global", folder / "local"));
    diaSetSnapSettings({}, true);  // as a user finds them
    ASSERT_TRUE(MacroStartRecording("beam"));
    ASSERT_TRUE(drive::RunAction("CreateBeam"));
    mouse->Click({10, 10});
    mouse->Click(mouse->At(models().GetAxisPoints(block).back()));
    ASSERT_TRUE(MacroStopRecording());
    EXPECT_EQ(acmd_stack_pick_count(), 1);
    const std::string text = readFile(folder / "local/beam.lua");
    // First and last occurrence at the same place means that there is no second pick in the macro.
    EXPECT_EQ(text.find("pick("), text.rfind("pick(")) << text;
}

TEST_F(MouseCommands, ZoomPanAndRotate) {
    const int width = glSelectWindowRow(view)->Width;
    ASSERT_TRUE(drive::RunAction("ZoomArea"));
    mouse->Drag({100, 100}, {100 + width / 4, 120});
    // A frame over a quarter of the window's width makes the scale of 15 a quarter as large: 3.75.
    EXPECT_NEAR(Camera().scale, 15.0 / 4, 0.05);

    ASSERT_TRUE(drive::RunAction("Pan"));
    const auto before = mouse->At({});
    mouse->Drag({100, 100}, {150, 100});
    mouse->Leave();
    mouse->Drag({100, 100}, {150, 100});
    // Two drags of 50 pixels add up to 100, so the command went on after the first one and after
    // the pointer had left the view.
    EXPECT_NEAR(mouse->At({}).x, before.x + 100, 1);
    drive::RunAction("Interrupt");

    const Vector_c direction = Camera().direction;
    ASSERT_TRUE(drive::RunAction("RotateWithMouse"));
    mouse->Drag({100, 100}, {150, 100});
    EXPECT_GT(geometry::Distance(Camera().direction, direction), 0.2);
    // A level drag turns the camera about the vertical; the slope of its direction must stay.
    EXPECT_NEAR(Camera().direction.z, direction.z, 1e-6);
}

TEST_F(MouseCommands, TheMiddleButtonPansAgainAtOnceAndLeavesNothingBehind) {
    const int before = mouse->At({}).x;
    mouse->Drag({100, 100}, {150, 100}, ViewMouse::Middle);
    const int once = mouse->At({}).x;
    mouse->Drag({100, 100}, {150, 100}, ViewMouse::Middle);  // as quick as a double click
    EXPECT_GT(once, before + 30);
    // The second drag must move as far as the first: once + (once - before). With 400 before and
    // 450 after one drag, that is 500.
    EXPECT_NEAR(mouse->At({}).x, 2 * once - before, 1);

    mouse->keys = ViewMouse::Control;
    mouse->Drag({100, 100}, {150, 100}, ViewMouse::Middle);
    const ViewPicture turned(view);
    mouse->Leave();
    EXPECT_TRUE(turned == ViewPicture(view)) << "the mark of the rotation stays";
}

TEST_F(MouseCommands, AClipPlaneIsMadeOnAFaceDraggedAndDeleted) {
    ASSERT_TRUE(drive::RunAction("CreateClipPlane"));
    // The camera looks towards smaller x, so the end face at x = 6000 is turned to it and can be
    // clicked.
    mouse->Click(mouse->At(OnAxis(6000)));
    drive::RunAction("Interrupt");
    ASSERT_EQ(glGetClipPlaneCount(view), 1);
    const int plane = glGetClipPlanes(view).front();
    Vector_c point, normal;
    ASSERT_TRUE(glGetClipPlane(view, plane, point, normal));
    EXPECT_NEAR(point.x, 6000, 0.01);
    EXPECT_NEAR(normal.x, 1, 1e-6);

    mouse->Drag(mouse->At(point), mouse->At(OnAxis(2000)));
    glGetClipPlane(view, plane, point, normal);
    // The tolerance is wide because the drag works in whole pixels, unlike the exact face that was
    // clicked before.
    EXPECT_NEAR(point.x, 2000, 50);
    mouse->Move(mouse->At(OnAxis(5000)));
    EXPECT_EQ(std::ranges::count(glGetPickHits(), block, &glPickHit_t::id), 0) << "what is cut away can't be picked";
    ViewPicture{view};

    ASSERT_TRUE(drive::RunAction("DeleteSelected"));
    EXPECT_EQ(glGetClipPlaneCount(view), 0);
    // Six planes can be created and the seventh gives 0. This counts on the earlier plane being
    // gone, or the sixth would fail already.
    for (int i = 1; i <= 7; ++i) EXPECT_EQ(glCreateClipPlane(view, {9000.0 * i, 0, 0}, {1, 0, 0}) != 0, i <= 6);
}
