// Sheets that are there when marks, sizes and floors change: what they show stays right, and the list tells what doesn't.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <set>
#include <sstream>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "base/kit/fenestra_interface.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "plana/classes/view.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/presentation.h"
#include "plana/records/list_entry.h"
#include "plana/records/objects.h"
#include "support/steps.h"
#include "support/told.h"

namespace {

// Runs the modelling program through scripted dialog steps and checks how drawings and their marks
// follow when the model changes after sheets or NC files have been made. A typical test builds
// parts, numbers them, makes sheets or NC files, changes the model and numbers again. It then
// reads the open drawing through All(), or the text that a step or the status bar tells.
// GetObjectIds and Views() are read from the drawing that is open, so Open has to come before
// them. Marks and warnings depend on numbering, so a change is numbered before its effect is
// checked.
class LateMarks : public Steps {
protected:
    static drawings::Drawings_i& All() { return *drawings::Drawings_i::Get(); }
    // Asks the model afresh at each call, so parts that were added since are included. The tests
    // index the result in the order of creation: front() is the first part drawn, back() the last.
    static std::vector<int> Parts() { return productmodel::Structural().ObjectIds(DB_PART); }
    // Gives one script step as text, so that it fits both into the list for Do and, joined with
    // line breaks, into the single script for Told.
    static std::string Select(int part) { return "objects " + std::to_string(part); }

    // Changes the assembly prefix of all parts at once. The prefix field is switched on after
    // all_values has been pushed, so the order of these steps matters. Numbering comes last,
    // because the new prefix shows in the marks only after it.
    static void TakePrefix(const std::string& prefix) {
        Do({"action SelectAll", "action PartProperties", "push part_attrib all_values", "set part_attrib assembly_prefix_enable 1",
            "set part_attrib assembly_number_prefix " + prefix, "push part_attrib modify", "push part_attrib cancel",
            "action NumberModified"});
    }
    // Numbers first so that the marks have text when the drawing is made, then creates the grid
    // views, from which one is picked by name. The name must match the list exactly, such as "PLAN
    // +3600". The scale goes into the view properties before the drawing is created.
    static void DrawGridView(const std::string& view, int scale = 100) {
        Do({"action NumberModified", "action GridViews", "push dia_grid_views_dialog grid_views_create",
            "push dia_grid_views_dialog grid_views_cancel", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view",
            "set gdv_dial gr_dv_main_scale " + std::to_string(scale), "push gdv_dial ok", "push gdraw_dial ok", "action CreateGADrawing",
            "select \"Create GA-drawing\" dia_view_name_list \"" + view + '"', "push \"Create GA-drawing\" create"});
    }
    // Works on all rows of the drawing list and opens none of them; a test that wants to look at a
    // result calls Open afterwards.
    static void Update() {
        Do({"action DrawingList", "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update"});
    }
    // The row is put into the script as it is: a number counts rows, while a name has to bring its
    // own quotes, as "[W\1]" does further down.
    static void Open(const std::string& row) { Do({"action DrawingList", "activate Drawing_selection dia_draw_select_list " + row}); }

    // Keeps the order of GetViews, on which tests rely when they index the result. A view whose
    // record can't be read is left out, so tests check the size before they index.
    static std::vector<drView_s> Views() {
        std::vector<drView_s> views;
        for (const int id : All().GetViews())
            if (drView_s view; All().ReadRecord(id, view)) views.push_back(view);
        return views;
    }
};

using Box_t = decltype(grprGetExtrema(std::declval<const grprPrimitive_c&>()));
// Builds the graphics of the objects of one type in the open drawing and gives a box for each
// primitive of class Piece_t, not one for each object: a mark with two texts gives two boxes. By
// default these are the words; with grprSymbolPrimitive_ci they are the signs. An object without a
// presentation adds nothing, so the result can be empty.
template <class Piece_t = grprTextPrimitive_ci>
std::vector<Box_t> figuresOf(int type) {
    std::vector<Box_t> boxes;
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    for (const int id : all.GetObjectIds(type))
        if (const auto tree = all.CreatePresentation(*all.GetObjectById(id)))
            grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                if (dynamic_cast<const Piece_t*>(&piece)) boxes.push_back(grprGetExtrema(piece));
            });
    return boxes;
}

}  // namespace

// The second beam meets the first at 3000, the middle of its 6000, and gets a fin plate there. The
// first is drawn with its light profile and then becomes HEB600, so the section has to grow with
// the update.
TEST_F(LateMarks, LeaveTheSectionOfAHeavierGirderWhole) {
    Do({"run acmd_create_part_by_two_points beam pos#0:0:3600;0:6000:3600",
        "run acmd_create_part_by_two_points beam pos#0:3000:3600;6000:3000:3600", "action SelectAll", "action AutoConnection",
        "set diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"", "push diaAutoConnection connect",
        "push diaAutoConnection close", "action NumberModified"});
    const std::string girder = Select(Parts().front());
    Do({girder, "action CreateAssemblyDrawings", girder, "action PartProperties", "set part_attrib profile HEB600",
        "push part_attrib modify", "push part_attrib cancel", "action NumberModified"});
    Update();
    Open("1");
    const std::vector<drView_s> views = Views();
    // Stops here if there is no section, because the iterator is dereferenced below.
    const auto section = std::ranges::find(views, int(GR_V_SECTION), [](const drView_s& view) { return int(view.view_type); });
    ASSERT_NE(section, views.end());
    // An HEB600 is 600 high and 300 wide. A box that had kept the size of the lighter profile
    // would cut it; one that fits is larger than 600 by 300, as the fin plate stands out at the
    // side.
    EXPECT_GT(section->box.max.y - section->box.min.y, 600);
    EXPECT_GT(section->box.max.x - section->box.min.x, 300) << "both flanges, and the plate beside them";
}

