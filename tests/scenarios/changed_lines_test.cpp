// Lines that are added to a magnetic grid, deleted and named anew: what stands on a line stays on it.

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "drawings/editor/drawing_session.h"
#include "fenestra/frames.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"
#include "support/steps.h"

namespace {

using Typed_t = std::pair<std::string, std::string>;  // coordinates, labels

// Each test types coordinates and labels for a grid, sets columns, beams or drawings on its lines,
// types the grid again and checks where these have come. Type drives the grid dialog and goes
// first, since what follows is drawn at the places of the lines. Columns, Beams and DrawLine add
// what stands there, and Places reads the parts back from the model. The coordinates typed last
// are kept for each axis, because the question about new ones is answered only when they differ.
class ChangedLines : public Steps {
protected:
    // This runs also when an ASSERT has left the test before its last lines.
    ~ChangedLines() override { gr_close_drawing_and_editor(); }

    void Type(char axis, const Typed_t& typed) {
        // The axis letter completes the names of both fields: 'y' leads to dia_grid_ycoord and
        // dia_grid_ytext. The push of grid_get comes before these are filled, so it can't replace
        // what is typed.
        const std::string field = std::string("set dia_grid_dialog dia_grid_") + axis;
        Do({"action SelectAll", "action CreateGrid", "push dia_grid_dialog grid_get", "set dia_grid_dialog chkbutMagnetic_1 1",
            field + "coord \"" + typed.first + '"', field + "text \"" + typed.second + '"'});
        // The exchange stores the new text and compares the old one in one go. An axis not typed
        // before counts as changed. The answer is put in before grid_modify is pushed, as it has
        // to be there when the question comes.
        if (std::exchange(coordinates[axis], typed.first) != typed.first) Do({"answer \"New coordinates\" 1"});
        Do({"push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close", "action UnselectAll"});
    }
    static void Columns(const std::vector<int>& places) {
        Do({"action CreateColumn"});
        for (const int at : places) Do({"keyin 0," + std::to_string(at)});
        Do({"action Interrupt"});
    }
    static void Beams(const std::vector<int>& levels) {
        Do({"action CreateBeam"});
        for (const int at : levels) Do({"keyin !0,0," + std::to_string(at), "keyin !6000,0," + std::to_string(at)});
        Do({"action Interrupt"});
    }
    static void DrawLine(const std::string& name) {  // its elevation
        Do({"action NumberModified", "action GridViews", "push dia_grid_views_dialog grid_views_create",
            "push dia_grid_views_dialog grid_views_cancel", "action CreateGADrawing",
            "select \"Create GA-drawing\" dia_view_name_list \"GRID " + name + '"', "push \"Create GA-drawing\" create",
            "push \"Create GA-drawing\" close"});
    }
    // The member pointer picks the coordinate, so one method serves columns along y and beams up
    // z. Only the first axis point of a part counts, rounded to whole millimetres so that the
    // lists compare exactly.
    static std::vector<int> Places(double Vector_c::*axis) {
        std::vector<int> places;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            places.push_back(int(std::lround(models().GetAxisPoints(id)[0].*axis)));
        return places;
    }
    std::map<char, std::string> coordinates;
};

}  // namespace

// Steel follows the name of its line: in the first case the column on E goes from 12000 to 15000,
// past the new X. The name alone doesn't decide, though: where B and C change places, the column
// of B goes from 4000 to 5000, the second line still, and not to 10000.
TEST_F(ChangedLines, KeepWhatStandsOnThem) {
    // A column whose line is gone stays, as that of 3 does at 11200 in the second case. Afterwards
    // it keeps its distance from the nearer line: among "the measures of other lines" it stands at
    // 6000, 1000 before the line at 7000, and ends at 8000, 1000 before 9000. If its own line
    // comes back, as in "all as it was", it ends on that, at 6000.
    const struct {
        const char* what;
        char axis;
        std::vector<Typed_t> typed;  // the first before there is steel, on each line
        std::vector<int> expected;
    } cases[] = {
        {"one more before the last", 'y', {{"0 4*3000", "A B C D E"}, {"0 5*3000", "A B C D X E"}}, {0, 3000, 6000, 9000, 15000}},
        {"one more and one less", 'y', {{"0 5300 5900 3100", "1 2 3 4"}, {"0 5300 4900 5900", "1 X 2 4"}}, {0, 10200, 11200, 16100}},
        {"only other names", 'y', {{"0 2*4000", "A B C"}, {"0 3*4000", "A X B C"}, {"0 3*4500", "A B C D"}}, {0, 9000, 13500}},
        {"another name and other measures",
         'y',
         {{"0 3000 4000 5000", "A B C D"}, {"0 4000 3000 5000", "A X C D"}},
         {0, 4000, 7000, 12000}},
        {"names that changed places", 'y', {{"0 2*4000", "A B C"}, {"0 2*5000", "A C B"}}, {0, 5000, 10000}},
        {"the measures of other lines",
         'y',
         {{"0 3*3000", "A B C D"}, {"0 3000 4000", "A B D"}, {"0 3000 4000", "A B C"}, {"0 3*3100", "A X B C"}, {"0 3*3000", "A X B C"}},
         {0, 6000, 8000, 9000}},
        {"all as it was", 'y', {{"0 3*3000", "A B C D"}, {"0 3000 4000", "A B D"}, {"0 3*3000", "A B C D"}}, {0, 3000, 6000, 9000}},
        {"a storey between others", 'z', {{"0 2*3500", "EG OG DG"}, {"0 3*3500", "EG OG GALERIE DG"}}, {0, 3500, 10500}},
    };
    for (const auto& [what, axis, typed, expected] : cases) {
        SCOPED_TRACE(what);
        // The grid and the remembered coordinates outlast a case. "all as it was" begins with the
        // coordinates the case before it ended with, so only labels change there and no answer is
        // given.
        Type(axis, typed[0]);
        std::vector<int> places;
        // The places come from the grid itself, not from the typed text, so the steel starts
        // exactly on its lines.
        const std::vector<GridLine_s> lines = model::objects::AllGrids().at(0);
        for (const GridLine_s& line : lines)
            if (line.axis == (axis == 'y' ? 1 : 2)) places.push_back(int(std::lround(axis == 'y' ? line.a.y : line.a.z)));
        axis == 'y' ? Columns(places) : Beams(places);
        for (size_t i = 1; i < typed.size(); ++i) Type(axis, typed[i]);
        EXPECT_EQ(Places(axis == 'y' ? &Vector_c::y : &Vector_c::z), expected);
        // Places reads whatever parts the model has, so those of this case must go before the
        // next.
        EXPECT_TRUE(models().DeleteObjects(productmodel::Structural().ObjectIds(DB_PART)));
    }
}

