/*
 * Checks what 3-D views draw by comparing pictures of a real view. A test takes a ViewPicture,
 * changes something, takes another and measures the pixels in which the two differ; returning to
 * zero differing pixels proves that a figure is gone. The fixture sets up a new model and a view
 * from above in which 10 mm make one pixel, so the expected sizes follow from the lengths in the
 * model. Pictures can be compared only under the same camera, which is why tests that turn the
 * view go back before they compare again.
 */
#include <gtest/gtest.h>

#include "base/model_library.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "dialogs/views/view_settings.h"
#include "fenestra/commands.h"
#include "fenestra/drive.h"
#include "os/input.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/containers/bitmap_fonts.h"
#include "view/containers/graphics_containers.h"
#include "view/containers/grid_lines.h"
#include "view/dgl/dimensions.h"
#include "view/dgl/extrema_boxes.h"
#include "view/dgl/figures.h"
#include "view/dgl/measures.h"
#include "view/dgl/presentation_symbols.h"
#include "view/dgl/presentation_world.h"
#include "view/dgl/temporary_graphics.h"
#include "view/dgl/view_colors.h"
#include "view/drawers3d/dr_gl_drawers.h"
#include "view/libio/draw_views.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"
#include "view/windows/view_camera.h"
#include "view/world/current_world.h"

// What 3-D views show beside the parts. Seen from above, 10 mm for a pixel, with the origin in the middle.

namespace {

class ViewGraphics : public testing::Test {
protected:
    ViewGraphics() {
        system.NewModel();
        view = openShadedView();
        wrld_set_current_world(view);
        Look({0, 0, 0}, {0, 0, -1}, 10);
    }
    // Grid and axes are updated after each change of the camera, since their labels are placed
    // according to the window.
    void Look(const Vector_c& centre, const Vector_c& direction, double scale) const {
        lookAt(view, centre, direction, scale);
        glUpdateGridAndAxes(view);
    }
    const GlWindowRow& Window() const { return *glSelectWindowRow(view); }
    // Commits at once, so that a picture taken straight after the call shows the beam.
    static int Beam(const Vector_c& a, const Vector_c& b) {
        db_part_s part;
        part.profile = "PL200*200";
        part.group = "3";
        part.material = "S235JR";
        const int id = models().CreateBeam(part, a, b);
        models().CommitChanges();
        return id;
    }

    // The model system must exist before the view is opened, and being declared first it is also
    // destroyed last.
    System system;
    int view = 0;
};

}  // namespace

TEST_F(ViewGraphics, GridLinesAreDashedAndTheirLabelsStayInTheWindow) {
    const ViewPicture empty(view);
    const int grid = Window().Grid, plain = glGridAddLabel(grid, {{0, 0, 0}, ""}, {{1, 0, 0}, ""});
    const auto dashes = ViewPicture(view).From(empty);
    // Grid coordinates are in metres: the line is 1000 mm or 100 pixels long, but its dash pattern
    // ends in a gap after 0.89.
    EXPECT_NEAR(dashes.width, 89, 2) << "it ends with the dot from 0.84 to 0.89";
    // Pixels per row of the picture give the drawn length, about half of the 100 pixels.
    EXPECT_NEAR(dashes.pixels / double(dashes.height), 50, 6);
    EXPECT_EQ(glGridDeleteLabel(grid, plain), 0);
    // Deleting returns 0 when the label was there and 1 when it is already gone, while 0 from
    // glGridAddLabel means that nothing was added.
    EXPECT_EQ(glGridDeleteLabel(grid, plain), 1);
    EXPECT_EQ(glGridAddLabel(grid, {{NAN, 0, 0}, "A"}, {{1, 0, 0}, "A"}), 0);

    // The line is 1000 m long and its ends lie far outside the window. Its labels therefore have
    // to be moved to the edges by the update below, which is all that the second picture may
    // differ in.
    ASSERT_TRUE(glGridAddLabel(grid, {{-500, 0, 0}, "Ä1", 0, 20}, {{500, 0, 0}, "Ä1", 0, 20}));
    const ViewPicture unplaced(view);
    glUpdateGridAndAxes(view);
    const auto labels = ViewPicture(view).From(unplaced);
    EXPECT_NEAR(labels.width, empty.width - 10, 6) << "one at each side";
    EXPECT_LT(labels.height, 20);
}

