/*
 * Builds bodies with known volumes, boxes and numbers of faces and edges and compares the solids
 * with them. The same bodies are built again turned and far away, which must give the same
 * contours. Other tests go to the limits: very many cuts, a cut that fails, input that is no body,
 * huge coordinates and radii, and random cuts whose volumes have to add up.
 */
#include "voluma/builder.h"

#include <random>

#include "platform/voluma/bodies.h"

using namespace bodies;

namespace {

std::string sizes(const Solid_t& s) {
    return s ? std::to_string(s->faces.size()) + " faces, " + std::to_string(s->edges.size()) + " edges" : "none";
}

}  // namespace

TEST(Solid, TableOfBodies) {
    // A count of 0 for faces or edges leaves it unchecked.
    struct Case_s {
        const char* name;
        Body_s body;
        double volume, tolerance;
        size_t faces, edges;
        Vector_c min, max;
    };
    std::vector<Case_s> cases;
    const auto add = [&](const char* name, const Body_s& body, double volume, double tolerance, size_t faces, size_t edges,
                         const Vector_c& min, const Vector_c& max) {
        cases.push_back({name, body, volume, tolerance, faces, edges, min, max});
    };
    const Body_s plain = beam(rectangle(200, 100), {0, 0, 0}, {1000, 0, 0});
    add("beam", plain, 2e7, 1, 6, 12, {0, -100, -50}, {1000, 100, 50});
    add("column", beam(rectangle(200, 100), {0, 0, 0}, {0, 0, 1000}), 2e7, 1, 6, 12, {-100, -50, 0}, {100, 50, 1000});

    Body_s hollow = plain;
    // Four sides outside, four inside and two ends make 10 faces; eight corners in the section
    // give 3 * 8 edges.
    hollow.start.loops.push_back({{-90, -40}, {90, -40}, {90, 40}, {-90, 40}});
    add("hollow section", hollow, 2e7 - 180 * 80 * 1000, 1, 10, 24, {0, -100, -50}, {1000, 100, 50});

    Body_s cut = plain;
    // x cross y is (1, 0, 1), so what has x + z > 500 goes. At z = -50 the beam still reaches 550,
    // and its mean length is 500.
    cut.cuts = {plane(Cut_s::Plane, {500, 0, 0}, {0, 1, 0}, {-1, 0, 1})};
    add("cut off at 45 degrees", cut, 1e7, 1, 6, 12, {0, -100, -50}, {550, 100, 50});

    Body_s fitted = plain;
    // A fitting moves the end to its plane, outward too: the beam grows from 1000 to x + z = 1200.
    fitted.cuts = {plane(Cut_s::Fitting, {1200, 0, 0}, {0, 1, 0}, {-1, 0, 1})};
    add("fitting beyond the end", fitted, 1200 * 2e4, 1, 6, 12, {0, -100, -50}, {1250, 100, 50});

    Body_s onFace = plain;  // planes on faces and through edges
    // The second plane is y + z = 150, which meets the beam only in the edge at y = 100, z = 50.
    // Neither plane may remove anything or leave an extra edge.
    onFace.cuts = {plane(Cut_s::Plane, {1000, 0, 0}, {0, 1, 0}, {0, 0, 1}), plane(Cut_s::Plane, {0, 100, 50}, {1, 0, 0}, {0, 1, -1})};
    add("planes that only touch", onFace, 2e7, 1, 6, 12, {0, -100, -50}, {1000, 100, 50});

    Body_s notched = plain;
    Cut_s notch;
    notch.kind = Cut_s::Subtract;
    notch.body = box({900, 0, -50}, {1000, 100, 50});
    notch.source = 3;
    notched.cuts = {notch};
    add("notch flush with three faces", notched, 2e7 - 1e6, 1, 8, 18, {0, -100, -50}, {1000, 100, 50});

    Body_s grown = plain;
    // Faces that come to lie in one plane have to be merged, or the seam at x = 1000 would leave
    // more than 6.
    notch.kind = Cut_s::Add;
    notch.body = box({1000, -100, -50}, {1200, 100, 50});
    grown.cuts = {notch};
    add("material added flush: one box again", grown, 1200 * 2e4, 1, 6, 12, {0, -100, -50}, {1200, 100, 50});

    Body_s drilled = beam(rectangle(200, 100), {0, 0, 0}, {0, 0, 20});  // a plate
    drilled.accuracy = -1;
    // The hole has 32 facets: 6 + 32 faces and 12 + 3 * 32 edges. With its corners on the circle
    // such a polygon lacks about 2.4 of 380, or 49 over the thickness of 20, within the 60
    // allowed. The slot adds two flat flanks.
    drilled.cuts = {hole({0, 0, -5}, {0, 0, 25}, 22)};
    add("plate with a hole", drilled, 20 * (2e4 - pi * 121), 60, 38, 108, {-100, -50, 0}, {100, 50, 20});
    drilled.cuts = {hole({0, 0, -5}, {0, 0, 25}, 22, 30)};
    add("plate with a slot", drilled, 20 * (2e4 - pi * 121 - 30 * 22), 60, 40, 114, {-100, -50, 0}, {100, 50, 20});

    Body_s chamfered = plain;
    Cut_s edge;
    edge.kind = Cut_s::Chamfer;
    edge.round = false;
    edge.size = 10;
    edge.slotY = 20;
    edge.p[0] = {0, 100, 50};
    edge.p[1] = {1000, 100, 50};
    edge.p[2] = {0, 0, 50};
    chamfered.cuts = {edge};
    add("chamfered edge", chamfered, 2e7 - 100 * 1000, 1, 7, 15, {0, -100, -50}, {1000, 100, 50});
    // Now size alone counts, as the radius. Eight facets replace the edge, which makes 12 sides
    // and two ends.
    edge.round = true;
    chamfered.cuts = {edge};
    chamfered.accuracy = -1;
    add("rounded edge", chamfered, 2e7 - (100 - 25 * pi) * 1000, 600, 14, 36, {0, -100, -50}, {1000, 100, 50});

    Body_s bent = plain;
    // Top and bottom run through the mitre as one L-shaped face each, so there are 8 faces, not
    // 10.
    bent.path = {{{0, 0, 0}}, {{1000, 0, 0}}, {{1000, 1000, 0}}};
    add("polybeam with a mitre", bent, 2 * 2e7, 1, 8, 18, {0, -100, -50}, {1100, 1000, 50});
    bent.path[1].chamfer = 2;
    // The arc takes 300 off each leg: 700 + 700 + 300 * pi / 2 along the middle.
    bent.path[1].chamferX = 300;
    bent.accuracy = -1;
    add("polybeam with an arc", bent, 2e4 * (1400 + 150 * pi), 3e4, 0, 0, {0, -100, -50}, {1100, 1000, 50});
    bent.path = {{{0, 0, 0}}, {{1000, 0, 0}}, {{1000, 1000, 0}}, {{0, 1000, 0}}};
    // x cross y is -x, and the last leg runs towards -x, so it keeps 700 of its 1000. The first
    // leg also crosses the plane x = 300 but must stay whole.
    bent.cuts = {plane(Cut_s::Fitting, {300, 1000, 0}, {0, 0, 1}, {0, 1, 0})};
    add("a fitting shortens one leg of a U", bent, 2700 * 2e4, 1, 10, 24, {0, -100, -50}, {1100, 1100, 50});
    bent.cuts.push_back(plane(Cut_s::Fitting, {-200, 0, 0}, {0, 0, 1}, {0, 1, 0}));
    add("another one lengthens the other", bent, 2900 * 2e4, 1, 10, 24, {-200, -100, -50}, {1100, 1100, 50});

    Body_s ring = plain;
    // Repeating the first point closes the path: four outer sides, four inner ones, top and
    // bottom, but no end faces.
    ring.path = {{{0, 0, 0}}, {{1000, 0, 0}}, {{1000, 1000, 0}}, {{0, 1000, 0}}, {{0, 0, 0}}};
    add("a ring has four mitres and no end", ring, 4000 * 2e4, 1, 10, 24, {-100, -100, -50}, {1100, 1100, 50});

    Body_s curved = plain;
    curved.radius = 2000;
    // A chord of 1000 at a radius of 2000 spans an angle of 2 * asin(500 / 2000). Two faces for
    // each of 40 segments, two flat sides and two ends make 84.
    curved.segments = 40;
    add("curved beam", curved, 2e4 * 2000 * 2 * std::asin(0.25), 3e4, 84, 0, {0, 0, -50}, {1000, 0, 50});

    Body_s tapered = plain;
    tapered.end = rectangle(100, 100);
    add("tapered beam", tapered, 1.5e7, 1, 6, 12, {0, -100, -50}, {1000, 100, 50});
    // The taper goes on beyond the end: the height is 200 at 0, 100 at 1000 and 80 at 1200.
    tapered.cuts = {plane(Cut_s::Fitting, {1200, 0, 0}, {0, 1, 0}, {0, 0, 1})};
    add("tapered beam with a fitting beyond its end", tapered, 1200 * (200 + 80) / 2 * 100, 1, 6, 12, {0, -100, -50}, {1200, 100, 50});
    Body_s cone = plain;
    // A radius of half the width turns the square into a circle, so this is a frustum with radii
    // 92 and 10.
    cone.start.loops = {{{-92, -92, 2, 92, 0}, {92, -92, 2, 92, 0}, {92, 92, 2, 92, 0}, {-92, 92, 2, 92, 0}}};
    cone.end.loops = {{{-10, -10, 2, 10, 0}, {10, -10, 2, 10, 0}, {10, 10, 2, 10, 0}, {-10, 10, 2, 10, 0}}};
    cone.accuracy = -1;
    add("cone", cone, pi * 1000 / 3 * (92 * 92 + 920 + 100), 3e4, 0, 0, {0, -92, -92}, {1000, 92, 92});
    Body_s twisted = plain;
    twisted.warp2 = 90;
    add("warped beam", twisted, 2e7, 5e4, 0, 0, {0, 0, 0}, {1000, 0, 0});

    for (const Case_s& c : cases) {
        SCOPED_TRACE(c.name);
        std::string error;
        const Solid_t s = Build(c.body, &error);
        ASSERT_TRUE(s) << error;
        EXPECT_EQ(error, "");
        EXPECT_TRUE(IsClosed(*s));
        EXPECT_NEAR(volume(s), c.volume, c.tolerance);
        EXPECT_TRUE(!c.faces || s->faces.size() == c.faces) << sizes(s);
        EXPECT_TRUE(!c.edges || s->edges.size() == c.edges) << sizes(s);
        // The boxes given for these two are not compared. The cases are picked by name, so
        // renaming one needs a change here too.
        if (c.name != std::string("warped beam") && c.name != std::string("curved beam")) {
            EXPECT_LT(geometry::Distance(s->box.min, c.min), 0.01) << s->box.min.x << " " << s->box.min.y << " " << s->box.min.z;
            EXPECT_LT(geometry::Distance(s->box.max, c.max), 0.01) << s->box.max.x << " " << s->box.max.y << " " << s->box.max.z;
        }
        // Compared with the solid built in place, not with the table, so what the facets lack
        // cancels out and the limits can be tight.
        for (const geoTransformation_t& system :
             {turned(1), turned(14, 33), turned(0, 0, {1e6, -1e6, 1e6}), turned(67, -2, {-1e6, 1e6, 0})}) {
            const Solid_t back = builtIn(system, placed(c.body, system));
            ASSERT_TRUE(back);
            EXPECT_NEAR(volume(back), volume(s), 0.1);
            EXPECT_LT(geometry::Distance(back->box.min, s->box.min) + geometry::Distance(back->box.max, s->box.max), 1e-4);
            EXPECT_TRUE(haveSameContours(*back, *s)) << sizes(back) << " for " << sizes(s);
        }
    }
}

