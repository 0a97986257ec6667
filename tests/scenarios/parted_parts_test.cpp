// A change that takes apart what belongs together, or puts parts into each other, says so.

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "support/steps.h"
#include "support/told.h"

namespace {

// Draws small models by script, changes them through the grid, dialogs, moves, copies or
// deletions, and looks in the text that Told returns for the words that name the parts concerned.
// After those words come a count and the names, as in "1. COLUMN, BEAM". Many tests also make a
// like change that must stay without the message. A grid made by MakeMagnetic takes parts along
// when Type gives it new bays. Where a test loops over cases, an undo mostly puts the model back,
// because the ids are read once, before the loop.
class PartedParts : public Steps {
protected:
    static constexpr const char* Parted = "stand apart, or in each other: ";

    static void MakeMagnetic(const std::string& bays) {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1"});
        Type(bays);
    }
    // The text holds a start and then distances: "0 6000 6000" puts lines at 0, 6000 and 12000,
    // and "0 7000 6000" then moves the last two, to 7000 and 13000. The answer stands before the
    // push that raises its question.
    static std::string Type(const std::string& bays) {
        return Told("set dia_grid_dialog dia_grid_xcoord \"" + bays + "\"\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify");
    }
    // Points are written with colons here, not with commas as after keyin. Profile and depth
    // aren't given, so a test that needs certain ones sets them in part_attrib before.
    static void Beam(const std::string& from, const std::string& to) {
        Do({"run acmd_create_part_by_two_points beam pos#" + from + ";" + to});
    }
};

struct Torn_s {
    std::string parts;
    // A place in the list of part ids, in the order drawn; -1 locks nothing.
    int locked;  // it stays while the rest goes on
    std::string bays, told;
};
class TornParts : public PartedParts, public testing::WithParamInterface<Torn_s> {};

// Pieces of script to be joined: post ends with a line break so that a further command can follow,
// and beam ends just where its two points are to be added.
const std::string post =
                      "action ColumnProperties\nset column_attrib top 2500\npush column_attrib ok\naction CreateColumn\nkeyin 6000,0\n"
                      "action Interrupt\n",
                  beam = "run acmd_create_part_by_two_points beam pos#";

}  // namespace

TEST_P(TornParts, AreNamed) {
    const auto& [parts, locked, bays, words] = GetParam();
    MakeMagnetic("0 6000 6000");
    Play(parts);
    if (locked >= 0) {
        models().LockObject(productmodel::Structural().ObjectIds(DB_PART).at(size_t(locked)));
        Do({"answer \"Some objects are locked\" 1"});
    }
    const std::string told = Type(bays);
    EXPECT_NE(told.find(words), told.npos) << told;
}

// The lines start at 0, 6000 and 12000. First, the post goes with its line to 7000 while the
// locked beam still ends at 6000. Second, the post goes to 9900, the middle of a beam from 9600 to
// 10200 that runs at 1800, below the post's top. Third, the post is locked at 6000 and the line
// takes the end of the second beam to 7000, while the first beam still passes over the post.
INSTANTIATE_TEST_SUITE_P(ByGrid, TornParts,
                         testing::Values(Torn_s{post + beam + "0:0:2500;6000:0:2500", 1, "0 7000 6000",
                                                "in each other: 1. COLUMN, BEAM"},  // the post leaves the beam's end
                                         Torn_s{post + beam + "9600:0:1800;10200:0:1800", -1, "0 9900 2100",
                                                "in each other: 1. COLUMN, BEAM"},  // it stands in the middle of that
                                         Torn_s{post + beam + "0:0:2800;12000:0:2800\n" + beam + "6000:0:2800;6000:4000:2800", 0,
                                                "0 7000 6000",  // still under the first beam, but no longer where the second one ends
                                                "may still touch it: 1. COLUMN, BEAM"}));

TEST_F(PartedParts, SmallShiftsShareTheLastLineOfTheirGroup) {
    MakeMagnetic("0 6000 6000");
    Play(post + "action CreateColumn\nkeyin 12000,0\naction Interrupt\n" + beam + "0:0:2500;6000:0:2500\n" + beam +
         "12000:3000:2500;12000:0:2500");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // The two columns are drawn first, so places 2 and 3 are the beams. They stay while the lines
    // go to 6010 and 12510: one column leaves its beam by 10 and falls under the closing "less
    // than 20", the other by 510 and gets a line with its place.
    for (const size_t stays : {2, 3}) models().LockObject(parts.at(stays));
    Do({"answer \"Some objects are locked\" 1"});
    Type("0 6010 6500");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "\n          1 BEAM, COLUMN: 3/A/+0-+3600\n          1 by less than 20: BEAM, COLUMN\n",
                        Told("show grid_changes"));
}

