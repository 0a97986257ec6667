// The dialogs that copy and move, and those of construction points, as a user works them.

#include <gtest/gtest.h>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "commands/acmd_command_stack.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "dialogs/views/point_dialogs.h"
#include "fenestra/commands.h"
#include "fenestra/frames.h"
#include "geometry/vector_math.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"

namespace drive = fenestra::drive;

namespace {

Ids_t all(int type) { return productmodel::Structural().ObjectIds(type); }
// Turning and mirroring can leave tiny fractions, which would spoil the exact comparison of
// points.
Vector_c rounded(const Vector_c& p) { return {std::round(p.x), std::round(p.y), std::round(p.z)}; }
using Points_t = std::vector<Vector_c>;

// Takes the second axis point of each beam in the order of the ids, so an original stands before
// its copies in the expected lists.
Points_t ends() {  // of all beams
    Points_t points;
    for (const int id : all(DB_PART)) points.push_back(rounded(models().GetAxisPoints(id)[1]));
    return points;
}

// Each test starts with one HEA300 from x 1000 to 2000, committed and selected, and the expected
// numbers build on its end at 2000.
class CopyDialogs : public testing::Test {
protected:
    CopyDialogs() {
        system.NewModel();
        AddBeam();
    }
    // A running command, the last picked point and the selection are held outside the fixture, and
    // would reach the next test.
    ~CopyDialogs() override {
        das_sendmessage("INTERRUPT");
        acmd_forget_last_pick_point();
        selt_unselect_all();
    }
    static void AddBeam() {
        db_part_s beam;
        beam.profile = "HEA300";
        selt_select_object(SELT_ADD, models().CreateBeam(beam, {1000, 0, 0}, {2000, 0, 0}), 0, SEL_PART);
        models().CommitChanges();
    }
    void Play(std::initializer_list<const char*> lines) {
        for (const char* line : lines) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    }
    // Sets the dialog and button that Type and Apply work on, so it must come before them.
    // Clearing removes the values left from an earlier use.
    void Open(const char* action, const char* name, const std::string& definition) {
        ASSERT_TRUE(drive::RunAction(action));
        dialog = name;
        applyButton = definition + "_apply";
        system.Press(dialog, definition + "_clear");
    }
    void Type(const char* field, const char* text) { EXPECT_TRUE(drive::Type(dialog, field, text)) << field; }
    void Apply() { system.Press(dialog, applyButton); }
    static applView_t View() {
        applView_t view;
        EXPECT_TRUE(applGetViewRecord(view, 1));
        return view;
    }

    System system;
    std::string dialog, applyButton;
};

}  // namespace

TEST_F(CopyDialogs, ThreeCopiesAreOneStep) {
    Play({"action SelectAll", "action CopyTranslate", "push Copy dia_copy_clear", "set Copy dy 5000", "set Copy no_of_copies 3",
          "push Copy dia_copy_apply", "push Copy dia_copy_ok"});
    EXPECT_EQ(ends(), (Points_t{{2000, 0, 0}, {2000, 5000, 0}, {2000, 10000, 0}, {2000, 15000, 0}}));
    Play({"action Undo"});
    EXPECT_EQ(ends(), (Points_t{{2000, 0, 0}}));
}

TEST_F(CopyDialogs, OffsetsAreNumbersExpressionsOrPicks) {
    Open("MoveTranslate", "Move", "dia_move");
    Type("dx", "=2*(100+50)");
    Type("dy", "70");
    Type("dz", "40");
    ASSERT_TRUE(drive::SetCheck(dialog, "move_z_direction_enable", false));
    Apply();
    // dx is 2 * 150 = 300; dz is typed but switched off, so the 40 does not count.
    EXPECT_EQ(ends(), (Points_t{{2300, 70, 0}}));

    for (const char* slip : {"=2*(", "=100+lenght", "=12,5*2"}) {
        Type("dx", slip);
        Apply();
        EXPECT_EQ(ends(), (Points_t{{2300, 70, 0}})) << slip << ": not even in y";
    }

    system.Press(dialog, "dia_move_pick");
    // The picks give the offset 1500, 0, 250 and replace what the fields held, the 70 in y
    // included.
    Play({"keyin 0,0,0", "keyin 1500,0,250"});
    Apply();
    EXPECT_EQ(ends(), (Points_t{{3800, 70, 250}}));

    system.Press(dialog, "dia_move_clear");
    // A length may carry its unit and a decimal comma: 1,2 m is 1200, so 3800 becomes 5000.
    Type("dx", "1,2 m");
    Type("dx", "5oo");  // the field keeps what it had
    Apply();
    EXPECT_EQ(ends(), (Points_t{{5000, 70, 250}}));
}

