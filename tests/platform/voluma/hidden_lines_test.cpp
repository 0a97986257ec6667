/*
 * Checks which edges and faces can be seen in a view, on small scenes whose lengths and areas can
 * be worked out by hand. Boxes and beams are built as solids and handed to the hidden line or the
 * shadow functions; the answers are then added up by object and by kind. Edges go through
 * `lengths`, visible areas through `size`. Some solids are used at several places with a shift and
 * a number of their own, so the lines must carry those and not what the solid was built with.
 */
#include <gtest/gtest.h>

#include "geometry/vector_math.h"
#include "voluma/builder.h"
#include "voluma/hidden_lines.h"
#include "voluma/queries.h"
#include "voluma/shadows.h"

using namespace solids;

namespace {

// A beam along x whose section is centred on its path; the first coordinate of the outline goes
// along y, the second along z. The object number is what the lines are later sorted by.
Solid_t box(int object, const Vector_c& min, const Vector_c& max) {
    Body_s body;
    const double y = (min.y + max.y) / 2, z = (min.z + max.z) / 2, h = (max.y - min.y) / 2, w = (max.z - min.z) / 2;
    body.object = object;
    body.start = {{{{-h, -w}, {h, -w}, {h, w}, {-h, w}}}};
    body.path = {{{min.x, y, z}}, {{max.x, y, z}}};
    return Build(body);
}

struct Lengths_s {
    double visible = 0, hidden = 0, byItself = 0;
};
Lengths_s lengths(const std::vector<HiddenEdge_s>& edges, int object) {
    Lengths_s sum;
    for (const HiddenEdge_s& e : edges)
        if (e.object == object) (e.visible ? sum.visible : e.byItself ? sum.byItself : sum.hidden) += geometry::Distance(e.a, e.b);
    return sum;
}

double size(const std::vector<ShadowArea_t>& areas) {  // holes run the other way round
    double sum = 0;
    for (const ShadowArea_t& area : areas)
        for (const auto& loop : area)
            for (size_t i = 0; i < loop.size(); ++i) {
                const Vector_c &a = loop[i], &b = loop[(i + 1) % loop.size()];
                // The shoelace formula gives a signed area, so a hole takes its size off without
                // being told apart.
                sum += (a.x * b.y - b.x * a.y) / 2;
            }
    return sum;
}

}  // namespace

TEST(HiddenLines, DivideEdgesWhereTheyDisappear) {
    // A beam runs under a plate, seen from above; both are boxes.
    const std::vector<Solid_t> all{box(1, {0, 0, 0}, {1000, 100, 100}), box(2, {300, -500, 100}, {700, 500, 120})};
    HiddenLine_s settings;
    // Asks for the hidden pieces too, also for those that only their own body covers.
    settings.hidden = settings.own = true;
    const auto edges = HiddenLines(all, geoTransformation_t(), settings);
    const Lengths_s beam = lengths(edges, 1), plate = lengths(edges, 2);
    EXPECT_NEAR(beam.visible, 2 * 600 + 2 * 100, 0.1) << "both long edges left and right of the plate, and both ends";
    EXPECT_NEAR(plate.visible, 2 * 400 + 2 * 1000, 0.1);
    EXPECT_NEAR(beam.hidden, 2 * 400 + 2 * 400, 0.1) << "the lower edges lie under the plate as well";
    // The three sums of the beam make 1400 + 1600 + 1400 = 4400, which is its eight level edges.
    // The upright ones are mere points from above and add nothing.
    EXPECT_NEAR(beam.byItself, 2 * 600 + 2 * 100, 0.1);

    // With y turned round, z of the view points down, so the beam now lies in front of the plate
    // and shows its whole outline.
    const geoTransformation_t below = geometry::CoordinateSystem({0, 0, 0}, {1, 0, 0}, {0, -1, 0});
    EXPECT_NEAR(lengths(HiddenLines(all, below), 1).visible, 2 * 1000 + 2 * 100, 0.1);
    // A solid may hide only itself here, so the plate no longer interrupts the beam.
    const HidingRules_s onlyThemselves{[](size_t solid, size_t other) { return solid == other; }};
    std::vector<HiddenEdge_s> apart;
    const auto take = [&apart](std::span<HiddenEdge_s> lines) { apart.insert(apart.end(), lines.begin(), lines.end()); };
    const Vector_c away{0, 0, -300};  // another body like the beam, which is asked for in its place
    const std::vector<PlacedSolid_s> placed{{{all[0], away}, 3}, {all[1], 2}};
    EXPECT_TRUE(HiddenLinesBetween(placed, geoTransformation_t(), settings, onlyThemselves, take));
    EXPECT_NEAR(lengths(apart, 3).visible, 2 * 1000 + 2 * 100, 0.1);
    // The top of the beam at 100 comes to -200 by the shift, so the lines lie at the place asked
    // for and not where the solid was built.
    EXPECT_LT(apart.front().a.z, -199);
    settings.use = false;
    // Without hiding, all eight level edges count as visible.
    EXPECT_NEAR(lengths(HiddenLines(all, geoTransformation_t(), settings), 1).visible, 4 * 1000 + 4 * 100, 0.1);
    EXPECT_TRUE(HiddenLines(std::vector<Solid_t>(300, all[0]), geoTransformation_t(), {}, [] { return true; }).empty()) << "cancelled";
}

