/*
 * Drives clicks and drags in a view and checks which ids end up selected, under changing select
 * switches, assembly levels and keys. The fixture builds two columns and a beam; Click and Drag
 * send the input and return the whole selection, in the order in which it was made. Switches,
 * level and crossing mode are shared by the whole process, so the destructor sets them back. A
 * change of switches takes effect through Switch, which also hands them to the picker.
 */
#include "view/selection/model_selection.h"

#include <gtest/gtest.h>

#include "commands/acmd_command_stack.h"
#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "fenestra/commands.h"
#include "fundora/cancel.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"
#include "view/selection/view_switches.h"
#include "view/table/view_table.h"
#include "view/world/world_views.h"

namespace drive = fenestra::drive;

namespace {

// Shift and control are passed along with a click, while Alt is pressed as a key of its own and
// has to be released again.
constexpr int shift = 4, control = 8, altKey = 18;

// Two columns and the beam between them, clear of the lines of the grid.
class Clicks : public testing::Test {
protected:
    Clicks() {
        system.NewModel();
        system.Run("acmd_create_column", "", {"pos#2000:3000:0"});
        system.Run("acmd_create_column", "", {"pos#10000:3000:0"});
        system.Run("acmd_create_part_by_two_points", "beam", {"pos#2000:3000:0", "pos#10000:3000:0"});
        // Ends the last command, so that the clicks of the tests select instead of giving it
        // points.
        das_sendmessage("INTERRUPT");
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        // Relies on the ids coming in the order of creation: both columns, then the beam.
        left = parts.at(0);
        right = parts.at(1);
        beam = parts.at(2);
    }
    ~Clicks() override {
        Switch([](sel_select_filter_t& switches) { switches = {}; });
        sel_reset_hierarchic_level();
        gl_set_crossing_selection(0);
        acmd_forget_last_pick_point();
    }

    // Takes a plain function pointer, so the lambdas passed in can't capture anything. The
    // switches are changed in place and then applied, as the picker has to be told of them.
    static void Switch(void (*change)(sel_select_filter_t&)) {
        change(sel_get_select_switches());
        sel_apply_switches_to_picker();
    }
    static model::Model_i& library() { return *model::Model_i::Get(); }
    Ids_t Click(double x, double y, int keys = 0) {
        EXPECT_TRUE(drive::Click(view, x, y, 1, keys));
        return selt_get_selected_ids();
    }
    Ids_t Drag(double x1, double y1, double x2, double y2, int keys = 0) {
        EXPECT_TRUE(drive::Drag(view, x1, y1, x2, y2, 1, keys));
        return selt_get_selected_ids();
    }

    System system;
    std::string view = "View_01 window_1";
    int left, right, beam;
};

}  // namespace

TEST_F(Clicks, SelectAddToggleAndClear) {
    EXPECT_EQ(Click(2000, 3000), Ids_t{left}) << "not the beam that ends there";
    EXPECT_EQ(Click(4000, 3000), Ids_t{beam});
    // Shift adds and never removes: the same click again leaves the selection as it is. Control
    // turns an object on or off, and one that is turned on again goes to the end of the list.
    EXPECT_EQ(Click(10000, 3000, shift), (Ids_t{beam, right}));
    EXPECT_EQ(Click(10000, 3000, shift), (Ids_t{beam, right}));
    EXPECT_EQ(Click(4000, 3000, control), Ids_t{right});
    EXPECT_EQ(Click(2000, 3000, control), (Ids_t{right, left}));

    EXPECT_EQ(Click(4000, 9000), Ids_t{1}) << "beside all objects lies the view";
    EXPECT_EQ(selt_count_rows_of_type(false, DB_VIEW), 1);
    // With views switched off, a click beside all objects gives an empty selection instead of view
    // 1.
    Switch([](sel_select_filter_t& switches) { switches.sel_views = 0; });
    // 150 and half the pick tolerance off the axis of the beam still hits it; 6000 off doesn't.
    EXPECT_EQ(Click(4000, 3000 + 150 + selt_kit_pick_tolerance(view.c_str()) / 2), Ids_t{beam}) << "near enough";
    EXPECT_EQ(Click(4000, 9000), Ids_t{});
}

