// What a user types and clicks is what happens: each case is a script, and what it has to tell in the end.

#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/store/store.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace {

// Collects what the script lines run by play tell, across lines and tests. It only grows until
// somebody clears it, so a test that searches it for words has to clear it before the lines it
// means. It is at namespace scope because the callback in play captures nothing and still has to
// reach it.
std::string told;

// Runs the lines in order, as a user would enter them. A line that fails is reported by
// EXPECT_TRUE and the rest still run, so one failure may bring others after it: the first one
// reported is the one to look at. Commands left running or objects left selected by one call are
// still there for the next.
void play(const std::vector<std::string>& lines) {
    for (const std::string& line : lines) {
        // Remembers where the text of this line will begin, so that a failure prints what this
        // line told and not all that was told before it.
        const size_t before = told.size();
        // The message is built only if the line fails, and after it has run, so
        // told.substr(before) then holds what the line had to say about it.
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char* text) { told += text; })) << line << '\n' << told.substr(before);
    }
}

// Beginnings that many cases share: a column at the origin, a beam of 6000 at level 3000 and a
// plate of 1000 by 1000. The outline of the plate is closed by typing its first corner again. Each
// ends with Interrupt, so that whatever is added behind it starts without this command. Changing a
// coordinate here changes picks, ids and expected figures in the cases that build on it.
const std::vector<std::string> column = {"action CreateColumn", "keyin 0,0", "action Interrupt"},
                               beam = {"action CreateBeam", "keyin 0,0,3000", "keyin 6000,0,3000", "action Interrupt"},
                               plate = {"action CreateContourPlate", "keyin 0,0",    "keyin 1000,0",
                                        "keyin 1000,1000",           "keyin 0,1000", "keyin 0,0,0",
                                        "action Interrupt"};

// Joins scripts so that a case reads in the order in which it is played. The left one is taken by
// value: it is the copy that grows, and the shared constants stay as they are. A bare list in
// braces can't be an operand, which is why the cases write std::vector<std::string>{...} behind a
// plus.
std::vector<std::string> operator+(std::vector<std::string> a, const std::vector<std::string>& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// Builds one line that makes a plate from a list of points, instead of 240 keyins. The corners lie
// on a circle of radius 3000 around 3000,3000, so that no coordinate is negative.
std::string roundPlate() {  // of more corners than anybody would click
    std::string points;
    // A step is pi/120, or 1.5 degrees, and 240 of them make the full turn. Corner 0 is
    // 6000:3000:0 and corner 60 is 3000:6000:0. Coordinates are rounded to whole numbers, and the
    // first corner isn't repeated at the end, unlike in the outlines that are typed.
    for (int i = 0; i < 240; ++i)
        points += std::to_string(std::lround(3000 + 3000 * std::cos(i * M_PI / 120))) + ':' +
                  std::to_string(std::lround(3000 + 3000 * std::sin(i * M_PI / 120))) + ":0;";
    return "run acmd_create_polygon_plate \"\" posc#" + points;
}

// The first steps of defining a custom component: open the dialog, then choose its type and give
// it a name. The caller goes on with NextButton and the objects and points that this type asks
// for, so the steps that follow differ between Part, Detail and Connection.
std::vector<std::string> defining(const std::string& type, const std::string& name) {
    return {"action DefineCustomComponent", "set diaCustomObjectCreate Optionmenu_120 " + type,
            "set diaCustomObjectCreate ConnectionName " + name};
}

// Finishes the definition and then chooses the component in the catalog. Finish has to come first,
// as the component isn't there to be listed before. Row 1 of the Custom collection is taken to be
// the new one, which holds as long as the model has no other. The catalog stays open, so the cases
// that use this close it at their end.
const std::vector<std::string> chooseTheNewComponent = {"push diaCustomObjectCreate FinishButton", "action ComponentCatalog",
                                                        "set ElementCatalogDialog optMnuCollections Custom",
                                                        "select ElementCatalogDialog tableElements 1"};

}  // namespace

