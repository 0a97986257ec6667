/*
 * Builds trees of graphical primitives, sends them through the visitors that draw, highlight and
 * erase, and compares the dump of a 2-D world with the expected text. Drawing goes to the current
 * world, so the fixture makes its own world current first. Further tests follow pictures shared by
 * two segments, the drawer's views filed by model view and identifier, and the sizes the drawer
 * reports. Nearly each test erases what it drew, as the presentation is expected to leave the
 * world empty.
 */
#include <gtest/gtest.h>

#include <memory>

#include "base/kit/groups.h"
#include "commands/kit/kit_drawer.h"
#include "commands/kit/presentation_bitmaps.h"
#include "lineara/presenter.h"
#include "pixela/raster.h"
#include "support/system.h"
#include "view/world/current_world.h"

namespace {

class Presentation : public testing::Test {
protected:
    Presentation() { dxw_setcurrentworld(world); }
    ~Presentation() override {
        // The current world is unset before it is deleted, so that nothing goes on pointing to it.
        dxw_setcurrentworld(nullptr);
        dxw_deleteworld(world);
    }
    std::string Shown() { return lineara::Dump(world); }

    System system;
    dxkworld_s* world = dxw_createworld("presentation");
};

grprDrawState filled(uint8_t colour, int16_t style) {
    grprDrawState state;
    grprDrawState_Init(state, colour, style);
    return state;
}

// Joins each corner to the next and the last one to the first, so the path is closed without
// repeating a corner: three corners give three lines. It needs at least one corner to be of use.
std::unique_ptr<grprPathPrimitive_ci> contour(std::initializer_list<Vector_c> corners) {
    auto path = std::make_unique<grprPathPrimitive_ci>();
    for (auto corner = corners.begin(); corner != corners.end(); ++corner)
        path->Add(new grprLineSegmentPrimitive_ci(*corner, corner + 1 == corners.end() ? *corners.begin() : corner[1]));
    return path;
}

// The content is handed over to the view and not deleted by the tests. The place 100,200 is what
// appears as "group 100,200" in the dumps.
std::unique_ptr<grprView_ci> viewWith(int id, grprPrimitive_c* content) {
    auto view = std::make_unique<grprView_ci>(id, Vector_c{100, 200, 0}, geoFrame4(), 0.1);
    view->Add(content);
    return view;
}

}  // namespace

TEST_F(Presentation, DrawsEveryKindInItsGroupAndErasesItAgain) {
    grafoPresentationWorld_c presentation;
    // The numbers come back in the dump: identifier 7, colour 2, type 8, width 3, layer 3 and
    // class 311.
    auto* object = new grprGraphicalSegment_ci(7, 2, 8, 3, filled(4, 1), 3, 311);
    object->Add(new grprLineSegmentPrimitive_ci({0, 0, 0}, {10, 0, 0}));
    object->Add(new grprArcSegmentPrimitive_ci({0, 0, 0}, {10, 0, 0}, 0.5));
    object->Add(new grprCirclePrimitive_ci({5, 5, 0}, 2));
    object->Add(new grprTextPrimitive_ci("stroke", "romsim", {1, 2, 0}, 0, 3, 3));
    object->Add(new grprTextPrimitive_ci("outline", "Arial", {1, 2, 0}, 0, 3, 0));
    object->Add(new grprSymbolPrimitive_ci("bramix", 1, {6, 7, 0}, 4, 2, 0, 0));
    // Class 12 isn't negative, so its content is drawn under the class and identifier of the
    // parent, 311 and 7, but with its own colour 5 and layer 0.
    auto* frame = new grprGraphicalSegment_ci(8, 5, 1, 1, {}, 0, 12);     // of the same object
    // The negative class makes a segment of its own, of class 312 and with identifier 9.
    auto* leader = new grprGraphicalSegment_ci(9, 5, 1, 1, {}, 0, -312);  // can be picked by itself
    frame->Add(new grprPointPrimitive_ci({1, 1, 0}));
    leader->Add(new grprPointPrimitive_ci({2, 2, 0}));
    object->Add(frame);
    object->Add(leader);
    // Added after the nested segments, this point still belongs to the parent's segment, which
    // comes last in the dump.
    object->Add(new grprPointPrimitive_ci({3, 3, 0}));
    const auto view = viewWith(1, object);

    EXPECT_TRUE(view->Accept(presentation.GetDrawVisitor()));
    EXPECT_EQ(Shown(),
              "group 100,200\n"
              "segment layer 0 class 311 id 7\n"
              "  point 1,1 colour 5 id 7\n"
              "segment layer 0 class 312 id 9\n"
              "  point 2,2 colour 5 id 9\n"
              "segment layer 3 class 311 id 7\n"
              "  lines 0,0 10,0 colour 2 width 3 type 8 id 7\n"
              "  arc 0,0 10,0 0.5,0 colour 2 width 3 type 8 id 7\n"
              "  circle 5,5 2,0 colour 2 width 3 type 8 id 7\n"
              "  text \"stroke\" romsim 1,2 0,3 1,0 colour 2 id 7\n"
              "  systemtext \"outline\" Arial 1,2 0,3 1,0 colour 2 width 3 id 7\n"
              "  symbol 6,7 units 2,4 0,0 colour 2 width 3 type 8 id 7\n"
              "  point 3,3 colour 2 width 3 type 8 id 7\n");

    // Moving the parent moves the nested segments with it. The offset is kept at the segment, so
    // the point is still written as 1,1.
    presentation.MoveSegment(*object, {5, 0, 0});
    const std::string moved = Shown();
    for (const char* segment : {"id 7 moved 5,0\n  point 1,1", "id 9 moved 5,0", "id 7 moved 5,0\n  lines"})
        EXPECT_NE(moved.find(segment), std::string::npos) << segment << "\n" << moved;

    // The same tree has to be visited again for erasing; this removes the nested segments as well.
    EXPECT_TRUE(view->Accept(presentation.GetUnplotVisitor()));
    EXPECT_EQ(Shown(), "");
}