TEST_F(Clicks, AWindowTakesWhatIsInsideOrWhatItCrosses) {
    // Drawn to the right, so an object has to be wholly inside: the beam begins in this window but
    // runs on to x = 10000.
    EXPECT_EQ(Drag(1000, 2000, 4000, 4000), Ids_t{left});
    EXPECT_EQ(Drag(9000, 2000, 11000, 4000, shift), (Ids_t{left, right}));
    // Control turns over all that the window holds: both columns were selected and go, the beam
    // was not and comes.
    EXPECT_EQ(Drag(1000, 2000, 11000, 4000, control), Ids_t{beam});
    EXPECT_EQ(Drag(4000, 2000, 1000, 4000), (Ids_t{left, beam})) << "drawn to the left";
    // From here a window drawn to the right also takes what it crosses.
    gl_set_crossing_selection(1);
    EXPECT_EQ(Drag(9000, 2000, 11000, 4000), (Ids_t{right, beam}));
}

TEST_F(Clicks, ADoubleClickOpensTheDialogThatChangesThePart) {
    const auto play = [](const char* line) { EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line; };
    play(R"(doubleclick "View_01 window_1" 10000 3000)");
    EXPECT_EQ(selt_get_selected_ids(), Ids_t{right});
    play("set column_attrib profile IPE300");
    play("push column_attrib modify");
    // The dialog is filled anew from the part under each double click: the left column still has
    // its old profile, and the right one shows what was just changed.
    for (const auto& [x, profile] : {std::pair{2000, "HEA400"}, {10000, "IPE300"}}) {
        drive::DoubleClick(view, x, 3000);
        EXPECT_EQ(drive::Text("column_attrib", "profile"), profile);
    }
}

TEST_F(Clicks, MeetOnlyWhatTheSwitchesAllowAndTheViewShows) {
    const int grid = productmodel::Structural().ObjectIds(DB_RASTER).at(0), point = library().CreatePoint({4000, 3000, 0});
    // Committing gets the new point drawn; it lies on the beam's axis, so both are under the next
    // click and the point wins.
    library().CommitChanges();
    EXPECT_EQ(Click(4000, 3000), Ids_t{point});
    // Views stay off for the rest of the test, so a click that meets nothing gives an empty list
    // below.
    Switch([](sel_select_filter_t& switches) { switches.sel_points = switches.sel_views = 0; });
    EXPECT_EQ(Click(4000, 3000), Ids_t{beam});

    Click(0, 3000);
    EXPECT_TRUE(selt_is_object_selected(grid, 0, 0));
    Switch([](sel_select_filter_t& switches) {
        switches.sel_grid = 0;
        switches.sel_grid_line = 1;
    });
    Click(0, 3000);
    EXPECT_TRUE(selt_is_object_selected(grid, 1, 0)) << "its first line";

    // The column starts within the new depth and can still be picked, while a beam at z = 5000 is
    // out of reach.
    applSetViewRange(1, 100, 100);
    EXPECT_EQ(Click(2000, 3000), Ids_t{left});
    db_part_s above;
    above.profile = "HEA200";
    ASSERT_GT(library().CreateBeam(above, {2000, 9000, 5000}, {5000, 9000, 5000}), 0);
    EXPECT_EQ(Click(4000, 9000), Ids_t{}) << "beyond the depth of the view";

    Switch([](sel_select_filter_t& switches) { switches.sel_parts = 0; });
    EXPECT_EQ(Click(2000, 3000), Ids_t{});
}

TEST_F(Clicks, ClimbToAssembliesByTheLevel) {
    const int inner = library().GetAssemblyOf(beam);
    // Nests the beam two deep: the beam in inner, and inner in outer together with the assembly of
    // the left column.
    const int outer = library().GetAssemblyService()->MakeAssembly({inner, library().GetAssemblyOf(left)});
    ASSERT_EQ(library().GetAssemblyService()->GetParentAssembly(inner), outer);
    ASSERT_NE(inner, outer);
    const auto turn = [&](int direction) {
        sel_change_hierarchic_level(direction);
        return Click(4000, 3000);
    };

    // With assemblies selected, a click starts at the outermost one and positive turns go down:
    // outer, inner, beam. A further turn stays at the beam.
    Switch([](sel_select_filter_t& switches) { switches.select_assemblies = 1; });
    EXPECT_EQ(Click(4000, 3000), Ids_t{outer});
    for (const int expected : {inner, beam, beam}) EXPECT_EQ(turn(1), Ids_t{expected});
    EXPECT_EQ(turn(-1), Ids_t{inner}) << "turns beyond the part don't count";
    // No click follows these turns; the -2 after them still has to end at inner, one level above
    // the beam.
    for (int i = 0; i < 3; ++i) sel_change_hierarchic_level(1);
    EXPECT_EQ(turn(-2), Ids_t{inner}) << "a quick turn back shows at once, too";

    // Without this the second half would start from the level where the first one ended.
    sel_reset_hierarchic_level();
    Switch([](sel_select_filter_t& switches) {
        switches.select_assemblies = 0;
        // This switch starts from the part instead, so the same positive turn now climbs: beam,
        // inner, outer.
        switches.select_objects_in_assemblies = 1;
    });
    EXPECT_EQ(Click(4000, 3000), Ids_t{beam});
    for (const int expected : {inner, outer, outer}) EXPECT_EQ(turn(1), Ids_t{expected});
    EXPECT_EQ(turn(-1), Ids_t{inner});
}

