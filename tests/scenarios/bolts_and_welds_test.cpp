#include "base/messages/error_listener.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "commands/model/model_view.h"
#include "corpa/objects/seams.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/parts/list_formats.h"
#include "fenestra/frames.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "shell/startup/appl_script.h"
#include "view/selection/selection_table.h"
#include "view/table/e3_view.h"

// Two plates, one upon the other, are bolted and welded with the values of the dialogs, which then change what was made.

namespace drive = fenestra::drive;

namespace {

constexpr char bolts[] = "screw_attrib", welds[] = "welding_attrib";

class Connectors : public ModelView {
protected:
    Connectors() {
        Do("ail_create_contour_plate", "", "0,0 1000,0 1000,500 0,500 0,0");
        Do("ail_create_contour_plate", "", "700,0 2000,0 2000,500 700,500 700,0");
    }

    int Bolt(const char* x = "0 100", const char* y = "100") {
        EXPECT_TRUE(drive::RunAction("BoltProperties"));
        EXPECT_TRUE(drive::Choose(bolts, "sp_standard", "7990") && drive::Choose(bolts, "sp_size", "20"));
        EXPECT_TRUE(drive::Type(bolts, "sp_distx", x) && drive::Type(bolts, "sp_disty", y));
        system.Press(bolts, "apply");
        Do("ail_create_bolt", "", "100,100 1500,200 100,100+ 800,200 950,200");
        return SelectLast(DB_SCREW);
    }
    static int SelectLast(int type) {
        const int id = all(type).empty() ? 0 : all(type).back();
        selt_clear_table();
        selt_select_object(SELT_ADD, id, 0, type);
        return id;
    }
    void AllOff(const char* dialog, const char* toggle) {
        for (int i = 0; i < 2 && drive::Text(dialog, toggle) != "0"; ++i) system.Press(dialog, "all_values");
        ASSERT_EQ(drive::Text(dialog, toggle), "0");
    }
    void Reopen() {
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
        ASSERT_TRUE(system.OpenModel());
    }
    void GetAndModify(const char* dialog) {
        system.Press(dialog, "get");
        system.Press(dialog, "modify");
    }

    static std::string Places(int id) {
        std::string text;
        for (const model::BoltPlace_s& place : models().GetBoltPositions(id))
            text += tools::FormatText("%ld,%ld,%ld ", std::lround(place.at.x), std::lround(place.at.y), std::lround(place.at.z));
        return text;
    }
    static std::string Sizes(int id) {
        const auto group = read<db_bolt_s>(id);
        return tools::FormatText("%s %g %g", group.standard.c_str(), group.size, group.hole);
    }
    static std::string Seams(int id) {
        const auto weld = read<db_weld_s>(id);
        int preparation = 0;
        models().GetAttribute(id, "weld_preparation", preparation);
        return tools::FormatText("%d:%g %d:%g long %g around %d prepared %d %s", weld.seams[0].type, weld.seams[0].size, weld.seams[1].type,
                                 weld.seams[1].size, weld.seams[0].length, weld.around, preparation, weld.reference.c_str());
    }
};

}  // namespace

TEST_F(Connectors, FourBoltsChangeTheirSizeAndStayInPlace) {
    const int id = Bolt();
    const std::string places = "800,150,0 800,250,0 900,150,0 900,250,0 ";
    ASSERT_EQ(Places(id), places);
    EXPECT_EQ(Sizes(id), "7990 20 22");

    ASSERT_TRUE(drive::Type(bolts, "sp_distx", "70") && drive::Type(bolts, "sp_tolerance", "5"));
    AllOff(bolts, "sp_distx_enable");
    ASSERT_TRUE(drive::Choose(bolts, "sp_size", "24"));
    system.Press(bolts, "modify");
    EXPECT_EQ(Sizes(id), "7990 24 26");
    EXPECT_EQ(Places(id), places);

    GetAndModify(bolts);
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Sizes(id), "7990 20 22") << "one step, and none for Get and Modify";
    ASSERT_TRUE(drive::RunAction("Redo"));

    Reopen();
    SelectLast(DB_SCREW);
    ASSERT_TRUE(drive::RunAction("BoltProperties"));
    system.Press(bolts, "get");
    std::string shown;
    for (const char* field : {"sp_standard", "sp_size", "sp_tolerance", "sp_distx", "sp_disty"}) shown += drive::Text(bolts, field) + '|';
    EXPECT_EQ(shown, "7990|24|2.00|0 100|100|");
}