// Four columns and three beams between them make seven marks in a row on the plan. The longer
// prefix then makes all of them wider, so places that were free before may no longer do.
TEST_F(LateMarks, AreNamedOnAnIssuedPlanAndFindRoomWhenItIsUpdated) {
    Do({"action ColumnProperties",
        "set column_attrib profile HEA260",
        "set column_attrib assembly_number_prefix C",
        "set column_attrib top 3800",
        "push column_attrib ok",
        "action CreateColumn",
        "keyin 0,10000",
        "keyin 3500,10000",
        "keyin 7000,10000",
        "keyin 10500,10000",
        "action PartProperties",
        "set part_attrib profile IPE200",
        "set part_attrib assembly_number_prefix B",
        "push part_attrib ok",
        "action CreateBeam",
        "keyin 0,10000,3400",
        "keyin 3500,10000,3400",
        "keyin 3500,10000,3400",
        "keyin 7000,10000,3400",
        "keyin 7000,10000,3400",
        "keyin 10500,10000,3400",
        "action Interrupt"});
    DrawGridView("PLAN +3600");
    // Frozen, issued and locked: the sheet keeps its old content while the model changes, and the
    // list still has to tell that it is out of date.
    Do({"action DrawingList", "push Drawing_selection select_all", "action FreezeDrawing", "action IssueDrawing", "action LockDrawing"});
    const int plan = All().GetAllDrawingIds().front();
    // Checked before the change too, so that the flag found afterwards can only come from the new
    // prefix.
    ASSERT_FALSE(All().GetDrawingStatus(plan) & drawings::STATUS_CHANGED_AFTER_ISSUE);
    TakePrefix("FW-ST");
    EXPECT_TRUE(All().GetDrawingStatus(plan) & drawings::STATUS_CHANGED_AFTER_ISSUE);

    // The drawing list is still open from the steps that issued the sheet, so its rows can be
    // selected directly. Lock and freeze are taken off before the update, so that the sheet can
    // take the new marks.
    Do({"push Drawing_selection select_all", "action UnlockDrawing", "action UnfreezeDrawing"});
    Update();
    Open("1");
    const auto marks = figuresOf(GR_O_MARK);
    ASSERT_GE(marks.size(), 7u);
    // Compares each pair of texts once. The comparisons are strict, so boxes that merely touch
    // pass: with one from 0 to 10 and the next from 10 to 20, 10 < 10 is false and nothing
    // overlaps.
    for (size_t i = 0; i < marks.size(); ++i)
        for (size_t j = 0; j < i; ++j)
            EXPECT_FALSE(marks[i].min.x < marks[j].max.x && marks[j].min.x < marks[i].max.x && marks[i].min.y < marks[j].max.y &&
                         marks[j].min.y < marks[i].max.y)
                << "at " << marks[i].min.x << ' ' << marks[i].min.y;
}

// Grid coordinates are typed as distances from line to line: "0 3800 3200" gives levels at 0, 3800
// and 7000, and 7000 is also the top of the columns and of the upper beam. Beams, slab and levels
// together give the elevation many dimensions near the column's mark.
TEST_F(LateMarks, HaveTheirSignBesideTheFiguresOfDimensions) {
    Do({"action SelectAll",
        "action CreateGrid",
        "set dia_grid_dialog dia_grid_zcoord \"0 3800 3200\"",
        "answer \"New coordinates\" 1",
        "push dia_grid_dialog grid_modify",
        "push dia_grid_dialog grid_close",
        "action ColumnProperties",
        "set column_attrib profile HEA320",
        "set column_attrib top 7000",
        "push column_attrib ok",
        "action CreateColumn",
        "keyin 0,0",
        "keyin 6000,0",
        "action PartProperties",
        "set part_attrib profile IPE400",
        "push part_attrib ok",
        "action CreateBeam",
        "keyin 0,0,3600",
        "keyin 6000,0,3600",
        "keyin 0,0,7000",
        "keyin 6000,0,7000",
        "action Interrupt",
        "action ConcreteSlabProperties",
        "set diaConcreteSlab profile 200",
        "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok",
        "action CreateConcreteSlab",
        "keyin 0,0,3800",
        "keyin 6000,0,3800",
        "keyin 6000,3000,3800",
        "keyin 0,3000,3800",
        "keyin 0,0,3800",
        "action Interrupt"});
    DrawGridView("GRID A");
    // One of the two columns gets another prefix. Its mark alone changes, so a single sign is
    // expected below.
    Do({Select(Parts().front()), "action ColumnProperties", "set column_attrib assembly_number_prefix C", "push column_attrib modify",
        "push column_attrib cancel", "action NumberModified"});
    Update();
    Open("1");
    const std::vector<Box_t> signs = figuresOf<grprSymbolPrimitive_ci>(GR_O_MARK);
    // An assertion that ends the test, as signs.front() needs an element.
    ASSERT_EQ(signs.size(), 1u);
    for (const Box_t& figure : figuresOf(GR_O_DIMENSION)) EXPECT_FALSE(figure.Overlaps(signs.front()));
}

// The pads are 1300 wide and stand 5000 apart, so each reaches 650 to either side. The strips fill
// the gaps, from 650 to 4350 and from 5650 to 9350. They run upright on the plan, and so do their
// words. A point that is given twice ends a strip.
TEST_F(LateMarks, HaveTheirSignBeforeUprightWordsAndTheGridKeepsItsLabelsClear) {
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 1300*1300", "push diaConcretePadFooting ok",
        "action CreatePadFooting", "keyin 0,0", "keyin 0,5000", "keyin 0,10000", "action Interrupt", "action StripFootingProperties",
        "set diaConcreteStripFooting position_depth Behind", "push diaConcreteStripFooting ok", "action CreateStripFooting",
        "keyin -350,650,0", "keyin -350,4350,0", "keyin -350,4350,0", "keyin -350,5650,0", "keyin -350,9350,0", "keyin -350,9350,0",
        "action Interrupt"});
    DrawGridView("PLAN +0", 75);
    // Takes the leftmost text of the dimensions and the leftmost text of the grid lines, and gives
    // the gap from the right edge of the label to the left edge of the figure. With a label from
    // 10 to 18 and a figure that starts at 25 it is 7. Both kinds of text have to be on the open
    // sheet, since the minimum of an empty range is undefined.
    const auto roomOfLabels = [] {  // on the left, up to the outermost dimension
        const auto left = [](const Box_t& box) { return box.min.x; };
        return std::ranges::min(figuresOf(GR_O_DIMENSION), {}, left).min.x - std::ranges::min(figuresOf(GR_O_GRID_LINE), {}, left).max.x;
    };
    Open("1");
    const double room = roomOfLabels();
    // Moves the grid lines to 0, 5600, 10600 and 15600, with the magnetic switch on so that the
    // footings go along. The drawing is closed first and updated from the list afterwards.
    Do({"action CloseDrawing", "action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1",
        "set dia_grid_dialog dia_grid_ycoord \"0 5600 2*5000\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
        "push dia_grid_dialog grid_close", "action NumberModified"});
    Update();
    Open("1");
    // The labels keep their distance from the dimensions within half a unit of the sheet, although
    // the plan has become longer.
    EXPECT_NEAR(roomOfLabels(), room, 0.5);
    const std::vector<Box_t> signs = figuresOf<grprSymbolPrimitive_ci>(GR_O_MARK);
    ASSERT_EQ(signs.size(), 1u);
    for (const Box_t& words : figuresOf(GR_O_MARK)) EXPECT_FALSE(words.Overlaps(signs.front()));
}