TEST_F(Clicks, WithAltTakeAllPartsOfTheAssembly) {
    ASSERT_GT(library().GetAssemblyService()->MakeAssembly({beam, right}), 0);
    drive::Key(altKey, true);
    // The click meets the beam, and the column comes along as a part of the same assembly. EXPECT
    // goes on after a mismatch, so the key is released in that case too.
    EXPECT_EQ(Click(4000, 3000), (Ids_t{right, beam}));
    drive::Key(altKey, false);
}

TEST_F(Clicks, TakeAComponentOrWhatIsInIt) {
    const int component = library().DefineCustomPart("Girder", "", {beam}, {{2000, 3000, 0}}, true);
    library().CommitChanges();
    const Ids_t inside = library().GetChildren(component, DB_PART);
    ASSERT_EQ(inside.size(), 1u);
    EXPECT_EQ(Click(4000, 3000), Ids_t{component});
    // With components off and their contents on, the click reaches the beam inside. One level up
    // leads back to the component, even though its own switch is off.
    Switch([](sel_select_filter_t& switches) {
        switches.sel_custom_objects = 0;
        switches.sel_objects_in_joints = 1;
    });
    EXPECT_EQ(Click(4000, 3000), inside);
    sel_change_hierarchic_level(1);
    EXPECT_EQ(Click(4000, 3000), Ids_t{component});
}

TEST_F(Clicks, MeetPartsInATurnedView) {
    ASSERT_TRUE(wrld_rotate_view(1, -45, -45));
    // The view has to be drawn turned before the click, which is sent in its coordinates.
    drawings::Drawings_i::Get()->DispatchEvents();
    geoTransformation_t display;
    ASSERT_TRUE(applGetViewDisplayTransformation(1, display));
    geometry::Extrema_c column;
    ASSERT_TRUE(library().GetExtrema(right, 3, column));
    // Clicks are given in the plane of the view. In plan that equals model x and y, but here the
    // middle of the column has to be brought into the view's system first.
    const Vector_c middle = geometry::TransformPoint(display.toLocal, (column.min + column.max) / 2);
    EXPECT_EQ(Click(middle.x, middle.y), Ids_t{right});
}

TEST_F(Clicks, BeforeAPopupKeepTheSelectionThatTheyMeet) {
    const Ids_t both = Drag(4000, 2000, 1000, 4000);
    // A click on a selected object, or beside all objects, keeps both; one on an object that isn't
    // selected replaces them with it. The view at (4000, 9000) is not taken, unlike with a plain
    // click.
    for (const auto& [x, y, expected] : {std::tuple{2000, 3000, both}, {4000, 9000, both}, {10000, 3000, {right}}}) {
        EXPECT_EQ(selt_model_click("View_01", view.c_str(), x, y), 1);
        EXPECT_EQ(selt_get_selected_ids(), expected);
    }
}

TEST_F(Clicks, LeaveNothingSelectedWhenCancelled) {
    // Presses cancel from inside the first change of the selection, while the drag over all three
    // parts is still being worked off; what was taken by then has to go too.
    const seltChangeListener_t cancel = [](int, int, int, int) { cnclPressForTest(); };
    selt_add_change_listener(cancel);
    EXPECT_EQ(Drag(1000, 2000, 11000, 4000), Ids_t{});
    // Kept in a variable so that the same listener can be removed; left in place, it would cancel
    // selections in later tests.
    selt_remove_change_listener(cancel);
}