TEST_F(PartedParts, APileIsNamedThatStandsMoreThanHalfBesideItsCap) {
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 2000*1000", "set diaConcretePadFooting top 0",
        "set diaConcretePadFooting bottom -800", "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 6000,5000",
        "action Interrupt", "action ConcreteColumnProperties", "set diaConcreteColumn name PILE", "set diaConcreteColumn profile D400",
        "set diaConcreteColumn top -800", "set diaConcreteColumn bottom -1800", "push diaConcreteColumn ok", "action CreateConcreteColumn",
        "answer \"outside work area\" 1", "keyin 5400,5000", "action Interrupt"});
    const std::string pile = std::to_string(models().db_last_object_id(DB_PART));
    // The cap reaches from x 5000 to 7000; the pile is 400 thick and starts at 5400. By 380 it
    // comes to 5020, with 180 of its 400 outside, and isn't named. The second case goes on from
    // there without an undo, to 4950, where 250 are outside.
    for (const auto& [dx, isNamed] : {std::pair("-380", false), {"-70", true}}) {
        const std::string told = Told("objects " + pile + "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx " + dx +
                                      "\npush Move dia_move_apply\npush Move dia_move_ok");
        EXPECT_EQ(told.find(Parted + std::string("1. PILE, FOOTING")) != told.npos, isNamed) << dx << ": " << told;
    }
}

