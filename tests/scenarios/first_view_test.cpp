/*
 * Drives views within the test's own process by lines of script, resizes their windows and works
 * out where the corners of the work area fall in them. Every test begins with the new model "hall"
 * of the fixture; some replace it by another or save, close and open it again, in that order, to
 * see what comes back. The camera tells whether a view has turned or zoomed, while the store and
 * the model library tell whether that counted as a change.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "base/model_library.h"
#include "corpa/store/store.h"
#include "fenestra/frames.h"
#include "fenestra/workareas.h"
#include "geometry/vector_math.h"
#include "shell/lifecycle/new_model.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/scene/graphics_objects.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/windows/view_pictures.h"
#include "view/world/view_extents.h"

// What a user sees of a new model, and that looking at it is no change.

namespace {

// A line that can't be done fails the test but doesn't keep the next ones from being played. The
// result of the closing wait is not looked at.
void play(std::initializer_list<std::string> lines) {
    for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    vgRunScriptLine("wait", nullptr);
}

class FirstView : public testing::Test {
protected:
    FirstView() { system.NewModel("hall", false); }

    static void Resize(int view, int width, int height) { daf_setframesize(applGetViewFirstWindowName(view).c_str(), width, height); }
    static glCamera_t Camera() { return glGetCamera(*glSelectWindowRow(1)).value(); }
    static size_t Parts() { return model::store::Db().Ids(DB_PART).size(); }

    // Projects the eight corners of the work area and returns the box around them as fractions of
    // the window. The three lowest bits of i choose between min and max for x, y and z: 5 is 101
    // in binary and takes max.x, min.y and max.z.
    static geometry::Extrema_c WorkAreaInWindow(int view) {  // 0 to 1 from side to side
        geometry::Extrema_c box, seen;
        geoTransformation_t display;
        EXPECT_TRUE(applGetViewCamera(view, box.min, box.max) && applGetViewDisplayTransformation(view, display));
        for (int i = 0; i < 8; ++i) {
            Vector_c p{(i & 1 ? box.max : box.min).x, (i & 2 ? box.max : box.min).y, (i & 4 ? box.max : box.min).z};
            double area[4]{};
            // A view with a row of its own projects points to pixels, so its area runs from 0,0 to
            // the size of the window. For the others the point goes into the coordinates of the
            // view, and the window is asked for the area it shows in these: left, bottom, right,
            // top.
            if (const GlWindowRow* window = glSelectWindowRow(view)) {
                EXPECT_TRUE(glModelPointToWindow(*window, p));
                area[2] = window->Width;
                area[3] = window->Height;
            } else {
                p = geometry::TransformPoint(display.toLocal, p);
                daw_getworkareacoordinates(applGetViewFirstWindowName(view).c_str(), area);
            }
            seen.Add(Vector_c{(p.x - area[0]) / (area[2] - area[0]), (p.y - area[1]) / (area[3] - area[1]), 0});
        }
        return seen;
    }
    static void ExpectFramed(int view, const char* when) {
        const auto [min, max] = WorkAreaInWindow(view);
        EXPECT_TRUE(min.x >= 0 && min.y >= 0 && max.x <= 1 && max.y <= 1) << when << ": all of it is seen";
        EXPECT_GT(std::max(max.x - min.x, max.y - min.y), 0.9) << when;
        // The centre is half of min + max, so a centred box has the sum 1,1. A distance of 0.1
        // lets the centre be 0.05 of the window away from the middle.
        EXPECT_LT(geometry::Distance(min + max, {1, 1, 0}), 0.1) << when << ": in the middle";
    }

    System system;
};

}  // namespace

TEST_F(FirstView, IsShadedAndFramesTheModelUntilTheUserZooms) {
    ASSERT_EQ(applGetViewType(1), 1);
    EXPECT_LT(std::abs(Camera().direction.z), 0.9) << "not from above";
    play({"plan"});
    for (const char* when : {"new", "reopened"}) {
        for (const int view : {1, 2}) {
            ExpectFramed(view, when);
            // Wide, tall and square, so that once the width and once the height is what limits the
            // scale.
            for (const auto& [width, height] : {std::pair(1300, 580), std::pair(400, 700), std::pair(900, 900)}) {
                Resize(view, width, height);
                ExpectFramed(view, when);
            }
        }
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
        ASSERT_TRUE(system.OpenModel());
    }

    daw_mdi_activate("View_01 window_1");
    play({"action ZoomIn", "picture " + system / "paper.png" + " 254 127 20"});
    // Once the user has zoomed, a new size of the window may no longer change the scale.
    // ZoomOriginal below brings the framing back.
    const double zoomed = Camera().scale;
    Resize(1, 1300, 900);
    EXPECT_NEAR(Camera().scale, zoomed, 0.1);
    play({"action ZoomOriginal"});
    ExpectFramed(1, "zoomed back");
    const glRaster_t paper(ras_open((system / "paper.png").c_str(), 0));
    // 254 mm are ten inches, which at 20 dots per inch makes 200 pixels.
    EXPECT_EQ(paper ? ras_getwidth(paper.get()) : 0, 200);
}

TEST_F(FirstView, OfAModelThatAProgramHasMadeShowsAllOfIt) {
    constexpr int withoutGridAndView = 1;
    ASSERT_TRUE(cmdNewModel_ci::cmdNewModelDialog("made", system / "", 1, {}, withoutGridAndView));
    play({"run acmd_create_part_by_two_points beam pos#0:0:0;5000:3000:2000"});
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel("made"));
    ASSERT_EQ(applGetOpenViewIds().size(), 1u);
    ExpectFramed(1, "opened");
    EXPECT_FALSE(models().HasUnsavedChanges());
}

TEST_F(FirstView, OfWhatAColleagueHasMadeIsOpen) {
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    // Without these files the model is as another user finds it. They are removed between closing
    // and opening, so that the opening can't find the views that were stored for this user.
    for (const auto& file : std::filesystem::directory_iterator(system / "hall"))
        if (file.path().filename().string().starts_with("qz_user.")) std::filesystem::remove(file);
    ASSERT_TRUE(system.OpenModel());
    ASSERT_EQ(applGetOpenViewIds().size(), 1u);
    ExpectFramed(1, "opened");
    EXPECT_FALSE(models().HasUnsavedChanges());

    ASSERT_TRUE(fenestra::drive::CloseFrame("View_01 window_1"));
    EXPECT_FALSE(models().HasUnsavedChanges()) << "closed";
    play({"action NamedViews", "select \"Modelling named views\" dia_named_view_list 1",
          "push \"Modelling named views\" ViewToVisibleButton"});
    ASSERT_EQ(applGetOpenViewIds().size(), 1u);
    EXPECT_FALSE(models().HasUnsavedChanges()) << "and opened";
    ASSERT_TRUE(fenestra::drive::CloseFrame("View_01 window_1"));
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_TRUE(applGetOpenViewIds().empty()) << "whoever closes all views finds them closed";
}

TEST_F(FirstView, OfPlansThatAColleagueHasMadeIsAllIn3d) {
    system.CloseModel();
    system.NewModel("plans");  // whose only view is a plan
    std::filesystem::remove(system / "plans/attributes/standard.mvi");
    play({"run acmd_create_part_by_two_points beam pos#0:0:0;5000:3000:2000"});
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    for (const auto& file : std::filesystem::directory_iterator(system / "plans"))
        if (file.path().filename().string().starts_with("qz_user.")) std::filesystem::remove(file);
    ASSERT_TRUE(system.OpenModel("plans"));
    const std::vector<int> open = applGetOpenViewIds();
    ASSERT_EQ(open.size(), 1u);
    EXPECT_EQ(applGetViewType(open.front()), 1);
}

TEST_F(FirstView, APerspectiveIsFramedAgainAfterSwitchingToItsPlaneAndBack) {
    play({"view3d -30 20 perspective"});
    const geometry::Extrema_c first = WorkAreaInWindow(2);
    EXPECT_GT(first.max.x - first.min.x, 0.6);
    play({"action TogglePerspective", "action TogglePerspective"});
    EXPECT_LT(geometry::Distance(WorkAreaInWindow(2).max, first.max), 0.01);
}

TEST_F(FirstView, FitsAGridThatHasShrunk) {
    play({"action FitWorkArea", "action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"0 7200\"",
          "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "action FitWorkArea"});
    // The last line of the grid is at 7200 now and the area ends 3000 beyond it, at 10200; an area
    // that had kept its old size would reach further.
    EXPECT_NEAR(wrld_get_current_workarea().max.x, 7200 + 2000 + 1000, 1);
    ExpectFramed(1, "fitted");
}

TEST_F(FirstView, AnElevationShowsWhatLiesWithinItsDepth) {
    play({"run acmd_create_part_by_two_points beam pos#6000:0:3600;6000:5000:3600", "run acmd_create_column \"\" pos#6000:5000:0",
          "run acmd_create_column \"\" pos#0:5000:0", "action ViewByTwoPoints", "keyin 6000,0", "keyin 6000,5000", "action Interrupt"});
    const Ids_t parts = model::store::Db().Ids(DB_PART);
    ASSERT_EQ(parts.size(), 3u);
    // The beam and the first column stand in the line x = 6000 of the elevation. The second column
    // is 6000 away from it and was made last, so it is the last of the parts and the one that must
    // be missing.
    for (const int part : parts) EXPECT_EQ(glIsObjectShown(part, 0, 0, 4, 2), part != parts.back()) << part;
}

TEST_F(FirstView, TurnsByItselfUntilItIsInterrupted) {
    const Vector_c before = Camera().direction;
    play({"action AutoRotate", "keyin 15000,7500,0", "wait 300", "action Interrupt"});
    const Vector_c after = Camera().direction;
    EXPECT_GT(geometry::Distance(after, before), 0.05);
    play({"wait 300", "action ZoomOriginal"});
    // The second wait would show a view that still turns. ZoomOriginal may move the camera but has
    // to keep its direction.
    EXPECT_LT(geometry::Distance(Camera().direction, after), 1e-3);
    ExpectFramed(1, "turned");
}

TEST_F(FirstView, TurningItIsNothingToUndoOrSave) {
    play({"action RotateLeft"});
    EXPECT_FALSE(model::store::Db().HasUnsavedChanges());
    play({"action FitWorkAreas", "run acmd_create_column \"\" pos#0:0:0", "action RotateUp", "run acmd_create_column \"\" pos#6000:0:0",
          "action RotateLeft"});
    const Vector_c direction = Camera().direction;
    play({"action Undo"});
    EXPECT_EQ(Parts(), 1u);
    // Undo takes back the second column but not the turn that came after it. The turn and the
    // perspective that follow must not cost the step that Redo needs.
    EXPECT_LT(geometry::Distance(Camera().direction, direction), 1e-6);

    play({"action RotateRight", "action TogglePerspective", "action Redo"});
    EXPECT_EQ(Parts(), 2u);
    play({"action Undo", "action Undo"});
    EXPECT_EQ(Parts(), 0u) << "also a step in which the view was changed";
}