// So many that the body is cut piece by piece: no trace of that is left.
TEST(Solid, WithVeryManyCuts) {
    std::vector<Cut_s> cuts{cutBy(box({-10, -5, -50}, {6010, 5, -40}))};  // a groove all along
    // Each notch takes 20 * 10 * 100: it goes 10 deep from the face at y = 50 and stays clear of
    // the groove, which ends at y = 5. The last one stops at 5980, so 101 strips of that face
    // remain.
    for (int i = 0; i < 100; ++i) cuts.push_back(cutBy(box({60.0 * i + 20, 40, -60}, {60.0 * i + 40, 60, 60})));
    for (const geoTransformation_t& system : {turned(0), turned(14, 7, {1e6, 1e6, 0})}) {
        const Solid_t comb = builtIn(system, placed(with(beam(rectangle(100, 100), {}, {6000, 0, 0}), cuts), system));
        ASSERT_TRUE(comb);
        EXPECT_NEAR(volume(comb), 6000 * (100 * 100 - 10 * 10) - 100 * 20 * 10 * 100, 10);
        EXPECT_EQ(comb->faces.size(), 4u + 2 + 3 + 101 + 3 * 100)
            << "sides, two of them beside the groove, ends, in it, between notches and in them";
    }
}

TEST(Solid, WithVeryManyCutsIsNotCutInHalfByOneThatFails) {
    Body_s broken;  // one piece in the first half, and two that go through each other in the second
    broken.shapes = {box({1000, -5, -60}, {1200, 5, -40}), box({4000, -20, -60}, {4500, 20, -30}), box({4200, -5, -60}, {4600, 5, -40})};
    std::vector<Cut_s> cuts{cutBy(Build(broken))};
    for (int i = 0; i < 100; ++i) {
        cuts.push_back(cutBy(box({60.0 * i + 20, 40, -60}, {60.0 * i + 40, 60, 60})));
        cuts.back().source = 4;
    }
    std::string error;
    const Solid_t comb = Build(with(beam(rectangle(100, 100), {}, {6000, 0, 0}), cuts), &error);
    EXPECT_EQ(error, "cut 3 failed and is left out");
    // The piece at 1000 alone would take 200 * 10 * 10. The volume shows that it hasn't: a cut
    // that fails is dropped as a whole.
    EXPECT_NEAR(volume(comb), 6000 * 100 * 100 - 100 * 20 * 10 * 100, 10);
}

