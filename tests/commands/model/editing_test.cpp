/*
 * Drives the commands that change existing objects, the requests for user input and the view's
 * zoom, and checks the model, the status bar or the stored picks afterwards. Several tests run a
 * chain in which each step works on what the step before left, so their cases cannot be reordered.
 * Others look at how steps are bounded: what a fruitless command may take back, and what becomes
 * of changes that nobody committed. Where a helper starts a command itself, it also sends
 * INTERRUPT, so that the next one begins with none open.
 */
#include "commands/model/model_view.h"
#include "corpa/records/grid.h"
#include "fenestra/binding.h"
#include "fenestra/frames.h"
#include "fenestra/workareas.h"
#include "geometry/vector_math.h"
#include "openapi/interaction/picked_input.h"
#include "shell/startup/appl_script.h"
#include "view/snapping/snap_toolbar.h"

namespace {

class Editing : public ModelView {};

class UserInput : public ModelView {};

}  // namespace

TEST_F(Editing, PartsAreSplitJoinedAndAttached) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0 0,2000 6000,2000");
    struct Case {
        const char *command, *steps;
        size_t parts, added;  // afterwards
    };
    // Each case works on the result of the one before: two beams become three by the split at x =
    // 2000, stay three, become two again, then one with an attached piece, and finally two.
    for (const auto& [command, steps, parts, added] : {
             Case{"ail_split_member", "1000,0 2000,0", 3, 0},
             Case{"ail_combine_member", "1000,0 1000,2000", 3, 0},  // not in line
             Case{"ail_combine_member", "1000,0 5000,0", 2, 0},
             Case{"ail_attach_to_part", "1000,0 1000,2000 1000,2000+", 1, 1},
             Case{"ail_detach_from_part", "1000,2000", 2, 0},
         }) {
        Do(command, "", steps);
        EXPECT_EQ(all(DB_PART).size(), parts) << command << ": " << steps;
        EXPECT_EQ(all(DB_ADDMATERIAL).size(), added) << command << ": " << steps;
    }
}

TEST_F(Editing, ALineThatIsSnappedToGivesBothPoints) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0 0,2000 1000,2000");
    const auto withLine = [&](const char* command, const char* steps, const char* parameter = "") {
        diaSetSnapSettings({.free_tb = 1}, true);
        ASSERT_EQ(das_startcommand(command, parameter), 0);
        // The override comes after the command has started and turns the first pick into a whole
        // line; later picks give plain points.
        system.Run("diaSnapOverrideCB", "or_line_tb");
        Pick(steps);
        das_sendmessage("INTERRUPT");
    };
    // The circle needs two points and gets both from this one pick on the beam at y = 2000.
    withLine("ail_create_construction_circle", "700,2000");
    EXPECT_EQ(all(DB_CIRCLE).size(), 1u);
    library().DeleteObjects(all(DB_CIRCLE));
    withLine("ail_create_common_object", "700,2000", "loadm_pointload");
    EXPECT_EQ(all(DB_POINT_LOAD).size(), 1u) << "where one is enough, the other is dropped";
    library().DeleteObjects(all(DB_POINT_LOAD));
    EXPECT_TRUE(vgRunScriptLine("action SelectAll", nullptr));
    withLine("ail_copy_without_dialog", "700,2000 2500,6000");
    std::vector<double> heights;
    for (const int part : all(DB_PART)) heights.push_back(library().GetAxisPoints(part)[0].y);
    // The picked line runs level, so the first copies keep y at 0 and 2000. The second pick is
    // measured from the line's first end at y = 2000 to y = 6000, which adds 4000 and gives 4000
    // and 6000.
    EXPECT_EQ(heights, (std::vector<double>{0, 2000, 0, 2000, 4000, 6000})) << "along the line, then from its first end to the pick";
}

