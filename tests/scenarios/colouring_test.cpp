/*
 * Builds a small steel frame, changes how a shaded view colours it, and checks the picture as a
 * string of letters, one for each remembered point. The fixture creates the parts and notes their
 * middles; the tests drive dialogs or the plan service and read the view back through Seen. Parts,
 * middles and view are shared, so the order of creation decides what a position in an expected
 * string means.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "dialogs/model/plan_mode.h"
#include "dialogs/model/plan_setup.h"
#include "fenestra/frames.h"
#include "fundora/date.h"
#include "geometry/vector_math.h"
#include "support/coloured_model.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/world/view_worlds.h"

// The frame of the demonstration gets its colours from rules, from a date, and from what a plan would do with it.

namespace drive = fenestra::drive;

namespace {

constexpr char dialog[] = "diaObjectRepresentation", table[] = "RepresentationTable";

// Strong blue is asked for first, then the background, and only then are red and green compared.
// Grey (128, 128, 128) gives '-' since 128 exceeds 102.4; (200, 40, 40) gives 'r'; (200, 180, 40)
// passes no comparison and ends as 'y'.
char letterOf(ViewPicture::Pixel_t pixel) {
    const auto [red, green, blue] = pixel;
    if (blue > 2 * red && blue > 2 * green) return 'b';
    if (blue > std::max(red, green) * 0.8) return '-';
    return red > 2 * green ? 'r' : green > 1.5 * red ? 'g' : 'y';
}

class Colouring : public testing::Test {
protected:
    // Indexes 0 to 8 are column, column, beam for the three y values, and 9 to 12 are the IPE200
    // beams along y. The expected strings rely on this order.
    Colouring() {
        system.NewModel();
        for (const double y : {0, 6000, 12000}) {
            for (const double x : {0, 7200}) Part("COLUMN", "HEA240", {x, y, 0}, {x, y, 3600});
            Part("BEAM", "IPE400", {0, y, 3600}, {7200, y, 3600});
        }
        for (const double y : {0, 6000})
            for (const double x : {0, 7200}) Part("BEAM", "IPE200", {x, y, 3600}, {x, y + 6000, 3600});
        models().CommitChanges();
        view = openShadedView();
    }

    // Equal heights make a beam, different ones a column. A column stands at a and takes only z
    // from b, so b has to lie straight above a, or the noted middle would miss the part.
    // Committing is left to the caller.
    void Part(const char* name, const char* profile, const Vector_c& a, const Vector_c& b) {
        db_part_s part;
        part.name = name;
        part.profile = profile;
        part.group = "4";
        part.material = "S235JR";
        parts.push_back(a.z == b.z ? models().CreateBeam(part, a, b) : models().CreateColumn(part, a, {0, 0, 1}, a.z, b.z));
        middles.push_back((a + b) / 2);
    }

    std::string Seen() const {  // a letter for the colour in the middle of each part; '-' where there is only the background
        std::string letters;
        for (const Vector_c& middle : middles) {
            lookAt(view, middle, {1, 2.3, -2.9}, 3);
            letters += letterOf(ViewPicture(view).Middle());
        }
        return letters;
    }

    // Row 1 is selected before the button is pressed and edited as row 1 afterwards, so the new
    // row takes that place. The dialog stays open for the caller. A failed ASSERT_TRUE leaves only
    // this function, not the test.
    void AddRow(const char* group, const char* column, const char* value) {  // before the standard one
        ASSERT_TRUE(drive::RunAction("ObjectRepresentation"));
        drive::SelectRows(dialog, table, {1});
        system.Press(dialog, "Add_row_button");
        ASSERT_TRUE(drive::EditCell(dialog, table, 1, "ObjectGroupColumn", group)) << drive::Dump(dialog);
        ASSERT_TRUE(drive::EditCell(dialog, table, 1, column, value));
    }
    // Needs the dialog that AddRow has left open.
    void SaveAs(const char* name) {
        drive::Type(dialog, "saveas_file", name);
        system.Press(dialog, "save_as");
    }

    System system;
    Ids_t parts;
    // middles[i] belongs to parts[i] until a test adds a point without a part, as the plan test
    // does.
    std::vector<Vector_c> middles;
    int view = 0;
};

}  // namespace

TEST_F(Colouring, ARowMakesNinePartsRedAndFollowsTheirNames) {
    // With "||" a part fits by the name COLUMN or by a profile that begins with IPE4: six columns
    // and three IPE400 beams, indexes 0 to 8. Saving the group alone colours nothing yet.
    ObjectGroupRules_t rules{partsNamed("COLUMN"), partsNamed("IPE4")};
    rules[0].joint = "||";
    rules[1].property = "proPROFILE";
    rules[1].condition = "*BEGINS*";
    saveColourGroup("frames", rules);
    EXPECT_EQ(Seen(), "bbbbbbbbbbbbb");

    AddRow("frames", "ColorColumn", "SolidRGBValue 255 0 0");
    selt_select_object(SELT_ADD, view, 0, DB_VIEW);
    const auto isTold = [] {
        return std::string(daf_getstatusbartext("main_frame", "status_text_1")).find("not saved") != std::string::npos;
    };
    // Pressed once with the new row unsaved, which must bring the message, and once after SaveAs,
    // which must not.
    system.Press(dialog, "dia_modify");
    EXPECT_TRUE(isTold()) << "the view would lose them";
    SaveAs("red frames");
    system.Press(dialog, "dia_modify");
    EXPECT_FALSE(isTold());
    system.Press(dialog, "dia_cancel");
    selt_unselect_all();
    EXPECT_EQ(Seen(), "rrrrrrrrrbbbb");

    selt_select_object_by_text(std::to_string(parts[0]).c_str(), false);
    ASSERT_TRUE(drive::RunAction("ColumnProperties"));
    system.Press("column_attrib", "get");
    // The renamed column has the profile HEA240, so it now fits neither rule and only the first
    // letter changes.
    drive::Type("column_attrib", "name", "POST");
    system.Press("column_attrib", "modify");
    selt_unselect_all();
    EXPECT_EQ(Seen(), "brrrrrrrrbbbb");
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Seen(), "rrrrrrrrrbbbb");

    system.SaveModel();
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    // The view is looked up again after reopening; if several have type 1, the last is kept.
    for (const int open : applGetOpenViewIds())
        if (applGetViewType(open) == 1) view = open;
    EXPECT_EQ(Seen(), "rrrrrrrrrbbbb");
}

TEST_F(Colouring, PartsAppearOnTheDayOfTheirErection) {
    // Integer division gives parts 0 to 2 the 1st of March, 3 to 5 the 8th and 6 to 8 the 15th;
    // the others get the 22nd. For i = 5 that is 1 + 1 * 7 = 8.
    for (size_t i = 0; i < parts.size(); ++i)
        models().SetAttribute(parts[i], "PLANNED_ERECTION", int(tools::DateAndTimeToSeconds(i < 9 ? 1 + i / 3 * 7 : 22, 3, 2030, 0, 0, 0)));
    models().CommitChanges();
    saveColourGroup("to come", {{.category = "co_part", .property = "PLANNED_ERECTION", .condition = ">", .value = "albl_Review_date"}});
    AddRow("to come", "TransparencyColumn", "hidden");
    SaveAs("erection");
    system.Press(dialog, "dia_cancel");

    ASSERT_TRUE(drive::RunAction("ProjectStatus"));
    ASSERT_TRUE(drive::Choose("Tool4D", "RepresentationsMenu", "erection"));
    // On the 2nd only the parts of the 1st are no longer to come. A step of 7 leads to the 9th,
    // which adds those of the 8th.
    drive::Type("Tool4D", "CurrentDate", "02.03.2030");
    drive::Type("Tool4D", "Step", "7");
    system.Press("Tool4D", "RefreshButton");
    EXPECT_EQ(Seen(), "bbb----------");
    system.Press("Tool4D", "next");
    EXPECT_EQ(Seen(), "bbbbbb-------");
    system.Press("Tool4D", "back");
    EXPECT_EQ(Seen(), "bbb----------");

    // The view is back at the 2nd, so the next step covers the 2nd to the 9th, and the report must
    // count the three parts of the 8th, not the six visible.
    ASSERT_TRUE(drive::SetCheck("Tool4D", "checkbuttonCreateReport", true));
    ASSERT_TRUE(drive::Choose("Tool4D", "optionmenu_reporttemplate", "part_list")) << drive::Dump("Tool4D");
    system.Press("Tool4D", "next");
    std::string report;
    for (const auto& file : std::filesystem::recursive_directory_iterator(system / "hall"))
        if (file.path().filename() == "4DTool.qzr") report = readFile(file.path());
    EXPECT_NE(report.find(" 3  parts"), report.npos) << "those of this week:\n" << report;
}

TEST_F(Colouring, AGroupIsMadeFromItsRow) {
    constexpr char group[] = "diaPresentationObjectGroup";
    // This entry in the group column opens a second dialog, where the rule is completed. The group
    // is saved and closed there before the row is applied, and the six columns vanish.
    AddRow("Create new group...", "TransparencyColumn", "hidden");
    ASSERT_TRUE(drive::EditCell(group, "RuleTable", 1, "Value", "COLUMN")) << drive::Dump(group);
    system.Press(group, "attrib_saveas");
    system.Press(group, "dia_pa_close");
    system.Press(dialog, "dia_apply");
    EXPECT_EQ(Seen(), "--b--b--bbbbb") << drive::Dump(dialog);
}

TEST_F(Colouring, APlanShowsWhatItWouldAddChangeAndDelete) {
    system.SaveModel();
    // Copied after saving and before the changes, so ours.db1 keeps the thirteen original parts.
    std::filesystem::copy_file(system / "hall/hall.db1", system / "ours.db1");
    models().MoveObjects({parts[0]}, {-2000, 0, 0});
    // Point 13 is the new place of the moved column; the column added below gets point 14. Point 0
    // stays at the old place.
    middles.push_back(middles[0] + Vector_c{-2000, 0, 0});
    models().DeleteObject(parts[1]);
    Part("COLUMN", "HEA240", {3000, 3000, 0}, {3000, 3000, 3600});
    models().CommitChanges();
    system.SaveModel();
    system.CloseModel();
    // The files are swapped while the model is closed: the changed one becomes the plan to import,
    // and the original is opened again.
    std::filesystem::rename(system / "hall/hall.db1", system / "theirs.db1");
    std::filesystem::rename(system / "ours.db1", system / "hall/hall.db1");
    ASSERT_TRUE(system.OpenModel());
    view = openShadedView();

    model::PlanService_c& plans = models().Plans();
    const int plan = plans.Create("week 12", 1);
    ASSERT_TRUE(plans.Import(system / "theirs.db1") && plans.Open(plan));
    diaPlanEnterPlanMode();
    EXPECT_EQ(Seen(), "-rbbbbbbbbbbbyg") << "the moved column at its new place";

    diaPlanShowSetupDialog();
    // Without the model only the plan's own parts remain: deleted red, moved yellow, added green.
    drive::SetCheck("plan_setup_dialog", "display_model", false);
    system.Press("plan_setup_dialog", "apply");
    EXPECT_EQ(Seen(), "-r-----------yg");

    system.Press("plan_info_dialog", "close_plan");
    system.Press("plan_close_plan_dialog2", "reject_all");
    system.Press("plan_close_plan_dialog", "discard");
    EXPECT_EQ(Seen(), "bbbbbbbbbbbbb--");

    ASSERT_TRUE(plans.Open(plan));
    // The order counts: everything was rejected before, so the column is unignored first and then
    // accepted. Points 0 and 13 change places, while the deleted column stays and the added one is
    // absent.
    ASSERT_TRUE(plans.Unignore(parts[0]) && plans.Accept(parts[0], diaPlanGetActionList()) && plans.Close(false));
    models().CommitChanges();
    EXPECT_EQ(Seen(), "-bbbbbbbbbbbbb-") << "only the move is accepted";
}
