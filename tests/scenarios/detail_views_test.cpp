// Details and sections of plans and elevations, from the mark in the drawing to what its view shows.

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "corpa/records/crud.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/production/drawing_list.h"
#include "plana/drawings.h"
#include "plana/presentation.h"
#include "plana/records.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace {

bool can(const std::string& line) { return vgRunScriptLine(line.c_str(), nullptr); }
void play(const std::vector<std::string>& lines) {
    for (const std::string& line : lines) EXPECT_TRUE(can(line)) << line;
}

struct Place_s {
    double x = 0, y = 0;
};
std::vector<Place_s> placesOf(const std::string& kind) {
    std::vector<Place_s> places;
    std::istringstream lines(applGetDrawingObjects());
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string word;
        int id = 0;
        Place_s place;
        if (words >> word >> id >> place.x >> place.y && word == kind) places.push_back(place);
    }
    return places;
}

class DetailOfAColumnHead : public testing::Test {
protected:
    DetailOfAColumnHead() {
        system.NewModel();
        play({"action ColumnProperties",
              "set column_attrib profile HEA200",
              "push column_attrib ok",
              "action CreateColumn",
              "keyin 0,0",
              "action Interrupt",
              "action PartProperties",
              "set part_attrib profile IPE300",
              "push part_attrib ok",
              "action CreateBeam",
              "keyin -2000,0,3900",
              "keyin 2000,0,3900",
              "action Interrupt",
              "action NumberModified",
              "action GridViews",
              "push dia_grid_views_dialog grid_views_create",
              "push dia_grid_views_dialog grid_views_cancel",
              "action CreateGADrawing",
              "show \"Create GA-drawing\"",
              "select \"Create GA-drawing\" dia_view_name_list 7",
              "push \"Create GA-drawing\" create",
              "push \"Create GA-drawing\" close",
              "action DrawingList",
              "select Drawing_selection dia_draw_select_list 1",
              "action OpenDrawing",
              "action DetailView",
              pick(108.2, 160),
              pick(116, 160),
              pick(113.2, 170),
              pick(225, 120),
              "action Interrupt"});
    }
    ~DetailOfAColumnHead() override { gr_close_drawing_and_editor(); }

    static std::string pick(double x, double y) {
        return "pick \"View_10 window_1\" " + std::to_string(x) + " " + std::to_string(y) + " 0";
    }
    System system;
};

}  // namespace

TEST_F(DetailOfAColumnHead, MeasuresPartsOnlyWhereTheyEnd) {
    constexpr double undersideOfBeam = 120, column = 215, border = 186;
    play({"action DimensionX"});
    EXPECT_FALSE(can(pick(border, undersideOfBeam))) << "the beam goes on";
    EXPECT_TRUE(can(pick(column, undersideOfBeam)));
    play({"action Interrupt"});
}

TEST_F(DetailOfAColumnHead, GoesWithItsParts) {
    const std::vector<Place_s> parts = placesOf("DRAWING_PART"), marks = placesOf("DETAIL_MARK");
    ASSERT_EQ(parts.size(), 4u) << applGetDrawingObjects();
    ASSERT_EQ(marks.size(), 1u);
    std::string objects = "objects";
    for (const int part : productmodel::Structural().ObjectIds(DB_PART)) objects += ' ' + std::to_string(part);
    play({"action SaveDrawing", "action CloseDrawing", objects, "action MoveTranslate", "push Move dia_move_clear", "set Move dz 200",
          "push Move dia_move_apply", "push Move dia_move_ok", "action NumberModified", "action DrawingList",
          "select Drawing_selection dia_draw_select_list 1", "action UpdateDrawing", "action OpenDrawing"});
    const std::vector<Place_s> now = placesOf("DRAWING_PART");
    ASSERT_EQ(now.size(), 4u) << applGetDrawingObjects();
    const auto belowBeam = [](const std::vector<Place_s>& places, const Place_s& beam) { return beam.y - places[0].y; };
    EXPECT_NEAR(belowBeam(placesOf("DETAIL_MARK"), now[1]), belowBeam(marks, parts[1]), 0.1);
    for (const size_t inDetail : {2, 3}) EXPECT_NEAR(now[inDetail].y, parts[inDetail].y, 0.1);
}

