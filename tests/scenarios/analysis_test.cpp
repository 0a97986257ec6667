// An engineer makes an analysis model of a cantilever, runs it, and reads the results. The figures are those of the formulas: the column
// stands upright, 3 m of IPE300, with 10 kN across its strong axis at the tip.
// It moves by 5.12 mm for its bending and 0.14 mm for its shear.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <ranges>
#include <tuple>

#include "analysis/manager/analysis_results.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "reports/content/report_run.h"
#include "reports/inquiry/kind_reports.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

// These names address windows in script lines, key presses and dumps. A dump of the first one has
// a row for an analysis model, where "* " marks the current one, followed by its kind, the way it
// takes parts, the state of its results, and the numbers of parts and loads.
constexpr char models_[] = "diaAnalysisModels", results[] = "diaAnalysisResults", fresh[] = "diaAnalysisModelAttributesNew";

// Googletest builds this fixture anew for each test, so a test starts with one column fixed at its
// foot, a tip load of 10 kN and the window for a new analysis model still open. A test therefore
// has to press ok or cancel there before it goes on.
class Cantilever : public testing::Test {
protected:
    Cantilever() {
        system.NewModel();
        // The load goes into the group "Live load" so that its results can be read apart from the
        // weight of the column. Pz is set to 0, which leaves only the push along x at the height
        // of 3000.
        Do({"action ColumnProperties", "set column_attrib profile IPE300", "set column_attrib bottom 0", "set column_attrib top 3000",
            "push column_attrib apply", "action CreateColumn", "keyin 0,0", "key 27", "action PointLoadProperties",
            "set diaLoadMPointLoad optmnu_load_group \"Live load\"", "set diaLoadMPointLoad loadm_Px_input 10",
            "set diaLoadMPointLoad loadm_Pz_input 0", "push diaLoadMPointLoad apply", "action CreatePointLoad", "keyin 0,0,3000",
            "key 27"});
        // Everything is selected before the new model is asked for, because a model made by
        // selected parts and loads takes just the selection. That is how the row in the list gets
        // its "1 | 1" for one part and one load.
        Do({"action SelectAll", "action AnalysisPartProperties", "set analysis_part_column_dialog restraint_combination1 \"Support fixed\"",
            "push analysis_part_column_dialog ok", "action NewAnalysisModel"});
    }
    // A line that fails is reported with its text, but the lines after it still run, as EXPECT
    // does not end the test. The first reported line is thus the one to look at; later ones may
    // fail as its consequence.
    static void Do(std::initializer_list<const char*> lines) {
        for (const char* line : lines) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    }
    // The answer is laid down before the action, since the question comes up while the action runs
    // and nobody is there to reply afterwards. Tests that expect further questions lay down their
    // own answers and call the action directly.
    void Run() {
        system.Answer("qualified", 1);
        Do({"action RunAnalysis"});
    }
    // Looks for pieces of text in the dump of a window, each on its own and in no given order.
    // Leading bars and spaces in a piece matter: "| Up to date |" does not match "| Frozen, out of
    // date |", and "* Model 1" does not match a row that is not current.
    static void ExpectShown(const char* dialog, std::initializer_list<const char*> pieces) {
        const std::string shown = drive::Dump(dialog);
        for (const char* piece : pieces) EXPECT_NE(shown.find(piece), shown.npos) << piece << " is missing in\n" << shown;
    }

    System system;
};

// Runs a whole script written in one string, cut at " / " with its blanks. A slash without blanks
// stays in its line, but a value such as "Tower / north" would be torn apart and has to go through
// a list of lines instead. The separator is a string_view because a plain literal would bring its
// closing null into the pattern.
void play(const std::string& script) {
    for (const auto part : std::views::split(script, std::string_view(" / "))) {
        const std::string line(part.begin(), part.end());
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    }
}

}  // namespace