TEST_F(ViewGraphics, AClipPlaneCutsAwayWhatItsNormalPointsTo) {
    const int box = Window().WorkAreaBox;
    Beam({-2000, 1000, 0}, {2000, 1000, 0});
    const ViewPicture whole(view);
    const auto isBeamAt = [&](int x) {
        // The beam lies at y = 1000, which is 100 pixels above the middle. Comparing with the
        // uncut picture at that height tells whether it is still there.
        return ViewPicture(view).At(whole.width / 2 + x, whole.height / 2 - 100) == whole.At(whole.width / 2 + x, whole.height / 2 - 100);
    };
    // A normal without length gives no plane, and the identifier 0.
    EXPECT_EQ(dzx_clipplanecreate(box, {0, 0, 0}, {0, 0, 0}), 0);
    // The plane stands at x = 0.5 m or 50 pixels. With its normal to the right, the beam ends
    // between the probes at 45 and 55; turning the normal round swaps the two results.
    const int plane = dzx_clipplanecreate(box, {0.5, -1, 0}, {1, 0, 0});
    EXPECT_TRUE(isBeamAt(45));
    EXPECT_FALSE(isBeamAt(55));
    ASSERT_EQ(dzx_clipplaneset(plane, {0.5, -1, 0}, {-1, 0, 0}), 0);
    EXPECT_FALSE(isBeamAt(45));
    EXPECT_TRUE(isBeamAt(55));
    EXPECT_NE(ViewPicture(view).At(whole.width / 2 + 44, whole.height / 2 + 87), whole.At(whole.width / 2 + 44, whole.height / 2 + 87))
        << "a blade of the scissors, on the side that is cut away";

    double pixels = 0;
    // The plane's point lies 50 pixels right of the middle and 100 below it. The pointer is off by
    // 3 and 4, which makes a distance of 5.
    EXPECT_EQ(dzx_containernearestplane(box, Window().GlWindow, whole.width / 2 + 53, whole.height / 2 + 104, &pixels), plane);
    EXPECT_NEAR(pixels, 5, 1);
    Look({0, 0, 0}, {1, 2, -1}, 30);
    EXPECT_NE(ViewPicture(view), whole);
    // The camera has to be back where it was when whole was taken, or the last comparison would
    // find differences that have nothing to do with the plane.
    Look({0, 0, 0}, {0, 0, -1}, 10);
    EXPECT_EQ(dzx_clipplanedelete(plane), 0);
    EXPECT_EQ(ViewPicture(view).From(whole).pixels, 0);
}

TEST_F(ViewGraphics, TemporaryGraphicsComeAndGo) {
    const ViewPicture empty(view);
    const auto pickable = [] {
        int count = 0;
        dglVisitTemporaryLines(0, [&](int, const Vector_c&, const Vector_c&) { ++count; });
        return count;
    };
    const dglTemporaryLook_t red{.colour = {1, 0, 0}, .isPickable = true};
    const Vector_c corners[] = {{0, 0, 0}, {0, 0, 0}, {1000, 0, 0}, {1000, 500, 0}, {0, 500, 0}};
    // The first two corners are equal. Two of them make no line and three make no polygon, so both
    // calls return 0.
    EXPECT_EQ(dglDrawTemporaryPolylineNewId({corners, 2}, red, 0), 0);
    EXPECT_EQ(dglDrawTemporaryPolygonNewId({corners, 3}, red, 0), 0);

    const int line = dglDrawTemporaryPolylineNewId(corners, red, -1);
    // Five corners with one repeated leave three edges that can be picked, because the edge
    // without length is not counted and the polyline is not closed.
    EXPECT_EQ(pickable(), 3);
    EXPECT_NEAR(ViewPicture(view).From(empty).width, 101, 2);
    const int face = dglDrawTemporaryPolygonNewId(corners, red, 0), text = dglDrawTemporaryTextNewId({0, -500, 0}, "Träger", red, 0);
    // The face covers 100 x 50 = 5000 pixels; the text and the outline add the rest.
    EXPECT_NEAR(ViewPicture(view).From(empty).pixels, 5300, 300);
    for (const int id : {line, face, text}) EXPECT_TRUE(dglRemoveTemporaryGraphic(id, 1));
    // An identifier can be removed once; a second removal reports that nothing was there.
    EXPECT_FALSE(dglRemoveTemporaryGraphic(line, 1));
    EXPECT_EQ(pickable(), 0);

    dglDrawExtremaBox(7, 0, 70, DGL_BOX_TEMPORARY, {{0, 0, 0}, {800, 300, 100}});
    // The side of 300 mm takes 30 pixels, plus the width of the lines.
    EXPECT_NEAR(ViewPicture(view).From(empty).height, 32, 2);
    dglClearExtremaBoxes();
    EXPECT_EQ(ViewPicture(view).From(empty).pixels, 0);
    EXPECT_EQ(glSelectLayerRow(GL_LAYER_VIEW_LIBRARY, view)->symbols.size(), 1u) << "that of the origin";

    int counter = 0;
    EXPECT_TRUE(dglDrawMarkerCross({0, 0, 0}, 500, counter));
    EXPECT_EQ(counter, 3);
    EXPECT_NEAR(ViewPicture(view).From(empty).width, 100, 12);
}

