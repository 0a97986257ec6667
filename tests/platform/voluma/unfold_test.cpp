/*
 * Checks that a body bent along a path is flattened to the right length, with its cuts in the
 * right places. Each case is flattened in place by Unfold, built, and compared with lengths worked
 * out by hand or with a straight body cut at the developed positions. Cases run in a plain system
 * and in a turned one far from the origin, where rounding counts more. The last test bounds the
 * time taken by a curve of many legs.
 */
#include "voluma/unfold.h"

#include <ctime>

#include "platform/voluma/bodies.h"

using namespace bodies;

namespace {

// 10 thick and 300 wide, bent in plan; its middle lies `aside` to the left of the path.
Body_s sheet(const std::vector<Vector_c>& path, double radius, double aside = 0) {
    Body_s body;
    body.start = rectangle(10, 300);
    for (OutlinePoint_s& p : body.start.loops[0]) p.y += aside;
    // A radius of 0 leaves the corner sharp, which the mitred case relies on.
    for (const Vector_c& p : path) body.path.push_back({p, radius > 0 ? 2 : 0, radius});
    return body;
}

// Both paths turn left, so a positive `aside` moves the sheet to the inside of the bend. The last
// leg of the channel runs back at y = 1000, so a cut at one x can meet the first and the last leg.
const std::vector<Vector_c> angle{{0, 0, 0}, {200, 0, 0}, {200, 200, 0}}, channel{{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}, {0, 1000, 0}};

}  // namespace

TEST(Unfolding, KeepsTheLengthOfTheNeutralLine) {
    const struct {
        const char* name;
        Body_s body;
        // Inside its path: each leg loses the radius, 200 - 20 = 180, and the middle of the sheet
        // turns on 20 - 5 = 15, an arc of 15 * pi / 2 = 7.5 pi. Together that is 360 + 7.5 pi.
        double length;
        // Distances along the flat sheet to the middle of each bend. For the same case that is 180
        // plus half the arc, 3.75 pi.
        std::vector<double> bends;
        // When false, the length is taken at the inner face. With `aside` -5 that face lies on the
        // path itself, so the radius is 20 and the arc 10 pi.
        bool neutralAxis = true;
    } cases[] = {
        {"inside its path", sheet(angle, 20, 5), 360 + 7.5 * pi, {180 + 3.75 * pi}},
        {"outside its path", sheet(angle, 20, -5), 360 + 12.5 * pi, {180 + 6.25 * pi}},
        {"by the inner face", sheet(angle, 20, -5), 360 + 10 * pi, {180 + 5 * pi}, false},
        {"mitred", sheet(angle, 0, 5), 390, {195}},
        {"first leg all bend", sheet({{0, 0, 0}, {100, 0, 0}, {100, 500, 0}}, 100), 400 + 50 * pi, {25 * pi}},
        {"nothing but bend", sheet(angle, 200), 100 * pi, {50 * pi}},
        {"three legs", sheet(channel, 100), 2600 + 100 * pi, {900 + 25 * pi, 1700 + 75 * pi}},
        {"there and back",
         sheet({{0, 0, 0}, {200, 0, 0}, {200, 200, 0}, {400, 200, 0}}, 100, 5),
         200 + 100 * pi,
         {100 + 23.75 * pi, 100 + 73.75 * pi}},
        {"fitted at its start",
         with(sheet(channel, 100), {plane(Cut_s::Fitting, {100, 0, 0}, {0, 0, 1}, {0, 1, 0})}),
         2500 + 100 * pi,
         {800 + 25 * pi, 1600 + 75 * pi}},
        {"lengthened at its end",
         with(sheet(channel, 100), {plane(Cut_s::Fitting, {-50, 990, 0}, {0, 0, 1}, {0, 1, 0})}),
         2650 + 100 * pi,
         {900 + 25 * pi, 1700 + 75 * pi}},
        {"both legs sawn",
         with(sheet(channel, 100), {plane(Cut_s::Plane, {100, 0, 0}, {0, 0, 1}, {0, 1, 0})}),
         2400 + 100 * pi,
         {800 + 25 * pi, 1600 + 75 * pi}},
    };
    for (const geoTransformation_t& system : {turned(0), turned(14, 7, {1e6, 1e6, 0})})
        for (const auto& c : cases) {
            SCOPED_TRACE(c.name);
            Body_s body = placed(c.body, system);
            // The bends must be read before Unfold, which changes the body itself.
            const std::vector<Bend_s> bends = BendsOf(body, c.neutralAxis);
            ASSERT_EQ(bends.size(), c.bends.size());
            for (size_t i = 0; i < bends.size(); ++i) EXPECT_NEAR(bends[i].place, c.bends[i], 0.01);
            ASSERT_TRUE(Unfold(body, c.neutralAxis));
            const Solid_t flat = builtIn(system, body);
            ASSERT_TRUE(flat);
            // Six faces mean a plain box: the joints between legs and bends leave no seams.
            EXPECT_EQ(flat->faces.size(), 6u);
            EXPECT_NEAR(flat->box.max.x - flat->box.min.x, c.length, 0.01);
            EXPECT_NEAR(flat->box.max.y - flat->box.min.y, 10, 1e-4);
        }
}

