/*
 * Tells whether a sloping bar carries a stair, by its slope and by what lies around it. Both
 * public tests first drop bars that are too flat, too steep or rails, then take the objects from a
 * box around the axis and measure each against that axis. A railing post standing on the bar is
 * enough for a stringer; otherwise steps are counted by their distinct heights.
 */
#include "corpa/members/stringers.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "corpa/members/axes.h"
#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"

using geometry::Dot;

namespace model::objects {

namespace {

// Of a part as it lies, seen from the side of the flight
struct Side_s {
    double from, to, low, high;
};

Side_s sideOf(int id, const db_part_s& part, const Vector_c& run) {
    std::vector<Vector_c> points;
    if (const Bar_c bar(id); bar) {
        const PartAxes_s& axes = bar.Chord();
        const Vector_c up = axes.frame.y * (axes.height / 2), aside = axes.frame.z * (axes.width / 2);
        for (const Vector_c& p : bar.Line())
            for (const Vector_c& corner : {up + aside, up - aside}) {
                points.push_back(p + corner);
                points.push_back(p - corner);
            }
    } else {
        points = pointsOf(part.contour);
    }
    // Starts inside out, so that the first point sets all four; without points the going stays
    // negative and the part can't pass as a step.
    Side_s side{1e9, -1e9, 1e9, -1e9};
    for (const Vector_c& p : points) {
        side.from = std::min(side.from, Dot(p, run));
        side.to = std::max(side.to, Dot(p, run));
        side.low = std::min(side.low, p.z);
        side.high = std::max(side.high, p.z);
    }
    return side;
}

double reachOf(const PartAxes_s& own) {
    constexpr double beside = 20;
    return std::max(own.height, own.width) / 2 + beside;
}

// The box of a sloping axis takes in much that is far from the bar, so callers must still measure
// each part.
Ids_t besideIt(const PartAxes_s& own) {
    geometry::Extrema_c around;
    around.Add(own.frame.start);
    around.Add(own.frame.end);
    around.Grow(reachOf(own));
    return Model_i::Get()->ObjectsInBox(around);
}

// The limits are sines, about 6 to 53 degrees; the upper one also keeps the horizontal run, by
// which CarriesSteps divides, well above zero.
bool risesLikeStair(int id, const PartAxes_s& own) {
    constexpr double flattest = 0.1, steepest = 0.8;
    const double slope = std::abs(own.frame.x.z);
    return slope >= flattest && slope <= steepest && !IsRail(id, own);
}

}  // namespace

bool CarriesSteps(int id, const PartAxes_s& own) {
    constexpr double leastGoing = 120, mostGoing = 450, highest = 120;
    constexpr size_t fewest = 3;
    if (!risesLikeStair(id, own)) return false;
    const solids::PartFrame_s& frame = own.frame;
    const Vector_c run = geometry::Normalised({frame.x.x, frame.x.y, 0});
    // The reach is square to the axis but compared vertically, so it grows with the slope: at a
    // rise of 0.75 a reach of 120 becomes 150.
    const double rise = frame.x.z / std::hypot(frame.x.x, frame.x.y), near = reachOf(own) * std::hypot(1, rise);
    std::set<long> steps;  // by their heights
    for (const int other : besideIt(own)) {
        const db_part_s* part = other == id ? nullptr : read<db_part_s>(other);
        if (!part || find(other)->father || isConcretePart(*part)) continue;
        const Side_s side = sideOf(other, *part, run);
        const double going = side.to - side.from, along = (side.from + side.to) / 2 - Dot(frame.start, run);
        const bool isStep = going > leastGoing && going < mostGoing && side.high - side.low < highest,
                   isThere = std::abs((side.low + side.high) / 2 - frame.start.z - along * rise) < near;
        // Parts whose tops round to the same height count once, so a tread made of two pieces side
        // by side is one step.
        if (isStep && isThere) steps.insert(std::lround(side.high));
    }
    return steps.size() >= fewest;
}

bool IsStringer(int id, const PartAxes_s& own) {
    if (!risesLikeStair(id, own)) return false;
    const solids::PartFrame_s& frame = own.frame;
    const auto isOnIt = [&](const Vector_c& p) {
        const double along = Dot(p - frame.start, frame.x), length = Dot(frame.end - frame.start, frame.x);
        return along > 0 && along < length && geometry::Length(p - frame.start - frame.x * along) < reachOf(own);
    };
    const auto isPostOnIt = [&](int other) {
        PartAxes_s post;
        if (other == id || find(other)->father || !IsBar(other, post) || !IsColumn(post)) return false;
        // The lower end is the foot, whichever way the post was drawn.
        return isOnIt(post.frame.start.z < post.frame.end.z ? post.frame.start : post.frame.end) && BelongsToRailing(other);
    };
    return std::ranges::any_of(besideIt(own), isPostOnIt) || CarriesSteps(id, own);
}

}  // namespace model::objects