TEST_F(ViewGraphics, SelectedPartsTellTheirLengthUnlessThereAreMany) {
    const int first = Beam({-2000, 1000, 0}, {1000, 1000, 0});
    // Looks for the dimension's own row in the scene and not for pixels, since the highlight of a
    // selected part changes the picture as well.
    const auto isLengthShown = [&] {
        GlLayerRow* const lines = glSelectLayerRow(GL_LAYER_VIEW_LIBRARY, view);
        return lines && glSelectObjectRow(*lines, first, dglDimensionSubId, 1);
    };
    selt_select_all_selectable();
    EXPECT_TRUE(isLengthShown());
    selt_unselect_all();
    EXPECT_FALSE(isLengthShown());

    constexpr int assemblyType = 97;
    selt_select_object(FNK_EVENT_TOGGLE, models().GetAssemblyOf(first), 0, assemblyType);
    // Moving the part makes it be drawn anew. That must not bring up its length, because the part
    // itself is not selected.
    models().MoveObjects({first}, {0, 1, 0});
    models().CommitChanges();
    EXPECT_FALSE(isLengthShown()) << "of a part that is drawn anew while only its assembly is selected";
    selt_unselect_all();

    // With the first beam this makes 501 selected parts, too many for lengths to be shown.
    for (int i = 0; i < 500; ++i) Beam({-2000, 10.0 * i, 0}, {1000, 10.0 * i, 0});
    selt_select_all_selectable();
    EXPECT_FALSE(isLengthShown()) << "it would take longer than all the rest";
    selt_unselect_all();
}

TEST_F(ViewGraphics, MeasuresAndTheLengthOfASelectedPart) {
    const int beam = Beam({-2000, 1000, 0}, {1000, 1000, 0});
    const ViewPicture plain(view);
    // Shown twice but hidden only once below: the second call has to replace the first dimension,
    // or one would be left in the picture.
    for (int twice = 0; twice < 2; ++twice) dglShowSelectionDimension(beam, 0, 4, view);
    Look({0, 0, 0}, {0, 0, -1}, 10);
    EXPECT_NEAR(ViewPicture(view).From(plain).width, 301, 2);
    dglHideSelectionDimension(beam, 0, 4, view);
    // A difference of 0.9 mm along x is refused although the points are 500 mm apart in y, so only
    // the named direction counts. The angle below spans 1 mm at a distance of 2000.
    EXPECT_EQ(dglMeasureDistance("x", {0, 0, 0}, {0.9, 500, 0}, {0, 900, 0}), 1);
    EXPECT_EQ(dglMeasureAngle({0, 0, 0}, {2000, 0, 0}, {2000, 1, 0}), 1);
    EXPECT_EQ(ViewPicture(view).From(plain).pixels, 0) << "too little to measure";

    // From -2000 to -500 makes 1500 mm or 150 pixels; the 300 mm in y play no part.
    dglMeasureDistance("x", {-2000, 0, 0}, {-500, -300, 0}, {0, -1000, 0});
    EXPECT_NEAR(ViewPicture(view).From(plain).width, 152, 4);
    dglMeasureDistance("b", {0, -2000, 0}, {1200, -1100, 0}, {1200, -1800, 0});
    dglMeasureAngle({1300, 0, 0}, {2200, 0, 0}, {1800, 500, 0});
    EXPECT_NEAR(dglAngleBetween({0, 0, 0}, {1000, 0, 0}, {1000, 0, 1000}), 45, 1e-6) << "in an elevation";
    // In plan the angle runs anticlockwise through the full circle, so a direction 45 degrees to
    // the right is 360 - 45 = 315.
    EXPECT_NEAR(dglAngleBetween({0, 0, 0}, {1000, 0, 0}, {1000, -1000, 0}), 315, 1e-6);
    double radius = 0, length = 0;
    // The three points lie on a half circle of radius 500, whose length is 500 times pi.
    dglMeasureArc({0, 0, 0}, {500, 500, 0}, {1000, 0, 0}, radius, length);
    EXPECT_NEAR(radius, 500, 1e-6);
    EXPECT_NEAR(length, 1570.8, 0.01);
    EXPECT_GT(ViewPicture(view).From(plain).pixels, 1000);
    // The first number is the distance itself and the next three are its components: 3 and 4 give
    // 5.
    EXPECT_EQ(dglMeasureText(std::array{5.0, 3.0, 4.0, 0.0, 5.0, 0.0, 0.0}), "5 (3, 4, 0)");
}

