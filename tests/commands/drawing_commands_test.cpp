/*
 * Runs drawing commands with scripted picks inside an open drawing and checks the objects they
 * leave behind. The fixture builds a model with one stored drawing and opens it; Make then puts
 * the drawing's world before the picks, runs the callback and returns the id of the object that
 * has appeared. Tests read the geometry back through that id, which is 0 if nothing was made. The
 * last test goes the other way and makes sure that picks of a deleted object do no harm to another
 * one.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "commands/state_callbacks.h"
#include "drawings/selection/selection_info.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

// Picks in an open drawing, and what stands in it afterwards.

namespace {

class DrawingCommands : public testing::Test {
protected:
    DrawingCommands() {
        system.NewModel();
        // The view and the drawing are stored while the scope and the tables are open, and both
        // are closed in reverse order before the drawing is opened.
        all.BeginCreationScope();
        all.OpenTables();
        grclaView_c view;
        view.Fields().origin = {100, 100, 0};
        view.Fields().box = geometry::Extrema_c{{0, 0, -100}, {1000, 500, 100}};
        EXPECT_TRUE(view.Insert());
        const int drawing = all.StoreDrawing("G   [1]", 0, drawings::KIND_GENERAL, 0, {"Plan", "", "", ""}, 1);
        all.CloseTables();
        all.EndCreationScope();
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        // Can be asked only now, as the world of the drawing exists once it is open.
        world = "world#" + std::to_string(all.GetHighestWorld());
    }
    ~DrawingCommands() override { all.CloseDrawing("no"); }

    // The only new object of the type; 0: none.
    int Make(int type, const char* callback, const char* parameter, std::vector<std::string> picks) {
        const Ids_t before = all.GetObjectIds(type);
        picks.insert(picks.begin(), world);
        system.Run(callback, parameter, picks);
        Ids_t made = all.GetObjectIds(type);
        std::erase_if(made, [&](int id) { return std::ranges::count(before, id) != 0; });
        EXPECT_LE(made.size(), 1u) << callback;
        return made.empty() ? 0 : made[0];
    }

    System system;
    // Has to stand after system, because members are set up in this order and the drawings are
    // asked for at once.
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    std::string world;
};

}  // namespace

TEST_F(DrawingCommands, DrawWhatWasPicked) {
    struct Case {
        const char *callback, *parameter, *picks;
        int shape;  // 0: nothing is made
    };
    // Nothing may come of too few points, such as a line with one, nor of three points on one
    // line, through which no circle passes. The same three points make an arc with "2pc", where
    // the last is the centre, but none with "2p".
    for (const auto& [callback, parameter, picks, shape] :
         {Case{"acmd_create_line", "", "pos#0:0:0;100:0:0", GR_S_LINE}, Case{"acmd_create_line", "", "pos#0:0:0", 0},
          Case{"acmd_create_polyline", "", "poso#0:0:0;100:0:0;100:50:0", GR_S_POLYLINE}, Case{"acmd_create_polygon", "", "posc#0:0:0", 0},
          Case{"acmd_create_polygon", "", "posc#0:0:0;100:0:0;100:50:0", GR_S_POLYGON},
          Case{"acmd_create_cloud", "", "posc#0:0:0;100:0:0;100:50:0", GR_S_CLOUD},
          Case{"acmd_create_rectangle", "", "pos#0:0:0;100:50:0", GR_S_RECTANGLE},
          Case{"acmd_create_arc", "2pc", "pos#100:0:0;0:100:0;0:0:0", GR_S_ARC},
          Case{"acmd_create_arc", "2p", "pos#100:0:0;0:100:0;0:0:0", 0}, Case{"acmd_create_arc", "3p", "pos#0:0:0;50:0:0;100:0:0", 0},
          Case{"acmd_create_circle", "", "pos#0:0:0;100:0:0", GR_S_CIRCLE},
          Case{"acmd_create_circle", "3p", "pos#100:0:0;0:100:0;-100:0:0", GR_S_CIRCLE},
          Case{"acmd_create_circle", "3p", "pos#0:0:0;1:0:0;2:0:0", 0}}) {
        const int object = Make(GR_O_GRAPHIC_OBJECT, callback, parameter, {picks});
        // The kind is asked only for a real id, so a case without a result compares 0 with 0.
        EXPECT_EQ(object ? all.GetGraphicKind(object) : 0, shape) << callback << ' ' << parameter << ' ' << picks;
    }
}

TEST_F(DrawingCommands, ArcsPassTheirSecondPointWhicheverEndComesFirst) {
    // Both orders describe the upper half of a circle of radius 100. An arc running the wrong way
    // round would have its middle at 0, -100 instead of 0, 100.
    for (const char* picks : {"pos#100:0:0;0:100:0;-100:0:0", "pos#-100:0:0;0:100:0;100:0:0"}) {
        const auto arc = all.GetArc(Make(GR_O_GRAPHIC_OBJECT, "acmd_create_arc", "3p", {picks}));
        ASSERT_TRUE(arc) << picks;
        Vector_c start, middle, end;
        ASSERT_TRUE(arc->GetArcPoints(start, middle, end));
        EXPECT_NEAR(geometry::Distance(middle, {0, 100, 0}), 0, 1e-6) << picks;
    }
}

TEST_F(DrawingCommands, DimensionsAndCopies) {
    EXPECT_NE(Make(GR_O_DIM_SET, "acmd_create_dimension", "x", {"poso#0:0:0;100:0:0;250:0:0;50:80:0"}), 0);
    const int line = Make(GR_O_GRAPHIC_OBJECT, "acmd_create_line", "", {"pos#0:0:0;100:0:0"});
    selt_unselect_all();
    // The copy command gets only two points as picks and takes its objects from the selection, so
    // exactly the line has to be selected.
    selt_select_object(SELT_ADD, line, 0, GR_O_GRAPHIC_OBJECT);
    const int copy = Make(GR_O_GRAPHIC_OBJECT, "acmd_gr_copy_objects_by_two_points", "", {"pos#0:0:0;0:70:0"});
    ASSERT_NE(copy, 0);
    Vector_c start, end;
    ASSERT_TRUE(all.GetLine(copy)->GetPoints(start, end));
    // The line began at y = 0 and the two points lie 70 apart in y.
    EXPECT_NEAR(start.y, 70, 1e-6);
}

// Leaves out the fixture on purpose, since that would open a drawing. Both commands get enough
// points, so a missing drawing is the only reason to make nothing.
TEST(Dimensions, AreNotMadeWithoutADrawing) {
    System system;
    system.NewModel();
    const std::string points = "poso#0:0:0;1000:500:0;2000:0:0";
    system.Run("acmd_create_dimension", "x", {points});
    system.Run("acmd_create_curved_dimension", "curved_radial", {"pos#0:0:0;1000:500:0;2000:0:0", points});
    EXPECT_TRUE(drawings::Drawings_i::Get()->GetObjectIds(GR_O_DIM_SET).empty());
}

TEST_F(DrawingCommands, PatchesCoverARectangleOrALine) {
    const auto areaOf = [&](const char* callback) {
        const auto patch = all.GetPolygon(Make(GR_O_GRAPHIC_OBJECT, callback, "", {"pos#0:0:0;400:300:0"}));
        grclaPolygon_c polygon;
        double bulge;
        EXPECT_TRUE(patch->GetPolygon(polygon, bulge)) << callback;
        Vector_c a, b, c;
        EXPECT_TRUE(polygon.GetPointAt(0, a) && polygon.GetPointAt(1, b) && polygon.GetPointAt(2, c)) << callback;
        // The first three corners give two adjoining sides, whose product is the area of a
        // rectangle.
        return geometry::Distance(a, b) * geometry::Distance(b, c);
    };
    EXPECT_NEAR(areaOf("acmdCreatePatch"), 400 * 300, 1e-6);
    // The picked points are the ends of the strip here, not opposite corners: its length is the
    // diagonal of 400 by 300, which is 500, and its width equals the view scale.
    EXPECT_NEAR(areaOf("acmdCreateLinePatch"), 500 * all.GetViewScale(all.GetHighestWorld()), 1e-6);
}

TEST_F(DrawingCommands, LeaveTheDrawingAloneWhenThePickedObjectIsGone) {
    // Two lines are made and one is deleted. The other shows whether a callback wrongly reaches
    // for something else when its pick leads nowhere.
    const int gone = Make(GR_O_GRAPHIC_OBJECT, "acmd_create_line", "", {"pos#0:0:0;100:0:0"});
    const int kept = Make(GR_O_GRAPHIC_OBJECT, "acmd_create_line", "", {"pos#0:0:0;0:100:0"});
    all.DeleteObjectById(gone);
    all.Update();
    const std::string object = "obj#" + std::to_string(gone);
    for (const auto& [callback, parameter] : CallbacksOfStates()) {
        system.Run(callback, parameter, {world, object});
        // The second pick of the same object serves callbacks that want two, and the empty lists
        // below stand for picks without any content.
        system.Run(callback, parameter, {world, object, object});
        system.Run(callback, parameter, {world, "posc#", "obj#"});
        // Stops at the first callback that loses the line, because all later ones would fail for
        // the same reason.
        ASSERT_TRUE(std::ranges::count(all.GetObjectIds(GR_O_GRAPHIC_OBJECT), kept)) << callback;
    }
}
