// One session, several models: the next one begins as if it were the first.

#include <gtest/gtest.h>

#include <filesystem>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "drawings/output/plot_file_names.h"
#include "fenestra/overview.h"
#include "model/operations/view_commands.h"
#include "shell/lifecycle/open_model.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

// A failed line is reported with its text but does not stop the test, so the steps after it still
// run and may fail as a consequence; the first message is the one to look at.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

}  // namespace

// Both models go through the same table. The first round notes what a field shows before anything
// is typed, then types another value and applies it; the second round expects the noted text
// again. The defaults are therefore not written down here, and changing one needs no change in
// this test.
TEST(NextModel, HasNoValuesOfTheDialogsOfTheLast) {
    System system;
    const struct {
        const char *action, *dialog, *field, *value, *apply;
    } cases[] = {
        {"PartProperties", "part_attrib", "name", "RAFTER", "apply"},
        {"RebarGroupProperties", "rebar_group", "txtFldSize", "25", "apply"},
        {"PointLoadProperties", "diaLoadMPointLoad", "loadm_Px_input", "17", "apply"},
        {"PointLoadProperties", "diaLoadMPointLoad", "szGroupName", "0", "apply"},
        {"AnalysisPartProperties", "analysis_part_column_dialog", "restraint_combination1", "Support fixed", "apply"},
        {"ComponentCatalog", "joint_101", "tpl1", "25", "apply_button"},
        {"CopyTranslate", "Copy", "dx", "12000", "dia_copy_apply"},
        {"PointRaster", "Point raster", "dia_pr_x0", "500", "dia_pr_create"},
        {"PointsParallel", "dia_point_dist", "dia_pi_distances", "750", "dia_point_dist_apply"},
        {"GridViews", "dia_grid_views_dialog", "XText", "AXIS", "grid_views_create"},
        {"CreateGADrawing", "Create GA-drawing", "dia_creation_mode", "One drawing for each view", "create"},
        {"ImportDWG", "dia_import_dwg", "offset_x", "5000", "import"},
        {"PrintReport", "print_report_dialog", "dia_print_filename", "/tmp/first.qzr", "print"},
        {"PublishAsWebPage", "PublishAsWebPage", "PageTitle", "The first hall", "pushbutton_21"},
        {"ProjectProperties", "dia_project_dialog", "Text_324", "The first hall", "modify"},
        {"ChamferProperties", "dia_chamfer_dialog", "proCHAMFER_DZ1", "15", "apply"},
        {"CreateMISList", "mis_attrib", "list_file", "first.kss", "create_all"},
        {"Lots", "lot_attrib", "lot_name", "First lorry", "insert"},
        {"ExportDrawings", "diaExportDrawings", "textFileName", "nest", "export"},
    };
    // One entry per case in the order of the table. The first round appends and the second reads
    // by index, so both rounds must walk through the cases in the same order; i moves on in the
    // second round only.
    std::vector<std::string> first;
    for (const bool isFirst : {true, false}) {
        system.NewModel(isFirst ? "first" : "second");
        play("run acmd_create_column \"\" pos#0:0:0");
        for (size_t i = 0; const auto& [action, dialog, field, value, apply] : cases) {
            play("action NumberModified");  // the material list would ask for it
            play("action SelectAll");
            play(std::string("action ") + action);
            // The table names joint_101 as the dialog, but the action by itself leads to the
            // catalog. Row 2 there has to be activated before the field can be read.
            if (action == std::string_view("ComponentCatalog")) play("activate ElementCatalogDialog tableElements 2");
            const std::string shown = drive::Text(dialog, field);
            if (isFirst) {
                first.push_back(shown);
                play(std::string("set \"") + dialog + "\" " + field + " \"" + value + '"');
                system.Press(dialog, apply);
                // Guards the second round: if the typed value were what the field shows anyway, a
                // value carried over from the first model could not be told from a default.
                EXPECT_NE(drive::Text(dialog, field), shown) << "the case shows nothing";
            } else {
                EXPECT_EQ(shown, first[i++]) << dialog << ' ' << field;
            }
        }
        play("action StrandProperties");  // whose unbonded lengths are rows of a table
        // Selecting row 1 has to fail in both rounds. In the first nothing has been added yet; in
        // the second the row that was added and applied below, in the first model, must not have
        // come along.
        EXPECT_FALSE(drive::SelectRows("rebar_strand_pattern", "diaUnbondingTable", {1}));
        system.Press("rebar_strand_pattern", "add");
        system.Press("rebar_strand_pattern", "apply");
    }
}