TEST_F(CopyDialogs, WithoutADirectionTheUserIsAsked) {
    Open("CopyTranslate", "Copy", "dia_copy");
    Type("dx", "500");
    system.Press(dialog, "dia_copy_all");
    system.Answer("Copy them all the same?", 2);
    Apply();
    EXPECT_EQ(ends().size(), 1u);
}

TEST_F(CopyDialogs, CancellingAMoveByNothingTakesNothingElseBack) {
    AddBeam();  // in the place of the first
    Open("MoveTranslate", "Move", "dia_move");
    drive::Answer("Similar objects", 3);
    // The offset is nothing, and the two beams already share a place, so the question can come up.
    // Cancelling must not undo the last committed step, which made the second beam.
    Apply();
    drive::UnusedAnswers();
    EXPECT_EQ(ends().size(), 2u);
}

TEST_F(CopyDialogs, ACancelledMoveTellsNothingOfWhatItWouldHaveDone) {
    const int moved = all(DB_PART)[0];
    for (const double y : {300, 2000}) {  // one that lies beside it, and one in whose place it would come
        db_part_s beam;
        beam.profile = "HEA300";
        ASSERT_TRUE(models().CreateBeam(beam, {1000, y, 0}, {2000, y, 0}));
    }
    models().CommitChanges();
    struct Case_s {
        const char *action, *name, *definition, *field, *value;
    };
    // Both ways bring the beam from y 0 to 2000, by an offset of 2000 or by a mirror line at 1000,
    // onto the farther neighbour.
    for (const Case_s& way :
         {Case_s{"MoveTranslate", "Move", "dia_move", "dy", "2000"}, Case_s{"MoveMirror", "Move/mirror", "dia_move_mirror", "y0", "1000"}})
        for (const bool isKept : {true, false}) {
            selt_unselect_all();
            selt_select_object(SELT_ADD, moved, 0, SEL_PART);
            Open(way.action, way.name, way.definition);
            Type(way.field, way.value);
            drive::Answer("Similar objects", isKept ? 1 : 3);
            Apply();
            EXPECT_EQ(drive::UnusedAnswers(), 0);
            const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
            EXPECT_EQ(told.find("side by side") != std::string::npos, isKept) << way.name << ": " << told;
            EXPECT_EQ(rounded(models().GetAxisPoints(moved)[1]).y, isKept ? 2000 : 0);
            // A cancelled move has left nothing to undo, and an undo would reach the step that
            // made the neighbours.
            if (isKept) Play({"action Undo"});
        }
}

TEST_F(CopyDialogs, HalfRingsOfOneCircleAreNoDuplicates) {
    Play({"action CreateCurvedBeam", "keyin 1500,0,0", "keyin 0,1500,0", "keyin -1500,0,0"});
    // Shares both ends and the radius with the first half but runs through y -1500, so comparing
    // the ends alone would call them the same.
    const char* otherHalf[] = {"keyin -1500,0,0", "keyin 0,-1500,0", "keyin 1500,0,0"};
    for (const char* line : otherHalf) Play({line});
    EXPECT_EQ(ends().size(), 3u) << "nobody is asked";
    drive::Answer("Create", 2);  // delete duplicates
    for (const char* line : otherHalf) Play({line});
    EXPECT_EQ(drive::UnusedAnswers(), 0) << "the same half again";
    EXPECT_EQ(ends().size(), 3u);
    Play({"action Interrupt", "action SelectAll", "action CopyTranslate", "push Copy dia_copy_clear", "set Copy dx 10000",
          "push Copy dia_copy_apply", "push Copy dia_copy_ok"});
    EXPECT_EQ(ends().size(), 6u);
}

