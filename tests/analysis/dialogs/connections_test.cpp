// An engineer changes how the parts of an analysis model are joined and supported. The figures are those of the formulas: two beams in a
// line, 3 m of IPE300 each, clamped at their far ends, with 10 kN where they meet.

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>

#include "analysis/dialogs/connectivity_dialog.h"
#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "calvix/analysis.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/controls/table_control.h"
#include "fenestra/frames.h"
#include "fundora/file.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;
using model::store::Db;

namespace {

// Each test starts with the two beams in an active analysis model, changes the way they are joined
// or held through dialogs and script lines, and measures the effect with Root, which calculates
// anew at each call. The object ids and the model pointer are set once by the constructor and
// shared with the test's body.
class Beams : public testing::Test {
protected:
    Beams() {
        system.NewModel();
        // The beams run from x = 0 to 3000 and from 3000 to 6000 at the same height, so the end of
        // the first is the start of the second.
        for (int i = 0; i < 2; ++i) {
            db_part_s part;
            part.profile = "IPE300";
            part.material = "S235JR";
            part.name = i ? "SECOND" : "FIRST";
            beams[i] = models().CreateBeam(part, {3000.0 * i, 0, 3000}, {3000.0 * i + 3000, 0, 3000});
        }
        db_loadgroup_s group;
        group.name = "Crane";
        group.kind = 1004;
        db_load_s load;
        load.type = DB_POINT_LOAD;
        load.loadGroup = crane = Db(1).Insert(group);
        load.part = beams[0];
        // The load is attached to the first beam but stands at the common point. Its force is in
        // newtons, so -10000 along Z is the 10 kN, downwards.
        load.points = {{3000, 0, 3000}};
        load.magnitudes[0] = {0, 0, -10000};
        auto fresh = analysis::Analysis_i::Get()->NewModel();
        fresh->SetName("Beams");
        fresh->SetCreationMethod(2);
        fresh->SetPhysicalFrozen(true);
        // The set takes over the new model and gives back an id, after which the local pointer is
        // empty. The model has to be made active by that id before it can be fetched again as the
        // current one.
        analysisActivateModel(analysis::Analysis_i::Get()->GetModelSet()->Insert(std::move(fresh)));
        frame = analysisGetCurrentModel();
        frame->AddObjects({beams[0], beams[1], Db(1).Insert(load)}, true);
        // Own weight is switched off, since the formulas know only the 10 kN. The first beam is
        // held at its start and the second at its end, which are the far ends; the connections of
        // both ends go back to their defaults, so nothing but the model decides whether the beams
        // are joined.
        for (const int i : {0, 1}) {
            db_analysis_part_s part = *Db(1).Get<db_analysis_part_s>(frame->FindPart(beams[i]));
            part.selfWeight = false;
            (i ? part.end : part.start).kind = 1;
            part.start.connection = part.end.connection = {};
            Db(1).Update(part);
        }
        models().CommitChanges();
    }
    // A line that fails is reported with its text, and the lines after it still run.
    static void Do(std::initializer_list<const char*> lines) {
        for (const char* line : lines) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    }
    // The table is filled completely before the listeners are told, so open dialogs see the
    // finished selection once and not each step towards it.
    static void Select(std::initializer_list<int> ids) {
        selt_unselect_all();
        for (const int id : ids) selt_select_object(SELT_ADD, id, 0, 1);
        sel_notify_listeners();
    }
    // Calculates the model and reads the reaction to the crane group at the node with x below 1
    // mm. Both horizontal moment components are combined, so the result has no sign; forces in N
    // and lengths in mm give Nmm, and 1e6 of them are one kNm. Without such a node the answer is
    // 0.
    double Root() {  // kNm at the clamped start
        bool success = false;
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        frame->Run(0, success);
        models().CommitChanges();
        EXPECT_TRUE(success) << frame->GetRunProblem();
        frame->GetResults(crane, nodes, members);
        const auto start = std::ranges::find_if(nodes, [](const NodeResult_s& node) { return node.at.x < 1; });
        return start == nodes.end() ? 0 : std::hypot(start->reaction[3], start->reaction[4]) / 1e6;
    }

    System system;
    int beams[2] = {}, crane = 0;
    analysis::AnalysisModel_i* frame = nullptr;
};

// Moments at the clamped start, in kNm. Joined, the beams are one of 6 m clamped at both ends: 10
// × 6 / 8 = 7.5. Alone, the first is a cantilever with the whole load: 10 × 3 = 30. With a hinge
// between them, two equal cantilevers carry 5 kN each: 5 × 3 = 15.
constexpr double joined = 7.5, alone = 30, hinged = 15;

}  // namespace