TEST_F(Cantilever, BendsByTheFormulaAndKeepsItsResults) {
    system.Press(fresh, "ok");
    ExpectShown(models_, {"* Model 1 | Frame | By selected parts and loads | None | 1 | 1 | 0"});
    Run();
    ExpectShown(models_, {"| Up to date |"});
    // The live load is picked by name, so the vertical reaction is 0: the column's own weight is
    // no part of this load case.
    Do({"action DisplayAnalysisResults", "set diaAnalysisResults optLoadCase \"Live load\""});
    // The foot answers 10 kN with -10 and 10 kN × 3 m with -30 kNm. The tip moves 5.267 mm,
    // bending and shear together, and turns by P L² / 2EI = 10000 × 3000² / (2 × 210000 × 83.56e6)
    // = 0.00256, shown in thousandths of a radian.
    ExpectShown(results, {"1 | 0, 0, 0 | -10 | 0 | 0 | 0 | -30 | 0", "2 | 0, 0, 3000 | 5.267 | 0 | 0 | 0 | 2.561 | 0",
                          "1 | 1/A/+0-+3600 | COLUMN IPE300 | 0 | 0 | 10 | 0 | -30 | 0 | "});
    EXPECT_TRUE(qzRunReportTemplate("member_force_list", "./forces.qzr", false)) << qzGetReportFailure();
    analysis::AnalysisModel_i& model = *analysisGetCurrentModel();
    int points = 0;
    constexpr int stress = 4;
    // The graph has to be made before GetLastGraph is read, and the test ends here if that fails,
    // since front() needs at least one value.
    ASSERT_TRUE(model.ShowMemberGraph(0, model.GetParts().at(0), stress, points));
    // 30e6 Nmm over 557e3 mm³ is 53.9 N/mm². The sign depends on the side of the section that is
    // read, hence the absolute value.
    EXPECT_NEAR(std::abs(model.GetLastGraph().values.front()), 30e6 / 557e3, 0.5) << "the moment by the tables' section modulus";
    io_inquire_lines_t report;
    io_inquire_analysis_part(model.GetAnalysisParts().at(0), report);
    const auto isReported = [&](const char* text) {
        return std::ranges::any_of(report, [&](auto& line) { return line.find(text) != line.npos; });
    };
    EXPECT_TRUE(isReported("Cross section: IPE300 H = 300.00 mm B = 150.00 mm") && isReported("(Number 2)"));
    // A file that cannot be read becomes an empty text, so the search below fails with a message
    // instead of throwing. That search also gives the later comparison of two reports its worth,
    // because two empty texts would be equal.
    const std::string forces = tools::LoadFile(qzResolveReportPath("./forces.qzr")).value_or("");
    EXPECT_NE(forces.find("10.00         -30.00           0.00\n"), forces.npos) << forces;

    // From here on the test closes the model and opens it again, so the reference taken above must
    // not be used any more; the rest goes through windows and reports.
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    EXPECT_EQ(analysisGetCurrentModel(), nullptr);
    ASSERT_TRUE(system.OpenModel());
    EXPECT_TRUE(qzRunReportTemplate("member_force_list", "./again.qzr", false)) << qzGetReportFailure();
    EXPECT_EQ(tools::LoadFile(qzResolveReportPath("./again.qzr")).value_or(""), forces) << "nobody has to choose the only model";
    Do({"action DisplayAnalysisModelsDialog"});
    ASSERT_TRUE(drive::SelectRows(models_, "tableAnalysisModels", {1}));
    EXPECT_FALSE(models().CommitChanges()) << "to look at it is no step to undo";
    Do({"action DisplayAnalysisResults", "set diaAnalysisResults optLoadCase \"Live load\""});
    ExpectShown(results, {"\"Results\" = \"Up to date\"", "| 5.267 |"});

    // A change of profile makes the results old but does not throw them away: the state turns to
    // "Out of date" while the 5.267 mm of the IPE300 stay on view.
    Do({"action SelectAll", "action ColumnProperties", "set column_attrib profile IPE360", "set column_attrib bottom 0",
        "set column_attrib top 3000", "push column_attrib modify"});
    ExpectShown(models_, {"| Out of date |"});
    ExpectShown(results, {"\"Results\" = \"Out of date\"", "| 5.267 |"});
    system.Press(models_, "Pushbutton_details");
    ExpectShown("diaAnalysisModelStatus", {"| modified | Profilename has been modified", "Loads | up to date |"});
    // The windows for results and status are still open from before, and they have to follow the
    // new run without being opened again.
    Run();
    ExpectShown(results, {"\"Results\" = \"Up to date\"", "| COLUMN IPE360 |"});
    ExpectShown("diaAnalysisModelStatus", {"Calculation | Calculated |", "Parts | up to date |"});
    ExpectShown(models_, {"| Up to date |"});
    Do({"action SelectAll"});
    // The number in the expected message is part of the check: just one column gets its end
    // forces.
    system.Answer("Parts that have got their end forces: 1", 1);
    Do({"action GetAnalysisResults"});
}

TEST_F(Cantilever, GivesOldResultsOnlyOnPurpose) {
    system.Press(fresh, "ok");
    Run();
    const int column = analysisGetCurrentModel()->GetParts().at(0);
    Do({"action SelectAll", "action DisplayAnalysisMemberResultsBendingZ", "action ColumnProperties", "set column_attrib profile IPE360",
        "push column_attrib modify"});
    // Answer 2 declines to take over the old results, and the attribute read below must therefore
    // be absent from the column.
    system.Answer("has changed since it was calculated", 2);
    Do({"action GetAnalysisResults"});
    double moment = 0;
    EXPECT_FALSE(models().GetAttribute(column, "AD_start_moment", moment)) << "connections are chosen by it";
    // The switch lets old results be read on purpose. It is set back right after the check, so
    // that the steps that follow work under the usual rule.
    analysisShowResults(true);
    // The variable named for the moment only receives the ratio here. The doubt is asked for after
    // the ratio, because it tells about the results that were just asked for.
    EXPECT_TRUE(anaGetObjectUtilityRatio(column, moment) && analysisDoubtOfAskedResults()) << "reports and colours tell it";
    analysisShowResults(false);
    Do({"action FreezeAnalysisResults"});
    ExpectShown(models_, {"| Frozen, out of date |"});
    // The first undo takes back the freezing and the second the IPE360. With the IPE300 back the
    // kept results fit again, so "Up to date" returns without a new run.
    Do({"action Undo", "action Undo"});
    ExpectShown(models_, {"| Up to date |"});
    system.Answer("Parts that have got their end forces: 1", 1);
    Do({"action GetAnalysisResults"});
    EXPECT_TRUE(models().GetAttribute(column, "AD_start_moment", moment));
}

