// An engineer gives a column another yield strength, keeps it as a saved set, and finds its use of the strength halved.

#include <gtest/gtest.h>

#include "analysis/manager/model_manager.h"
#include "calvix/analysis.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr char column[] = "analysis_part_column_dialog", table[] = "DesignParameters";

// Builds a column of IPE300, 3 m high, with 10 kN at its top, and leaves the dialog of its
// analysis part open for the tests. They type into that dialog, give the values with modify and
// compare the use of the strength before and after.
struct DesignValues : testing::Test {
    DesignValues() {
        system.NewModel();
        // Properties are applied before the command that creates the object, which takes them from
        // there.
        Do({"action ColumnProperties", "set column_attrib profile IPE300", "set column_attrib bottom 0", "set column_attrib top 3000",
            "push column_attrib apply", "action CreateColumn", "keyin 0,0", "key 27", "action PointLoadProperties",
            "set diaLoadMPointLoad loadm_Px_input 10", "push diaLoadMPointLoad apply", "action CreatePointLoad", "keyin 0,0,3000",
            "key 27"});
        // The support is given to the part before the analysis model is made from it. The dialog
        // is then opened a second time, so that it shows the part as it stands in that model.
        Do({"action SelectAll", "action AnalysisPartProperties", "set analysis_part_column_dialog restraint_combination1 \"Support fixed\"",
            "push analysis_part_column_dialog ok", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok", "action SelectAll",
            "action AnalysisPartProperties"});
    }
    static void Do(std::initializer_list<const char*> lines) {
        for (const char* line : lines) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    }
    // Calculates at each call, so it sees what a dialog has just given. Run sets success before it
    // is read, as the left side of && comes first. The tests compare the value only with an
    // earlier one of the same column.
    static double Utility() {
        analysis::AnalysisModel_i& model = *analysisGetCurrentModel();
        bool success = false;
        double utility = 0;
        EXPECT_TRUE(model.Run(0, success) && success) << model.GetRunProblem();
        EXPECT_TRUE(model.GetResultValue(23, model.GetParts().at(0), utility));
        return utility;
    }
    // The map is returned by value, so Part()[1] works on a temporary: a missing key reads as 0
    // and the part stays as it is.
    static std::map<int, double> Part() {
        coAnalysisPart_c part;
        return part.Select(analysisGetCurrentModel()->GetAnalysisParts().at(0)) ? part.GetDesignValues() : std::map<int, double>();
    }
    System system;
};

}  // namespace

TEST_F(DesignValues, OfAPartAreTypedSavedAndCalculatedWith) {
    const double before = Utility();
    ASSERT_TRUE(drive::SelectRows(column, table, {1}));
    // Typed in N/mm² and stored under key 1 in N/m²: 470 × 1e6 = 470e6. That is twice the 235 of
    // the steel, so the use of the strength halves.
    ASSERT_TRUE(drive::EditCell(column, table, 1, "DesignParValue", "470")) << drive::Dump(column);
    system.Press(column, "modify");
    ASSERT_EQ(Part().size(), 1u);
    EXPECT_NEAR(Part()[1], 470e6, 1) << "N/m²";
    EXPECT_NEAR(Utility(), before / 2, 0.02 * before) << "S235; its weight makes it buckle as easily as before";

    drive::Type(column, "saveas_file", "strong");
    system.Press(column, "save_as");
    const std::string file = db_get_project_directory_name() + "/attributes/strong.clm_design";
    // The file holds the same key and the same unit as the part, not the 470 that was typed.
    EXPECT_TRUE(tools::LoadFile(file).value_or("").starts_with("settings_begin\n1 470000000.0"));
    // Going back to the default removes the entry from the part instead of storing the default's
    // value, so the map is empty afterwards.
    ASSERT_TRUE(drive::EditCell(column, table, 1, "DesignParUseDefault", "Yes"));
    system.Press(column, "modify");
    EXPECT_TRUE(Part().empty()) << "given back to the code";
    // Load brings the saved set into the dialog, and modify gives it to the part.
    system.Press(column, "load");
    system.Press(column, "modify");
    EXPECT_NEAR(Part()[1], 470e6, 1);
}

TEST_F(DesignValues, CanBeTypedWhereNoAnalysisModelIsActive) {  // as after a model was opened
    const double before = Utility();
    // The id is remembered, because closing the models leaves none active. The strength is then
    // typed without a model, and the old one is activated again only to calculate with it.
    const int model = analysisGetCurrentModelId();
    Do({"push analysis_part_column_dialog cancel", "push diaAnalysisModels close", "action SelectAll", "action AnalysisPartProperties"});
    ASSERT_EQ(analysisGetCurrentModelId(), 0);
    ASSERT_TRUE(drive::EditCell(column, table, 1, "DesignParValue", "470")) << drive::Dump(column);
    system.Press(column, "modify");
    analysisActivateModel(model);
    EXPECT_NEAR(Utility(), before / 2, 0.02 * before);
}

TEST_F(DesignValues, AreExplainedAndHaveFactorsOfTheirCode) {
    constexpr char one[] = "dia_design_param_string", model[] = "diaAnalysisModelAttributesEdit";
    const double before = Utility();
    // Activating the row opens a dialog for this one value. Its ok hands the text back to the
    // table, and the part gets it only with modify.
    ASSERT_TRUE(drive::ActivateRow(column, table, 1));
    EXPECT_NE(drive::Dump(one).find("Yield strength - 0: that of the material"), std::string::npos) << drive::Dump(one);
    drive::Type(one, "StringValue", "470");
    system.Press(one, "ok");
    system.Press(column, "modify");
    EXPECT_NEAR(Part()[1], 470e6, 1);

    Do({"action AnalysisModelProperties"});
    // The factor divides the strength: 470 / 2 = 235, which is what the column had at first, so
    // the use returns to its first value.
    ASSERT_TRUE(drive::EditCell(model, "SteelDesignTable", 1, "SteelFactorValueColumn", "2")) << drive::Dump(model);
    system.Press(model, "ok");
    EXPECT_NEAR(Utility(), before, 0.02 * before) << "twice the strength by a factor of two";
}

TEST_F(DesignValues, TellWhatTheEngineLeavesOut) {
    Do({"set analysis_part_column_dialog CompositeBeam \"With a slab of concrete\"", "push analysis_part_column_dialog modify"});
    bool success = false;
    // Whether the run succeeds doesn't matter here; it is needed for the warnings it leaves.
    analysisGetCurrentModel()->Run(0, success);
    const auto isTold = [](const std::string& line) { return line.find("without their slabs") != line.npos; };
    EXPECT_TRUE(std::ranges::any_of(analysisGetCurrentModel()->GetWarnings(), isTold));
}
