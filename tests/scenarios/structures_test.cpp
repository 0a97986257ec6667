// Small structures, modelled and calculated as a user would. The figures are those of a calculation by hand.

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <regex>
#include <set>
#include <sstream>
#include <utility>

#include "analysis/manager/analysis_results.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "components/rpc/rpclib.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fenestra/frames.h"
#include "fundora/conversion.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "reports/content/report_run.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

using Lines_t = std::vector<std::string>;

// Runs the lines in order and goes on after one that fails, since EXPECT_TRUE does not stop the
// test. The failing line is printed, and what later checks report may follow from it. The lines
// act on the program as it stands, so dialogs, selection and current model carry over from one
// call to the next.
void play(const Lines_t& lines) {
    for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
}

// The points are written x:y:z in millimetres with a semicolon between the two ends, while keyin
// wants commas. Just the profile is set here. Depth, rotation or name keep what the dialog had
// before, and several tests rely on that: they play position_depth first and then draw with this
// function. The first point becomes end 1 of the part, the second one end 2.
Lines_t beam(const char* profile, const char* points) {
    return {"action PartProperties", std::string("set part_attrib profile ") + profile, "push part_attrib ok",
            std::string("run acmd_create_part_by_two_points beam pos#") + points};
}

// The load is in kN/m, and a negative value points downwards. The line that chooses the load group
// has to stay at index 1, because tests that want Snow, Permanent or Roofing overwrite that
// element before they play the lines. Fields that are not named here keep their values, so a test
// can set loadm_py1_input beforehand and gets both directions.
Lines_t lineLoad(const char* kilonewtons, const char* from, const char* to) {
    return {"action LineLoadProperties",
            "set diaLoadMLineLoad optmnu_load_group \"Live load\"",
            std::string("set diaLoadMLineLoad loadm_pz1_input ") + kilonewtons,
            "push diaLoadMLineLoad ok",
            "action CreateLineLoad",
            std::string("keyin ") + from,
            std::string("keyin ") + to,
            "key 27"};
}

// Works on the current selection, so the parts have to be selected before. The end, 1 or 2,
// becomes part of the name of the field, as in restraint_combination2, and the quotation marks
// keep a value of several words together. The dialog has to suit the kind of part: a column that
// was drawn with beam() needs the dialog of beams. Modify writes the value to the parts, cancel
// then closes the dialog.
Lines_t supported(const char* dialog, int end, const char* how) {  // the selected parts
    return {"action AnalysisPartProperties",
            std::string("set ") + dialog + " restraint_combination" + std::to_string(end) + " \"" + how + '"',
            std::string("push ") + dialog + " modify", std::string("push ") + dialog + " cancel"};
}

// Takes three or four corners, in kN/m². Three describe a parallelogram whose fourth corner is the
// first plus the third minus the second. As with lineLoad, the load group is chosen at index 1,
// which tests replace when they need another group. The span direction is not set, so it stays as
// the dialog has it.
Lines_t areaLoad(const char* kilonewtons, std::initializer_list<const char*> corners) {
    Lines_t lines{"action AreaLoadProperties", "set diaLoadMAreaLoad optmnu_load_group \"Live load\""};
    // The four corners have a field each, loadm_pz1_input to loadm_pz4_input. They get the same
    // value, so that the load is even over its area.
    for (const char* corner : {"1", "2", "3", "4"})
        lines.push_back(std::string("set diaLoadMAreaLoad loadm_pz") + corner + "_input " + kilonewtons);
    lines.insert(lines.end(), {"push diaLoadMAreaLoad ok", "action CreateAreaLoad"});
    for (const char* corner : corners) lines.push_back(std::string("keyin ") + corner);
    lines.push_back("key 27");
    return lines;
}

// The profile is height times thickness, as in 3000*200, and the points run along the foot of the
// wall. The material is set on each call, because checks of weight count on concrete of 2500
// kg/m³.
Lines_t wall(const char* profile, const char* points) {
    return {std::string("action ConcretePanelProperties"), std::string("set diaConcretePanel profile ") + profile,
            "set diaConcretePanel material C25/30", "push diaConcretePanel ok",
            std::string("run acmd_create_polygon_profile concrete_panel poso#") + points};
}

// Gives for example "BEAM id: 12". Tests put a full stop or a comma behind it when they look for
// it in a warning, which also shows where the list of parts ends.
std::string named(int part) {  // as warnings do, which a click on them understands
    db_part_s record;
    EXPECT_TRUE(models().ReadObjectRecord(part, DB_PART, record));
    return record.name + " id: " + std::to_string(part);
}

// A log that can't be read counts as an empty one, so a search in it finds nothing. It has to be
// asked for after Calculate, and again after the next one, as the text is a copy of the file at
// that moment.
std::string logOfAnalysis() { return tools::LoadFile(analysis::Analysis_i::Get()->GetLogPath()).value_or(""); }

// Gives a test a running system with a new, empty model, and the steps that most of them share:
// draw, make an analysis model, select parts and say how they are held, calculate, then look at
// the dialog, the log or the results. Apart from Calculate the helpers are static, because what
// they work on is the current model of the program and not a member.
class Structures : public testing::Test {
protected:
    // The member system is constructed before this body runs, so that there is a program in which
    // to open a model. Tests with several variants call NewModel again with a name, to start the
    // next one without the parts of the last.
    Structures() { system.NewModel(); }
    // The three points lie in the plane x = 0, 9 m above the ground. The work plane thus stands
    // upright and away from the origin, and a place that was told in its axes instead of those of
    // the model would differ in all coordinates.
    static void TurnWorkPlane() {  // the results are those of the model all the same
        play({"action WorkPlaneByThreePoints", "keyin !0,0,9000", "keyin !0,1000,9000", "keyin !0,0,10000"});
    }
    // Needs an active analysis model. The answer is given beforehand, because the question comes
    // while RunAnalysis is at work. A test that expects a further question registers its answer in
    // the same way before it calls this. Afterwards the dialog of results is open, and the load
    // case is still to be chosen by setting optLoadCase.
    void Calculate() {
        system.Answer("qualified", 1);
        play({"action RunAnalysis", "action DisplayAnalysisResults"});
    }
    // Looks for each piece by itself in the text of the whole dialog, so their order does not
    // matter. Cells of a table are separated by " | ", and a piece may begin or end within a row.
    // Bars at both ends of a number keep it from being found as part of a longer one. When a piece
    // is missing the whole dialog is printed.
    static void ExpectShown(const char* dialog, const Lines_t& pieces) {
        const std::string shown = drive::Dump(dialog);
        for (const std::string& piece : pieces) EXPECT_NE(shown.find(piece), shown.npos) << piece << " is missing in\n" << shown;
    }
    // Compares the profile exactly and keeps the order of ObjectIds, on which tests rely when they
    // take the first or last part as the one drawn first or last. For slabs the profile is the
    // thickness, as in PartsOf("250"). The result is empty where nothing fits.
    static Ids_t PartsOf(const char* profile) {
        Ids_t found;
        // A part whose record can't be read is left out, since the condition needs both the
        // reading and the profile.
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && part.profile == profile) found.push_back(id);
        return found;
    }
    // Writes one line such as "objects 12 15", which takes the place of the former selection. That
    // is why tests can go from one group of parts to the next without clearing anything between.
    static void Select(const Ids_t& parts) {
        std::string line = "objects";
        for (const int id : parts) line += ' ' + std::to_string(id);
        play({line});
    }
    System system;
};

}  // namespace