TEST_F(Cantilever, ShowsNoCurveAfterItsResultsAreHidden) {
    system.Press(fresh, "ok");
    Run();
    // Selection and view are set before the first picture, so the three pictures can differ by
    // nothing but the curve.
    Do({"action SelectAll", "view3d -30 20", "picture plain.png", "action DisplayAnalysisMemberResultsBendingZ", "picture curve.png",
        "action HideAnalysisResults", "picture hidden.png"});
    const auto picture = [](const char* file) { return tools::LoadFile(file).value_or(""); };
    // This check also guards the next one: if the pictures could not be read, they would be empty
    // and equal, and the test would fail here.
    EXPECT_NE(picture("curve.png"), picture("plain.png"));
    EXPECT_EQ(picture("hidden.png"), picture("plain.png"));
}

TEST_F(Cantilever, TakesItsWindowsWithItWhenItIsDeleted) {
    system.Press(fresh, "ok");
    Run();
    Do({"action DisplayAnalysisResults", "action AnalysisModelProperties"});
    // The lock's path is put together while the model exists. It carries the model's name and the
    // user's, and the file has to be there before the deletion for its absence afterwards to mean
    // anything.
    const std::string lock = db_get_project_directory_name() + "/Model 1.db6.locked." + db_get_username();
    EXPECT_TRUE(tool_exist_file(lock));
    system.Answer("Delete the analysis model", 1);
    system.Press(models_, "dia_ca_delete");
    for (const char* dialog : {results, "diaAnalysisModelAttributesEdit"})
        EXPECT_FALSE(diaIsDialogDisplayed(std::string(dialog))) << dialog;
    EXPECT_FALSE(tool_exist_file(lock));
    EXPECT_EQ(drive::Dump(models_).find("Model 1"), std::string::npos) << drive::Dump(models_);
    Do({"action Undo"});
    // Undo brings the model back but does not make it current, so its row starts with blanks
    // instead of the star. Only choosing the row does that, and the results are then still up to
    // date.
    ExpectShown(models_, {"  Model 1 |"});
    ASSERT_TRUE(drive::SelectRows(models_, "tableAnalysisModels", {1}));
    ExpectShown(models_, {"* Model 1 | Frame | By selected parts and loads | Up to date | 1 | 1 | 0"});
}

TEST_F(Cantilever, TellsOfTheSlabThatWorksWithABeam) {
    system.Press(fresh, "ok");
    analysis::AnalysisModel_i& model = *analysisGetCurrentModel();
    // The caller owns the part object. It is first bound to one part of one model by Select, then
    // changed, and Modify hands the change on; the report below is read after that.
    const std::unique_ptr<coAnalysisPart_c> part = analysis::Analysis_i::Get()->NewPart();
    ASSERT_TRUE(part->Select(model.GetId(), model.GetParts().at(0)));
    part->SetComposite({true, 1, "C25/30", 120, 0, 500, 1, 0, 8});  // 500 mm on the left, an eighth of 3 m on the right
    ASSERT_TRUE(part->Modify());
    io_inquire_lines_t report;
    io_inquire_analysis_part(model.GetAnalysisParts().at(0), report);
    std::string all;
    // Each line gets a line break at its end, so a piece such as ": 875.00\n" matches a value only
    // where it closes the line. The 875 mm are 500 on the left plus 3000 / 8 = 375 on the right.
    for (const std::string& line : report) all += line + '\n';
    for (const char* piece : {": 875.00\n", ": C25/30\n", ": 120.00\n", ": 25.0\n"}) EXPECT_NE(all.find(piece), all.npos) << piece << all;

    Run();  // of the steel alone
    Do({"action ADExportIFC"});
    std::string file;
    // The export's file name is not assumed: the model's folder is searched by extension. Without
    // such a file the text stays empty and the checks below fail.
    for (const auto& entry : std::filesystem::directory_iterator(model.GetFolder()))
        if (entry.path().extension() == ".ifc") file = tools::LoadFile(entry.path().string()).value_or("");
    // The file gives lengths in metres: 120 mm becomes 0.12, and the two sides of the slab 0.5 and
    // 0.375.
    for (const char* piece : {"IFCLABEL('C25/30')", "IFCLENGTHMEASURE(0.12)", "IFCLENGTHMEASURE(0.5)", "IFCLENGTHMEASURE(0.375)"})
        EXPECT_NE(file.find(piece), file.npos) << piece;
}

