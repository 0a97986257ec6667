// What somebody has moved or deleted of a connection by hand stays so, whatever happens to what it joins.

#include <algorithm>
#include <cmath>

#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "scenarios/connected_steel.h"
#include "view/snapping/object_lines.h"

using model::store::Db;

namespace {

class HandChanges : public ConnectedSteel {
protected:
    static std::string Ids(int type, const std::string& name = {}) {
        std::string ids;
        for (const int id : Db().Ids(type))
            if (name.empty() || Db().Get<db_part_s>(id)->name == name) ids += " " + std::to_string(id);
        return ids;
    }
    static void Move(const std::string& ids, const std::string& by) {
        Play("objects" + ids + "\naction MoveTranslate\npush Move dia_move_clear\nset Move " + by +
             "\npush Move dia_move_apply\npush Move dia_move_ok");
    }
    static void LowerPlates() { Move(Ids(DB_PART, "END PLATE") + Ids(DB_SCREW), "dz -100"); }
    static std::string IdOf(int type, const std::string& name, int which = 0) {
        std::istringstream ids(Ids(type, name));
        std::string id;
        for (int i = 0; i <= which; ++i) ids >> id;
        return id;
    }
    static std::vector<int> Heights(int type, const std::string& name = {}) {  // of the lower ends of plates, and of bolts
        std::vector<int> heights;
        std::istringstream ids(Ids(type, name));
        for (int id = 0; ids >> id;) {
            geometry::Extrema_c box;
            models().GetExtrema(id, 3, box);
            heights.push_back(int(std::lround(box.min.z)));
        }
        return heights;
    }
    static std::string All() { return Ids(DB_PART) + ";" + Ids(DB_SCREW) + ";" + Ids(DB_WELDING) + ";" + Ids(DB_FITTING); }
    static void ChangeParts(const std::string& ids, const std::string& value) {
        Play("objects" + ids + "\naction PartProperties\npush part_attrib get\npush part_attrib all_values\nset part_attrib " + value +
             "\npush part_attrib modify\npush part_attrib cancel");
    }
    static void ExpectPlatesAt(int height, size_t count, const std::string& after) {
        EXPECT_EQ(Heights(DB_PART, "END PLATE"), std::vector(count, height)) << after;
        const std::vector<int> bolts = Heights(DB_SCREW);
        EXPECT_EQ(bolts.size(), count) << after;
        for (const int bolt : bolts) EXPECT_TRUE(bolt > height && bolt < height + 310) << after << ": " << bolt;
        Components();  // which warn of nothing
    }
};

}  // namespace

TEST_F(HandChanges, LoweredPlatesAndBoltsStayAtTheirBeamWhenItsPartsChange) {
    Columns("HEA400", 0, 3600, "0,0 6000,0");
    Beams("BEAM", "HEA300", "0,0,3000 6000,0,3000");
    Connect();
    LowerPlates();
    ExpectPlatesAt(2600, 2, "moved");
    ChangeParts(Ids(DB_PART, "COLUMN"), "profile HEA450");
    ExpectPlatesAt(2600, 2, "heavier columns");
    ChangeParts(Ids(DB_PART, "BEAM"), "material S275JR");
    Move(Ids(DB_PART, "BEAM"), "dz 200");
    ExpectPlatesAt(2800, 2, "a higher beam");
    Move(Ids(DB_PART, "END PLATE") + Ids(DB_SCREW), "dz -20");
    Move(Ids(DB_PART, "BEAM"), "dz -200");
    ExpectPlatesAt(2580, 2, "moved twice");
}

TEST_F(HandChanges, LoweredPlatesAndBoltsAreCopiedAsTheyAre) {
    Columns("HEA400", 0, 3600, "0,0");
    Beams("BEAM", "HEA300", "0,0,3000 6000,0,3000");
    Connect();
    Play("objects" + Ids(DB_PART, "COLUMN") + Ids(DB_PART, "BEAM") +
         "\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dy 5000\nset Copy no_of_copies 2\npush Copy dia_copy_apply");
    LowerPlates();
    Play("objects" + Ids(DB_JOINT) + "\npush Copy dia_copy_apply\npush Copy dia_copy_ok");
    ExpectPlatesAt(2600, 3, "to equal bays");
    Play(
        "action SelectAll\naction CopyMirror\nset Copy/mirror x0 8000\nset Copy/mirror angle 90\npush Copy/mirror dia_copy_mirror_apply\n"
        "push Copy/mirror dia_copy_mirror_ok");
    ExpectPlatesAt(2600, 6, "the other half");
}