TEST(Solid, RefusesWhatIsNoBody) {
    const Body_s plain = beam(rectangle(200, 100), {0, 0, 0}, {1000, 0, 0});
    Body_s gone = plain, flat = plain, crossing = plain, nowhere = plain;
    Cut_s all;
    all.kind = Cut_s::Subtract;
    all.body = box({-10, -200, -100}, {1100, 200, 100});
    gone.cuts = {all};
    flat.start = rectangle(0, 100);
    crossing.start = {{{{0, 0}, {100, 100}, {100, 0}, {0, 100}}}};
    nowhere.path[1].p.x = std::numeric_limits<double>::quiet_NaN();
    // In turn: all of it cut away, a section without height, a contour that crosses itself at (50,
    // 50), a NaN in the path, and an empty body. Each has to give a reason along with the null.
    for (const Body_s& body : {gone, flat, crossing, nowhere, Body_s()}) {
        std::string error;
        EXPECT_FALSE(Build(body, &error));
        EXPECT_NE(error, "");
    }
}

TEST(Solid, IsAsPreciseFarAway) {
    Body_s body = beam(rectangle(0.5, 100), {5e8, -3e8, 1e6}, {5e8 + 1000, -3e8, 1e6});  // half a millimetre of sheet
    body.cuts = {hole({5e8 + 500, -3e8 - 5, 1e6}, {5e8 + 500, -3e8 + 5, 1e6}, 20)};
    const Solid_t s = Build(body);
    ASSERT_TRUE(s && IsClosed(*s));
    // At the default accuracy the hole is an octagon with an area of 100 * 2 * sqrt(2) = 282.8,
    // not a circle with 314.2. Another number of facets would break this limit.
    EXPECT_NEAR(volume(s), 0.5 * (100 * 1000 - 100 * 2 * std::sqrt(2)), 0.1);
}