TEST_F(Presentation, AreasAreOnePolygonAroundTheirHoles) {
    grafoPresentationWorld_c presentation;
    auto area = std::make_unique<grprAreaPrimitive_ci>(contour({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}));
    area->AddInner(contour({{2, 2, 0}, {4, 2, 0}, {4, 4, 0}}));
    grprGraphicalSegment_ci plain(1, 2, 1, 1, filled(4, 1)), hatched(2, 2, 1, 1, filled(4, 1));
    // Each segment gets its own copy of the area.
    plain.Add(area->Clone());
    hatched.Add(area->Clone());
    // Lines start at y 1 and repeat by 3, so the square from 0 to 10 gets them at 1, 4 and 7. They
    // have the fill colour 4, and the background 6 goes to the polygon beneath.
    hatched.m_DrawState.brush.families.push_back({.y0 = 1, .dy = 3, .dashes = {}});
    hatched.m_DrawState.brush.background = 6;

    // The outline starts and ends at 10,0, goes over to the hole at 2,2, around it, and back to
    // 10,0. The way to the hole is taken in both directions, so it encloses nothing.
    const std::string corners = "  fill 10,0 10,10 0,10 0,0 10,0 2,2 4,2 4,4 2,2 2,2 10,0 ";

    EXPECT_TRUE(plain.Accept(presentation.GetDrawVisitor()));
    EXPECT_EQ(Shown(), "segment layer 0 class 0 id 1\n" + corners + "colour 4 style 1 id 1\n");
    // Erased before the next drawing, so that the following dump shows one segment alone.
    EXPECT_TRUE(plain.Accept(presentation.GetUnplotVisitor()));

    // Highlighting draws the same corners with style 3 and width 2 in place of style 1.
    EXPECT_TRUE(plain.Accept(presentation.GetHighLightVisitor()));
    EXPECT_EQ(Shown(), "segment layer 0 class 0 id 1 highlighted\n" + corners + "colour 4 style 3 width 2 id 1\n");
    EXPECT_TRUE(plain.Accept(presentation.GetUnplotVisitor()));

    EXPECT_TRUE(hatched.Accept(presentation.GetDrawVisitor()));
    EXPECT_EQ(Shown(), "segment layer 0 class 0 id 2\n" + corners +
                           "colour 6 style 1 id 2\n"
                           "  lines 0,1 10,1 colour 4 id 2\n"
                           "  lines 0,4 10,4 colour 4 id 2\n"
                           "  lines 0,7 10,7 colour 4 id 2\n");
    EXPECT_TRUE(hatched.Accept(presentation.GetUnplotVisitor()));

    // With a spacing this small the hatch lines are left out and the log tells it; the background
    // is still filled.
    hatched.m_DrawState.brush.spacing = {0.03, 0.03, 0};
    EXPECT_TRUE(hatched.Accept(presentation.GetDrawVisitor()));
    EXPECT_EQ(Shown(), "segment layer 0 class 0 id 2\n" + corners + "colour 6 style 1 id 2\n");
    EXPECT_NE(system.TakeLog().find("Too small scale for hatch"), std::string::npos);
    EXPECT_TRUE(hatched.Accept(presentation.GetUnplotVisitor()));
}