TEST_F(Connectors, KnowAtOnceThatAPlateHasChanged) {
    const int group = Bolt();
    Do("ail_create_welding", "", "100,100 1500,200");
    const int weld = SelectLast(DB_WELDING);
    const auto grip = [group] { return models().GetBoltPositions(group).at(0).length; };
    const auto seam = [weld] { return model::objects::MiddleOfSeam(read<db_weld_s>(weld)).value_or(Vector_c()); };
    const double thin = grip();
    const Vector_c before = seam();

    SelectLast(DB_PART);
    for (const char* line :
         {"action ContourPlateProperties", "push contour_plate_dialog get", "push contour_plate_dialog all_values",
          "set contour_plate_dialog profile_enable 1", "set contour_plate_dialog profile PL60", "push contour_plate_dialog modify",
          "push contour_plate_dialog cancel", "action MoveTranslate", "set Move dx 100", "push Move dia_move_apply"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    EXPECT_GT(grip(), thin + 30);
    EXPECT_GT(geometry::Distance(seam(), before), 40);

    for (int steps = 0; steps < 2; ++steps) EXPECT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(grip(), thin);
    EXPECT_EQ(seam(), before);
}

TEST_F(Connectors, BoltsThatNobodyMakesAreTold) {
    const auto isTold = [] {
        return std::string_view(daf_getstatusbartext("main_frame", "status_text_1")).find("no such bolt") != std::string_view::npos;
    };
    Bolt();
    EXPECT_FALSE(isTold());
    ASSERT_TRUE(drive::Type(bolts, "sp_extralen", "500"));
    system.Press(bolts, "modify");
    EXPECT_TRUE(isTold());
    msgClearInfo();
    msgClearPrompt();
    system.Press(bolts, "apply");
    Do("ail_create_bolt", "", "100,100 1500,200 100,100+ 800,200 950,200");
    EXPECT_TRUE(isTold());
}

TEST_F(Connectors, UserAttributesGoToTheBoltsAmongTheSelected) {
    const int id = Bolt(), plate = all(DB_PART).back();
    selt_select_object(SELT_ADD, plate, 0, DB_PART);
    system.Press(bolts, "more");
    ASSERT_TRUE(drive::Type("bolt_1", "comment", "check"));
    system.Press(bolts, "modify");
    std::string comment;
    EXPECT_TRUE(models().GetAttribute(id, "comment", comment) && comment == "check");
    EXPECT_FALSE(models().GetAttribute(plate, "comment", comment));
}

TEST_F(Connectors, BoltsThatWereEditedOneByOneStayWhereTheyAre) {
    const int id = Bolt("100 50", "60 40");
    for (const int rotation : {0, 1, 2, 3}) {  // without its first column and row, the array lies beside the picked line
        db_bolt_s group = read<db_bolt_s>(id);
        group.place.rotation = rotation;
        group.positions = {{100, 10, 0}, {100, 50, 0}, {150, 10, 0}, {150, 50, 0}};
        ASSERT_TRUE(models().db_update_Interface(group));
        const std::string places = Places(id);
        GetAndModify(bolts);
        EXPECT_EQ(Places(id), places);
        AllOff(bolts, "sp_distx_enable");
        ASSERT_TRUE(drive::Type(bolts, "sp_distx", "50 30"));
        system.Press(bolts, "modify");
        EXPECT_EQ(Places(id).substr(0, places.size()), places) << "a further column, rotation " << rotation;
        EXPECT_EQ(read<db_bolt_s>(id).positions.size(), 6u);
    }

    db_bolt_s group = read<db_bolt_s>(id);  // too many for the fields, of a size that the catalog lacks
    group.positions.clear();
    for (int i = 0; i < 30; ++i) group.positions.push_back({i * 7.25, i * i * 0.125, 0});
    group.size = 19;
    group.hole = 20;
    ASSERT_TRUE(models().db_update_Interface(group));
    GetAndModify(bolts);
    EXPECT_EQ(read<db_bolt_s>(id).positions, group.positions);
    EXPECT_EQ(Sizes(id), "7990 19 20");
}

TEST_F(Connectors, WrongDistancesChangeNothing) {
    const int id = Bolt();
    const std::string places = Places(id);
    for (const char* wrong : {"100 x 50", "999999999*1", "100*10"}) {
        drive::Type(bolts, "sp_distx", wrong);
        system.Press(bolts, "modify");
        EXPECT_EQ(Places(id), places) << wrong;
    }
    system.Press(bolts, "ok");
    EXPECT_EQ(drive::Text(bolts, "sp_distx"), "100*10") << "it stays open, to be corrected";
    Do("ail_create_bolt", "", "100,100 1500,200 100,100+ 800,400 950,400");
    EXPECT_EQ(read<db_bolt_s>(SelectLast(DB_SCREW)).positions.size(), 4u) << "what was refused is not applied";

    ASSERT_TRUE(drive::Choose(bolts, "sp_rastertype", "Circle") && drive::Type(bolts, "sp_distx", "8"));
    drive::Type(bolts, "sp_tolerance", "-20");
    system.Press(bolts, "modify");
    EXPECT_EQ(Sizes(all(DB_SCREW).back()), "7990 20 22") << "a hole has a size";
    drive::Type(bolts, "sp_tolerance", "2");
    system.Press(bolts, "modify");
    EXPECT_EQ(read<db_bolt_s>(all(DB_SCREW).back()).positions.size(), 8u);

    EXPECT_EQ(dia_format_repetition_list("2*100 x 50.25"), "2*100.0 50.25");
    EXPECT_EQ(dia_format_integer_list("x"), "0");
    EXPECT_EQ(dia_format_distance_list("1:5 2*7 x 1 2 3 4 5 6 7"),
              "1:5.000000 2*7.000000 1.000000 2.000000 3.000000 4.000000 5.000000 6.000000 ");
}

TEST_F(Connectors, StudsHaveALengthAndNoHoles) {
    const int id = Bolt();
    EXPECT_FALSE(drive::Type(bolts, "sp_longholex", "10")) << "no part has slots";
    ASSERT_TRUE(drive::SetCheck(bolts, "sp_longhole2", true) && drive::Type(bolts, "sp_longholex", "10"));
    ASSERT_TRUE(drive::SetCheck(bolts, "sp_bolt", true));
    EXPECT_EQ(drive::Text(bolts, "sp_nut1"), "0");
    system.Press(bolts, "modify");
    EXPECT_EQ(read<db_bolt_s>(id).slots, 2);
    EXPECT_EQ(read<db_bolt_s>(id).structure, 1);

    ASSERT_TRUE(drive::Choose(bolts, "sp_standard", "13918-SD1") && drive::Choose(bolts, "sp_size", "19"));
    EXPECT_FALSE(drive::Type(bolts, "sp_tolerance", "3"));
    ASSERT_TRUE(drive::Choose(bolts, "optMnuStudLength", "100"));
    system.Press(bolts, "modify");
    EXPECT_EQ(read<db_bolt_s>(id).extraLength, 100);

    ASSERT_TRUE(drive::Choose(bolts, "sp_standard", "7990"));
    EXPECT_EQ(drive::Text(bolts, "sp_size"), "20") << "as it was last with this standard";
    EXPECT_FALSE(drive::Choose(bolts, "optMnuStudLength", "100"));
    ASSERT_TRUE(drive::SetCheck(bolts, "sp_standard_enable", false));
    system.Press(bolts, "modify");
    EXPECT_EQ(Sizes(id), "13918-SD1 19 21") << "there is no stud of size 20";
}

TEST_F(Connectors, AWeldChangesItsSizeAndNothingElse) {
    ASSERT_TRUE(drive::RunAction("WeldProperties"));
    ASSERT_TRUE(drive::Choose(welds, "Optionmenu_394", "3") && drive::Type(welds, "txtFldSize2", "4"));
    ASSERT_TRUE(drive::Choose(welds, "Optionmenu_424", "Around") && drive::Choose(welds, "optionmenu_6988", "Main part"));
    ASSERT_TRUE(drive::Type(welds, "Text_352", "W1"));
    system.Press(welds, "apply");
    Do("ail_create_welding", "", "100,100 1500,200");
    const int id = SelectLast(DB_WELDING);
    ASSERT_EQ(Seams(id), "10:6 3:4 long 0 around 1 prepared 2 W1");

    system.Press(welds, "load");
    EXPECT_EQ(drive::Text(welds, "Text_352"), "") << "the standard settings";
    AllOff(welds, "chkButSize2Enable");
    ASSERT_TRUE(drive::Type(welds, "txtFldSize", "8"));
    system.Press(welds, "modify");
    EXPECT_EQ(Seams(id), "10:8 3:4 long 0 around 1 prepared 2 W1");

    ASSERT_TRUE(drive::Type(welds, "txtFldSize", "-8"));
    system.Press(welds, "modify");
    GetAndModify(welds);
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Seams(id), "10:6 3:4 long 0 around 1 prepared 2 W1") << "one step, and none for Get and Modify";
    ASSERT_TRUE(drive::RunAction("Redo"));

    Reopen();
    ASSERT_TRUE(dia_set_dialog_from_object(SelectLast(DB_WELDING), 0, DB_WELDING, ""));
    std::string shown;
    for (const char* field : {"Optionmenu", "txtFldSize", "txtFldSize2", "optionmenu_6988"}) shown += drive::Text(welds, field) + '|';
    EXPECT_EQ(shown, "Fillet|8.00|4.00|Main part|");
}

TEST_F(Connectors, ALockedAssemblyGetsNoPartByAShopWeld) {
    const Ids_t assemblies = all(DB_ASSEMBLY);
    ASSERT_EQ(assemblies.size(), 2u);
    for (const int locked : assemblies) {
        selt_clear_table();
        selt_select_object(SELT_ADD, locked, 0, DB_ASSEMBLY);
        system.Run("acmdLockSelectedObjects");
        system.Answer("ocked", 1);
        Do("ail_create_welding", "", "100,100 1500,200");
        EXPECT_EQ(all(DB_WELDING), Ids_t());
        EXPECT_EQ(all(DB_ASSEMBLY), assemblies);
        selt_select_object(SELT_ADD, locked, 0, DB_ASSEMBLY);
        system.Run("acmdUnLockSelectedObjects");
    }
    Do("ail_create_welding", "", "100,100 1500,200");
    EXPECT_EQ(all(DB_ASSEMBLY).size(), 1u);
}

TEST_F(Connectors, AWeldGetsACrossSectionOfItsOwn) {
    Do("ail_create_welding", "", "100,100 1500,200");
    const int id = SelectLast(DB_WELDING);
    const auto hasOwnSection = [id] { return !read<db_weld_s>(id).seams[2].section.empty(); };
    const auto section = [id] {  // its area, and where the body of the weld has its centre
        model::Value_t area;
        solids::Mass_s body;
        EXPECT_TRUE(models().GetReportValue(id, "WELD_CROSSSECTION_AREA1", area) && models().GetMassProperties(id, body));
        const Vector_c centre = body.moment / body.volume;
        return tools::FormatText("%g at %g,%g", std::get<double>(area), centre.y, centre.z);
    };
    EXPECT_EQ(section(), "18 at -2,-12");
    selt_clear_table();
    ASSERT_TRUE(drive::RunAction("DefineWeldSection"));
    EXPECT_EQ(acmd_get_context_depth(), 0) << "no weld is selected";

    SelectLast(DB_WELDING);
    ASSERT_TRUE(drive::RunAction("DefineWeldSection"));
    for (const char* at : {"0 0 -10", "0 0 -22", "0 -12 -10", "0 0 -10"})
        EXPECT_TRUE(vgRunScriptLine((std::string("pick \"View_02 window_1\" ") + at).c_str(), nullptr)) << at;
    EXPECT_TRUE(hasOwnSection());
    EXPECT_EQ(section(), "72 at -4,-14");
    drawings::Drawings_i::Get()->DispatchEvents();
    EXPECT_TRUE(applIsViewOpen(1));
    EXPECT_FALSE(applIsViewOpen(2)) << "it was only for drawing";
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_FALSE(hasOwnSection()) << "one step, without the view";
    ASSERT_TRUE(drive::RunAction("Redo"));
    EXPECT_EQ(applGetOpenViewIds(), std::vector{1});
    ASSERT_TRUE(drive::RunAction("DefineWeldSection"));
    EXPECT_EQ(applReadAllViewRows().size(), 2u);
    ASSERT_TRUE(drive::RunAction("Interrupt"));
    drawings::Drawings_i::Get()->DispatchEvents();
    EXPECT_EQ(applReadAllViewRows().size(), 1u) << "the user gave up";
    ASSERT_TRUE(drive::RunAction("RemoveWeldSection"));
    EXPECT_FALSE(hasOwnSection());
    EXPECT_EQ(section(), "18 at -2,-12");
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_TRUE(hasOwnSection());
}

TEST_F(Connectors, AWeldThatIsMadeOnSiteJoinsNoAssembly) {
    Do("ail_create_welding", "", "100,100 1500,200");
    const db_weld_s weld = read<db_weld_s>(SelectLast(DB_WELDING));
    ASSERT_EQ(models().GetAssemblyOf(weld.main), models().GetAssemblyOf(weld.secondary));
    ASSERT_TRUE(drive::RunAction("WeldProperties"));
    AllOff(welds, "workshop_site_enable");
    for (const char* place : {"Site", "Workshop"}) {
        ASSERT_TRUE(drive::Choose(welds, "Optionmenu_422", place));
        system.Press(welds, "modify");
        EXPECT_EQ(models().GetAssemblyOf(weld.main) == models().GetAssemblyOf(weld.secondary), place == std::string("Workshop")) << place;
    }
}

TEST_F(Connectors, APolygonWeldShowsItsLengthAndKeepsItsOwn) {
    Do("ail_create_welding_with_polygon", "", "100,100 1500,200 800,100 800,300 finish");
    const int id = SelectLast(DB_WELDING);
    db_weld_s weld = read<db_weld_s>(id);
    weld.direction = {600, 0, 800};
    weld.process = 99;
    ASSERT_TRUE(models().db_update_Interface(weld));
    ASSERT_TRUE(drive::RunAction("WeldProperties"));
    GetAndModify(welds);
    EXPECT_EQ(drive::Text(welds, "txtFldLength"), "200.00");
    EXPECT_FALSE(drive::Choose(welds, "optMnuPosition", "+x"));
    EXPECT_EQ(Seams(id), "10:6 0:0 long 0 around 0 prepared 0 ");
    EXPECT_EQ(read<db_weld_s>(id).direction, weld.direction);
    EXPECT_EQ(read<db_weld_s>(id).process, 99) << "a code that the menu doesn't offer";
}

TEST_F(Connectors, AWeldWhereThereIsOneAlreadyIsTold) {
    std::string told;
    const msgErrorListener_t before = msgSetWarningListener([&](const std::string& text) { told += text; });
    Do("ail_create_welding", "", "100,100 1500,200");
    Do("ail_create_welding_with_polygon", "", "100,100 1500,200 800,100 800,300 finish");
    EXPECT_EQ(told, "");
    for (const char* command : {"ail_create_welding", "ail_create_welding_with_polygon"}) {
        told.clear();
        Do(command, "", command == std::string("ail_create_welding") ? "100,100 1500,200" : "100,100 1500,200 800,100 800,300 finish");
        EXPECT_NE(told.find("welded there already"), told.npos) << command;
    }
    msgSetWarningListener(before);
}

TEST_F(Connectors, WeldsAreNumberedAndLoseTheirNumbers) {
    constexpr char dialog[] = "dia_weld_numbering";
    for (int i = 0; i < 2; ++i) Do("ail_create_welding", "", "100,100 1500,200");
    const auto numbers = [] {
        std::string text;
        for (const int id : all(DB_WELDING)) text += std::to_string(read<db_weld_s>(id).number) + ' ';
        return text;
    };
    ASSERT_TRUE(drive::RunAction("NumberWelds") && drive::Type(dialog, "WeldStartNumber", "5"));
    system.Press(dialog, "ok");
    EXPECT_EQ(numbers(), "5 6 ");

    SelectLast(DB_WELDING);
    ASSERT_TRUE(drive::RunAction("NumberWelds") && drive::SetCheck(dialog, "WeldNumberOnlySelectedWelds", true));
    EXPECT_EQ(drive::Text(dialog, "WeldStartNumber"), "7");
    system.Press(dialog, "clear");
    EXPECT_EQ(numbers(), "5 0 ");
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(numbers(), "5 6 ");
}

TEST_F(Connectors, EdgeChamfersAreModifiedWhateverIsSelectedBetweenThem) {
    constexpr char dialog[] = "chamfer";
    for (const int plate : all(DB_PART)) {
        db_chamfer_s chamfer;
        chamfer.part = plate;
        chamfer.start = {700, 0, 10};
        chamfer.end = {1000, 0, 10};
        chamfer.x = 5;
        chamfer.y = 4 + double(all(DB_CHAMFER).size());
        const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
        ASSERT_TRUE(records->Insert(chamfer));
        selt_select_object(SELT_ADD, plate, 0, DB_PART);
        selt_select_object(SELT_ADD, chamfer.id, 0, DB_CHAMFER);
    }
    models().CommitChanges();
    const auto sizes = [] {
        std::string text;
        for (const int id : all(DB_CHAMFER)) text += tools::FormatText("%gx%g ", read<db_chamfer_s>(id).x, read<db_chamfer_s>(id).y);
        return text;
    };
    ASSERT_TRUE(drive::RunAction("EdgeChamferProperties"));
    EXPECT_EQ(drive::Text(dialog, "y"), "4.00");
    EXPECT_FALSE(drive::Type(dialog, "end_two_distance", "3"));
    EXPECT_TRUE(drive::Choose(dialog, "chamfer_end_two_type", "Bevelled") && drive::Type(dialog, "end_two_distance", "3"));
    AllOff(dialog, "y_enable");
    ASSERT_TRUE(drive::Type(dialog, "x", "8"));
    system.Press(dialog, "modify");
    EXPECT_EQ(sizes(), "8x4 8x5 ");
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(sizes(), "5x4 5x5 ");
    system.Press(dialog, "load");
    EXPECT_EQ(drive::Text(dialog, "x"), "30.00");
}

TEST_F(Connectors, CopiesJoinTheEqualPartThatLiesThere) {
    const int copied = all(DB_PART).front();
    Bolt();
    Do("ail_create_welding", "", "1500,200 100,100");
    ASSERT_EQ(all(DB_WELDING).size(), 1u);
    const std::string selection =
        "objects " + std::to_string(copied) + " " + std::to_string(all(DB_SCREW)[0]) + " " + std::to_string(all(DB_WELDING)[0]);
    const auto play = [](const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; };
    const struct {
        const char* equal;  // to the plate that stays behind
        std::vector<std::string> steps;
    } ways[] = {
        {"700,2000 2000,2000 2000,2500 700,2500 700,2000",
         {"action CopyTranslate", "push Copy dia_copy_clear", "set Copy dy 2000", "push Copy dia_copy_apply", "push Copy dia_copy_ok"}},
        {"2000,3500 2000,4000 700,4000 700,3500 2000,3500",
         {"action CopyMirror", "set Copy/mirror x0 0", "set Copy/mirror y0 2000", "set Copy/mirror angle 0",
          "push Copy/mirror dia_copy_mirror_apply", "push Copy/mirror dia_copy_mirror_ok"}},
        {"4000,5500 5300,5500 5300,6000 4000,6000 4000,5500",
         {"action CopyRotate", "set Copy/rotate x0 3000", "set Copy/rotate y0 3000", "set Copy/rotate rot_angle 180",
          "push Copy/rotate dia_copy_rotate_apply", "push Copy/rotate dia_copy_rotate_ok"}},
    };
    for (const auto& [equal, steps] : ways) {
        Do("ail_create_contour_plate", "", equal);
        const int there = all(DB_PART).back();
        const size_t bolts = all(DB_SCREW).size(), welds = all(DB_WELDING).size();
        play(selection);
        for (const std::string& step : steps) play(step);
        ASSERT_EQ(all(DB_SCREW).size(), bolts + 1) << steps[0];
        ASSERT_EQ(all(DB_WELDING).size(), welds + 1) << steps[0];
        const int copy = all(DB_PART).back();
        for (const int id : {all(DB_SCREW).back(), all(DB_WELDING).back()}) {
            Ids_t joined = models().GetConnection(id).parts;
            std::ranges::sort(joined);
            EXPECT_EQ(joined, (Ids_t{there, copy})) << steps[0];
        }
    }

    play(selection);
    for (const char* step : {"action CopyTranslate", "push Copy dia_copy_clear", "set Copy dy 9000", "push Copy dia_copy_apply"})
        play(step);
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    for (const char* unjoined : {"nothing that they could join: ", "Weld ", "Bolt "})
        EXPECT_PRED_FORMAT2(testing::IsSubstring, unjoined, told);
    play("push Copy dia_copy_ok");
    EXPECT_EQ(all(DB_SCREW).size(), 4u);

    play("objects " + std::to_string(all(DB_SCREW)[0]) + " " + std::to_string(all(DB_WELDING)[0]));
    for (const std::string& step : ways[0].steps) play(step);
    EXPECT_EQ(all(DB_SCREW).size(), 4u) << "the first copy has them already";
    EXPECT_EQ(all(DB_WELDING).size(), 4u);
}

TEST_F(Connectors, CopiesAlongARowOfPlatesJoinTheTwoThatMeetThere) {
    Ids_t row;
    for (int y = 1000; y < 3000; y += 500) {
        const std::string low = std::to_string(y), high = std::to_string(y + 500);
        Do("ail_create_contour_plate", "", ("3000," + low + " 4000," + low + " 4000," + high + " 3000," + high + " 3000," + low).c_str());
        row.push_back(all(DB_PART).back());
    }
    Bolt();
    Do("ail_create_bolt", "", "3100,1100 3100,1900 3100,1100+ 3200,1500 3800,1500");
    SelectLast(DB_SCREW);
    for (const char* step : {"action CopyTranslate", "push Copy dia_copy_clear", "set Copy dy 500", "set Copy no_of_copies 2",
                             "push Copy dia_copy_apply", "push Copy dia_copy_ok"})
        EXPECT_TRUE(vgRunScriptLine(step, nullptr)) << step;
    const Ids_t groups = all(DB_SCREW);
    ASSERT_EQ(groups.size(), 4u);
    for (size_t i = 0; i < 3; ++i) {
        Ids_t joined = models().GetConnection(groups[i + 1]).parts;
        std::ranges::sort(joined);
        EXPECT_EQ(joined, (Ids_t{row[i], row[i + 1]})) << "copy " << i;
    }
}