// The beams are 6000, 5000 and 5000 long, which makes two marks. The 6000 beam is copied, then the
// end of the original is moved by -1000, so that it equals the two others. From then on only the
// copy is as its sheet shows, and the sheet has to follow the copy.
TEST_F(LateMarks, KeepTheDrawingOfAGirderWhoseCopyHasItsMark) {
    Do({"action PartProperties", "set part_attrib assembly_number_prefix G", "push part_attrib ok", "action CreateBeam", "keyin 0,0,3600",
        "keyin 6000,0,3600", "keyin 0,5000,3600", "keyin 5000,5000,3600", "keyin 0,10000,3600", "keyin 5000,10000,3600", "action Interrupt",
        "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings"});
    const std::string first = Select(Parts().front());
    Do({first, "action CopyTranslate", "push Copy dia_copy_clear", "set Copy dy 15000", "push Copy dia_copy_apply", "push Copy dia_copy_ok",
        "plan", first, "pick \"View_02 window_1\" 6000 0 3600", "action MoveTranslate", "set Move dx -1000", "push Move dia_move_apply",
        "push Move dia_move_ok", "action NumberModified"});
    // A new prefix for all makes it visible whether both sheets are still tied to existing
    // assemblies: they can be renamed to H only through them.
    TakePrefix("H");
    Update();
    std::set<std::string> names;
    for (const int id : All().GetAllDrawingIds()) {
        db_drawing_c_tag entry;
        ASSERT_TRUE(All().ReadDrawingEntry(id, entry));
        // Keeps the part of the key from the bracket on, as in [H\1]. A key without a bracket
        // would make substr throw.
        names.insert(entry.key.substr(entry.key.find('[')));
    }
    EXPECT_EQ(names, (std::set<std::string>{"[H\\1]", "[H\\2]"}));
}

// Both beams get the same new profile, but each way of numbering is started for the first one
// alone. The second must not be left behind with another mark.
TEST_F(LateMarks, StayOnEqualPartsThatHaveChangedAlikeThoughOnlyTheOneThatIsAskedForIsNumbered) {
    Do({"action CreateBeam", "keyin 0,0,0", "keyin 6000,0,0", "keyin 0,3000,0", "keyin 6000,3000,0", "action Interrupt",
        "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings"});
    // The step that confirms the numbering dialog. Two of the doors need it, as they come upon
    // parts that aren't numbered yet; NumberSelected numbers by itself.
    const std::string first = Select(Parts()[0]), number = "push run_numbering_selected numbering_run";
    const struct {
        const char* profile;
        std::vector<std::string> door;
    } doors[] = {
        {"HEA340", {first, "action CreateNCFiles", "push diaNCFilesDialog create", number, "push diaNCFilesDialog close"}},
        {"HEA360", {first, "action NumberSelected"}},
        {"HEA400", {"action DrawingList", "activate Drawing_selection dia_draw_select_list 1", number}},
    };
    // The passes build on each other. Each sets a profile that differs from the one before, so
    // there is a real change to number every time. The selection is cleared before the door is
    // tried, so that the door works with the part it names itself.
    for (const auto& [profile, door] : doors) {
        Do({"action SelectAll", "action PartProperties", "set part_attrib profile " + std::string(profile), "push part_attrib modify",
            "push part_attrib cancel", "action UnselectAll"});
        Do(door);
        for (const int part : Parts()) EXPECT_EQ(All().GetPositionText(part, 2), "P\\1") << profile;
    }
    // Holds because the last door activates a row of the drawing list: after the numbering it must
    // go on and open the sheet.
    EXPECT_FALSE(Views().empty()) << "the drawing opens";
}

// The first of two beams is copied and gets as long as the second, after both have changed since they were drawn.
TEST_F(LateMarks, OfAnAssemblyThatIsAsOnItsIssuedSheetAgainAreNotNamed) {
    const auto plate = [](const std::string& profile, const std::string& x) {
        Do({"action PartProperties", "set part_attrib profile " + profile, "push part_attrib ok", "action CreateBeam", "keyin " + x + ",0",
            "keyin " + x + ",200", "action Interrupt"});
    };
    plate("PL10*80", "0");
    plate("HEA100", "55");
    plate("PL10*80", "1000");
    const std::vector<int> parts = Parts();
    Do({"run acmd_create_welding \"\" obj#" + std::to_string(parts.at(1)) + " obj#" + std::to_string(parts[0]), "action NumberModified",
        "action SelectAll", "action CreateAssemblyDrawings", "action DrawingList", "push Drawing_selection select_all",
        "action IssueDrawing", "close Drawing_selection"});
    // Loads the present values of the part before it sets the profile, so that nothing else is
    // modified. It changes the welded plate alone and returns all that the steps tell, up to the
    // numbering.
    const auto thicken = [&](const std::string& profile) {
        return Told(Select(parts[0]) + "\naction PartProperties\npush part_attrib get\nset part_attrib profile " + profile +
                    "\npush part_attrib modify\npush part_attrib cancel\naction NumberModified");
    };
    EXPECT_NE(thicken("PL12*80").find("still called as before"), std::string::npos);
    // NC files are written while the plate is 12 thick. The last output then differs from the
    // issued sheets, and going back to 10 must still be recognised as what the sheets show.
    Do({"action SelectAll", "action CreateNCFiles", "push diaNCFilesDialog create", "push diaNCFilesDialog close"});
    EXPECT_EQ(thicken("PL10*80").find("Something else than on issued drawings"), std::string::npos);
}