// The girder lies at 3500 while the columns reach to 3600. If its ends were drawn to the heads of
// the columns and its middle to the cross beam, it would be bent or get other moments than a
// straight beam.
TEST_F(Structures, KeepAGirderStraightThatLiesBelowTheHeadsOfItsColumns) {
    play({"action ColumnProperties", "set column_attrib profile HEA240", "set column_attrib bottom 0", "set column_attrib top 3600",
          "push column_attrib ok", "run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#6000:0:0",
          "run acmd_create_column \"\" pos#3000:6000:0"});
    // The cross beam meets the girder at x = 3000, in the middle of its span, and ends on the
    // third column. It brings a node into the girder but no live load, so the girder still has to
    // behave as one beam of 6 m.
    play(beam("IPE300", "0:0:3500;6000:0:3500"));
    play(beam("IPE200", "3000:0:3500;3000:6000:3500"));
    play(lineLoad("-10", "0,0,3500", "6000,0,3500"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("HEA240"));
    // End 2 of a column is its upper end. The supports are therefore at the heads, 100 mm above
    // the girder, and not at the feet as in most other tests.
    play(supported("analysis_part_column_dialog", 2, "Support pinned"));
    Calculate();
    // The dialog shows one load case at a time. Without this choice the weight of the parts or
    // another case would stand in the table.
    play({"set diaAnalysisResults optLoadCase \"Live load\""});
    // With q = 10 kN/m and l = 6 m the shear at the ends is 10 * 6 / 2 = 30 kN, and the moment in
    // the middle 10 * 36 / 8 = 45 kNm.
    ExpectShown("diaAnalysisResults", {"BEAM IPE300 | 0 | 0 | -30 | 0 | -45 | 0", "BEAM IPE300 | 0 | 0 | 30 | 0 | -45 | 0"});  // ql²/8
}

// Tubes of 28 m with clamped feet under their own weight. The thrust and the moment at the feet are those of another program, for an arc of
// 120 pieces.
TEST_F(Structures, ThrustAsTheArcThatTheyAre) {
    // The rise is in millimetres, the thrust in kN and the moment in kNm. The results come in N
    // and Nmm, and are divided by 1000 and 1e6 before they are compared.
    struct Arch_s {
        const char* how;
        double rise, thrust, moment;
    };
    // Three ways to draw the same arch have to give the same figures. The flat one of 500 mm is
    // there because its thrust is almost six times as great, so that errors in the shape of the
    // arc weigh more.
    const Arch_s arches[] = {{"curved beam", 3800, 13.387, 0.433},
                             {"curved beam", 500, 79.617, -6.521},
                             {"two halves", 3800, 13.387, 0.433},
                             {"polybeam", 3800, 13.387, 0.433}};
    for (const auto& [how, rise, thrust, moment] : arches) {
        // The name of the model also tells the variant, as in "two halves3800", and starts_with
        // looks at it further down. The cast drops the decimals that to_string would write for a
        // double; in the coordinates of the crown they do no harm.
        const std::string name = how + std::to_string(static_cast<int>(rise)), crown = "14000,0," + std::to_string(rise);
        const bool isPolybeam = name.starts_with("polybeam");
        system.NewModel(name);
        play({"action PartProperties", "set part_attrib profile CHS219.1*10", "set part_attrib position_depth Middle",
              "push part_attrib ok", isPolybeam ? "action CreatePolybeam" : "action CreateCurvedBeam", "keyin 0,0,0", "keyin " + crown,
              "keyin 28000,0,0"});
        // A curved beam is complete with three points. The polybeam gets its last point a second
        // time, which ends the row of its points.
        if (isPolybeam) play({"keyin 28000,0,0"});
        play({"action Interrupt"});
        const int arch = PartsOf("CHS219.1*10").at(0);
        // As drawn, the polybeam has two straight legs with a corner at the crown. Corners count
        // from 0, so 1 is the crown, and the chamfer set there turns the legs into the arc that
        // the other variants have.
        db_corner_s onArc;
        onArc.chamfer = 4;
        if (isPolybeam) models().SetCornerChamfer(arch, 1, onArc);
        // The third variant is one curved beam that is cut at its crown. It gives two parts, and
        // both have to remember the arc they come from.
        if (name.starts_with("two")) models().Split(arch, {14000, 0, rise});
        // Changes made through models() and not by a script line have to be committed before the
        // following commands select the parts and build the analysis model from them.
        models().CommitChanges();
        play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
        const Ids_t parts = PartsOf("CHS219.1*10");
        // End 1 of the first part and end 2 of the last one are the feet. With two halves, the
        // same end of the other part lies at the crown: end 1 of the last and end 2 of the first.
        // Those become Connected, since a hinge there would change the moments at the feet. With
        // one part, first and last are the same and nothing is left to connect.
        for (const int end : {1, 2}) {
            Select({end == 1 ? parts.front() : parts.back()});
            play(supported("analysis_part_beam_dialog", end, "Support fixed"));
            if (parts.size() == 1) continue;
            Select({end == 1 ? parts.back() : parts.front()});
            play(supported("analysis_part_beam_dialog", end, "Connected"));
        }
        Calculate();
        analysis::AnalysisModel_i& model = *analysisGetCurrentModel();
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        // Nothing was drawn as a load, so the first case is the weight of the arch. The test stops
        // here if there are no results, as the loop below would check nothing.
        ASSERT_TRUE(model.GetResults(model.GetResultCases().at(0), nodes, members));
        double top = 0;
        for (const NodeResult_s& node : nodes) {
            top = std::max(top, node.at.z);
            if (!node.supported) continue;
            // The feet push against each other. At the left one, x = 0, thrust and moment have the
            // sign of the table, and at the right one the opposite.
            const double side = node.at.x < 1 ? 1 : -1;
            // The thrust may differ by 1 %. The moment gets a fixed 0.05 kNm instead, because a
            // share of a value as small as 0.433 kNm would be too strict.
            EXPECT_NEAR(node.reaction[0] / 1000, side * thrust, 0.01 * thrust) << name;
            EXPECT_NEAR(node.reaction[4] / 1e6, side * moment, 0.05) << name;
        }
        // The highest node has to be the crown. If the arc were divided so that no node comes near
        // it, or if it were taken as a straight line, this would be too low by more than 2 mm.
        EXPECT_NEAR(top, rise, 2) << name;
    }
}

// The line load is drawn on the chord, at z = 0, and the area load at the height of the crown.
// Neither touches the arch along its length, so both have to be brought to it vertically.
TEST_F(Structures, TakeLoadsWhereTheseComeDownOnAnArch) {  // at whatever height somebody has drawn them
    play({"action PartProperties", "set part_attrib profile CHS219.1*10", "set part_attrib position_depth Middle", "push part_attrib ok",
          "action CreateCurvedBeam", "keyin 0,0,0", "keyin 14000,0,3800", "keyin 28000,0,0", "action Interrupt"});
    play(lineLoad("-5", "0,0,0", "28000,0,0"));
    // The area is 2 m wide, from y = -1000 to 1000, so 2.5 kN/m² make 5 kN/m along the arch. With
    // the line load that is 10 kN/m, and a rough check gives a thrust of 10 * 28² / (8 * 3.8) =
    // 258 kN, near to the 259.5 below.
    play(areaLoad("-2.5", {"0,-1000,3800", "28000,-1000,3800", "28000,1000,3800"}));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("CHS219.1*10"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support fixed"));
    Calculate();
    analysis::AnalysisModel_i& model = *analysisGetCurrentModel();
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    const std::vector<int> cases = model.GetResultCases();
    // Finds the case by the name of its load group, because its number depends on what else is in
    // the model. Cases that are not above 0 are passed over before GetLoadGroup is asked.
    const auto live = std::ranges::find_if(cases, [&](int id) {
        LoadGroup_s group;
        return id > 0 && model.GetLoadGroup(id, group) && group.name == "Live load";
    });
    // The order of the two conditions matters: the iterator may be read only when it has been
    // found. GetResults then fills both lists.
    ASSERT_TRUE(live != cases.end() && model.GetResults(*live, nodes, members));
    for (const NodeResult_s& node : nodes)
        if (node.supported) {
            EXPECT_NEAR(std::abs(node.reaction[0]) / 1000, 259.5, 1) << "by another program, of an arc of 120 pieces";
            EXPECT_NEAR(std::abs(node.reaction[4]) / 1e6, 13.5, 1);
        }
    // A load that lies above or below its arch is carried in full here, so it must not be told as
    // lost or as reaching beyond.
    EXPECT_EQ(model.GetWarnings(), std::vector<std::string>());
}

// The brace runs from one foot to 6000 at the other column and crosses the girder at x = 3000, z =
// 3000, the middle of its span. With an offset of 150 mm it passes beside the girder, which then
// spans 6 m. Without one it goes through it and holds it in the middle.
TEST_F(Structures, AreNotCarriedByABraceThatPassesBesideThem) {
    for (const bool isBeside : {true, false}) {
        system.NewModel(isBeside ? "beside" : "through");
        play({"action ColumnProperties", "set column_attrib profile HEA200", "set column_attrib bottom 0", "set column_attrib top 6000",
              "push column_attrib ok", "run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#6000:0:0"});
        play(beam("IPE270", "0:0:3000;6000:0:3000"));
        // The offset has to be set after the girder is drawn and before the brace is, as beam()
        // takes position_plane from the dialog.
        play({"action PartProperties", "set part_attrib position_plane Right",
              std::string("set part_attrib value_position_plane ") + (isBeside ? "150" : "0"), "push part_attrib ok"});
        play(beam("L80*80*8", "0:0:0;6000:0:6000"));
        play(lineLoad("-10", "0,0,3000", "6000,0,3000"));
        play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
        // There is no Select before this, so the selection is still that of SelectAll. It is the
        // dialog of columns that is filled in and applied.
        play(supported("analysis_part_column_dialog", 1, "Support fixed"));
        Calculate();
        play({"set diaAnalysisResults optLoadCase \"Live load\""});
        // This is the row of a beam on two supports: 10 * 6 / 2 = 30 kN and 10 * 36 / 8 = 45 kNm.
        // It has to be there when the brace passes beside and must be missing when it holds the
        // girder.
        const std::string bySpan = "| 0 | 30 | 0 | -45 | 0 |", shown = drive::Dump("diaAnalysisResults");  // ql²/8
        EXPECT_EQ(shown.find(bySpan) != shown.npos, isBeside) << shown;
        // Both variants give exactly one warning, but a different one: either a part was fixed to
        // what is nearest, or one goes through another. The user is told in both cases what the
        // program has assumed.
        const std::vector<std::string> told = analysisGetCurrentModel()->GetWarnings();
        ASSERT_EQ(told.size(), 1u);
        EXPECT_NE(told[0].find(isBeside ? "fixed to what is nearest" : " goes through "), std::string::npos) << told[0];
    }
}

// Nobody sets a support here. The program has to find by itself that the columns stand on the
// ground, also where a ramp or a ground beam begins at the same point as a column.
TEST_F(Structures, StandOnTheGroundWhateverBeginsAtTheirFeet) {
    const auto buildFrame = [] {
        for (const char* const at : {"0:0", "5000:0", "0:4000", "5000:4000"})
            play({"action ColumnProperties", "set column_attrib profile HEB300", "set column_attrib bottom 0", "set column_attrib top 3200",
                  "push column_attrib ok", std::string("run acmd_create_column \"\" pos#") + at + ":0"});
        // The depth stays in the dialog for what follows, so the beams of the frame and the ramp
        // after them are drawn with it.
        play({"action PartProperties", "set part_attrib position_depth Behind", "push part_attrib ok"});
        for (const char* const way :
             {"0:0:3200;5000:0:3200", "0:4000:3200;5000:4000:3200", "0:0:3200;0:4000:3200", "5000:0:3200;5000:4000:3200"})
            play(beam("HEA300", way));
    };
    // Gives both ends of the chosen beams a rigid connection and leaves those of the others as
    // they are by default. It selects by itself, so the caller only has to hand over the parts.
    const auto calculate = [this](const Ids_t& rigid) {
        play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
        Select(rigid);
        for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Connected"));
        Calculate();
        play({"set diaAnalysisResults optLoadCase Permanent"});
    };
    int count = 0;
    // The three beams begin at the foot of the column at 0, 0. The first ends 640 mm up the second
    // column, the next at its foot, and the last passes it on the way to 10000.
    for (const char* const way : {"0:0:0;5000:0:640", "0:0:0;5000:0:0", "0:0:0;10000:0:3200"}) {  // ramps, and a ground beam
        system.NewModel("foot " + std::to_string(++count));
        buildFrame();
        play(beam("IPE330", way));
        calculate(PartsOf("HEA300"));
        // The feet at x = 0 and at x = 5000 have to appear as places in the table of results, as
        // they would without the additional beam.
        ExpectShown("diaAnalysisResults", {" | 0, 0, 0 | ", " | 5000, 0, 0 | "});
    }

    system.NewModel("beside");  // a ramp that begins on the ground by itself, and would reach out from a column
    buildFrame();
    play(beam("IPE330", "1000:0:0;5000:0:640"));
    // The ramp is put behind the four beams of the frame, so that rigid.back() is the part that
    // the warning has to name. With both ends Connected it would reach out from the column as a
    // cantilever, since nothing holds its lower end at x = 1000.
    Ids_t rigid = PartsOf("HEA300");
    rigid.push_back(PartsOf("IPE330")[0]);
    calculate(rigid);
    const std::vector<std::string> told = analysisGetCurrentModel()->GetWarnings();
    ASSERT_EQ(told.size(), 1u);
    // The text ". If" follows the name directly, which shows that the ramp is the one part in the
    // list.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "nothing holds their lower ends: " + named(rigid.back()) + ". If", told[0]);
    // Puts the depth back to Middle, since buildFrame has left the dialog at Behind.
    play({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
}

// The girders are 300 mm deep and lie at 3000, the monorail at 2400, so nothing touches. It has
// neither support nor connection, while the girders are clamped at both ends.
TEST_F(Structures, TellWhichPartsNothingHolds) {  // a monorail 300 mm below its girders
    for (const char* girder : {"0:0:3000;4000:0:3000", "0:6000:3000;4000:6000:3000"}) play(beam("IPE300", girder));
    play(beam("IPE200", "2000:0:2400;2000:6000:2400"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE300"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support fixed"));
    // There was no calculation yet. The warnings come from the analysis model itself, so a user
    // can learn of them before he runs anything.
    const std::vector<std::string> told = analysisGetCurrentModel()->GetWarnings();
    ASSERT_EQ(told.size(), 1u);
    // The text has to begin with this and to have a full stop after the part, so the monorail is
    // named and the girders are not.
    EXPECT_EQ(told[0].find("nothing holds these parts: " + named(PartsOf("IPE200")[0]) + '.'), 0u) << told[0];
    // The selection is emptied first, so that what is selected at the end can come from the click
    // on the warning alone.
    play({"action UnselectAll", "action DisplayAnalysisModelsDialog", "select diaAnalysisModels tableAnalysisModels 1",
          "push diaAnalysisModels Pushbutton_displaywarnings", "select qz_report list_list 1"});
    EXPECT_EQ(selt_get_selected_ids(), PartsOf("IPE200")) << "who clicks a warning selects what it names";
}

// The two braces run across the bays, from the beginning of one purlin to the end of the next. If
// they were taken as carriers of the load as well, the purlins would get less than their share.
TEST_F(Structures, KeepTheLoadOnAPurlinAtWhichTheRoofBracingEnds) {
    for (const char* rafter : {"0:0:0;4000:0:0", "0:6000:0;4000:6000:0"}) play(beam("HEA300", rafter));
    for (const char* purlin : {"0:0:0;0:6000:0", "2000:0:0;2000:6000:0", "4000:0:0;4000:6000:0"}) play(beam("IPE160", purlin));
    for (const char* brace : {"0:0:0;2000:6000:0", "2000:0:0;4000:6000:0"}) play(beam("L80*80*8", brace));
    play(areaLoad("-1", {"0,0,0", "4000,0,0", "4000,6000,0", "0,6000,0"}));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("HEA300"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    play({"set diaAnalysisResults optLoadCase \"Live load\""});
    // The purlins lie 2 m apart under 1 kN/m². The middle one carries 2 kN/m on 6 m, which gives 6
    // kN and 2 * 36 / 8 = 9 kNm. Those at the edges have half the width, and so 3 kN and 4.5 kNm.
    ExpectShown("diaAnalysisResults", {"BEAM IPE160 | 0 | 0 | 6 | 0 | -9 | 0 |", "BEAM IPE160 | 0 | 0 | 3 | 0 | -4.5 | 0 |"});
}

TEST_F(Structures, KeepTheirSnowWhenTheRoofGetsAnotherSlope) {  // 6 x 6 m under 1 kN/m², drawn flat
    for (const char* const rise : {"300", "600", "-300", "-2000"}) {
        system.NewModel(rise);
        // Gives a point on the roof at a slope. The product comes before the division, as these
        // are integers: for a rise of 300 and x = 2000 it is 600000 / 6000 = 100, and the height
        // 3100. The other order would give 0 and a flat roof.
        const auto at = [rise](int x, int y) {
            return std::to_string(x) + ':' + std::to_string(y) + ':' + std::to_string(3000 + std::stoi(rise) * x / 6000);
        };
        for (const int y : {0, 6000}) play(beam("IPE300", (at(0, y) + ';' + at(6000, y)).c_str()));
        for (const int x : {0, 2000, 4000, 6000}) play(beam("IPE160", (at(x, 0) + ';' + at(x, 6000)).c_str()));
        // The load stays at 3000 over its whole area while the purlins lie up to 2 m below or 600
        // mm above it. It still has to come down on them with the same 36 kN.
        play(areaLoad("-1", {"0,0,3000", "6000,0,3000", "6000,6000,3000", "0,6000,3000"}));
        play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
        Select(PartsOf("IPE300"));
        for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
        Calculate();
        play({"set diaAnalysisResults optLoadCase \"Live load\""});
        const std::string shown = drive::Dump("diaAnalysisResults");
        // There are two purlins at the edges and two between them, so both rows have to occur
        // twice. The second search begins one character after the first find, and is made only if
        // there was one.
        for (const std::string row : {"BEAM IPE160 | 0 | 0 | 3 | 0 | -4.5 |", "BEAM IPE160 | 0 | 0 | 6 | 0 | -9 |"}) {
            const size_t first = shown.find(row);
            EXPECT_TRUE(first != shown.npos && shown.find(row, first + 1) != shown.npos) << rise << ": " << row << '\n' << shown;
        }
    }
}

TEST_F(Structures, KeepTheirSnowWhenTheRoofIsMovedByHand) {  // 6 x 6 m that rise by 1200, purlins every 2 m
    // The string y is "0:" or "6000:" and stands in the middle of both points, which gives for
    // example 0:6000:0;6000:6000:1200.
    for (const char* const y : {"0:", "6000:"}) play(beam("IPE300", (std::string("0:") + y + "0;6000:" + y + "1200").c_str()));
    // The sign % stands for the y of the end and is replaced by 0 and 6000. Height and x belong
    // together here: 400 mm of rise for each 2000 mm.
    for (const char* const at : {"0:%:0", "2000:%:400", "4000:%:800", "6000:%:1200"}) {
        const auto ending = [at](const std::string& y) { return std::string(at).replace(std::string(at).find('%'), 1, y); };
        play(beam("IPE160", (ending("0") + ';' + ending("6000")).c_str()));
    }
    play(areaLoad("-1", {"0,0,0", "6000,0,1200", "6000,6000,1200"}));
    play(areaLoad("-1", {"0,1000,0", "3000,1000,600", "3000,5000,600"}));  // a drift that ends between the purlins
    play(lineLoad("-1", "2000,1000,400", "2000,3000,400"));                // on a purlin
    play(lineLoad("-1", "1000,1000,200", "3000,1000,600"));                // across it
    // Returns the corners of the loads, areas first and then lines, both in the order in which
    // they were drawn: 0 is the snow on the whole roof, 1 the drift, 2 the line on the purlin and
    // 3 the one across it. The argument raises them, so that the expected result can be taken from
    // the model before something is moved.
    const auto corners = [](double higher = 0) {
        std::vector<std::vector<Vector_c>> all;
        for (const int type : {DB_AREA_LOAD, DB_LINE_LOAD})
            for (const int id : productmodel::Structural().ObjectIds(type)) {
                all.push_back(model::store::Db().Get<db_load_s>(id)->points);
                for (Vector_c& corner : all.back()) corner.z += higher;
            }
        return all;
    };
    // The dialog keeps its values from one use to the next. It is therefore cleared first, or a
    // move by dz 800 would be added to what was set before.
    const auto move = [](const Ids_t& parts, const std::string& way) {
        Select(parts);
        play({"action MoveTranslate", "push Move dia_move_clear", "set Move " + way, "push Move dia_move_apply", "push Move dia_move_ok"});
    };
    // Both are taken before the first move. Called later, corners(800) would start from loads that
    // have moved already.
    const auto before = corners(), raised = corners(800);
    const Ids_t purlins = PartsOf("IPE160");
    // Rafters and purlins are raised one after the other, as a user would do it. Together the
    // loads have to rise by 800 mm once, and not by 800 for each of the two groups.
    move(PartsOf("IPE300"), "dz 800");
    move(purlins, "dz 800");
    EXPECT_EQ(corners(), raised);
    move({purlins[1]}, "dx 300");
    // Index 2 is the line load drawn along the purlin at x = 2000, the one that has been moved. It
    // goes along by 300 mm, while the area loads and the line across stay on the other parts that
    // carry them.
    auto withPurlin = raised;
    for (Vector_c& corner : withPurlin[2]) corner.x += 300;
    EXPECT_EQ(corners(), withPurlin) << "the rafters stay, and so do the loads but that on the purlin";
    // The corners of the loads have to come back with the parts. A load that was moved outside the
    // step of undo would stay where it was.
    play({"action Undo", "action Undo"});
    EXPECT_EQ(corners(), before);

    // With a part selected, a pick at its end takes that end alone. The following move then
    // changes the far end of the second rafter and leaves its other end in place.
    play({"objects " + std::to_string(PartsOf("IPE300")[1]), "pick \"View_01 window_1\" 6000 6000 1200"});
    play({"action MoveTranslate", "push Move dia_move_clear", "set Move dx 500", "set Move dz 100", "push Move dia_move_apply",
          "push Move dia_move_ok"});
    play({"objects " + std::to_string(purlins[3]), "pick \"View_01 window_1\" 6000 6000 1200"});
    // Neither cleared nor set: the dialog still has dx 500 and dz 100 of the rafter, and the end
    // of the last purlin has to go by the same way to meet it again.
    play({"action MoveTranslate", "push Move dia_move_apply", "push Move dia_move_ok"});
    // The corner at 6000, 6000, 1200 has gone with rafter and purlin, and the others stay. A
    // parallelogram through the first three would have its fourth corner at 500, 6000, 100. As it
    // has to remain at 0, 6000, 0, the load is now stored with four corners instead of the three
    // with which it was drawn.
    EXPECT_EQ(corners()[0], (std::vector<Vector_c>{{0, 0, 0}, {6000, 0, 1200}, {6500, 6000, 1300}, {0, 6000, 0}})) << "an oblique edge";
}

// The load lies at 950, which is 200 mm above the line of the joists. The brace passes through the
// same area but is not selected, and must not hold back the corners near to it.
TEST_F(Structures, KeepAllCornersOfTheirLoadWhenAFloorIsRaisedBesideABrace) {  // one lies at a joist that runs on
    play(beam("CHS139.7*6.3", "6800:6800:400;1600:6400:5200"));
    for (const char* const joist : {"7740:200:750;7740:7800:750", "260:4450:750;260:7800:750", "4000:4450:750;4000:7800:750"})
        play(beam("IPE200", joist));
    play(areaLoad("-3", {"200,4450,950", "7800,4450,950", "7800,7800,950"}));
    Select(PartsOf("IPE200"));
    play({"action MoveTranslate", "push Move dia_move_clear", "set Move dz 400", "push Move dia_move_apply", "push Move dia_move_ok"});
    // Raised by 400 mm, the corners have to be at 950 + 400 = 1350. If one of them had been tied
    // to the brace it would still be at 950.
    for (const Vector_c& corner : model::store::Db().Get<db_load_s>(productmodel::Structural().ObjectIds(DB_AREA_LOAD).at(0))->points)
        EXPECT_NEAR(corner.z, 1350, 1);
}

// The edge beam lies at 2200, but the arms and the snow go on to 2500. The end of the load
// therefore belongs to the ends of the arms and not to the beam next to it.
TEST_F(Structures, KeepTheirSnowWhenACanopyGetsShorterOrDeeperPastItsEdgeBeam) {
    for (const char* const arm : {"0:0:3300;2500:0:3300", "0:6000:3300;2500:6000:3300"}) play(beam("IPE300", arm));
    play(beam("IPE160", "2200:0:3300;2200:6000:3300"));
    play(areaLoad("-2", {"0,0,3300", "2500,0,3300", "2500,6000,3300"}));
    // First the arms get 200 mm shorter, then 1 m longer. In both steps they still end beyond the
    // edge beam at 2200.
    for (const auto& [from, to] : {std::pair(2500., 2300.), {2300., 3300.}}) {
        for (const size_t arm : {0, 1}) {
            Select({PartsOf("IPE300")[arm]});
            // The end of the arm is picked at its present x, and then moved by the difference,
            // -200 or 1000. The y of the pick tells which of the two arms it is.
            play({"pick \"View_01 window_1\" " + std::to_string(from) + (arm ? " 6000 3300" : " 0 3300"), "action Move", "keyin 0,0,0",
                  "keyin " + std::to_string(to - from) + ",0,0", "key 27"});
        }
        // Compared after both arms have been changed. The load is a rectangle again by then, so
        // three corners are enough to store it.
        EXPECT_EQ(model::store::Db().Get<db_load_s>(productmodel::Structural().ObjectIds(DB_AREA_LOAD)[0])->points,
                  (std::vector<Vector_c>{{0, 0, 3300}, {to, 0, 3300}, {to, 6000, 3300}}));
    }
}

// A beam ends at the old head of the column and stays at 4000 when the column becomes higher or
// lower. The wind has to go by the column along which it was drawn, and not by that beam.
TEST_F(Structures, KeepTheWindOnAColumnThatGetsHigherWhateverEndsAtItsHead) {
    play({"action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 4000", "push column_attrib ok",
          "run acmd_create_column \"\" pos#0:0:0"});
    const Ids_t column = productmodel::Structural().ObjectIds(DB_PART);
    play(beam("IPE300", "0:0:4000;6000:0:4000"));
    // Two loads of different size lie on the same line. Both have to follow, which would fail if
    // just the first one found were changed.
    for (const char* const size : {"-2", "-3"}) play(lineLoad(size, "0,0,0", "0,0,4000"));
    play(areaLoad("-1", {"0,0,0", "0,0,4000", "0,3000,4000", "0,3000,0"}));
    // Gives the height of the second point of the loads, which was drawn as the upper one. The
    // line loads come first, so 0 and 1 are those along the column and 2 is the area.
    const auto tops = [] {
        std::vector<double> all;
        for (const int type : {DB_LINE_LOAD, DB_AREA_LOAD})
            for (const int id : productmodel::Structural().ObjectIds(type))
                all.push_back(model::store::Db().Get<db_load_s>(id)->points[1].z);
        return all;
    };
    for (const char* const top : {"8000", "3000"}) {
        Select(column);
        play({"action ColumnProperties", std::string("set column_attrib top ") + top, "push column_attrib modify",
              "push column_attrib cancel"});
        EXPECT_EQ(tops()[0], std::stod(top));
        EXPECT_EQ(tops()[1], std::stod(top));
    }
    // The column was changed twice, so two steps lead back. The last check has three values of
    // 4000, with the area load among them.
    play({"action Undo", "action Undo"});
    EXPECT_EQ(tops(), std::vector(3, 4000.));
}

TEST_F(Structures, TakeAlongAsAWholeWhatLiesAlongThem) {  // a column is moved by 2 m, and the post above it stays, as in a truss
    // foot is the height at which the moved part of the column begins, as text because it goes
    // into the points. isNamed says that the load is expected to stay and to be told in the status
    // bar. It also decides whether a lower length is drawn.
    struct Case_s {
        const char *name, *foot;  // of the column
        Lines_t load;
        std::vector<Vector_c> expected;
        bool isNamed;
    };
    // In the first three cases the load lies along the moved column, wholly, in part or with one
    // edge of an area, and goes with it from 6000 to 8000. In the last one the column is spliced
    // at 3000 and just its upper length moves. The load lies along both, so it can't follow one of
    // them.
    const Case_s cases[] = {
        {"line", "0", lineLoad("-1", "6000,0,0", "6000,0,6000"), {{8000, 0, 0}, {8000, 0, 6000}}, false},
        {"shorter line", "0", lineLoad("-1", "6000,0,1000", "6000,0,4000"), {{8000, 0, 1000}, {8000, 0, 4000}}, false},
        {"wall", "0", areaLoad("-1", {"0,0,0", "6000,0,0", "6000,0,6000"}), {{0, 0, 0}, {8000, 0, 0}, {8000, 0, 6000}}, false},
        {"spliced", "3000", lineLoad("-1", "6000,0,0", "6000,0,6000"), {{6000, 0, 0}, {6000, 0, 6000}}, true},  // its lower length stays
    };
    for (const auto& [name, foot, load, expected, isNamed] : cases) {
        system.NewModel(name);
        play(beam("HEA300", "0:0:6000;12000:0:6000"));
        // This post stands on the girder above the column and in the same line. It ends where the
        // load ends, but it must not keep the load from going along.
        play(beam("HEA160", "6000:0:6000;6000:0:8000"));
        if (isNamed) play(beam("HEA200", ("6000:0:0;6000:0:" + std::string(foot)).c_str()));
        play(beam("HEB200", ("6000:0:" + std::string(foot) + ";6000:0:6000").c_str()));
        play(load);
        Select(PartsOf("HEB200"));
        play({"action MoveTranslate", "push Move dia_move_clear", "set Move dx 2000", "push Move dia_move_apply", "push Move dia_move_ok"});
        // A case has one load, either a line or an area, so it is enough to look for the second
        // kind when there is none of the first.
        Ids_t loads = productmodel::Structural().ObjectIds(DB_LINE_LOAD);
        if (loads.empty()) loads = productmodel::Structural().ObjectIds(DB_AREA_LOAD);
        EXPECT_EQ(model::store::Db().Get<db_load_s>(loads.at(0))->points, expected) << name;
        // The message has to come when the load stays behind, and must not come when it has gone
        // along.
        const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
        EXPECT_EQ(told.find("These loads ended with a part that ends elsewhere now") != told.npos, isNamed) << told;
    }
}

// First both girders get longer than the floor beam at 6000, and the load has to follow them to
// 8000 although a beam stays at its old edge. Then a new beam lies at 8000, and a girder that gets
// shorter leaves the load where that beam still carries it.
TEST_F(Structures, KeepTheirFloorLoadWhenGirdersGoOnPastTheBeamAtTheirEnd) {
    for (const char* const girder : {"0:0:0;6000:0:0", "0:3000:0;6000:3000:0"}) play(beam("IPE300", girder));
    play(beam("IPE160", "6000:0:0;6000:3000:0"));
    play(areaLoad("-5", {"0,0,0", "6000,0,0", "6000,3000,0"}));
    // Moves one end of a girder along x. The index of the girder also gives its y, 0 or 3000, at
    // which the end is picked.
    const auto move = [](size_t girder, const char* from, const char* by) {
        Select({PartsOf("IPE300")[girder]});
        play({"pick \"View_01 window_1\" " + std::string(from) + (girder ? " 3000 0" : " 0 0"), "action Move", "keyin 0,0,0",
              std::string("keyin ") + by + ",0,0", "key 27"});
    };
    const auto corners = [] { return model::store::Db().Get<db_load_s>(productmodel::Structural().ObjectIds(DB_AREA_LOAD)[0])->points; };
    for (const size_t girder : {0, 1}) move(girder, "6000", "2000");
    const std::vector<Vector_c> longer{{0, 0, 0}, {8000, 0, 0}, {8000, 3000, 0}};
    EXPECT_EQ(corners(), longer);

    play(beam("IPE160", "8000:0:0;8000:3000:0"));
    // This girder ends at 6500 now, while the other one and the edge beam remain at 8000. The area
    // keeps its corners, and the status bar names it, because one part that it ended with ends
    // elsewhere.
    move(0, "8000", "-1500");  // the beam at its end stays, and so does the load
    EXPECT_EQ(corners(), longer);
    EXPECT_PRED_FORMAT2(testing::IsSubstring,
                        "These loads ended with a part that ends elsewhere now. Move their corners, if they are to go on with it: area "
                        "load (Live load), BEAM",
                        std::string(daf_getstatusbartext("main_frame", "status_text_1")));
}

TEST_F(Structures, StayWarmWhereTheyAreMovedOn) {  // by 30 K, until something cold stands between
    // The box of the temperature load reaches from -500 to 6500 along x and so takes in the
    // columns at 0 and 6000. The one at 20000 stays cold.
    play({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 20000,0", "key 27", "action TemperatureLoadProperties",
          "set diaLoadMTemperatureLoad optmnu_load_group \"Live load\"", "set diaLoadMTemperatureLoad TemperatureChange 30",
          "push diaLoadMTemperatureLoad ok", "action CreateTemperatureLoad", "keyin -500,-500,-100", "keyin 6500,500,4000", "key 27"});
    const Ids_t columns = PartsOf("HEA400");
    ASSERT_EQ(columns.size(), 3u);
    Select(columns);
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    // Moves the second column by 6000: first to 12000, and later to 18000 and 24000.
    const auto moveOn = [&] {
        Select({columns[1]});
        play({"action MoveTranslate", "push Move dia_move_clear", "set Move dx 6000", "push Move dia_move_apply", "push Move dia_move_ok"});
    };
    moveOn();
    Calculate();
    play({"set diaAnalysisResults optLoadCase \"Live load\""});
    // A free column of 3.6 m grows by 1.2e-5 * 30 * 3600 = 1.296 mm. The moved one at 12000 still
    // does, and the third one, at 20000, has not been warmed by a load that was stretched to reach
    // the second.
    ExpectShown("diaAnalysisResults", {"| 0, 0, 3600 | 0 | 0 | 1.296", "| 12000, 0, 3600 | 0 | 0 | 1.296", "| 20000, 0, 3600 | 0 | 0 | 0"});
    moveOn();
    // At 24000 the second column stands beyond the cold one. A box that reaches to it would warm
    // that one too, so the user is told in the status bar instead.
    moveOn();
    EXPECT_NE(std::string(daf_getstatusbartext("main_frame", "status_text_1")).find("temperature"), std::string::npos)
        << daf_getstatusbartext("main_frame", "status_text_1");
}

// One of the two beams was drawn after the analysis model was made and does not belong to it. When
// the properties of both are changed, the user is asked about the one that is missing.
TEST_F(Structures, TakeInWhatWasDrawnLaterWhenItsPropertiesAreChanged) {
    play(beam("IPE300", "0:0:0;6000:0:0"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    play(beam("IPE240", "0:2000:0;6000:2000:0"));
    const Ids_t later = PartsOf("IPE240");
    // Opens the dialog for the later beam anew and reads the field. This shows what is stored for
    // the part, and not what the dialog still had from before.
    const auto shownOfLater = [&] {
        Select(later);
        play({"action AnalysisPartProperties"});
        return std::string(drive::Text("analysis_part_beam_dialog", "restraint_combination1"));
    };
    Select({PartsOf("IPE300")[0], later[0]});
    // The answer has to be registered before the properties are changed, because the question
    // comes with modify.
    system.Answer("1 of the 2 selected parts", 1);
    play(supported("analysis_part_beam_dialog", 1, "Support fixed"));
    EXPECT_EQ(shownOfLater(), "Support fixed");
}

// The ceiling lies at 0 and the rafters start there and rise to 300, so near to the eaves both
// levels almost touch. The load is drawn at 0 in both models. Which level carries it follows from
// its group: Snow goes to the roof, a live load to the ceiling.
TEST_F(Structures, HaveSnowOnTheRoofAndPeopleOnTheCeilingBelowIt) {  // rafters that rise by 300 mm over beams of the ceiling
    for (const bool isSnow : {true, false}) {
        system.NewModel(isSnow ? "snow" : "attic");
        for (const std::string y : {":0:", ":6000:"}) {
            play(beam("IPE270", ("0" + y + "0;8000" + y + "0").c_str()));
            play(beam("IPE300", ("0" + y + "0;8000" + y + "300").c_str()));
        }
        // At x = 0 both levels share one edge beam. At x = 8000 there are two, one at the height
        // of the rafters and one at that of the ceiling.
        for (const char* const edge : {"0:0:0;0:6000:0", "8000:0:300;8000:6000:300", "8000:0:0;8000:6000:0"}) play(beam("IPE200", edge));
        for (const int x : {2000, 4000, 6000}) {
            const auto across = [x](int z) {
                const std::string from = std::to_string(x), to = ":" + std::to_string(z);
                return from + ":0" + to + ';' + from + ":6000" + to;
            };
            play(beam("IPE140", across(0).c_str()));
            // The purlins follow the rafters: x * 300 / 8000 gives 75, 150 and 225 mm. The joists
            // of the ceiling lie straight below them at 0, so that plan position alone can't tell
            // which of the two has to carry.
            play(beam("IPE160", across(x * 300 / 8000).c_str()));
        }
        Lines_t load = areaLoad("-1", {"0,0,0", "8000,0,0", "8000,6000,0", "0,6000,0"});
        // Replaces the line that areaLoad made for the group, which stands at index 1.
        if (isSnow) load[1] = "set diaLoadMAreaLoad optmnu_load_group Snow";
        play(load);
        play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
        for (const char* const held : {"IPE270", "IPE300"}) {
            Select(PartsOf(held));
            for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
        }
        Calculate();
        play({std::string("set diaAnalysisResults optLoadCase ") + (isSnow ? "Snow" : "\"Live load\"")});
        std::istringstream shown(drive::Dump("diaAnalysisResults"));
        for (std::string row; std::getline(shown, row);) {
            const bool isPurlin = row.find("BEAM IPE160") != row.npos, isCeiling = row.find("BEAM IPE140") != row.npos;
            // With snow the purlins have the moment and the joists none, and with the live load it
            // is the other way round: isPurlin == isSnow is true for exactly those rows that are
            // to be loaded. The size is 2 kN/m * 36 / 8 = 9 kNm. Rows of other parts are passed
            // over below.
            const char* const bending = isPurlin == isSnow ? " | 0 | -9 | 0 | " : " | 0 | 0 | 0 | ";  // 1 kN/m² on 2 m
            if (isPurlin || isCeiling) {
                EXPECT_PRED_FORMAT2(testing::IsSubstring, bending, row);
            }
        }
    }
}

// 5 kN/m² on three joists of 6 m, 4 m apart: a brace that crosses a beam of the floor is no rafter, and that beam no purlin
TEST_F(Structures, CarryTheirFloorOnAllJoistsWhateverBraceCrossesIt) {
    // The braces cross the floor at 3000 in different places. The first, which rises to 3500 on 6
    // m, passes the edge beam at y = 5143, the second one at 4500. The crossed pair and the last
    // brace go through x = 4000, just where the middle joist ends.
    const std::pair<const char*, std::vector<const char*>> cases[] = {
        {"CHS88.9*5", {"0:0:0;0:6000:3500"}},                       // an edge beam near its end
        {"HEA200", {"0:0:0;0:6000:4000"}},                          // and a heavy one farther in
        {"CHS88.9*5", {"0:0:0;8000:0:6000", "8000:0:0;0:0:6000"}},  // over two storeys, where the middle joist ends on its girder
        {"CHS60.3*4", {"0:0:0;8000:0:6000"}},                       // past a column on which that joist ends, without girders
    };
    int number = 0;
    for (const auto& [profile, braces] : cases) {
        SCOPED_TRACE(braces.front());
        system.NewModel("braced" + std::to_string(++number));
        play({"action ColumnProperties", "set column_attrib profile HEA300", "set column_attrib bottom 0", "set column_attrib top 6000",
              "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 8000,0", "keyin 0,6000", "keyin 8000,6000"});
        // The last case is told apart by its profile. The comparison is made with a std::string,
        // because two char pointers would be compared as addresses.
        const bool hasGirders = profile != std::string("CHS60.3*4");
        // The command that creates columns is still waiting for points, so two more can be added
        // for the middle joist. The key that ends it is sent afterwards for both variants.
        if (!hasGirders) play({"keyin 4000,0", "keyin 4000,6000"});
        play({"key 27"});
        play({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        for (const char* const points : {"0:0:3000;8000:0:3000", "0:6000:3000;8000:6000:3000"})
            if (hasGirders) play(beam("IPE300", points));
        for (const char* const points : {"0:0:3000;0:6000:3000", "4000:0:3000;4000:6000:3000", "8000:0:3000;8000:6000:3000"})
            play(beam("IPE240", points));
        for (const char* const points : braces) play(beam(profile, points));
        play(areaLoad("-5", {"0,0,3000", "8000,0,3000", "8000,6000,3000"}));
        play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
        Select(PartsOf("HEA300"));
        play(supported("analysis_part_column_dialog", 1, "Support fixed"));
        Calculate();
        play({"set diaAnalysisResults optLoadCase \"Live load\""});
        // The middle joist has a width of 4 m, so 20 kN/m: 60 kN and 20 * 36 / 8 = 90 kNm. The
        // ones at the edge have half of it. These rows have to be the same in the four cases,
        // whatever brace there is.
        ExpectShown("diaAnalysisResults", {" | 60 | 0 | -90 | 0 | ", " | 30 | 0 | -45 | 0 | "});
    }
}

// The snow ends at 6000, and the last purlin lies at 6500. It is under the load in part, so it
// gets something, but less than it should if the roof was made longer.
TEST_F(Structures, TellOfSnowThatNoLongerReachesToTheEdgeOfTheRoof) {  // 500 mm on the side on which it got longer
    for (const char* const rafter : {"0:0:0;6500:0:0", "0:6000:0;6500:6000:0"}) play(beam("IPE300", rafter));
    for (const char* const x : {"0", "2000", "4000", "6500"}) play(beam("IPE160", (x + std::string(":0:0;") + x + ":6000:0").c_str()));
    play(areaLoad("-1", {"0,0,0", "6000,0,0", "6000,6000,0", "0,6000,0"}));
    // This load ends in the middle of the roof, far from its edge. It must not cause a warning, so
    // exactly one is expected below.
    play(areaLoad("-1", {"0,0,0", "3000,0,0", "3000,6000,0", "0,6000,0"}));  // a part of the roof
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE300"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    const std::vector<std::string> told = analysisGetCurrentModel()->GetWarnings();
    ASSERT_EQ(told.size(), 1u);
    // The last purlin drawn is the one at 6500, so back() gives the part from which the 500 mm are
    // measured.
    const std::string last = "ends 500 mm before the last part that carries it: " + named(PartsOf("IPE160").back());
    EXPECT_PRED_FORMAT2(testing::IsSubstring, last, told[0]);
}

TEST_F(Structures, TellWhichPurlinsOfAnotherBayHaveNoSnow) {  // it ends at the fourth one, where the roof did before
    for (const char* const rafter : {"0:0:0;10000:0:1000", "0:6000:0;10000:6000:1000"}) play(beam("IPE300", rafter));
    // x goes from 0 to 10000, and the height is a tenth of it, as the rafters rise by 1 m on 10 m.
    for (const int x : {0, 2000, 4000, 6000, 8000, 10000}) {
        const std::string at = std::to_string(x), z = ':' + std::to_string(x / 10);
        play(beam("IPE160", (at + ":0" + z + ';' + at + ":6000" + z).c_str()));
    }
    play(areaLoad("-1", {"0,0,0", "6000,0,600", "6000,6000,600", "0,6000,0"}));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE300"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    const std::vector<std::string> told = analysisGetCurrentModel()->GetWarnings();
    ASSERT_EQ(told.size(), 1u);
    const Ids_t purlins = PartsOf("IPE160");
    // Purlins 4 and 5, counted from 0, lie at 8000 and 10000, beyond the end of the snow at 6000.
    // The text ". If" behind the second shows that the list ends there, so the purlin at the edge
    // of the load is not named.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "carry no load at all: " + named(purlins[4]) + ", " + named(purlins[5]) + ". If", told[0]);
}

// The grid is made magnetic first and only then gets its new heights, so that the parts are bound
// to it and follow. The answer to the question about new coordinates is registered before the
// button that causes it.
TEST_F(Structures, TakeWindAsHighAsTheirColumnsInAHigherStorey) {
    play({"action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 5000", "push column_attrib ok",
          "run acmd_create_column \"\" pos#0:0:0", "action ColumnProperties", "set column_attrib top 5600", "push column_attrib ok",
          "run acmd_create_column \"\" pos#12000:0:0"});
    play(beam("IPE300", "0:0:5000;12000:0:5600"));
    play(lineLoad("-2", "0,0,0", "0,0,5000"));
    play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify",
          "set dia_grid_dialog dia_grid_zcoord \"0 4600 3600\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
          "push dia_grid_dialog grid_close", "action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    Calculate();
    system.Press("diaAnalysisResults", "save");
    const std::string saved = tools::LoadFile(analysisGetCurrentModel()->GetFolder() + "/Results.txt").value_or("");
    // The load was drawn with 2 kN/m on 5 m, which makes 10 kN. The sum of 12 kN means a length of
    // 6 m: the load has grown by 1 m along with its column. The columns of this file are separated
    // by tabs.
    EXPECT_NE(saved.find("Live load\t\tSum\t\t0.000\t0.000\t12.000\n"), saved.npos) << saved;
}

// Three places where a line load has no part along its length and rests on what lies under its
// ends or crosses it: two heads of columns, the tips of two cantilevers, and three joists.
TEST_F(Structures, CarryALineThatEndsOnThem) {
    play({"action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 3600", "push column_attrib ok",
          "run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#6000:0:0"});
    play(beam("HEA300", "10000:0:0;12000:0:0"));
    play(beam("HEA300", "10000:3000:0;12000:3000:0"));
    // There is no beam between the columns. Their heads get 6 * 6 / 2 = 18 kN each, as if the load
    // were a beam on two supports.
    play(lineLoad("-6", "0,0,3600", "6000,0,3600"));
    // It runs from the tip of one cantilever to that of the other, 3 m away, and gives 6 * 3 / 2 =
    // 9 kN to each.
    play(lineLoad("-6", "12000,0,0", "12000,3000,0"));
    for (const std::string y : {"10000", "12500", "15000"}) play(beam("IPE300", ("0:" + y + ":0;6000:" + y + ":0").c_str()));
    // This load of 5 m crosses the middle of the joists at y = 10000, 12500 and 15000. The outer
    // ones get 1.25 m of it, 7.5 kN, and so 3.75 kN at each end.
    play(lineLoad("-6", "3000,10000,0", "3000,15000,0"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    Select(PartsOf("HEA300"));
    play(supported("analysis_part_beam_dialog", 1, "Support fixed"));
    Select(PartsOf("IPE300"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    play({"set diaAnalysisResults optLoadCase \"Live load\""});
    ExpectShown("diaAnalysisResults", {"| -18 | 0 | 0 | 0 | 0 | 0 |", "BEAM HEA300 | 0 | 0 | -9 | 0 |"});
    const std::string shown = drive::Dump("diaAnalysisResults"), outer = "BEAM IPE300 | 0 | 0 | 3.75";
    // First and last find are at different places, so the text occurs at least twice.
    EXPECT_NE(shown.find(outer), shown.rfind(outer)) << "both outer joists carry alike\n" << shown;

    system.Press("diaAnalysisResults", "save");
    const std::string saved = tools::LoadFile(analysisGetCurrentModel()->GetFolder() + "/Results.txt").value_or("");
    // The three loads add up to 36 + 18 + 30 = 84 kN. If a load had lost something on the way to
    // its parts, it would be missing here.
    EXPECT_NE(saved.find("Live load\t\tSum\t\t0.000\t0.000\t84.000\n"), saved.npos) << saved;
}

// Slab of 6 by 4 m on two beams, with an opening that begins at one edge. Its missing weight has
// to be taken from the two beams by the lever, and not in equal shares.
TEST_F(Structures, WeighNothingWhereASlabIsOpen) {
    play(beam("IPE300", "0:0:0;6000:0:0"));
    play(beam("IPE300", "0:4000:0;6000:4000:0"));
    play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 200", "push diaConcreteSlab ok", "action CreateConcreteSlab",
          "keyin 0,0,0", "keyin 6000,0,0", "keyin 6000,4000,0", "keyin 0,4000,0", "keyin 0,0,0", "key 27"});
    const int slab = PartsOf("200").at(0);
    db_part_s cut;
    cut.profile = "PL400";
    const std::vector<Vector_c> opening{{2000, -500, 0}, {4000, -500, 0}, {4000, 2000, 0}, {2000, 2000, 0}};  // beyond its edge, too
    ASSERT_TRUE(models().CreatePolygonCut(cut, slab, opening, 1, 100));
    // The cut was made directly in the model, so it has to be committed before the analysis model
    // is made from it.
    models().CommitChanges();
    play(areaLoad("-1", {"0,0,0", "6000,0,0", "6000,4000,0"}));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE300"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    analysis::AnalysisModel_i& model = *analysisGetCurrentModel();
    // The load of 1 kN/m² covers the opening as well and is not made smaller there. The log has to
    // say so and to name the slab.
    EXPECT_NE(logOfAnalysis().find("counts in the openings of these slabs, too: " + named(slab)), std::string::npos)
        << "a drawn load does: snow on a rooflight, say";
    std::vector<NodeResult_s> nodes;
    std::vector<MemberResult_s> members;
    ASSERT_TRUE(model.GetResults(model.GetResultCases().at(0), nodes, members));
    double beside = 0, opposite = 0;
    // Adds up the vertical reactions in kN on both sides of the middle line. The choice between
    // the two sums gives the variable itself, so += writes to the right one.
    for (const NodeResult_s& node : nodes) (node.at.y < 2000 ? beside : opposite) += node.reaction[2] / 1000;
    // square is the weight of 1 m² of slab: 0.2 * 2500 * 9.81 / 1000 = 4.905 kN. own is that of
    // one IPE300 of 6 m with 42.2 kg/m, 2.48 kN.
    const double square = 0.2 * 2500 * 9.81 / 1000, own = 6 * 42.2 * 9.81 / 1000;
    // Half of the 24 m² lies on each beam. Of the opening, 2 by 2 m within the slab, this beam
    // loses three quarters, so it keeps 12 - 3 = 9 m² and gets 46.6 kN. The other one loses one
    // quarter, keeps 11 m² and gets 56.4 kN.
    EXPECT_NEAR(beside, (12 - 4 * 0.75) * square + own, 0.2) << "the middle of the opening is 1 m from this beam and 3 m from the other";
    EXPECT_NEAR(opposite, (12 - 4 * 0.25) * square + own, 0.2);
}

// A column under its weight and 10 kN down or 30 kN up, by turns: the footing gets what the combinations make of each, not the groups.
TEST_F(Structures, TellWhatCountsOfAllCombinations) {
    play({"run acmd_create_column \"\" pos#0:0:0"});
    for (const auto& [group, force] : {std::pair("Live load", "-10"), {"Wind", "30"}})
        play({"action PointLoadProperties", std::string("set diaLoadMPointLoad optmnu_load_group \"") + group + '"',
              std::string("set diaLoadMPointLoad loadm_Pz_input ") + force, "push diaLoadMPointLoad ok", "action CreatePointLoad",
              "keyin 0,0,3600", "key 27"});
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    play({"action LoadCombinations", "push dia_all_combinations generate", "set dia_load_combination_generation_ec kind_1 1",
          "push dia_load_combination_generation_ec ok", "push dia_all_combinations ok"});
    system.Answer("qualified", 1);
    play({"action RunAnalysis", "action SelectAll", "action DisplayAnalysisMemberResultsAxial"});
    // least is filled when the curve shows the greatest and the least value of several
    // combinations. Here it has to be filled before a load case was chosen in the dialog.
    EXPECT_FALSE(analysisGetCurrentModel()->GetLastGraph().least.empty()) << "of all combinations, though nobody has chosen them";
    play({"action DisplayAnalysisResults", "set diaAnalysisResults optLoadCase \"Greatest of all combinations\""});
    // It weighs 4.407 kN: 1.15 G + 1.5 * 10, and 0.9 G - 1.5 * 30
    ExpectShown("diaAnalysisResults", {"| 20.068 | 0 | 0 | 0 | ULS7: greatest Fz", "| -41.033 | 0 | 0 | 0 | ULS6: least Fz"});
    play({"action SelectAll", "action DisplayAnalysisMemberResultsAxial"});
    const MemberGraph_s ofAll = analysisGetCurrentModel()->GetLastGraph();
    // The curve names the combination in which the greatest value along the part occurs. Tension
    // counts as positive here, so the pull of the wind gives values and the pressure gives least.
    EXPECT_EQ(ofAll.text, "ULS5") << "45 kN at its head";
    // The same figures as the reactions above, now in N and with the sign of an axial force: the
    // foot pulls with 41033 N in one combination and is pressed with 20068 N in another.
    EXPECT_NEAR(ofAll.values.front(), 41033, 1);
    EXPECT_NEAR(ofAll.least.front(), -20068, 1);
    // The dialog stands open while the curve is drawn. Another load case there has to change the
    // curve at once, without the command being given again, and the way back to the combinations
    // has to work as well.
    play({"set diaAnalysisResults optLoadCase Wind"});
    EXPECT_EQ(analysisGetCurrentModel()->GetLastGraph().text, "Wind") << "the curve follows";
    play({"set diaAnalysisResults optLoadCase \"Greatest of all combinations\""});
    EXPECT_EQ(analysisGetCurrentModel()->GetLastGraph().text, "ULS5");
    system.Press("diaAnalysisResults", "save");
    const std::string saved = tools::LoadFile(analysisGetCurrentModel()->GetFolder() + "/Results.txt").value_or("");
    // The file has the utilisation of the parts before the reactions, so that what matters comes
    // first.
    EXPECT_LT(saved.find("\nUtilisation of the parts\n"), saved.find("\nReactions\n")) << saved;
    EXPECT_NE(saved.find("\nULS6\t0.9 Permanent + 1.5 Wind\n"), saved.npos) << "or nobody can check what follows from it\n" << saved;
    const std::string summary = tools::LoadFile(analysisGetCurrentModel()->GetFolder() + "/Summary.txt").value_or("");
    EXPECT_NE(summary.find("\nUtilisation of the parts\n"), summary.npos) << summary;
    // Summary.txt has to be the beginning of Results.txt, character for character, and ends before
    // the reactions.
    EXPECT_EQ(saved.find(summary), 0u) << "what is handed out, without each load case";
    EXPECT_EQ(summary.find("\nReactions\n"), summary.npos) << summary;
    // These rows are the input of the calculation: the method, the support with the directions it
    // holds, the part with its two nodes, its profile and material, and the values of both.
    for (const char* row : {"\nMethod\tFirst order\n", "\t0, 0, 0\tx, y, z, about x, about y, about z\n",
                            "\tCOLUMN\t1\t2\tHEA400\t1.000, 0.000, 0.000\tS235JR\t", "\nHEA400\t159", "\nS235JR\t210000.00\t235.00\t"})
        EXPECT_NE(summary.find(row), summary.npos) << "a checker can't calculate it anew without " << row << "\n" << summary;
    EXPECT_TRUE(qzRunReportTemplate("load_combination_list", "./combinations.qzr", false)) << qzGetReportFailure();
    // The report is asked for with a relative path. The program decides to which folder that
    // belongs, so the same function has to be used to find the file again.
    const std::string combinations = tools::LoadFile(qzResolveReportPath("./combinations.qzr")).value_or("");
    EXPECT_NE(combinations.find("ULS6                ULS         0.9 Permanent + 1.5 Wind\n"), combinations.npos) << combinations;
    // Writes the list of forces anew and reads it. It is called twice, before and after a load is
    // left out, to compare what the head of the list says about the results.
    const auto listed = [] {
        EXPECT_TRUE(qzRunReportTemplate("member_force_list", "./forces.qzr", false)) << qzGetReportFailure();
        return tools::LoadFile(qzResolveReportPath("./forces.qzr")).value_or("");
    };
    const std::string list = listed();
    EXPECT_NE(list.find("Results: Up to date    Greatest of all combinations"), list.npos) << list;

    // A load that comes later, in a group that no combination counts
    play({"action LoadGroups", "push diaLoadMLoadGroups add_group", "push diaLoadMLoadGroups ok", "action PointLoadProperties",
          "set diaLoadMPointLoad optmnu_load_group \"Group 1\"", "set diaLoadMPointLoad loadm_Pz_input -500", "push diaLoadMPointLoad ok",
          "action CreatePointLoad", "keyin 0,0,3600", "key 27", "action SelectAll", "push diaAnalysisModels Pushbutton_add"});
    // The new group stands in no combination, so its 500 kN would be missing in the result. The
    // user is asked about it before the calculation starts.
    system.Answer("No load combination counts", 1);
    Calculate();
    ExpectShown("diaAnalysisModels", {"| Loads are left out |"});
    ExpectShown("diaAnalysisResults", {"\"Results\" = \"Loads are left out\""});
    // The table of models just says that loads are left out. The details tell that it is the load
    // groups which are not included.
    system.Press("diaAnalysisModels", "Pushbutton_details");
    ExpectShown("diaAnalysisModelStatus", {"Loadgroups | not included"});
    const std::string without = listed();
    EXPECT_NE(without.find("Results: Loads are left out"), without.npos);
    // 45.00 and -20.07 are still the limits of the old combinations. The 500 kN of the new group
    // would be far greater, but a group by itself is not what the list shows when there are
    // combinations.
    EXPECT_NE(without.find("         45.00          -20.07 "), without.npos) << "in combinations, not of the group by itself\n" << without;
}

// A beam of 10 m under 20 kN at its middle: 82 kNm need 349 cm³, and 1/300 of the span 6730 cm⁴.
TEST_F(Structures, GetProfilesProposedThatBendLittleWhenThatIsTicked) {
    play(beam("IPE400", "0:0:0;10000:0:0"));
    play({"action PointLoadProperties", "set diaLoadMPointLoad optmnu_load_group \"Live load\"", "set diaLoadMPointLoad loadm_Pz_input -20",
          "push diaLoadMPointLoad ok", "action CreatePointLoad", "keyin 5000,0,0", "key 27", "action SelectAll", "action NewAnalysisModel",
          "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    // Ticks one more kind of combination, which the second proposal needs for the deflection. It
    // has to be there before the calculation, as the proposals use its results.
    play({"action LoadCombinations", "push dia_all_combinations generate", "set dia_load_combination_generation_ec kind_7 1",
          "push dia_load_combination_generation_ec ok", "push dia_all_combinations ok"});
    Calculate();
    play({"action OptimiseAll"});
    // As long as the option is off, the dialog has to say that deflections are not checked, so
    // that nobody takes IPE270 for more than it is.
    ExpectShown("diaAnalysisOptimisation", {"| IPE400 | IPE270 |", "deflections are not checked"});
    play({"option main_menu ad_optimise_sls 1", "action OptimiseAll"});
    ExpectShown("diaAnalysisOptimisation", {"| IPE400 | IPE300 |", "1/300 of their span"});
    // Both settings are put back. The option belongs to the main menu and the tick to a dialog,
    // and neither is part of this building.
    play({"option main_menu ad_optimise_sls 0", "action LoadCombinations", "push dia_all_combinations generate",
          "set dia_load_combination_generation_ec kind_7 0", "push dia_load_combination_generation_ec ok", "push dia_all_combinations ok"});
}

// The load alone gives 150 * 16² / 8 = 4800 kNm. IPE600 with its 3069 cm³ bears about 721 kNm in
// S235, so no smaller profile of the series helps either.
TEST_F(Structures, AreToldWhenNoProfileOfTheirSeriesIsStrongEnough) {
    play(beam("IPE600", "0:0:0;16000:0:0"));
    play(lineLoad("-150", "0,0,0", "16000,0,0"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    play({"push diaAnalysisModels close"});  // where there is but one model nobody has to choose it
    Calculate();
    play({"action OptimiseAll"});
    ExpectShown("diaAnalysisOptimisation", {"| IPE600 | FAILED |", "Give these parts one of another series"});
}

// Each connection of a row of purlins is built anew for its neighbours, too, as the profiles are taken one after the other.
TEST_F(Structures, AreBoltedAlikeWhenAllProposedProfilesAreTaken) {
    for (const char* const rafter : {"0:0:3000;12000:0:4200", "0:5000:3000;12000:5000:4200", "0:10000:3000;12000:10000:4200"})
        play(beam("IPE500", rafter));
    const Ids_t rafters = PartsOf("IPE500");
    // The rafters rise by 1200 on 12000, which is an angle of atan(0.1) = 5.7106 degrees. The
    // purlins are turned by it, so that they lie square on the slope.
    play({"action PartProperties", "set part_attrib position_depth Front", "set part_attrib value_position_depth -3.3",
          "set part_attrib value_rotation -5.7106", "push part_attrib ok"});
    for (const int x : {1000, 3000, 5000, 7000, 9000})
        for (const int y : {0, 5000})
            play(beam("IPE120", tools::FormatText("%d:%d:%d;%d:%d:%d", x, y, 3000 + x / 10, x, y + 5000, 3000 + x / 10).c_str()));
    // Rotation and offset go back to 0 once the purlins are drawn, as the dialog would keep them
    // for other parts.
    play({"action PartProperties", "set part_attrib value_position_depth 0", "set part_attrib value_rotation 0", "push part_attrib ok"});
    // The connections have to exist before the profiles change. The test is about what becomes of
    // them then.
    play({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    play(areaLoad("-2", {"0,0,3000", "12000,0,4200", "12000,10000,4200"}));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(rafters);
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support fixed"));
    Calculate();
    play({"action OptimiseAll", "push diaAnalysisOptimisation all"});
    // None of the purlins may have kept its old profile, or the check of the bolts would tell
    // nothing about new ones.
    EXPECT_TRUE(PartsOf("IPE120").empty());
    const Ids_t bolts = productmodel::Structural().ObjectIds(DB_SCREW);
    // Ten purlins have twenty ends, and there is one record of bolts for each. Connections built
    // anew must neither leave old bolts behind nor lose some.
    EXPECT_EQ(bolts.size(), 20u);
    // A set keeps equal sizes once, so its size is the number of different ones.
    std::set<double> sizes;
    for (const int id : bolts) sizes.insert(model::store::Db().Get<db_bolt_s>(id)->size);
    EXPECT_EQ(sizes.size(), 1u) << "some have the bolts of IPE120";
}

// 14 kN/m on 4 m beyond the second column: the tip goes down by 73 mm with IPE300, and may by 27 mm.
TEST_F(Structures, GetProfilesProposedThatBendLittleBeyondTheirColumns) {
    // With a purlin at the tips there is something connected to the free ends. That must not be
    // taken for a support, or the 4 m beyond the column would be judged as a span between two
    // supports. Both variants therefore expect IPE450.
    for (const bool hasPurlin : {false, true}) {
        system.NewModel(hasPurlin ? "purlin" : "free");
        play({"action ColumnProperties", "set column_attrib profile HEB300", "set column_attrib bottom 0", "set column_attrib top 4000",
              "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 8000,0", "keyin 0,5000", "keyin 8000,5000", "key 27"});
        for (const char* const girder : {"0:0:4000;12000:0:4000", "0:5000:4000;12000:5000:4000"}) play(beam("IPE400", girder));
        if (hasPurlin) play(beam("IPE160", "12000:0:4000;12000:5000:4000"));
        // The load lies from 8000 to 12000 alone. The span between the columns is bent upwards by
        // it and gives no relief, so the tip is what counts.
        for (const char* const y : {"0", "5000"})
            play(lineLoad("-14", (std::string("8000,") + y + ",4000").c_str(), (std::string("12000,") + y + ",4000").c_str()));
        play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
        Select(PartsOf("HEB300"));
        play(supported("analysis_part_column_dialog", 1, "Support fixed"));
        play({"action LoadCombinations", "push dia_all_combinations generate", "set dia_load_combination_generation_ec kind_7 1",
              "push dia_load_combination_generation_ec ok", "push dia_all_combinations ok"});
        Calculate();
        play({"option main_menu ad_optimise_sls 1", "action OptimiseAll"});
        ExpectShown("diaAnalysisOptimisation", {"| IPE400 | IPE450 |"});
        // Sets option and combinations back within the loop, so that the second model starts with
        // the same settings as the first.
        play({"option main_menu ad_optimise_sls 0", "action LoadCombinations", "push dia_all_combinations generate",
              "set dia_load_combination_generation_ec kind_7 0", "push dia_load_combination_generation_ec ok",
              "push dia_all_combinations ok"});
    }
}

// Two slender columns that sway under 50 kN each: HEA100 buckles before its stresses tell anything.
TEST_F(Structures, GetProfilesProposedThatDoNotBuckleInSecondOrder) {
    play({"action ColumnProperties", "set column_attrib profile HEA240", "set column_attrib bottom 0", "set column_attrib top 3500",
          "push column_attrib ok", "run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#0:5000:0"});
    play(beam("HEA300", "0:0:3500;0:5000:3500"));
    play(lineLoad("-20", "0,0,3500", "0,5000,3500"));
    // The method is an attribute of the analysis model and is chosen before ok. It decides how the
    // results are calculated on which the proposals are based.
    play({"action SelectAll", "action NewAnalysisModel", "set diaAnalysisModelAttributesNew AnalysisMethod \"Second order (P-delta)\"",
          "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("HEA240"));
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    Calculate();
    play({"action OptimiseAll"});
    ExpectShown("diaAnalysisOptimisation", {"| HEA240 | HEA1"});
}

// Four clamped posts that nothing else holds sideways buckle together, on twice their length; the canopy beside them bears its own load.
TEST_F(Structures, GetProfilesProposedWithWhichTheyStand) {
    // Draws columns of one profile at several feet with one command. The keys for the feet go to
    // the command that is still running, and key 27 ends it after the last.
    const auto posts = [](const char* profile, const char* top, const Lines_t& feet) {
        play({"action ColumnProperties", std::string("set column_attrib profile ") + profile, std::string("set column_attrib top ") + top,
              "push column_attrib ok", "action CreateColumn"});
        for (const std::string& foot : feet) play({"keyin " + foot});
        play({"key 27"});
    };
    // The four posts carry 33.3 * 6 / 2, about 100 kN each. The frame on them is closed by four
    // beams, but nothing braces it, so the posts sway together.
    posts("HEA120", "3000", {"0,0", "6000,0", "0,6000", "6000,6000"});
    posts("HEB300", "3000", {"12000,0"});
    for (const char* const side :
         {"0:0:3000;6000:0:3000", "0:6000:3000;6000:6000:3000", "0:0:3000;0:6000:3000", "6000:0:3000;6000:6000:3000"})
        play(beam("IPE400", side));
    // The canopy stands by itself on the column at 12000, with an arm of 2.5 m and a rod that
    // holds it from above. It has snow, which is in another load group than the load of the frame,
    // and its parts must not be blamed for the buckling.
    play(beam("IPE140", "12000:0:1500;14500:0:1500"));
    play(beam("D36", "14000:0:1500;12000:0:2800"));
    play(lineLoad("-33.3", "0,0,3000", "6000,0,3000"));
    play(lineLoad("-33.3", "0,6000,3000", "6000,6000,3000"));
    Lines_t snow = lineLoad("-5", "12000,0,1500", "14500,0,1500");
    snow[1] = "set diaLoadMLineLoad optmnu_load_group Snow";
    play(snow);
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    play({"action LoadCombinations", "push dia_all_combinations generate", "push dia_load_combination_generation_ec ok",
          "push dia_all_combinations ok"});
    system.Answer("The frame buckles in load combination", 1);
    Calculate();
    ExpectShown("diaAnalysisResults", {"\"Results\" = \"The frame buckles\""});
    // If just the beams are selected, no proposal for them helps the posts. The dialog has to say
    // that the frame still buckles with the new profiles.
    Select(PartsOf("IPE400"));
    play({"action OptimiseSelected"});
    ExpectShown("diaAnalysisOptimisation", {"But the frame buckles with them in load combination"});
    // Now the posts are among the parts, and the proposals are taken into the model. The check by
    // a new calculation follows: without an answer registered for the question about buckling, the
    // frame has to stand.
    play({"action OptimiseAll", "push diaAnalysisOptimisation all", "push diaAnalysisOptimisation close"});
    EXPECT_TRUE(PartsOf("HEA120").empty());
    Calculate();
    ExpectShown("diaAnalysisResults", {"\"Results\" = \"Up to date\""});
}

// Three girders of one design group, of which two have IPE300 and one has IPE450. They have the
// same load, 18 * 36 / 8 = 81 kNm.
TEST_F(Structures, ShowEachProfileOfADesignGroupThatOthersAreProposedFor) {
    for (const auto& [profile, y] : {std::pair("IPE300", "0"), {"IPE300", "2000"}, {"IPE450", "4000"}}) {
        play(beam(profile, (std::string("0:") + y + ":0;6000:" + y + ":0").c_str()));
        play(lineLoad("-18", (std::string("0,") + y + ",0").c_str(), (std::string("6000,") + y + ",0").c_str()));
    }
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok", "action AnalysisPartProperties",
          "set analysis_part_beam_dialog design_group GIRDERS", "push analysis_part_beam_dialog modify",
          "push analysis_part_beam_dialog cancel"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    // The table is grouped and shows just what changes. The group must not be reduced to one of
    // its profiles: the row of IPE450 has to be there with its own count of 1.
    play({"action OptimiseAll", "set diaAnalysisOptimisation CheckbuttonGrouping 1",
          "set diaAnalysisOptimisation CheckbuttonChangesOnly 1"});
    ExpectShown("diaAnalysisOptimisation", {"GIRDERS | IPE450 | IPE270 | 1 | No"});
}

// 10 m of HEA300 weigh 8.67 kN.
TEST_F(Structures, TellInWhichLoadGroupTheirWeightCounts) {
    // The new group is addressed by its name "Group 1" in the table. The name is therefore changed
    // last, since the row would not be found by the old one afterwards.
    play({"action LoadGroups", "push diaLoadMLoadGroups add_group",
          "cell diaLoadMLoadGroups diaLoadMGroupTable \"Group 1\" Type \"Permanent load\"",
          "cell diaLoadMLoadGroups diaLoadMGroupTable \"Group 1\" Name Roofing", "push diaLoadMLoadGroups ok"});
    play(beam("HEA300", "0:0:0;10000:0:0"));
    Lines_t roofing = lineLoad("-1", "0,0,0", "10000,0,0");
    roofing[1] = "set diaLoadMLineLoad optmnu_load_group Roofing";
    play(roofing);
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    play(supported("analysis_part_beam_dialog", 1, "Support fixed"));
    Calculate();
    const std::string told = "The weight of the parts, 8.67 kN, counts in the load group \"Roofing\".";
    // The piece ends before the quotation mark around Roofing, because the text of a dialog is
    // itself written between quotation marks. The reports below are plain text and are searched
    // for the whole sentence.
    ExpectShown("diaAnalysisResults", {told.substr(0, told.find('"'))});
    play({"action LoadCombinations"});
    ExpectShown("dia_all_combinations", {told.substr(0, told.find('"'))});
    play({"push dia_all_combinations cancel"});
    // The weight of the parts is no load that somebody drew. Both lists have to mention it, or
    // their reader would miss 8.67 kN in the sum.
    for (const char* list : {"load_list", "load_combination_list"}) {
        EXPECT_TRUE(qzRunReportTemplate(list, "./list.qzr", false)) << qzGetReportFailure();
        const std::string text = tools::LoadFile(qzResolveReportPath("./list.qzr")).value_or("");
        EXPECT_NE(text.find(told), text.npos) << text;
    }
}

// A column of 4.407 kN under wind of 30 kN upwards and a load that comes later: what lifts the footing never depends on which kinds of
// combinations were ticked when.
TEST_F(Structures, RenewCombinationsWhenLoadGroupsHaveChanged) {
    const auto load = [](const std::string& group, const std::string& force) {
        play({"action PointLoadProperties", "set diaLoadMPointLoad optmnu_load_group \"" + group + '"',
              "set diaLoadMPointLoad loadm_Pz_input " + force, "push diaLoadMPointLoad ok", "action CreatePointLoad", "keyin 0,0,3600",
              "key 27"});
    };
    // The three ticks are set on each call, so the result does not depend on what the dialog had
    // before. The dialog of combinations stays open, and the caller closes it with ok after
    // looking at it or changing a cell.
    const auto generate = [](bool isUltimate, bool isRare) {
        play({"action LoadCombinations", "push dia_all_combinations generate", "set dia_load_combination_generation_ec kind_1 0",
              std::string("set dia_load_combination_generation_ec kind_2 ") + (isUltimate ? "1" : "0"),
              std::string("set dia_load_combination_generation_ec kind_3 ") + (isRare ? "1" : "0"),
              "push dia_load_combination_generation_ec ok"});
    };
    // Chooses the load case by which the greatest values of the combinations are shown, and then
    // looks for the pieces.
    const auto greatest = [this](const Lines_t& pieces) {
        play({"set diaAnalysisResults optLoadCase \"Greatest of all combinations\""});
        ExpectShown("diaAnalysisResults", pieces);
    };
    play({"run acmd_create_column \"\" pos#0:0:0"});
    load("Wind", "30");
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    generate(true, true);
    // The user changes the factor of the permanent loads in the first combination from his own
    // knowledge. Such a row is his, and later renewals have to leave it alone.
    play({"cell dia_all_combinations combinations 1 Permanent 1.00x1.70", "push dia_all_combinations ok"});
    Calculate();
    // With his factor the weight gives 1.7 * 4.407 = 7.49 kN. The wind still lifts by 0.9 * 4.407
    // - 1.5 * 30 = -41.03 kN.
    greatest({"| 7.493 | 0 | 0 | 0 | ULS1: greatest Fz", "| -41.033 | 0 | 0 | 0 | ULS3: least Fz", "\"Results\" = \"Up to date\""});

    play({"action LoadGroups", "push diaLoadMLoadGroups add_group", "push diaLoadMLoadGroups ok"});
    load("Group 1", "-100");
    play({"action SelectAll", "push diaAnalysisModels Pushbutton_add"});
    // The ultimate combinations are not ticked this time, but the model has some. They have to be
    // renewed for the new group all the same, which is why the piece below expects six
    // combinations with ULS6 among them.
    generate(false, true);
    ExpectShown("dia_all_combinations", {"1 | ULS1 | ULS | 1.00x1.70 |  |  |", "6 | ULS6 | ULS | 1.00x0.90 | 1.00x1.50 | 1.00x0.90 |",
                                         "\"Number of combinations\" = \"6\""});  // ULS1 is the user's, and stays beside the new one
    play({"push dia_all_combinations ok"});
    // The row of the user was made before there was a Group 1 and lacks its 100 kN. The program
    // keeps the row, but asks about it and marks the results.
    system.Answer("lack some of the permanent loads: ULS1", 1);
    Calculate();
    ExpectShown("diaAnalysisResults", {"\"Results\" = \"A combination lacks loads\""});
    play({"action LoadCombinations", "select dia_all_combinations combinations 1", "push dia_all_combinations remove",
          "push dia_all_combinations ok"});
    Calculate();
    // Group 1 counts as a permanent load with 0.9 here, so the footing has -41.033 + 0.9 * 100 =
    // 48.967 kN at the least, and nothing lifts it.
    greatest({"| 48.967 | 0 | 0 | 0 | ULS6: least Fz", "\"Results\" = \"Up to date\""});

    // The group becomes a live load, which may be absent when the wind blows. The old combinations
    // count on its 100 kN and would hide that the footing is lifted.
    play({"action LoadGroups", "cell diaLoadMLoadGroups diaLoadMGroupTable 1 Type \"Live load E: storage\"", "push diaLoadMLoadGroups ok"});
    // Two questions come one after the other: that the groups have changed since these kinds were
    // generated, and whether to calculate once more.
    system.Answer("since these load combinations were generated: ULS, SLS_RC", 1);
    system.Answer("once more", 1);
    Calculate();
    ExpectShown("diaAnalysisModels", {"| Combinations are out of date |"});
    // Now the rare ones are not ticked. After the renewal the storage is no longer counted on
    // against the wind, and the uplift is -41.033 kN as in the beginning.
    generate(true, false);
    play({"push dia_all_combinations ok"});
    Calculate();
    greatest({"| -41.033 | 0 | 0 | 0 | ULS", "\"Results\" = \"Up to date\""});
}

// Supports belong to the parts, and a user can change them while the dialog of analysis models is
// closed. The model has to notice that when it is opened again.
TEST_F(Structures, FollowSupportsThatAreSetWhileNoAnalysisModelIsActive) {
    play(beam("IPE300", "0:0:3000;6000:0:3000"));
    play(lineLoad("-10", "0,0,3000", "6000,0,3000"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    system.Answer("Parts that have got their end forces: 1", 1);
    // The end forces of the hinged beam are written to the part first. Then the dialog is closed,
    // so that no model is active when the supports change.
    play({"push diaAnalysisModels dia_analysismodel_fetch_results", "push diaAnalysisModels close", "action SelectAll"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support fixed"));
    play({"action DisplayAnalysisModelsDialog", "select diaAnalysisModels tableAnalysisModels 1"});
    ExpectShown("diaAnalysisModels", {"| Out of date |"});
    Calculate();
    play({"set diaAnalysisResults optLoadCase \"Live load\""});
    // Clamped at both ends, the beam has 10 * 36 / 12 = 30 kNm at its supports, and 30 kN as
    // before. With the old supports the moment would be 0.
    ExpectShown("diaAnalysisResults", {"| 0 | 0 | 30 | 0 | 30 | 0 |"});  // ql²/12
    const auto isOfEndForces = [](const std::string& warning) { return warning.find("still have other end forces") != warning.npos; };
    // The new results do not change the forces stored with the part. Exactly one warning has to
    // remind of it.
    EXPECT_EQ(std::ranges::count_if(analysisGetCurrentModel()->GetWarnings(), isOfEndForces), 1) << "they are still those of a hinged beam";
}

// Two analysis models contain the same beam. What is set while neither is active holds for both,
// and what is set in one of them makes a variant there. The title of the dialog tells which of
// these is meant.
TEST_F(Structures, ShareWhatIsSetWhileNoAnalysisModelIsActive) {
    constexpr char dialog[] = "analysis_part_beam_dialog";
    // Chooses a model by its row, counted from 1, calculates it and looks at its reactions. The
    // model stays active afterwards, which the steps below rely on.
    const auto expectFirstReaction = [&](const char* model, const char* reaction) {
        play({"action DisplayAnalysisModelsDialog", std::string("select diaAnalysisModels tableAnalysisModels ") + model});
        Calculate();
        play({"set diaAnalysisResults optLoadCase \"Live load\""});
        ExpectShown("diaAnalysisResults", {reaction});
    };
    play(beam("IPE300", "0:0:3000;6000:0:3000"));
    play(lineLoad("-10", "0,0,3000", "6000,0,3000"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported(dialog, end, "Support pinned"));
    play({"push diaAnalysisModels dia_ca_copy", "push diaAnalysisModels close", "action SelectAll"});
    for (const int end : {1, 2}) play(supported(dialog, end, "Support fixed"));
    for (const char* model : {"1", "2"}) expectFirstReaction(model, "| 0 | 0 | 30 | 0 | 30 | 0 |");  // ql²/12

    // The loop ended with the second model, so it is the active one, and the pinned support is
    // stored for it alone.
    play({"action SelectAll", "action AnalysisPartProperties", std::string("set ") + dialog + " restraint_combination1 \"Support pinned\"",
          std::string("push ") + dialog + " modify"});  // of the second one, which becomes a variant
    ExpectShown(dialog, {" - Model 1 (2)\""});
    // With the dialog closed no model is active, and the open dialog of the part has to go back to
    // what both share: clamped, with a hint that the second model differs.
    play({"push diaAnalysisModels close"});
    ExpectShown(dialog, {" - Model 1 (different in Model 1 (2))\"", "\"Support fixed\""});
    play({std::string("set ") + dialog + " restraint_combination1 \"Connected by a hinge\""});
    // The shared value is changed to a hinge, but the second model has a value of its own. The
    // answer leaves that one as it is, which the next two checks show.
    system.Answer("given other properties there: Model 1 (2)", 2);
    play({std::string("push ") + dialog + " modify"});
    // The second model still stands on its pinned support at one end and is clamped at the other:
    // 3 * 10 * 6 / 8 = 22.5 kN there, and no moment.
    expectFirstReaction("2", "| 0 | 0 | 22.552 | 0 | 0 | 0 |");  // 3ql/8, and a little by shear
    // The first model had no value of its own, so it shows the hinge that was set for both.
    play({"select diaAnalysisModels tableAnalysisModels 1"});
    ExpectShown(dialog, {" - Model 1\"", "\"Connected by a hinge\""});
}

// Catalogs, filters and options lie beside the building model, and change while the results stand open. A beam with clamped ends.
TEST_F(Structures, FollowWhatChangesBesideTheBuilding) {
    // Saves a filter with the name carriers that lets pass parts of one name. Called again with
    // another name it replaces the filter. The return type is written out, because a lambda can't
    // deduce it from a list in braces.
    const auto filter = [](const std::string& name) -> Lines_t {
        const std::string row = "cell diaSelectObjectGroup RuleTable 1 ";
        return {"action SelectionFilter",
                "push diaSelectObjectGroup new_filter_button",
                "push diaSelectObjectGroup add_row_button",
                row + "Category Part",
                row + "Property Name",
                row + "Condition Equals",
                row + "Value " + name,
                "set diaSelectObjectGroup saveas_file carriers",
                "push diaSelectObjectGroup attrib_saveas",
                "close diaSelectObjectGroup"};
    };
    play(filter("BEAM"));
    // The line load is given to those parts that the filter lets pass. A change of the filter thus
    // changes who carries the load, although nothing in the building has moved.
    play({"action LineLoadProperties", "set diaLoadMLineLoad filtermode \"Include by filter\"",
          "set diaLoadMLineLoad select_filter carriers", "push diaLoadMLineLoad ok"});
    play(beam("IPE300", "0:0:3000;6000:0:3000"));
    play(lineLoad("-10", "0,0,3000", "6000,0,3000"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support fixed"));
    // Combinations have to exist, since two of the changes below concern their factors and the
    // design code by which they were generated.
    play({"action LoadCombinations", "push dia_all_combinations generate", "push dia_load_combination_generation_ec ok",
          "push dia_all_combinations ok"});
    Calculate();

    const auto density = [](const std::string& value) -> Lines_t {
        return {"action MaterialCatalog",
                "tree diaModifyMaterialDialog treeMaterialControl select Steel/S235JR",
                "set diaModifyMaterialDialog textProfileDensity " + value,
                "push diaModifyMaterialDialog butUpdate",
                "push diaModifyMaterialDialog butOk",
                "push diaMaterialDatabaseSave butSave"};
    };
    const auto profile = [](const std::string& cell) -> Lines_t {
        return {"action ProfileCatalog",
                "tree diaModifyProfileDialog treeProfileControl select \"I profiles/IPE/IPE300\"",
                "cell diaModifyProfileDialog " + cell,
                "push diaModifyProfileDialog butUpdate",
                "push diaModifyProfileDialog ok",
                "push diaProfileDatabaseSave butYes"};
    };
    const auto option = [](const std::string& value) -> Lines_t {
        return {"action Options", "select dia_option_settings listCategory \"Load modeling\"", "set dia_option_settings " + value,
                "push dia_option_settings ok"};
    };
    // there makes a change, back undoes it, and state is what the table of models has to show in
    // between.
    const struct {
        Lines_t there, back;
        const char* state;
    } cases[] = {{density("15700"), density("7850"), "| Out of date |"},
                 {profile("tableGeometricalProperties 1 Value 400"), profile("tableGeometricalProperties 1 Value 300"), "| Out of date |"},
                 {filter("JOIST"), filter("BEAM"), "| Out of date |"},
                 {option("MaxULSFactorClassB 1.7"), option("MaxULSFactorClassB 1.5"), "| Combinations are out of date |"},
                 {option("OptionMenu_AnalysisCode BS"), option("OptionMenu_AnalysisCode EC"), "| Combinations are out of date |"}};
    // The state is looked at right after a change, while the dialogs stand open and without a new
    // calculation. After the way back it has to be "Up to date" again, so it depends on the values
    // themselves and not on whether somebody has saved a catalog.
    for (const auto& [there, back, state] : cases) {
        play(there);
        ExpectShown("diaAnalysisModels", {state});
        play(back);
        ExpectShown("diaAnalysisModels", {"| Up to date |"});
    }

    play(density("15700"));
    play({"push diaAnalysisModels Pushbutton_details"});
    // The weight of the beam depends on the density, but the drawn loads do not. The details have
    // to tell these apart: the material is modified, and the loads are up to date.
    ExpectShown("diaAnalysisModelStatus", {"| modified | Material has been modified", "Loads | up to date"});
    // The moment of inertia becomes ten times as great, from 8356 to 83561.6 cm⁴. Bending then
    // gives 10 * 6000⁴ / (384 * 210000 * 83561.6e4) = 0.19 mm, and shear becomes the larger part
    // of the sag.
    play(profile("tableAnalysisProperties 2 Value 83561.6"));  // bends a tenth: 0.19 mm, and 0.22 by shear
    Calculate();
    play({"set diaAnalysisResults optLoadCase Permanent"});  // 828.5 N/m
    // Twice the density gives 53.8 cm² * 15700 kg/m³ * 9.81 = 828.5 N/m. On 6 m the reaction ql/2
    // and the moment ql²/12 have the same figure, 2.486.
    ExpectShown("diaAnalysisResults", {"| 0 | 0 | 2.486 | 0 | -2.486 | 0 |"});
    play({"set diaAnalysisResults optLoadCase \"Live load\""});
    ExpectShown("diaAnalysisResults", {"| 30 | 0 | 0.243 | Live load | 0 | 0 | -0.409 |"});
}

// Three nodes are numbered along the two beams. After the first beam is gone, the node at 12000
// has to remain number 3, as it stands in prints that were made before.
TEST_F(Structures, KeepTheNumbersThatStandOnPaper) {
    play(beam("IPE200", "0:0:3000;6000:0:3000"));
    play(beam("IPE300", "6000:0:3000;12000:0:3000"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support fixed"));
    Calculate();
    ExpectShown("diaAnalysisResults", {" 3 | 12000, 0, 3000 |"});
    Select(PartsOf("IPE200"));
    play({"key 46"});
    Calculate();
    // The numbers have to be stored with the model. Saving and opening again must neither number
    // the nodes anew nor make the results out of date.
    ASSERT_TRUE(system.SaveModel());
    ASSERT_TRUE(system.OpenModel());
    play({"action DisplayAnalysisModelsDialog", "select diaAnalysisModels tableAnalysisModels 1", "action DisplayAnalysisResults"});
    ExpectShown("diaAnalysisResults", {" 3 | 12000, 0, 3000 |", "= \"Up to date\""});
}

// A beam under a live load: it sags by what serviceability has of it, and carries 1.5 times as much.
TEST_F(Structures, SagByTheCombinationsOfServiceability) {
    play(beam("IPE300", "0:0:3000;6000:0:3000"));
    play(lineLoad("-10", "0,0,3000", "6000,0,3000"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    play({"action LoadCombinations", "push dia_all_combinations generate", "set dia_load_combination_generation_ec kind_2 1",
          "set dia_load_combination_generation_ec kind_3 1", "push dia_load_combination_generation_ec ok", "push dia_all_combinations ok"});
    Calculate();
    // Chooses a load case and returns the whole text of the dialog. It is used once for the
    // greatest values and once for the single combination named there.
    const auto shownIn = [](const std::string& loadCase) {
        play({"set diaAnalysisResults optLoadCase \"" + loadCase + '"'});
        return drive::Dump("diaAnalysisResults");
    };
    const std::string greatest = shownIn("Greatest of all combinations");
    // In the row of the greatest values, "; Δ SLS" marks the combination from which the
    // displacement comes. Its name reaches to the next space, and from the next " | " on the row
    // contains the displacement itself. That rest of the row has to occur again when the same
    // combination is shown alone.
    const size_t named = greatest.find("; Δ SLS");
    ASSERT_NE(named, greatest.npos) << greatest;
    const size_t nameAt = greatest.find("SLS", named), nameEnd = greatest.find(' ', nameAt), way = greatest.find(" | ", nameAt);
    const std::string moved = greatest.substr(way, greatest.find('\n', way) - way);
    const std::string ofUse = shownIn(greatest.substr(nameAt, nameEnd - nameAt));
    EXPECT_NE(ofUse.find(moved), ofUse.npos) << moved << " in\n" << ofUse;
}

TEST_F(Structures, TellOfALoadThatReachesBeyondThem) {
    play(beam("IPE300", "0:0:3000;6000:0:3000"));
    // Three loads on a beam of 6 m: the first goes 200 mm too far, which is not worth a word. The
    // second reaches 3 m beyond one end, so its middle lies off the beam's. The third reaches 1 m
    // beyond both ends and stays in balance.
    play(lineLoad("-10", "0,0,3000", "6200,0,3000"));
    play(lineLoad("-10", "0,0,3000", "9000,0,3000"));
    play(lineLoad("-10", "-1000,0,3000", "7000,0,3000"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    // Empties the log of the session, so that what is taken from it later comes from this
    // calculation alone.
    system.TakeLog();
    Calculate();
    const std::string log = tools::LoadFile(analysis::Analysis_i::Get()->GetLogPath()).value_or("");
    const size_t told = log.find("reaches beyond the parts that carry it: they carry it 500 mm");  // 9 m with its middle at 4 m
    EXPECT_NE(told, log.npos) << log;
    // First and last find are the same, so it is told once, and the load that is 200 mm too long
    // is not mentioned.
    EXPECT_EQ(log.find("reaches beyond"), log.rfind("reaches beyond")) << "only the long one\n" << log;
    // The load that reaches evenly beyond both ends is told in the log of the session with other
    // words, as it is carried in the right place.
    const std::string session = system.TakeLog(), evenly = "reaches 1000 mm beyond the parts that carry it";
    EXPECT_NE(session.find(evenly), session.npos) << session;
    EXPECT_EQ(session.find(evenly), session.rfind(evenly)) << "told once\n" << session;

    // The units hold for the whole program, so they are set back right after the calculation and
    // before the checks. 500 mm are 19.69 inches, which is 1 foot and 7 11/16 inches.
    conversion::set_use_imperial_units(true);
    // Nothing has changed since the last calculation, so the program asks whether it shall run
    // once more.
    system.Answer("once more", 1);
    Calculate();
    conversion::set_use_imperial_units(false);
    const std::string inInches = tools::LoadFile(analysis::Analysis_i::Get()->GetLogPath()).value_or("");
    EXPECT_NE(inInches.find("they carry it 1'-7 11/16\" beside"), inInches.npos) << inInches;
}

// Of three girders under one load the middle one carries half, and alone it would get all. A load of its own width is right for it.
TEST_F(Structures, TellOfALoadThatIsWiderThanTheyAre) {
    for (const char* points : {"0:0:0;0:6000:0", "7200:0:0;7200:6000:0", "14400:0:0;14400:6000:0"}) play(beam("IPE400", points));
    const auto load = [](const std::string& from, const std::string& to) {
        play({"action AreaLoadProperties", "set diaLoadMAreaLoad optmnu_load_group \"Live load\""});
        for (const char* corner : {"1", "2", "3", "4"}) play({std::string("set diaLoadMAreaLoad loadm_pz") + corner + "_input -5"});
        play({"push diaLoadMAreaLoad ok", "action CreateAreaLoad", "keyin " + from + ",0,0", "keyin " + to + ",0,0",
              "keyin " + to + ",6000,0", "key 27"});
    };
    // The first load spans all three girders. The second reaches 3600 to both sides of the middle
    // one, which is half the distance to its neighbours, and is therefore just what this girder
    // has to carry.
    load("0", "14400");
    load("3600", "10800");
    const Ids_t girders = PartsOf("IPE400"), loads = productmodel::Structural().ObjectIds(DB_AREA_LOAD);
    ASSERT_EQ(loads.size(), 2u);
    // The analysis model gets the middle girder and both loads, but not the outer girders. With
    // them the wide load would be shared, without them it rests whole on one.
    Select({girders[1], loads[0], loads[1]});
    play({"action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select({girders[1]});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    // The work plane stands upright now. The search for neighbours under the load has to use the
    // axes of the model, or it would miss them.
    TurnWorkPlane();
    Calculate();
    const std::string log = tools::LoadFile(analysis::Analysis_i::Get()->GetLogPath()).value_or("");
    const std::string told = "the load id: " + std::to_string(loads[0]) + " of the group \"Live load\" rests whole on this analysis model";
    EXPECT_NE(log.find(told), log.npos) << log;
    // The two girders that are missing are named in the order in which they were drawn, and the
    // full stop shows that there is no third.
    EXPECT_NE(log.find(": " + named(girders[0]) + ", " + named(girders[2]) + '.'), log.npos) << log;
    EXPECT_EQ(log.find("rests whole"), log.rfind("rests whole")) << "only the wide one\n" << log;
}

// The fourth corner follows from the other three. With 9000, 6000 as the third it is 0, 6000 and
// the load a rectangle. With 0, 6000 it is -9000, 6000, and the load leans out to one side of the
// roof.
TEST_F(Structures, TellOfALoadWhoseThirdCornerWasPickedCrosswise) {  // it ends 9 m beside the roof
    for (const char* purlin : {"0:0:0;0:6000:0", "3000:0:0;3000:6000:0", "9000:0:0;9000:6000:0"}) play(beam("IPE180", purlin));
    for (const char* corner : {"9000,6000,0", "0,6000,0"}) {
        play(areaLoad("-1", {"0,0,0", "9000,0,0", corner}));
        play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
        Select(PartsOf("IPE180"));
        for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
        Calculate();
        // The corner that begins with 0 is the one picked crosswise, and the text has to be in the
        // log for that one alone.
        EXPECT_EQ(logOfAnalysis().find("beyond the parts that carry it") != std::string::npos, corner[0] == '0') << logOfAnalysis();
        // Removes the load before the next pass, which draws another one on the same purlins and
        // makes a new analysis model.
        for (const int load : productmodel::Structural().ObjectIds(DB_AREA_LOAD)) play({"objects " + std::to_string(load), "key 46"});
    }
}

TEST_F(Structures, TellOfPartsThatWereDrawnLater) {
    play(beam("IPE300", "0:0:0;6000:0:0"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    // The first of these beams ends at the middle of the girder, so it would change the result.
    // The second lies 9 m away and has nothing to do with it.
    play(beam("IPE200", "3000:0:0;3000:3000:0"));
    play(beam("IPE200", "0:9000:0;6000:9000:0"));
    const Ids_t later = PartsOf("IPE200");
    // Returns the sentence from "they were drawn later:" to the end of its line, or an empty text
    // if there is none. Compared as a whole, it also shows that no further part is named.
    const auto told = [&] {
        const std::string log = tools::LoadFile(analysis::Analysis_i::Get()->GetLogPath()).value_or("");
        const size_t at = log.find("they were drawn later:");
        return at == log.npos ? "" : log.substr(at, log.find('\n', at) - at);
    };
    TurnWorkPlane();
    Calculate();
    EXPECT_EQ(told(), "they were drawn later: " + named(later[0])) << "the other one lies elsewhere";
    system.Press("diaAnalysisModels", "Pushbutton_details");
    // The details name the part that is not included with its number, so that a user can find it.
    ExpectShown("diaAnalysisModelStatus", {"Parts | not included |", std::to_string(later[0]) + " | BEAM IPE200 | not included |"});
    system.Answer("Results: Parts are left out. ", 2);
    play({"action RunAnalysis"});
    Select(PartsOf("IPE300"));
    // The girder is in the model already, so adding it again changes nothing, and the state must
    // still say that parts are left out.
    play({"action AddNewAnalysisMember"});  // it is in the model already
    ExpectShown("diaAnalysisModels", {"| Parts are left out |"});
    Select({later[0]});
    play({"action AddNewAnalysisMember"});
    // The added beam hangs on the girder with its first end. Its second end, at y = 3000, meets
    // nothing, and so it gets a support.
    play(supported("analysis_part_beam_dialog", 2, "Support pinned"));
    Calculate();
    EXPECT_EQ(told(), "");
}

// A wall is no member of the analysis, so a beam that ends on it has no support there unless the
// user sets one. He has to be told as long as he has not.
TEST_F(Structures, TellOfBeamsThatRestOnWalls) {
    play({"action ConcretePanelProperties", "set diaConcretePanel profile 3000*200", "set diaConcretePanel material C25/30",
          "push diaConcretePanel ok", "run acmd_create_polygon_profile concrete_panel posc#0:-500:0;0:500:0"});
    play(beam("IPE300", "0:0:3000;6000:0:3000"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE300"));
    play(supported("analysis_part_beam_dialog", 2, "Support fixed"));
    // Calculates on each call and then looks whether the log names the wall, so it shows the
    // effect of the support that is set between the two calls.
    const auto told = [&] {
        Calculate();
        const std::string log = tools::LoadFile(analysis::Analysis_i::Get()->GetLogPath()).value_or("");
        return log.find(" ends on the wall " + named(PartsOf("3000*200")[0])) != log.npos;
    };
    EXPECT_TRUE(told());
    play(supported("analysis_part_beam_dialog", 1, "Support pinned"));
    EXPECT_FALSE(told());
}

// Both beams end at 6000, 0, where the wall begins, and both have to be told. The column stands at
// the other end of the wall and is supported at its own foot, so it must not be.
TEST_F(Structures, TellOfEachBeamInTheCornerOfACoreAndOfNoColumnBesideIt) {
    play(beam("IPE300", "0:0:3000;6000:0:3000"));
    play(beam("IPE300", "6000:5000:3000;6000:0:3000"));
    play(wall("3000*200", "6000:0:0;12000:0:0"));
    // The default height of the column is used, and it stands at the end of the wall at 12000. It
    // is there so that the count below would be 3 if columns beside a wall were told as well.
    play({"action CreateColumn", "keyin 12000,0,0", "key 27"});
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE300"));
    play(supported("analysis_part_beam_dialog", 1, "Support fixed"));
    Select(PartsOf("HEA400"));
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    Calculate();
    const std::string log = logOfAnalysis();
    for (const int id : PartsOf("IPE300")) EXPECT_NE(log.find(named(id) + " ends on the wall"), log.npos) << id << '\n' << log;
    size_t told = 0;
    // Counts how often the text occurs. at has to move on by one after a find, or the loop would
    // find the same place again.
    for (size_t at = 0; (at = log.find("ends on the wall", at)) != log.npos; ++at) ++told;
    EXPECT_EQ(told, 2u) << log;
}

// A slab of 6 by 2.5 m lies on a beam and on a wall: what the wall takes, with its own weight, is told.
TEST_F(Structures, StandBesideWallsThatTakeTheirOwnWeightIntoTheGround) {
    play(beam("IPE300", "0:0:3000;6000:0:3000"));
    play(wall("3000*200", "0:2500:0;6000:2500:0"));
    play({"action CreateConcreteSlab", "keyin 0,0,3000", "keyin 6000,0,3000", "keyin 6000,2500,3000", "keyin 0,2500,3000", "keyin 0,0,3000",
          "key 27"});
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE300"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    const std::string log = logOfAnalysis(), shown = drive::Dump("diaAnalysisResults");
    const size_t told = log.find("no reaction holds it ("), sum = shown.find("  Fz ");
    ASSERT_TRUE(told != log.npos && sum != shown.npos) << log << shown;
    // The density is in kN/mm³, as the lengths are in millimetres. The slab, 250 mm thick, weighs
    // 92 kN and the wall 88.3 kN.
    const double density = 2500 * 9.81e-12, slab = 6000.0 * 2500 * 250 * density, ownWall = 6000.0 * 3000 * 200 * density;
    // The numbers are read from behind the two texts that were found: the first is 22 characters
    // long, the second 5. stod stops at the first character that is not part of a number.
    const double inGround = std::stod(log.substr(told + 22)), onBeam = std::stod(shown.substr(sum + 5)),
                 itself = 6 * 0.00538 * 7850 * 9.81e-3;
    // The wall takes half of the slab besides its own weight: 88.3 + 46 = 134.3 kN.
    EXPECT_NEAR(inGround, ownWall + slab / 2, 2) << log;
    // Nothing may be lost between the beam and the ground: both together have the wall, the slab
    // and the beam itself, about 182.8 kN.
    EXPECT_NEAR(onBeam + inGround, ownWall + slab + itself, 0.5) << log << shown;
}

// Two walls of 6 by 3 m on the ground: a beam and a post end on the first, the second stands between two columns.
TEST_F(Structures, HangNoWallOnWhatStandsOnItOrBesideIt) {
    play(beam("IPE300", "0:0:3000;6000:0:3000"));
    play(beam("IPE200", "6000:0:3000;6000:0:4000"));
    play(wall("3000*250", "6000:-3000:0;6000:3000:0"));
    play({"action ColumnProperties", "set column_attrib profile HEA200", "set column_attrib bottom 0", "set column_attrib top 4000",
          "push column_attrib ok", "action CreateColumn", "keyin 20000,0", "keyin 26000,0", "key 27"});
    play(wall("3000*200", "20000:0:0;26000:0:0"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const char* profile : {"IPE300", "IPE200"}) {
        Select(PartsOf(profile));
        for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    }
    Select(PartsOf("HEA200"));
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    // Calculates and reads the sum of the vertical reactions under the permanent loads from the
    // dialog. Without such a sum it returns 0.
    const auto carried = [&] {
        Calculate();
        play({"set diaAnalysisResults optLoadCase Permanent"});
        const std::string shown = drive::Dump("diaAnalysisResults");
        const size_t sum = shown.find("  Fz ");
        return sum == shown.npos ? 0 : std::stod(shown.substr(sum + 5));
    };
    // 6 m of IPE300, 1 m of IPE200 and two columns HEA200 of 4 m weigh 6.02 kN together. The
    // second wall weighs 88.3 kN, so it can't be overlooked when it is added.
    const double steel = (6 * 42.2 + 1 * 22.4 + 8 * 42.3) * 9.81e-3, ofSecond = 6 * 3 * 0.2 * 2500 * 9.81e-3;
    EXPECT_NEAR(carried(), steel, 0.1) << logOfAnalysis();

    // A weld to one of the columns says that the wall is held by the steel. From then on its
    // weight goes through the columns, and a warning names the wall.
    const int panel = PartsOf("3000*200")[0];  // it hangs on one of them
    db_weld_s weld;
    ASSERT_TRUE(models().CreateWeld(weld, PartsOf("HEA200")[0], panel));
    models().CommitChanges();
    EXPECT_NEAR(carried(), steel + ofSecond, 1) << logOfAnalysis();
    EXPECT_NE(logOfAnalysis().find("these walls hang on the columns beside them, which carry their weight and what rests on them: " +
                                   named(panel)),
              std::string::npos)
        << logOfAnalysis();
}

// The wall comes after its user has said how the column stands.
// A beam that cantilevers 6 m, with a post at its tip: flush with its underside, below it, or 3 m lower on a footing
TEST_F(Structures, StandOnNoPostThatHangsAtTheTipOfACantilever) {
    // isSupport says whether the post takes some of the load, and isTold whether the program warns
    // that there is nothing below it.
    struct Case_s {
        const char* foot;
        bool hasFooting, isSupport, isTold;
    };
    // The beam is 300 mm deep and lies below 4000, so its underside is at 3700. A post that ends
    // there hangs on the beam. One that ends at 3500 may stand on something, which is doubtful
    // without a footing and certain with one whose top is at 3500.
    for (const auto& [foot, hasFooting, isSupport, isTold] :
         {Case_s{"3700", false, false, false}, {"3500", false, true, true}, {"3500", true, true, false}}) {
        system.NewModel(std::string("tip ") + foot + (hasFooting ? " on a footing" : ""));
        play({"action ColumnProperties", "set column_attrib profile HEB300", "set column_attrib bottom 0", "set column_attrib top 8000",
              "push column_attrib ok", "run acmd_create_column \"\" pos#6000:0:0", "action ColumnProperties",
              "set column_attrib profile HEA160", std::string("set column_attrib bottom ") + foot, "push column_attrib ok",
              "run acmd_create_column \"\" pos#0:0:0", "action PartProperties", "set part_attrib position_depth Behind",
              "push part_attrib ok"});
        if (hasFooting)
            play({"action PadFootingProperties", "set diaConcretePadFooting top 3500", "set diaConcretePadFooting bottom 3000",
                  "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 0,0", "key 27"});
        play(beam("HEB300", "0:0:4000;6000:0:4000"));
        play(lineLoad("-10", "0,0,4000", "6000,0,4000"));
        play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
        // Column and beam have the same profile. The column was drawn first, so index 0 is the
        // column and 1 the beam.
        Select({PartsOf("HEB300")[0]});
        play(supported("analysis_part_column_dialog", 1, "Support fixed"));
        Select({PartsOf("HEB300")[1]});
        for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Connected"));
        Calculate();
        play({"set diaAnalysisResults optLoadCase \"Live load\""});
        const std::string shown = drive::Dump("diaAnalysisResults");
        // This row is the foot of the column when it carries the beam alone: 10 * 6 = 60 kN and 10
        // * 36 / 2 = 180 kNm. If the post were a support, it would take a part and the row would
        // be missing.
        EXPECT_EQ(shown.find(" | 6000, 0, 0 | 0 | 0 | 60 | 0 | 180 | 0 |") == shown.npos, isSupport) << foot << shown;
        const std::vector<std::string> told = analysisGetCurrentModel()->GetWarnings();
        // The number of such warnings is compared with a bool, so it has to be exactly 1 when one
        // is expected and 0 otherwise.
        EXPECT_EQ(std::ranges::count_if(told, [](const std::string& one) { return one.find("nothing below them") != one.npos; }), isTold)
            << foot;
        EXPECT_TRUE(std::ranges::none_of(told, [](const std::string& one) { return one.find("stands on nothing") != one.npos; })) << foot;
    }
}

// Three columns stand on +0, and one in a cellar. A post that ends a little below a terrace may hang there.
TEST_F(Structures, DoubtNoSupportBesideACellar) {
    // The fourth column either goes down to -3000, which is a cellar, or ends at 900, just 100 mm
    // below the underside of a beam whose top is at 1300. The second value is the number of
    // warnings expected.
    for (const auto& [foot, doubted] : {std::pair{"-3000", 0}, {"900", 1}}) {
        system.NewModel(std::string("foot at ") + foot);
        play({"action ColumnProperties", "set column_attrib profile HEB200", "set column_attrib bottom 0", "set column_attrib top 4000",
              "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 8000,0", "keyin 0,6000", "key 27",
              "action ColumnProperties", std::string("set column_attrib bottom ") + foot, "push column_attrib ok"});
        // The foot in the cellar lies below the work area, and that question comes in this case
        // alone. An answer for which no question comes is therefore not registered for the other.
        if (*foot == '-') play({"answer \"Objects outside work area\" 1"});
        play({"run acmd_create_column \"\" pos#8000:6000:0", "action PartProperties", "set part_attrib position_depth Behind",
              "push part_attrib ok"});
        for (const char* const line : {"0:0:1300;8000:0:1300", "0:6000:1300;8000:6000:1300"}) play(beam("HEB300", line));
        play(lineLoad("-10", "0,6000,1300", "8000,6000,1300"));
        play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
        Select(PartsOf("HEB200"));
        play(supported("analysis_part_column_dialog", 1, "Support fixed"));
        Calculate();
        const std::vector<std::string> told = analysisGetCurrentModel()->GetWarnings();
        EXPECT_EQ(std::ranges::count_if(told, [](const std::string& one) { return one.find("nothing below them") != one.npos; }), doubted)
            << foot;
    }
}

// The eaves of a roof end 600 mm before its first purlin. Its plane goes on to a beam of the building beside it, 3.4 m lower.
TEST_F(Structures, LayNoLoadOfARoofOnAFloorFarBelow) {
    play({"answer \"Objects outside work area\" 1"});
    play(beam("IPE100", "-12000:0:580;-12000:6000:580"));
    // The purlins lie in the plane of the load, which rises by 0.285 per metre: 4000 + 0.285 * 600
    // = 4171. At x = -12000 the same plane is at 580, which is just the height of the beam of the
    // other building.
    for (const char* const purlin : {"600:0:4171;600:6000:4171", "3600:0:5026;3600:6000:5026", "7200:0:6052;7200:6000:6052"})
        play(beam("IPE200", purlin));
    play(areaLoad("-1", {"0,0,4000", "7200,0,6052", "7200,6000,6052"}));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE100"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support fixed"));
    Select(PartsOf("IPE200"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support fixed"));
    Calculate();
    play({"set diaAnalysisResults optLoadCase \"Live load\""});
    // The load has the area of its slope, 7.2 m * 1.0398 * 6 m = 44.92 m², so 44.92 kN with 1
    // kN/m². The purlins take it all, and the far beam has zeros in its row.
    ExpectShown("diaAnalysisResults", {"IPE100 | 0 | 0 | 0 | 0 | 0 | 0 | 0 |", "Fz 44.92 kN"});
}

// Below the beams on which the slab rests lies their bracing, also beside a strut that runs as they do. Several such between two beams may
// be joists that were drawn too low.
TEST_F(Structures, CarryTheirFloorOnTheBeamsThatItTouches) {
    // beams are the joists that touch the slab, and below are parts under them that do not. shown
    // is a piece of the results, and told a piece of the warning. An empty told means that none is
    // expected.
    struct Case_s {
        const char* name;
        std::vector<const char*> beams;
        std::vector<std::pair<const char*, const char*>> below;
        const char *shown, *told;
    };
    const std::vector<std::pair<const char*, const char*>> bracing{{"L80*80*8", "0:0:3850;3000:6000:3850"},
                                                                   {"L80*80*8", "3000:6000:3850;6000:0:3850"}};
    // The slab is 150 thick with its top at 4150, so its underside is at 4000, where the beams
    // end. Bracing and strut have their axis at 3850, and their tops stay below that. Without
    // other joists, three tubes side by side are likely to be the joists, and they do carry: 7.5
    // kN/m on 6 m give 22.5 kN and 33.75 kNm.
    for (const auto& [name, beams, below, shown, told] :
         {Case_s{"bracing", {"3000:0:4000;3000:6000:4000"}, bracing, " | 45 | 0 | -67.5 | 0 | ", ""},  // 15 kN/m on 6 m
          Case_s{"strut",
                 {"3000:0:4000;3000:6000:4000"},
                 {bracing[0], bracing[1], {"SHS120*8", "1500:0:3850;1500:6000:3850"}},
                 " | 45 | 0 | -67.5 | 0 | ",
                 "get nothing of its load"},
          Case_s{"low joists",
                 {},
                 {{"SHS120*8", "1500:0:3840;1500:6000:3840"},
                  {"SHS120*8", "3000:0:3840;3000:6000:3840"},
                  {"SHS120*8", "4500:0:3840;4500:6000:3840"}},
                 "SHS120*8 | 0 | 0 | 22.5 | 0 | -33.75 | 0 | ",
                 "may be its joists"}}) {
        SCOPED_TRACE(name);
        system.NewModel(std::string("floor with ") + name);
        play({"action ColumnProperties", "set column_attrib profile HEB200", "set column_attrib bottom 0", "set column_attrib top 4000",
              "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 0,6000", "keyin 6000,6000", "key 27",
              "action PartProperties", "set part_attrib position_depth Behind", "push part_attrib ok"});
        for (const char* const girder : {"0:0:4000;6000:0:4000", "0:6000:4000;6000:6000:4000"}) play(beam("IPE400", girder));
        for (const char* const edge : {"0:0:4000;0:6000:4000", "6000:0:4000;6000:6000:4000"}) play(beam("IPE300", edge));
        for (const char* const joist : beams) play(beam("IPE300", joist));
        // What lies below is drawn with its axis on the line, so the height in the points is that
        // of its middle, unlike the beams before.
        play({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        for (const auto& [profile, line] : below) play(beam(profile, line));
        play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 150", "set diaConcreteSlab position_depth Behind",
              "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,0,4150", "keyin 6000,0,4150", "keyin 6000,6000,4150",
              "keyin 0,6000,4150", "keyin 0,0,4150", "key 27"});
        play(areaLoad("-5", {"0,0,4150", "6000,0,4150", "6000,6000,4150"}));
        play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
        Select(PartsOf("HEB200"));
        play(supported("analysis_part_column_dialog", 1, "Support fixed"));
        Calculate();
        play({"set diaAnalysisResults optLoadCase \"Live load\""});
        ExpectShown("diaAnalysisResults", {shown});
        std::string warnings;
        // Other warnings may come as well. Just those about a slab above these parts are gathered,
        // so that an empty text means that nothing was said about it.
        for (const std::string& one : analysisGetCurrentModel()->GetWarnings())
            if (one.find("slab above these parts") != one.npos) warnings += one;
        EXPECT_EQ(warnings.empty(), !*told);
        EXPECT_NE(warnings.find(told), warnings.npos) << warnings;
    }
}

// 100 kN push a floor along x, whose two supports lie on both sides of its middle
TEST_F(Structures, ShareWhatPushesARigidFloorAsItsSupportsLie) {
    play({"action ColumnProperties", "set column_attrib profile HEB200", "set column_attrib bottom 0", "set column_attrib top 4000",
          "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 8000,0", "keyin 0,6000", "keyin 8000,6000", "key 27"});
    for (const char* const points :
         {"0:0:4000;8000:0:4000", "0:6000:4000;8000:6000:4000", "0:0:4000;0:6000:4000", "8000:0:4000;8000:6000:4000"})
        play(beam("IPE300", points));
    play(beam("IPE270", "0:5000:4000;3000:5000:4000"));
    play(beam("IPE270", "8000:5000:4000;5000:5000:4000"));
    play({"action CreateConcreteSlab", "keyin 0,0,4000", "keyin 8000,0,4000", "keyin 8000,6000,4000", "keyin 0,6000,4000", "keyin 0,0,4000",
          "key 27", "action PointLoadProperties", "set diaLoadMPointLoad optmnu_load_group \"Live load\"",
          "set diaLoadMPointLoad loadm_Px_input 100", "push diaLoadMPointLoad ok", "action CreatePointLoad", "keyin 0,0,4000", "key 27",
          "action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    // End 2 of both short beams is the inner one, at x = 3000 and 5000, since both were drawn from
    // the outside.
    Select(PartsOf("IPE270"));
    play(supported("analysis_part_beam_dialog", 2, "Support pinned"));
    Select(PartsOf("250"));
    play({"action AnalysisPartProperties", "set analysis_part_xm_slab_dialog analysis_class_type \"Slab - rigid diaphragm\"",
          "push analysis_part_xm_slab_dialog modify", "push analysis_part_xm_slab_dialog cancel"});
    Calculate();
    play({"set diaAnalysisResults optLoadCase \"Live load\""});
    // Each support has half of the 100 kN along x. The force passes them at 5 m, which is 500 kNm,
    // and as they are 2 m apart they answer with 250 kN up and down along y.
    ExpectShown("diaAnalysisResults", {" | 3000, 5000, 4000 | -50 | 250 |", " | 5000, 5000, 4000 | -50 | -250 |"});
}

// Two brackets of chord and diagonal carry it; without it each chord has -60 kN
TEST_F(Structures, TellOfChordsWhoseForceARigidFloorTakes) {
    play({"action ColumnProperties", "set column_attrib profile HEB300", "set column_attrib bottom 0", "set column_attrib top 7500",
          "push column_attrib ok", "action CreateColumn", "keyin 6000,0", "keyin 6000,4000", "key 27", "action PartProperties",
          "set part_attrib position_depth Middle", "push part_attrib ok"});
    for (const char* const chord : {"0:0:4000;6000:0:4000", "0:4000:4000;6000:4000:4000"}) play(beam("HEB160", chord));
    for (const char* const diagonal : {"6000:0:7000;0:0:4000", "6000:4000:7000;0:4000:4000"}) play(beam("SHS120*8", diagonal));
    for (const char* const beams :
         {"0:0:4000;0:4000:4000", "6000:0:4000;6000:4000:4000", "6000:0:7000;6000:4000:7000", "0:0:4000;6000:4000:4000"})
        play(beam("IPE200", beams));
    play(lineLoad("-10", "0,0,4000", "6000,0,4000"));
    play({"action CreateConcreteSlab", "keyin 0,0,4000", "keyin 6000,0,4000", "keyin 6000,4000,4000", "keyin 0,4000,4000", "keyin 0,0,4000",
          "key 27", "action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("HEB300"));
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    const std::string told = "their results lack them: " + named(PartsOf("HEB160")[0]);
    // A slab that is calculated as a shell leaves the chord its part of the force. A rigid one
    // keeps both ends of the chord at the same distance, so no force shows in it, and this has to
    // be told for the loaded chord.
    for (const char* const kind : {"Slab - shell", "Slab - rigid diaphragm"}) {
        Select(PartsOf("250"));
        play({"action AnalysisPartProperties", std::string("set analysis_part_xm_slab_dialog analysis_class_type \"") + kind + '"',
              "push analysis_part_xm_slab_dialog modify", "push analysis_part_xm_slab_dialog cancel"});
        Calculate();
        EXPECT_EQ(logOfAnalysis().find(told) != std::string::npos, kind == std::string("Slab - rigid diaphragm")) << logOfAnalysis();
    }
}

TEST_F(Structures, KeepTheirCombinationsWhenALoadGroupLosesItsLastLoad) {
    play({"run acmd_create_column \"\" pos#0:0:0"});
    for (const char* const group : {"Snow", "Live load"})
        play({"action PointLoadProperties", std::string("set diaLoadMPointLoad optmnu_load_group \"") + group + '"',
              "set diaLoadMPointLoad loadm_Pz_input -10", "push diaLoadMPointLoad ok", "action CreatePointLoad", "keyin 0,0,3600",
              "key 27"});
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    play({"action LoadCombinations", "push dia_all_combinations generate", "push dia_load_combination_generation_ec ok",
          "push dia_all_combinations ok"});
    // The load drawn first is the one of the group Snow. It is given to the group Live load, and
    // Snow has none left, though the combinations still name it.
    Select({productmodel::Structural().ObjectIds(DB_POINT_LOAD).front()});
    play({"action PointLoadProperties", "set diaLoadMPointLoad optmnu_load_group \"Live load\"", "push diaLoadMPointLoad modify",
          "push diaLoadMPointLoad cancel"});
    Calculate();  // without a question
    ExpectShown("diaAnalysisResults", {"\"Results\" = \"Up to date\""});
}

// The slab is 140 mm thick and works together with the beam below it. A program that reads the
// file has to get its thickness, in metres, and its material. The export does not need a
// calculation.
TEST_F(Structures, AreExportedWithTheSlabThatWorksWithABeam) {
    play({"run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#6000:0:0"});
    play(beam("IPE300", "0:0:3600;6000:0:3600"));
    play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 140", "set diaConcreteSlab position_depth Front",
          "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,-1000,3600", "keyin 6000,-1000,3600", "keyin 6000,1000,3600",
          "keyin 0,1000,3600", "keyin 0,-1000,3600", "key 27", "action SelectAll", "action NewAnalysisModel",
          "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE300"));
    play({"action AnalysisPartProperties", "set analysis_part_beam_dialog CompositeBeam \"With the slab above it\"",
          "push analysis_part_beam_dialog modify", "push analysis_part_beam_dialog cancel", "action ADExportIFC"});
    const std::string file =
        tools::LoadFile(analysisGetCurrentModel()->GetFolder() + '/' + analysisGetCurrentModel()->GetName() + ".ifc").value_or("");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "'SlabThickness',$,IFCLENGTHMEASURE(0.14)", file);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "'SlabMaterial',$,IFCLABEL('C25/30')", file);
}

TEST_F(Structures, KeepTheSupportOfAColumnOnAPlinthWall) {
    // The column begins at 1000, the height of the plinth wall that is drawn later below it.
    play({"action ColumnProperties", "set column_attrib profile HEA200", "set column_attrib bottom 1000", "set column_attrib top 4000",
          "push column_attrib ok", "action CreateColumn", "keyin 0,0", "key 27"});
    // The support is set before there is a wall and an analysis model. It has to be kept when the
    // wall appears under the foot.
    Select(PartsOf("HEA200"));
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    play(wall("1000*300", "0:-2000:0;0:2000:0"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Calculate();
    play({"set diaAnalysisResults optLoadCase Permanent"});
    // The reaction is the weight of the column alone: 3 m * 42.3 kg/m * 9.81 gives 1.24 kN. The
    // wall below does not take the support away, and its weight is not added.
    ExpectShown("diaAnalysisResults", {" | 0, 0, 1000 | 0 | 0 | 1.2"});

    play(wall("800*300", "0:-2000:-800;0:2000:-800"));  // and one below that
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Calculate();
    play({"set diaAnalysisResults optLoadCase Permanent"});
    ExpectShown("diaAnalysisResults", {" | 0, 0, 1000 | 0 | 0 | 1.2"});
}

// 3 kN/m² on 4.5 m, with beams at 0 and 3 m: the middle of 81 kN lies 2.25 m from the first one
TEST_F(Structures, CarryFloorsThatReachOutByTheLever) {
    play(beam("IPE300", "0:0:0;6000:0:0"));
    play(beam("IPE300", "0:3000:0;6000:3000:0"));
    play(areaLoad("-3", {"0,0,0", "6000,0,0", "6000,4500,0"}));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    play({"set diaAnalysisResults optLoadCase \"Live load\""});
    ExpectShown("diaAnalysisResults", {" | 0, 0, 0 | 0 | 0 | 10.125 |", " | 6000, 3000, 0 | 0 | 0 | 30.375 |", "Fz 81 kN"});
}

// Nobody has said how the load spans: 2.5 m of it on each girder, 3 * 2.5 * 16² / 8
TEST_F(Structures, CarryALongBayTheShortWay) {
    for (const char* points : {"0:0:0;16000:0:0", "0:5000:0;16000:5000:0"}) play(beam("IPE600", points));
    for (const char* points : {"0:0:0;0:5000:0", "16000:0:0;16000:5000:0"}) play(beam("IPE200", points));
    play(areaLoad("-3", {"0,0,0", "16000,0,0", "16000,5000,0"}));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE600"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    play({"set diaAnalysisResults optLoadCase \"Live load\""});
    ExpectShown("diaAnalysisResults", {"BEAM IPE600 | 0 | 0 | 60 | 0 | -240 |", "Fz 240 kN"});
}

// With the direction that the dialog offers, which is another one in the model there
TEST_F(Structures, AreLoadedOnTheirJoistsFromATurnedWorkPlane) {
    for (const char* points : {"0:0:0;6000:0:0", "0:6000:0;6000:6000:0"}) play(beam("IPE450", points));
    for (const char* points : {"0:0:0;0:6000:0", "3000:0:0;3000:6000:0", "6000:0:0;6000:6000:0"}) play(beam("IPE300", points));
    // The plane stays horizontal but is turned by a quarter. The direction that the dialog of the
    // load offers is meant in its axes, and so is another one in the model than with the plane as
    // it was.
    play({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !0,1000,0", "keyin !-1000,0,0"});
    // The corners have the mark ! like the points of the plane, so that they mean the axes of the
    // model. Without it they would follow the turned plane and miss the bay.
    play(areaLoad("-3", {"!0,0,0", "!6000,0,0", "!6000,6000,0"}));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE450"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    EXPECT_EQ(logOfAnalysis().find("get nothing of it"), std::string::npos) << logOfAnalysis();
}

// Two girders, and a floor beam between them along which the load spans
TEST_F(Structures, TellOfABeamUnderALoadThatGetsNothing) {
    for (const char* points : {"0:0:0;6000:0:0", "0:6000:0;6000:6000:0"}) play(beam("IPE450", points));
    for (const char* points : {"0:0:0;0:6000:0", "3000:0:0;3000:6000:0", "6000:0:0;6000:6000:0"}) play(beam("IPE300", points));
    // Sets the direction in which the load spans. areaLoad doesn't touch these two fields, so they
    // still hold when it creates the load.
    play({"action AreaLoadProperties", "set diaLoadMAreaLoad PrimaryAxisX 0", "set diaLoadMAreaLoad PrimaryAxisY 1",
          "push diaLoadMAreaLoad ok"});
    play(areaLoad("-3", {"0,0,0", "6000,0,0", "6000,6000,0"}));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE450"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    // The middle joist is index 1, at x = 3000. It runs the same way as the load spans, so the
    // load passes beside it to the two girders. A user who sees no load on it has to be told where
    // it went.
    const std::string told = "it goes to those on which they end: " + named(PartsOf("IPE300")[1]) + ". ";
    EXPECT_NE(logOfAnalysis().find(told), std::string::npos) << logOfAnalysis();

    // Turned to x, the load spans from joist to joist and the warning has to go. The load is
    // changed in place, so the analysis model still contains it.
    Select(productmodel::Structural().ObjectIds(DB_AREA_LOAD));
    play({"action AreaLoadProperties", "set diaLoadMAreaLoad PrimaryAxisX 1", "set diaLoadMAreaLoad PrimaryAxisY 0",
          "push diaLoadMAreaLoad modify", "push diaLoadMAreaLoad cancel"});
    Calculate();
    EXPECT_EQ(logOfAnalysis().find("get nothing of it"), std::string::npos) << logOfAnalysis();
}

TEST_F(Structures, TellOfAWarmBeamInAFloorThatLetsItNotGrow) {
    play({"action CreateColumn", "keyin 0,0", "keyin 4000,0", "keyin 4000,4000", "keyin 0,4000", "key 27"});
    const char* const edges[] = {"0:0:3600;4000:0:3600", "4000:0:3600;4000:4000:3600", "4000:4000:3600;0:4000:3600",
                                 "0:4000:3600;0:0:3600"};
    for (const char* edge : edges) play(beam("IPE300", edge));
    play({"action CreateConcreteSlab", "keyin 0,0,3600", "keyin 4000,0,3600", "keyin 4000,4000,3600", "keyin 0,4000,3600", "keyin 0,0,3600",
          "key 27"});
    // The load is drawn along the first edge beam alone, so just that one gets warm.
    play({"action TemperatureLoadProperties", "set diaLoadMTemperatureLoad TemperatureChange 25", "push diaLoadMTemperatureLoad ok",
          "action CreateTemperatureLoad", "keyin 0,0,3600", "keyin 4000,0,3600", "key 27", "action SelectAll", "action NewAnalysisModel",
          "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("HEA400"));
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    // Calculates first, since the log is written by that. The text ends with a full stop behind
    // the beam, so the three cold ones must not be named.
    const auto told = [&] {
        Calculate();
        return logOfAnalysis().find("as if they couldn't change their length at all: " + named(PartsOf("IPE300")[0]) + ". ") !=
               std::string::npos;
    };
    EXPECT_FALSE(told()) << logOfAnalysis();
    // A rigid floor keeps the distance between the columns, so the warm beam can't get longer. The
    // same slab as a shell gives way a little, which is why nothing is told before this change.
    Select(PartsOf("250"));
    play({"action AnalysisPartProperties", "set analysis_part_xm_slab_dialog analysis_class_type \"Slab - rigid diaphragm\"",
          "push analysis_part_xm_slab_dialog modify", "push analysis_part_xm_slab_dialog cancel"});
    EXPECT_TRUE(told()) << logOfAnalysis();
}

// Wind across a frame whose one column is hinged: only the beam's torsion holds it
TEST_F(Structures, TellThatHardlyAnythingHoldsThem) {
    play({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "key 27"});
    play(beam("IPE300", "0:0:3600;6000:0:3600"));
    play({"action LineLoadProperties", "set diaLoadMLineLoad loadm_py1_input 1", "push diaLoadMLineLoad ok", "action CreateLineLoad",
          "keyin 6000,0,0", "keyin 6000,0,3600", "key 27"});
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    const Ids_t columns = PartsOf("HEA400");
    ASSERT_EQ(columns.size(), 2u);
    const auto told = [&] {
        Calculate();
        return logOfAnalysis().find("Hardly anything holds the frame there") != std::string::npos;
    };
    Select({columns[0]});
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    // Without a clamped foot the second column is so loosely held that the weight alone makes it
    // buckle. The question comes in this first calculation, and once the second column is fixed
    // none is expected.
    system.Answer("The frame buckles in load group \"Permanent\"", 1);  // by its weight alone
    EXPECT_TRUE(told()) << logOfAnalysis();
    ExpectShown("diaAnalysisResults", {"\"Results\" = \"The frame buckles\""});
    Select({columns[1]});
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    EXPECT_FALSE(told()) << logOfAnalysis();
    ExpectShown("diaAnalysisResults", {"\"Results\" = \"Up to date\""});
}

// HEA160, 6 m high, under 300 kN: its weak axis bears 256 kN, and more than 600 once something holds it at half its height.
TEST_F(Structures, BuckleOnPastWhatGoesWithThem) {
    // governs is the axis about which the column buckles on its full 6000 mm. It is z, the weak
    // one, while nothing holds it. With a strut the weak axis has half the length, and y governs.
    struct Stay_s {
        const char* how;
        Lines_t points;
        const char *ends, *governs;
    };
    const Stay_s stays[] = {{"a rail along the edge of a canopy",
                             {"0:0:3000;0:-1000:3000", "5000:0:3000;5000:-1000:3000", "0:-1000:3000;5000:-1000:3000"},
                             "Connected",
                             "z"},
                            {"the next columns, which buckle too", {"0:0:3000;0:4000:3000", "0:4000:3000;0:8000:3000"}, "Connected", "z"},
                            {"a bracket of the next column", {"0:0:3000;0:3000:3000", "0:4000:3000;0:3000:3000"}, "Connected", "z"},
                            {"a strut to the ground", {"0:0:3000;0:4000:0"}, "", "y"}};
    for (const auto& [how, points, ends, governs] : stays) {
        system.NewModel(how);
        play({"action ColumnProperties", "set column_attrib profile HEA160", "set column_attrib bottom 0", "set column_attrib top 6000",
              "push column_attrib ok", "action PointLoadProperties", "set diaLoadMPointLoad optmnu_load_group Permanent",
              "set diaLoadMPointLoad loadm_Pz_input -300", "push diaLoadMPointLoad ok"});
        // Each of the four columns has the same 300 kN at its head, so the neighbours are as near
        // to buckling as the one that is looked at and can't help it.
        for (const char* const foot : {"0,0", "5000,0", "0,4000", "0,8000"})
            play({"action CreateColumn", std::string("keyin ") + foot, "key 27", "action CreatePointLoad",
                  std::string("keyin ") + foot + ",6000", "key 27"});
        for (const std::string& one : points) play(beam("IPE160", one.c_str()));
        play({"action SelectAll", "action NewAnalysisModel", "set diaAnalysisModelAttributesNew SteelDesignMethod Check",
              "push diaAnalysisModelAttributesNew ok"});
        Select(PartsOf("HEA160"));
        play(supported("analysis_part_column_dialog", 2, "Support pinned"));
        // The support at the head is to hold it sideways only. Free along z, it lets the 300 kN go
        // down through the column instead of taking them itself. The foot is held against turning
        // about the axis of the column.
        play({"action AnalysisPartProperties", "set analysis_part_column_dialog uz_type2 Free",
              "set analysis_part_column_dialog rz_type1 Fixed", "push analysis_part_column_dialog modify",
              "push analysis_part_column_dialog cancel"});
        Select(PartsOf("IPE160"));
        for (const int end : {1, 2})
            if (*ends) play(supported("analysis_part_beam_dialog", end, ends));
        Calculate();
        SCOPED_TRACE(how);
        ExpectShown("diaAnalysisResults", {std::string("buckling about ") + governs + ", 6000 mm"});
    }
}

// A footbridge between two trusses of 1 m: posts and cross beams hold the upper chords. By a calculation of its own the bridge buckles
// under 33 times its load, when these bear as much as on a length of 1.98 m.
TEST_F(Structures, HaveChordsThatBuckleAlikeWhereverTheyAreSpliced) {
    std::vector<int> lengths;
    // The upper chord is drawn in one piece, spliced at a post in the middle, and spliced at 3000,
    // halfway between two posts. A splice is no support, so the length on which the chord buckles
    // must not depend on it.
    for (const std::vector<int>& cuts : {std::vector<int>(), {4000}, {3000}}) {
        system.NewModel("Cut" + std::to_string(cuts.empty() ? 0 : cuts.front()));
        play({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        const auto draw = [](const char* profile, int x, int y, int z, int toX, int toY, int toZ) {
            char points[100];
            std::snprintf(points, sizeof points, "%d:%d:%d;%d:%d:%d", x, y, z, toX, toY, toZ);
            play(beam(profile, points));
        };
        for (const int y : {0, 2000}) {
            int from = 0;
            // Draws the piece from the last end to the cut and makes the cut the new beginning.
            // With a cut at 3000 that gives 0 to 3000 here and 3000 to 8000 below.
            for (const int cut : cuts) draw("SHS100*5", std::exchange(from, cut), y, 1000, cut, y, 1000);
            draw("SHS100*5", from, y, 1000, 8000, y, 1000);
            draw("SHS100*6.3", 0, y, 0, 8000, y, 0);
            for (const int x : {0, 2000, 4000, 6000, 8000}) draw("SHS100*8", x, y, 0, x, y, 1000);
            // The diagonals fall towards the middle in the left half and rise from it in the right
            // one, so the truss is symmetrical.
            for (const int x : {0, 2000, 4000, 6000}) draw("SHS90*5", x, y, x < 4000 ? 1000 : 0, x + 2000, y, x < 4000 ? 0 : 1000);
        }
        for (const int x : {0, 2000, 4000, 6000, 8000}) draw("SHS100*8", x, 0, 0, x, 2000, 0);
        for (const char* const y : {",0,0", ",2000,0"})
            play(lineLoad("-5", ("0" + std::string(y)).c_str(), ("8000" + std::string(y)).c_str()));
        play({"action SelectAll", "action NewAnalysisModel", "set diaAnalysisModelAttributesNew SteelDesignMethod Check",
              "push diaAnalysisModelAttributesNew ok"});
        // Chords, posts and cross beams are connected rigidly. Posts and cross beams have the same
        // profile and form the frames that hold the upper chords sideways; with hinges they would
        // hold nothing.
        for (const char* const profile : {"SHS100*5", "SHS100*8"}) {
            Select(PartsOf(profile));
            for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Connected"));
        }
        Select(PartsOf("SHS100*6.3"));
        for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
        Calculate();
        play({"set diaAnalysisResults optLoadCase \"Live load\""});
        const std::string shown = drive::Dump("diaAnalysisResults"), governs = "buckling about z, ";
        const size_t at = shown.find(governs);
        ASSERT_NE(at, shown.npos) << shown;
        // The number follows directly on the text, and stoi stops before its unit. The first row
        // with this text is taken.
        lengths.push_back(std::stoi(shown.substr(at + governs.size())));
    }
    const auto [least, most] = std::ranges::minmax(lengths);
    // The three lengths may differ by 2 %. They must not be shorter than what the bridge as a
    // whole allows, 1980 mm, nor longer than two fields of 2000 mm.
    EXPECT_LT(most, 1.02 * least);
    EXPECT_GE(least, 1980);
    EXPECT_LE(most, 4000);
}

// 2 m deep between the axes of its chords, with 100 kN in the middle: 150 kN in the upper one, less what the chords bend
TEST_F(Structures, HaveTrussesAsDeepAsTheyWereDrawnWhereverTheirColumnsEnd) {
    std::vector<Lines_t> chords;
    // The chord is 150 mm deep with its axis at 5000, so its top is at 5075. If the end of the
    // chord were drawn to the head of the column, the second truss would be deeper and its forces
    // smaller.
    for (const char* const head : {"5000", "5075"}) {  // in the axis of the upper chord, and flush with its top
        system.NewModel(head);
        play({"action ColumnProperties", "set column_attrib profile HEA300", "set column_attrib bottom 0",
              std::string("set column_attrib top ") + head, "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 12000,0",
              "key 27", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        for (const char* const points : {"0:0:3000;12000:0:3000", "0:0:5000;12000:0:5000"}) play(beam("SHS150*8", points));
        for (const char* const points :
             {"3000:0:3000;3000:0:5000", "6000:0:3000;6000:0:5000", "9000:0:3000;9000:0:5000", "0:0:5000;3000:0:3000",
              "3000:0:5000;6000:0:3000", "6000:0:3000;9000:0:5000", "9000:0:3000;12000:0:5000"})
            play(beam("SHS80*5", points));
        play({"action PointLoadProperties", "set diaLoadMPointLoad optmnu_load_group \"Live load\"",
              "set diaLoadMPointLoad loadm_Pz_input -100", "push diaLoadMPointLoad ok", "action CreatePointLoad", "keyin 6000,0,3000",
              "key 27", "action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
        Select(PartsOf("HEA300"));
        play(supported("analysis_part_column_dialog", 1, "Support fixed"));
        Calculate();
        play({"set diaAnalysisResults optLoadCase \"Live load\""});
        // The node in the middle of the upper chord has to stay in its axis for both heights of
        // the columns.
        ExpectShown("diaAnalysisResults", {" | 6000, 0, 5000 | "});
        std::istringstream shown(drive::Dump("diaAnalysisResults"));
        chords.emplace_back();
        // Takes 24 characters from each row of a chord: 16 are the name and the bar behind it, and
        // the other 8 begin the axial force. The end of that force is cut off, so that small
        // differences do not count.
        for (std::string row; std::getline(shown, row);)
            if (const size_t at = row.find("BEAM SHS150*8 | "); at != row.npos) chords.back().push_back(row.substr(at, 24));
    }
    // There have to be some rows, since two empty lists would be equal as well.
    EXPECT_GT(chords[0].size(), 2u);
    EXPECT_EQ(chords[0], chords[1]);
}

// The brace crosses the level of the bridge 8 m away.
TEST_F(Structures, AskForNoLoadOfANeighbour) {
    play({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "key 27"});
    for (const char* const points : {"0:0:3600;6000:0:3600", "0:0:0;6000:0:3600"}) play(beam("IPE300", points));
    play(lineLoad("-5", "0,0,3600", "6000,0,3600"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    system.Answer("Objects outside", 1);
    play(areaLoad("-5", {"0,-10000,500", "6000,-10000,500", "6000,-8000,500"}));
    EXPECT_EQ(analysisGetCurrentModel()->GetLostLoads().size(), 0u);
    play(areaLoad("-5", {"0,-1000,3600", "6000,-1000,3600", "6000,1000,3600"}));
    EXPECT_EQ(analysisGetCurrentModel()->GetLostLoads().size(), 1u) << "on its own beam";
}

// Two portals with 5 kN/m along one of them: the bracing has -27.1 and 7.1 kN by a calculation of the centre lines, wherever it meets the
// rafters: at their top, 25 mm below their middle or at their lower flange.
TEST_F(Structures, AreBracedByWhatMeetsTheirRaftersAtAnyDepth) {
    for (const int depth : {0, 250, 475}) {
        system.NewModel(std::to_string(depth));
        play({"action ColumnProperties", "set column_attrib profile HEB300", "set column_attrib bottom 0", "set column_attrib top 5000",
              "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 12000,0", "keyin 0,6000", "keyin 12000,6000", "key 27",
              "action ColumnProperties", "set column_attrib profile HEA160", "push column_attrib ok", "action CreateColumn", "keyin 4500,0",
              "keyin 7500,0", "key 27"});
        // Gives a point on the roof, whose height grows by a tenth of the distance to the nearer
        // eaves, minus the depth below the top of the rafter. For x = 9000 it is 5000 + 300.
        const auto at = [](int x, int y, int below) {
            return std::to_string(x) + ':' + std::to_string(y) + ':' + std::to_string(5000 + std::min(x, 12000 - x) / 10 - below);
        };
        const auto draw = [&](const char* profile, int x, int y, int toX, int toY, int below = 0) {
            play(beam(profile, (at(x, y, below) + ';' + at(toX, toY, below)).c_str()));
        };
        for (const int y : {0, 6000})
            for (const int x : {0, 12000}) draw("IPE450", x, y, 6000, y);
        // The purlins are drawn above the line of the rafters, the braces afterwards with their
        // axis on theirs. The depth in the dialog therefore changes twice.
        play({"action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
        for (const int x : {0, 3000, 6000, 9000, 12000}) draw("IPE160", x, 0, x, 6000);
        play({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        // The four diagonals go to and fro between the two rafters. They meet the loaded one at
        // 3000 and 9000, beside the purlins there.
        for (const int x : {0, 6000}) {
            draw("CHS88.9*4", x, 6000, x + 3000, 0, depth);
            draw("CHS88.9*4", x + 3000, 0, x + 6000, 6000, depth);
        }
        for (const char* const points : {"0:0:0;0:6000:4300", "12000:0:0;12000:6000:4300"}) play(beam("CHS114.3*5", points));
        // Sets the push along y. lineLoad writes just its vertical value afterwards, so the loads
        // on the rafter have both: 10 kN/m down and 5 sideways.
        play({"action LineLoadProperties", "set diaLoadMLineLoad loadm_py1_input 5", "push diaLoadMLineLoad ok"});
        for (const char* const from : {"0,0,5000", "12000,0,5000"}) play(lineLoad("-10", from, "6000,0,5600"));
        play({"action SelectAll", "action NewAnalysisModel", "set diaAnalysisModelAttributesNew SteelDesignMethod Check",
              "push diaAnalysisModelAttributesNew ok"});
        Select(PartsOf("IPE450"));
        for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Connected"));
        Calculate();
        play({"set diaAnalysisResults optLoadCase \"Live load\""});
        SCOPED_TRACE(depth);
        const std::string shown = drive::Dump("diaAnalysisResults"), brace = "BEAM CHS88.9*4 | ";
        int braces = 0;
        // row is moved behind the name within the loop, so the next search starts after it, and
        // braces counts the rows. The sign of the force tells which of the two expected values it
        // has to meet.
        for (size_t row = 0; (row = shown.find(brace, row)) != shown.npos; ++braces) {
            const double force = std::stod(shown.substr(row += brace.size()));
            EXPECT_NEAR(force, force < 0 ? -27.1 : 7.1, 1);
        }
        EXPECT_EQ(braces, 4) << shown;
        // 6030 mm is the whole length of a rafter, the root of 6000² + 600². It must not occur,
        // because bracing and purlins hold the rafter in between.
        EXPECT_EQ(shown.find("buckling about z, 6030 mm"), shown.npos) << "purlins hold the rafters in their middle\n" << shown;
        // The posts stand at 4500 and meet the rafter at 5000 + 450 = 5450 mm. They buckle on that
        // length, since the rafter holds their heads although the bracing meets it 1.5 m away.
        ExpectShown("diaAnalysisResults", {"buckling about z, 5450 mm"});  // posts under the rafter, 1.5 m beside the bracing
    }
}

// Two braces start at the same corner, one along x and one along y. If a brace were joined to the
// beam of the other one instead of to the column, the frame would stand on next to nothing, and
// the log would say so.
TEST_F(Structures, HoldBothBracesInTheCornerOfAColumn) {  // 100 mm beside its axis, so that each of them also meets the other one's beam
    play({"action ColumnProperties", "set column_attrib profile HEB200", "set column_attrib bottom 0", "set column_attrib top 7000",
          "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 0,5000", "key 27"});
    for (const char* const points : {"0:0:3500;6000:0:3500", "0:0:7000;6000:0:7000", "0:0:3500;0:5000:3500", "0:0:7000;0:5000:7000"})
        play(beam("IPE300", points));
    play({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    for (const char* const points : {"0:100:3500;6000:100:7000", "100:0:3500;100:5000:7000"}) play(beam("CHS60.3*4", points));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("HEB200"));
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    Calculate();
    EXPECT_EQ(logOfAnalysis().find("Hardly anything holds"), std::string::npos) << logOfAnalysis();
}

// The rafters' neutral axes end 22 mm beside those of the columns, right on which the eaves purlins lie.
TEST_F(Structures, HoldTheirSlopingRaftersByTheColumnsUnderAnEavesPurlin) {
    play({"action ColumnProperties", "set column_attrib profile HEB300", "set column_attrib bottom 0", "set column_attrib top 5000",
          "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 12000,0", "keyin 0,6000", "keyin 12000,6000", "key 27"});
    for (const char* const points :
         {"0:0:5000;6000:0:5600", "12000:0:5000;6000:0:5600", "0:6000:5000;6000:6000:5600", "12000:6000:5000;6000:6000:5600"})
        play(beam("IPE450", points));
    play({"action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
    for (const char* const points : {"0:0:5000;0:6000:5000", "12000:0:5000;12000:6000:5000"}) play(beam("IPE160", points));
    // The location of the axis is set after the button that opens the further attributes, and
    // before ok.
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew pushbutton_more",
          "set diaAnalysisModelAttributesNew optMnuAxisLocation \"Neutral axis\"", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("HEB300"));
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    Select(PartsOf("IPE450"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Connected"));
    Calculate();
    EXPECT_EQ(logOfAnalysis().find("nothing holds these parts"), std::string::npos) << logOfAnalysis();
    // No load was drawn, so the sum is the weight of the parts. It has to come down to the feet
    // whole, without anything sideways.
    ExpectShown("diaAnalysisResults", {"Fx 0  Fy 0  Fz 43.54 kN"});
}

// A floor of 32 x 5 m holds the joints of the braces, and a beam from outside ends on its edge.
TEST_F(Structures, HaveBracesInOnePieceThatBeginInTheAxisOfABeam) {  // 120 mm below its line, which they pass beside the column
    play({"action ColumnProperties", "set column_attrib profile HEA200", "set column_attrib bottom 0", "set column_attrib top 7200",
          "push column_attrib ok", "run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#6000:0:0"});
    for (const char* const points : {"0:0:3600;6000:0:3600", "0:0:7200;6000:0:7200"}) play(beam("IPE240", points));
    play({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    play(beam("L80*80*8", "0:0:3480;6000:0:7080"));
    // The connections are made before the analysis model. They move the ends of the brace, and the
    // result has to be the same.
    play({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close", "action SelectAll",
          "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    Calculate();
    EXPECT_EQ(analysisGetCurrentModel()->GetWarnings(), std::vector<std::string>());
    const std::string shown = drive::Dump("diaAnalysisResults"), brace = " L80*80*8 |";
    EXPECT_NE(shown.find(brace), shown.npos);
    // The brace occurs once in the table. Two places would mean that it was divided.
    EXPECT_EQ(shown.find(brace), shown.rfind(brace)) << shown;
}

// Both pairs meet at 2700, in the axis of a beam that is 600 deep with its line at 3000. All four
// have to end in one node at the height of the floor, without short pieces between.
TEST_F(Structures, StandOnOneNodeOfTwoBracesThatAFloorHolds) {
    struct Braces_s {
        const char *from, *to, *profile, *length;
    };
    // Up to the axis at 2700 the length would be 8443 mm. The expected 8544 mm is the root of
    // 8000² + 3000², so the brace is taken to the node at 3000. The second pair has an empty
    // length, which is found in whatever line is searched.
    const Braces_s braces[] = {{"0:0:0;8000:0:2700", "8000:0:2700;16000:0:0", "CHS168.3*8", "8544 mm"},  // to 8000, 0, 3000
                               {"16000:0:6000;24000:0:2700", "24000:0:2700;32000:0:6000", "CHS139.7*8", ""}};
    system.Answer("Objects outside work area", 1);
    play({"action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 6000", "push column_attrib ok",
          "action CreateColumn", "keyin 0,0", "keyin 16000,0", "keyin 32000,0", "keyin 0,5000", "keyin 20000,-5000", "key 27"});
    // The third beam comes from outside the floor and ends at its edge at 20000. The rigid floor
    // has to take in this node too, beside those of the braces.
    for (const char* const points : {"0:0:3000;16000:0:3000", "16000:0:3000;32000:0:3000", "20000:-5000:3000;20000:0:3000"})
        play(beam("IPE600", points));
    play({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    for (const auto& [from, to, profile, length] : braces)
        for (const char* const points : {from, to}) play(beam(profile, points));
    play({"action CreateConcreteSlab", "keyin 0,0,3000", "keyin 32000,0,3000", "keyin 32000,5000,3000", "keyin 0,5000,3000",
          "keyin 0,0,3000", "key 27", "action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("HEA400"));
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    Select(PartsOf("250"));
    play({"action AnalysisPartProperties", "set analysis_part_xm_slab_dialog analysis_class_type \"Slab - rigid diaphragm\"",
          "push analysis_part_xm_slab_dialog modify", "push analysis_part_xm_slab_dialog cancel"});
    Calculate();
    const std::string shown = drive::Dump("diaAnalysisResults");
    for (const auto& [from, to, profile, length] : braces) {
        size_t members = 0;
        for (size_t at = 0; (at = shown.find(std::string("BEAM ") + profile, at)) != shown.npos; ++at) {
            ++members;
            const std::string line = shown.substr(at, shown.find('\n', at) - at);
            EXPECT_NE(line.find(length), line.npos) << line;
        }
        // Two braces have to give two members. More would mean that one was divided at a node
        // beside its end.
        EXPECT_EQ(members, 2u) << shown;
    }
}

// The second column is drawn to the left of its line. HEA400 is 390 deep, so its middle lies 195
// mm beside the line at 6000, and there, at 6195, both braces end.
TEST_F(Structures, StandOnOneNodeOfTwoBracesInAColumnBesideItsLine) {
    play({"action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 8000", "push column_attrib ok",
          "action CreateColumn", "keyin 0,0", "key 27", "action ColumnProperties", "set column_attrib position_vert Left",
          "push column_attrib ok", "action CreateColumn", "keyin 6000,0", "key 27", "action PartProperties",
          "set part_attrib position_depth Middle", "push part_attrib ok"});
    play(beam("IPE300", "0:0:8000;6000:0:8000"));
    for (const char* const points : {"0:0:0;6195:0:4000", "6195:0:4000;0:0:8000"}) play(beam("CHS168.3*8", points));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("HEA400"));
    play(supported("analysis_part_column_dialog", 1, "Support fixed"));
    Calculate();
    // The node lies in the line of the column, at 6000, and not at 6195: the two braces meet it
    // there together, without a lever between them.
    ExpectShown("diaAnalysisResults", {" | 6000, 0, 4000 | "});
}

// Two portal frames, held by crossed rods that carry only tension, weigh 69.05 kN; a suction of 0.15 kN/m² lifts 102 m² of roof. Most rods
// have next to nothing to do, and hang on each other.
TEST_F(Structures, StandByRodsThatGoSlackByTurns) {
    play({"action ColumnProperties", "set column_attrib profile HEA300", "set column_attrib bottom 0", "set column_attrib top 5000",
          "set column_attrib rotation Top", "push column_attrib ok"});
    // The first column stands outside the work area, which causes a question. After it the area is
    // fitted to the model, so that the parts drawn later do not ask again.
    play({"answer \"outside work area\" 1", "run acmd_create_column \"\" pos#0:20000:0", "action FitWorkArea"});
    // The ridge is at y = 10000 and 7000 high, and the roof falls by a fifth of the distance to
    // it, down to 5000 at the eaves.
    const auto at = [](int x, int y) {
        const int height = 7000 - std::abs(10000 - y) / 5;
        return std::to_string(x) + ':' + std::to_string(y) + ':' + std::to_string(height);
    };
    for (const int x : {0, 5000})
        for (const int y : {20000, 0}) {
            // The column at 0, 20000 is there already, so it is left out here. A second one in its
            // place would weigh as well and spoil the sum.
            if (x || !y) play({"run acmd_create_column \"\" pos#" + std::to_string(x) + ':' + std::to_string(y) + ":0"});
            play(beam("IPE500", (at(x, y) + ';' + at(x, 10000)).c_str()));
        }
    // The purlins get a name of their own, because the suction is given to parts by their name.
    // The bracing gets another one and stays out of it.
    play({"action PartProperties", "set part_attrib name PURLIN", "push part_attrib ok"});
    for (int y = 0; y <= 20000; y += 2500) play(beam("HEA140", (at(0, y) + ';' + at(5000, y)).c_str()));
    play({"action PartProperties", "set part_attrib name BRACE", "push part_attrib ok"});
    // Draws the two diagonals of a field. a and b are the corners of one side, c and d those
    // opposite, so the rods run from a to d and from b to c.
    const auto cross = [&](const std::string& a, const std::string& b, const std::string& c, const std::string& d) {
        play(beam("L60*60*6", (a + ';' + d).c_str()));
        play(beam("L60*60*6", (b + ';' + c).c_str()));
    };
    for (int y = 0; y < 20000; y += 5000) cross(at(0, y), at(5000, y), at(0, y + 5000), at(5000, y + 5000));
    for (const int y : {0, 20000}) {
        const std::string foot = ':' + std::to_string(y) + ":0";
        cross("0" + foot, "5000" + foot, at(0, y), at(5000, y));
    }
    for (const char* const eaves : {"0,0,5000", "0,20000,5000"}) {
        // The first character of the eaves is the x of the first frame. The text behind it is put
        // after 5000, which gives the same point at the other frame, as in 5000,20000,5000.
        Lines_t suction = areaLoad("0.15", {eaves, ("5000" + std::string(eaves + 1)).c_str(), "5000,10000,7000"});
        // The order of the two changes matters: the group is replaced at index 1 first, and the
        // filter is inserted before it afterwards. The other way round the filter would be
        // overwritten.
        suction[1] = "set diaLoadMAreaLoad optmnu_load_group Permanent";
        suction.insert(suction.begin() + 1, "set diaLoadMAreaLoad name_filter PURLIN");
        play(suction);
    }
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("IPE500"));
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Connected"));
    Select(PartsOf("L60*60*6"));
    play({"action AnalysisPartProperties", "set analysis_part_beam_dialog analysis_class_type \"Beam - tension only\"",
          "push analysis_part_beam_dialog modify", "push analysis_part_beam_dialog cancel"});
    Calculate();
    // One half of the roof is 5 m * 10.198 m, both are 102 m². Their 0.15 kN/m² lift 15.3 kN of
    // the 69.05, and 53.755 remain. The sum is right only if the rods that went slack have left
    // the calculation in balance.
    ExpectShown("diaAnalysisResults", {"Fz 53.755 kN"});
}

// The toolbar comes with an analysis model that is open, and goes with it, unless it was there before.
TEST_F(Structures, LeaveTheToolbarOfLoadsToWhoeverWantsIt) {
    constexpr char toolbar[] = "qz_model3_toolbar_loads_and_analysis";
    // The toolbar is shown if its state could be read and is not 0.
    const auto isShown = [&] {
        int shown = 0;
        return diaGetCheckValue(toolbar, &shown) && shown;
    };
    // Chooses the entry in the menu of toolbars as a user would. It switches the toolbar on or
    // off, depending on what it was.
    const auto choose = [&] { return drive::ChooseMenu("main_menu", std::string("window/toolbars/") + toolbar); };
    play(beam("IPE300", "0:0:0;6000:0:0"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    EXPECT_TRUE(isShown());
    play({"push diaAnalysisModels close"});
    EXPECT_FALSE(isShown());
    // From here on the toolbar has been asked for by the user and not by an analysis model.
    // Opening and closing a model must leave it.
    ASSERT_TRUE(choose());
    play({"action DisplayAnalysisModelsDialog"});
    ASSERT_TRUE(drive::SelectRows("diaAnalysisModels", "tableAnalysisModels", {1}));
    play({"push diaAnalysisModels close"});
    EXPECT_TRUE(isShown());
    // Switches it off again, as it was before the test.
    ASSERT_TRUE(choose());
}

TEST_F(Structures, TellOfLoadsThatWereDrawnLater) {
    play(beam("IPE300", "0:0:0;6000:0:0"));
    play(lineLoad("-10", "0,0,0", "6000,0,0"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    Calculate();
    ExpectShown("diaAnalysisModels", {"| Up to date |"});
    // This load lies 5 m beside the beam. It does not concern the model, whose results remain up
    // to date.
    play(lineLoad("-5", "0,5000,0", "6000,5000,0"));
    ExpectShown("diaAnalysisModels", {"| Up to date |"});
    play(lineLoad("-20", "0,0,0", "6000,0,0"));
    // The load that comes last is the one on the beam, whose number the log has to tell.
    const int later = models().db_last_object_id(DB_LINE_LOAD);
    ExpectShown("diaAnalysisModels", {"| Loads are left out |"});

    // The copy is made from a model that lacks a load, and is then chosen as the second row. It
    // has to give the same warning and not to count as complete because it is new.
    system.Press("diaAnalysisModels", "dia_ca_copy");  // it lacks the same
    ASSERT_TRUE(drive::SelectRows("diaAnalysisModels", "tableAnalysisModels", {2}));
    Calculate();
    const std::string log = tools::LoadFile(analysis::Analysis_i::Get()->GetLogPath()).value_or("");
    EXPECT_NE(log.find("they were drawn later: the load id: " + std::to_string(later) + " of the group \"Live load\". Select"), log.npos)
        << log;
    play({"set diaAnalysisResults optLoadCase \"Live load\""});
    // The result is shown for the loads that are in the model, 10 * 6 = 60 kN, and says that some
    // are left out.
    ExpectShown("diaAnalysisResults", {"Loads are left out", "Fz 60 kN"});

    Select({later});
    system.Press("diaAnalysisModels", "Pushbutton_add");
    Calculate();
    play({"set diaAnalysisResults optLoadCase \"Live load\""});
    // With the load added it is 60 + 20 * 6 = 180 kN.
    ExpectShown("diaAnalysisResults", {"= \"Up to date\"", "Fz 180 kN"});
}

TEST_F(Structures, TellEverywhereThatALoadIsMissing) {
    play(beam("IPE300", "0:0:3000;6000:0:3000"));
    play(lineLoad("-10", "0,0,3000", "6000,0,3000"));
    play(lineLoad("-10", "0,0,4000", "6000,0,4000"));  // above it
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support pinned"));
    // The message is announced before the calculation that causes it.
    play({"expect \"Some loads could not be distributed\""});
    Calculate();
    const std::string log = tools::LoadFile(analysis::Analysis_i::Get()->GetLogPath()).value_or("");
    EXPECT_NE(log.find("no part carries the load"), log.npos) << "the log is there while the model is open: " << log;
    system.Press("diaAnalysisModels", "Pushbutton_displaywarnings");
    ExpectShown("qz_report", {"no part carries the load"});

    // The warning has to outlive the session. After the model was closed and opened, both dialogs
    // still have to say that loads are left out, although nothing was calculated anew.
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    play({"action DisplayAnalysisModelsDialog"});
    ASSERT_TRUE(drive::SelectRows("diaAnalysisModels", "tableAnalysisModels", {1}));
    play({"action DisplayAnalysisResults"});
    for (const char* dialog : {"diaAnalysisModels", "diaAnalysisResults"}) ExpectShown(dialog, {"Loads are left out"});
    Select(PartsOf("IPE300"));
    // The forces would be written to the part and used to choose its connections. The answer
    // refuses that, and so the attribute must not exist afterwards.
    system.Answer("these forces are too small", 2);
    play({"action GetAnalysisResults"});
    double moment = 0;
    EXPECT_FALSE(models().GetAttribute(PartsOf("IPE300").at(0), "AD_start_shear", moment)) << "connections are chosen by it";
}

// The model takes the whole building and not a selection. A beam that is drawn after it was made
// therefore has to be in the exported file as well, without being added by hand.
TEST_F(Structures, AreExportedWithTheirNewestPartsAndLoads) {
    play(beam("IPE300", "0:0:0;6000:0:0"));
    play(lineLoad("-10", "0,0,0", "6000,0,0"));
    play({"action NewAnalysisModel", "set diaAnalysisModelAttributesNew optMnuCreationMethod \"Full model\"",
          "push diaAnalysisModelAttributesNew ok"});
    play(beam("HEA200", "0:6000:0;6000:6000:0"));
    play({"action ADExportIFC"});
    const std::string file = tools::LoadFile(analysisGetCurrentModel()->GetFolder() + "/Model 1.ifc").value_or("");
    // The force stands in the file in N/m: 10 kN/m become -10000.
    for (const char* piece : {"IPE300", "HEA200", ",$,'Live load',", "IFCSTRUCTURALLOADLINEARFORCE($,0.,0.,-10000.,"})
        EXPECT_NE(file.find(piece), file.npos) << piece;
}

// The columns are moved by 500 mm after the analysis model was made. The exported nodes have to
// agree with those the model has at that moment, in number and in place.
TEST_F(Structures, HaveTheNodesOfTheirResultsInTheFilesForOthers) {  // also once parts were moved
    play({"run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#6000:0:0"});
    play(beam("IPE300", "0:0:3600;6000:0:3600"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("HEA400"));
    play({"action MoveTranslate", "set Move dx 500", "push Move dia_move_apply", "push Move dia_move_ok", "action ADExportIFC",
          "expect \"can't hold all\"", "action ADExportCIS2"});
    analysis::AnalysisModel_i& model = *analysisGetCurrentModel();
    // Maps the number that a user sees to the position of the node. The number is kept as text,
    // because that is how it stands in the files.
    std::map<std::string, Vector_c> expected;
    for (const int id : model.GetNodes()) EXPECT_TRUE(model.GetNodePosition(id, expected[std::to_string(model.GetNodeNumber(id))]));
    // The first format writes metres and the second millimetres, hence the factors to millimetres.
    for (const auto& [ending, unit] : {std::pair(".ifc", 1000.), {".stp", 1.}}) {
        std::istringstream file(tools::LoadFile(model.GetFolder() + "/Model 1" + ending).value_or(""));
        // One pattern reads the three coordinates of a point, the other the number of a node in
        // either of the two formats.
        const std::regex point(R"(CARTESIAN_?POINT\(.*\(([^,]*),([^,]*),([^,]*)\)\))"),
            node(R"((?:NODE\(|POINTCONNECTION\('[^']*',\$,)'(\d+)')");
        std::smatch found;
        Vector_c last;
        size_t count = 0;
        for (std::string line; std::getline(file, line);) {
            // Remembers the last point that was read. In both files the point stands in a line
            // above the node that uses it, so it is the node's position when that line comes.
            if (std::regex_search(line, found, point))
                last = Vector_c{std::stod(found[1]), std::stod(found[2]), std::stod(found[3])} * unit;
            if (!std::regex_search(line, found, node)) continue;
            EXPECT_LT(geometry::Distance(last, expected[found[1]]), 1) << ending << ": " << line;
            ++count;
        }
        // Each node has to be written once: a file without nodes would pass the comparison of
        // positions.
        EXPECT_EQ(count, expected.size()) << ending;
    }
}

TEST_F(Structures, AreReportedWithTheirLoadsAndEndForces) {
    play(beam("IPE300", "0:0:0;6000:0:0"));
    play(lineLoad("-6", "0,0,0", "6000,0,0"));
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Support fixed"));
    Calculate();
    system.Answer("have got their end forces", 1);
    play({"action GetAnalysisResults"});
    const std::string folder = sysSystemDirectories_c::GetModelDirectory();
    // A template of the user's own is saved in the folder of the model and found there by its
    // name. It prints the moment stored with the part, and below it the loads that rest on it.
    ASSERT_TRUE(tools::SaveFile(folder + "/own.rpt", R"({"template": 3.0, "width": 80, "rows": [{"content": "PART",
        "lines": ["{AD_start_moment:8>.1 Moment kNm} kNm"], "rows": [{"content": "LOAD", "lines": ["{MAGNITUDEINFO}"]}]}]})"));
    EXPECT_TRUE(qzRunReportTemplate("own", folder + "/own.txt", false)) << qzGetReportFailure();
    const std::string report = tools::LoadFile(folder + "/own.txt").value_or("");
    // 6 * 36 / 12 = 18 kNm. It is the value that GetAnalysisResults has written to the part, so
    // that command has to come before the report.
    EXPECT_NE(report.find("18.0 kNm"), report.npos) << "ql²/12, the greatest of all load cases: " << report;
    EXPECT_NE(report.find("0/0/-6 0/0/-6 kN/m"), report.npos) << report;
}

// The frame is calculated twice with the same ends Connected. What changes is the connection: the
// end plates count as rigid at first and as hinged afterwards, and the analysis model has to take
// that from them.
TEST_F(Structures, AreHeldAsTheirConnectionsHoldThem) {
    play(beam("HEA300", "0:0:0;0:0:4000"));
    play(beam("HEA300", "10000:0:0;10000:0:4000"));
    play(beam("IPE300", "0:0:4000;10000:0:4000"));
    play(lineLoad("-6", "0,0,4000", "10000,0,4000"));
    const int girder = PartsOf("IPE300").at(0);
    db_joint_c_tag endPlate;
    endPlate.joint_no = 101;
    Ids_t joints;
    for (const int column : PartsOf("HEA300")) joints.push_back(models().InsertComponent(endPlate, column, {girder}, {}));
    models().CommitChanges();
    // Tells the analysis model to take the releases at the ends from the connections. Without this
    // tick the second result would be the same as the first.
    play({"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew pushbutton_more",
          "set diaAnalysisModelAttributesNew chkButEndReleaseByJoint 1", "push diaAnalysisModelAttributesNew ok"});
    Select(PartsOf("HEA300"));
    // The columns were drawn with beam(), so their properties are in the dialog of beams. End 1 is
    // the foot.
    play(supported("analysis_part_beam_dialog", 1, "Support fixed"));
    play(supported("analysis_part_beam_dialog", 2, "Connected"));
    Select({girder});
    for (const int end : {1, 2}) play(supported("analysis_part_beam_dialog", end, "Connected"));
    // Calculates anew and returns the greatest moment of the girder about its y axis in kNm,
    // whichever sign it has. The results are fetched for the group Live load alone, so the weight
    // of the parts does not count.
    const auto greatestMoment = [&] {
        Calculate();
        std::vector<NodeResult_s> nodes;
        std::vector<MemberResult_s> members;
        analysis::AnalysisModel_i& model = *analysisGetCurrentModel();
        for (const int loadCase : model.GetResultCases())
            if (LoadGroup_s group; model.GetLoadGroup(loadCase, group) && group.name == "Live load")
                model.GetResults(loadCase, nodes, members);
        constexpr size_t aboutY = 4;
        double most = 0;
        for (const MemberResult_s& member : members)
            if (member.part == girder) most = std::max({most, -member.least[aboutY], member.most[aboutY]});
        return most / 1e6;
    };
    // k = 8356 / 6310 * 4 / 10 = 0.53 compares the stiffness of girder and columns. The corners
    // then have 600 / (6 * 2.53) = 39.5 kNm. That is more than the 75 - 39.5 = 35.5 left in the
    // middle, so the corner is the greatest.
    const double k = 8356.0 / 6310 * 4 / 10;  // of the girder, and of the columns about their weak axis
    EXPECT_NEAR(greatestMoment(), 600 / (6 * (k + 2)), 0.6) << "rigid corners: ql² / 6 (k + 2)";
    // Makes both connections hinged in their own dialogs. The analysis model is not touched, so
    // the new result shows that it follows them.
    for (const int joint : joints) {
        Select({joint});
        play({"action acmd_display_selected_object_dialog", "set joint_101 restraints_sec 1", "set joint_101 restraint_comb 1",
              "push joint_101 modify_button"});
    }
    EXPECT_NEAR(greatestMoment(), 600 / 8.0, 0.1) << "hinged ones: ql² / 8";
    rpc_CloseAllConnections();
}

// Saves a load of the group Snow under a name and then goes on with Wind. When the saved one is
// loaded, its group has to come back too, and not just its values.
TEST_F(Structures, GetTheGroupOfASavedLoad) {
    play({"action LineLoadProperties", "set diaLoadMLineLoad optmnu_load_group Snow", "set diaLoadMLineLoad saveas_file roof",
          "push diaLoadMLineLoad save_as", "set diaLoadMLineLoad optmnu_load_group Wind", "push diaLoadMLineLoad apply",
          "set diaLoadMLineLoad get_menu roof", "push diaLoadMLineLoad load"});
    EXPECT_EQ(drive::Text("diaLoadMLineLoad", "optmnu_load_group"), "Snow");
}

// The hinge is set in the dialog of the connection and written to it. Then the dialog of its welds
// is opened and reads its own values from the same connection, and modify is pressed once more. If
// the welds brought back the old ends, the hinge would be lost.
TEST_F(Structures, KeepTheHingesOfTheirConnectionsWhenTheWeldsAreRead) {
    play(beam("HEA300", "0:0:0;0:0:4000"));
    play(beam("IPE300", "0:0:3000;5000:0:3000"));
    db_joint_c_tag endPlate;
    endPlate.joint_no = 101;
    const int id = models().InsertComponent(endPlate, PartsOf("HEA300").at(0), PartsOf("IPE300"), {});
    models().CommitChanges();
    Select({id});
    play({"action acmd_display_selected_object_dialog", "set joint_101 restraints_sec 1", "set joint_101 restraint_comb 1",
          "push joint_101 modify_button", "push joint_101 get_button", "push joint_101 welds", "push joint_101_weld weld_get_button",
          "push joint_101 modify_button", "push joint_101 get_button", "set joint_101 restraints_sec 1"});
    // The field shows the state of the end that restraints_sec chooses: 1 is the girder, which was
    // made a hinge, and 0 below is the column, which nobody has changed.
    EXPECT_EQ(drive::Text("joint_101", "ry_type"), "Pinned");
    play({"set joint_101 restraints_sec 0"});
    EXPECT_EQ(drive::Text("joint_101", "ry_type"), "Fixed");
    rpc_CloseAllConnections();
}
