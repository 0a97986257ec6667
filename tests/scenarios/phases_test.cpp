// The frame of the demonstration gets a project name, and its girders a phase and a lot of their own.

#include <gtest/gtest.h>

#include <array>
#include <fstream>
#include <set>
#include <sstream>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "corpa/objects/lots.h"
#include "corpa/records/assembly.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/model/phase_table.h"
#include "dialogs/model/project_properties.h"
#include "dialogs/parts/part_values.h"
#include "fenestra/services.h"
#include "fundora/cancel.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

// The window and table names that nearly every helper and test below passes on; the phase table
// sits in the window named by the first.
constexpr char manager[] = "diaPhaseManager", table[] = "tablePhases", project[] = "dia_project_dialog";

// Each test gets a new model of its own, but the values applied in the part dialogs belong to the
// whole process. The fixture therefore copies them before the test and writes them back after it,
// or what one test draws would depend on which ran earlier.
class Phases : public testing::Test {
protected:
    Phases() {
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel();
    }
    // Writes back by index, which relies on the dialog list keeping its length and order during
    // the test. The body runs before the members are destroyed, so the copies are still there.
    ~Phases() override {
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
    }

    // Replays a section of the example script: from the line "action SelectAll", which is run, up
    // to the one that begins with "say Numbered", which is not. Lines ahead of that section are
    // read and dropped.
    static void BuildFrame() {
        std::ifstream script(runFolder() + "/examples/frame.txt");
        std::string line;
        while (std::getline(script, line) && line != "action SelectAll") {
        }
        // A do loop, because the search above has already read the first line that is to be run.
        do EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
        while (std::getline(script, line) && !line.starts_with("say Numbered"));
        // The script leaves objects selected; tests count on starting with none, as the one that
        // expects butModifyObjects to be refused.
        selt_unselect_all();
    }
    // Takes parts whose name is exactly GIRDER, in the order in which the store lists them. One
    // test compares this order with the selection, so don't sort it.
    static Ids_t Girders() {
        Ids_t girders;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && part.name == "GIRDER") girders.push_back(id);
        return girders;
    }
    // Shows what has really been saved. A failed ASSERT leaves only this helper; the calling test
    // goes on after it.
    void Reopen() {
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
        ASSERT_TRUE(system.OpenModel());
    }
    // Checks only that the cell took the typing, not that the value was kept: a phase number
    // already in use passes here and is still turned down. Compare Listed() to see the outcome.
    static void Cell(int row, const char* column, const char* text) {
        EXPECT_TRUE(drive::EditCell(manager, table, row, column, text)) << drive::Dump(manager);
    }
    // The rows are places in the table, counted from 1, and not phase numbers. The two agree only
    // until phases are renumbered, sorted or filtered.
    void Press(const char* button, std::vector<int> rows) {
        EXPECT_TRUE(drive::SelectRows(manager, table, rows)) << drive::Dump(manager);
        system.Press(manager, button);
    }
    // Gives the rows as the table shows them, so sorting and filtering change the result. The mark
    // "@" stands before the current phase. The scope makes the manager the current dialog, which
    // the table call takes no argument for.
    static std::string Listed() {  // "@1 Phase 1|2 …"
        const diaCurrentDialogScope_c scope{manager};
        std::string all;
        dia_phase_manager_table_t row;
        for (int i = 1; diaTableGetRowAt(table, i, &row); ++i) all += row.mark + std::to_string(row.number) + ' ' + row.name + '|';
        return all;
    }

    // A line that fails is reported with its text, and the lines after it are still run.
    static void Play(const std::string& script) {
        std::istringstream lines(script);
        for (std::string line; std::getline(lines, line);) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    }
    // The ids come back in the order of creation, and the tests rely on it: 0 is the column, 1 the
    // beam, 2 the end plate.
    Ids_t ConnectABeam() {  // the column, the beam and its end plate; the phase manager stays open, with two phases
        Play(
            "action CreateColumn\nkeyin 0,0\naction CreateBeam\nkeyin 0,0,3600\nkeyin 6000,0,3600\naction Interrupt\naction SelectAll\n"
            "action AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction UnselectAll\naction PhaseManager");
        system.Press(manager, "butAddPhase");
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        // EXPECT and not ASSERT, since ASSERT returns without a value and can't be used in a
        // function that has one to return.
        EXPECT_EQ(parts.size(), 3u);
        return parts;
    }
    using Names_t = std::multiset<std::string>;
    // Replaces the selection as a side effect, so select again before the next butModifyObjects.
    // The phase is used as a table row. A multiset keeps parts of equal name apart, so its size is
    // the number of parts.
    Names_t PartsOf(int phase) {  // as "select objects by phase" finds them, with all that is inside of what it selects
        Press("butSelectObjects", {phase});
        Names_t names;
        for (const int id : models().WithMembers(selt_get_selected_ids()))
            if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part)) names.insert(part.name);
        return names;
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