TEST_F(CopyDialogs, RotateAboutTheVerticalOrAPickedLine) {
    Open("CopyRotate", "Copy/rotate", "dia_copy_rotate");
    EXPECT_FALSE(drive::Type(dialog, "x1", "5"));
    Play({"keyin 1000,0,0"});
    Type("rot_angle", "90");
    Type("dz", "100");
    Type("no_of_copies", "2");
    Apply();
    // About the vertical through 1000, 0 each copy turns 90 degrees further and rises another 100,
    // so the end passes 1000, 1000 and then 0, 0.
    EXPECT_EQ(ends(), (Points_t{{2000, 0, 0}, {1000, 1000, 100}, {0, 0, 200}}));
    Play({"action Interrupt", "action Undo"});

    Open("MoveRotate", "Move/rotate", "dia_move_rotate");
    ASSERT_TRUE(drive::Choose(dialog, "rot_around", "albl_Line"));
    Type("x1", "0");
    Apply();
    EXPECT_EQ(ends(), (Points_t{{2000, 0, 0}})) << "there is no axis yet";
    // The axis points to negative y, so a right-handed quarter turn takes x to positive z; the
    // other direction would give -2000.
    Play({"keyin 0,0,0", "keyin 0,-500,0"});
    Type("rot_angle", "90");
    Apply();
    EXPECT_EQ(ends(), (Points_t{{0, 0, 2000}}));
}

TEST_F(CopyDialogs, MirrorInTheWorkPlane) {
    // The cleared dialog mirrors in the plane's x axis, here the line x = 3000, so the end at 2000
    // is copied to 4000.
    ASSERT_TRUE(models().SetWorkPlane(models().CreateWorkPlane({{{3000, 0, 0}, {3000, 1, 0}, {2999, 0, 0}}})));  // its x is the global y
    Open("CopyMirror", "Copy/mirror", "dia_copy_mirror");
    Apply();
    ASSERT_TRUE(models().SetWorkPlane(1));
    Open("MoveMirror", "Move/mirror", "dia_move_mirror");
    // A line at 45 degrees through the origin swaps x and y. The original is still the selected
    // beam, so the copy stays at 4000.
    Play({"keyin 0,0,0", "keyin 500,500,0"});
    Apply();
    EXPECT_EQ(ends(), (Points_t{{0, 2000, 0}, {4000, 0, 0}}));
}

TEST_F(CopyDialogs, AHandleIsMirroredButNotOntoTheOtherEnd) {
    selt_unselect_all();
    selt_select_object(SELT_ADD, all(DB_PART)[0], 2, SEL_PART);
    Open("MoveMirror", "Move/mirror", "dia_move_mirror");
    Type("angle", "90");
    // Mirrored at 1500 the end would fall on the start, 2 * 1500 - 2000 = 1000, and the beam would
    // have no length, so nothing moves. At 2500 it goes to 3000.
    for (const auto& [x, end] : {std::pair("1500", 2000.0), std::pair("2500", 3000.0)}) {
        Type("x0", x);
        Apply();
        EXPECT_EQ(ends(), (Points_t{{end, 0, 0}})) << x;
    }
}

TEST_F(CopyDialogs, TheViewGrowsForCopiesWhenTheUserWantsIt) {
    system.OpenView(1);
    const applView_t before = View();
    Open("CopyTranslate", "Copy", "dia_copy");
    Type("dx", "500000");
    system.Answer("outside the work area", 2);
    Apply();
    EXPECT_EQ(View().box_max, before.box_max);

    Type("dz", "400000");
    system.Answer("work area and the view depth", 1);
    Apply();
    // The copy ends at 2000 + 500,000 = 502,000, and the box reaches 100 past it.
    EXPECT_NEAR(View().box_max.x, 502100, 0.01);
    EXPECT_GT(View().depth_up, 399000);
    EXPECT_EQ(View().depth_down, before.depth_down);
    Play({"action Undo"});
    // The undo takes back the second copy and the change of the view together; the first copy was
    // a step of its own.
    EXPECT_EQ(ends().size(), 2u);
    EXPECT_EQ(View().box_max, before.box_max);
}