TEST_F(ViewGraphics, PrimitivesOfDrawingsBecomeASymbol) {
    const ViewPicture empty(view);
    grprGraphicalSegment_ci mark(1, 2, 1, 1, {});
    auto dashed = std::make_unique<grprGraphicalPrimitiveGroup_ci>(2, 2, 1, grprDrawState());
    dashed->Add(new grprLineSegmentPrimitive_ci({0, -2, 0}, {20, -2, 0}));
    mark.Add(std::move(dashed));
    mark.Add(new grprArcSegmentPrimitive_ci({30, 0, 0}, {20, 0, 0}, 0.5));
    mark.Add(new grprTextPrimitive_ci("a5 Ö", "", {0, 0, 0}, 0, 4, 4));

    const auto object = glNewObject(-3, 1, 0, 13, 0, view, GL_LAYER_VIEW_LIBRARY);
    const SymbolTemplateRow symbol = glNewSymbol(13, 1, 0, *glSelectLayerOfType(*object, GL_LAYER_VIEW_LIBRARY));
    glSetSymbolMaterial(symbol, dglGetFixedMaterial(*object, GL_LAYER_VIEW_LIBRARY, dglBlue));
    // The factor 100 turns drawing units into millimetres: the line to 20 and the arc on to 30
    // make 3000 mm or 300 pixels. In height the line lies 20 pixels below the base and the arc
    // rises 50 above it, half its chord.
    lumoraSymbolPresentationPrimitiveDrawVisitor_ci visitor(symbol, 100);
    EXPECT_TRUE(mark.Accept(visitor));
    glAddSymbolInstanceToObject(*object, {1, 0, GL_LAYER_VIEW_LIBRARY}, visitor.GetSymbol(), {{-1000, 0, 0}});
    const auto drawn = ViewPicture(view).From(empty);
    EXPECT_NEAR(drawn.width, 301, 2);
    EXPECT_NEAR(drawn.height, 72, 4) << "the arc bulges upwards";
}

TEST_F(ViewGraphics, ADrawingIsShownAtItsSizeInTheModelUntilItIsUnplotted) {
    const ViewPicture empty(view);
    grprView_ci drawing(2, {}, {{-1000, 0, 0}, {0, 0, 0}, {-1000, 1000, 0}}, 1 / 20.0);
    // At 1 to 20 the line of 100 stands for 2000 mm, and the 500 left out are added again: 2500 mm
    // or 250 pixels.
    drawing.m_SplitX = {1000, 1500};  // half a metre is left out on paper
    for (const double y : {0, 10}) {
        auto segment = std::make_unique<grprGraphicalSegment_ci>(5, 2, 1, 1, grprDrawState());
        segment->Add(new grprLineSegmentPrimitive_ci({0, y, 0}, {100, y, 0}));
        segment->Add(new grprTextPrimitive_ci("B1", "Arial", {5, y + 1, 0}, 0, 7, 7));
        drawing.Add(std::move(segment));
    }
    lumoraPresentationWorld_c& world = lumoraPresentationWorld_c::Get();
    // Accepted twice, the drawing must replace itself: a single unplot later has to remove all of
    // it.
    for (int twice = 0; twice < 2; ++twice) EXPECT_TRUE(drawing.Accept(world.GetDrawVisitor()));
    Look({0, 0, 0}, {0, 0, -1}, 10);
    const auto drawn = ViewPicture(view).From(empty);
    EXPECT_NEAR(drawn.width, 251, 2);
    EXPECT_NEAR(drawn.height, 35, 4) << "both segments, though they have one identifier";
    drawing.Accept(world.GetUnplotVisitor());
    EXPECT_EQ(ViewPicture(view).From(empty).pixels, 0);
}