TEST_F(Cantilever, KeepsWhatWasUndoneWhileItsPropertiesStayOpen) {
    constexpr char edit[] = "diaAnalysisModelAttributesEdit";
    system.Press(fresh, "ok");
    Do({"action AnalysisModelProperties", "set diaAnalysisModelAttributesEdit MaxNumberOfIterations 77"});
    system.Press(edit, "apply");
    // The comment is typed but not applied when the undo comes. The open window must then show the
    // restored iteration count and still keep the typed text.
    Do({"set diaAnalysisModelAttributesEdit JobComment typed", "action Undo"});
    system.Press(edit, "apply");
    analysis::AnalysisModel_i& model = *analysisGetCurrentModel();
    std::array<std::string, 12> job;
    model.GetJob(job);
    // Had the window kept its 77, the second apply would have written it again. 20 is the count
    // from before the first apply.
    EXPECT_EQ(model.GetIterationCount(), 20);
    EXPECT_TRUE(std::ranges::count(job, "typed"));
}

TEST_F(Cantilever, HasARowInTheListAsLongAsItsModelExists) {
    system.Press(fresh, "ok");
    ExpectShown(models_, {"* Model 1 | "});
    Do({"action Undo"});
    EXPECT_EQ(drive::Dump(models_).find("Model 1"), std::string::npos);
    Do({"action Redo"});
    // The row comes back without the star, as redo does not choose the model either. It must be
    // selected before the copy button is pushed, which works on the selected row.
    ExpectShown(models_, {"  Model 1 | "});
    Do({"select diaAnalysisModels tableAnalysisModels 1", "push diaAnalysisModels dia_ca_copy"});
    ExpectShown(models_, {"  Model 1 (2) | "});
    Do({"action Undo"});
    EXPECT_EQ(drive::Dump(models_).find("Model 1 (2)"), std::string::npos);
    Do({"action Redo"});
    ExpectShown(models_, {"  Model 1 (2) | "});
}

TEST_F(Cantilever, IsCopiedIntoAnotherModelWithItsLoadAndItsSupport) {
    system.Press(fresh, "ok");
    ASSERT_TRUE(system.SaveModel());
    // The folder is noted before the next model is made, because the project directory is then
    // another one. The model was saved first so that there is something on disk to copy from.
    const std::string from = "set qz_copy_model curdir \"" + db_get_project_directory_name() + '"';
    system.NewModel("other");
    Do({"action CreateColumn", "keyin 9000,0", "key 27", "action SelectAll", "action AnalysisPartProperties",
        "push analysis_part_column_dialog ok", "action DisplayAnalysisModelsDialog", "action CopyFromModel", from.c_str(),
        "push qz_copy_model copy_model_copy"});
    ExpectShown(models_, {"Model 1 | Frame | By selected parts and loads | None | 1 | 1 | 0"});
    ASSERT_TRUE(drive::SelectRows(models_, "tableAnalysisModels", {1}));
    Run();  // nothing would hold it without its support
    ExpectShown(models_, {"| Up to date | 1 | 1 | 0"});

    system.Answer("Similar objects", 2);  // delete duplicates
    Do({"push qz_copy_model copy_model_copy"});
    // The first answer drops what is already there twice, so no second analysis model appears.
    // With the other answer the same copy is kept and gets the name "Model 1 (2)".
    EXPECT_EQ(drive::Dump(models_).find("Model 1 (2)"), std::string::npos);
    system.Answer("Similar objects", 1);
    Do({"push qz_copy_model copy_model_copy"});
    ExpectShown(models_, {"Model 1 (2) | Frame | By selected parts and loads | None | 1 | 1 | 0"});
}

TEST_F(Cantilever, RefusesWhatItsEngineCannotDo) {
    // The method is set in the window that the fixture left open. The run then ends with a message
    // about "non-linear", and the state must stay "None" rather than show results.
    Do({"set diaAnalysisModelAttributesNew AnalysisMethod Non-linear"});
    system.Press(fresh, "ok");
    system.Answer("qualified", 1);
    system.Answer("non-linear", 1);
    Do({"action RunAnalysis"});
    ExpectShown(models_, {"| None |"});

    // The same model is put right and run, which shows that the refusal left it usable. The slash
    // in the new name is a trial too, for a model's name also goes into file names, as its lock
    // shows.
    Do({"action AnalysisModelProperties", "set diaAnalysisModelAttributesEdit AnalysisMethod \"First order\"",
        "set diaAnalysisModelAttributesEdit txtFldAnalysisModelName \"Tower / north\""});
    system.Press("diaAnalysisModelAttributesEdit", "ok");
    Run();
    ExpectShown(models_, {"* Tower / north | Frame | By selected parts and loads | Up to date |"});
}