TEST(NextModel, IsNumberedByItsOwnRules) {  // whatever holds in others, and in the firm
    System system;
    system.NewModel("first");
    const auto setNameCounts = [](const char* value) {
        play("action NumberingSettings");
        play(std::string("set m3_dialog m3_profile_name ") + value);
        play("push m3_dialog m3_ok");
    };
    // Looks the value up through the same dialog but leaves with the cancel button, where
    // setNameCounts leaves with m3_ok.
    const auto nameCounts = [] {
        play("action NumberingSettings");
        const std::string value = drive::Text("m3_dialog", "m3_profile_name");
        play("push m3_dialog m3_cancel");
        return value;
    };
    const std::string usual = nameCounts();
    setNameCounts("0");
    const std::string own = nameCounts();
    // If 0 were the usual value, both comparisons below would hold whichever model's rules were in
    // force.
    ASSERT_NE(own, usual);
    // The first model is opened again at the end, so its rule has to be saved before another model
    // takes its place.
    play("action acmd_save_model");
    system.NewModel("second");
    EXPECT_EQ(nameCounts(), usual);
    system.CloseModel();
    ASSERT_TRUE(cmdOpenModelFromCommandLine((system / "first").c_str()));
    EXPECT_EQ(nameCounts(), own);
}

// The remembered folder lies inside the first model in one round and beside the models in the
// other. The next model must drop the former and may keep the latter, hence the comparison with
// !isInModel.
TEST(NextModel, WritesItsDrawingsNotOverThoseOfTheLast) {  // which have the same names
    const struct {
        const char *action, *dialog, *field, *prefix, *name;
    } cases[] = {{"ExportDrawings", "diaExportDrawings", "textFileName", "DrawingExportDialog.", "Filename"},
                 {"PrintDrawings", "Plot", "file_name", "PlotDialog.", "PlotDirectory"}};
    System system;
    for (const bool isInModel : {true, false}) {
        const std::string folder = system / (isInModel ? "first/issued" : "everybody");
        system.NewModel("first");
        for (const auto& remembered : cases) {
            diaSetRegistryString("GUI", remembered.prefix, remembered.name, folder.c_str());
            // The note is made while the first model is open and after the folder is stored, so
            // that both belong together when the next model is created.
            plotfile_note_model("GUI", remembered.prefix);
        }
        system.NewModel(isInModel ? "second" : "third");
        for (const auto& [action, dialog, field, prefix, name] : cases) {
            play(std::string("action ") + action);
            EXPECT_EQ(drive::Text(dialog, field) == folder, !isInModel) << drive::Text(dialog, field);
        }
        system.CloseModel();
        // The next round creates a model called first again, so the old folder has to go. The
        // models that follow it are called second and third and do not collide.
        std::filesystem::remove_all(system / "first");
    }
    // What is remembered here outlasts a model, as the second round expects, so it is overwritten
    // before other tests run.
    for (const auto& remembered : cases) diaSetRegistryString("GUI", remembered.prefix, remembered.name, "");
}

TEST(NextModel, HasNoDialogOfTheLast) {  // whose buttons would write into it
    System system;
    system.NewModel("first");
    // The names are joined in the order of the list, so the comparison at the end covers which
    // dialogs are open and their order, and a failure prints them.
    const auto open = [] {
        std::string names;
        for (const auto& dialog : drive::OpenDialogs()) names += dialog.name + ' ';
        return names;
    };
    const std::string before = open();
    for (const char* action :
         {"ProjectProperties", "PartProperties", "RebarGroupProperties", "ChamferProperties", "DisplaySettings", "SelectionFilter",
          "ObjectRepresentation", "Sequencer", "AutoConnection", "PointLoadProperties", "NumberingSettings", "PhaseManager", "DrawingList",
          "ModelBrowser", "CreateReport", "LoadGroups", "NewAnalysisModel", "InquireObject", "MoveRotate"})
        play(std::string("action ") + action);
    // Nineteen actions were played. Without this check the test would also pass if hardly a dialog
    // had opened; the bound leaves room for a few that do not add one.
    EXPECT_GT(drive::OpenDialogs().size(), 15u);
    system.NewModel("second");
    EXPECT_EQ(open(), before);
}

// The second keyin leaves 6000,4000 as the last position of the first model. If the second model
// counted @1000,0 from there, its column would stand at 7000,4000 and the box around 1000,0 would
// hold no part.
TEST(NextModel, CountsTypedPositionsFromItsOwnPicks) {
    System system;
    for (const char* name : {"first", "second"}) {
        system.NewModel(name);
        play("action CreateColumn");
        play("keyin @1000,0");
        play("keyin 6000,4000");
        const auto isPart = [](int id) { return models().dbGetObjectType(id) == DB_PART; };
        EXPECT_EQ(std::ranges::count_if(models().ObjectsInBox({{900, -100, -100}, {1100, 100, 100}}), isPart), 1) << name;
    }
}

// After the first loop the mode is 1. Opening model 0 must switch it off and opening model 1 must
// switch it on again, so neither check can pass just because the mode was left alone.
TEST(NextModel, ShowsWhereItSnapsAsItWasLeft) {
    System system;
    for (const int isOn : {0, 1}) {
        system.NewModel(std::to_string(isOn));
        SetSnapModeActive(isOn);
        EXPECT_TRUE(system.SaveModel());
    }
    for (const int isOn : {0, 1}) {
        EXPECT_TRUE(system.OpenModel(std::to_string(isOn)));
        EXPECT_EQ(IsSnapModeActive(), isOn);
    }
}