TEST_F(Beams, AreJoinedAsTheirDialogsSay) {
    constexpr char connections[] = "analysis_part_connections_dialog", wanted[] = "analysis_connectivity_dialog";
    EXPECT_NEAR(Root(), joined, 0.01);

    Select({beams[0]});
    Do({"action AnalysisConnections"});
    EXPECT_NE(drive::Dump(connections).find("SECOND"), std::string::npos) << drive::Dump(connections);
    ASSERT_TRUE(drive::SelectRows(connections, "Connections", {1}));
    system.Press(connections, "Remove");
    system.Press(connections, "apply");
    EXPECT_NEAR(Root(), alone, 0.01);
    // A removed connection keeps its row, so the same row can be picked again and set back to
    // automatic, this time with a hinge.
    ASSERT_TRUE(drive::SelectRows(connections, "Connections", {1}));
    EXPECT_TRUE(drive::EditCell(connections, "Connections", 1, "ConnectionStatus", "Automatic")) << drive::Dump(connections);
    EXPECT_TRUE(drive::EditCell(connections, "Connections", 1, "Linkage", "Rigid link, hinge at this part"));
    system.Press(connections, "ok");
    EXPECT_NEAR(Root(), hinged, 0.01);
    // Apply and ok have each made one step for Undo: the first takes the hinge back and leads to
    // 30, the second the removal and leads to 7.5.
    Do({"action Undo"});
    EXPECT_NEAR(Root(), alone, 0.01);
    Do({"action Undo"});
    EXPECT_NEAR(Root(), joined, 0.01);

    Select({beams[0], beams[1]});
    Do({"action AnalysisDisconnectParts"});
    EXPECT_NEAR(Root(), alone, 0.01);
    Select({beams[1]});  // the list stands at the first part, and shows here too
    Do({"action AnalysisConnectivity"});
    EXPECT_NE(drive::Dump(wanted).find("FIRST"), std::string::npos) << drive::Dump(wanted);
    // Cancel comes first and must leave the pair disconnected: the second pass finds it in row 1
    // again, and only ok joins the beams. The attribute gets the button's name, so that each pass
    // commits a real change while the dialog is still holding its own.
    for (const char* button : {"cancel", "ok"}) {
        Do({"action AnalysisConnectivity"});
        ASSERT_TRUE(drive::SelectRows(wanted, "Disconnected", {1})) << drive::Dump(wanted);
        system.Press(wanted, "RemoveDisconnected");
        models().SetAttribute(beams[0], "USER_FIELD_1", button);
        models().CommitChanges();  // beside the dialog, which keeps what isn't given yet
        system.Press(wanted, button);
    }
    EXPECT_NEAR(Root(), joined, 0.01);
}

TEST_F(Beams, FollowTheRulesOfTheirModel) {
    constexpr char rules[] = "analysis_model_rules_dialog";
    Do({"action AnalysisRules"});
    system.Press(rules, "AddPartConn");
    // Both sides of the rule name the same group, so it applies to the two beams between
    // themselves. With Never the moment rises from 7.5 to 30, though no connection of a part was
    // touched.
    EXPECT_TRUE(drive::EditCell(rules, "ConnectivityTable", 1, "Group1", "standard")) << drive::Dump(rules);
    EXPECT_TRUE(drive::EditCell(rules, "ConnectivityTable", 1, "Group2", "standard"));
    EXPECT_TRUE(drive::EditCell(rules, "ConnectivityTable", 1, "ConnectionStatus", "Never"));
    system.Press(rules, "apply");
    EXPECT_NEAR(Root(), alone, 0.01);
    // The test of the rules works on what is selected, so both beams have to be chosen before the
    // button is pressed.
    Select({beams[0], beams[1]});
    system.Press(rules, "TestConnectivity");
    EXPECT_NE(drive::Dump("dia_ad_rule_test_report").find(">>> standard - standard"), std::string::npos)
        << drive::Dump("dia_ad_rule_test_report");
    // Saved while the rule is in force. The loop below removes it, and loading this file at the
    // end has to bring it back.
    Do({"set analysis_model_rules_dialog saveas_file frames", "push analysis_model_rules_dialog save_as"});
    // The first pass removes the rule, undoes that, and applies the open dialog once more: if it
    // still held its list without the rule, this apply would remove it again and give 7.5. The
    // second pass stops after the removal, so that the file is loaded into a model whose beams are
    // joined.
    for (const bool isUndone : {true, false}) {
        ASSERT_TRUE(drive::SelectRows(rules, "ConnectivityTable", {1}));
        system.Press(rules, "RemovePartConn");
        system.Press(rules, "apply");
        EXPECT_NEAR(Root(), joined, 0.01);
        if (!isUndone) break;
        Do({"action Undo"});
        system.Press(rules, "apply");
        EXPECT_NEAR(Root(), alone, 0.01) << "the dialog that stays open gives nothing back";
    }
    Do({"set analysis_model_rules_dialog get_menu frames", "push analysis_model_rules_dialog load"});
    system.Press(rules, "ok");
    EXPECT_NEAR(Root(), alone, 0.01);
}