TEST_F(Phases, GirdersGoToTheSecondPhaseOfANamedProject) {
    BuildFrame();
    // Keeps the project values as they were before the name is typed, to be loaded twice further
    // down.
    ASSERT_TRUE(diaSaveProjectAttributes("before"));
    ASSERT_TRUE(drive::RunAction("ProjectProperties"));
    drive::Type(project, "Text_324", "Riding hall");
    system.Press(project, "ok");

    ASSERT_TRUE(drive::RunAction("PhaseManager"));
    system.Press(manager, "butAddPhase");
    Cell(2, "colPhaseName", "Girders");
    EXPECT_FALSE(drive::PressButton(manager, "butModifyObjects")) << "nothing is selected";
    const Ids_t girders = Girders();
    ASSERT_EQ(girders.size(), 3u);
    for (const int id : girders) selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
    // One notice after the loop is enough for all three girders.
    sel_notify_listeners();
    Press("butModifyObjects", {2});
    EXPECT_TRUE(drive::CloseFrame(manager));
    EXPECT_EQ(drive::Dump(manager), "");

    // Takes the typed name out of the dialog's values, which the empty text below confirms. When
    // the name shows up again after Reopen, it can't have been left over in memory.
    EXPECT_TRUE(diaLoadProjectAttributes("before"));  // the name must come from the model
    db_project_c_tag loaded;
    diaGetProjectProperties(loaded);
    EXPECT_EQ(loaded.text[1], "");
    Reopen();
    ASSERT_TRUE(drive::RunAction("ProjectProperties"));
    EXPECT_EQ(drive::Text(project, "Text_324"), "Riding hall");
    ASSERT_TRUE(drive::RunAction("PhaseManager"));
    Press("butSelectObjects", {2});
    EXPECT_EQ(selt_get_selected_ids(), girders);
    // The answer has to be given ahead of the press that brings up the question. The phase still
    // holds the girders, so it stays in the list.
    system.Answer("Phase 2 cannot be deleted", 1);
    Press("butDeletePhase", {2});
    EXPECT_EQ(Listed(), "@1 Phase 1|2 Girders|");
    // Starts from row 1 with the girders still selected. The button moves the row selection to the
    // phase of those objects, which is why the next press makes phase 2 current although no row is
    // chosen for it here.
    Press("butSelectPhases", {1});
    system.Press(manager, "butSetCurrentPhase");
    EXPECT_EQ(Listed(), "1 Phase 1|@2 Girders|");
    // Leaves the project values as they were for the tests that follow.
    diaLoadProjectAttributes("before");
}