// A channel with two holes in a flange, and a plate with two: the workshop goes on making them. Of an angle that is drilled near one end it
// needs the other hand.
TEST_F(LateMarks, OfPiecesThatEqualTheirMirrorImageAreNotNamedWhenTheyAreMirrored) {
    const auto bar = [](const std::string& profile, const std::string& prefix, const std::string& y, const std::string& length) {
        Do({"action PartProperties", "set part_attrib profile " + profile, "set part_attrib part_number_prefix " + prefix,
            "set part_attrib position_plane left", "push part_attrib ok", "action CreateBeam", "keyin 0," + y, "keyin " + length + ',' + y,
            "action Interrupt"});
    };
    // Picks the piece to be bolted, ends that choice with the second pick, and gives two points
    // for the line along which the bolts are set out.
    const auto drill = [](const std::string& x, const std::string& y) {
        Do({"action CreateBolts", "pick \"View_01 window_1\" " + x + ' ' + y + " 0", "pick \"View_01 window_1\" 0 0 0 2", "keyin 0," + y,
            "keyin 400," + y, "action Interrupt"});
    };
    bar("UPN200", "CH", "0", "400");
    bar("L100*100*10", "HAND", "2000", "900");
    Do({"action ContourPlateProperties", "set contour_plate_dialog part_number_prefix MP", "push contour_plate_dialog ok",
        "action CreateContourPlate", "keyin 0,1000", "keyin 400,1000", "keyin 400,1200", "keyin 0,1200", "keyin 0,1000", "action Interrupt",
        "action BoltProperties", "set screw_attrib sp_size 12", "set screw_attrib sp_distx 200", "set screw_attrib sp_disty 0",
        "set screw_attrib sp_dx1 100", "set screw_attrib sp_bolt 1", "push screw_attrib ok"});
    drill("200", "37");
    drill("200", "1050");
    drill("200", "2050");
    // Writes the files and returns what the status bar says about them, copied into a string
    // before later steps can replace it.
    const auto write = [] {
        Do({"action CreateNCFiles", "set diaNCFilesDialog PartsOption 0", "push diaNCFilesDialog create", "push diaNCFilesDialog close"});
        return std::string(daf_getstatusbartext("main_frame", "status_text_1"));
    };
    Do({"action NumberModified", "action SelectAll", "action CreateSinglePartDrawings"});
    // The result isn't looked at. This first run leaves the files with which the second one is
    // compared.
    write();
    // Mirrors everything about the line x = 3000 and removes no originals from the comparison:
    // drawings and files were made for the unmirrored pieces. A\2 is the angle as an assembly,
    // HAND\1 the same angle as a part.
    const std::string told = Told(
        "action SelectAll\naction MoveMirror\nkeyin 3000,0\nkeyin 3000,1000\npush Move/mirror dia_move_mirror_apply\n"
        "push Move/mirror dia_move_mirror_ok\naction NumberModified");
    EXPECT_NE(told.find("still called as before: A\\2, HAND\\1"), std::string::npos) << told;
    const std::string written = write();
    // The full stop after the file name belongs to the check: the list ends there, so the files of
    // the channel and the plate aren't in it.
    EXPECT_NE(written.find("Not the same as before: HAND_1.nc1. "), std::string::npos) << written;
}

// A channel with a lug near one end, of which only the whole has a sheet.
TEST_F(LateMarks, OfThePartsOfAMirroredAssemblyAreNotNamedWithIt) {
    Do({"action PartProperties", "set part_attrib profile UPN200", "push part_attrib ok", "action CreateBeam", "keyin 0,0", "keyin 1000,0",
        "action ContourPlateProperties", "push contour_plate_dialog ok", "action CreateContourPlate", "keyin 100,100", "keyin 200,100",
        "keyin 200,200", "keyin 100,150", "keyin 100,100", "action Interrupt"});
    const std::vector<int> parts = Parts();
    Do({"run acmd_create_welding \"\" obj#" + std::to_string(parts.at(0)) + " obj#" + std::to_string(parts.at(1)), "action NumberModified",
        "action SelectAll", "action CreateAssemblyDrawings"});
    const std::string told = Told(
        "action SelectAll\naction MoveMirror\nkeyin 3000,0\nkeyin 3000,1000\npush Move/mirror dia_move_mirror_apply\n"
        "push Move/mirror dia_move_mirror_ok\naction NumberModified");
    EXPECT_NE(told.find("still called as before: A\\1"), std::string::npos) << told;
    // Searches for the prefix with its backslash, so that no part mark of this prefix may appear
    // anywhere in the text, whatever its number.
    EXPECT_EQ(told.find("P\\"), std::string::npos) << told;
}

// What has gone out stays where it is, though the model is left without saving.
TEST_F(LateMarks, OfIssuedPiecesAreKnownToAnEarlierStateOfTheModel) {
    // Changes the column that was created last, numbers it and returns what is told. Its present
    // values are loaded first, so that the profile is the one difference.
    const auto changeTo = [](const std::string& profile) {
        return Told(Select(Parts().back()) + "\naction ColumnProperties\npush column_attrib get\nset column_attrib profile " + profile +
                    "\npush column_attrib modify\npush column_attrib cancel\naction NumberModified");
    };
    const std::pair<const char*, std::vector<std::string>> doors[] = {
        {"nc", {"action CreateNCFiles", "push diaNCFilesDialog create", "push diaNCFilesDialog close"}},
        {"drawings",
         {"action SelectAll", "action CreateSinglePartDrawings", "action DrawingList", "push Drawing_selection select_all",
          "action IssueDrawing", "close Drawing_selection"}}};
    for (const auto& [model, door] : doors) {
        system.NewModel(model);
        Do({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt", "action NumberModified"});
        // The state to which both later openings go back; it has to be saved before the change.
        ASSERT_TRUE(system.SaveModel());
        changeTo("HEA300");
        Do(door);
        ASSERT_TRUE(system.OpenModel(model));
        // P\2 has gone out as HEA300, so giving that mark to an HEB200 must be told, with the
        // profile it had.
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "P\\2 (HEA300", changeTo("HEB200")) << model;
        // Opened once more, because the check before has left the column as HEB200. From the saved
        // state, HEA300 is the very piece that went out, so there is nothing to warn of.
        ASSERT_TRUE(system.OpenModel(model));
        EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "on issued drawings", changeTo("HEA300")) << model;
    }
}