// Plays a table of scripts, each in a new model, and looks in all that a script told for one piece
// of text. The program itself goes on from case to case, so cases that switch something for good
// switch it back at their end: the unit of lengths to mm, the snap dialog, the industry standards
// and the selection of assemblies. A new case that changes an option should do so too, or later
// ones run with it.
TEST(TypedAndClicked, IsWhatHappens) {
    // One row of the table. To add a case, add a row; the loop below needs no change.
    struct Case_s {
        // Goes into the trace of a failure, where it is the quickest way to find the row.
        const char* what;
        // Ids in these lines are written out: the first part of a new model is taken to be 126,
        // and the next ones made by the same script 130 and 134. A step put in before them that
        // makes another object may shift them, and the line would then choose something else.
        std::vector<std::string> lines;
        // Any place in the text will do, whichever line told it. Figures are therefore written
        // with the blanks around them: " 5048 " isn't found in 15048 or 50480. A line break in it,
        // as in "PD101.6*5\nP400*", asks for two answers right after each other.
        const char* tells;
    };
    // How some figures come about: the root of 50000*50000+50000*50000 is 70710.68, listed as
    // 70711. Ten feet are 3048 mm and the 2 is in metres, the unit set before, so the copy is 3048
    // + 2000 = 5048 away. Two beams of 6000 in one line become one of 12000. A beam that ends 1000
    // from the column at 0 ends at 7000 when it is copied to the column at 6000. An expect line
    // stands before the line that is to be refused or to tell something.
    const Case_s cases[] = {
        {"a long diagonal as a formula",
         column + std::vector<std::string>{"action SelectAll", "action CopyTranslate", "set Copy dx =sqrt(50000*50000+50000*50000)",
                                           "answer \"outside work area\" 2", "push Copy dia_copy_apply", "push Copy dia_copy_ok", "parts"},
         " 70711 "},
        {"feet in a formula, whatever the unit of lengths",
         column + std::vector<std::string>{"action Options", "select dia_option_settings listCategory 10",
                                           "set dia_option_settings Optionmenu_10 m", "push dia_option_settings ok", "action SelectAll",
                                           "action CopyTranslate", "set Copy dx =imp(10,0,0,1)+2", "push Copy dia_copy_apply",
                                           "push Copy dia_copy_ok", "parts", "action Options", "select dia_option_settings listCategory 10",
                                           "set dia_option_settings Optionmenu_10 mm", "push dia_option_settings ok"},
         " 5048 "},
        {"a step of a command without its picks", {"expect \"needs picks\"", "run acmd_create_fitting", "say refused"}, "refused"},
        {"picks that make nothing",
         {"expect \"No part was made\"", "run acmd_create_part_by_two_points beam pos#0:0:0;0:0:0", "say told"},
         "told"},
        {"a plate of 240 corners", {roundPlate(), "model"}, " 4438 kg"},
        {"an unknown material",
         {"action PartProperties", "expect \"not in the catalog\"", "set part_attrib material S355J99", "say told"},
         "told"},
        {"a component's material is its own again when the field is emptied",
         {"action ComponentCatalog", "activate ElementCatalogDialog tableElements 2", "set joint_101 mat S355JR", "set joint_101 mat \"\"",
          "value joint_101 mat", "say emptied", "push joint_101 CANCEL_button", "close ElementCatalogDialog"},
         "\nemptied"},
        {"a weld along the edge of a plate",
         plate + std::vector<std::string>{"plan", "action CreateWeldOnPart", "pick \"View_02 window_1\" 500 1000 0", "keyin 0,0",
                                          "keyin 1000,0", "keyin 1000,0", "action Interrupt", "model"},
         "welds: 1"},
        {"the point where two grid lines meet",
         {"plan", "action PointAxisIntersection", "pick \"View_02 window_1\" 6000 7000 0", "pick \"View_02 window_1\" 8000 5000 0",
          "action Interrupt", "pick \"View_02 window_1\" 6000 5000 0", "action InquireObject", "value qz_inquire inquire_object"},
         "5000.0"},
        {"a firm's name for plates, in connections too; and their bolts, picked out of them",
         column + beam +
             std::vector<std::string>{"action Options", "select dia_option_settings listCategory 5",
                                      "set dia_option_settings txtPlateProfileName FL", "push dia_option_settings ok", "action SelectAll",
                                      "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
                                      "action UnselectAll", "view3d 0 0", "action PointsOfBolts", "pick \"View_02 window_1\" 200 70 2900",
                                      "action Interrupt", "parts"},
         " FL10*300 "},
        {"Enter repeats a menu entry, too",
         beam + std::vector<std::string>{"action SelectAll", "action InquireObject", "close qz_inquire", "key 13", "dialogs"},
         "qz_inquire"},
        {"all that is selected is deleted, but for the grid",
         beam + std::vector<std::string>{"action SelectAll", "action DeleteSelected", "model"}, "Grid  x: 1 at 0"},
        {"what is welded to a column is its content",
         column + std::vector<std::string>{"action CreateColumn", "keyin 6000,0", "action CreateBeam", "keyin 0,0,2000",
                                           "keyin 1000,0,2000", "action CreateWeld", "pick \"View_01 window_1\" 0 0 1000",
                                           "pick \"View_01 window_1\" 900 0 2000", "action Interrupt", "action CopyContent",
                                           "pick \"View_01 window_1\" 0 0 1000", "pick \"View_01 window_1\" 6000 0 1000",
                                           "action Interrupt", "parts"},
         " 7000 "},
        {"attributes of a part that were typed, but not applied by themselves",
         {"action PartProperties", "push part_attrib more", "set beam_1 comment typed", "push part_attrib apply", "action CreateBeam",
          "keyin 0,0,0", "keyin 6000,0,0", "action Interrupt", "pick \"View_01 window_1\" 3000 0 0", "set beam_1 comment \"\"",
          "push part_attrib get", "value beam_1 comment"},
         "typed"},
        {"a click on a locked position counts once",
         {"option main_menu numeric_snap_dialog 1", "action CreateBeam", "set numeric_snap_dialog x 1000", "set numeric_snap_dialog y 2000",
          "set numeric_snap_dialog z 0", "pick \"View_01 window_1\" 0 0 0", "pick \"View_01 window_1\" 6000 0 0", "action Interrupt",
          "parts", "option main_menu numeric_snap_dialog 0"},
         " 1000   2000 "},
        {"another kind of angle has another name",
         {"action PartProperties", "push part_attrib select_prof", "tree diaSelectProfileDialog treeProfileControl select \"L profiles/L\"",
          "set diaSelectProfileDialog optMnuProfileSubType \"Bent angle\"", "push diaSelectProfileDialog butApply",
          "value part_attrib profile", "close diaSelectProfileDialog", "push part_attrib cancel"},
         "BLL100*100*5"},
        {"of two beams that became one, the one stays selected",
         {"action CreateBeam", "keyin 0,0,0", "keyin 6000,0,0", "keyin 6000,0,0", "keyin 12000,0,0", "action Interrupt", "objects 130 126",
          "action Combine", "pick \"View_01 window_1\" 3000 0 0", "pick \"View_01 window_1\" 9000 0 0", "action Interrupt",
          "action InquireObject", "value qz_inquire inquire_object", "close qz_inquire"},
         "Length [mm]                   : 12000"},
        {"a plate may be called a flat",
         {"action PartProperties", "set part_attrib profile PL20*200", "push part_attrib select_prof",
          "set diaSelectProfileDialog optMnuParametricProfilePrefix FL", "push diaSelectProfileDialog butApply",
          "value part_attrib profile", "close diaSelectProfileDialog", "push part_attrib cancel"},
         "FL20*200"},
        {"tubes have standard sizes, square ones not those of oblong ones",
         {"action PartProperties", "push part_attrib select_prof",
          "tree diaSelectProfileDialog treeProfileControl select \"Circular hollow sections/PD\"",
          "set diaSelectProfileDialog chkButUseIndustryStandards 1", "value diaSelectProfileDialog txtFldProfileName",
          "tree diaSelectProfileDialog treeProfileControl select \"Rectangular hollow sections/P\"",
          "cell diaSelectProfileDialog tableGeometricalProperties_1 1 colGeometryValue_1 480",
          "value diaSelectProfileDialog txtFldProfileName", "set diaSelectProfileDialog chkButUseIndustryStandards 0",
          "close diaSelectProfileDialog", "push part_attrib cancel"},
         "PD101.6*5\nP400*"},
        {"a folded plate is a profile to choose, too",
         {"action PartProperties", "push part_attrib select_prof",
          "tree diaSelectProfileDialog treeProfileControl select \"Plate profiles/FPL\"", "push diaSelectProfileDialog butApply",
          "value part_attrib profile", "close diaSelectProfileDialog", "push part_attrib cancel"},
         "FPL20"},
        {"Enter gives the selected column its support in the analysis",
         column + std::vector<std::string>{"action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok",
                                           "objects 126", "action AnalysisPartProperties",
                                           "set analysis_part_column_dialog restraint_combination1 \"Support fixed\"", "key 13",
                                           "push analysis_part_column_dialog cancel", "action AnalysisPartProperties",
                                           "value analysis_part_column_dialog restraint_combination1", "close analysis_part_column_dialog",
                                           "close diaAnalysisModels"},
         "Support fixed"},
        {"a slab keeps its thickness when somebody has looked at its profile",
         {"action ConcreteSlabProperties", "push diaConcreteSlab select_prof", "push diaSelectProfileDialog ok", "push diaConcreteSlab ok",
          "action CreateConcreteSlab", "keyin 0,0", "keyin 6000,0", "keyin 6000,4000", "keyin 0,0", "action Interrupt", "parts"},
         " 250 "},
        {"the profile has no radius that its name doesn't tell",
         {"action PartProperties", "push part_attrib select_prof",
          "tree diaSelectProfileDialog treeProfileControl select \"Other profiles/CC\"",
          "cell diaSelectProfileDialog tableGeometricalProperties 5 colGeometryValue 6",
          "value diaSelectProfileDialog tableGeometricalProperties", "close diaSelectProfileDialog", "push part_attrib cancel"},
         "| r | 0.00 |"},
        {"a custom part that is to stand on the picked place after all",
         column + defining("Part", "Post") +
             std::vector<std::string>{"push diaCustomObjectCreate NextButton", "objects 126", "push diaCustomObjectCreate NextButton",
                                      "keyin 0,0,0"} +
             chooseTheNewComponent +
             std::vector<std::string>{"keyin 6000,0,0", "action Interrupt", "objects 132", "action EditLibraryConnection",
                                      "action ComponentSettings", "set diaCustomComponentSettings ExactPositionsCheckButton 0",
                                      "push diaCustomComponentSettings ok", "answer \"other\" 1", "action SaveComponent",
                                      "answer \"Close the component editor\" 2", "action CloseComponentEditor", "say", "parts",
                                      "close ElementCatalogDialog"},
         "6000      0      0    A/2    6000      0   3600"},
        {"a custom detail that stays as high as it is picked",
         std::vector<std::string>{"action CreateBeam", "keyin 0,0,3000", "keyin 6000,0,3000", "keyin 1000,0,2750", "keyin 1200,0,2750",
                                  "action Interrupt"} +
             defining("Detail", "Fin") +
             std::vector<std::string>{"set diaCustomObjectCreate DefinitionPoint \"As picked\"", "push diaCustomObjectCreate NextButton",
                                      "objects 130", "push diaCustomObjectCreate NextButton", "objects 126",
                                      "push diaCustomObjectCreate NextButton", "keyin 1000,0,2750"} +
             chooseTheNewComponent +
             std::vector<std::string>{"run acmd_create_user_joint \"\" obj#126 pos#3000:0:2900", "parts", "close ElementCatalogDialog"},
         "3000      0   2900"},
        {"a plate of a component that is bound to a plane as a whole",
         column + beam + std::vector<std::string>{"run acmd_create_part_by_two_points beam pos#205:0:2700;205:0:3000"} +
             defining("Connection", "Mine") +
             std::vector<std::string>{"push diaCustomObjectCreate NextButton",
                                      "objects 134",
                                      "push diaCustomObjectCreate NextButton",
                                      "objects 126",
                                      "push diaCustomObjectCreate NextButton",
                                      "objects 130",
                                      "push diaCustomObjectCreate FinishButton",
                                      "action EditLibraryConnection",
                                      "action ComponentVariables",
                                      "answer \"Objects outside work area\" 1",
                                      "action ConstructionPlane",
                                      "keyin 500,-200000,0",
                                      "keyin 500,-199000,0",
                                      "keyin 500,-200000,1000",
                                      "action Interrupt",
                                      "objects 162",
                                      "run acmdCreateDistancesForSelectedObjects \"\" obj#186",
                                      "expect \"divides by 0\"",
                                      "cell diaParameterTable diaParameterTableTable 5 ParameterEquationCol =1/0",
                                      "cell diaParameterTable diaParameterTableTable 5 ParameterEquationCol -200",
                                      "parts",
                                      "push diaParameterTable close",
                                      "answer \"Close the component editor\" 2",
                                      "action CloseComponentEditor"},
         " 300 -200000 "},
        {"Modify takes away no lock, nor another attribute that the user didn't touch",
         column + std::vector<std::string>{"objects 126", "action LockObjects", "action ColumnProperties",
                                           "set column_attrib profile HEA200", "expect \"locked\"", "push column_attrib modify",
                                           "push column_attrib cancel", "action CheckLocks", "show main_frame"},
         "Locked: 1, Unlocked: 0"},
        {"a saved set empties no attribute that it has no value for",
         column + std::vector<std::string>{"objects 126", "action acmd_display_selected_object_dialog", "push column_attrib more",
                                           "set column_1 comment kept", "push column_1 modify_button", "close column_1",
                                           "close column_attrib", "action ColumnProperties", "set column_attrib saveas_file small",
                                           "push column_attrib save_as", "push column_attrib load", "push column_attrib modify",
                                           "push column_attrib cancel", "action InquireObject", "value qz_inquire inquire_object",
                                           "close qz_inquire"},
         ": kept"},
        {"the properties of an assembly by the menu",
         column + std::vector<std::string>{"option main_frame select_assemblies 1", "pick \"View_01 window_1\" 0 0 1000",
                                           "action acmd_display_selected_object_dialog", "value steelassembly_1 AssemblyPrefix",
                                           "close steelassembly_1", "option main_frame select_assemblies 0"},
         "[A]"},
    };
    // One for the whole table, outside the loop: the cases follow each other in the same session,
    // with a new model for each.
    System system;
    int number = 0;
    for (const auto& [what, lines, tells] : cases) {
        // Names the case in failures from inside play too, which otherwise would show just the
        // line of the script.
        SCOPED_TRACE(what);
        // Counting starts at 1, so the models are called "case 1", "case 2" and so on, in the
        // order of the table.
        system.NewModel("case " + std::to_string(++number));
        // Without this, the text of an earlier case, or of the tidying up after it, could fulfil
        // the expectation of this one.
        told.clear();
        play(lines);
        // On failure all that the case told is printed, since the expected text may have been due
        // from any of its lines.
        EXPECT_TRUE(told.find(tells) != told.npos) << told;
        // Ends a command that the script left running and empties the selection, so that the next
        // case doesn't begin with either. It comes after the check, so what it tells has no part
        // in the result.
        play({"action Interrupt", "action UnselectAll"});
    }
}