TEST(HiddenLines, WhoAsksForVisibleOnesAloneGetsTheSame) {  // as a plan does of its steel
    Body_s beam;                                            // with flanges, the lower one wider; the upper one has a step
    beam.start = {
        {{{-60, 0}, {60, 0}, {60, 10}, {5, 10}, {5, 190}, {40, 190}, {40, 200}, {-40, 200}, {-40, 190}, {-5, 190}, {-5, 10}, {-60, 10}}}};
    beam.path = {{{0, 0, 0}}, {{1000, 0, 0}}};
    const Solid_t first = Build(beam);
    std::vector<PlacedSolid_s> all{
        {first, 1}, {{first, {500, 30, -20}}, 2}, {{first, {0, 300, 0}}, 3}, {box(4, {300, -500, 250}, {700, 200, 260}), 4}};
    HiddenLine_s settings;
    settings.hidden = settings.own = true;
    for (const Vector_c& up : {Vector_c{0, 1, 0}, {0, 0, 1}, {0, 0.6, 0.8}}) {
        const geoTransformation_t view = geometry::CoordinateSystem({0, 0, 0}, {1, 0, 0}, up);
        std::map<int, Lengths_s> whole, alone;
        for (const bool areHiddenWanted : {true, false}) {
            // The same scene is asked twice. Leaving out the hidden lines may save work but must
            // not change the visible ones.
            for (PlacedSolid_s& solid : all) solid.areHiddenWanted = areHiddenWanted;
            HiddenLinesBetween(all, view, settings, {}, [&](std::span<HiddenEdge_s> lines) {
                // The lines of one call are taken to belong to one object, and a second call for
                // it would replace the first. An empty call has no first line to read the number
                // from.
                if (!lines.empty())
                    (areHiddenWanted ? whole : alone)[lines[0].object] = lengths({lines.begin(), lines.end()}, lines[0].object);
            });
        }
        for (const auto& [object, lines] : whole) {
            EXPECT_NEAR(alone[object].visible, lines.visible, 0.1) << object << " from " << up.y;
            EXPECT_EQ(alone[object].hidden + alone[object].byItself, 0);
        }
        // Two empty answers would also agree, so something must really be seen in each view.
        EXPECT_GT(whole[1].visible, 1000);
    }
}

TEST(HiddenLines, FacesAreSeenWhereNothingCoversThem) {
    constexpr double far = 1e6;  // from the origin
    // Box 3 floats above the left part of the beam and leaves a hole of 60 by 60 in what is seen
    // of it. Box 4 lies wholly below the beam.
    const std::vector<Solid_t> all{
        box(1, {far, far, 0}, {far + 1000, far + 100, 100}), box(2, {far + 300, far - 500, 100}, {far + 700, far + 500, 120}),
        box(3, {far + 20, far + 20, 200}, {far + 80, far + 80, 210}), box(4, {far, far, -50}, {far + 10, far + 10, 0})};
    const auto beam = GetVisibleFaces(all, *all[0]);
    EXPECT_EQ(beam.size(), 2u) << "left and right of the plate that lies on it";
    EXPECT_NEAR(size(beam), 600 * 100 - 60 * 60, 1) << "and with a hole below the small one";
    EXPECT_NEAR(size(GetVisibleFaces(all, *all[1])), 400 * 1000, 1);
    EXPECT_TRUE(GetVisibleFaces(all, *all[3]).empty());
    // The plate ends at height 120, just where the limit is set, and that already leaves it out.
    EXPECT_TRUE(GetVisibleFaces(all, *all[1], 120).empty()) << "it reaches the plane of a section";
}

TEST(HiddenLines, CurvesShowTheirSilhouetteOnly) {
    Body_s tube;
    tube.start = {{{{-50, -50, 2, 50, 0}, {50, -50, 2, 50, 0}, {50, 50, 2, 50, 0}, {-50, 50, 2, 50, 0}}}};
    tube.path = {{{0, 0, 0}}, {{1000, 0, 0}}};
    int along = 0;
    // Counts lines that run along the tube; those round its ends keep one x. The edges between the
    // facets of the curve must not appear, which leaves one line on either side.
    for (const HiddenEdge_s& e : HiddenLines(std::vector{Build(tube)}, geoTransformation_t())) along += std::abs(e.a.x - e.b.x) > 1;
    EXPECT_EQ(along, 2);
}
