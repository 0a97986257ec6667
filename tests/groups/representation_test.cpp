/*
 * Tests how rows of group, colour and transparency decide the look of an object, and how such rows
 * are read, edited and saved. The first half applies rows directly and asks for the look of a post
 * and a rail; the second half works through the dialogs and compares the applied rows as text. The
 * applied rows and the custom colours are shared state, so tests set what they need first. The
 * last test covers the tool that walks through dates.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/records/part.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/date.h"
#include "groups/applied_representation.h"
#include "groups/object_colors.h"
#include "groups/representation/representation_files.h"
#include "groups/schedule_date.h"
#include "support/coloured_model.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr char dialog[] = "diaObjectRepresentation", table[] = "RepresentationTable";
constexpr int orange = diaCustomColorCode(250, 120, 10);

class Representation : public testing::Test {
protected:
    Representation() {
        system.NewModel();
        // The list of used colours is not part of the model, so an earlier test may have left some
        // in it.
        diaClearUsedCustomColors();
        saveColourGroup("posts", {partsNamed("POST")});
        post = Part("POST", "HEA240");
        rail = Part("RAIL", "IPE200");
    }

    static int Part(const char* name, const char* profile) {
        db_part_s part;
        part.name = name;
        part.profile = profile;
        part.material = "S235JR";
        return models().CreateBeam(part, {0, 0, 0}, {1000, 0, 0});
    }
    // Custom colours come back as red, green and blue; all three are 0 for a numbered colour, and
    // then its number is shown. "none" means that no row applied to the object.
    static std::string Look(int id, int objectClass = 9) {  // "colour/transparency"
        diaRepresentationEntry_t entry;
        if (!diaGetObjectRepresentation(id, objectClass, entry)) return "none";
        const std::string rgb = tools::FormatText("%d,%d,%d", entry.red, entry.green, entry.blue);
        return (rgb == "0,0,0" ? std::to_string(entry.colour) : rgb) + '/' + std::to_string(entry.transparency);
    }
    static std::string Applied() {
        std::string text;
        // A row coloured by an attribute shows the attribute's name in place of the colour number.
        for (const auto& row : diaGetAppliedRepresentation())
            text += row.group + (' ' + (diaIsAttributeColor(row.colour) ? row.attribute : std::to_string(row.colour))) + ';';
        return text;
    }
    bool Load(const std::string& content) {
        writeFile(system / "a.rep", content);
        return diaApplySavedRepresentation((system / "a.rep").c_str());
    }
    static void Cell(int row, const char* column, const char* text) {
        ASSERT_TRUE(drive::EditCell(dialog, table, row, column, text)) << text << drive::Dump(dialog);
    }
    std::string Apply() {
        system.Press(dialog, "dia_apply");
        return Applied();
    }

    System system;
    int post = 0, rail = 0;
};

}  // namespace

TEST_F(Representation, TheFirstRowThatSaysSomethingDecides) {
    EXPECT_EQ(Applied(), "All -2;") << "the standard";
    // Colour and transparency are settled separately, and -1 leaves one open for a later row:
    // {posts, -1, 0} before {All, 4} gives the post 4/0, and {posts, 2, -1} before {All, 4, 3}
    // gives 2/3. With "All" first, later rows never count. -2 colours by class, which for class 9
    // is 59. An object that no row covers has no look at all, and the row without a group name
    // applies to neither part.
    const struct {
        diaRepresentationRows_t rows;
        const char *post, *rail;
    } cases[] = {
        {{colourRow("posts", 2, 5), colourRow("All", -2)}, "2/5", "59/10"},
        {{colourRow("All", 3), colourRow("posts", 2)}, "3/10", "3/10"},
        {{colourRow("posts", orange)}, "250,120,10/10", "none"},
        {{colourRow("posts", -1, 0), colourRow("All", 4)}, "4/0", "4/10"},
        {{colourRow("posts", 2, -1), colourRow("All", 4, 3)}, "2/3", "4/3"},
        {{colourRow("posts", orange, -1), colourRow("posts", -1, -1), colourRow("All", 6)}, "6/10", "6/10"},
        {{colourRow("", 2), colourRow("All", diaColorByLot)}, "1/10", "1/10"},
    };
    for (const auto& [rows, ofPost, ofRail] : cases) {
        diaSetAppliedRepresentation(rows, "");
        EXPECT_EQ(Look(post), ofPost) << Applied();
        EXPECT_EQ(Look(rail), ofRail) << Applied();
    }
}

TEST_F(Representation, AutomaticColoursCycle) {
    EXPECT_EQ(Look(post, 14) + ' ' + Look(post, 15) + ' ' + Look(post, 0), "64/10 1/10 2/10");
    diaReprMakeEightColorsListener()(true);
    EXPECT_EQ(Look(post, 9), "2/10");
    // Switched back because the setting would otherwise stay for the lines that follow.
    diaReprMakeEightColorsListener()(false);

    auto row = colourRow("All", -8001);
    tools::CopyUtf8(row.attribute, "shipment");
    diaSetAppliedRepresentation({row}, "");
    models().SetAttribute(post, "shipment", 4);
    EXPECT_EQ(Look(post) + ' ' + Look(rail), "4/10 59/10") << "without a value: by class";
    EXPECT_TRUE(diaAppliedRepresentationUsesName("shipment"));
    EXPECT_FALSE(diaAppliedRepresentationUsesName("comment"));
}

TEST_F(Representation, FilesOfAllVersionsAreReadWholeOrNotAtAll) {
    const auto file = [](const std::string& version, const std::string& body) {
        return "REPRESENTATIONS { version " + version + ' ' + body + " }";
    };
    const std::string red = R"(SECTION_OBJECT_REP { posts "2" 10 })", custom = "posts " + std::to_string(orange) + ';';
    // Good files must give exactly the listed rows. A colour of -8 takes its value from the RGB
    // section, where parts outside the range count as 0: 7 256 -3 becomes 107, the code of 7, 0,
    // 0. The sections may also stand before the count. The last four are refused: a huge count,
    // more rows than counted, a row without its colour, and a missing closing brace.
    const std::pair<std::string, std::string> cases[] = {
        {file("1.04", R"(Count= 1 SECTION_OBJECT_REP { posts "-8" 10 } SECTION_OBJECT_REP_RGB_VALUE { 250 120 10 })"), custom},
        {file("1.04", R"(Count= 1 SECTION_OBJECT_REP { All "100" 10 } SECTION_OBJECT_REP_RGB_VALUE { 7 256 -3 })"), "All 107;"},
        {file("1.04", R"(Count= 2 SECTION_OBJECT_REP { posts "" 10 } SECTION_UTILITY_LIMITS { 1 2 3 4 })"), "posts -2;posts -2;"},
        {file("1.02", R"(Count= 1 SECTION_OBJECT_REP { All "-8004" 10 } SECTION_OBJECT_REP_BY_ATTRIBUTE { lot Lot })"), "All lot;"},
        {file("1.00", "SECTION_DEFAULT_REPRESENTATION { 1 } SECTION_UTILITY_LIMITS { 1 2 3 4 } Count= 1 " + red), "posts 2;"},
        {file("1.04", "Count= 2000000000 " + red), ""},
        {file("1.04", "Count= 1 " + red + red), ""},
        {file("1.04", "Count= 1 SECTION_OBJECT_REP { posts }"), ""},
        {"REPRESENTATIONS { version 1.04 Count= 1 " + red, ""},
    };
    for (const auto& [content, rows] : cases) {
        // Starts each case from a known row, so that a refused file can be seen to change nothing.
        diaSetAppliedRepresentation({colourRow("All", 5)}, "");
        EXPECT_EQ(Load(content), !rows.empty()) << content;
        EXPECT_EQ(Applied(), rows.empty() ? "All 5;" : rows) << content;
    }
}

TEST_F(Representation, TenCustomColoursAreKeptWithTheModel) {
    // After 1 to 10 the list is full. The second 1 moves to the end instead of being added twice,
    // and 11 then pushes out the oldest, which is 2. What remains is 3 to 10, 1, 11, each with 100
    // added.
    for (const int red : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 1, 11}) diaRememberCustomColor(red, 0, 0);
    diaSaveUsedCustomColors();
    EXPECT_FALSE(diaWriteUsedCustomColors()) << "none are left, and the file stays";
    ASSERT_TRUE(diaReadUsedCustomColors());
    EXPECT_TRUE(std::ranges::equal(diaGetUsedCustomColors(), std::vector{103, 104, 105, 106, 107, 108, 109, 110, 101, 111}));
}

TEST_F(Representation, RowsAreAddedMovedAndDeleted) {
    diaSetAppliedRepresentation({colourRow("posts", 2), colourRow("posts", 3), colourRow("posts", 4)}, "");
    ASSERT_TRUE(drive::RunAction("ObjectRepresentation"));
    // Nothing is selected yet, so there is no row to delete.
    EXPECT_FALSE(drive::PressButton(dialog, "Delete_row_button"));
    // Set before Apply() presses the button. With this answer the rows gain "All -2" at the end.
    system.Answer("group All", 1);
    EXPECT_EQ(Apply(), "posts 2;posts 3;posts 4;All -2;");

    // Rows 1 and 2 are already at the top and stay; row 4 changes places with row 3. The selection
    // moves along, so the step down that follows takes rows 1 to 3 below "posts 4".
    drive::SelectRows(dialog, table, {1, 2, 4});
    system.Press(dialog, "Move_row_up_button");
    EXPECT_EQ(Apply(), "posts 2;posts 3;All -2;posts 4;");
    system.Press(dialog, "Move_row_down_button");
    EXPECT_EQ(Apply(), "posts 4;posts 2;posts 3;All -2;");
    drive::SelectRows(dialog, table, {2});
    system.Press(dialog, "Add_row_button");
    EXPECT_EQ(Apply(), "posts 4;posts 2;posts 2;posts 3;All -2;");
    // After each deletion the selection passes to a following row, so three presses remove three
    // rows.
    for (int i = 0; i < 3; ++i) system.Press(dialog, "Delete_row_button");
    EXPECT_EQ(Apply(), "posts 4;All -2;");

    Cell(1, "ObjectGroupColumn", diaGetLabelText("albl_Create_new_group___"));
    EXPECT_TRUE(diaIsDialogDisplayed("diaPresentationObjectGroup"));
    EXPECT_EQ(Apply(), "All 4;All -2;");
}

TEST_F(Representation, ColoursThatAreAskedForSurviveSaving) {
    diaSetAppliedRepresentation({colourRow("posts", 2), colourRow("posts", 3), colourRow("posts", 3), colourRow("All", 4)}, "");
    ASSERT_TRUE(drive::RunAction("ObjectRepresentation"));
    for (const int row : {1, 2}) {
        Cell(row, "ColorColumn", "by_attribute");
        ASSERT_TRUE(drive::Choose("diaObjectColorByAttribute", "AttributesOptionmenu", "proPROFILE"));
        system.Press("diaObjectColorByAttribute", "ok");
    }
    Cell(3, "ColorColumn", "by_utilization");
    drive::Type("diaObjectRepresentationByAnalysis", "LimitLowText", "0.25");
    system.Press("diaObjectRepresentationByAnalysis", "ok");
    // The answer must be waiting before the cell is set, as choosing that entry asks for the
    // colour.
    drive::AnswerColour("", 250, 120, 10);
    Cell(4, "ColorColumn", "albl_Choose_color");
    drive::Type(dialog, "saveas_file", "../mine");
    system.Press(dialog, "save_as");
    // The "../" in the name must not lead the file out of its folder.
    EXPECT_FALSE(std::filesystem::exists(system / "hall/mine.rep"));
    // Nothing has pressed Apply, yet the rows are expected to be in force below: saving has
    // applied them.
    system.Press(dialog, "dia_cancel");

    ASSERT_TRUE(drive::RunAction("ObjectRepresentation"));
    const std::string shown = drive::Dump(dialog);
    EXPECT_EQ(shown.find("-800"), shown.npos) << "each row has its entry" << shown;
    EXPECT_NE(shown.find("by ratio 0.250 0.900 1.000 1.200"), shown.npos) << shown;
    EXPECT_TRUE(Applied().starts_with("posts proPROFILE;posts proPROFILE;")) << Applied();
    EXPECT_TRUE(diaAppliedRepresentationHasAnalysisColors());
    EXPECT_EQ(Look(rail), "250,120,10/10");
    EXPECT_NE(Look(post), Look(Part("POST", "HEA260")));
    EXPECT_EQ(Look(post), Look(Part("POST", "HEA240")));

    Cell(1, "ColorColumn", "by_attribute");
    // Leaving the dialog without a choice sets the row to the standard -2, and so does choosing
    // the separator line in row 2.
    system.Press("diaObjectColorByAttribute", "cancel");
    Cell(2, "ColorColumn", "----------------");
    EXPECT_TRUE(Apply().starts_with("posts -2;posts -2;"));
}

TEST_F(Representation, TheStatusToolWalksThroughDates) {
    constexpr char tool[] = "Tool4D";
    const auto date = [] {
        int64_t seconds = 0;
        return diaGet4DCurrentDate(seconds) ? tools::Date_c(seconds).GetString(false) : "none";
    };
    ASSERT_TRUE(drive::RunAction("ProjectStatus"));
    drive::Type(tool, "StartDate", "01.03.2030");
    EXPECT_EQ(drive::Text(tool, "EndDate"), "01.03.2030") << "it is never before the start";
    drive::Type(tool, "EndDate", "21.03.2030");
    // The scale runs to 1000 over the 20 days from 1 to 21 March. 520 is 10.4 days, cut to 10,
    // hence 11 March; 18 March is day 17, or 850.
    drive::DragScale(tool, "scale_date", 520);
    EXPECT_EQ(date(), "11.03.2030");
    drive::Type(tool, "Step", "7");
    system.Press(tool, "next");
    EXPECT_EQ(date() + ' ' + drive::Text(tool, "scale_date"), "18.03.2030 850");

    drive::Type(tool, "saveas_file", "spring");
    system.Press(tool, "save_as");
    // The step is far beyond the range of the date, which stops at the last day that signed 32-bit
    // seconds reach. Loading then brings back 18 March with the step of 7, so one step back is 11
    // March.
    drive::Type(tool, "Step", "2000000000");
    system.Press(tool, "next");
    EXPECT_EQ(date(), "19.01.2038") << "the last that it can hold";
    system.Press(tool, "load");
    system.Press(tool, "back");
    EXPECT_EQ(date(), "11.03.2030");
    system.Press(tool, "cancel");
    EXPECT_EQ(date(), "none");
}