TEST_F(Presentation, HatchesFillCircles) {
    grafoPresentationWorld_c presentation;
    auto circle = std::make_unique<grprPathPrimitive_ci>();
    // Two arcs between 0,5 and 10,5 make a circle around 5,5 with radius 5.
    circle->Add(new grprArcSegmentPrimitive_ci({0, 5, 0}, {10, 5, 0}, 0.5));
    circle->Add(new grprArcSegmentPrimitive_ci({10, 5, 0}, {0, 5, 0}, 0.5));
    grprGraphicalSegment_ci hatched(2, 2, 1, 1, filled(4, 1));
    hatched.Add(std::make_unique<grprAreaPrimitive_ci>(std::move(circle)));
    // With a distance of 20 the neighbouring lines would lie at -15 and 25, so a single line
    // crosses the circle, at its widest place.
    hatched.m_DrawState.brush.families.push_back({.y0 = 5, .dy = 20, .dashes = {}});
    EXPECT_TRUE(hatched.Accept(presentation.GetDrawVisitor()));
    // The end is compared as 9.9999 and whatever follows, for it comes out just short of 10.
    EXPECT_NE(Shown().find("\n  lines 0,5 9.9999"), std::string::npos) << Shown();
    EXPECT_TRUE(hatched.Accept(presentation.GetUnplotVisitor()));
}

TEST_F(Presentation, PicturesAreReadOnceAndKeptWhileTheyAreShown) {
    ras_image_s* picture = ras_create(2, 2, 24, 0);
    // One pixel gets a known colour, by which the picture is recognized when it has been read back
    // from the file.
    ras_setpixel(picture, 0, 0, 0x0000ff);
    ASSERT_EQ(ras_write(picture, (system / "logo.png").c_str(), 25), 0);
    ras_destroy(picture);

    grafoPresentationWorld_c presentation;
    grprGraphicalSegment_ci first(1, 2, 1, 1, {}), second(2, 2, 1, 1, {});
    for (auto* segment : {&first, &second}) {
        segment->Add(new grprBitmapPrimitive_ci({10, 20, 0}, 30, 40, system / "logo.png"));
        EXPECT_TRUE(segment->Accept(presentation.GetDrawVisitor()));
    }
    // One of the two segments is gone; the other still shows the picture, which has to stay
    // available.
    EXPECT_TRUE(first.Accept(presentation.GetUnplotVisitor()));
    const std::string name = system / "logo.png";
    ASSERT_TRUE(AcquireBitmapCallback(name.c_str()));
    EXPECT_EQ(ras_getpixel(AcquireBitmapCallback(name.c_str()), 0, 0), 0x0000ffu);
    EXPECT_TRUE(second.Accept(presentation.GetUnplotVisitor()));
    EXPECT_TRUE(AcquireBitmapCallback(name.c_str())) << "a preview shows it, too";
    ReleaseBitmapCallback(name.c_str());
}