TEST_F(HandChanges, WhatSomebodyDeletesFromAConnectionStaysAway) {
    Columns("HEA400", 0, 3600, "0,0 6000,0");
    Beams("BEAM", "HEA300", "0,0,3000 3000,0,3000 3000,0,3000 6000,0,3000");
    Beams("BRACE", "SHS80*5", "0,0,0 6000,0,3000");
    Connect();
    Play("action UnselectAll");
    const std::string whole = All();
    const struct {
        int type;
        const char* name;
        int which;
    } cases[] = {{DB_PART, "SPLICE PLATE", 0}, {DB_PART, "SPLICE PLATE", 1}, {DB_PART, "END PLATE", 0},
                 {DB_PART, "LUG", 0},          {DB_PART, "GUSSET", 1},       {DB_SCREW, "", 0},
                 {DB_WELDING, "", 0},          {DB_FITTING, "", 0}};
    for (const auto& [type, name, which] : cases) {
        const std::string what = name + std::to_string(type);
        Play("objects " + IdOf(type, name, which) + "\naction DeleteSelected");
        const std::string left = All();
        EXPECT_NE(left, whole) << what;
        ChangeParts(Ids(DB_PART, "COLUMN"), "profile HEA450");
        EXPECT_EQ(All(), left) << what << ": heavier columns";
        ChangeParts(Ids(DB_PART, "BEAM"), "profile HEA400");
        EXPECT_EQ(All(), left) << what << ": heavier beams";
        Move(Ids(DB_PART, "BEAM"), "dz 100");
        EXPECT_EQ(All(), left) << what << ": higher beams";
        for (int i = 0; i < 4; ++i) Play("action Undo");
        EXPECT_EQ(All(), whole) << what << ": undone";
    }
}

TEST_F(HandChanges, WhatIsDeletedStaysAwayInCopiesAndStoredModelsUntilTheDialogIsAppliedAnew) {
    Columns("HEA400", 0, 3600, "0,0 6000,0");
    Beams("BEAM", "HEA300", "0,0,3000 3000,0,3000 3000,0,3000 6000,0,3000");
    Connect();
    Play("objects " + IdOf(DB_PART, "SPLICE PLATE") + "\naction DeleteSelected");
    const std::vector<int> left = Heights(DB_PART, "SPLICE PLATE");
    ASSERT_EQ(left.size(), 1u);
    Play(
        "action SelectAll\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dy 5000\nset Copy no_of_copies 1\n"
        "push Copy dia_copy_apply\npush Copy dia_copy_ok\naction SelectAll\naction CopyMirror\nset Copy/mirror x0 0\n"
        "set Copy/mirror y0 8000\nset Copy/mirror angle 0\npush Copy/mirror dia_copy_mirror_apply\npush Copy/mirror dia_copy_mirror_ok");
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    Move(Ids(DB_PART, "BEAM"), "dz 10");
    ChangeParts(Ids(DB_PART, "BEAM"), "material S275JR");
    EXPECT_EQ(Heights(DB_PART, "SPLICE PLATE"), std::vector(4, left[0] + 10));

    const auto isSplice = [](int joint) { return Db().Get<db_joint_c_tag>(joint)->joint_no == 33; };
    const std::vector<int> joints = Db().Ids(DB_JOINT);
    Play("objects " + std::to_string(*std::ranges::find_if(joints, isSplice)) +
         "\naction acmd_display_selected_object_dialog\npush joint_33 modify_button");
    EXPECT_EQ(Heights(DB_PART, "SPLICE PLATE").size(), 5u);
}

TEST_F(HandChanges, ADeletedBasePlateStaysAwayAndLeavesNoWarning) {
    Columns("HEA400", 0, 3600, "0,0");
    Play("action \"Detail 1101\"\npick \"View_01 window_1\" 190 0 2000\nkeyin 0,0,0\naction Interrupt");
    Play("objects" + Ids(DB_PART, "BASE PLATE") + "\naction DeleteSelected");
    ChangeParts(Ids(DB_PART, "COLUMN"), "profile HEB300");
    EXPECT_EQ(Ids(DB_PART), Ids(DB_PART, "COLUMN"));
    EXPECT_EQ(Ids(DB_SCREW) + Ids(DB_WELDING), "");
    Components();
}

TEST_F(HandChanges, AWarningGoesWithWhatItWasAbout) {
    LieInTheMiddle();
    Columns("HEB240", 0, 6000, "0,0");
    Beams("BEAM", "IPE300", "0,0,3000 3000,0,3000");
    const auto apply = [](const std::string& value) {
        Play("toolproperties qz_joint_icon_menu1 \"Joint 101\"\nset joint_101 lwd \"" + value + "\"\npush joint_101 OK_button");
    };
    apply("50");
    Play("action \"Joint 101\"");
    system.Run("acmd_create_joint", "", {"obj#" + IdOf(DB_PART, "COLUMN"), "obj#" + IdOf(DB_PART, "BEAM")});
    Play("action Interrupt");
    apply("");
    const int joint = Db().Ids(DB_JOINT).at(0);
    ASSERT_NE(model::objects::ReasonOfStatus(joint), "");
    Play("objects" + Ids(DB_SCREW) + "\naction DeleteSelected");
    EXPECT_EQ(model::objects::ReasonOfStatus(joint), "");
}