// The three points lie on a circle of radius 1000 around 1000,0. The first and second stored
// points must be the centre and a point on the circle, whatever was picked first.
TEST_F(Editing, ThreePicksOfACircleMayComeInAnyOrder) {
    for (const char* picks : {"0,0 2000,0 1000,1000", "0,0 1000,1000 2000,0", "1000,1000 0,0 2000,0"}) {
        Do("ail_create_construction_circle_by_3_points", "", picks);
        const std::array<Vector_c, 3> p = read<db_construction_s>(all(DB_CIRCLE).back()).p;
        EXPECT_NEAR(geometry::Distance(p[0], {1000, 0, 0}), 0, 0.01) << picks;
        // Two radii of 1000 at a right angle give 1e6. 0,0 and 2000,0 lie opposite each other, so
        // storing those two would give 0 and no plane.
        EXPECT_GT(std::abs(geometry::Cross(p[1] - p[0], p[2] - p[0]).z), 9e5) << picks << ": they tell its plane";
    }
}

TEST_F(Editing, WhatComesToNothingTakesBackNothingElse) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0");
    ASSERT_EQ(wrld_open_view_from_dialog(), 2);
    wrld_delete_view(1);                                                             // both belong to a step that nobody has completed
    system.Run("acmdExplodeParts", "", {"obj#" + std::to_string(all(DB_PART)[0])});  // nothing is attached to it
    // If the fruitless explode rolled back the open step, view 1 would return and view 2 would be
    // gone.
    EXPECT_EQ(applGetOpenViewIds(), std::vector{2});
}

TEST_F(Editing, WhatComesToNothingTellsWhy) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0 0,2000 6000,2000");
    Do("ail_create_contour_plate", "", "0,5000 2000,5000 2000,7000 0,7000 0,5000");
    const auto told = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    const auto tells = [&](const char* command, const char* steps, const char* text) {
        ASSERT_EQ(das_startcommand(command, ""), 0);
        Pick(steps);
        // The status bar is read while the command still runs, as INTERRUPT may change its text.
        EXPECT_TRUE(told().starts_with(text)) << command << ": " << told();
        das_sendmessage("INTERRUPT");
    };
    // The second pick is the beam's own end, where a split would leave a piece without length.
    tells("ail_split_member", "1000,0 0,0", "Pick a place between the ends");
    tells("ail_split_member", "1000,5000 1000,4000 1000,6000 1000,6000", "Pick a place between the ends");  // the line ends in the plate
    tells("ail_create_part_line_intersection_points", "1000,0 0,1000 1000,1000", "The line misses the part.");
    tells("ail_add_to_assembly", "", "Select objects first.");
    tells("ail_create_plane_cut", "1000,0 9000,0 9000,1000 9500,0", "Pick part to be cut");  // a box has told

    library().SetAttribute(all(DB_PART).front(), "OBJECT_LOCKED", 1);
    library().CommitChanges();
    // Each attempt on the locked beam raises its own box, so the answer is set anew before each.
    // 3000,0 would be a valid place to split; the count of three at the end shows that neither the
    // split nor the deletion went through.
    system.Answer("locked", 1);
    tells("ail_split_member", "1000,0 3000,0", "Pick a part");
    system.Answer("locked", 1);
    EXPECT_TRUE(vgRunScriptLine(("objects " + std::to_string(all(DB_PART).front())).c_str(), nullptr));
    EXPECT_TRUE(vgRunScriptLine("action DeleteSelected", nullptr));
    EXPECT_EQ(all(DB_PART).size(), 3u);
}