// 300 kN on the mast while 10 kN push its head aside: H / P (tan kL / k - L) for its bending, with k² = P / EI
TEST_F(Cantilever, GoesFurtherAsideWhereItsLoadGoesAlong) {
    // The open window is cancelled and a new model asked for after the second load exists, since
    // the selection must hold both loads: the 10 kN of the fixture and these 300 kN downwards.
    Do({"set diaLoadMPointLoad loadm_Px_input 0", "set diaLoadMPointLoad loadm_Pz_input -300", "push diaLoadMPointLoad apply",
        "push diaAnalysisModelAttributesNew cancel", "action CreatePointLoad", "keyin 0,0,3000", "key 27", "action SelectAll",
        "action NewAnalysisModel", "set diaAnalysisModelAttributesNew AnalysisMethod \"Second order (P-delta)\""});
    system.Press(fresh, "ok");
    Run();
    Do({"action DisplayAnalysisResults", "set diaAnalysisResults optLoadCase \"Live load\""});
    // With EI = 17548 kNm², kL is 0.392 and the formula gives 5.46 mm; the shear's 0.14 mm brings
    // it to 5.6. The foot then carries 10 × 3 + 300 × 0.0056 = 31.7 kNm instead of 30, which the
    // table shows from 31.6 on.
    ExpectShown(results, {"| 0, 0, 3000 | 5.6", "| 0, 0, 0 | -10 | 0 | 300 | 0 | -31.6"});
}

TEST_F(Cantilever, StandsOnAHingeAndIsRefusedAsAMechanism) {  // the support comes from the dialog of the part
    system.Press(fresh, "ok");
    // A column on a hinge with a free head can turn about its foot, so no equilibrium exists. The
    // support is changed by modify after the model was made, which shows that the run goes by the
    // part's present support.
    Do({"action SelectAll", "action AnalysisPartProperties", "set analysis_part_column_dialog restraint_combination1 \"Support pinned\"",
        "push analysis_part_column_dialog modify"});
    system.Answer("qualified", 1);
    system.Answer("take \"Support fixed\"", 1);  // what to do about it
    Do({"action RunAnalysis"});
    ExpectShown(models_, {"| None |"});
}

// An edge beam in two halves, as its column was left out, and a tube that ends on one of them: only its torsion would hold them up.
TEST(AnalysisByHand, RefusesAGirderThatOnlyTheTorsionOfAJoistHolds) {
    System system;
    system.NewModel();
    system.Answer("qualified", 1);
    system.Answer("only the torsion of what ends on a beam holds it", 1);
    // The halves meet at x = 1500, over no column, and the tube ends at x = 500 on the first of
    // them. The pair could fold at its middle joint, and only the tube's resistance to twisting
    // would stop it.
    play(
        "action ColumnProperties / set column_attrib profile HEB160 / set column_attrib top 3600 / push column_attrib ok / "
        "action CreateColumn / keyin 0,0 / keyin 3000,0 / keyin 500,1500 / key 27 / action PartProperties / "
        "set part_attrib profile IPE200 / push part_attrib ok / action CreateBeam / keyin 0,0,3600 / keyin 1500,0,3600 / "
        "keyin 1500,0,3600 / keyin 3000,0,3600 / key 27 / action PartProperties / set part_attrib profile SHS100*5 / "
        "push part_attrib ok / action CreateBeam / keyin 500,0,3600 / keyin 500,1500,3600 / key 27 / action SelectAll / "
        "action NewAnalysisModel / push diaAnalysisModelAttributesNew ok / action AnalysisPartProperties / "
        "set analysis_part_column_dialog restraint_combination1 \"Support fixed\" / push analysis_part_column_dialog modify / "
        "push analysis_part_column_dialog cancel / action RunAnalysis");
    EXPECT_NE(drive::Dump(models_).find("| None |"), std::string::npos) << drive::Dump(models_);
}

// Four columns with beams on their heads, a diagonal in three walls and one in the roof: nothing but their ends is said about the joints.
TEST_F(Cantilever, HasANeighbourWhoseAttributesTellHowItEntersTheAnalysis) {
    // The waiting model is given up, as it was asked for when the beam did not exist yet.
    system.Press(fresh, "cancel");
    // The attributes are set on the physical beam before the model is made, and the analysis part
    // must take them over: Fixed becomes "Connected" and Hinged "Connected by a hinge". Everything
    // is unselected before the pick at the beam's middle, so the window shows the beam's values
    // and not the column's.
    Do({"action PartProperties", "push part_attrib more", "set beam_1 AD_class_type \"Beam - tension only\"",
        "set beam_1 AD_part_profile IPE120", "set beam_1 AD_start_release Fixed", "set beam_1 AD_end_release Hinged",
        "push beam_1 OK_button", "push part_attrib ok", "action CreateBeam", "keyin 0,0,3000", "keyin 4000,0,3000", "key 27",
        "action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok", "action UnselectAll",
        "pick \"View_01 window_1\" 2000 0 3000", "action AnalysisPartProperties"});
    const char* const beam = "analysis_part_beam_dialog";
    EXPECT_EQ(drive::Text(beam, "analysis_class_type"), "Beam - tension only");
    EXPECT_EQ(drive::Text(beam, "adprofile"), "IPE120");
    EXPECT_EQ(drive::Text(beam, "restraint_combination1"), "Connected");
    EXPECT_EQ(drive::Text(beam, "restraint_combination2"), "Connected by a hinge");
}

