/*
 * Draws model objects into world 1 and reads the picture back in three ways: as the box around one
 * segment, as the dumped text of an object's segments, and as what a pick finds at a spot. Most
 * tests create objects through models(), choose the form with Show, draw, and then compare one of
 * these. The view record that Show writes governs later drawing, so Show has to come before the
 * draw call it is meant for. Options, applied representations and the sketch drawer are also
 * shared, so tests that change them set them back. Two plain tests need no view: they check number
 * and vector helpers, and grid lines computed in a plane.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "commands/model/model_view.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/grid_sections.h"
#include "geometry/geo_transformation.h"
#include "groups/applied_representation.h"
#include "lineara/lineara.h"
#include "shell/startup/appl_script.h"
#include "support/coloured_model.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/dr_handles.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_label_drawer.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/dr_vectors.h"
#include "view/drawers/draw_solids.h"
#include "view/drawers/grafo/cut_shortening.h"
#include "view/drawers/grafo/part_pieces.h"
#include "view/drawers/object_colours.h"
#include "view/drawers/sketch_drawers.h"
#include "view/space/co_view_space.h"
#include "view/space/view_state.h"
#include "view/world/current_world.h"
#include "view/world/segment_hash.h"
#include "view/world/world_views.h"

namespace {

using Box_t = std::array<long, 4>;  // x and y, low and high

// Each test starts with form 1 in view 1. The destructor drops the cached view records, so flags
// that a test put there don't reach the next one.
class GrafoDrawers : public ModelView {
protected:
    GrafoDrawers() { Show(1); }
    ~GrafoDrawers() override { wrld_invalidate_view_record_cache(); }

    // Reads the record of view 1 first and replaces only its two flag fields, so all its other
    // settings stay as they were. Each call overwrites both fields: leaving out texts clears the
    // bits an earlier call set.
    static void Show(unsigned forms, unsigned texts = 0) {  // 1 fast, 2 exact, 4 parts as lines; 8 exact bolts, 0x20 holes
        wrld_set_current_world(1);
        wrld_set_draw_world(1);
        applView_t record;
        applGetViewRecord(record, 1);
        record.flags_c = forms;
        record.flags_d = texts;
        wrld_put_view_record_cache(record);
    }
    static db_part_s Of(const std::string& profile) {
        db_part_s part;
        part.name = "GIRDER";
        part.profile = profile;
        part.material = "S235JR";
        part.group = "3";
        return part;
    }
    static int Beam(const std::string& profile, const Vector_c& a, const Vector_c& b) {
        db_part_s part = Of(profile);
        return models().CreateBeam(part, a, b);
    }

    // Rounds to whole units, so expected boxes can be compared exactly. The corners start at zero:
    // if the inquiry writes nothing, the result equals Box_t().
    static Box_t Extent(int id, int piece = 0) {
        double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
        ziv_s_inqsegmexteme(wrld_segment_hash_find(id, piece), &x0, &y0, &x1, &y1);
        return {std::lround(x0), std::lround(y0), std::lround(x1), std::lround(y1)};
    }
    // Returns the box of piece 0 only. Several tests call it just to draw, then look at Content or
    // PieceAt.
    static Box_t Drawn(int id) {
        dr_draw_object(id, models().dbGetObjectType(id), 0, nullptr);
        return Extent(id);
    }
    // In the dump a segment's header starts at the margin and its body lines are indented, so a
    // header decides for all lines up to the next one. The blank before "id" keeps 15 from
    // matching 5. Segments of several pieces are joined, and an object without segments gives an
    // empty string.
    static std::string Content(int id) {  // of its segments
        const std::string all = lineara::Dump(dxw_getcurrentworld());
        std::istringstream lines(all);
        std::string own;
        bool isOwn = false;
        for (std::string line; std::getline(lines, line);) {
            if (!line.starts_with(' ')) isOwn = line.ends_with(" id " + std::to_string(id));
            if (isOwn) own += line + '\n';
        }
        return own;
    }
    // The class is taken by value because the pick wants the address of a list, here with one
    // entry. A hit whose piece is 0 can't be told from no hit, so this suits only pieces that are
    // numbered from 1.
    static int PieceAt(double x, double y, int segmentClass) {  // 0: nothing is there
        int kind = 0, piece = 0;
        dxksegment_s* segment = nullptr;
        double distance = 0;
        ziv_p_picworld(dxw_getcurrentworld(), nullptr, x, y, &segmentClass, 1, 1);
        return ziv_p_nextpic(&kind, &piece, &segment, &distance) == 0 ? piece : 0;
    }
};

// The text is evaluated once for the search, and again only on failure, when it is printed whole.
#define EXPECT_HOLDS(text, piece) EXPECT_NE((text).find(piece), std::string::npos) << (text)

}  // namespace

// One segment can be open at a time: creating 5001 fails while 5000 is open and works once 5000 is
// suspended.
TEST_F(GrafoDrawers, ASegmentIsOpenAloneAndCanBeSuspended) {
    ASSERT_TRUE(dr_create_segment(5000, 0, 4));
    ndr_polyline(std::array<Vector_c, 2>{{{0, 0, 0}, {10, 20, 0}}}, 2);
    EXPECT_FALSE(dr_create_segment(5001, 0, 4));
    dr_suspend_segment();
    EXPECT_TRUE(dr_create_segment(5001, 0, 4) && dr_close_segment());
    dr_resume_segment();
    // This line must land in 5000 again after the resume. Only then does its box reach x -30,
    // together with 0,0 and 10,20 from the polyline.
    ndr_draw_to({-30, 5, 0});
    EXPECT_TRUE(dr_close_segment());
    EXPECT_FALSE(dr_close_segment());
    EXPECT_HOLDS(system.TakeLog(), "not open when trying to close");
    EXPECT_EQ(Extent(5000), (Box_t{-30, 0, 10, 20}));
    EXPECT_HOLDS(Content(5000), "type 3");
    EXPECT_TRUE(drDeleteObjectSegment(5000, 0));
    EXPECT_FALSE(drDeleteObjectSegment(5000, 0));
    EXPECT_EQ(Content(5000), "");
}

// The upper beam crosses the lower one at x 1500. Both show their depth in plan: 190 for HEA200
// puts its edge at y 95, and 290 for HEA300 hides everything from 1500 - 145 = 1355 on.
TEST_F(GrafoDrawers, HiddenLinesAreDashedOrLeftOut) {
    const int below = Beam("HEA200", {0, 0, 0}, {3000, 0, 0}), above = Beam("HEA300", {1500, -1500, 500}, {1500, 1500, 500});
    const auto draw = [&](int type) {
        optOptions_c::Get().SetInt("QZ_HIDDEN_LINES_TYPE", type);
        EXPECT_EQ(drDrawHiddenLinesInView(std::array{below, above}, 1), 2);
        return Content(below);
    };
    const std::string dashed = draw(0), leftOut = draw(1);
    // The option outlives this test, so it goes back to dashed lines.
    optOptions_c::Get().SetInt("QZ_HIDDEN_LINES_TYPE", 0);
    EXPECT_HOLDS(dashed, "type 2");
    EXPECT_EQ(leftOut.find("type 2"), std::string::npos);
    EXPECT_HOLDS(leftOut, "0,95 1355,95") << "ends at the flange above";
}

TEST_F(GrafoDrawers, ARepresentationHidesAndColoursInFlatViews) {
    const int beam = Beam("IPE300", {0, 0, 0}, {5000, 0, 0});
    Drawn(beam);
    diaSetAppliedRepresentation({colourRow("All", diaCustomColorCode(250, 10, 10))}, "");
    EXPECT_EQ(drGetRecordColour(beam, "3"), 2) << "the nearest that such views have";
    diaSetAppliedRepresentation({colourRow("All", diaColorByClass, 0)}, "");
    // Hiding is no failure: the call returns true, but the segment drawn earlier must be gone as
    // well.
    EXPECT_TRUE(dr_draw_object(beam, DB_PART, 0, nullptr));
    EXPECT_EQ(Content(beam), "");
    diaClearAppliedRepresentation();
}

TEST_F(GrafoDrawers, WhatLiesBehindAnotherLineIsDrawnOnce) {
    const int beam = Beam("IPE300", {0, 0, 0}, {5000, 0, 0}), column = Beam("IPE300", {0, 2000, 0}, {0, 2000, 3000});
    EXPECT_EQ(Drawn(beam), (Box_t{0, -150, 5000, 150}));
    // Content has one header line and one line for each element, hence 1 + 6. Edges of the lower
    // side that coincide with upper ones would raise the count if they were drawn too.
    EXPECT_EQ(std::ranges::count(Content(beam), '\n'), 1 + 6) << "two ends, two edges and the web\n" << Content(beam);
    Drawn(column);
    EXPECT_GT(Content(column).size(), 1000) << "its section, with all roundings\n" << Content(column);
}

TEST(DrawingKernel, FormatsValuesAndTurnsVectors) {
    EXPECT_EQ(ndr_format_values(std::array{5.0}, -5, nullptr), "5.00");
    EXPECT_EQ(ndr_format_values(std::array{5.0, 10.0, 20.0, 30.0}, 0, nullptr), "5 (10, 20, 30)");
    // Each pass formats one value and halves the percent signs of the rest. The last placeholder
    // starts with eight, has four after the 1, two after the 2 and one after the 3, so the fourth
    // pass prints 4.0. The counts must therefore double from one placeholder to the next.
    EXPECT_EQ(ndr_format_values(std::array{1.0, 2.0, 3.0, 4.0}, 0, "%.0f %%.0f %%%%.0f %%%%%%%%.1f"), "1 2 3 4.0");
    // Two values without a format have no layout of their own, unlike one value or four.
    EXPECT_EQ(ndr_format_values(std::array{1.0, 2.0}, 0, nullptr), "");

    Vector_c v{1, 0, 7};
    // The axis needn't have unit length, and the height 7 along it stays.
    RotateVectorAboutAxis(v, {0, 0, 5}, std::numbers::pi / 2);
    EXPECT_LT(geometry::Distance(v, {0, 1, 7}), 1e-12);
    // Opposite directions count as parallel, and length doesn't matter.
    EXPECT_TRUE(dr_vectors_parallel({1, 0, 0}, {-2, 0, 0}, 2e-6));
    EXPECT_FALSE(dr_vectors_parallel({1, 0, 0}, {100, 1, 0}, 2e-6));
}

TEST_F(GrafoDrawers, AViewSpaceDrawsInItsOwnSystemsAndLeavesNoneBehind) {
    {
        coViewSpace_c space;
        space.MoveTo({1000, 100, 0});
        // The arguments are an origin and two points, not directions. These three lie on one line
        // and span no plane, so nothing is pushed.
        EXPECT_FALSE(space.PushCoordinateSystem({}, {1, 0, 0}, {2, 0, 0}));
        ASSERT_TRUE(space.PushCoordinateSystem({1000, 0, 0}, {1000, 1, 0}, {0, 0, 0}));
        // The new x axis runs along global y and the new y axis along global -x. The pen stays at
        // global 1000,100, which is 100 along the new x.
        EXPECT_LT(geometry::Distance(space.GetPenPosition(), {100, 0, 0}), 1e-9);
        space.CreateObjectSegment(5000, 4);
        // The half axis of 200 lies along local x, so it appears as y -200 to 200 in the global
        // box, and the 50 as x 950 to 1050.
        space.DrawEllipse({}, {200, 0, 0}, {0, 50, 0}, 2, 0);
        space.CloseSegment();
        space.PushGlobalCoordinateSystem();
        space.CreateObjectSegment(5001, 4);
        // The arc runs from the first point to the third, and its tangents meet at the second.
        // That puts the centre at 0,100 with radius 100. Half the width of 20 makes the outer
        // radius 110, which gives x 110 and y -10 in the box.
        space.DrawWideArc({0, 0, 0}, {100, 0, 0}, {100, 100, 0}, 20, 0, 0, 0.01);
        space.CloseSegment();
        space.CreateObjectSegment(5002, 4);
        space.DrawPolygon(std::array<Vector_c, 4>{{{0, 0, 0}, {0, 100, 0}, {400, 300, 0}, {400, 0, 0}}}, {0, 1, 0}, true, 10);
        space.CloseSegment();
        // Left pushed on purpose: the end of the block destroys the space, which has to take all
        // its systems off again.
        space.PushViewCoordinateSystem();
    }
    EXPECT_TRUE(geo_transformations_equal(geometry::Current(), {}));
    EXPECT_EQ(Extent(5000), (Box_t{950, -200, 1050, 200}));
    EXPECT_EQ(Extent(5001), (Box_t{0, -10, 110, 100}));
    EXPECT_EQ(Extent(5002), (Box_t{-10, 0, 410, 300})) << "with the wings of the arrows at both sides";
    // The sloping side rises from y 100 to 300 over 400, so it is at 200 in the middle. The two
    // spots lie 10 below and 10 above it.
    EXPECT_TRUE(PieceAt(200, 190, 4) && !PieceAt(200, 210, 4)) << "the middle arrow ends at the sloping side";
}

TEST_F(GrafoDrawers, APartIsItsOutlineItsSolidOrALine) {
    const int beam = Beam("IPE200", {0, 0, 0}, {3000, 0, 0}), bar = Beam("D100", {0, 1000, 0}, {3000, 1000, 0});
    const int column = Beam("HEA240", {0, 5000, 0}, {0, 5000, 3000});
    for (const unsigned form : {1, 2}) {
        Show(form);
        const Box_t box = Drawn(beam);
        EXPECT_EQ(box[2] - box[0], 3000) << form;
        Drawn(bar);
        EXPECT_TRUE(PieceAt(1500, 1050, 4) && PieceAt(1500, 950, 4) && !PieceAt(1500, 1020, 4)) << "a round bar has two sides; " << form;
    }
    Show(4);
    EXPECT_EQ(Drawn(beam), (Box_t{0, 0, 3000, 0}));
    const Box_t section = Drawn(column);
    // Width and depth are added, so the check holds whichever way the section is turned.
    EXPECT_EQ(section[2] - section[0] + section[3] - section[1], 240 + 230) << "a line seen end-on would be nothing";
    Show(4, 2);
    // With this text flag the line runs 100 past both ends.
    EXPECT_EQ(Drawn(beam), (Box_t{-100, 0, 3100, 0}));

    // A profile that can't be found still gives a picture, the line with its 100 at both ends,
    // even though outlines are asked for.
    Show(1);
    db_part_s lost = read<db_part_s>(beam);
    lost.profile = "NONE-SUCH";
    model::store::Db().Update(lost);
    EXPECT_EQ(Drawn(beam), (Box_t{-100, 0, 3100, 0}));
    // Pushes out what still sits in the stdio buffer before the log is taken.
    std::fflush(stdout);
    EXPECT_HOLDS(system.TakeLog(), "profile can not be drawn 'NONE-SUCH'");
}

// The beam ends at x 3000, so the plane at 2500 shortens it and the one at 3500 lengthens it. As
// the beam runs askew, its end is cut obliquely, and the fast outline must give the same box as
// the exact solid.
TEST_F(GrafoDrawers, AnOutlineEndsWhereTheSolidDoes) {
    for (const double at : {2500, 3500}) {
        const int beam = Beam("HEA200", {0, 0, 0}, {3000, 900, 0});
        const Vector_c plane[] = {{at, 0, 0}, {at, 100, 0}, {at, 0, 100}};
        ASSERT_TRUE(models().CreateFitting(beam, plane));
        Show(2);
        const Box_t exact = Drawn(beam);
        EXPECT_EQ(exact[2], at);
        Show(1);
        EXPECT_EQ(Drawn(beam), exact) << at;
    }
}

TEST_F(GrafoDrawers, FromAfarAPartIsALine) {
    const int beam = Beam("IPE200", {0, 0, 0}, {3000, 0, 0}), next = Beam("IPE200", {0, 500, 0}, {3000, 500, 0});
    // The shift binds tighter than the bar, so this is form 2 plus bit 10. With that bit the
    // picture is split into two ranges that meet at 50; without it no range is written.
    Show(2 | 1 << 10);
    Drawn(beam);
    EXPECT_HOLDS(Content(beam), "range 0,50");
    EXPECT_HOLDS(Content(beam), "range 50,");
    const int column = Beam("HEA240", {0, 5000, 0}, {0, 5000, 3000});
    Drawn(column);
    EXPECT_HOLDS(Content(column), "range 50,") << "it has no line to show, and doesn't vanish";
    Show(1);
    Drawn(next);
    EXPECT_EQ(Content(next).find("range"), std::string::npos);
}

// The beam fills x 800 to 1200. A cutter from 0 to 3000 enters after 800 and leaves 1800 before
// its end; one unit more on each side gives 801 and -1801. The cutter from -2150 stops at 850,
// inside the beam, and isn't shortened, though it still overlaps. The one from 5000 misses the
// beam, so its overlap is empty.
TEST_F(GrafoDrawers, ACutPartIsDrawnWhereItCuts) {
    const int beam = Beam("400*400", {1000, -2000, 0}, {1000, 2000, 0});
    const struct { double from, start, end; } cases[] = {{0, 801, -1801}, {750, 51, -2551}, {-2150, 0, 0}, {5000, 0, 0}};
    for (const auto& [from, start, end] : cases) {
        const int cut = models().CutPartWithPart(beam, Beam("100*100", {from, 0, 0}, {from + 3000, 0, 0}));
        const drCutShortening_t by = drComputeCutShortening(cut);
        EXPECT_NEAR(by.start, start, 1e-6) << from;
        EXPECT_NEAR(by.end, end, 1e-6) << from;
        EXPECT_EQ(by.overlap.size(), from == 5000 ? 0u : 4u);
    }
}

TEST_F(GrafoDrawers, BoltsAreSignsOrSolidsAndHolesAsTheViewSays) {
    db_bolt_s record;
    record.standard = "7990";
    record.size = 20;
    record.hole = 22;
    record.cutLength = 100;
    record.positions = {{0, 0, 0}, {100, 0, 0}};
    // The two points set the origin and direction of the group, so its positions 0 and 100 come to
    // x 400 and 500.
    const int bolts = models().CreateBolts(record, {Beam("IPE400", {0, -50, 0}, {3000, -50, 0})}, {400, 0, 0}, {1400, 0, 0});
    // Probes on the diagonal, away from lines that run along x or y through the bolt. The hole has
    // radius 11 and the shank 10, so 11.5 and 9.5 each lie 0.5 from one circle and 1.5 from the
    // other.
    const auto isLineAt = [](double radius) { return PieceAt(500 + radius * 0.7071, radius * 0.7071, 65) != 0; };
    Drawn(bolts);
    EXPECT_EQ(PieceAt(400, 5, 65), 1);
    EXPECT_EQ(PieceAt(500, 5, 65), 2);
    EXPECT_FALSE(isLineAt(11.5) || isLineAt(9.5));
    Show(1 | 0x20);
    Drawn(bolts);
    EXPECT_TRUE(isLineAt(11.5) && !isLineAt(9.5)) << "the hole alone";
    Show(1 | 8);
    Drawn(bolts);
    EXPECT_TRUE(isLineAt(9.5)) << "the shank";
}

TEST_F(GrafoDrawers, HandlesAndCornersArePiecesOfTheirOwn) {
    db_part_s part = Of("IPE200");
    const int polybeam = models().CreatePolybeam(part, {{0, 0, 0}, {1000, 0, 0}, {1000, 2000, 0}}), beam = Beam("IPE200", {}, {0, 900, 0});
    for (const int piece : {1, 2, 3}) drDrawSelectedPartPiece(polybeam, piece, 4);
    // The corner's mark reaches along both legs by 0.08 of their length: 80 of 1000 and 160 of
    // 2000.
    EXPECT_EQ(Extent(polybeam, 2), (Box_t{920, 0, 1000, 160}));
    EXPECT_EQ(Extent(polybeam, 3), (Box_t{1000, 2000, 1000, 2000}));
    // One call removes the segments of all three pieces.
    EXPECT_TRUE(drDeleteObjectSegmentsById(polybeam));
    for (const int piece : {1, 2, 3}) EXPECT_FALSE(wrld_segment_hash_find(polybeam, piece));

    db_part_s sheet = Of("PL20");
    const int plate = models().CreatePlate(sheet, {{100, 100, 0}, {900, 100, 0}, {900, 600, 0}});
    drDrawSelectedPartPiece(plate, 2, 4);
    EXPECT_EQ(Extent(plate, 2), (Box_t{100, 100, 900, 600})) << "its edges";

    const auto record = read<db_object_s>(beam);
    // A straight beam has no piece 5, and asking for it is refused. Piece 2 is its end point.
    EXPECT_FALSE(drDrawPartHandle(record, 5));
    EXPECT_TRUE(drDrawPartHandle(record, 2));
    EXPECT_EQ(Extent(beam, 2), (Box_t{0, 900, 0, 900}));
    EXPECT_HOLDS(Content(beam), "layer 10");
    // The handle itself is on layer 10, but the segment level reads 5 after it.
    EXPECT_EQ(drGetSegmentLevel(), 5);
}

TEST_F(GrafoDrawers, MarksOfPointsCutsAndConstructionObjects) {
    const int onPlane = models().CreatePoint({10, 10, 0}), above = models().CreatePoint({20, 20, 5});
    // Lies too deep for the view, so it gets no segment at all, while height 0 and height 5 differ
    // only in colour.
    const int tooLow = models().CreatePoint({30, 30, -5000});
    for (const int point : {onPlane, above, tooLow}) Drawn(point);
    EXPECT_HOLDS(Content(onPlane), "colour 24");
    EXPECT_HOLDS(Content(above), "colour 31");
    EXPECT_EQ(Content(tooLow), "");

    const Vector_c plane[] = {{2000, 0, 0}, {2000, 100, 0}, {2000, 300, 100}};  // what lies beyond x 2000 goes away
    // In plan the three points span y 0 to 300, and the mark adds 50 at both ends. It reaches 50
    // from x 2000 towards the side that goes away, where the normal of the points, taken in their
    // order, also points.
    EXPECT_EQ(Drawn(models().CreateLineCut(Beam("IPE200", {}, {3000, 0, 0}), plane)), (Box_t{2000, -50, 2050, 350}));

    db_construction_s line, circle;
    line.p = {{{0, 0, 0}, {1000, 0, 0}}};
    line.extension = 250;
    EXPECT_EQ(Drawn(models().CreateConstructionLine(line)), (Box_t{-250, 0, 1250, 0}));
    // The centre comes first. Both other points are 500 away from it, the second as 300 across and
    // 400 up, so the tilted circle is only 300 wide in x.
    circle.p = {{{0, 0, 0}, {0, 500, 0}, {300, 0, 400}}};
    EXPECT_EQ(Drawn(models().CreateConstructionCircle(circle)), (Box_t{-300, -500, 300, 500}));
}

TEST(GridSections, APlanHasAxesAnElevationLevels) {
    System system;
    system.NewModel();
    db_grid_s grid;
    grid.origin = {100000, 0, 0};
    grid.coordinates[0] = "0 6000";
    grid.coordinates[1] = "0 4000";
    grid.coordinates[2] = "0 3000";
    grid.labels[0] = "1 2";
    grid.labels[1] = "A B";
    grid.labels[2] = "+0 +3000";
    // All three directions run 100 past their first coordinate and 500 past their last: an axis
    // over y 0 to 4000 goes from -100 to 4500.
    for (auto& extensions : grid.extensions) {
        extensions[0] = 100;
        extensions[1] = 500;
    }
    // Prints the lines relative to the grid's origin, so the 100000 doesn't appear in the expected
    // text.
    const auto linesIn = [&](const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
        std::string text;
        for (const GridLine_s& line : model::GetGridLinesInPlane(grid, geometry::CoordinateSystem(origin, x, y))) {
            text += line.label;
            for (const Vector_c& p : {line.a - grid.origin, line.b - grid.origin})
                text += ' ' + std::to_string(std::lround(p.x)) + ',' + std::to_string(std::lround(p.y)) + ',' +
                        std::to_string(std::lround(p.z));
            text += "; ";
        }
        return text;
    };
    EXPECT_EQ(linesIn({0, 0, 70}, {1, 0, 0}, {0, 1, 0}),
              "1 0,-100,70 0,4500,70; 2 6000,-100,70 6000,4500,70; A -100,0,70 6500,0,70; B -100,4000,70 6500,4000,70; ");
    // This plane stands at axis 2, 6000 from the origin. The numbered axes don't appear here,
    // while the lettered ones stand upright and the levels run across, both at x 6000.
    EXPECT_EQ(
        linesIn({106000, 0, 0}, {0, 1, 0}, {0, 0, 1}),
        "A 6000,0,-100 6000,0,3500; B 6000,4000,-100 6000,4000,3500; +0 6000,-100,0 6000,4500,0; +3000 6000,-100,3000 6000,4500,3000; ");
}

TEST_F(GrafoDrawers, ALabelIsItsItemsInARow) {
    const int beam = Beam("IPE200", {}, {3000, 0, 0});
    models().SetAttribute(beam, "camber", 2.5);
    models().SetAttribute(beam, "storey", 4);
    drXLabelDrawer_ci label;
    // A label without items has nothing to draw.
    EXPECT_FALSE(drDrawLabelText(label, {}, 0));
    for (const int kind : {25, 24, 10, 38}) EXPECT_TRUE(label.AddLabelItem("", beam, 0, 0, 0, kind, 0));
    for (const char* name : {"camber", "storey"}) EXPECT_TRUE(label.AddLabelItem(name, beam, 0, 0, 0, 16, 0));
    // Refused items leave no trace in the text compared below.
    EXPECT_FALSE(label.AddLabelItem("CAST_UNIT_POS", beam, 0, 0, 0, 16, 0)) << "it is of steel";
    EXPECT_FALSE(label.AddLabelItem("", 999999, 0, 0, 0, 25, 0));
    // Every item is followed by a blank, the last one too. A real number gets three decimals, a
    // whole number none.
    EXPECT_EQ(label.GetText(), "GIRDER IPE200 S235JR 3 2.500 4 ");

    drXLabelDrawer_ci asInDialogs;
    // Seconds since 1970. Noon UTC keeps the date the same in time zones less than twelve hours
    // away.
    models().SetAttribute(beam, "PLANNED_FABRICATION", 1'000'036'800);  // noon
    models().SetAttribute(beam, "OBJECT_LOCKED", 1);
    for (const char* name : {"OBJECT_LOCKED", "PLANNED_FABRICATION"}) asInDialogs.AddLabelItem(name, beam, 0, 0, 0, 16, 0);
    EXPECT_EQ(asInDialogs.GetText(), "Yes 09.09.2001 ");
    // The lock comes off before the beam is numbered and changed below.
    models().SetAttribute(beam, "OBJECT_LOCKED", 0);

    drXLabelDrawer_ci position;
    models().CommitChanges();
    ASSERT_TRUE(vgRunScriptLine("action NumberModified", [](const char*) {}));
    EXPECT_TRUE(position.AddLabelItem("", beam, 0, 0, 0, 23, 0));
    // Drops the blank after the item, so that the mark can be put right behind the number.
    const std::string numbered = position.GetText().substr(0, position.GetText().size() - 1);
    db_part_s changed = read<db_part_s>(beam);
    changed.profile = "IPE300";
    model::store::Db().Update(changed);
    models().CommitChanges();
    // The new profile makes the number out of date, which the label shows as "(?)". The first item
    // keeps the text it got when it was added, so the label holds both states.
    EXPECT_TRUE(position.AddLabelItem("", beam, 0, 0, 0, 23, 0));
    EXPECT_EQ(position.GetText(), numbered + ' ' + numbered + "(?) ");
}

TEST_F(GrafoDrawers, ThePictureOfASketchFollowsItsItems) {
    db_sketch_s record;
    const int sketch = model::store::Db().Insert(record);
    models().SetCurrentSketch(sketch);
    // Comes before the first item, because items are drawn as they are inserted: the boxes below
    // are read without any draw call.
    drRegisterSketchDrawer();
    SketchService_c& sketches = models().Sketches();
    const auto add = [&](const char* kind, std::vector<Vector_c> points, Ids_t items = {}, std::vector<int> handles = {}) {
        const auto item = sketches.Create(kind);
        item->Record().points = points;
        item->Record().items = items;
        item->Record().handles = handles;
        EXPECT_TRUE(sketches.Insert(*item, sketch)) << kind;
        return item->GetId();
    };
    // The arc is given by start, end and a point between them. It is a half circle with radius 100
    // over the line, so the two close an area.
    const int line = add("line", {{0, 0, 0}, {200, 0, 0}}), arc = add("arc", {{200, 0, 0}, {0, 0, 0}, {100, 100, 0}});
    // The handles pick a point of each item: 1 is the end of the line and 0 the start of the arc,
    // both at 200,0.
    const int joint = add("coincident", {}, {line, arc}, {1, 0}), width = add("distance", {{0, -50, 0}}, {line});
    EXPECT_EQ(Extent(arc), (Box_t{0, 0, 200, 100}));
    EXPECT_HOLDS(Content(joint), "symbol");
    EXPECT_HOLDS(Content(width), "D1 (200.00)");
    drDrawSketch(sketch);
    EXPECT_EQ(Extent(sketch), (Box_t{0, 0, 200, 100}));

    // Removing the arc must also redraw the sketch's own segment, since the line alone encloses
    // nothing.
    sketches.Remove(*sketches.Find(sketch, arc), sketch);
    EXPECT_EQ(Extent(sketch), Box_t()) << "nothing is closed any more";
    EXPECT_EQ(Content(arc), "");
    // While drawing is off, an item can still be inserted but gets no segment.
    drSetSketchDrawingOn(false);
    EXPECT_EQ(Content(add("circle", {{0, 0, 0}, {50, 0, 0}})), "");
    drSetSketchDrawingOn(true);
    drUnregisterSketchDrawer();
    models().SetCurrentSketch(0);
}