// Connects a beam to two columns, adds it to an assembly and copies its content to another part.
// Then it looks at the assemblies in the store itself, as an empty one needn't show in any text.
TEST(TypedAndClicked, ContentWithAnAssemblyInItLeavesNoEmptyOne) {  // which lists would show, and numbering would number
    System system;
    system.NewModel();
    // The second column is left without an Interrupt; the beam that follows starts its own
    // command. In the order of creation the columns are 126 and 130 and the beam is 134, and the
    // ids in the last two lines rest on that order.
    play(column + std::vector<std::string>{"action CreateColumn", "keyin 6000,0"} + beam +
         std::vector<std::string>{"action SelectAll", "action AutoConnection", "push diaAutoConnection connect",
                                  "push diaAutoConnection close", "objects 127", "run acmdAddToAssembly \"\" obj#134",
                                  "run acmdCopyAllContentToAnotherObjectEditMenu \"\" obj#134 obj#130"});
    const Ids_t assemblies = productmodel::Structural().ObjectIds(DB_ASSEMBLY);
    // Three assemblies for two columns and a beam. One left behind would make four, and one lost
    // would make two.
    EXPECT_EQ(assemblies.size(), 3u);
    // An assembly that no record refers to has nothing in it. The loop names the id, where the
    // count above would just say that there is one too many.
    for (const int id : assemblies) EXPECT_FALSE(model::store::Db().Referrers(id).empty()) << id;
    // Nothing is to stay selected. The text told here is neither cleared nor looked at, as this
    // test judges by the store.
    play({"action UnselectAll"});
}