TEST(Unfolding, DevelopsCutsWithinABend) {
    const Body_s bent = sheet(channel, 100);  // the first bend runs around (900, 100), from 900 to 900 + 50 pi when flat
    // `out` points from the centre of the bend through the sheet at 30 of its 90 degrees, so the
    // hole lands a third along the arc, at 900 + 50 pi / 3.
    const Vector_c centre{900, 100, 0}, out{std::sin(pi / 6), -std::cos(pi / 6), 0};
    const auto drilled = [](const std::vector<double>& places) {
        std::vector<Cut_s> holes;
        for (const double x : places) holes.push_back(hole({x, -20, 0}, {x, 20, 0}, 22));
        return holes;
    };
    // The flat counterpart of the cutters that take the upper edge off. It reaches beyond the
    // sheet in y and z, so only its x range matters.
    const auto notch = [](double from, double to) { return std::vector{cutBy(box({from, -20, 100}, {to, 20, 200}))}; };
    const struct {
        const char* name;
        Cut_s cut;
        // The cuts expected in a straight beam. One cut may become two: the hole at x = 500 also
        // meets the last leg, 400 after that leg starts at 1700 + 100 pi. The list is empty for a
        // cutter that lies in the corner outside the arc and never touches the sheet.
        std::vector<Cut_s> flat;
    } cases[] = {
        {"hole a third into the bend", hole(centre + out * 50, centre + out * 150, 22), drilled({900 + 50 * pi / 3})},
        {"hole through both legs", hole({500, -50, 0}, {500, 1050, 0}, 22), drilled({500, 2100 + 100 * pi})},
        {"notch over the whole bend", cutBy(box({850, -50, 100}, {1100, 150, 150})), notch(850, 950 + 50 * pi)},
        {"notch that ends in the bend", cutBy(box({850, -50, 100}, {900 + 100 * std::sin(pi / 4), 50, 150})), notch(850, 900 + 25 * pi)},
        {"cutter that passes the bend", cutBy(box({990, -20, 0}, {1100, 20, 100})), {}},
    };
    for (const geoTransformation_t& system : {turned(0), turned(14, 7, {1e6, 1e6, 0})})
        for (const auto& c : cases) {
            SCOPED_TRACE(c.name);
            Body_s body = placed(with(bent, {c.cut}), system);
            ASSERT_TRUE(Unfold(body, true));
            const Solid_t flat = builtIn(system, body);
            EXPECT_TRUE(flat && haveSameContours(*flat, *Build(with(beam(bent.start, {0, 0, 0}, {2600 + 100 * pi, 0, 0}), c.flat))));
        }

    Body_s pipe = with(bent, {cutBy(box({850, -100, 10}, {1100, 150, 100}))});  // its top comes off around the bend
    pipe.start = {{rectangle(40, 40).loops[0], rectangle(30, 30).loops[0]}};
    ASSERT_TRUE(Unfold(pipe, true));
    // The tube has a section of 1600 - 900 = 700. Above z = 10 the cutter takes 40 * 10 - 30 * 5 =
    // 250 of it, over 50 of each leg and the bend of 50 pi between them.
    EXPECT_NEAR(volume(builtIn({}, pipe)), 700 * (2600 + 100 * pi) - 250 * (100 + 50 * pi), 1);
}

// Each leg of a curve meets only a little of what runs along all of it.
TEST(Unfolding, ALongCutterTakesNoLongTime) {
    constexpr int legs = 1000;
    constexpr double radius = 4000, turn = pi / 2;
    Body_s curve;
    curve.start = rectangle(100, 100, 40);
    curve.accuracy = -1;
    for (int i = 0; i <= legs; ++i) curve.path.push_back({{radius * std::sin(turn * i / legs), -radius * std::cos(turn * i / legs), 0}});
    // The cutter is the curve itself raised by 50, so it has as many legs as the body. Testing
    // each leg against the whole cutter would make the work grow with the square of the legs.
    Body_s half = with(curve, {cutBy(Transform(Build(curve), {.t = {0, 0, 50}}))});
    // Processor time, covering Unfold and the build of the result but not the making of the
    // cutter.
    const std::clock_t before = std::clock();
    ASSERT_TRUE(Unfold(half, true));
    const Solid_t flat = Build(half);
    ASSERT_TRUE(flat);
    EXPECT_NEAR(flat->box.max.x - flat->box.min.x, radius * turn, 1);
    // The section reaches down to -50. Its upper corner is rounded around z = 10 and the cutter's
    // lower corner around z = 40, both with 40, so they cross halfway at z = 25, which gives 75.
    EXPECT_NEAR(flat->box.max.z - flat->box.min.z, 75, 0.1) << "up to where the rounded corners of both cross";
    EXPECT_LT(double(std::clock() - before) / CLOCKS_PER_SEC, 12) << "seconds";
}