// Two beams of 4000 and 6000 have a part sheet and an assembly sheet each. After a new profile for
// both, the first is copied and its original is stretched by 2000 to 6000. The mark ending in 1
// now belongs to the copy, and its sheets must still show 4000; a sheet that stayed with the
// original would show 6000.
TEST_F(LateMarks, StayOnSheetsThatShowWhatHasThemNow) {
    Do({"action CreateBeam", "keyin 0,0,3000", "keyin 4000,0,3000", "keyin 0,2000,3000", "keyin 6000,2000,3000", "action Interrupt",
        "action NumberModified", "action SelectAll", "action CreateSinglePartDrawings", "action CreateAssemblyDrawings",
        "action PartProperties", "push part_attrib all_values", "set part_attrib profile_enable 1", "set part_attrib profile HEA200",
        "push part_attrib modify", "push part_attrib cancel", "action NumberModified"});
    const std::string first = Select(Parts().front());
    Do({first, "action CopyTranslate", "push Copy dia_copy_clear", "set Copy dy 5000", "push Copy dia_copy_apply", "push Copy dia_copy_ok",
        "plan", first, "pick \"View_02 window_1\" 4000 0 3000", "action MoveTranslate", "set Move dx 2000", "push Move dia_move_apply",
        "push Move dia_move_ok", "action NumberModified"});
    Update();
    // Two beams with two kinds of sheet make four rows. The order doesn't matter, because the name
    // of the open drawing decides what is expected.
    for (const char* const row : {"1", "2", "3", "4"}) {
        Open(row);
        std::string told;
        for (const int id : All().GetObjectIds(GR_O_MARK))
            if (drMark_s mark; All().ReadRecord(id, mark)) told += mark.shown;
        std::set<int> lengths;
        // Collects the lengths that the dimensions tell, rounded to whole numbers, so that tiny
        // differences in the geometry don't count.
        for (const int id : All().GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s d; All().ReadRecord(id, d)) lengths.insert(int(std::lround(drToldLength(d))));
        const bool isFirst = All().GetDrawingDatabaseName().ends_with("\\1]");
        EXPECT_PRED_FORMAT2(testing::IsSubstring, isFirst ? "P\\1" : "P\\2", told) << All().GetDrawingDatabaseName();
        EXPECT_TRUE(lengths.contains(isFirst ? 4000 : 6000)) << All().GetDrawingDatabaseName();
    }
}

// A joist connects two girders at x = 3000. When the grid goes from 6000 to 6600 the girders grow,
// while the connection plates just move. The drawn girder is expected to be named as changed, but
// nothing may count as a new piece without a drawing.
TEST_F(LateMarks, AreNotNewOnPlatesThatHaveOnlyMovedWithTheGrid) {
    Do({"run acmd_create_part_by_two_points beam pos#0:0:3600;6000:0:3600",
        "run acmd_create_part_by_two_points beam pos#0:5000:3600;6000:5000:3600",
        "run acmd_create_part_by_two_points beam pos#3000:0:3600;3000:5000:3600"});
    const int drawn = Parts().front();
    // The magnetic switch is applied with a grid_modify of its own, before the second one moves
    // the line.
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
        "action NumberModified", Select(drawn), "action CreateSinglePartDrawings", "action SelectAll", "action CreateGrid",
        "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify", "set dia_grid_dialog dia_grid_xcoord \"0 6600\"",
        "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "action NumberModified"});
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_NE(told.find("still called as before"), std::string::npos) << told;
    EXPECT_EQ(told.find("No drawing yet"), std::string::npos) << told;
}

// Purlins lie on two curved beams. Moving the last grid line from 12000 to 13200 changes the
// curve, but the purlins stay the same pieces as in their NC files.
TEST_F(LateMarks, AreNotNamedOnPurlinsThatTheirNCFileStillMakes) {  // though the arch under them has become flatter
    const auto typeBays = [](const std::string& bays, const std::string& question) {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"0 6000\"",
            "set dia_grid_dialog dia_grid_ycoord \"" + bays + '"', "set dia_grid_dialog dia_grid_zcoord \"0 4500 3500\"",
            "set dia_grid_dialog chkbutMagnetic_1 1", "answer \"" + question + "\" 1", "push dia_grid_dialog grid_modify",
            "push dia_grid_dialog grid_close"});
    };
    typeBays("0 2*6000", "New coordinates");
    Do({"action FitWorkArea", "action PartProperties", "set part_attrib profile IPE330", "set part_attrib position_depth Middle",
        "push part_attrib ok", "action CreateCurvedBeam", "keyin 0,0,4500", "keyin 0,6000,6000", "keyin 0,12000,4500", "keyin 6000,0,4500",
        "keyin 6000,6000,6000", "keyin 6000,12000,4500", "action Interrupt"});
    // The arch rises 1500 over 12000, so its radius is (6000² + 1500²) / 3000 = 12750. The
    // purlins' axes lie 235 further out, half of the 330 of the arch and half of their own 140:
    // 6000 + 235 = 6235 at the crown. At 14 degrees, 12985 * sin 14° = 3141.36 gives 6000 -
    // 3141.36 = 2858.64. Each purlin is turned to stand square on the curve.
    for (const auto& [turn, place] : {std::pair("14", "2858.64:5849.29"), {"0", "6000:6235"}, {"-14", "9141.36:5849.29"}})
        Do({"action PartProperties", "set part_attrib profile IPE140", std::string("set part_attrib value_rotation ") + turn,
            "push part_attrib ok", std::string("run acmd_create_part_by_two_points beam pos#0:") + place + ";6000:" + place});
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
        "action NumberModified", "action CreateNCFiles", "set diaNCFilesDialog PartsOption 0", "expect \"Not everything\"",
        "push diaNCFilesDialog create", "push diaNCFilesDialog close"});
    typeBays("0 6000 7200", "New coordinates");
    Do({"action SelectAll", "action NumberModified"});
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    // P\2 must not appear at all, while P\1 followed by the arrow shows that the changed piece has
    // got another mark, so the numbering did have something to tell.
    EXPECT_EQ(told.find("P\\2"), std::string::npos) << told;
    EXPECT_NE(told.find("P\\1 → "), std::string::npos) << told;
    // The properties keep the rotation of the last purlin, -14, and would turn beams that are
    // created later.
    Do({"action PartProperties", "set part_attrib value_rotation 0", "push part_attrib ok"});
}