TEST(Solid, BendsByAnyRadius) {
    for (const double radius : {1e5, -1e5, 1e9, 1e255}) {  // the last is what someone once typed
        Body_s body = beam(rectangle(100, 20), {0, 0, 0}, {1000, 0, 0});
        body.radius = radius;
        const Solid_t solid = Build(body);
        ASSERT_TRUE(solid && IsClosed(*solid)) << radius;
        EXPECT_NEAR(volume(solid), 2e6, 100) << radius;
        // A chord L bulges by L * L / 8 / R: 1.25 for 1e5, next to nothing for 1e9. The square of
        // 1e255 overflows a double, so a formula that squares the radius would fail there.
        EXPECT_NEAR(solid->box.max.y - solid->box.min.y, 100 + 1e6 / 8 / std::fabs(radius), 0.02) << radius;
    }
}

TEST(Solid, FacesKeepTheirNames) {
    Body_s body = beam(rectangle(200, 100), {0, 0, 0}, {1000, 0, 0});
    const auto name = [](const Solid_t& s, const Vector_c& normal) {
        for (const Face_s& face : s->faces)
            if (geometry::Dot(face.normal, normal) > 0.999) return face.name;
        return std::string("none");
    };
    const Solid_t before = Build(body);
    body.path[1].p.x = 2000;
    // Longer, drilled and cut off: the four sides and the start must keep their names, while the
    // new end is named after the source of its cut.
    body.cuts = {hole({500, -200, 0}, {500, 200, 0}, 20), plane(Cut_s::Plane, {1500, 0, 0}, {0, 1, 0}, {0, 0, 1})};
    body.cuts[1].source = 12;
    const Solid_t after = Build(body);
    for (const Vector_c& side : {Vector_c{0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}, {-1, 0, 0}})
        EXPECT_EQ(name(before, side), name(after, side));
    EXPECT_EQ(name(after, {1, 0, 0}), "c12");
    EXPECT_EQ(name(before, {1, 0, 0}), "b");
    int ofHole = 0;
    for (const Edge_s& edge : after->edges) ofHole += edge.type == EdgeOfHole;
    EXPECT_EQ(ofHole, 16) << "both rims of the hole";
}