TEST_F(Phases, ABeamTakesWhatIsWeldedToItAlong) {
    const Ids_t parts = ConnectABeam();
    // Only the beam is selected; its end plate has to follow by itself while the column stays
    // behind.
    Play("objects " + std::to_string(parts[1]));
    Press("butModifyObjects", {2});
    EXPECT_EQ(PartsOf(1), Names_t{"COLUMN"});
    EXPECT_EQ(PartsOf(2), (Names_t{"BEAM", "END PLATE"}));
    // Selects the phase, makes a bolt list of the selection and reads the total from the report
    // window. Each phase writes to a file of its own.
    const auto boltsOf = [&](int phase) {
        Press("butSelectObjects", {phase});
        Play("action CreateReport\nselect qz_report_dialog qz_report_list bolt_list\nset qz_report_dialog qz_report_file bolts_" +
             std::to_string(phase) + "\npush qz_report_dialog create_selected");
        const std::string list = drive::Dump("qz_report");
        const size_t sum = list.find("Bolts  ");
        // Skips the five letters of "Bolts"; stoi passes over the blanks, so "Bolts  4" gives 4. A
        // missing total counts as -1, so 4 in one phase and no total in the other would make 3 and
        // fail.
        return sum == std::string::npos ? -1 : std::stoi(list.substr(sum + 5));
    };
    // The bolts join parts of two phases. Were they listed under both, the sum would be 8.
    EXPECT_EQ(boltsOf(1) + boltsOf(2), 4) << "each once";
    // With the column moved too, no part is left in phase 1.
    Play("objects " + std::to_string(parts[0]));
    Press("butModifyObjects", {2});
    EXPECT_TRUE(models().CreatePhaseHandler()->Objects(std::array{1}, false).empty()) << "bolts and connection go with the last part";
    EXPECT_TRUE(drive::CloseFrame(manager));
}

TEST_F(Phases, AnAssemblyIsOfThatOfItsMainPart) {
    const Ids_t parts = ConnectABeam();
    // The end plate is not the main part of its assembly, so moving it alone is refused and phase
    // 2 stays empty.
    Play("objects " + std::to_string(parts[2]));
    Press("butModifyObjects", {2});
    EXPECT_TRUE(std::string_view(daf_getstatusbartext("main_frame", "status_text_1")).starts_with("Some selected objects have stayed"));
    EXPECT_EQ(PartsOf(2), Names_t());

    // New parts go into the current phase, so the plate drawn next starts out in phase 2.
    Press("butSetCurrentPhase", {2});
    Play("action CreateContourPlate\nkeyin 195,-100,1000\nkeyin 295,-100,1000\nkeyin 295,100,1000\nkeyin 195,-100,1000\naction Interrupt");
    EXPECT_EQ(PartsOf(2).size(), 1u);
    // Takes the last id as that of the newest part, which again relies on the order of creation.
    const int stiffener = productmodel::Structural().ObjectIds(DB_PART).back();
    // The column is named first and stays the main part; the plate joins its assembly and thereby
    // changes to phase 1. That makes four parts there: column, beam, end plate and this one.
    Play("run acmd_create_welding \"\" obj#" + std::to_string(parts[0]) + " obj#" + std::to_string(stiffener));
    EXPECT_EQ(PartsOf(2), Names_t()) << "though it was the current one";
    EXPECT_EQ(PartsOf(1).size(), 4u);
    // The current phase can't be deleted, so phase 1 has to become current first.
    Press("butSetCurrentPhase", {1});
    Press("butDeletePhase", {2});
    EXPECT_EQ(Listed(), "@1 Phase 1|") << "nothing is in it";
    EXPECT_TRUE(drive::CloseFrame(manager));
}

TEST_F(Phases, WhatIsCopiedByItsPhaseKeepsItsConnections) {
    const Ids_t parts = ConnectABeam();
    Play("objects " + std::to_string(parts[0]));
    Press("butModifyObjects", {2});
    // Selects the beam with its end plate and connection, but not the column, which was moved to
    // phase 2 above.
    Press("butSelectObjects", {1});
    EXPECT_TRUE(drive::CloseFrame(manager));
    Play(
        "action CopyTranslate\npush Copy dia_copy_clear\nset Copy dz -1000\nset Copy no_of_copies 1\npush Copy dia_copy_apply\n"
        "push Copy dia_copy_ok");
    // Three parts before, and two copied: 3 + 2 = 5.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 5u) << "a beam, its end plate";
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_SCREW).size(), 2u);
}