TEST_F(PartedParts, WhatComesToStandInOthersIsNamedWhateverHasMovedIt) {
    const auto connect = [](const std::string& parts) {
        Do({"objects " + parts, "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    };
    const auto beam = [](const std::string& name, const std::string& profile, const std::string& depth, const std::string& from,
                         const std::string& to) {
        Do({"action PartProperties", "set part_attrib name " + name, "set part_attrib profile " + profile,
            "set part_attrib position_depth " + depth, "push part_attrib ok", "action CreateBeam", "keyin !" + from, "keyin !" + to,
            "action Interrupt"});
        return std::to_string(models().db_last_object_id(DB_PART));
    };
    Do({"action ColumnProperties", "set column_attrib profile HEA200", "set column_attrib top 3000", "push column_attrib ok",
        "action CreateColumn", "keyin !0,0,0", "keyin !20000,0,0", "action Interrupt", "action ConcreteSlabProperties",
        "set diaConcreteSlab profile 200", "push diaConcreteSlab ok", "action CreateConcreteSlab"});
    // The notch is 200 wide and 105 deep. An HEA200 is 200 wide and 190 deep, so it reaches 100 or
    // 95 from its axis and fits. An HEA300 reaches about 150 and runs into the slab; an HEA180 has
    // more room than before. The first corner comes again at the end to close the outline.
    for (const char* corner : {"-2000,0", "-100,0", "-100,105", "100,105", "100,0", "2000,0", "2000,3000", "-2000,3000", "-2000,0"})
        Do({std::string("keyin !") + corner + ",1000"});  // notched round the column
    Do({"action Interrupt"});
    const Ids_t columns = productmodel::Structural().ObjectIds(DB_PART);
    // The girder hangs below 3000, so its underside is at 2700, and the pipe's top is at 2650: a
    // gap of 50. Girder down by 100 or pipe up by 100 puts them into each other; pipe down
    // doesn't. A copy 20 below the pipe, which is 100 thick, sits in the pipe itself.
    const std::string column = std::to_string(columns.at(0)), girder = beam("GIRDER", "IPE300", "Behind", "0,6000,3000", "6000,6000,3000"),
                      pipe = beam("PIPE", "D100", "Middle", "3000,5000,2600", "3000,7000,2600"),
                      rafter = beam("RAFTER", "IPE300", "Behind", "10000,0,3000", "10000,6000,3000");
    connect(rafter + ' ' + beam("PURLIN", "IPE160", "Front", "8000,3000,3000", "12000,3000,3000"));
    // The purlin lies on the rafter from 3000 to 3160, and the duct's underside is at 3300. The
    // duct passes at x 11500, away from the rafter at 10000, so when the rafter is raised by 250
    // it is the connected purlin, then up to 3410, that meets it.
    beam("DUCT", "D200", "Middle", "11500,0,3400", "11500,6000,3400");
    connect(std::to_string(columns.at(1)) + ' ' + beam("TIE", "IPE300", "Behind", "20000,0,2500", "25000,0,2500"));
    // Taken right after the tie is connected, while its joint is the last one in the list.
    const std::string joint = std::to_string(productmodel::Structural().ObjectIds(DB_JOINT).back());
    // The rod passes at height 2120, below the tie's underside at 2200. In the last case it is the
    // end plate that meets it, once 500 is set in the joint.
    beam("ROD", "D20", "Middle", "20108,-1000,2120", "20108,1000,2120");

    // Gives script that starts with a line break, since it is put behind the ids of the selected
    // objects. The dialog's name decides which action opens it: column_attrib the one for columns,
    // another name the one for parts.
    const auto modify = [](const std::string& dialog, const std::string& value) {
        return "\naction " + std::string(dialog == "column_attrib" ? "ColumnProperties" : "PartProperties") + "\npush " + dialog +
               " get\npush " + dialog + " all_values\nset " + dialog + ' ' + value + "\npush " + dialog + " modify\npush " + dialog +
               " cancel";
    };
    const auto by = [](const std::string& how, const std::string& dz) {
        // The beginning shared by three lines: for Move it is "push Move dia_move_", to which
        // clear, apply and ok are added. Clearing comes before dz is set, so that no distance of
        // an earlier case is left.
        const std::string end = "\npush " + how + " dia_" + (how == "Move" ? "move_" : "copy_");
        return "\naction " + how + "Translate" + end + "clear\nset " + how + " dz " + dz + end + "apply" + end + "ok";
    };
    const struct {
        std::string change, named;
    } cases[] = {{column + modify("column_attrib", "profile HEA300"), "1. COLUMN, SLAB"},
                 {column + modify("column_attrib", "profile HEA180"), ""},
                 {girder + modify("part_attrib", "value_position_depth 100"), "1. GIRDER, PIPE"},
                 {pipe + by("Move", "100"), "1. PIPE, GIRDER"},
                 {pipe + by("Move", "-100"), ""},
                 {pipe + by("Copy", "200"), "1. PIPE, GIRDER"},
                 {pipe + by("Copy", "-200"), ""},
                 {pipe + by("Copy", "-20"), "1. PIPE, PIPE"},                                       // nobody sees that there are two
                 {rafter + modify("part_attrib", "value_position_depth -250"), "1. PURLIN, DUCT"},  // which has gone along
                 {joint + "\naction acmd_display_selected_object_dialog\nset joint_101 hpl1 500\npush joint_101 modify_button",
                  "1. END PLATE, ROD"}};
    for (const auto& [change, named] : cases) {
        const std::string told = Told("objects " + change);
        // For a case without names this looks for an empty string, which is found in any text, so
        // the check passes. The next line then does the work and demands that the message is
        // absent.
        EXPECT_NE(told.find(named.empty() ? "" : Parted + named), told.npos) << change << told;
        EXPECT_EQ(told.find(Parted) != told.npos, !named.empty()) << change << told;
        // The undo gives the next case the model as drawn, without the copies, and must itself
        // tell nothing.
        EXPECT_EQ(Told("action Undo"), "");
    }
}

TEST_F(PartedParts, ThoseThatHaveComeToMeetAreNotNamed) {
    Play(
        "action ConcreteBeamProperties\nset diaConcreteBeam profile 300*300\nset diaConcreteBeam position_depth Behind\n"
        "push diaConcreteBeam ok\naction CreateConcreteBeam\nkeyin 0,-1000,300\nkeyin 0,1000,300\naction ConcretePanelProperties\n"
        "set diaConcretePanel profile 2400*350\npush diaConcretePanel ok\naction CreateConcretePanel\nkeyin 175,0,0\nkeyin 4000,0,0\n"
        "keyin 4000,0,0\naction Interrupt");
    Play("objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).front()) +
         "\naction ConcreteBeamProperties\npush diaConcreteBeam get");
    const auto isTold = [](const std::string& change) { return Told(change).find(Parted) != std::string::npos; };
    // The beam's face is at 150, half of 300, and the wall starts at 175. With 350 the face comes
    // to 175 and the two touch, which is no parting.
    EXPECT_FALSE(isTold("set diaConcreteBeam profile 300*350\npush diaConcreteBeam modify")) << "the joint of 25 mm has closed";
    // The beam is still selected and still 350 wide, as the step above isn't undone. It now leaves
    // a wall that it touched.
    EXPECT_TRUE(isTold("action MoveTranslate\npush Move dia_move_clear\nset Move dx -50\npush Move dia_move_apply\npush Move dia_move_ok"));
}

TEST_F(PartedParts, TheTopStepOfAStairIsNamedThatALowerStoreyPutsIntoTheBeamAboveIt) {
    const auto storey = [](const std::string& height) {
        return Told("set dia_grid_dialog dia_grid_zcoord \"0 " + height +
                    "\"\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify");
    };
    MakeMagnetic("0 6000");
    storey("3000");
    Play(
        "action PartProperties\nset part_attrib profile IPE180\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,3000\nkeyin 0,4000,3000");
    Play("action PartProperties\nset part_attrib profile PL240*8\nset part_attrib rotation Top\npush part_attrib ok\naction CreateBeam");
    for (int step = 15; step > 0; --step) {
        // Sixteen risers of 187.5 make up the storey of 3000, so the top step lies at 2812.5. It
        // is drawn first, at x 150, and the others go down from there to x 3090.
        const std::string x = std::to_string(150 + 210 * (15 - step)), z = std::to_string(187.5 * step);
        Do({"keyin " + x + ",1000," + z, "keyin " + x + ",1900," + z});
    }
    Do({"action Interrupt"});
    // The beam comes down to 2850 with its level, to the height of the top step at 2812.5. The
    // IPE180 is 91 wide and reaches x 45; the step is 240 wide and starts at 30, so the two
    // overlap.
    const std::string told = storey("2850");
    EXPECT_NE(told.find(std::string(Parted) + "1. BEAM, BEAM"), told.npos) << told;
    EXPECT_EQ(storey("3000").find(Parted), std::string::npos) << "it is as it was";
}

TEST_F(PartedParts, StairsAreNamedWhoseLastRiserGetsHigherWithTheirFloor) {
    const auto slab = [](const std::string& name, int thickness, const std::vector<std::string>& corners) {
        Play("action ConcreteSlabProperties\nset diaConcreteSlab name " + name + "\nset diaConcreteSlab profile " +
             std::to_string(thickness) + "\nset diaConcreteSlab position_depth Front\npush diaConcreteSlab ok\naction CreateConcreteSlab");
        for (const std::string& corner : corners) Do({"keyin !" + corner});
        Do({"keyin !" + corners[0], "action Interrupt"});
    };
    slab("FLOOR", 200, {"0,1080,700", "6000,1080,700", "6000,4000,700", "0,4000,700"});  // five risers of 180 below its top
    // An outline drawn upright in the plane x = 500: four steps of 180 up to 720, each 270 long,
    // ending at y 1080 where the floor begins. The floor's top is at 900, so the last riser is 180
    // too.
    slab("FLIGHT", 1200,
         {"500,0,0", "500,0,180", "500,270,180", "500,270,360", "500,540,360", "500,540,540", "500,810,540", "500,810,720", "500,1080,720",
          "500,1080,500", "500,300,0"});
    Play(
        "action PartProperties\nset part_attrib name TREAD\nset part_attrib profile PL240*8\nset part_attrib rotation Top\npush "
        "part_attrib ok\naction CreateBeam");
    // A second stair of separate treads, away from the flight but at the same four heights, each
    // in the middle of its step: y 135, 405, 675 and 945.
    for (int step = 1; step < 5; ++step) {
        const std::string place = std::to_string(270 * step - 135) + ',' + std::to_string(180 * step);
        Do({"keyin !4000," + place, "keyin !5000," + place});
    }
    Do({"action Interrupt", "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).front()),
        "action ConcreteSlabProperties", "push diaConcreteSlab get"});
    const auto told = [](const std::string& change) { return Told("set diaConcreteSlab " + change + "\npush diaConcreteSlab modify"); };
    const std::string words = "no longer all as high: ";
    // A floor of 250 has its top at 950, which makes the last riser 230 above risers of 180. The
    // three changes build on each other: 200 brings the top back to 900, and the new name then
    // changes no height.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, words + "2. FLIGHT, ", told("profile 250"));
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, words, told("profile 200")) << "even again";
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, words, told("name DECK"));
}

TEST_F(PartedParts, OpeningsOfAnotherWidthAreNamed) {
    const std::string wall = "action CreateConcretePanel\nkeyin ";
    MakeMagnetic("0 6000 2000 4000");
    Play("action ConcretePanelProperties\nset diaConcretePanel profile 2700*200\npush diaConcretePanel ok\n" + wall +
         "0,0,0\nkeyin 6000,0,0\nkeyin 6000,0,0\naction Interrupt\n" + wall +
         "8000,0,0\nkeyin 12000,0,0\nkeyin 12000,0,0\naction Interrupt");
    // The lines go to 6000, 8500 and 12000. The empty bay itself is typed as 2500, so the wider
    // opening is what was asked for and isn't named.
    const std::string ofOpenBay = Type("0 6000 2500 3500");
    EXPECT_EQ(ofOpenBay.find("Openings between walls"), ofOpenBay.npos) << ofOpenBay;
    Type("0 6000 2000 4000");
    Do({"answer \"Some objects are locked\" 1"});
    // Now the bay keeps its 2000, with lines at 6500 and 8500, but the second wall is locked and
    // still begins at 8000. The first one ends at 6500, which leaves an opening of 1500 that
    // nobody has typed.
    models().LockObject(productmodel::Structural().ObjectIds(DB_PART).back());
    const std::string words = "Openings between walls have another width now: 1. PANEL, PANEL", told = Type("0 6500 2000 3500");
    EXPECT_NE(told.find(words), told.npos) << told;
}

TEST_F(PartedParts, BeamsThatComeToLieAcrossAnOpeningAreNamed) {
    MakeMagnetic("0 6000 6000");
    Beam("6000:0:3400", "6000:5000:3400");
    Beam("9000:0:3400", "9000:5000:3400");  // in the middle of the bay, where it stays
    Beam("12000:0:3400", "12000:5000:3400");
    Play(
        "action ConcreteSlabProperties\nset diaConcreteSlab profile 200\nset diaConcreteSlab position_depth Behind\n"
        "push diaConcreteSlab ok\naction CreateConcreteSlab\nkeyin 0,0,3600\nkeyin 12000,0,3600\nkeyin 12000,5000,3600\n"
        "keyin 0,5000,3600\nkeyin 0,0,3600\naction Interrupt");
    Do({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(productmodel::Structural().ObjectIds(DB_PART).back()) +
        " posc#6200:1000:3600;8800:1000:3600;8800:4000:3600;6200:4000:3600"});
    // The second line goes to 6600 and the third stays at 12000, so the beam at 6000 comes to lie
    // under the opening, which spans x 6200 to 8800. narrower is set before back, as the variables
    // of one declaration are set from left to right, and back has to start from that state.
    const std::string words = "These lie across an opening now: 1. BEAM, SLAB", narrower = Type("0 6600 5400"), back = Type("0 6000 6000");
    EXPECT_NE(narrower.find(words), narrower.npos) << narrower;
    EXPECT_EQ(back.find("across an opening"), back.npos) << back;
}

TEST_F(PartedParts, WhoTypesHeightsInPlaceOfDistancesIsToldAlsoInAScript) {
    const auto type = [](const std::string& levels) {
        return Told("set dia_grid_dialog dia_grid_zcoord \"" + levels +
                    "\"\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify");
    };
    Do({"action SelectAll", "action CreateGrid"});
    // Levels are read as distances too: -1000, -500, 0 and 3000 give -1000, -1500, -1500 and 1500,
    // where the 0 makes two lines fall together. The second text gives -1000, 0 and 3000, all
    // apart.
    EXPECT_NE(type("-1000 -500 0 3000").find("Two lines of the grid coincide"), std::string::npos);
    EXPECT_EQ(type("-1000 1000 3000").find("coincide"), std::string::npos);
}

TEST_F(PartedParts, AnOpeningThatComesToLieOverABeamIsNamedWhateverHasMoved) {
    Do({"action PartProperties", "set part_attrib profile IPE270", "set part_attrib position_depth Behind", "push part_attrib ok"});
    Beam("1500:2000:3000", "3500:2000:3000");
    Beam("1500:5000:3000", "3500:5000:3000");
    const std::string trimmer = std::to_string(models().db_last_object_id(DB_PART));
    Play(
        "action ConcreteSlabProperties\nset diaConcreteSlab profile 150\nset diaConcreteSlab position_depth Front\n"
        "push diaConcreteSlab ok\naction CreateConcreteSlab\nkeyin 0,0,3000\nkeyin 5000,0,3000\nkeyin 5000,7000,3000\n"
        "keyin 0,7000,3000\nkeyin 0,0,3000\naction Interrupt");
    const std::string slab = std::to_string(models().db_last_object_id(DB_PART)), words = "These lie across an opening now: 1. BEAM, SLAB";
    const auto cut = [&slab](const std::string& from, const std::string& to) {
        return Told("run acmd_create_cut_with_polygon \"\" obj#" + slab + " posc#1650:" + from + ":3000;3350:" + from + ":3000;3350:" + to +
                    ":3000;1650:" + to + ":3000");
    };
    // The IPE270 is 135 wide, so the beam at 2000 reaches to 2067.5, which is 17.5 past the
    // opening's edge at 2050. At 4950 it is the same from the other side.
    EXPECT_EQ(cut("2050", "4950"), "") << "the trimmers still carry its edges";
    // Read before the next cut, while this opening is the last one of its type.
    const std::string opening = std::to_string(models().db_last_object_id(DB_ANTIMATERIAL));
    const auto move = [](const std::string& what, const std::string& by) {
        return Told("objects " + what + "\naction MoveTranslate\npush Move dia_move_clear\nset Move dy " + by +
                    "\npush Move dia_move_apply\npush Move dia_move_ok");
    };
    const auto expectNamed = [&words](const std::string& told) {
        EXPECT_NE(told.find(words), told.npos) << told;
        EXPECT_EQ(Told("action Undo"), "");
    };
    // Four ways to the same message: the opening goes to 2450 to 5350, the trimmer goes to 4600,
    // the trimmer is set aside by its position in the plane, or a second opening is cut over it.
    // expectNamed undoes each, so all start from the trimmer at 5000.
    expectNamed(move(opening, "400"));
    expectNamed(move(trimmer, "-400"));
    expectNamed(Told("objects " + trimmer +
                     "\naction PartProperties\npush part_attrib get\npush part_attrib all_values\n"
                     "set part_attrib position_plane Right\nset part_attrib value_position_plane 400\npush part_attrib modify\npush "
                     "part_attrib cancel"));
    expectNamed(cut("4500", "6500"));
    // The opening goes along with its slab, so its far edge comes to 5350 and the trimmer to 5400:
    // they lie to each other as before.
    EXPECT_EQ(move(slab + ' ' + trimmer, "400").find("across an opening"), std::string::npos);
}

TEST_F(PartedParts, BeamsAlongTheEdgesOfAnOpeningThatMovesWithThemLieAsBefore) {
    MakeMagnetic("0 8534.4 7620");
    Beam("9753.6:0:4267.2", "9753.6:5000:4267.2");
    Beam("15240:0:4267.2", "15240:5000:4267.2");
    Play(
        "action ConcreteSlabProperties\nset diaConcreteSlab profile 140\nset diaConcreteSlab position_depth Front\n"
        "push diaConcreteSlab ok\naction CreateConcreteSlab\nkeyin 0,0,4267.2\nkeyin 16154.4,0,4267.2\nkeyin 16154.4,5000,4267.2\n"
        "keyin 0,5000,4267.2\nkeyin 0,0,4267.2\naction Interrupt");
    Do({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(productmodel::Structural().ObjectIds(DB_PART).back()) +
        " posc#9753.6:1000:4267.2;15240:1000:4267.2;15240:4000:4267.2;9753.6:4000:4267.2"});
    // The second bay keeps its 7620, so both its lines go by the same amount, 609.6 back in the
    // first round. The beams and the opening's edges share the x values 9753.6 and 15240 in that
    // bay and have to shift alike, also by an uneven 534.3 in the last round.
    for (const char* bays : {"0 7924.8 7620", "0 8534.4 7620", "0 8000.1 7620"}) {
        const std::string told = Type(bays);
        EXPECT_EQ(told.find("across an opening"), told.npos) << told;
    }
}

TEST_F(PartedParts, BeamsAndPostsWhoseSupportGoesAreNamed) {
    const std::string move = "action MoveTranslate\nset Move dx 500\npush Move dia_move_apply\npush Move dia_move_ok",
                      copy = "action CopyTranslate\nset Copy dx 500\npush Copy dia_copy_apply\npush Copy dia_copy_ok";
    Play(
        "action CreateColumn\nkeyin 0,0\nkeyin 6000,0\naction Interrupt\naction PadFootingProperties\n"
        "set diaConcretePadFooting profile 800*800\nset diaConcretePadFooting top 0\nset diaConcretePadFooting bottom -500\n"
        "push diaConcretePadFooting ok\naction CreatePadFooting\nkeyin 6000,0\naction Interrupt");
    Beam("0:0:3000", "6000:0:3000");
    Beam("6000:0:3000", "6000:5000:3000");
    Beam("0:9000:3000", "6000:9000:3000");  // on nothing that is drawn
    Play(
        "action ContourPlateProperties\nset contour_plate_dialog position_depth Front\npush contour_plate_dialog ok\n"
        "action CreateContourPlate\nkeyin 0,8000,3000\nkeyin 6000,8000,3000\nkeyin 6000,9000,3000\nkeyin 0,9000,3000\n"
        "keyin 0,8000,3000\naction Interrupt");
    // Places in parts, so the order has to be that in which the parts are drawn above.
    enum { First, Second, Footing, Girder, Joist, Edge, Deck };
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // hanging is what must follow the words of the message; empty means no message. Without the
    // second column, the girder that ends there and the joist that starts there are named, but not
    // the beam at y 9000, which had nothing under it before either. The footing reaches 400 from
    // its middle, so a column shifted by 500 without it stands beside it.
    const struct {
        std::vector<int> selected;
        std::string change, hanging;
    } cases[] = {{{Second}, "action DeleteSelected", "2. BEAM, 1-2/A/+3600; BEAM, 2/A-B/+3600"},
                 {{Second, Girder, Joist}, "action DeleteSelected", ""},
                 {{Joist}, "action DeleteSelected", ""},  // the girder still lies on its columns
                 {{Footing}, "action DeleteSelected", "1. COLUMN"},
                 {{Deck}, "action DeleteSelected", ""},
                 {{First}, move, "1. BEAM"},
                 {{Second, Girder, Joist}, move, "1. COLUMN"},  // off its footing
                 {{First, Second, Girder, Joist, Footing}, move, ""},
                 {{First, Second}, copy, "1. COLUMN"},  // the first one stands on nothing that is drawn
                 {{Second, Footing}, copy, ""}};
    for (const auto& [selected, change, hanging] : cases) {
        std::string objects = "objects";
        for (const int part : selected) objects += ' ' + std::to_string(parts.at(size_t(part)));
        Do({objects});
        const std::string words = "Nothing holds these any more where they end: ", told = Told(change);
        EXPECT_NE(told.find(hanging.empty() ? "" : words + hanging), told.npos) << told;
        EXPECT_EQ(told.find(words) != told.npos, !hanging.empty()) << told;
        Do({"action Undo"});
    }
}

TEST_F(PartedParts, AGirderThatReachesOutOverItsColumnsIsNamedWithoutThemAndWhatHangsFromItWithoutIt) {
    Do({"action ColumnProperties",
        "set column_attrib profile HEA200",
        "set column_attrib top 5400",
        "push column_attrib apply",
        "action CreateColumn",
        "keyin 0,0",
        "keyin 8000,0",
        "action Interrupt",
        "set column_attrib name HANGER",
        "set column_attrib profile HEA120",
        "set column_attrib bottom 2000",
        "push column_attrib ok",
        "action CreateColumn",
        "keyin 2500,0",
        "keyin 5500,0",
        "action Interrupt",
        "action PartProperties",
        "set part_attrib profile IPE300",
        "set part_attrib position_depth Behind",
        "push part_attrib ok"});
    // The girder lies from 5400 to 5700 on the columns and reaches 400 past them. The hangers end
    // at its underside, and the beam below ends at the hangers.
    Beam("-400:0:5700", "8400:0:5700");
    Beam("2500:0:2300", "5500:0:2300");
    Beam("-200:0:5700", "-200:1500:5700");  // beyond the column, where the girder carries it
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    enum { First, Second, Hanger, OtherHanger, Girder, Hung, Carried };
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // Without one column or both, the girder is named once, not once for each end. Without the
    // girder the two hangers are named, but not the beam between them, whose hangers are still
    // there. Taking that beam away names nobody, as a hanger is held at its top.
    const struct {
        std::vector<int> deleted;
        std::string hanging;
    } cases[] = {{{First}, "1. BEAM"}, {{First, Second}, "1. BEAM"}, {{Girder, Carried}, "2. HANGER"}, {{Hung}, ""}, {{Carried}, ""}};
    for (const auto& [deleted, hanging] : cases) {
        std::string objects = "objects";
        for (const int part : deleted) objects += ' ' + std::to_string(parts.at(size_t(part)));
        Do({objects});
        const std::string words = "Nothing holds these any more where they end: ", told = Told("action DeleteSelected");
        EXPECT_NE(told.find(hanging.empty() ? "" : words + hanging), told.npos) << objects << told;
        EXPECT_EQ(told.find(words) != told.npos, !hanging.empty()) << objects << told;
        Do({"action Undo"});
    }
}

TEST_F(PartedParts, GratingsAreNamedThatNoLongerLieOnTheirGirders) {  // on their flanges, between the webs
    Do({"action PartProperties", "set part_attrib profile HEB500", "set part_attrib position_depth Front", "push part_attrib ok"});
    Beam("0:0:1000", "4000:0:1000");
    Beam("0:1500:1000", "4000:1500:1000");
    // The HEB500 stands on 1000 with its top at 1500, the height of the plates. Their sides at y
    // 20 and 1480 are over the flanges, which reach 150 to each side of 0 and 1500.
    Do({"action ContourPlateProperties", "set contour_plate_dialog profile PL30", "set contour_plate_dialog position_depth Front",
        "push contour_plate_dialog ok", "run acmd_create_polygon_plate \"\" posc#500:20:1500;1500:20:1500;1500:1480:1500;500:1480:1500",
        "run acmd_create_polygon_plate \"\" posc#1500:20:1500;2500:20:1500;2500:1480:1500;1500:1480:1500"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    const std::string girders = std::to_string(parts[0]) + ' ' + std::to_string(parts[1]);
    // The HEB600 has its top at 1600 and the HEA500, which is 490 high, at 1490, so the plates at
    // 1500 are too low or 10 too high. A new name moves nothing.
    const struct {
        const char *field, *value;
        bool isNamed;
    } cases[] = {{"profile", "HEB600", true}, {"profile", "HEA500", true}, {"name", "GIRDER", false}};
    for (const auto& [field, value, isNamed] : cases) {
        Do({"objects " + girders, "action PartProperties", "push part_attrib get", std::string("set part_attrib ") + field + ' ' + value});
        const std::string told = Told("push part_attrib modify");
        EXPECT_EQ(told.find("Nothing holds these any more where they end: 2. ") != told.npos, isNamed) << value << told;
        Do({"push part_attrib cancel", "action Undo"});
    }
}

TEST_F(PartedParts, APurlinDoesntHangFromAColumnThatOnlyStoodBesideIt) {
    Do({"action PartProperties", "set part_attrib profile IPE270", "set part_attrib position_depth Behind", "push part_attrib ok",
        "action ColumnProperties", "set column_attrib profile HEB200", "set column_attrib bottom 0", "set column_attrib top 3600",
        "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 0,6000", "keyin 4000,0", "keyin 4000,6000",
        "action Interrupt"});
    Beam("0:0:2800", "0:6000:2800");
    Beam("4000:0:2800", "4000:6000:2800");
    Do({"action PartProperties", "set part_attrib profile IPE160", "set part_attrib position_depth Front", "push part_attrib ok"});
    // The purlin is 82 wide and so ends at y 5891, 9 beside the HEB200 that begins at 5900. It
    // lies on the beams, not on the columns.
    Beam("0:5850:2800", "4000:5850:2800");
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // The two columns at y 6000. With their top at 2800 they end where the purlin begins, so it
    // loses a neighbour but lies on both beams as before.
    Do({"objects " + std::to_string(parts[1]) + ' ' + std::to_string(parts[3]), "action ColumnProperties", "set column_attrib top 2800"});
    const std::string told = Told("push column_attrib modify");
    EXPECT_EQ(told.find("Nothing holds these any more"), told.npos) << told;
}

TEST_F(PartedParts, AGirderIsNamedWhenAWallOnWhichItLiesGoes) {
    // The girder is 300 high below 3020, so its underside is at 2720, 20 above walls of 2700. It
    // has to count as lying on them in spite of that gap.
    Do({"action ConcretePanelProperties", "set diaConcretePanel profile 2700*240", "push diaConcretePanel ok", "action CreateConcretePanel",
        "keyin 0,0,0", "keyin 0,5000,0", "keyin 0,5000,0", "keyin 6000,0,0", "keyin 6000,5000,0", "keyin 6000,5000,0", "action Interrupt",
        "action PartProperties", "set part_attrib profile IPE300", "set part_attrib position_depth Behind", "push part_attrib ok",
        "action CreateBeam", "keyin -100,3000,3020", "keyin 6100,3000,3020", "action Interrupt"});
    Do({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).front())});
    const std::string told = Told("action DeleteSelected");
    EXPECT_NE(told.find("Nothing holds these any more where they end: 1. BEAM"), told.npos) << told;
}

TEST_F(PartedParts, GirdersUnderAFloorAreNamedWhenTheirColumnGoesAndJoistsWhenTheirGirderDoes) {
    Do({"action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 3600", "push column_attrib ok",
        "action CreateColumn", "keyin 0,0", "keyin 3000,0", "keyin 6000,0", "action Interrupt"});
    Beam("0:0:3600", "3000:0:3600");
    Beam("3000:0:3600", "6000:0:3600");
    Beam("1500:0:3600", "1500:4000:3600");
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
        "action ConcreteSlabProperties", "set diaConcreteSlab position_depth Front", "push diaConcreteSlab ok", "action CreateConcreteSlab",
        "keyin 0,-500,3600", "keyin 6000,-500,3600", "keyin 6000,4000,3600", "keyin 0,4000,3600", "keyin 0,-500,3600", "action Interrupt"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    const std::string words = "Nothing holds these any more where they end: ";
    // The number is a place in parts, and a column's just in the first pair: 1 is the column at
    // 3000, where both girders end, and 3 is the girder from 0 to 3000, on which the joist at 1500
    // ends. The slab above touches them all and must not count as what holds them.
    for (const auto& [column, hanging] : {std::pair(1u, "2. BEAM"), {3u, "1. BEAM"}}) {
        Do({"objects " + std::to_string(parts.at(column))});
        const std::string told = Told("action DeleteSelected");
        EXPECT_NE(told.find(words + hanging), told.npos) << told;
        Do({"action Undo"});
    }
}

TEST_F(PartedParts, ASlopingBeamThatLiesOnOthersDoesntHangFromTheGratingOnIt) {
    const auto drawLike = [](const std::string& profile) {
        Do({"action PartProperties", "set part_attrib profile " + profile, "set part_attrib position_depth Middle", "push part_attrib ok",
            "action CreateBeam"});
    };
    Do({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !8000,0,1000", "keyin !0,1000,0"});
    drawLike("HEA120");
    Do({"keyin 100,-1000,0", "keyin 100,1000,0", "keyin 2870,-1000,0", "keyin 2870,1000,0"});
    drawLike("UPN100");
    // Half the HEA120's height of 114 and half the UPN100's 100 make 107, so the channel lies on
    // the beams. Its top is at 157, where the grating is drawn.
    Do({"keyin 0,0,107", "keyin 3000,0,107", "action Interrupt", "action SelectAll", "action AutoConnection",
        "push diaAutoConnection connect", "push diaAutoConnection close", "action ContourPlateProperties",
        "set contour_plate_dialog profile PL30", "set contour_plate_dialog position_depth Front", "push contour_plate_dialog ok",
        "action CreateContourPlate", "keyin 2001,-25,157", "keyin 2999,-25,157", "keyin 2999,400,157", "keyin 2001,400,157",
        "keyin 2001,-25,157", "action Interrupt", "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).back())});
    const std::string told = Told("action DeleteSelected");
    EXPECT_EQ(told.find("Nothing holds these any more"), told.npos) << told;
    // Puts a level work plane back in place of the one that rises by 1000 over 8000.
    Do({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !8000,0,0", "keyin !0,1000,0"});
}

TEST_F(PartedParts, APurlinIsNamedWhenTheBeamOrTubeOnWhichItLiesGoes) {
    const std::string words = "Nothing holds these any more where they end: ";
    int x = 0;
    // The second text is the top of a chord with its axis at 2900: 75 more for the tube of 150, 80
    // more for the IPE160.
    for (const auto& [chord, top] : {std::pair("SHS150*8", "2975"), {"IPE160", "2980"}}) {
        const std::string from = std::to_string(x), middle = std::to_string(x + 2000), to = std::to_string(x + 4000);
        x += 10000;
        const auto drawLike = [](const std::string& profile, const std::string& depth) {
            Do({"action PartProperties", "set part_attrib profile " + profile, "set part_attrib position_depth " + depth,
                "push part_attrib ok"});
        };
        drawLike(chord, "Middle");
        // The chord at y 2500 is drawn last, so places 0 and 1 are under the purlin's ends and
        // place 2 is under its middle.
        for (const std::string y : {":0", ":5000", ":2500"}) Beam(from + y + ":2900", to + y + ":2900");
        drawLike("IPE200", "Front");
        Beam(middle + ":0:" + top, middle + ":5000:" + top);
        Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        // What the round before left is still in the model, 10000 back in x. The last four ids are
        // this round's: three chords and the purlin.
        parts.erase(parts.begin(), parts.end() - 4);
        Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
            "objects " + std::to_string(parts[2])});
        // The middle chord goes first, and the purlin's ends still lie on the other two, so
        // nothing is told. The chord at 5000 then goes too, without an undo between.
        const std::string ofMiddle = Told("action DeleteSelected");
        EXPECT_EQ(ofMiddle.find(words), ofMiddle.npos) << ofMiddle;
        Do({"objects " + std::to_string(parts[1])});
        const std::string told = Told("action DeleteSelected");
        EXPECT_NE(told.find(words + "1. BEAM"), told.npos) << chord << told;
    }
}

TEST_F(PartedParts, PostsThatStandElsewhereOnTheirFootingAreNamed) {
    MakeMagnetic("0 2000 13000");
    Do({"action CreateColumn", "keyin 0,0", "keyin 2000,0", "action PadFootingProperties", "set diaConcretePadFooting profile 2800*1200",
        "set diaConcretePadFooting top 0", "set diaConcretePadFooting bottom -800", "push diaConcretePadFooting ok",
        "action CreatePadFooting", "keyin 1000,0", "action Interrupt"});
    // The footing is 2800 long around x 1000, and the posts stood at 0 and 2000, each 400 from an
    // end. Now their lines are 2400 apart, and both posts are counted, not just the one whose line
    // has moved.
    const std::string told = Type("0 2400 13000");
    EXPECT_NE(told.find(std::string(Parted) + "2. COLUMN, FOOTING"), told.npos) << told;
}

TEST_F(PartedParts, APostIsNotTakenBackByARafterThatEndsBesideIt) {
    Beam("0:0:4500", "7500:0:6510");
    Beam("15000:0:4500", "7500:0:6510");
    Beam("9250:0:0", "9250:0:5870");
    const int post = productmodel::Structural().ObjectIds(DB_PART).back();
    // The post at 9250 stood under the right rafter. A shift by -2500 brings it to 6750, under the
    // left one, while the right one ends at 7500, beside it. The expect line stands before the
    // push that brings the message.
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "objects " + std::to_string(post),
        "action MoveTranslate", "set Move dx -2500", "expect \"moved apart\"", "push Move dia_move_apply"});
    MakeMagnetic("0 5*7200");
    geometry::Extrema_c box;
    ASSERT_TRUE(models().GetExtrema(post, 0, box));
    EXPECT_LT(box.max.z, 6000) << "it ends under the left rafter";
}