TEST_F(Presentation, DrawerKeepsViewsByWorldAndIdentifier) {
    KitDrawer_ci& drawer = KitDrawerInstance();
    // View and segment share one identifier; x tells the versions apart in the dump. The pointer
    // is released because AddView takes the view over.
    const auto object = [](int id, double x) {
        auto* segment = new grprGraphicalSegment_ci(id, 2, 1, 1, {});
        segment->Add(new grprLineSegmentPrimitive_ci({x, 0, 0}, {x, 5, 0}));
        return viewWith(id, segment).release();
    };
    system.NewModel();
    system.OpenView(1);
    system.OpenView(2);
    // The drawer files views under the current model view, while the lines have to land in the
    // world of this test. Choosing a model view may change the 2-D world, so that is set again
    // afterwards.
    const auto drawFor = [&](int view) {
        EXPECT_TRUE(wrld_set_current_world(view));
        dxw_setcurrentworld(world);
    };
    drawFor(1);
    drawer.AddView(object(5, 1));
    drawer.AddView(object(6, 2));
    // The old view is erased and the new one drawn at the end, which is why 6 comes before 5 in
    // the dump.
    drawer.AddView(object(5, 3));  // in place of the first
    EXPECT_EQ(Shown(),
              "group 100,200\nsegment layer 0 class 0 id 6\n  lines 2,0 2,5 colour 2 id 6\n"
              "group 100,200\nsegment layer 0 class 0 id 5\n  lines 3,0 3,5 colour 2 id 5\n");
    // The flag asks for highlighting, seen as width 2.
    EXPECT_TRUE(drawer.RedrawView(6, true));
    EXPECT_NE(Shown().find("lines 2,0 2,5 colour 2 width 2 id 6"), std::string::npos);

    // The copy belongs to the caller. It has the number of the model view and holds both views
    // that were added there.
    const std::unique_ptr<grprView_ci> copy(drawer.CreateCurrentView());
    EXPECT_EQ(copy->GetId(), 1);
    EXPECT_EQ(copy->GetPrimitiveCount(), 2);

    drawFor(2);
    // Without the flag the search stays in the current model view; with it, view 5 is found in the
    // other one.
    EXPECT_FALSE(drawer.FindView(5, false));
    EXPECT_TRUE(drawer.FindView(5, true));
    EXPECT_FALSE(drawer.RedrawView(5, false));
    // Succeeds even though nothing was added to this model view, and leaves the views of the first
    // alone.
    EXPECT_TRUE(drawer.RemoveViewsOfCurrentWorld());

    drawFor(1);
    EXPECT_TRUE(drawer.RemoveView(6));
    EXPECT_FALSE(drawer.RemoveView(6));
    EXPECT_TRUE(drawer.RemoveViewsOfCurrentWorld());
    EXPECT_EQ(Shown(), "");
}

TEST_F(Presentation, RoughBoxesAndSizes) {
    // Takes over the primitive, deletes it on return and gives back the upper corner of its box.
    const auto boxOf = [](grprPrimitive_c* primitive) {
        const std::unique_ptr<grprPrimitive_c> owner(primitive);
        return KitDrawerInstance().GetBoundingBox(*primitive).max;
    };
    // The radius is not counted, nor the bulge of the arc below: the boxes hold the centre and the
    // two ends. The picture does count, from 1,2 to 11,22.
    EXPECT_EQ(boxOf(new grprCirclePrimitive_ci({1, 2, 0}, 10)), (Vector_c{1, 2, 0}));
    EXPECT_EQ(boxOf(new grprArcSegmentPrimitive_ci({0, 0, 0}, {10, 0, 0}, -0.5)), (Vector_c{10, 0, 0}));
    EXPECT_EQ(boxOf(new grprBitmapPrimitive_ci({1, 2, 3}, 10, 20, "x.png")), (Vector_c{11, 22, 3}));

    const grprTextPrimitive_ci text("Beam", "Arial", {0, 0, 0}, 0, 10, 0);
    // The length depends on the font, so a lower limit is checked, and then that the box uses the
    // same length.
    const double length = KitDrawerInstance().GetTextLength(text);
    EXPECT_GT(length, 20);
    EXPECT_EQ(boxOf(text.Clone().release()), (Vector_c{length, 10, 0}));

    double width = 0, height = 0;
    EXPECT_TRUE(KitDrawerInstance().GetSymbolSize(grprSymbolPrimitive_ci("bramix", 37, {5, 5, 0}, 8, 4, 1, 0), width, height));
    // Height 8 and width 4 are given; the size that comes back depends on the symbol's shape, so
    // the ratio is compared exactly and the height just roughly.
    EXPECT_GT(height, 4);
    EXPECT_DOUBLE_EQ(height, 2 * width) << "the first value of a symbol is its height";
    EXPECT_EQ(Shown(), "") << "what was measured leaves nothing behind";
}