namespace {

std::string clickAt(double x, double y) { return "pick \"View_10 window_1\" " + std::to_string(x) + " " + std::to_string(y) + " 0"; }

struct PlanOfGroundFloor : testing::Test {
    ~PlanOfGroundFloor() override { gr_close_drawing_and_editor(); }
    void Open(const std::string& name = "PLAN +0") {
        play({"action NumberModified", "action GridViews", "push dia_grid_views_dialog grid_views_create",
              "push dia_grid_views_dialog grid_views_cancel", "action CreateGADrawing",
              "select \"Create GA-drawing\" dia_view_name_list \"" + name + "\"", "set \"Create GA-drawing\" dia_open_drawing 1",
              "push \"Create GA-drawing\" create"});
    }
    System system;
};

}  // namespace

TEST_F(PlanOfGroundFloor, SectionsLookIntoTheirBoxFromTheLineWhereTheyAreCut) {
    system.NewModel();
    play({"action CreateConcreteColumn", "keyin 0,0", "keyin 0,6000", "keyin 12000,6000", "action Interrupt"});
    Open();
    constexpr double left = 53, right = 302, cut = 187.5, beyond = 250, aside = 0.02;
    const struct {
        double from, to, corner;
    } cases[] = {
        {left, right, cut}, {right, left, cut}, {left, right, cut - aside}, {right, left, cut - aside}, {left, right, cut + aside}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.from << " to " << c.to << ", box from " << c.corner);
        const size_t before = placesOf("DRAWING_PART").size();
        play({"action CutView", clickAt(c.from, cut), clickAt(c.to, cut), clickAt(c.from, c.corner), clickAt(c.to, beyond),
              clickAt(170, 60), "action Interrupt"});
        const std::vector<Place_s> parts = placesOf("DRAWING_PART");
        ASSERT_EQ(parts.size(), before + 2) << applGetDrawingObjects();
        EXPECT_LT(parts[before].x, parts[before + 1].x) << "seen from the line, not from behind";
        play({"action Undo"});
    }
}

TEST_F(PlanOfGroundFloor, DetailsOfASectionAreHatchedAndEndAtTheirFrame) {
    system.NewModel();
    play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 300", "set diaConcreteSlab position_depth Behind",
          "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,0,0", "keyin 12000,0,0", "keyin 12000,5000,0", "keyin 0,5000,0",
          "keyin 0,0,0", "action Interrupt", "action CreateCurvedBeam", "keyin 0,2500,0", "keyin 6000,2500,400", "keyin 12000,2500,0",
          "action Interrupt"});
    Open();
    play({"action CutView", clickAt(62, 160), clickAt(292, 160), clickAt(62, 160), clickAt(292, 215), clickAt(170, 60), "action Interrupt",
          "action DetailView", clickAt(86, 60), clickAt(96, 60), clickAt(100, 85), clickAt(350, 220), "action Interrupt"});
    auto& all = *drawings::Drawings_i::Get();
    const int detail = all.GetViews().back();
    const drFrame_s frame = all.GetViewFrame(detail);
    size_t hatched = 0, shown = 0;
    for (const int id : all.GetObjectIds(GR_O_DRAWING_PART, all.GetWorldOfView(detail))) {
        const auto picture = all.CreatePresentation(*all.GetObjectById(id));
        if (!picture) continue;
        ++shown;
        const geometry::Extrema_c extent = grprGetExtrema(*picture);
        constexpr double beyond = 2;  // centre lines stand out a little
        EXPECT_LT(extent.max.x - extent.min.x, frame.width + beyond);
        grprForEach(*picture,
                    [&](const grprPrimitive_c& piece, auto*) { hatched += dynamic_cast<const grprAreaPrimitive_ci*>(&piece) != nullptr; });
    }
    EXPECT_EQ(shown, 2u);
    EXPECT_EQ(hatched, 1u) << "the slab, which the section cuts";
}