// D goes from 12000 to 16000. The purlin ends 250 beyond it and grows with it, from 12250 to
// 16250. The beam from C to D keeps its end at 12000, though D has left, because the new bay from
// C to X is as wide as its own.
TEST_F(ChangedLines, TakeAlongWhatRunsOverAllOfThem) {
    Type('y', {"0 3*4000", "A B C D"});
    Do({"action CreateBeam", "keyin 0,-250,3000", "keyin 0,12250,3000", "keyin 0,8000,0", "keyin 0,12000,0", "action Interrupt"});
    Type('y', {"0 4*4000", "A B C X D"});
    std::vector<int> ends;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) ends.push_back(int(std::lround(models().GetAxisPoints(id)[1].y)));
    EXPECT_EQ(ends, (std::vector{16250, 12000})) << "a purlin over all, and a beam of one bay, which is as wide as before";
}

TEST_F(ChangedLines, TellWhatStandsOnThemWhenTheyAreGone) {
    Type('y', {"0 3*3000", "A B C D"});
    Columns({0, 3000, 6000, 9000});
    Type('y', {"0 2*3000", "A B D"});
    // D comes to 6000, where the column of C was left standing, so two columns share one place.
    // That is what the first message is about.
    EXPECT_EQ(Places(&Vector_c::y), (std::vector{0, 3000, 6000, 6000}));
    // The third part is the column drawn at 6000, on the line C that is gone; the message has to
    // name this one by its id.
    const std::string column = "COLUMN " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(2));
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "in each other: 1. COLUMN, COLUMN", told);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "these stood is gone: " + column + '.', told);
}

TEST_F(ChangedLines, TakeTheirDrawingsAlongWhateverTheyAreCalledThen) {
    Type('y', {"0 2*4000", "A B C"});
    Columns({0, 4000, 8000});
    DrawLine("C");
    Type('y', {"0 3*4000", "A X B C"});
    // Only the labels differ now: the line at 12000, which was C, is called D, and the drawing has
    // to take over that name.
    Type('y', {"0 3*4000", "A B C D"});
    Do({"action DrawingList", "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update"});
    auto& all = *drawings::Drawings_i::Get();
    drView_s view;
    ASSERT_TRUE(all.OpenDrawing(all.FindDrawing("G   [1]"), 3) && all.ReadRecord(all.GetViews().at(0), view));
    EXPECT_EQ(view.name, "GRID D");
    EXPECT_NEAR(view.system.origin.y, 12000, 0.5);
    all.CloseBackgroundDrawing();
}

TEST_F(ChangedLines, LeaveTheirDrawingsTheirNameWhenTheyAreGoneForAWhile) {
    Type('y', {"0 2*4000", "A B C"});
    Columns({0, 4000, 8000});
    DrawLine("B");
    Do({"action DrawingList"});
    auto& all = *drawings::Drawings_i::Get();
    // B is gone at first and C comes to its place at 4000; then B is back at 5000. The drawing has
    // to keep its name through the first step to find its line in the second.
    for (const auto& [typed, place] : {std::pair(Typed_t{"0 4000", "A C"}, 4000), {{"0 2*5000", "A B C"}, 5000}}) {
        Type('y', typed);
        Do({"push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update"});
        drView_s view;
        ASSERT_TRUE(all.OpenDrawing(all.FindDrawing("G   [1]"), 3) && all.ReadRecord(all.GetViews().at(0), view));
        EXPECT_EQ(view.name, "GRID B") << "and not that of the line that has come to its place";
        EXPECT_NEAR(view.system.origin.y, place, 0.5);
        all.CloseBackgroundDrawing();
    }
}