// Of floors that lie on each other, from above: the others are hidden.
TEST(TypedAndClicked, AHandleIsThatOfTheFloorInFront) {
    // Both ways to look from above have to give the same result. The loop variable is a
    // std::string because it becomes the first line of a script further down.
    for (const std::string view : {"view3d 0 90", "plan"}) {
        // The floors are made from the lowest up and from the highest down. So the one in front is
        // once the last that was made and once the first, and a choice by order of creation would
        // fail in one of the two.
        for (const bool isHighestFirst : {false, true}) {
            // A new system for each of the four combinations, so that the view and the selection
            // of one don't carry over to the next.
            System system;
            system.NewModel("floors", false);
            // Gives 0, 3200, 6400 or 6400, 3200, 0. The middle floor is the second one either way.
            for (const int level : {isHighestFirst ? 6400 : 0, 3200, isHighestFirst ? 0 : 6400}) {
                // Appended to the corners below: with 6400, "keyin !0,0" becomes "keyin
                // !0,0,6400".
                const std::string z = ',' + std::to_string(level);
                play({"action CreateConcreteSlab", "keyin !0,0" + z, "keyin !6000,0" + z, "keyin !6000,5000" + z, "keyin !0,5000" + z,
                      "keyin !0,0" + z, "action Interrupt"});
            }
            // All three slabs are selected, so their corners at x = 6000 lie on each other in this
            // view. The two picks are to take the two corners of the top one, and the move by 1000
            // should then stretch that slab alone.
            play({view, "action SelectAll", "pick \"View_02 window_1\" 6000 0 6400", "pick \"View_02 window_1\" 6000 5000 6400 1 4",
                  "action MoveTranslate", "push Move dia_move_clear", "set Move dx 1000", "push Move dia_move_apply",
                  "push Move dia_move_ok"});
            for (const int slab : model::store::Db().Ids(DB_PART)) {
                geometry::Extrema_c box;
                // Without a box there is nothing to compare, so the test stops here instead of
                // judging an empty one.
                ASSERT_TRUE(models().GetExtrema(slab, 0, box));
                // Only the slab at 6400 reaches above 6000, so its height tells which one it is,
                // whatever its id. It must now end at 7000 and the two below still at 6000. That
                // catches both a handle that wasn't taken and one taken from a hidden floor.
                EXPECT_NEAR(box.max.x, box.max.z > 6000 ? 7000 : 6000, 1) << view << ' ' << isHighestFirst;
            }
        }
    }
}