TEST_F(CopyDialogs, AViewThatIsSelectedAloneIsMovedInsteadOfObjects) {
    system.OpenView(1);
    selt_unselect_all();
    selt_select_object(SELT_ADD, 1, 0, SEL_VIEW);
    Open("MoveTranslate", "Move", "dia_move");
    Type("dz", "3000");
    for (const auto& [answer, height] : {std::pair(2, 0), std::pair(1, 3000)}) {
        system.Answer("Move its plane?", answer);
        Apply();
        // Raising the plane by 3000 puts the point at height 3000 into it, so its local z falls
        // from 3000 to 0.
        EXPECT_EQ(rounded(geometry::TransformPoint(View().view_system.toLocal, {0, 0, 3000})).z, 3000 - height);
    }
    EXPECT_EQ(ends(), (Points_t{{2000, 0, 0}}));
}

using PointDialogs = CopyDialogs;

TEST_F(PointDialogs, ARasterHasStepsInXAndYAndLevelsInZ) {
    const size_t before = all(DB_POINT).size();
    Play({"action PointRaster"});
    dialog = "Point raster";
    applyButton = "dia_pr_create";
    // A factor repeats the distance: 0 2*1000 gives x steps at 0, 1000 and 2000. 100*10 in y asks
    // for too many, and not a single point is made.
    Type("dia_pr_xdist", "0 2*1000");
    Type("dia_pr_ydist", "100*10");
    Type("dia_pr_zcoord", "1000 3000");
    Apply();
    EXPECT_EQ(all(DB_POINT).size(), before) << "too many in y";

    Type("dia_pr_ydist", "0");
    system.Press(dialog, "dia_pr_pick");
    Play({"keyin 500,0,100"});
    Apply();
    const Ids_t ids = all(DB_POINT);
    Points_t made;
    for (size_t i = before; i < ids.size(); ++i)
        if (db_point_s point; models().ReadObjectRecord(ids[i], DB_POINT, point)) made.push_back(point.p);
    // Three steps in x, one in y and two levels in z make 6 points, counted from the picked
    // origin: 100 + 1000 = 1100.
    EXPECT_EQ(made, (Points_t{{500, 0, 1100}, {500, 0, 3100}, {1500, 0, 1100}, {1500, 0, 3100}, {2500, 0, 1100}, {2500, 0, 3100}}));
    Play({"action Undo"});
    EXPECT_EQ(all(DB_POINT).size(), before);

    if (const diaCurrentDialogScope_c raster{"Point raster"}) diaSetFieldValue("dia_pr_xdist", "abc");  // typed, the field would refuse it
    system.Press(dialog, "dia_pr_ok");
    EXPECT_NE(drive::Dump("Message dialog").find("distances in X"), std::string::npos);
    EXPECT_NE(drive::Dump(dialog), "") << "it stays open";
}

TEST_F(PointDialogs, DistancesBeginWithANumber) {
    diaShowPointDistDialog();
    dialog = "dia_point_dist";
    Type("dia_pi_distances", "2*500");
    // Not the fixture's Type, which would count a refused entry as a failure.
    drive::Type(dialog, "dia_pi_distances", "far");
    system.Press(dialog, "dia_point_dist_ok");
    dia_point_input_dialog_t values;
    ASSERT_TRUE(dia_get_point_input_values(diaPointDistances, values));
    EXPECT_STREQ(values.dia_pi_distances, "2*500");
}

TEST_F(PointDialogs, APointTellsWhereItIsInBothSystems) {
    const int point = models().CreatePoint({100, 200, 300});
    ASSERT_TRUE(models().SetWorkPlane(models().CreateWorkPlane({{{40, 0, 0}, {41, 0, 0}, {40, 1, 0}}})));
    EXPECT_FALSE(dia_display_point_information(all(DB_PART)[0]));
    ASSERT_TRUE(dia_display_point_information(point));
    // The plane's origin lies at x 40, so the point is at 100 - 40 = 60 in it and at 100 in the
    // model.
    EXPECT_EQ(std::stod(drive::Text("Point information", "qz_pinf_xlocal")), 60);
    EXPECT_EQ(std::stod(drive::Text("Point information", "qz_pinf_xglobal")), 100);
    models().SetWorkPlane(1);
}