TEST_F(ViewGraphics, ADistanceRunsFromItsPlaneToItsHandle) {
    coDistance_c distance(1);
    distance.Record().object = Beam({500, 1000, 0}, {500, 2000, 0});
    distance.Record().subObject = 1;
    distance.Record().value = 1500;
    distance.Record().direction = {1, 0, 0};
    const ViewPicture plain(view);
    ASSERT_TRUE(distance.Insert());
    EXPECT_TRUE(drGLDistanceDrawer_ci().Bind(&distance, view)->Draw());
    // The value of 1500 mm gives 150 pixels, and one more for the line itself.
    EXPECT_NEAR(ViewPicture(view).From(plain).width, 151, 2);
}

TEST_F(ViewGraphics, APlaneFollowsThePointerAlongItsNormalOrWithShiftInItself) {
    const struct {
        Vector_c normal;
        bool withShift;
        int right, down;
        Vector_c moved;
    } cases[] = {{{0.6, 0, 0.8}, false, 30, 40, {0.3, 0, 0.4}},
                 {{0.6, 0, 0.8}, true, 40, 30, {0.4, -0.3, -0.3}},
                 {{1, 0, 0}, false, 30, 40, {0.3, 0, 0}},  // seen edge-on
                 {{0, 0, 1}, false, 30, 30, {0, 0, 0}}};
    const std::string area(applGetViewFirstWindowName(view));
    const int x = Window().Width / 2, y = Window().Height / 2;
    // A pixel is 0.01 m, so 30 right and 40 down is (0.3, -0.4). Along the normal (0.6, 0, 0.8)
    // the plane must go 0.5 to be 0.3 further right, which lifts it by 0.4. With shift it stays in
    // itself: 0.4 to the right costs 0.6 * 0.4 / 0.8 = 0.3 in height. A normal towards the viewer
    // has no direction on the screen, so nothing moves.
    for (const auto& [normal, withShift, right, down, moved] : cases) {
        const int plane = dzx_clipplanecreate(Window().WorkAreaBox, {0, 0, 0}, normal);
        fenestra::drive::Pointer(area, {.x = x, .y = y});
        ASSERT_EQ(dzx_clipplanestartdrag(plane, Window().GlInteractor), 0);
        // A drag that is already running refuses a second start.
        EXPECT_EQ(dzx_clipplanestartdrag(plane, Window().GlInteractor), 1);
        fenestra::drive::Pointer(area, {.x = x + right, .y = y + down});
        os::SetKeyState(16, withShift);
        EXPECT_EQ(dzx_clipplanedrag(plane), 0);
        // The key is released at once, or the following cases would be dragged as if with shift.
        os::SetKeyState(16, false);
        Vector_c point, after;
        dzx_clipplaneget(plane, &point, &after);
        // The tolerance is a little more than the 0.01 m of one pixel.
        EXPECT_LT(geometry::Distance(point, moved), 0.012) << point.x << ' ' << point.y << ' ' << point.z;
        dzx_clipplanedelete(plane);  // in mid-drag: the next one must be able to start
    }
}

TEST_F(ViewGraphics, BoltSpacingsAreMeasuredAndStayUntilTheViewIsDrawnAnew) {
    const int beam = Beam({-1000, 0, 0}, {1000, 0, 0});
    db_bolt_s record;
    record.distX = "400 600";
    record.distY = "120";
    record.shape = 1;
    record.size = 20;
    record.positions = models().MakeBoltPositions("400 600", "120", 1);
    const int bolts = models().CreateBolts(record, {beam}, {-500, 0, 0}, {500, 0, 0});
    models().CommitChanges();
    Look({0, 0, 0}, {0, 0, -1}, 4);
    const ViewPicture plain(view);
    ASSERT_EQ(dglMeasureBolts(bolts, beam), 1);
    // Two spacings along the bolts and one across them, 400, 600 and 120.
    EXPECT_EQ(glListObjectRows(*glSelectLayerRow(GL_LAYER_VIEW_CONTAINERS, view), dglNoObject).size(), 3u);
    const ViewPicture measured(view);
    EXPECT_GT(measured.From(plain).pixels, 400);
    // The text lies 500 mm below the axis of the beam and within its width, so the beam would hide
    // it if depth counted.
    EXPECT_TRUE(dglDrawTextMarker({-800, -30, -500}, 2, "here"));
    EXPECT_GT(ViewPicture(view).From(measured).pixels, 50) << "a text is read through the beam above it";
    io_redraw_model();
    EXPECT_EQ(ViewPicture(view).From(plain).pixels, 0);
}