TEST_F(HandChanges, TheEndOfABeamIsClickedInAPlanThoughItsConnectionLiesThere) {
    Beams("EDGE", "IPE300", "0,0,3000 0,3000,3000 4000,0,3000 4000,3000,3000");
    Beams("JOIST", "IPE300", "0,1500,3000 4000,1500,3000");
    Connect();
    Play("plan\nobjects" + Ids(DB_PART, "JOIST") + "\npick \"View_02 window_1\" 4000 1500 3000\naction MoveTranslate\n" +
         "push Move dia_move_clear\nset Move dx -10\npush Move dia_move_apply\npush Move dia_move_ok");
    const std::vector<Vector_c> ends = io_get_point_list(std::stoi(Ids(DB_PART, "JOIST")));
    EXPECT_NEAR(ends.front().x, 0, 0.01);
    EXPECT_NEAR(ends.back().x, 3990, 0.01);
}

TEST_F(HandChanges, APostGoesOnStandingOnTheChequerPlateThatIsMovedWithItsBeam) {
    Play(
        "action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok\naction ContourPlateProperties\n"
        "set contour_plate_dialog profile PL6\nset contour_plate_dialog position_depth Front\npush contour_plate_dialog ok");
    Beams("JOIST", "IPE160", "0,0,1000 3000,0,1000");
    Play("action CreateContourPlate");
    Type("0,-500,1000 3000,-500,1000 3000,500,1000 0,500,1000 0,-500,1000");
    Columns("SHS40*4", 1006, 3000, "1500,0");
    Connect();
    const std::string joist = " " + std::to_string(Db().Ids(DB_PART)[0]), plate = " " + std::to_string(Db().Ids(DB_PART)[1]);
    const auto expectFootAt = [&](int height, const char* after) {
        EXPECT_EQ(Heights(DB_PART, "END PLATE"), std::vector{height + 6}) << after;
        EXPECT_EQ(models().GetConnection(Db().Ids(DB_SCREW).at(0)).parts.size(), 3u) << after;
        EXPECT_EQ(Clashes(), "") << after;
    };
    expectFootAt(1000, "drawn");
    Move(joist + plate, "dz -250");
    expectFootAt(750, "both lower");
    Move(joist + plate, "dz 350");
    expectFootAt(1100, "both higher than the foot was drawn");
    Move(plate, "dz -200");
    Move(joist, "dz -200");
    expectFootAt(900, "the plate first");
    Move(joist, "dz 100");
    Move(plate, "dz 100");
    expectFootAt(1000, "the beam first");
    ChangeParts(joist, "value_position_depth 150");
    Play("objects" + plate + "\naction ContourPlateProperties\nset contour_plate_dialog value_position_depth -150\n" +
         "push contour_plate_dialog modify\npush contour_plate_dialog cancel");
    expectFootAt(850, "by their dialogs");
}

TEST_F(HandChanges, DiagonalsAndPostsOfAGirderFollowItsChordInTheirPlane) {
    LieInTheMiddle();
    Beams("CHORD", "HEA200", "0,0,1000 7000,0,1000 0,0,3000 7000,0,3000");
    Beams("WEB", "SHS80*5",
          "1750,0,1000 1750,0,3000 3500,0,1000 3500,0,3000 5250,0,1000 5250,0,3000 1750,0,1000 3500,0,3000 3500,0,1000 5250,0,3000");
    Connect();
    const std::string upper = IdOf(DB_PART, "CHORD", 1), lower = IdOf(DB_PART, "CHORD");
    const auto websFrom = [](double Vector_c::*axis) {
        std::vector<std::pair<int, int>> ends;
        for (const int id : Db().Ids(DB_PART))
            if (Db().Get<db_part_s>(id)->name == "WEB")
                ends.emplace_back(std::lround(models().GetAxisPoints(id).front().*axis),
                                  std::lround(models().GetAxisPoints(id).back().*axis));
        return ends;
    };
    const auto along = websFrom(&Vector_c::x);
    const auto expectBetween = [&](int low, int high, const char* after) {
        EXPECT_EQ(websFrom(&Vector_c::z), std::vector(5, std::pair(low, high))) << after;
        EXPECT_EQ(websFrom(&Vector_c::x), along) << after;
        Components();
    };
    Move(" " + upper, "dz 400");
    expectBetween(1000, 3400, "moved");
    ChangeParts(" " + lower, "value_position_depth -300");
    expectBetween(700, 3400, "by its dialog");
    Move(" " + upper, "dx 50");
    expectBetween(700, 3400, "along itself");
    Move(Ids(DB_PART), "dz 100");
    expectBetween(800, 3500, "the whole girder");
    EXPECT_EQ(Clashes(), "");
}