// The floor is L-shaped: 5000 deep along its length, and 12000 deep only between x = 24000 and
// 30000. The column at 6000,10000 stands outside it. A section at the column's depth therefore
// cuts the floor at the far end, and a detail round the column has nothing of it to point to.
TEST_F(LateMarks, PointToAFloorOnlyWhereASectionCutsIt) {
    Do({"action CreateConcreteSlab", "keyin 0,0,3600", "keyin 30000,0,3600", "keyin 30000,12000,3600", "keyin 24000,12000,3600",
        "keyin 24000,5000,3600", "keyin 0,5000,3600", "keyin 0,0,3600", "action CreateColumn", "keyin 6000,10000", "action Interrupt"});
    const int slab = Parts().front();
    DrawGridView("GRID C");
    Open("1");
    Do({"action DetailView", "pick \"View_10 window_1\" 70.1 250.3 0", "pick \"View_10 window_1\" 78 250.3 0",
        "pick \"View_10 window_1\" 85 262 0", "pick \"View_10 window_1\" 190 90 0", "action Interrupt"});
    const std::vector<drView_s> views = Views();
    ASSERT_EQ(views.size(), 2u);
    std::vector<double> marked;  // along the building
    for (const int id : All().GetObjectIds(GR_O_MARK)) {
        drMark_s mark;
        // Leaves out the marks of other parts, such as the column's.
        if (!All().ReadRecord(id, mark) || mark.model != slab) continue;
        const auto view = std::ranges::find(views, mark.view, &drView_s::world);
        // Turns the place of the mark from the view back into the model. The difference of xPoint
        // and origin gives the direction of the view's x axis, 1 or -1 along the building, so the
        // result is right from whichever side the section looks.
        marked.push_back(view->system.origin.x + mark.base.point.x * (view->system.xPoint.x - view->system.origin.x));
    }
    ASSERT_EQ(marked.size(), 1u) << "the detail of the column shows nothing of the floor";
    EXPECT_GT(marked.front(), 24000);
}

// The rails of the window lie at 900 and 3400 with their axes in the middle of an 80 high tube.
// The plan at 3600 shows the upper one, whose top is 3400 + 40 = 3440, told as +3.440.
TEST_F(LateMarks, OfAWindowTellTheLevelOfTheRailThatThePlanShows) {
    const auto draw = [](const char* ends) { Do({std::string("run acmd_create_part_by_two_points beam pos#") + ends}); };
    for (const char* girder : {"0:0:3600;6000:0:3600", "0:5000:3600;6000:5000:3600"}) draw(girder);
    Do({"action PartProperties", "set part_attrib profile RHS80*80*4", "set part_attrib assembly_number_prefix W",
        "set part_attrib position_depth Middle", "push part_attrib ok"});
    for (const char* piece :
         {"1000:2500:900;4000:2500:900", "1000:2500:3400;4000:2500:3400", "1500:2500:900;1500:2500:3400", "3500:2500:900;3500:2500:3400"})
        draw(piece);
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    DrawGridView("PLAN +3600");
    Open("1");
    std::string marks;
    // The bar between the texts keeps the end of one mark and the start of the next from being
    // read as one.
    for (const int id : All().GetObjectIds(GR_O_MARK))
        if (drMark_s mark; All().ReadRecord(id, mark)) marks += mark.shown + '|';
    EXPECT_NE(marks.find("(+3.440)"), std::string::npos) << marks;
}

// A level mark and a text point to the two lower corners of a window. When the sheet is cloned for
// a wall with another window, both have to go to the corners of that one, and the level has to
// tell its sill.
TEST_F(LateMarks, OfLevelsFollowTheSillOfAnotherWall) {
    Do({"action ConcretePanelProperties", "set diaConcretePanel profile \"3000*200\"", "set diaConcretePanel assembly_number_prefix W",
        "push diaConcretePanel ok", "view3d 0 0"});
    // Each wall has its ends, a place to pick it clear of the window, and the window's left side,
    // right side and sill. The heads are both at 2300.
    for (const auto& [wall, at, window] :
         {std::tuple("0 6000", 5500, "1000 2200 900"), std::tuple("12000 20000", 19000, "13500 15000 800")}) {
        std::istringstream ends(wall), opening(window);
        std::string from, to, left, right, sill;
        ends >> from >> to;
        opening >> left >> right >> sill;
        Do({"action CreateConcretePanel", "keyin " + from + ",0,0", "keyin " + to + ",0,0", "keyin " + to + ",0,0", "action CutWithPolygon",
            "pick \"View_02 window_1\" " + std::to_string(at) + " 0 300", "keyin " + left + ",0," + sill, "keyin " + right + ",0," + sill,
            "keyin " + right + ",0,2300", "keyin " + left + ",0,2300", "keyin " + left + ",0," + sill, "action Interrupt"});
    }
    const std::vector<int> walls = Parts();
    Do({"action NumberModified", Select(walls.front()), "action CreateCastUnitDrawings"});
    Open("\"[W\\1]\"");
    const drView_s front = Views().front();
    // Makes a pick on the sheet from a point in the front view. The scope has to be alive during
    // the projection, so that the scale and place of this view are used.
    const auto click = [&front](double x, double y) {
        const drawings::ViewScope scope(front.world);
        const Vector_c at = All().GroupToSheet(All().ProjectPoint({x, y, 0}));
        return "pick \"View_10 window_1\" " + std::to_string(at.x) + ' ' + std::to_string(at.y) + " 0";
    };
    // The box of the view begins 1 outside the wall, so adding 1 gives the wall's lower left
    // corner, from which the picks are measured.
    const double bottom = front.box.min.y + 1, start = front.box.min.x + 1;
    // The picks hit the first window at 1000,900 and 2200,900. The sheet is saved and closed
    // before it is cloned, and the wall to clone it for is selected in the model first: the one
    // with the highest id, which was created last.
    Do({"action CreateLevelMark", click(start + 1000, bottom + 900), "action Interrupt", "action CreateTextWithLeader",
        click(start + 2200, bottom + 900), "action Interrupt", "action SaveDrawing", "action CloseDrawing",
        Select(*std::ranges::max_element(walls)), "select Drawing_selection dia_draw_select_list \"[W\\1]\"",
        "push Drawing_selection dia_display_drawing_cloning", "push diaDrawingCloning clone_selected_pb", "push diaDrawingCloning close"});
    Open("\"[W\\2]\"");
    const drView_s clone = Views().front();
    std::set<std::string> tips;
    for (const int id : All().GetObjectIds(GR_O_TEXT)) {
        drText_s text;
        if (!All().ReadRecord(id, text)) continue;
        // Measures from the wall's corner, taking off the same 1 that the box lies outside, and
        // rounds so that the texts can be compared.
        const auto from = [&](double at, double edge) { return std::to_string(std::lround(at - edge - 1)); };
        tips.insert((text.category == GR_T_LEVEL_MARK ? "level " + std::to_string(std::lround(text.level)) + " at " : "text at ") +
                    from(text.first.x, clone.box.min.x) + ' ' + from(text.first.y, clone.box.min.y));
    }
    // The second window runs from 13500 to 15000 in a wall that starts at 12000, so its corners
    // are at 1500 and 3000, and its sill is at 800.
    EXPECT_EQ(tips, (std::set<std::string>{"level 800 at 1500 800", "text at 3000 800"}));
}