TEST_F(Beams, RestOnANodeThatIsSupported) {
    Do({"action CreateAnalysisNode", "keyin 3000,0,3000", "key 27"});
    const Ids_t nodes = Db(1).Ids(DB_ANALYSIS_NODE);
    ASSERT_EQ(nodes.size(), 1u);
    Select({nodes[0]});
    system.Run("acmd_display_selected_object_dialog");
    Do({"set analysis_node_dialog manual_support \"A support\"", "set analysis_node_dialog restraint_combination1 \"Support pinned\"",
        "push analysis_node_dialog modify"});
    EXPECT_NEAR(Root(), 0, 0.01) << "the support takes it all";
    // The rigid support becomes a spring in the vertical direction, so that it shares the load
    // with the beams instead of taking all of it.
    Do({"set analysis_node_dialog uz_type1 Spring", "set analysis_node_dialog uz_spring1 1000", "push analysis_node_dialog modify"});
    CrossSection_s section;
    frame->GetCrossSection("IPE300", section);
    AnalysisBar_c bar;
    frame->GetBar(frame->GetBars().front(), bar);
    // A clamped beam loaded at its middle has the stiffness 192·E·I/L³, here with E = 210000 N/mm²
    // and L = 6000 mm; N/mm equals kN/m, so it can be added to that of the spring. The beams keep
    // the share bends / (bends + spring) of the load: for I = 8.36e7 mm⁴ that is about 15600 /
    // 16600, and the moment falls from 7.5 to about 7.05. Iy counts where the bar's c axis is
    // nearly vertical, otherwise Iz.
    const double bends = 192 * 210000 * (std::abs(bar.c.z) > 0.9 ? section.Iy : section.Iz) / std::pow(6000, 3), spring = 1000;
    EXPECT_NEAR(Root(), joined * bends / (bends + spring), 0.02) << "1000 kN/m";
}

TEST_F(Beams, GoToOtherProgramsAndGetProfilesProposed) {
    // Plays the other program: exports the model, writes another profile into the file and imports
    // it again. A file that can't be read becomes an empty text and fails at the search for
    // members.
    const auto comeBackWith = [this](const std::string& profile) {  // what the other program proposes
        Do({"action ADExportIFC"});
        const std::string file = frame->GetFolder() + "/Beams.ifc";
        std::string text = tools::LoadFile(file).value_or("");
        EXPECT_NE(text.find("IFCSTRUCTURALCURVEMEMBER"), text.npos) << "no members in " << file;
        // A name such as IPE300 takes eight characters with its two quotes, and these are
        // replaced. As 'IPE360' begins with the searched text too, the loop has to step on after
        // each replacement, or it would find the same place for ever.
        for (size_t at = 0; (at = text.find("'IPE3", at)) != text.npos; ++at) text.replace(at, 8, '\'' + profile + '\'');
        std::ofstream(file) << text;
        // The file is laid ready before the import, which asks for it while it runs.
        drive::AnswerFile("Import from IFC", file);
        Do({"action ADImportIFC"});
    };
    comeBackWith("IPE360");
    constexpr char proposals[] = "diaAnalysisOptimisation";
    EXPECT_NE(drive::Dump(proposals).find("FIRST-IPE300 | IPE300 | IPE360 | 1 | No"), std::string::npos) << drive::Dump(proposals);
    system.Press(proposals, "all");
    EXPECT_NE(drive::Dump(proposals).find("| 1 | Yes"), std::string::npos) << drive::Dump(proposals);
    Do({"action Undo"});
    EXPECT_EQ(drive::Dump(proposals).find("| 1 | Yes"), std::string::npos) << drive::Dump(proposals);
    system.Press(proposals, "all");  // and it can be taken again
    db_part_s part;
    // The second beam is read to see that all proposals were taken, not only the first. Two
    // members must be left: the import changes those that are there and adds none.
    ASSERT_TRUE(models().ReadObjectRecord(beams[1], DB_PART, part));
    EXPECT_EQ(part.profile, "IPE360");
    EXPECT_EQ(frame->GetMembers().size(), 2u);
    // Exported afresh and imported without a change in between, the file agrees with the model,
    // and the status bar has to say so.
    Do({"action ADExportIFC"});
    drive::AnswerFile("Import from IFC", frame->GetFolder() + "/Beams.ifc");
    Do({"action ADImportIFC"});
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Nothing has changed: ", daf_getstatusbartext("main_frame", "status_text_1"));

    // Only the calculation is wanted here, not the moment: the sizes proposed next rest on its
    // forces.
    Root();
    Do({"action OptimiseAll"});  // its own proposal is smaller: 7.5 kNm are little for it
    EXPECT_NE(drive::Dump(proposals).find("FIRST-IPE360 | IPE360 | IPE"), std::string::npos) << drive::Dump(proposals);
    ASSERT_TRUE(models().ReadObjectRecord(beams[1], DB_PART, part));
    EXPECT_EQ(part.profile, "IPE360") << "it is only proposed";

    // Emptied first, because the record still holds what was read from the second beam.
    part = {};
    part.profile = "UPN200";
    part.material = "S235JR";
    part.name = "TWINS";
    int second = 0;
    // The first id is returned and the second comes back through the last argument; both have to
    // be added to the model.
    const int first = models().CreateTwinProfile(part, {0, 2000, 3000}, {3000, 2000, 3000}, 10, 0, second);
    ASSERT_TRUE(frame->AddObjects({first, second}, true) && frame->SetTwinProfiles(true));
    // Only names that begin with IPE3 are rewritten in the file. The beams, IPE360 by now, become
    // IPE400, while the UPN200 twins come back as they went and must get no proposal.
    comeBackWith("IPE400");
    EXPECT_NE(drive::Dump(proposals).find("| IPE400 |"), std::string::npos) << drive::Dump(proposals);
    EXPECT_EQ(drive::Dump(proposals).find("TWINS"), std::string::npos) << "as they were\n" << drive::Dump(proposals);
}