TEST_F(Phases, LotsTakeGirdersUpToTheirWeight) {
    constexpr char lots[] = "lot_attrib", filling[] = "lotting", options[] = "dia_option_settings";
    BuildFrame();
    const std::vector<int> girders = Girders();
    ASSERT_TRUE(drive::RunAction("Lots"));
    drive::Type(lots, "lot_number", "7");
    drive::Type(lots, "lot_name", "Lorry");
    drive::Type(lots, "lot_max_weight", "1000");
    system.Press(lots, "insert");
    system.Press(lots, "insert");  // its number is taken
    system.Press(lots, "fill");
    ASSERT_TRUE(drive::SelectRows(filling, "lot_list", {1})) << drive::Dump(filling);
    // Selects one girder alone, reads the weight the lot would have with it, and only then
    // applies. The result is the announced weight, whether or not the lot takes the girder in the
    // end.
    const auto assign = [&](int girder) {
        selt_unselect_all();
        selt_select_object(SELT_ADD, girder, 0, sel_get_object_select_type(girder));
        sel_notify_listeners();
        const std::string weight = drive::Text(filling, "new_weight");
        EXPECT_EQ(drive::Text(filling, "new_diff"), "1");
        system.Press(filling, "apply");
        return std::stod(weight);
    };
    const double one = assign(girders[0]);
    EXPECT_NEAR(one, 477, 1) << "IPE400, 7.2 m";
    // Two girders make about 954, still below the limit of 1000, so no question may appear.
    EXPECT_NEAR(assign(girders[1]), 2 * one, 0.1);
    EXPECT_EQ(drive::Dump("lotting_confirm"), "");
    // The third would bring the lot to about 1431, so from here on each try has to be confirmed.
    assign(girders[2]);
    const auto inLot = [&] { return models().LotAssemblies(models().FindLot(7)).size(); };
    system.Press("lotting_confirm", "no");
    EXPECT_EQ(inLot(), 2u);
    assign(girders[2]);
    cncl_display_cancel_dialog(0);
    // The cancel is pressed before the answer, so the work finds it waiting when "yes" sets it
    // going.
    cnclPressForTest();
    system.Press("lotting_confirm", "yes");
    cncl_delete_cancel_dialog();
    EXPECT_EQ(inLot(), 2u) << "the user has cancelled";
    assign(girders[2]);
    system.Press("lotting_confirm", "yes");
    EXPECT_EQ(inLot(), 3u);
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(inLot(), 2u);
    ASSERT_TRUE(drive::RunAction("SelectAll"));
    // Everything is selected now, and "more" spreads over further lots what the first can't carry.
    system.Press(filling, "apply");
    system.Press("lotting_confirm", "more");
    system.Press(filling, "apply");  // once more changes nothing
    const auto countLots = [] { return std::ranges::distance(models().Lots()); };
    EXPECT_GE(countLots(), 3);
    for (const db_lot_c_tag& lot : models().Lots()) EXPECT_LE(model::objects::WeightOfLot(lot.id), 1000) << lot.number;
    // New lots are numbered from 7 upwards, so a lower number would mean a girder that was left
    // out.
    for (const int girder : girders) EXPECT_GE(models().GetLotNumberOfObject(models().GetAssemblyOf(girder)), 7);
    // One step must take back all the new lots together. Had the second apply recorded a step of
    // its own, this would undo only that and the count would stay up.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(countLots(), 1);
    // Lets the open window catch up with the undo before its fields are read.
    das_processevents(0);
    EXPECT_EQ(drive::Text(filling, "no_of_ass"), "2");
    EXPECT_NEAR(std::stod(drive::Text(filling, "lot_weight")), 2 * one, 0.1);
    drive::CloseFrame(filling);

    drive::Type(lots, "lot_max_weight", "900");  // it weighs more
    system.Press(lots, "modify");
    // Choosing the row again shows the stored limit in place of the typed one. Only the first four
    // characters are compared, so decimals don't matter.
    ASSERT_TRUE(drive::SelectRows(lots, "lot_list", {1}));
    EXPECT_EQ(drive::Text(lots, "lot_max_weight").substr(0, 4), "1000");
    // The lot still holds two girders, and the count after Reopen finds it with both: a filled lot
    // is not deleted.
    system.Press(lots, "delete");
    drive::CloseFrame(lots);

    ASSERT_TRUE(drive::RunAction("Options"));
    ASSERT_TRUE(drive::SelectRows(options, "listCategory", {10})) << drive::Dump(options);
    ASSERT_TRUE(drive::Choose(options, "Optionmenu_10", "cm")) << drive::Dump(options);
    system.Press(options, "ok");
    Reopen();
    EXPECT_EQ(inLot(), 2u);
    EXPECT_EQ(untGetUnitLabel(10), "cm");
    optOptions_c::Get().SetInt("QZ_UNIT_INPUT_LENGTH", 1000);
}

