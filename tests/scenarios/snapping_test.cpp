/*
 * Plays modelling commands against a demonstration frame of 13 parts and checks that a click a few
 * pixels off a point still yields the exact point. The fixture builds the frame from a script and
 * puts back the dialog values and snap state that would otherwise reach the next test. A test then
 * either opens a shaded view and steers it through `mouse`, or clicks in the first window of view
 * 1. Where a beam is made, its two ends are compared with the wanted ones to 0.001. One test
 * stands apart and compares toolbars and popups with the table of snap kinds.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "commands/acmd_command_stack.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/frame/numeric_snap.h"
#include "dialogs/options/menu_switches.h"
#include "dialogs/parts/part_values.h"
#include "fenestra/objects.h"
#include "model/operations/view_commands.h"
#include "plana/drawings.h"
#include "shell/startup/appl_script.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "support/view_mouse.h"
#include "view/mouse3d/camera_placing.h"
#include "view/mouse3d/clip_planes.h"
#include "view/selection/pick_state.h"
#include "view/selection/selection_table.h"
#include "view/snapping/extension_snap.h"
#include "view/snapping/object_lines.h"
#include "view/snapping/snap_toolbar.h"
#include "view/table/view_table.h"
#include "view/world/world_views.h"

// Clicks beside the points of the demonstration frame make exact parts.

namespace drive = fenestra::drive;

namespace {

constexpr Vector_c headA1{0, 0, 3600}, headB2{7200, 6000, 3600};

class Snapping : public testing::Test {
protected:
    // The dialog values are copied before the script runs, because its lines may change them.
    // Lines that would open a new model are skipped, as NewModel has already made one, and playing
    // stops before the parts are numbered. If the script can't be read, the loop plays nothing and
    // ExpectNewBeam later fails on its count of parts.
    Snapping() {
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel();
        std::ifstream script(runFolder() + "/examples/frame.txt");
        for (std::string line; std::getline(script, line) && !line.starts_with("action NumberModified");)
            if (line.find("FileNew") == line.npos && line.find("NewModelDialog") == line.npos) Play(line);
        Play("action Interrupt");
        acmd_forget_last_pick_point();
        diaSetSnapSettings({}, true);  // as a user finds them
    }
    // The mouse goes first, while the view and the program still exist; `system` is declared
    // before the other members and so is destroyed last. The values return by position, so
    // dia_part_dialogs() must list the dialogs in the same order as in the constructor.
    ~Snapping() override {
        mouse.reset();
        Play("action Interrupt");
        acmd_forget_last_pick_point();
        diaNumericSnapResetValues(diaSnapAll, 1);
        SetSnapModeActive(0);
        for (size_t i = 0; auto& dialog : dia_part_dialogs()) dialog.values = applied[i++];
    }

    static void Play(const std::string& line) {
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char*) {})) << line;
    }
    static void Switch(const char* name, const char* value = "1") { EXPECT_TRUE(drive::SetToolOption("main_frame", name, value)) << name; }
    static Ids_t Parts() { return model::store::Db().Ids(DB_PART); }

    // Expects 14 parts, the 13 of the frame and one new, and takes the highest id for the new one.
    // It therefore fits only tests that make exactly one part. The order of the ends matters: the
    // first pick must be the start.
    static void ExpectNewBeam(const Vector_c& start, const Vector_c& end) {
        const Ids_t parts = Parts();
        ASSERT_EQ(parts.size(), 14u);
        const auto points = models().GetAxisPoints(std::ranges::max(parts));
        for (const auto& [made, wanted] : {std::pair{points.at(0), start}, {points.at(1), end}})
            EXPECT_LT(geometry::Distance(made, wanted), 0.001) << made.x << ", " << made.y << ", " << made.z;
    }

    // Looks at the frame from a slant, so that head and foot of a column fall on different pixels.
    // The camera stands 22000 back from the centre along the direction, and the last argument
    // spreads 22000 over the window's width: 20 for each pixel if it is 1100 wide.
    void OpenOblique(int projection = GL_ORTHOGONAL) {
        view = openShadedView();
        glCameraSetProjection(*glSelectWindowRow(view), projection);
        const Vector_c direction = geometry::Normalised({0.6, 1, -0.55}), centre{3600, 4000, 2400};
        ASSERT_TRUE(glSetViewCamera(view, centre - direction * 22000, direction, {0, 0, 1}, 60, 22000.0 / glSelectWindowRow(view)->Width));
        mouse.emplace(view);
    }
    // Needs `mouse`, so a shaded view must be opened first. The offset is in pixels, and the click
    // thus misses the point by the same amount on the screen at any depth.
    void ClickBeside(const Vector_c& point, int right = 4, int down = 0) { mouse->Click(mouse->At(point).By(right, down)); }

    // Brings the model point into the view's own coordinates and then goes 4 pixels aside.
    // Multiplying by the pixel size keeps the miss at 4 pixels whatever the zoom.
    static void ClickBesideIn2d(const Vector_c& point) {
        const std::string window = applGetViewFirstWindowName(1);
        geoTransformation_t display;
        ASSERT_TRUE(applGetViewDisplayTransformation(1, display));
        const Vector_c shown = geometry::TransformPoint(display.toLocal, point);
        EXPECT_TRUE(drive::Click(window, shown.x + 4 * selt_get_workarea_pixel_size(window.c_str()), shown.y));
    }

    System system;
    std::vector<std::remove_cvref_t<decltype(dia_part_dialogs().begin()->values)>> applied;
    int view = 0;
    // Empty in tests that work only in the 2D window.
    std::optional<ViewMouse> mouse;
};

// Runs its test once for each projection, as a point must be found under the pointer in both.
class SnappingInSpace : public Snapping, public testing::WithParamInterface<int> {};

}  // namespace

TEST(SnapKinds, HaveTheirButtonsWhereverOneLooksForThem) {
    System system;
    const struct {
        const char *cls, *name;
        std::string prefix;
        // The rule differs by prefix: "gr_" takes all kinds but GR_HIT_LINE, an empty prefix takes
        // all, and "or_" leaves out those whose place is snapFrom.
        bool isWanted(const snapKind_t& kind) const {
            return prefix == "gr_" ? kind.bit != GR_HIT_LINE : prefix.empty() || kind.place != snapFrom;
        }
    } places[] = {{"toolbar", "qz_snapping_toolbar", ""},
                  {"toolbar", "gr_snap_toolbar", "gr_"},
                  {"toolbar", "qz_snap_override_toolbar", "or_"},
                  {"popupmenu", "mdl_snap_override_popup", "or_"},
                  {"popupmenu", "gr_snap_override_popup", "or_"}};
    for (const auto& place : places) {
        std::set<std::string> wanted, described;
        for (const snapKind_t& kind : snapKinds)
            if (place.isWanted(kind)) wanted.insert(place.prefix + kind.button);
        const int parent = dao_findobject(1, place.cls, place.name, 3);
        // Each search starts from the button found last, and 0 ends the loop. "or_none_tb" is left
        // out below because it stands for no entry of snapKinds.
        for (int button = 0; (button = dao_findobject(parent, "checkoption", nullptr, button));) {
            std::string name;
            dao_getobjectname(button, &name);
            if (name != "or_none_tb") described.insert(name);
        }
        EXPECT_EQ(described, wanted) << place.name;
    }
}

TEST_P(SnappingInSpace, ClicksBesideTwoColumnHeadsMakeAnExactBeam) {
    OpenOblique(GetParam());
    Play("action CreateBeam");
    ClickBeside(headA1);
    // Taken after the first pick and before the move, so that the difference between the pictures
    // is what the move has drawn.
    const ViewPicture before(view);
    mouse->Move(mouse->At(headB2).By(-4, 0));
    EXPECT_GT(ViewPicture(view).From(before).width, 50) << "the rubber band";
    ClickBeside(headB2, -4);
    ExpectNewBeam(headA1, headB2);
}
INSTANTIATE_TEST_SUITE_P(Projections, SnappingInSpace, testing::Values(GL_ORTHOGONAL, GL_PERSPECTIVE));

// Seen from straight above, head and foot of a column share a pixel. The plane at 2000 removes the
// heads at 3600, so the nearest point left is the foot at 0.
TEST_F(Snapping, WhatAClipPlaneHasCutAwayIsNotPicked) {
    view = openShadedView();
    lookAt(view, {3600, 3000, 0}, {0, 0, -1}, 20);
    mouse.emplace(view);
    Switch("depth_position_om", "3");  // in space: of what lies one above the other, the nearest
    ASSERT_TRUE(glCreateClipPlane(view, {3600, 3000, 2000}, {0, 0, 1}));
    Play("action CreateBeam");
    for (const Vector_c& head : {headA1, headB2}) ClickBeside(head);
    ExpectNewBeam({0, 0, 0}, {7200, 6000, 0});
}

TEST_F(Snapping, BetweenTwoClipPlanesGirdersArePickedAtTheirMiddle) {
    view = openShadedView();
    lookAt(view, {3600, 3000, 0}, {0, 0, -1}, 20);
    mouse.emplace(view);
    // The planes stand at x 2600 and 4600 and face outward, which leaves the strip between them.
    // Both ends of the girders, at 0 and 7200, are cut away, yet the middle at 3600 must be found.
    for (const int side : {-1, 1}) ASSERT_TRUE(glCreateClipPlane(view, {3600.0 + side * 1000, 0, 0}, {double(side), 0, 0}));
    Switch("mid_tb");
    Play("action CreateBeam");
    for (const double y : {0, 6000}) ClickBeside({3600, y, 3600});
    ExpectNewBeam({3600, 0, 0}, {3600, 6000, 0});
}

TEST_F(Snapping, SoTheyDoInATurnedWireFrame) {
    ASSERT_TRUE(wrld_rotate_view(1, -30, -60));
    drawings::Drawings_i::Get()->DispatchEvents();
    Play("action CreateBeam");
    ClickBesideIn2d(headA1);
    ClickBesideIn2d(headB2);  // nearer to where a purlin is seen to cross a grid line
    ExpectNewBeam(headA1, headB2);
    EXPECT_EQ(io_get_reference_point_index(std::ranges::max(Parts()), DB_PART, headB2), 2);
    // The index is 2 at the second end and 0 where no reference point matches: 0.011 aside is
    // already too far.
    EXPECT_EQ(io_get_reference_point_index(std::ranges::max(Parts()), DB_PART, headB2 + Vector_c{0.011, 0, 0}), 0);
}

TEST_F(Snapping, ADragInAnElevationGoesFromPointToPoint) {
    ASSERT_TRUE(wrld_rotate_view(1, 0, -90));
    drawings::Drawings_i::Get()->DispatchEvents();
    SetSnapModeActive(1);
    diaSetMenuCheckValue("enable_drag", 1);
    const int column = std::ranges::min(Parts());
    selt_unselect_all();
    selt_select_object(SELT_ADD, column, 0, SEL_PART);
    const std::string window = applGetViewFirstWindowName(1);
    geoTransformation_t display;
    ASSERT_TRUE(applGetViewDisplayTransformation(1, display));
    const double aside = 3 * selt_get_workarea_pixel_size(window.c_str());
    const Vector_c foot = geometry::TransformPoint(display.toLocal, {0, 0, 0}), head = geometry::TransformPoint(display.toLocal, headA1);
    // Grips the column 3 pixels beside its foot and lets go 3 pixels beside its head, so both ends
    // of the drag have to snap. The foot must land on {0, 0, 3600}.
    EXPECT_TRUE(drive::Drag(window, foot.x + aside, foot.y, head.x - aside, head.y + aside));
    diaSetMenuCheckValue("enable_drag", 0);
    const auto points = models().GetAxisPoints(column);
    EXPECT_LT(geometry::Distance(points.at(0), headA1), 0.001) << points[0].x << ", " << points[0].y << ", " << points[0].z;
}

TEST_F(Snapping, InPlanPicksDropIntoThePlaneAndFreeOnesNeedTheirSwitch) {
    Play("action CreateBeam");
    // Nothing lies near this spot, and without the free switch the click must not count as a pick.
    ClickBesideIn2d({3000, 3000, 0});
    EXPECT_EQ(acmd_stack_pick_count(), 0);
    ClickBesideIn2d(headA1);
    Switch("free_tb");
    optOptions_c& options = optOptions_c::Get();
    options.SetBool("QZ_SNAP_ACTIVATE_GRID", true);
    options.SetDouble("QZ_SNAP_GRID_SPACING_X", 1000);
    // Only X has a grid spacing: 2700 and the 4 pixels aside round to 3000, while Y keeps 3210.
    ClickBesideIn2d({2700, 3210, 0});
    // The options are put back before the check, since the fixture doesn't reset them.
    options.SetBool("QZ_SNAP_ACTIVATE_GRID", false);
    options.SetDouble("QZ_SNAP_GRID_SPACING_X", 0);
    ExpectNewBeam({0, 0, 0}, {3000, 3210, 0});
}

TEST_F(Snapping, AnOverrideHoldsForOnePick) {
    OpenOblique();
    Play("action CreateBeam");
    system.Run("diaSnapOverrideACB", "or_mid_tb");
    ClickBeside({2000, 0, 3600}, 0, 1);
    // The override has been used up by the first pick, which went from 2000 to the girder's middle
    // at 3600. This one goes to the near end at 7200; a lasting override would give 3600 again.
    ClickBeside({6300, 6000, 3600}, 0, 1);
    ExpectNewBeam({3600, 0, 3600}, headB2);
}

TEST_F(Snapping, OrthoKeepsToAnAxisInWholeSteps) {
    OpenOblique();
    const dia_snap_numeric_values_t ortho{.lock_semi_ortho = 1};
    diaNumericSnapSetValues(diaSnapOrtho, &ortho);
    Play("action CreateBeam");
    ClickBeside(headA1);
    mouse->Move(mouse->At({-2900, 0, 3600}).By(0, 2));
    const ViewPicture guided(view);
    // The pointer is 2900 from the first point and 2 pixels off the axis. The beam must run along
    // the axis and have its length rounded to 3000.
    ClickBeside({-2900, 0, 3600}, 0, 2);
    ExpectNewBeam(headA1, {-3000, 0, 3600});
}

TEST_F(Snapping, TheLineOfAPartGoesOnBeyondItsEnd) {
    OpenOblique();
    Switch("extension_tb");
    Play("action CreateBeam");
    ClickBeside(headA1);
    // The pointer first passes over the girder, at 6000 and 6500, and then leaves it beyond its
    // end at 7200. The click near 10100 is to land on the extended line, at the round length of
    // 10000.
    for (const double x : {6000, 6500, 8000, 9000}) mouse->Move(mouse->At({x, 0, 3600}));
    const ViewPicture extended(view);
    ClickBeside({10100, 0, 3600}, 0, 3);
    ExpectNewBeam(headA1, {10000, 0, 3600});
}

TEST_F(Snapping, APointStaysWhileThePointerRests) {
    OpenOblique();
    Switch("extension_tb");
    Play("action CreateBeam");
    // Reads the snapped x from the numeric snap values and not from a pick, so the command keeps
    // waiting for its first point.
    const auto shownAt = [&](double x) {
        mouse->Move(mouse->At({x, 0, 3600}));
        dia_snap_numeric_values_t shown;
        diaNumericSnapGetValues(&shown);
        return shown.x;
    };
    for (const double x : {6000, 6500}) shownAt(x);
    const double first = shownAt(9000);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(shownAt(9000), first, 0.001) << "it must not snap to the line that it draws itself";
    EXPECT_FALSE(io_get_extension_lines().empty());
    Play("action Interrupt");
    EXPECT_TRUE(io_get_extension_lines().empty()) << "the next command finds nothing of it";
}

// Makes the second point without the mouse. Typing is refused until a command asks for a point.
// The first is keyed in, and with lock_relative the typed 1000s count from it: 100 + 1000 gives
// 1100, and likewise 1200 and 1300.
TEST_F(Snapping, TypedValuesAreLockedAndPickThePoint) {
    constexpr char dialog[] = "numeric_snap_dialog";
    diaNumericSnapShow(1);
    EXPECT_FALSE(drive::Type(dialog, "x", "1")) << "no command picks";
    Play("action CreateBeam");
    Play("keyin 100,200,300");
    ASSERT_TRUE(drive::SetCheck(dialog, "lock_relative", true) && drive::SetCheck(dialog, "lock_autosnap", true));
    for (const char* field : {"x", "y", "z"}) EXPECT_TRUE(drive::Type(dialog, field, "1000"));
    diaNumericSnapHide();
    ExpectNewBeam({100, 200, 300}, {1100, 1200, 1300});
}
