/*
 * These tests draw sketches, bind them with constraints and check the solved shape. The Sketch
 * helper opens a model with one empty sketch; Draw adds figures and Bind adds constraints, and a
 * successful insert leaves the points already moved to where the constraints want them. The
 * results are read back as end points, as outlines whose area can be worked out by hand, or as a
 * cross-section from the catalogs. Undo, refused constraints and copies in the library store are
 * covered as well.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "corpa/model/sketch_figures.h"
#include "corpa/model/sketch_solver.h"
#include "corpa/objects/co_objects.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "platform/corpa/open_model.h"

using namespace model;

namespace {

struct Sketch {
    OpenModel m;
    int id = 0;

    Sketch() {
        db_sketch_s sketch;
        sketch.name = "LIP";
        id = store::Db().Insert(sketch);
    }
    // Returns the id of the new item, or 0 if it was refused.
    int Draw(const char* kind, std::vector<Vector_c> points) {
        const auto item = m->Sketches().Create(kind);
        item->Record().points = std::move(points);
        return m->Sketches().Insert(*item, id) ? item->Record().id : 0;
    }
    // handles go with items by place: {a, b} with {1, 0} ties the end of a to the start of b. As
    // with Draw, 0 means that the sketch did not take it, which is what the tests for
    // contradictions look for.
    int Bind(const char* kind, Ids_t items, std::vector<int> handles = {}, double value = 0, const char* name = "") {
        const auto item = m->Sketches().Create(kind);
        item->Record().items = std::move(items);
        item->Record().handles = std::move(handles);
        item->Record().value = value;
        item->Record().name = name;
        return m->Sketches().Insert(*item, id) ? item->Record().id : 0;
    }
    // Four lines, drawn crookedly, that are held together and square at the first corner.
    Ids_t DrawRectangle() {
        const Vector_c corners[] = {{1, 0, 0}, {203, 4, 0}, {198, 77, 0}, {-2, 74, 0}};
        Ids_t lines;
        // The remainder leads the last line back to the first corner, so the figure is closed.
        for (int i = 0; i < 4; ++i) lines.push_back(Draw("line", {corners[i], corners[(i + 1) % 4]}));
        for (int i = 0; i < 4; ++i) {
            // EXPECT is used because ASSERT needs a function that returns void.
            EXPECT_TRUE(Bind("coincident", {lines[i], lines[(i + 1) % 4]}, {1, 0}));
            EXPECT_TRUE(Bind(i % 2 ? "vertical" : "horizontal", {lines[i]}));
        }
        return lines;
    }
    Vector_c End(int item, int handle) { return sketchHandle(m->Sketches().Find(id, item)->Record(), handle); }
    std::string Content() { return modelContent(); }
};

// Sums the cross products of neighbouring points in the y-z plane, where outlines lie, and halves
// them. The sign follows the sense of each loop, so loops of opposite sense would subtract; fabs
// is only taken of the total.
double areaOf(const ::catalogs::Outlines_t& outlines) {
    double area = 0;
    for (const auto& loop : outlines)
        for (size_t i = 0; i < loop.size(); ++i) {
            const auto &a = loop[i], &b = loop[(i + 1) % loop.size()];
            area += (a.y * b.z - b.y * a.z) / 2;
        }
    return std::fabs(area);
}

}  // namespace

TEST(Sketches, ConstraintsHoldAfterEveryChange) {
    Sketch s;
    const Ids_t lines = s.DrawRectangle();
    const int width = s.Bind("distance", {lines[0]}, {}, 200, "b");
    ASSERT_TRUE(width);
    ASSERT_TRUE(s.Bind("distance", {lines[1]}, {}, 75, "h"));
    EXPECT_NEAR(geometry::Length(s.End(lines[2], 0) - s.End(lines[2], 1)), 200, 1e-4);
    EXPECT_NEAR(s.End(lines[0], 1).x, s.End(lines[1], 1).x, 1e-4);

    const auto dimension = s.m->Sketches().Find(s.id, width);
    dimension->Record().value = 320;
    // A new value in the record moves nothing by itself; ItemChanged solves the sketch with it.
    ASSERT_TRUE(s.m->Sketches().ItemChanged(*dimension, s.id));
    EXPECT_NEAR(geometry::Length(s.End(lines[2], 0) - s.End(lines[2], 1)), 320, 1e-4);
    EXPECT_NEAR(geometry::Length(s.End(lines[3], 0) - s.End(lines[3], 1)), 75, 1e-4);

    SketchHistory_c& history = s.m->Sketches().History(s.id);
    ASSERT_TRUE(history.Undo());
    EXPECT_NEAR(geometry::Length(s.End(lines[2], 0) - s.End(lines[2], 1)), 200, 1e-4);
    ASSERT_TRUE(history.Redo());
    EXPECT_FALSE(history.CanRedo());
    // Going back step by step has to remove the constraints and the lines too, until the sketch is
    // as empty as it was made.
    while (history.Undo()) {
    }
    EXPECT_TRUE(store::Db().Children(s.id).empty());
}

TEST(Sketches, AContradictionIsRefusedAndChangesNothing) {
    Sketch s;
    const Ids_t lines = s.DrawRectangle();
    ASSERT_TRUE(s.Bind("distance", {lines[0]}, {}, 200));
    // The whole model as text, so that a refused constraint can't leave a moved point or a stray
    // item unnoticed.
    const std::string before = s.Content();
    EXPECT_FALSE(s.Bind("distance", {lines[2]}, {}, 150)) << "the opposite side of a rectangle is as long";
    EXPECT_FALSE(s.Bind("angle", {lines[0], lines[1]}, {}, 60));
    EXPECT_FALSE(s.Bind("radius", {lines[0]}, {}, 60)) << "a line has none";
    // The second line doesn't exist.
    EXPECT_FALSE(s.Bind("parallel", {lines[0], 999'999}));
    EXPECT_EQ(s.Content(), before);
    // A constraint that follows from the others is accepted, as long as its value agrees with
    // them.
    EXPECT_TRUE(s.Bind("distance", {lines[2]}, {}, 200)) << "needless, but right";
    EXPECT_TRUE(s.Bind("angle", {lines[0], lines[1]}, {}, 90));
}

TEST(Sketches, StoredOnesAreCrossSections) {
    Sketch s;
    const Ids_t lines = s.DrawRectangle();
    ASSERT_TRUE(s.Bind("distance", {lines[0]}, {}, 200, "b"));
    const int height = s.Bind("distance", {lines[1]}, {}, 100, "h");
    ASSERT_TRUE(s.Draw("circle", {{100, 40, 0}, {120, 40, 0}}));
    const auto dimension = s.m->Sketches().Find(s.id, height);
    // With b at 200 the formula gives the same 100 as before. It only shows its effect when b
    // changes.
    dimension->Record().formula = "b/2";
    ASSERT_TRUE(s.m->Sketches().ItemChanged(*dimension, s.id));
    // The second copy must replace the first, so the library ends up with one sketch.
    for (int time = 0; time < 2; ++time) ASSERT_TRUE(s.m->CopySketchBetweenStores(s.id, 1, 2));
    EXPECT_EQ(store::Db(2).Count(DB_SKETCH), 1u);

    // As the catalogs see it: through the interface that they were given.
    SketchItems_t items;
    for (const int id : store::Db(2).Children(store::Db(2).Ids(DB_SKETCH).front())) items[id] = *store::Db(2).Get<db_sketch_item_s>(id);
    // The order matters: first the dimensions get their values, b = 300 and h = b/2 = 150, then
    // solving moves the points, and only then are the outlines taken.
    ASSERT_TRUE(evaluateDimensions(items, {{"b", 300}}));
    ASSERT_TRUE(solveSketch(items));
    const ::catalogs::Outlines_t outlines = sketchOutlines(items);
    ASSERT_EQ(outlines.size(), 2u);
    EXPECT_NEAR(areaOf({outlines[0]}), 300 * 150, 0.1);
    // The outline of the circle has only its four corners. With a radius of 20 they form a square
    // with diagonals of 40, so 40 * 40 / 2 = 800, less than the area of the true circle.
    EXPECT_NEAR(areaOf({outlines[1]}), 20 * 20 * 2, 0.1) << "the corners of a circle";
}

TEST(Sketches, ADamagedOneDoesNotKeepAModelClosed) {
    Sketch s;
    const Ids_t lines = s.DrawRectangle();
    ASSERT_TRUE(s.m->CopySketchBetweenStores(s.id, 1, 2));
    store::Store_c& library = store::Db(2);
    const int sketch = library.Ids(DB_SKETCH).front();
    db_sketch_item_s item;
    item.kind = SKETCH_PARALLEL;
    item.sketch = sketch;
    // A parallel constraint needs two lines, but two of these lists have only one or none. They
    // are inserted straight into the library, past the checks that Sketches().Insert makes.
    for (const Ids_t& damaged : {Ids_t{lines[0], library.NextId()}, Ids_t{lines[0]}, Ids_t{}}) {
        item.items = damaged;
        ASSERT_TRUE(library.Insert(item, sketch));
    }
    OfferStoredSketches();
    auto* const profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    // Once offered, the sketch is a profile that is found by its name. The area shows that its
    // outline can still be used despite the damaged constraints.
    EXPECT_GT(profiles->GetCrossSectionArea("LIP", 0), 100);
}

// By hand: a triangle of 30, 40 and 50 mm has a right angle and 600 mm²; one of 60 with angles of 60 degrees 60²·√3/4.
TEST(Sketches, DimensionsGiveTheShapeThatAHandCalculationGives) {
    for (const bool isByAngles : {false, true}) {
        Sketch s;
        // Drawn only roughly. Nothing fixes the place or the direction of the triangle, so the
        // test compares its area alone.
        const Vector_c corners[] = {{0, 0, 0}, {37, 3, 0}, {11, 35, 0}};
        Ids_t lines;
        for (int i = 0; i < 3; ++i) lines.push_back(s.Draw("line", {corners[i], corners[(i + 1) % 3]}));
        for (int i = 0; i < 3; ++i) ASSERT_TRUE(s.Bind("coincident", {lines[i], lines[(i + 1) % 3]}, {1, 0}));
        if (isByAngles) {
            ASSERT_TRUE(s.Bind("distance", {lines[0]}, {}, 60));
            // The lines run round the triangle, so the angle between two directions is the outer
            // one: 180 - 120 leaves 60 degrees inside.
            ASSERT_TRUE(s.Bind("angle", {lines[0], lines[1]}, {}, 120)) << "between the directions in which they are drawn";
            ASSERT_TRUE(s.Bind("angle", {lines[1], lines[2]}, {}, 120));
        } else {
            for (int i = 0; i < 3; ++i) ASSERT_TRUE(s.Bind("distance", {lines[i]}, {}, i == 0 ? 30 : i == 1 ? 40 : 50));
        }
        const SketchItems_t items = sketchItemsInWork(s.id);
        // Sides of 30 and 40 at a right angle give 30 * 40 / 2 = 600; the triangle with equal
        // sides of 60 gives about 1558.8.
        EXPECT_NEAR(areaOf(sketchOutlines(items)), isByAngles ? 3600 * std::sqrt(3) / 4 : 600, 1e-3);
    }
}