TEST_F(Beams, ShowTheirResultsWhenTheyAreSelected) {
    Root();
    Do({"action DisplayAnalysisResults"});
    // The list function names no dialog, so the scope says which one is meant while the list is
    // read.
    const auto marked = [] {
        const diaCurrentDialogScope_c scope{"diaAnalysisResults"};
        return diaListGetSelectedItemVector("tableMembers");
    };
    Select({beams[1]});
    EXPECT_EQ(marked(), Ids_t()) << "only those who want it get it";
    // The option is worded as a prohibition: false switches the matching of selections on. It is
    // set to true again at the end, since the options are shared by the whole program and would
    // reach later tests.
    optOptions_c::Get().SetBool("QZ_AD_DISABLE_SELECTION_SYNCH", false);
    Select({beams[0]});
    EXPECT_EQ(marked(), frame->GetPartMembers(beams[0]));
    Do({"select diaAnalysisResults tableMembers 2"});
    EXPECT_STREQ(daf_getstatusbartext("main_frame", "status_text_5"), "1 + 0 object(s) selected") << "and the other way round";
    optOptions_c::Get().SetBool("QZ_AD_DISABLE_SELECTION_SYNCH", true);
}

TEST_F(Beams, MoveTheirEndsWithANode) {
    Do({"action CreateAnalysisNode", "keyin 3000,0,3000", "key 27"});
    Select({Db(1).Ids(DB_ANALYSIS_NODE).at(0)});
    // The node lies where the beams meet, so moving it to z = 2000 has to take the end of the
    // first and the start of the second along.
    Do({"action MergeNodesToNode", "keyin 3000,0,2000", "key 27"});
    std::vector<Vector_c> ends = frame->GetMemberPoints(frame->GetPartMembers(beams[0]).at(0));
    EXPECT_NEAR(ends.at(1).z, 2000, 0.1);
    ends = frame->GetMemberPoints(frame->GetPartMembers(beams[1]).at(0));
    EXPECT_NEAR(ends.at(0).z, 2000, 0.1) << "both follow";
    Do({"action Undo"});
    EXPECT_NEAR(frame->GetMemberPoints(frame->GetPartMembers(beams[0]).at(0)).at(1).z, 3000, 0.1);

    Do({"action CreateAnalysisNode", "keyin 6000,0,3000", "key 27"});
    // There are two nodes, because Undo took back only the move and left the first node in place.
    const Ids_t nodes = Db(1).Ids(DB_ANALYSIS_NODE);
    ASSERT_EQ(nodes.size(), 2u);
    // The dialog is opened with the first node selected, and Merge takes what is selected when it
    // is pressed. The order of the two selections thus decides which node holds the other.
    Select({nodes[0]});
    Do({"action AnalysisMergedNodes"});
    Select({nodes[1]});
    constexpr char merged[] = "analysis_merged_nodes_dialog";
    system.Press(merged, "Merge");
    system.Press(merged, "ok");
    EXPECT_EQ(frame->GetMergedNodes(nodes[0]), Ids_t{nodes[1]});
}
