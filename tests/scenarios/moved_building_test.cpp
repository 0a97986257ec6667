// Whoever changes many parts in one step gets the building that he would have got part by part.

#include <gtest/gtest.h>

#include <regex>
#include <sstream>
#include <string>

#include "support/host_program.h"

namespace {

// Turns a script written in one string into lines. Only a slash with a space on both sides parts
// them, so a path or a mark such as A/1 stays whole: "a / b" becomes two lines, the last also with
// its line end.
std::string lines(std::string script) {
    for (size_t at = 0; (at = script.find(" / ", at)) != std::string::npos;) script.replace(at, 3, "\n");
    return script + '\n';
}

class MovedBuilding : public testing::Test {
protected:
    // Girders on lines 2 and B, with end plates; the one between lines 2 and 3 has holes, and a stiffener beside its middle.
    MovedBuilding() {
        // The weld names its parts by id, obj#132 and obj#139, so commands before it can't be
        // added or removed without changing those numbers. Saving comes last, because After opens
        // the model from its folder.
        const auto made = program.Run(lines(
            "action FileNew / set NewModelDialog ModelNameTextField Frame / push NewModelDialog NewModelOkButton / action SelectAll / "
            "action CreateGrid / set dia_grid_dialog dia_grid_xcoord \"0 6000 7000\" / set dia_grid_dialog dia_grid_ycoord \"0 5000\" / "
            "set dia_grid_dialog dia_grid_zcoord \"0 3600\" / set dia_grid_dialog chkbutMagnetic_1 1 / answer \"New coordinates\" 1 / "
            "push dia_grid_dialog grid_modify / push dia_grid_dialog grid_close / action FitWorkArea / action PartProperties / "
            "set part_attrib profile IPE360 / push part_attrib ok / action CreateBeam / keyin 6000,5000,3600 / keyin 13000,5000,3600 / "
            "action CreateBolts / pick \"View_01 window_1\" 9000 5000 3500 / pick \"View_01 window_1\" 0 0 0 2 / keyin 10000,5000,3600 / "
            "keyin 11000,5000,3600 / action CreateContourPlate / keyin 7000,5010,3300 / keyin 7000,5080,3300 / keyin 7000,5080,3560 / "
            "keyin 7000,5010,3560 / keyin 7000,5010,3300 / action Interrupt / run acmd_create_welding \"\" obj#132 obj#139 / "
            "action CreateColumn / keyin 0,5000 / keyin 6000,5000 / keyin 13000,5000 / action Interrupt / "
            "run acmd_create_part_by_two_points beam pos#0:5000:3600;6000:5000:3600 / "
            "run acmd_create_part_by_two_points beam pos#6000:5000:3600;6000:0:3600 / "
            "run acmd_create_part_by_two_points beam pos#3000:5000:3600;3000:0:3600 / action SelectAll / action AutoConnection / "
            "push diaAutoConnection connect / action acmd_save_model"));
        EXPECT_EQ(made.code, 0) << made.output << made.errors;
    }

    // All parts with their places, lengths and marks. Numbering would name holes without steel and welds without parts.
    std::string After(const std::string& change) {
        // The run ends with discard, so the saved model stays as the fixture made it and one test
        // can compare several changes from the same start.
        const auto told = program.Run(lines(change + " / action SelectAll / action ClashCheckManager / action NumberModified / model / "
                                                     "parts / discard"),
                                      {program.home / "VorskGirdexModels/Frame"});
        EXPECT_EQ(told.code, 0) << change << '\n' << told.output << told.errors;
        // Keeps two kinds of rows: counts such as "2 x ..." and rows whose name is followed by a
        // mark that begins with P\.
        const std::regex row(" *\\d+ x .*|[A-Z ]+ P\\\\.*");
        std::istringstream output(told.output);
        std::string rows;
        // The names of grid places, such as B/2, are overwritten with three blanks, which leaves
        // the columns where they are and takes the names out of the comparison.
        for (std::string line; std::getline(output, line);)
            if (std::regex_match(line, row)) rows += std::regex_replace(line, std::regex("[AB]/\\d"), "   ") + '\n';
        return rows;
    }