TEST_F(Editing, EndsAreFittedToThePartsThatTheyLieIn) {
    Do("ail_create_column", "", "0,0 6000,0");  // 3600 high
    // The beam runs at a height of 3000 from one column axis to the other, so both its ends lie
    // inside a column. The typed coordinates carry that height.
    for (const char* line : {"action CreateBeam", "keyin 0,0,3000", "keyin 6000,0,3000", "action Interrupt"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    const int beam = all(DB_PART).back();
    ASSERT_TRUE(fenestra::drive::RunAction("SelectAll") && fenestra::drive::RunAction("FitSelectedParts"));
    const Ids_t made = all(DB_FITTING);
    ASSERT_EQ(made.size(), 2u) << "the columns end at no other part, or stay whole";
    for (const int id : made) EXPECT_EQ(read<db_cut_s>(id).part, beam);
    // One undo must remove both fittings, as they are made in a single step.
    EXPECT_TRUE(fenestra::drive::RunAction("Undo"));
    EXPECT_TRUE(all(DB_FITTING).empty());
}

TEST_F(UserInput, IsHandedBackToWhoAsked) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0 0,2000 6000,2000");
    const Ids_t beams = all(DB_PART);
    struct Case {
        const char *request, *steps;
        size_t points;
        Ids_t objects;
    };
    // The requests end by themselves once they have enough, without an INTERRUPT. Closing the
    // polygon on its first point leaves three points, parts come back in the order of the picks,
    // and an unknown request ends at once with nothing.
    for (const auto& [request, steps, points, objects] : {
             Case{"PICK_POSITION", "10,20", 1, {}},
             Case{"PICK_TWO_POSITIONS", "10,20 30,40", 2, {}},
             Case{"PICK_POLYGON", "0,0 10,0 10,10 0,0", 3, {}},
             Case{"PICK_ONE_PART", "1000,2000", 0, {beams[1]}},
             Case{"PICK_N_PARTS", "1000,2000 1000,0 0,0+", 0, {beams[1], beams[0]}},
             Case{"PICK_NONSENSE", "", 0, {}},
         }) {
        ASSERT_EQ(das_startcommand("ailPickUserInput", request), 0);
        Pick(steps);
        EXPECT_EQ(acmd_get_context_depth(), 0) << request << " is over";
        // 99 is more than any case yields, so a surplus point would show up in the count.
        EXPECT_EQ(TakePickedPoints(99).size(), points) << request;
        EXPECT_EQ(TakePickedIdentifiers(99), objects) << request;
    }
}

TEST_F(UserInput, IsForgottenAtEscAndWhatWasChangedBecomesAStep) {
    ASSERT_EQ(das_startcommand("ailPickUserInput", "PICK_TWO_POSITIONS"), 0);
    Pick("10,20");
    // These put something into the store while the request still lacks its second pick, so that
    // Esc has results to forget.
    StorePickedIdentifiers({42});
    StorePickedPoints({{1, 2, 3}});
    const Ids_t points = all(DB_POINT);
    library().CreatePoint({1000, 0, 0});  // as a plug-in does between its picks
    fenestra::drive::Key(27, true);
    EXPECT_EQ(acmd_get_context_depth(), 0);
    EXPECT_TRUE(TakePickedIdentifiers(99).empty() && TakePickedPoints(99).empty());

    Do("ail_create_column", "", "0,0");
    // The point was created without a commit. Had Esc left it in an open step, this undo would
    // remove it together with the column.
    system.Run("acmd_undo");
    EXPECT_EQ(all(DB_PART), Ids_t{});
    EXPECT_EQ(all(DB_POINT).size(), points.size() + 1) << "the point is a step of its own";
}

TEST_F(Editing, HomeBringsTheViewBackToItsFirstZoom) {
    const auto width = [&] {
        double area[4] = {};
        daw_getworkareacoordinates(view.c_str(), area);
        return area[2] - area[0];
    };
    const double first = width();
    ASSERT_TRUE(fenestra::drive::RunAction("ZoomIn"));
    // Without a real change of width here, the comparison after ZoomOriginal would prove nothing.
    ASSERT_LT(width(), first);
    ASSERT_TRUE(fenestra::drive::RunAction("ZoomOriginal"));
    EXPECT_NEAR(width(), first, 1e-6);
}

TEST_F(Editing, WaitsForJustThePicksThatItNeeds) {
    struct Case {
        const char* callback;
        size_t picked, left;
    };
    // The callbacks are called directly with a made-up context, so the number of inputs left shows
    // what they took. The first three keep their picks; copying the content keeps a single pick
    // and clears the list once there are two.
    for (const auto& [callback, picked, left] :
         {Case{"acmdAddToAssembly", 3, 3}, Case{"acmdExplodeAssembly", 2, 2}, Case{"acmdChangeMainObjectCB", 2, 2},
          Case{"acmdCopyAllContentToAnotherObjectEditMenu", 1, 1}, Case{"acmdCopyAllContentToAnotherObjectEditMenu", 2, 0}}) {
        acmd_context_t context;
        context.inputs.assign(picked, {ACMD_OBJECT, false, 1, {{42, 0, {}}}});
        da_call(da_findcallback(callback), DA_STATE, {reinterpret_cast<intptr_t>(&context), 0, 0, 0});
        EXPECT_EQ(context.inputs.size(), left) << callback << " after " << picked;
    }
}