TEST_F(PlanOfGroundFloor, ADrawingIsOutOfDateWhenAnotherEndOfItsPartLooksNorth) {
    system.NewModel();
    play({"action CreateBeam", "keyin 0,0,3000", "keyin 0,6000,3000", "action Interrupt", "action SelectAll", "action NumberModified",
          "action CreateAssemblyDrawings"});
    const auto turnBy = [](const std::string& angle) {
        play({"action SelectAll", "action MoveRotate", "set \"Move/rotate\" x0 0", "set \"Move/rotate\" y0 3000",
              "set \"Move/rotate\" rot_angle " + angle, "push \"Move/rotate\" dia_move_rotate_apply",
              "push \"Move/rotate\" dia_move_rotate_ok", "action SelectAll", "action NumberModified"});
    };
    const auto changes = [] {
        gr_drawing_list_t drawings;
        return gr_get_all_drawings(drawings) == 1 ? std::string(drawings.front().changes) : "?";
    };
    turnBy("10");
    EXPECT_EQ(changes(), " ") << "its arrow points to the same end";
    turnBy("170");
    EXPECT_NE(changes(), " ");
}

TEST_F(PlanOfGroundFloor, WallsAreSetOutByFacesAndEndsOnAnySheet) {
    system.NewModel();
    play({"action ConcretePanelProperties", "set diaConcretePanel profile 2700*250", "push diaConcretePanel ok",
          "action CreateConcretePanel", "keyin 0,0,0", "keyin 20000,0,0", "keyin 20000,0,0", "keyin 6000,125,0", "keyin 6000,4000,0",
          "keyin 6000,4000,0", "action Interrupt"});
    Open();
    const auto figures = [] {
        std::multiset<std::string> figures;
        std::istringstream lines(applGetDrawingObjects());
        for (std::string line, kind, id, x, y, text; std::getline(lines, line);)
            if (std::istringstream(line) >> kind >> id >> x >> y >> text && kind == "DIMENSION") figures.insert(text);
        return figures;
    };
    const std::multiset<std::string> before = figures();
    for (const char* figure : {"3875", "1000", "5875"}) EXPECT_TRUE(before.contains(figure)) << figure << '\n' << applGetDrawingObjects();
    play({"action DrawingProperties", "push gdraw_dial gr_gdraw_layout", "set gdl_dial gr_size_searching_mode Fixed",
          "set gdl_dial gr_dl_sheet A1", "push gdl_dial ok", "push gdraw_dial modify"});
    EXPECT_EQ(figures(), before);
}

TEST_F(PlanOfGroundFloor, LabelsOfCloseLevelsStandOneBehindTheOther) {
    system.NewModel();
    play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_zcoord \"-200 200 3200\"",
          "set dia_grid_dialog dia_grid_ztext \"-0.20 +0.00 +3.20\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
          "push dia_grid_dialog grid_close", "action ColumnProperties", "set column_attrib bottom -500", "push column_attrib ok",
          "action CreateColumn", "keyin 0,0", "action Interrupt"});
    Open("GRID A");
    auto& all = *drawings::Drawings_i::Get();
    std::map<std::string, double> ends;
    for (const int id : all.GetObjectIds(GR_O_GRID_LINE)) {
        drGridLine_s line;
        const auto picture = all.CreatePresentation(*all.GetObjectById(id));
        if (picture && all.ReadRecord(id, line)) ends[line.text] = grprGetExtrema(*picture).min.x;
    }
    ASSERT_EQ(ends.size(), 4u) << applGetDrawingObjects();
    constexpr double label = 10;
    EXPECT_GT(std::abs(ends.at("+0.00") - ends.at("-0.20")), label);
    EXPECT_NEAR(ends.at("+3.20"), std::max(ends.at("+0.00"), ends.at("-0.20")), 0.1) << "has room where it is";
}
