// Details of plans and elevations, from the mark in the drawing to what its view shows.

#include <gtest/gtest.h>

#include <sstream>
#include <string>
#include <vector>

#include "corpa/records/crud.h"
#include "drawings/editor/drawing_session.h"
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