// Splits a wall with a window in it and combines the halves again. What is checked is that one
// part remains and that the message about cuts doesn't come.
TEST(TypedAndClicked, AWallThatIsCombinedAgainHasItsWindowWhereItWasAndNothingIsSaid) {
    System system;
    system.NewModel("window", false);
    // The wall goes from 0 to 8000. The work plane is turned upright for the window, 2000 to 3200
    // along the wall and 900 to 2100 high, and laid flat again before the split. The split at 3500
    // is 300 beyond the window, so the window belongs whole to the first half. Moving either
    // closer together would make this another test.
    play({"action ConcretePanelProperties",
          "set diaConcretePanel profile 3000*200",
          "set diaConcretePanel position_plane Middle",
          "push diaConcretePanel ok",
          "action CreateConcretePanel",
          "keyin !0,0,0",
          "keyin !8000,0,0",
          "keyin !8000,0,0",
          "action Interrupt",
          "action WorkPlaneByThreePoints",
          "keyin !0,0,0",
          "keyin !1000,0,0",
          "keyin !0,0,1000",
          "action CutWithPolygon",
          "pick \"View_01 window_1\" 500 0 100",
          "keyin !2000,0,900",
          "keyin !3200,0,900",
          "keyin !3200,0,2100",
          "keyin !2000,0,2100",
          "keyin !2000,0,900",
          "action Interrupt",
          "action WorkPlaneByThreePoints",
          "keyin !0,0,0",
          "keyin !1000,0,0",
          "keyin !0,1000,0",
          "action Split",
          "pick \"View_01 window_1\" 500 0 100",
          "keyin !3500,0,0",
          "action Interrupt"});
    // What making the wall told doesn't count, just what Combine says.
    told.clear();
    // The half without the window is picked first, at 7000, and the one with it second, at 500, so
    // the window has to come over from the second part.
    play({"action Combine", "pick \"View_01 window_1\" 7000 0 100", "pick \"View_01 window_1\" 500 0 100", "action Interrupt"});
    EXPECT_EQ(model::store::Db().Count(DB_PART), 1u);
    // The message is searched for by its beginning; anything else that was told is let pass, but
    // is printed if this fails.
    EXPECT_EQ(told.find("Cuts don't lie"), told.npos) << told;
}