TEST_F(Phases, ALotWeighsAnAssemblyWithAllThatIsInItOnce) {
    constexpr char filling[] = "lotting";
    BuildFrame();
    const std::vector<int> girders = Girders();
    const int outer = models().GetAssemblyOf(girders[0]), inner = models().GetAssemblyOf(girders[1]);
    // The assembly of the first girder takes in that of the second and keeps its id, so one
    // assembly now lies inside the other.
    ASSERT_EQ(models().GetAssemblyService()->MakeAssembly({girders[0], inner}), outer);
    db_lot_c_tag lot;
    for (const int number : {7, 8}) {
        lot.number = number;
        lot.name = "Lorry";
        lot.max_weight = 1000;
        ASSERT_TRUE(model::store::Db().Insert(lot));
    }
    // Written straight to the store, as both levels carry the lot here. After the loop above,
    // lot.id is that of number 8.
    for (const int id : {inner, outer}) {  // both are in the second lot
        db_assembly_s known = *model::store::Db().Get<db_assembly_s>(id);
        known.lot = lot.id;
        ASSERT_TRUE(model::store::Db().Update(known));
    }
    models().CommitChanges();

    ASSERT_TRUE(drive::RunAction("Lots"));
    system.Press("lot_attrib", "fill");
    ASSERT_TRUE(drive::SelectRows(filling, "lot_list", {2}));
    // The outer assembly weighs 954 with the inner one in it. Adding the inner one's 477 again
    // would give 1431.
    EXPECT_NEAR(std::stod(drive::Text(filling, "lot_weight")), 2 * 477, 2);
    ASSERT_TRUE(drive::SelectRows(filling, "lot_list", {1}));
    for (const int girder : {girders[0], girders[1]}) selt_select_object(SELT_ADD, girder, 0, sel_get_object_select_type(girder));
    sel_notify_listeners();
    // Two girders are selected, but they count as one assembly, the outer.
    EXPECT_EQ(drive::Text(filling, "new_diff"), "1");
    system.Press(filling, "apply");
    EXPECT_NEAR(std::stod(drive::Text(filling, "lot_weight")), 2 * 477, 2);
    for (const int girder : {girders[0], girders[1]}) EXPECT_EQ(models().GetLotNumberOfObject(girder), 7);
    // The inner assembly's own entry for the second lot must go as well, or it would stay behind
    // there.
    EXPECT_TRUE(models().LotAssemblies(lot.id).empty());

    // Now the inner assembly is in lot 8 and the outer in lot 7. What has another lot of its own
    // is taken off the outer weight: 954 - 477 = 477.
    db_assembly_s apart = *model::store::Db().Get<db_assembly_s>(inner);
    apart.lot = lot.id;
    ASSERT_TRUE(model::store::Db().Update(apart));
    models().CommitChanges();
    for (const int row : {1, 2}) {
        ASSERT_TRUE(drive::SelectRows(filling, "lot_list", {row}));
        EXPECT_NEAR(std::stod(drive::Text(filling, "lot_weight")), 477, 1) << "each lorry has one of them";
    }
    drive::CloseFrame(filling);
    drive::CloseFrame("lot_attrib");
}