    static std::string Grid(const std::string& values) {
        // The present grid is read into the dialog first, so that values which the caller leaves
        // out stay. The answer is given before the push that brings up the question.
        return "action SelectAll / action CreateGrid / push dia_grid_dialog grid_get / " + values +
               " / answer \"New coordinates\" 1 / push dia_grid_dialog grid_modify / push dia_grid_dialog grid_close";
    }

    HostProgram program;
};

// Beginnings of script lines: the caller appends the quoted spacings.
const std::string x = "set dia_grid_dialog dia_grid_xcoord ", y = "set dia_grid_dialog dia_grid_ycoord ";

}  // namespace

TEST_F(MovedBuilding, IsTheSameWhenLinesOfBothDirectionsMoveAtOnce) {
    // The values are spacings: "0 6600 7000" puts lines at 0, 6600 and 13600, where they were at
    // 0, 6000 and 13000.
    const std::string wider = x + "\"0 6600 7000\"", deeper = y + "\"0 5450\"", together = After(Grid(wider + " / " + deeper));
    EXPECT_EQ(together, After(Grid(wider) + " / " + Grid(deeper)));
    EXPECT_EQ(together, After(Grid(deeper) + " / " + Grid(wider)));
    // The stiffener was drawn at x = 7000, y = 5010, z = 3300 and goes along by 600 and 450, to
    // 7600, 5460, 3300.
    EXPECT_TRUE(std::regex_search(together, std::regex("PLATE +P\\S+ +PL20 .* 7600 +5460 +3300"))) << "the stiffener\n" << together;
}

TEST_F(MovedBuilding, GoesWithAllOfItsGrid) {
    const std::string move = "action MoveTranslate / set Move dx 600 / set Move dy 450 / push Move dia_move_apply / push Move dia_move_ok";
    const std::string expected = After("action SelectAll / " + move);
    // Three ways to the same result: another origin, a first spacing other than 0, and the plain
    // move applied to a single object instead of to all.
    for (const std::string& way : {Grid("set dia_grid_dialog dia_grid_x0 600 / set dia_grid_dialog dia_grid_y0 450"),
                                   Grid(x + "\"600 6000 7000\" / " + y + "\"450 5000\""), "objects 107 / " + move})
        EXPECT_EQ(After(way), expected) << way;
}

// A low rail can't be caught in an elevation without the feet of the columns.
TEST(RailAboveFeet, IsCopiedAndDeletedWithoutTheBasePlates) {
    HostProgram program;
    // The list of the model is printed after the copy and again after the deletion, and both
    // checks below search this one output.
    const auto told = program.Run(
        lines("action FileNew / push NewModelDialog NewModelOkButton / action CreateColumn / keyin 0,0 / keyin 6000,0 / "
              "action \"Detail 1101\" / pick \"View_01 window_1\" 0 0 1500 / keyin 0,0,0 / pick \"View_01 window_1\" 6000 0 1500 / "
              "keyin 6000,0,0 / run acmd_create_part_by_two_points beam pos#0:0:500;6000:0:500 / action Interrupt / view3d 0 0 / "
              "drag \"View_02 window_1\" -900 0 -700 6900 0 700 / action CopyTranslate / set Copy dz 1500 / push Copy dia_copy_apply / "
              "model / drag \"View_02 window_1\" -900 0 -700 6900 0 700 / action DeleteSelected / model / discard"));
    // In these patterns a dot stops at the end of a line, while [^]* runs on over line ends, so
    // the pieces must follow one another in this order.
    const auto has = [&](const std::string& piece) { return std::regex_search(told.output, std::regex(piece)); };
    EXPECT_TRUE(has("Not copied.*: (Connection \\d+ .COLUMN \\d+.(, |\n)){2}[^]*2 x BASE PLATE[^]*2 x BEAM .*\n.*2 x COLUMN .* 3580 mm"))
        << told.output << told.errors;
    // The copy lies 1500 mm higher, at 2000, above the frame that ends at 700. So one beam is
    // left, and both columns with their plates.
    EXPECT_TRUE(has("stay with the parts that they join: 2[^]*2 x BASE PLATE[^]*1 x BEAM .*\n.*2 x COLUMN .* 3580 mm")) << told.output;
}