// What a body loses and what it has in common with the cutter add up, over stacks of random cuts.
TEST(Solid, VolumesAddUpOverRandomCuts) {
    std::mt19937 random(20240611);
    const auto number = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
    int operations = 0;
    for (int stack = 0; stack < 15; ++stack) {
        Solid_t rest = box({0, 0, 0}, {400, 200, 30});
        for (int i = 0; i < 20; ++i) {
            // half of the cutters stand on round coordinates, so that faces and edges meet
            const auto place = [&](double from, double to) { return i % 2 ? number(from, to) : std::round(number(from, to) / 10) * 10; };
            const Vector_c a{place(-20, 400), place(-20, 200), place(-20, 30)};
            Solid_t cutter;
            // Over four rounds a box and a skew beam each start once from round and once from free
            // coordinates. Every eighth round the beam also gets one corner rounded by 15.
            if (i % 4 < 2) {
                cutter = box(a, a + Vector_c{place(10, 90), place(10, 90), place(10, 60)});
            } else {
                Body_s skew =
                    beam(rectangle(number(5, 60), number(5, 60)), a, a + Vector_c{number(-80, 80), number(-80, 80), number(20, 60)});
                skew.start.loops[0][0].chamfer = i % 8 == 3 ? 2 : 0;
                skew.start.loops[0][0].chamferX = 15;
                cutter = Build(skew);
            }
            ASSERT_TRUE(cutter);
            const Solid_t common = Common(rest, cutter), left = Subtract(rest, cutter), both = Unite(rest, cutter);
            SCOPED_TRACE("stack " + std::to_string(stack) + ", cut " + std::to_string(i));
            ASSERT_TRUE(left && IsClosed(*left));
            ASSERT_TRUE(both && IsClosed(*both));
            // Solids that don't overlap have no common part, which counts as 0. What is left and
            // what is shared make up rest, and the union holds the shared part once instead of
            // twice.
            const double shared = common ? volume(common) : 0;
            EXPECT_NEAR(volume(left) + shared, volume(rest), 3e-5 * volume(rest));
            EXPECT_NEAR(volume(both) + shared, volume(rest) + volume(cutter), 3e-5 * volume(rest));
            // The next cut meets the result of this one, so faces and errors pile up over 20 cuts.
            rest = left;
            ++operations;
        }
    }
    EXPECT_EQ(operations, 300);
}
