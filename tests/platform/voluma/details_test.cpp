// Steel details in which faces are flush, or nearly so.

#include <random>

#include "platform/voluma/bodies.h"

using namespace bodies;
using geometry::Cross, geometry::Dot, geometry::Length;

namespace {

// By the solid angle that the faces fill: this shares no code with the library.
bool isInside(const Solid_c& solid, const Vector_c& p) {
    // Summed here are halves of signed solid angles, one for each triangle of a fan from a loop's
    // first corner. They come to 2 pi for a point inside and to 0 for one outside, so pi lies
    // midway and absorbs rounding. The signs let triangles outside a hollow outline, and loops of
    // holes that run the other way round, cancel what is counted too much.
    double half = 0;
    for (const Loop_s& loop : solid.loops)
        for (size_t i = 1; i + 1 < loop.vertices.size(); ++i) {
            const auto towards = [&](size_t k) { return geometry::Normalised(solid.vertices[loop.vertices[k]] - p); };
            const Vector_c a = towards(0), b = towards(i), c = towards(i + 1);
            // For unit vectors this quotient is the tangent of half the solid angle. The
            // two-argument form keeps the right quadrant when the divisor is negative, as for a
            // large triangle seen from close by.
            half += std::atan2(Dot(a, Cross(b, c)), 1 + Dot(a, b) + Dot(b, c) + Dot(c, a));
        }
    return half > pi;
}

}  // namespace

TEST(SteelDetails, FlushCutsAreAlikeAtEveryAngle) {
    const auto bar = [](const Outline_s& section, double from, double to) { return beam(section, {from, 0, 0}, {to, 0, 0}); };
    const Outline_s flat = rectangle(200, 20), square = tube(100, 5, 10), round = tube(114.3, 5, 57.15);
    // The flat seen from above: the first coordinate runs along its length, and the beam made of
    // it runs through the thickness, from z -10 to 10. The cutter of the notch ends at the same
    // two heights, so it is flush at three places: top, bottom and the side at y 100.
    const Outline_s notched{{{{0, -100}, {1000, -100}, {1000, 100}, {500, 100}, {500, 50}, {400, 50}, {400, 100}, {0, 100}}}};
    const Outline_s channel{{{{-50, -50}, {45, -50}, {45, -45}, {-45, -45}, {-45, 45}, {45, 45}, {45, 50}, {-50, 50}}}};
    // A tube with square corners and a wall from 45 to 50. The plane at y 45 takes one wall off
    // exactly at its inner side, so a channel must remain, without a skin of no thickness.
    const Outline_s sharp{{rectangle(100, 100).loops[0], rectangle(90, 90).loops[0]}};
    const Cut_s alongWall = plane(Cut_s::Plane, {0, 45, 0}, {0, 0, 100}, {100, 0, 0});
    const struct {
        const char* name;
        Body_s body, uncut;  // `uncut` gives the same without a Boolean
    } cases[] = {
        {"flat cut off", with(bar(flat, 0, 1000), {cutBy(box({900, -100, -50}, {1100, 100, 50}))}), bar(flat, 0, 900)},
        {"square tube cut by its like", with(bar(square, 0, 1000), {cutBy(Build(bar(square, 900, 1100)))}), bar(square, 0, 900)},
        {"round tube cut by its like", with(bar(round, 0, 1000), {cutBy(Build(bar(round, 900, 1000)))}), bar(round, 0, 900)},
        {"tube made longer", with(bar(square, 0, 1000), {cutBy(Build(bar(square, 900, 1100)), Cut_s::Add)}), bar(square, 0, 1100)},
        {"notch", with(bar(flat, 0, 1000), {cutBy(box({400, 50, -10}, {500, 100, 10}))}), beam(notched, {0, 0, -10}, {0, 0, 10})},
        {"plane along the inside of a wall", with(bar(sharp, 0, 1000), {alongWall}), bar(channel, 0, 1000)},
    };
    for (int angle = 0; angle < 90; ++angle) {
        // Each third angle adds a second turn of a third as much and an origin far away, where
        // coordinates keep fewer decimals. At 87 degrees the second turn is 29.
        const geoTransformation_t system = angle % 3 ? turned(angle) : turned(angle, angle / 3, {1e6, -1e6, 1e4});
        for (const auto& c : cases) {
            SCOPED_TRACE(c.name + (", turned " + std::to_string(angle)));
            const Body_s there = placed(c.body, system);
            const Solid_t solid = builtIn(system, there);
            // The solid is compared in the coordinates of the body before it was placed, so one
            // uncut reference serves for all 90 angles.
            ASSERT_TRUE(solid && haveSameContours(*solid, *Build(c.uncut)));
            // A body and what was subtracted from it share faces but no material, so they must
            // touch. That does not hold for an added body: 900 to 1100 lies within the result from
            // 0 to 1100.
            if (there.cuts[0].kind != Cut_s::Subtract) continue;
            EXPECT_EQ(TestSolids(Build(there), there.cuts[0].body.solid), SolidsTouch);
        }
        // With rounded corners there is no plain outline to compare with, so only the height that
        // remains is checked.
        const Solid_t opened = builtIn(system, placed(with(bar(square, 0, 1000), {alongWall}), system));
        ASSERT_TRUE(opened) << angle;
        EXPECT_NEAR(opened->box.max.y, 45, 1e-6) << angle;
    }
}

