// Handles of drawing objects, as the mouse pulls them.

#include <gtest/gtest.h>

#include <cmath>

#include "drawings/interactive/handle_restrictors.h"
#include "drawings/interactive/line_end_handles.h"
#include "drawings/interactive/object_handles.h"
#include "geometry/vector_math.h"

namespace {

// Hands the handle a plain pointer to the object, so the object has to outlive it. The restrictor
// moves into the handle, and without one the mouse position is taken as it comes.
std::unique_ptr<gruiHandlePoint_ci> handleOf(gruiObject_c& object, int code, std::unique_ptr<gruiHandleRestrictor_c> restrictor = nullptr) {
    return gruiHandlePoint_ci::Create(&object, code, 0, 10, std::move(restrictor));
}
void expectNear(const Vector_c& a, const Vector_c& b) { EXPECT_LT(geometry::Distance(a, b), 1e-9) << a.x << ' ' << a.y; }

}  // namespace

// A corner handle moves two sides and leaves the opposite corner fixed: handle 2 pulled from (10,
// 0) to (12, -1) keeps (0, 5), so the corners become (0, -1) and (12, 5). A handle in the middle
// of a side follows one axis only: for handle 5 the x of (3, -2) is ignored. Code 10000 shifts the
// whole rectangle.
TEST(DrawingHandles, ReshapeRectangles) {
    struct Case_s {
        int handle;
        Vector_c at, to, low, high;
    };
    for (const Case_s& c :
         {Case_s{2, {10, 0, 0}, {12, -1, 0}, {0, -1, 0}, {12, 5, 0}}, Case_s{5, {5, 0, 0}, {3, -2, 0}, {0, -2, 0}, {10, 5, 0}},
          Case_s{6, {10, 2.5, 0}, {14, 7, 0}, {0, 0, 0}, {14, 5, 0}}, Case_s{10000, {0, 0, 0}, {1, 1, 0}, {1, 1, 0}, {11, 6, 0}}}) {
        auto rectangle = std::make_unique<drRectangle_c>();
        rectangle->SetPoints({0, 0, 0}, {10, 5, 0});
        // Taken before the move below, because afterwards the object owns the rectangle and this
        // reference is the only way to look at it.
        const drRectangle_c& drawn = *rectangle;
        const auto object = gruiRectangle_ci::Create(std::move(rectangle));
        const auto handle = handleOf(*object, c.handle);
        expectNear(handle->GetPoint(), c.at);
        handle->MoveTo(c.to);
        expectNear(drawn.GetCorners()[0], c.low);
        expectNear(drawn.GetCorners()[2], c.high);
    }
}

TEST(DrawingHandles, BendEdgesAndKeepArcsOnTheirCircle) {
    auto polygon = std::make_unique<drPolygon_c>();
    polygon->SetPolygon(grclaPolygon_c(std::vector<Vector_c>{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}));
    const drPolygon_c& drawn = *polygon;
    const auto object = gruiPolygon_ci::Create(std::move(polygon));
    const auto closing = handleOf(*object, 8);
    expectNear(closing->GetPoint(), {0, 5, 0});
    // The closing edge is 10 long and its middle is pulled out by 5, half its length. That makes a
    // half circle, and the bulge is height over chord: 5 / 10 = 0.5.
    closing->MoveTo({-5, 5, 0});
    // A fresh handle reads its place from the polygon, so the bend must have reached the object
    // and not just the handle that was pulled.
    expectNear(handleOf(*object, 8)->GetPoint(), {-5, 5, 0});
    grclaPolygon_c now;
    double bulge = 0;
    drawn.GetPolygon(now, bulge);
    EXPECT_TRUE(now.GetBulgeAt(3, bulge));
    EXPECT_DOUBLE_EQ(std::abs(bulge), 0.5) << "a half circle";

    auto arc = std::make_unique<grclaArc_c>();
    arc->SetArcPoints({10, 0, 0}, {-10, 0, 0}, -0.5);  // counter-clockwise over the top
    const grclaArc_c& bent = *arc;
    const auto half = gruiArc_ci::Create(std::move(arc));
    // The restrictor puts the pulled point back on the circle of radius 10 about the origin, so
    // (0, 25) becomes (0, 10). The arc then spans a quarter, with its middle at 45 degrees, 10 /
    // sqrt(2) in x and y.
    const auto end = handleOf(*half, 2, grcmdPointToArcRestrictor_ci::Create({10, 0, 0}, {-10, 0, 0}, {}));
    end->MoveTo({0, 25, 0});
    Vector_c from, middle, to;
    bent.GetArcPoints(from, middle, to);
    expectNear(to, {0, 10, 0});
    expectNear(middle, {10 / std::sqrt(2), 10 / std::sqrt(2), 0});
}

// A pull mostly along the line changes its extension and drops the part aside: (30, 1) gives 30
// and no offset. A pull mostly aside moves the label by the whole vector, (5, 20), and leaves the
// extension at 0.
TEST(DrawingHandles, PullLabelsOfGridLinesAlongAndAside) {
    const struct {
        int handle;
        Vector_c by, pulled;  // of the label at the end
        double extension;
    } cases[] = {{2, {30, 1, 0}, {}, 30}, {2, {5, 20, 0}, {5, 20, 0}, 0}, {4, {-40, 0, 0}, {}, -40}, {4, {0, -15, 0}, {0, -15, 0}, 0}};
    for (const auto& c : cases) {
        auto line = std::make_unique<grclaGridLine_c>();
        line->Fields().points = {Vector_c{0, 0, 0}, Vector_c{100, 0, 0}};
        const grclaGridLine_c& drawn = *line;
        const auto object = gruiGridLine_ci::Create(std::move(line));
        const auto handle = handleOf(*object, c.handle);
        const Vector_c start = handle->GetPoint();
        // Both moves count from where the handle started. If they added up, or if the first
        // settled the direction, the 50 aside would still show in the cases that go along the
        // line.
        handle->MoveTo(start + Vector_c{0, 50, 0});  // on the way
        handle->MoveTo(start + c.by);
        expectNear(drawn.GetEndOffset(), c.pulled);
        EXPECT_NEAR(drawn.GetEndExtension(), c.extension, 1e-9);
        expectNear(drawn.GetStartOffset(), {});
    }
}

TEST(DrawingHandles, ReshapeCloudsByTheirCornersAlsoOldOnes) {
    for (const bool isOld : {false, true}) {
        auto cloud = std::make_unique<grclaCloud_c>();
        // An old cloud has just its arcs, here eight points 5 apart. The four in the middle of the
        // sides must not come back as corners, so both kinds yield four corners and handle 3 pulls
        // the one at index 2.
        if (isOld)
            for (const auto& [x, y] : {std::pair(0, 0), {5, 0}, {10, 0}, {10, 5}, {10, 10}, {5, 10}, {0, 10}, {0, 5}})
                cloud->Fields().points.push_back({{double(x), double(y), 0}, -0.3});
        else
            cloud->SetCloudPolygon(grclaPolygon_c(std::vector<Vector_c>{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}), 0.3);
        const grclaCloud_c& drawn = *cloud;
        const auto object = gruiCloud_ci::Create(std::move(cloud));
        handleOf(*object, 3)->MoveTo({20, 12, 0});
        grclaPolygon_c now;
        double bulge = 0;
        ASSERT_TRUE(drawn.GetCloudPolygon(now, bulge));
        ASSERT_EQ(now.GetCount(), 4);
        Vector_c corner;
        now.GetPointAt(2, corner);
        expectNear(corner, {20, 12, 0});
        EXPECT_DOUBLE_EQ(std::abs(bulge), 0.3);
    }
}
