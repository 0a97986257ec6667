/*
 * Draws cursors and arc previews into a short-lived world and compares the text that lineara::Dump
 * gives for them with expected paths. shapeOf does this for one cursor kind and cuts the pen off
 * each path, so the preview test opens a world of its own to check colour, width and type. Drawing
 * goes to the current world, between dxs_beginsegment and dxs_endsegment, and the dump is taken
 * before the world is deleted.
 */
#include "misc/interaction/cursor_shapes.h"

#include <gtest/gtest.h>

#include <string>

#include "commands/model/pick_helpers.h"
#include "lineara/lineara.h"
#include "support/system.h"

// What a cursor shows, a line for each path. Symbols are 30 large.
static std::string shapeOf(const char* kind, std::vector<Vector_c> points) {
    dxkworld_s* world = dxw_createworld("shapes");
    dxw_setcurrentworld(world);
    dxs_beginsegment(0, 0, 0);
    EXPECT_TRUE(curDrawShape(kind, points, 1));
    dxs_endsegment();
    std::string shown = lineara::Dump(world), paths;
    dxw_deleteworld(world);
    // A path starts after a line break and two blanks, hence the 3 that is skipped, and ends
    // before its colour.
    for (size_t at = shown.find("\n  "); at != shown.npos; at = shown.find("\n  ", at + 1))
        paths += shown.substr(at + 3, shown.find(" colour", at) - at - 3) + '\n';
    return paths;
}

TEST(CursorShapes, GrowWithThePoints) {
    System system;
    const Vector_c a{0, 0, 0}, b{100, 0, 0}, c{100, 100, 0};
    EXPECT_EQ(shapeOf("section_cursor", {a}), "");
    EXPECT_EQ(shapeOf("rubber_box", {a, c}), "lines 0,0 0,100 100,100 100,0 0,0\n");
    EXPECT_EQ(shapeOf("multi_polygon_cursor", {a, b, c, a, {500, 0, 0}, {600, 0, 0}}), "lines 0,0 100,0 100,100 0,0\nlines 500,0 600,0\n")
        << "a closed polygon is not joined to the next one";
    // The cross reaches 15 to each side of 100,0, half of 30. The first 40 characters end two
    // letters into the third path, so its numbers stay open.
    EXPECT_EQ(shapeOf("customize_rebar_location_cursor", {b}).substr(0, 40), "lines 85,0 115,0\nlines 100,-15 100,15\nci");
    EXPECT_EQ(shapeOf("angle_measure_cursor", {a, b, c}), "lines 0,0 100,0\nlines 0,0 100,100\n");

    const std::string crossHair = "lines -9900,100 10100,100\nlines 100,-9900 100,10100\n";
    // The cross hair at 100,100 already covers the other two sides of the rectangle.
    EXPECT_EQ(shapeOf("rectangle_cursor", {a, c}), crossHair + "lines 0,100 0,0 100,0\n");
    EXPECT_EQ(shapeOf("circle_cursor", {c}), crossHair);
    // The cross hair at the last point is cut off by its length. The last number of an arc is its
    // height over its chord, here 50 / 100.
    EXPECT_EQ(shapeOf("arc_3p_cursor", {a, {50, -50, 0}, {100, 0, 0}}).substr(shapeOf("circle_cursor", {b}).size()),
              "arc 0,0 100,0 0.5,0\n");
    // The quarter rises 29.3 over a chord of 141.4, which gives 0.207; the rest of the circle
    // would give 1.207.
    EXPECT_NE(shapeOf("arc_2pc_cursor", {{100, 0, 0}, {0, 100, 0}, a}).find("arc 100,0 0,100 0.207"), std::string::npos)
        << "the quarter that the command makes, not the rest of the circle";
}

TEST(CursorShapes, ArrowsOfACutPointToItsDepth) {
    System system;
    const auto arrowOf = [](double depth) {
        const std::string shape = shapeOf("drawing_cut_cursor", {{0, 0, 0}, {100, 0, 0}, {80, depth, 0}});
        return shape.substr(0, shape.find('\n'));
    };
    EXPECT_EQ(arrowOf(50), "lines 0,0 -30,0 -30,60 -15,30 -45,30 -30,60");
    EXPECT_EQ(arrowOf(-50), "lines 0,0 -30,0 -30,-60 -15,-30 -45,-30 -30,-60");
}

TEST(CursorShapes, APreviewHasAnArcForEachThreePointsInThePenOfItsFlags) {
    System system;
    const Vector_c points[] = {{0, 0, 0}, {50, -50, 0}, {100, 0, 0}, {200, 0, 0}, {250, 50, 0}, {300, 0, 0}};
    dxkworld_s* world = dxw_createworld("shapes");
    dxw_setcurrentworld(world);
    dxs_beginsegment(0, 0, 0);
    // Five points make one arc, and the two left over draw nothing.
    acmd_draw_arc_preview(0, std::span(points).first(5));
    acmd_draw_arc_preview(0x10, points);
    drArcThroughThreePoints(points[0], points[1], points[2]);
    dxs_endsegment();
    const std::string shown = lineara::Dump(world);
    dxw_deleteworld(world);
    EXPECT_EQ(shown.substr(shown.find("\n  ") + 1),
              "  arc 0,0 100,0 0.5,0 colour 64 width 2 type 3\n"
              "  arc 0,0 100,0 0.5,0 colour 64 width 3 type 5\n"
              "  arc 200,0 300,0 -0.5,0 colour 64 width 3 type 5\n"
              "  arc 0,0 100,0 0.5,0 colour 6\n");
}