TEST_F(Cantilever, IsSavedAsItsPropertiesShowItAndLoadedForAnotherApplication) {
    const char* const edited = "diaAnalysisModelAttributesEdit";
    system.Press(fresh, "ok");
    // A second window with the same fields is opened and cancelled in between. The saved file must
    // hold the 77 of the window whose button is pushed, not the values of the other.
    Do({"action AnalysisModelProperties", "set diaAnalysisModelAttributesEdit JobNumber 77", "action NewAnalysisModel"});
    system.Press(fresh, "cancel");  // whose values are others
    Do({"set diaAnalysisModelAttributesEdit saveas_file mine"});
    system.Press(edited, "save_as");

    Do({"action NewAnalysisModel", "set diaAnalysisModelAttributesNew optMenuADEngine CIS/2"});  // it has no design codes
    // The file is loaded while an engine without design codes is chosen, so the test sees whether
    // the engine and the code that depends on it both come back.
    Do({"set diaAnalysisModelAttributesNew get_menu mine"});
    system.Press(fresh, "load");
    EXPECT_EQ(drive::Text(fresh, "JobNumber") + ' ' + drive::Text(fresh, "Optionmenu_SteelDesingCode"), "77 EN 1993-1-1, elastic");
}

TEST_F(Cantilever, UndoBringsBackWhatWasDeletedBeforeAModelWasChosen) {
    system.Press(fresh, "ok");
    Do({"close diaAnalysisModels", "action CreateColumn", "keyin 3000,0", "key 27"});
    const Ids_t columns = productmodel::Structural().ObjectIds(DB_PART);
    // The second id is used below, so the test stops here if there are fewer than two.
    ASSERT_EQ(columns.size(), 2u);
    // The temporary string lives until the whole call has ended, so its pointer is good for as
    // long as the lines run. The model is chosen after the deletion, and that choice must not come
    // between the undo and the deleted column.
    Do({("objects " + std::to_string(columns[1])).c_str(), "key 46", "action DisplayAnalysisModelsDialog",
        "select diaAnalysisModels tableAnalysisModels 1"});
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 1u);
    Do({"action Undo"});
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART), columns);
    Run();
    ExpectShown(models_, {"| Up to date | 1 | 1 |"});
    // The result is not checked, as there may be fewer than eight steps to take back and an undo
    // may find nothing left.
    for (int i = 0; i < 8; ++i) vgRunScriptLine("action Undo", nullptr);  // until the analysis model and the column are gone
    EXPECT_TRUE(productmodel::Structural().ObjectIds(DB_PART).empty());
    EXPECT_EQ(analysisGetCurrentModel(), nullptr);
}

TEST_F(Cantilever, UndoAfterARunTakesBackTheLastPart) {
    // A model made of the full model takes in the second column without its being selected, so the
    // number of parts goes from 1 to 2.
    Do({"set diaAnalysisModelAttributesNew optMnuCreationMethod \"Full model\""});
    system.Press(fresh, "ok");
    Run();
    Do({"action CreateColumn", "keyin 3000,0", "key 27"});
    Run();
    // One undo reaches the column, although a run lies in between: a run is no step of its own.
    // The results then belong to two columns and are out of date for one; redo makes them fit
    // again.
    Do({"action Undo"});
    ExpectShown(models_, {"| Full model | Out of date | 1 | 1 |"});
    Do({"action Redo"});
    ExpectShown(models_, {"| Full model | Up to date | 2 | 1 |"});
}