// Cutters a hair beside flush, one after the other. Just behind each face there must be material, and none just before it.
TEST(SteelDetails, NearMissesAgreeWithPointSamples) {
    // The fixed seed repeats the same series in each run, so the index in the trace is enough to
    // find a failing body again.
    std::mt19937 random(1);
    const auto number = [&](double from, double to) { return from + (to - from) * double(random() % 100000) / 100000; };
    // The sign is drawn first. Half of the sizes then lie between 0.02 and 0.05; the others are
    // powers of ten from 0.0001 to 0.1, so that small sizes come as often as large ones.
    const auto hair = [&] { return (random() % 2 ? 1 : -1) * (random() % 2 ? number(0.02, 0.05) : std::pow(10, number(-4, -1))); };
    const Outline_s sections[] = {tube(114.3, 5, 57.15), tube(100, 5, 10), rectangle(100, 20), rectangle(60, 60, 30)};
    for (int i = 0; i < 200; ++i) {
        SCOPED_TRACE(i);
        const Outline_s& section = sections[i % 4];
        Body_s body = beam(section, {0, 0, 0}, {1000, 0, 0}, i % 13 ? 0 : -1);
        // Each third path turns at x 1000. The cutters begin near 600 and 700 and are 500 long, so
        // straight ones run past the bend.
        if (i % 3 == 0) body.path = {{{0, 0, 0}}, {{1000, 0, 0}, 2, 200}, {{1300, 800, 0}}};
        // Built before the cuts are added, as the reference from which the expected material is
        // worked out.
        const Solid_t whole = Build(body);
        for (int k = 0; k <= i % 2; ++k) {
            const double angle = random() % 2 ? 0 : double(random() % 7) * pi / 12;
            const Vector_c at{600 + 100.0 * k + hair(), hair(), hair()}, way{std::cos(angle), std::sin(angle), 0};
            // A cutter has the section of the body itself. Without an angle its long faces
            // therefore lie only a hair beside those of the body.
            body.cuts.push_back(cutBy(Build(beam(section, at, at + way * 500, body.accuracy))));
        }
        const geoTransformation_t system = turned(number(0, 90), i % 2 * number(0, 60), {i % 7 * 1e6, 0, 0});
        const Solid_t solid = builtIn(system, placed(body, system));
        ASSERT_TRUE(solid);

        // The expected answer, without a Boolean: a point stays if the uncut body holds it and no
        // cutter does.
        const auto stays = [&](const Vector_c& p) {
            return isInside(*whole, p) && std::ranges::none_of(body.cuts, [&](const Cut_s& cut) { return isInside(*cut.body.solid, p); });
        };
        for (int sample = 0; sample < 12; ++sample) {
            const Edge_s& edge = solid->edges[random() % solid->edges.size()];
            const Vector_c &a = solid->vertices[edge.a], along = solid->vertices[edge.b] - a, normal = solid->faces[edge.left].normal;
            // From the middle of an edge the point goes 0.3 into the face on its left, since the
            // normal crossed with the edge points there, and then 0.1 out of the material or into
            // it by turns.
            const Vector_c p = a + along / 2 + Cross(normal, along) * (0.3 / Length(along)) + normal * (sample % 2 ? 0.1 : -0.1);
            const bool inside = isInside(*solid, p);
            bool agrees = inside == stays(p);  // here, or within what counts as one place
            // Faces that lie closer together than the tolerance may have been made one, which
            // moves the border a little. One point that agrees, within 0.02 along each axis, is
            // therefore enough.
            for (int near = 0; near < 50 && !agrees; ++near)
                agrees = inside == stays(p + Vector_c{number(-1, 1), number(-1, 1), number(-1, 1)} * 0.02);
            EXPECT_TRUE(agrees) << p.x << " " << p.y << " " << p.z;
        }
        // A cosine within 1e-12 of 1 means an angle below about 1.4e-6 radians. Faces so alike
        // should have been joined, and the edge between them should be gone.
        for (const Edge_s& edge : solid->edges)
            ASSERT_LT(Dot(solid->faces[edge.left].normal, solid->faces[edge.right].normal), 1 - 1e-12) << "neighbours in one plane";
    }
}

TEST(SteelDetails, AWarpedSheetKeepsItsThickness) {
    Body_s body = beam(rectangle(300, 4), {0, 0, 0}, {1000, 0, 0});
    body.warp2 = 20;
    const Solid_t solid = Build(body);
    for (const double x : {125, 375}) {  // half way between the sections
        std::vector<Vector_c> points;
        // The line stands at y 1, beside the axis. At x 375 the sheet is turned by 7.5 degrees, so
        // an upright line measures 4 / cos 7.5 = 4.03, which the tolerance of 0.1 allows.
        ASSERT_TRUE(IntersectLine(solid, {x, 1, -50}, {x, 1, 50}, points) && points.size() == 2);
        EXPECT_NEAR(points[1].z - points[0].z, 4, 0.1);
    }
}