// The outline is entered clockwise and its first edge runs along y. A view that took its direction
// from that edge would be turned; the check wants x to the right and y upwards, as on the plans.
TEST_F(LateMarks, StandOnAFloorThatLiesAsOnThePlansHoweverItWasDrawn) {
    Do({"action CreateConcreteSlab", "keyin 0,0", "keyin 0,7000", "keyin 9000,7000", "keyin 9000,12000", "keyin 14000,12000",
        "keyin 14000,0", "keyin 0,0", "action Interrupt", "action NumberModified", "action SelectAll", "action CreateCastUnitDrawings"});
    Open("1");
    const drCoordinateSystem_s front = Views().front().system;
    EXPECT_GT(front.xPoint.x, front.origin.x);
    EXPECT_GT(front.yPoint.y, front.origin.y);
}

TEST_F(LateMarks, AreNotCoveredByADetailWhenTheElevationGrowsUnderIt) {
    // Gets the present grid first, so that the coordinates across and the levels remain. There has
    // to be a label for each line: "0 3*6000" is four lines.
    const auto setGrid = [](const std::string& lines, const std::string& labels) {
        Do({"action SelectAll", "action CreateGrid", "push dia_grid_dialog grid_get",
            "set dia_grid_dialog dia_grid_xcoord \"" + lines + '"', "set dia_grid_dialog dia_grid_xtext \"" + labels + '"',
            "answer \"Confirm replacement\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    };
    setGrid("0 3*6000", "1 2 3 4");
    Do({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 12000,0", "keyin 18000,0", "action Interrupt"});
    DrawGridView("GRID A", 75);
    Open("1");
    Do({"action DetailView", "pick \"View_10 window_1\" 310.8 203.5 0", "pick \"View_10 window_1\" 315.8 203.5 0",
        "pick \"View_10 window_1\" 320 212 0", "pick \"View_10 window_1\" 370 215 0", "action Interrupt", "action SaveDrawing",
        "action CloseDrawing"});
    // The new line stands at -4500 and the others keep their places: -4500 + 4500 = 0, then 6000,
    // 12000 and 18000. At 1:75 the elevation becomes 60 wider on the sheet and reaches the place
    // of the detail.
    setGrid("-4500 4500 3*6000", "0 1 2 3 4");
    Do({"action CreateColumn", "keyin -4500,0", "action Interrupt", "action NumberModified"});
    Update();
    Open("1");
    const std::vector<drView_s> views = Views();
    ASSERT_EQ(views.size(), 2u);
    // The elevation comes first and the detail second. The detail has to be more than 40 lower on
    // the sheet, not just a little aside.
    EXPECT_LT(views[1].origin.y, views[0].origin.y - 40) << "it stands below";
}

// The joist lies on the girder, 200 higher, which is the height of the UPN200. The flanges of a
// UPN slope on the inside and those of a UPE don't, so the new girder changes the bolting but not
// the joist.
TEST_F(LateMarks, StayWithWhatIsOnlyBoltedToSomethingElseNow) {
    Do({"action PartProperties", "set part_attrib profile UPN200", "push part_attrib apply",
        "run acmd_create_part_by_two_points beam pos#0:0:3000;6000:0:3000",
        "run acmd_create_part_by_two_points beam pos#3000:-1500:3200;3000:1500:3200", "action SelectAll", "action AutoConnection",
        "push diaAutoConnection connect", "action NumberModified", "action NumberingSettings",
        "set m3_dialog m3_modified_options_om \"Take new number\"", "push m3_dialog m3_ok"});
    const int girder = Parts().at(0), joist = Parts().at(1);
    const auto markOf = [](int part) { return All().GetPositionText(part, 1); };
    // Both marks are copied before the change, as markOf reads the model anew each time.
    const std::string before = markOf(girder), kept = markOf(joist);
    Do({Select(girder), "action PartProperties", "set part_attrib profile UPE180", "push part_attrib modify", "push part_attrib cancel",
        "action NumberModified"});
    EXPECT_NE(markOf(girder), before);
    EXPECT_EQ(markOf(joist), kept) << "its washers aren't bevelled any more, but it is the same piece";
    // Puts the setting back for what runs later. The checks above are EXPECT, so this step is
    // reached even when one of them fails.
    Do({"action NumberingSettings", "set m3_dialog m3_modified_options_om \"Compare to old\"", "push m3_dialog m3_ok"});
}

TEST_F(LateMarks, OfFootingsHaveTheSignOfAChangeOnlyWhereTheFootingHasChanged) {
    // CreatePadFooting goes on running from one Do to the next and takes a point from each, until
    // Interrupt ends it.
    const auto drawFootings = [](const char* size, const std::vector<const char*>& places) {
        Do({"action PadFootingProperties", "set diaConcretePadFooting profile " + std::string(size), "push diaConcretePadFooting ok",
            "action CreatePadFooting"});
        for (const char* place : places) Do({"keyin " + std::string(place)});
        Do({"action Interrupt"});
    };
    // The star stands for the size, as in 1000*1000. A multiset is used because two footings can
    // have equal pairs, and the order of the marks doesn't matter.
    const auto told = [] {  // by mark: with a size, and whether it has the sign
        std::multiset<std::pair<bool, bool>> marks;
        for (const int id : All().GetObjectIds(GR_O_MARK))
            if (drMark_s mark; All().ReadRecord(id, mark)) marks.emplace(mark.shown.find('*') != mark.shown.npos, mark.changed);
        return marks;
    };
    using Told_t = std::multiset<std::pair<bool, bool>>;
    drawFootings("1000*1000", {"0,0", "24000,0"});
    DrawGridView("PLAN +0", 50);
    drawFootings("1000*1000", {"25500,0"});
    Do({"action NumberModified"});
    Update();
    Open("1");
    EXPECT_EQ(told(), (Told_t{{true, false}, {false, false}, {false, false}})) << "the first tells the size of all";

    // All three footings grow to 1400, but only the mark that tells the size shows something
    // different, so it alone gets the sign. The scale changes in the same update, which moves the
    // marks on the sheet and must not count as a change.
    Do({"action CloseDrawing", "action SelectAll", "action PadFootingProperties", "set diaConcretePadFooting profile 1400*1400",
        "push diaConcretePadFooting modify", "push diaConcretePadFooting cancel", "action NumberModified", "action DrawingList",
        "push Drawing_selection select_all", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view",
        "set gdv_dial gr_dv_main_scale 75", "push gdv_dial ok", "push gdraw_dial modify"});
    Update();
    Open("1");
    EXPECT_EQ(told(), (Told_t{{true, true}, {false, false}, {false, false}})) << "at another scale, too";
}

// The user makes one mark of three. A fourth footing, 1500 beside the last, then gets a mark of
// its own; the merged one must neither fall apart nor take it in.
TEST_F(LateMarks, ThatAUserHasMergedStayOneWhenFootingsComeBeside) {
    const auto drawFootings = [](const std::vector<std::string>& places) {
        Do({"action CreatePadFooting"});
        for (const std::string& place : places) Do({"keyin " + place});
        Do({"action Interrupt"});
    };
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 1000*1000", "push diaConcretePadFooting ok"});
    drawFootings({"0,0", "4000,0", "8000,0"});
    DrawGridView("PLAN +0", 50);
    Open("1");
    drSelection_t marks;
    // Inserting at the front turns the order round.
    for (const int id : All().GetObjectIds(GR_O_MARK)) marks.insert(marks.begin(), {.id = id, .type = GR_O_MARK});  // the last one leads
    ASSERT_EQ(marks.size(), 3u);
    ASSERT_TRUE(All().MergeMarks(marks));
    Do({"action SaveDrawing", "action CloseDrawing"});
    drawFootings({"9500,0"});
    Do({"action NumberModified"});
    Update();
    Open("1");
    std::multiset<std::pair<size_t, bool>> told;  // how many others each stands for, and whether it tells the size
    for (const int id : All().GetObjectIds(GR_O_MARK))
        if (drMark_s mark; All().ReadRecord(id, mark)) told.emplace(mark.merged.size(), mark.shown.find("1000*1000") != mark.shown.npos);
    // The merged mark stands for itself and two others and keeps the size. The new one stands
    // alone and doesn't repeat it.
    EXPECT_EQ(told, (std::multiset<std::pair<size_t, bool>>{{2, true}, {0, false}}));
}

// Two equal beams in one line share a mark in the elevation. When the second becomes IPE400 the
// mark has to part, and the sign belongs to the new one, not to the one that reads as before.
TEST_F(LateMarks, ThatPartFromAMergedOneSignTheOneThatHasChanged) {
    Do({"run acmd_create_part_by_two_points beam pos#6000:0:3000;6000:5000:3000",
        "run acmd_create_part_by_two_points beam pos#6000:5000:3000;6000:10000:3000"});
    DrawGridView("GRID B");
    Open("1");
    ASSERT_EQ(All().GetObjectIds(GR_O_MARK).size(), 1u);
    Do({"action CloseDrawing", Select(Parts()[1]), "action PartProperties", "push part_attrib get", "set part_attrib profile IPE400",
        "push part_attrib modify", "push part_attrib cancel", "action NumberModified"});
    Update();
    Open("1");
    std::set<std::pair<std::string, bool>> marks;
    for (const int id : All().GetObjectIds(GR_O_MARK))
        if (drMark_s mark; All().ReadRecord(id, mark)) marks.emplace(mark.shown, mark.changed);
    EXPECT_EQ(marks, (std::set<std::pair<std::string, bool>>{{"A\\1", false}, {"A\\2", true}}));
}

// The footings are 1000 wide and 1500 apart, so at 1:50 there are 10 on the sheet between them,
// little room for the size. Marks with and without it must still merge into one that counts three.
TEST_F(LateMarks, OfEqualFootingsBecomeOneThoughOnlyTheFirstHadRoomForTheSize) {
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 1000*1000", "push diaConcretePadFooting ok",
        "action CreatePadFooting", "keyin 0,0", "keyin 1500,0", "keyin 3000,0", "action Interrupt"});
    DrawGridView("PLAN +0", 50);
    Open("1");
    drSelection_t marks;
    for (const int id : All().GetObjectIds(GR_O_MARK)) marks.insert(marks.begin(), {.id = id, .type = GR_O_MARK});  // the last one leads
    ASSERT_EQ(marks.size(), 3u);
    EXPECT_TRUE(All().MergeMarks(marks));
    // Static because the callback is a lambda without captures, which can become a plain function
    // pointer and still reach a static variable. It outlives the test, so it is cleared before
    // use.
    static std::string told;
    told.clear();
    EXPECT_TRUE(vgRunScriptLine("drawing", [](const char* text) { told += text; }));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "3* A\\1   1000*1000*600", told);
    EXPECT_EQ(All().GetObjectIds(GR_O_MARK).size(), 1u);
}

// Two girders meet the same column from opposite sides. The first is drawn, then the one behind
// the column goes from IPE400 to IPE360. The drawn girder hasn't changed, and its sheet still has
// to tell four holes of 22.
TEST_F(LateMarks, OfHolesStayWhenTheGirderBehindTheColumnBecomesSmaller) {
    Do({"action ColumnProperties", "set column_attrib profile HEB240", "push column_attrib ok", "action CreateColumn", "keyin 6000,0",
        "action PartProperties", "set part_attrib profile IPE400", "push part_attrib ok", "action CreateBeam", "keyin 0,0,3000",
        "keyin 6000,0,3000", "keyin 6000,0,3000", "keyin 11000,0,3000", "action Interrupt", "action SelectAll", "action AutoConnection",
        "push diaAutoConnection connect", "push diaAutoConnection close", "action NumberModified"});
    // Parts come in the order of creation: the column is 0, the drawn girder 1 and the one behind
    // the column 2.
    Do({Select(Parts()[1]), "action CreateAssemblyDrawings", Select(Parts()[2]), "action PartProperties", "push part_attrib get",
        "set part_attrib profile IPE360", "push part_attrib modify", "push part_attrib cancel", "action NumberModified"});
    Open("1");
    static std::string told;
    told.clear();
    EXPECT_TRUE(vgRunScriptLine("drawing", [](const char* text) { told += text; }));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "4 Ø22", told);
}