TEST(BracedFrame, HasPlainJointsUnlessToldOtherwise) {
    System system;
    system.NewModel();
    // This local function hides the one above and runs its line uncut.
    const auto play = [](const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; };
    for (const char* foot : {"0:0", "6000:0", "0:6000", "6000:6000"}) play(std::string("run acmd_create_column \"\" pos#") + foot + ":0");
    for (const char* ends : {"0:0:3600;6000:0:3600", "0:6000:3600;6000:6000:3600", "0:0:3600;0:6000:3600", "6000:0:3600;6000:6000:3600",
                             "0:0:0;6000:0:3600", "0:6000:0;6000:6000:3600", "0:0:0;0:6000:3600", "0:0:3600;6000:6000:3600"})
        play(std::string("run acmd_create_part_by_two_points beam pos#") + ends);
    for (const char* line :
         {"action LineLoadProperties", "set diaLoadMLineLoad optmnu_load_group Snow", "set diaLoadMLineLoad loadm_pz1_input -6",
          "push diaLoadMLineLoad ok", "action CreateLineLoad", "keyin 0,0,3600", "keyin 6000,0,3600", "key 27", "action SelectAll",
          "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok", "answer qualified 1", "action RunAnalysis",
          "action DisplayAnalysisResults", "set diaAnalysisResults optLoadCase Snow"})
        play(line);
    const std::string shown = drive::Dump(results);
    // 6 kN/m on 6 m give 6 × 6 / 2 = 18 kN at the end and 6 × 6² / 8 = 27 kNm at midspan. Rigidly
    // held ends would leave only q l² / 24 = 9 kNm there, so the 27 shows that the joints turn
    // freely.
    EXPECT_NE(shown.find("| 0 | 0 | 18 | 0 | -27 | 0 |"), shown.npos) << "q l / 2 and q l² / 8 in\n" << shown;
}

TEST_F(Cantilever, TellsHowItsResultsStayAtHand) {  // without its window all commands of the analysis are grey
    system.Press(fresh, "ok");
    system.Press(models_, "close");
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_NE(told.find("Push it aside"), told.npos) << told;
}

TEST_F(Cantilever, TellsOfABraceThatCameLater) {
    system.Press(fresh, "ok");
    Run();
    ExpectShown(models_, {"| Up to date |"});
    // The brace meets the column at a height of 2000 but came after the model was made by
    // selection. It is not taken in; the state has to tell of it, in the list as well as in the
    // report.
    Do({"run acmd_create_part_by_two_points beam pos#0:0:2000;2000:0:0"});
    ExpectShown(models_, {"| Parts are left out |"});
    EXPECT_TRUE(qzRunReportTemplate("member_force_list", "./forces.qzr", false)) << qzGetReportFailure();
    const std::string list = tools::LoadFile(qzResolveReportPath("./forces.qzr")).value_or("");
    EXPECT_NE(list.find("Results: Parts are left out"), list.npos) << list;
}

TEST_F(Cantilever, LeavesTheAnalysisWithItsAnalysisPart) {
    system.Press(fresh, "ok");
    // The analysis part is deleted, not the column itself. The model loses its part but keeps its
    // load, hence 0 and 1, and undo puts the part back into the model.
    Do({("objects " + std::to_string(analysisGetCurrentModel()->GetAnalysisParts().at(0))).c_str(), "action DeleteSelected"});
    ExpectShown(models_, {"| None | 0 | 1 |"});
    Do({"action Undo"});
    ExpectShown(models_, {"| None | 1 | 1 |"});
}

// A window round a girder also takes the upper ends of the columns' analysis parts, not the columns.
TEST(SelectedByAWindow, AGirderTakesNoColumnAlong) {
    const std::string portal =
        "action ColumnProperties / set column_attrib profile HEA200 / set column_attrib bottom 0 / set column_attrib top 5000 / "
        "push column_attrib ok / action CreateColumn / keyin 0,0 / keyin 6000,0 / key 27 / action SelectAll / "
        "action AnalysisPartProperties / set analysis_part_column_dialog restraint_combination1 \"Support fixed\" / "
        "push analysis_part_column_dialog ok / action PartProperties / set part_attrib profile HEA300 / push part_attrib ok / "
        "action CreateBeam / keyin 0,0,4000 / keyin 6000,0,4000 / key 27 / action SelectAll / action NewAnalysisModel / "
        "push diaAnalysisModelAttributesNew ok / view3d 0 0";
    const std::string run = " / action RunAnalysis / action DisplayAnalysisResults / set diaAnalysisResults optLoadCase Permanent";
    constexpr double columns = 4.145, girder = 5.2;  // kN
    // Each case holds what is done to the selection, the vertical sum expected in kN and the row's
    // state. The copied girder is not in the model, so the weight stays and parts are left out;
    // the moved one still counts; the deleted one leaves the weight of the columns alone.
    const std::tuple<std::string, double, const char*> cases[] = {
        {"action CopyTranslate / set Copy dz 700 / push Copy dia_copy_apply / push Copy dia_copy_ok", columns + girder,
         "| Parts are left out | 3 |"},
        {"action MoveTranslate / set Move dz 700 / push Move dia_move_apply / push Move dia_move_ok", columns + girder,
         "| Up to date | 3 |"},
        {"action DeleteSelected", columns, "| Up to date | 2 |"},
        {"action AnalysisPartProperties / set analysis_part_beam_dialog restraint_combination1 Connected / "
         "push analysis_part_beam_dialog modify / push analysis_part_beam_dialog cancel",
         columns + girder, "| Up to date | 3 |"}};
    for (const auto& [change, weight, state] : cases) {
        SCOPED_TRACE(change);
        System system;
        system.NewModel();
        system.Answer("qualified", 1);
        play(portal);
        // In the front view the window spans heights from 3000 to 5200. The girder at 4000 lies
        // wholly inside, while the columns run from 0 to 5000 and reach in only with their heads.
        play(std::string("drag \"") + dau_getactiveworkareaname() + "\" -1000 0 5200 7000 0 3000 / " + change + run);
        const std::string shown = drive::Dump(results), sum = "Sum:  Fx 0  Fy 0  Fz ";
        const size_t place = shown.find(sum);
        ASSERT_NE(place, shown.npos) << shown;
        // The number is read from just behind the label, and atof stops at the first character
        // that is no part of it. The check above makes sure that the label was found before its
        // place is used.
        EXPECT_NEAR(std::atof(shown.c_str() + place + sum.size()), weight, 0.01);
        EXPECT_NE(drive::Dump(models_).find(state), std::string::npos) << drive::Dump(models_);
    }
}