TEST(SteelDetails, SectionsChangeOverTheLengthThatWasDrawn) {
    Body_s warped = beam(rectangle(200, 100), {0, 0, 0}, {6000, 0, 0});
    warped.warp2 = 90;
    for (const double end : {7000, -1000}) {  // lengthened there by a fitting
        // The last vector takes the sign of `end`, which turns the plane round, so that it faces
        // away from the beam at either end.
        const Solid_t solid = Build(with(warped, {plane(Cut_s::Fitting, {end, 0, 0}, {0, 1, 0}, {0, 0, end})}));
        const Vector_c middle[3] = {{3000, 0, 0}, {3000, 1, 0}, {3000, 0, 1}};
        const Section_s section = IntersectPlane(solid, middle);
        geometry::Extrema_c box;
        for (const Vector_c& p : section.polygons.at(0).loops[0].points) box.Add(p);
        // At 45 degrees the half sides 100 and 50 reach (100 + 50) / sqrt 2 = 106.07. Were the 90
        // degrees spread over the 7000 of the longer beam, the turn here would be 38.6 degrees and
        // the reach 109.3.
        EXPECT_NEAR(box.max.y, 150 / std::sqrt(2), 0.01) << "half of the turn";
        EXPECT_NEAR(box.max.z, 150 / std::sqrt(2), 0.01);
    }

    Body_s bent = beam(rectangle(200, 100), {0, 0, 0}, {1000, 0, 0});
    bent.path.push_back({{1000, 1000, 0}});
    bent.end = rectangle(100, 100);
    for (const bool isLonger : {false, true}) {
        if (isLonger) bent.cuts = {plane(Cut_s::Fitting, {-500, 0, 0}, {0, 0, 1}, {0, 1, 0})};
        const Solid_t solid = Build(bent);
        ASSERT_TRUE(solid && IsClosed(*solid));
        geometry::Extrema_c end;
        for (const Vector_c& p : solid->vertices)
            if (p.y > 500) end.Add(p);
        // Beyond y 500 there are only the corners of the end section, which must have its full 100
        // however long the start has become.
        EXPECT_NEAR(end.max.x - end.min.x, 100, 0.01);
        // Half the height falls from 100 to 50 over the 2000 of the path, 0.025 for each unit.
        // Lengthened by 500 before the start, the taper goes on backwards: 100 + 500 * 0.025 =
        // 112.5.
        EXPECT_NEAR(-solid->box.min.y, isLonger ? 112.5 : 100, 0.01);
    }
}

TEST(SteelDetails, APartIsNotWoundUp) {
    Body_s body = beam(rectangle(300, 4), {0, 0, 0}, {1000, 0, 0});
    body.warp1 = -2147483648.;
    std::string note;
    const Solid_t solid = Build(body, &note);
    ASSERT_TRUE(solid);
    // Six faces are those of the plain box: the absurd warp is dropped and told in the note, but
    // the part itself is still delivered.
    EXPECT_EQ(solid->faces.size(), 6u);
    EXPECT_NE(note.find("turns"), std::string::npos) << note;
}

TEST(SteelDetails, TheValidityCheckRefusesFalseContours) {
    const auto spoilt = [](auto change) {
        const Solid_t solid = box({0, 0, 0}, {100, 100, 100});
        // The box has just been built for this call alone, so writing through the const disturbs
        // nobody else.
        change(const_cast<Solid_c&>(*solid));
        return !IsClosed(*solid);
    };
    // The untouched box must pass, or the refusals below would prove nothing.
    EXPECT_FALSE(spoilt([](Solid_c&) {}));
    EXPECT_TRUE(spoilt([](Solid_c& s) { s.vertices[0].x += 0.05; })) << "a corner off its plane";
    EXPECT_TRUE(spoilt([](Solid_c& s) {  // a spike from a corner into its face
        Loop_s& loop = s.loops[0];
        // Both indices are taken before the new corner and edge are appended, so they are the
        // places that these will get.
        const int corner = loop.vertices[0], tip = int(s.vertices.size()), edge = int(s.edges.size());
        s.vertices.push_back((s.vertices[corner] + s.vertices[loop.vertices[2]]) / 2);
        s.edges.push_back({&s, edge, corner, tip, 0, 0});
        // The loop now goes from the corner to the tip and back before it runs on. The new edge is
        // used twice, once each way, and corners and edges both grow by one, so counting alone
        // would not notice it.
        loop.vertices.insert(loop.vertices.begin(), {corner, tip});
        loop.edges.insert(loop.edges.begin(), {edge, edge});
    })) << "an edge with one face on both sides";
}