TEST_F(Phases, AreRenumberedSortedFilteredAndDeleted) {
    ASSERT_TRUE(drive::RunAction("PhaseManager"));
    for (int i = 0; i < 2; ++i) system.Press(manager, "butAddPhase");
    Cell(2, "colPhaseNumber", "10");
    Cell(3, "colPhaseNumber", "10");  // taken
    Cell(1, "colPhaseNumber", "7");   // current
    EXPECT_EQ(Listed(), "@1 Phase 1|10 Phase 2|3 Phase 3|");
    drive::PressHeader(manager, table, "colPhaseNumber");
    // Ordered by value from the highest down; as text, 3 would come before 10.
    EXPECT_EQ(Listed(), "10 Phase 2|3 Phase 3|@1 Phase 1|");
    drive::PressHeader(manager, table, "colPhaseName");
    // Fits 1 and 10 but not 3, so phase 3 is hidden and not deleted.
    drive::Type(manager, "txtFldNumberFilter", "1*");
    drive::Type(manager, "txtFldNameFilter", "");
    system.Press(manager, "butFilter");
    EXPECT_EQ(Listed(), "@1 Phase 1|10 Phase 2|");

    system.Answer("current phase cannot be deleted", 1);
    // Row 2 is phase 10 here. It goes, while the current phase in row 1 stays after the message.
    Press("butDeletePhase", {1, 2});
    EXPECT_EQ(Listed(), "@1 Phase 1|");
    ASSERT_TRUE(drive::RunAction("Undo"));
    // Activating a row makes its phase current, as the button does.
    ASSERT_TRUE(drive::ActivateRow(manager, table, 2));
    EXPECT_EQ(Listed(), "1 Phase 1|@10 Phase 2|");
}

TEST_F(Phases, HaveTheAttributesThatTheModelDefines) {
    // The stream is a temporary, closed at the end of this statement, so the definition is
    // complete on disk when Reopen has the model read it.
    std::ofstream(system / "hall/objects.inp") << R"(phase(0, "Phase") {
  tab_page("", "Site", 1) {
    attribute("CRANE_REACH", "Reach", distance, "%d", no, none, "0.0", "0.0") { value("", 0) }
  }
  modify(1)
})";
    Reopen();
    ASSERT_TRUE(drive::RunAction("PhaseManager"));
    // Only one attribute is defined, so there is no seventh column to edit.
    EXPECT_FALSE(drive::EditCell(manager, table, 1, "colUA7", "1"));
    Cell(1, "colUA1", "1250.125");
    EXPECT_NE(drive::Dump(manager).find("Reach [mm]"), std::string::npos) << drive::Dump(manager);
    model::Value_t reach;
    ASSERT_TRUE(models().GetPhaseAttribute(1, "CRANE_REACH", reach));
    // An exact comparison works because .125 is an eighth, which a binary fraction holds without
    // rounding.
    EXPECT_EQ(reach, model::Value_t(1250.125));
    // Emptying the cell removes the attribute instead of storing a zero.
    Cell(1, "colUA1", "");
    EXPECT_FALSE(models().GetPhaseAttribute(1, "CRANE_REACH", reach));
}

TEST_F(Phases, ThatAreUndoneAreNoLongerCurrent) {
    ASSERT_TRUE(drive::RunAction("PhaseManager"));
    system.Press(manager, "butAddPhase");
    Press("butSetCurrentPhase", {2});
    EXPECT_EQ(Listed(), "1 Phase 1|@2 Phase 2|");
    // A single Undo takes back the adding of phase 2, though it was made current afterwards; the
    // current mark falls back to phase 1, and Redo returns both.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Listed(), "@1 Phase 1|") << "or new parts would get a phase that isn't there";
    ASSERT_TRUE(drive::RunAction("Redo"));
    EXPECT_EQ(Listed(), "1 Phase 1|@2 Phase 2|");
}