// Frames from the door to the feet, with what they have there by hand
TEST(AnalysisByHand, BringsMomentsAndWindToTheFeet) {
    // The pieces are made to be joined: those that follow a beam or a load start with " / key 27"
    // to end the command before them, so head and wind can be put in or left out freely.
    const std::string columns = "action CreateColumn / keyin 0,0 / keyin 6000,0 / key 27 / ",
                      model =
                          " / key 27 / action SelectAll / action NewAnalysisModel / push diaAnalysisModelAttributesNew ok / "
                          "action AnalysisPartProperties / set analysis_part_column_dialog restraint_combination1 \"Support fixed\" / "
                          "push analysis_part_column_dialog modify / push analysis_part_column_dialog cancel",
                      wall = "action ColumnProperties / set column_attrib profile CHS139.7*10 / push column_attrib ok / " + columns +
                             "action PartProperties / set part_attrib profile L150*150*10 / set part_attrib position_depth middle / "
                             "push part_attrib ok / action CreateBeam / keyin 0,0,0 / keyin 6000,0,3600",
                      head =
                          " / key 27 / action PartProperties / set part_attrib profile HEA200 / push part_attrib ok / "
                          "action CreateBeam / keyin 0,0,3600 / keyin 6000,0,3600",
                      wind =
                          " / key 27 / action AreaLoadProperties / set diaLoadMAreaLoad optmnu_load_group Wind / "
                          "set diaLoadMAreaLoad loadm_py1_input 1 / set diaLoadMAreaLoad loadm_py2_input 1 / "
                          "set diaLoadMAreaLoad loadm_py3_input 1 / set diaLoadMAreaLoad loadm_py4_input 1 / push diaLoadMAreaLoad ok / "
                          "action CreateAreaLoad / keyin 0,0,0 / keyin 6000,0,0 / keyin 6000,0,3600";
    const struct {
        std::string script, group;
        double force, moment;  // at each foot, kN and kNm; along y or down, and about x
    } cases[] = {              // A girder of 5.2 kN on the outer side of the columns' flanges, 300 mm from their axes
                 {columns + "action CreateBeam / keyin 0,300,3000 / keyin 6000,300,3000" + model, "Permanent", 7.007, 0.78},
                 // 1 kN/m² on 3 m for each post, whatever braces them, and whether a beam lies on them
                 {wall + head + wind + model, "Wind", -10.8, 10.8 * 1.8},
                 {wall + wind + model, "Wind", -10.8, 10.8 * 1.8}};
    for (const auto& [script, group, force, moment] : cases) {
        System system;
        system.NewModel();
        system.Answer("qualified", 1);
        play(script + " / action RunAnalysis");
        analysis::AnalysisModel_i& frame = *analysisGetCurrentModel();
        int loadCase = 0;
        // The load case is found by the name of its group, since its number is not known
        // beforehand; it stays 0 if no name fits.
        for (LoadGroup_s known; const int one : frame.GetResultCases())
            if (one > 0 && frame.GetLoadGroup(one, known) && known.name == group) loadCase = one;
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        ASSERT_TRUE(frame.GetResults(loadCase, nodes, members));
        int feet = 0;
        for (const NodeResult_s& node : nodes) {
            // Only nodes at height 0 count as feet. The brace also starts at the foot of a post,
            // so the count of two below shows that both share one node there.
            if (node.at.z != 0) continue;
            ++feet;
            // Reactions come in N and Nmm, so kN are multiplied by 1000 and kNm by 1e6. Index 1 is
            // the force along y, 2 the one upwards and 3 the moment about x; the tolerances are
            // 0.02 kN and 0.02 kNm.
            EXPECT_NEAR(node.reaction[group == "Wind" ? 1 : 2], force * 1000, 20) << script;
            EXPECT_NEAR(node.reaction[3], moment * 1e6, 2e4) << script;
        }
        EXPECT_EQ(feet, 2);
    }
}
