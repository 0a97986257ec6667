/*
 * Geometric tests that decide which bars, walls and floors can take a load. They are free
 * functions that keep no state and judge by direction, by distance in plan or by distance within a
 * plane. Directions and normals passed in must have unit length, since the limits are compared
 * with plain dot products. Of the polygon tests, touches samples a segment and asks awayFrom about
 * each point.
 */
#include "calvix/spreading/carriers.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "calvix/bodies.h"
#include "calvix/state.h"
#include "corpa/records/load.h"
#include "geometry/polygons.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

using geometry::Distance;
using geometry::Dot;

namespace analysis::spreading {

double awayInPlan(const Vector_c& p, const Vector_c& a, const Vector_c& b) {
    // Heights are dropped, so storeys don't matter; with a equal to b this is the distance to a
    // point, as isOnGround uses it.
    return geometry::DistanceToSegment({p.x, p.y, 0}, {a.x, a.y, 0}, {b.x, b.y, 0});
}

Vector_c middleOf(const Wall_s& wall) { return (wall.posts.front()[0] + wall.posts.back()[0]) / 2; }

// The wall is compared with the foot nearest in plan, not the lowest one, so ground at several
// levels works. There must be at least one foot.
bool isOnGround(const Wall_s& wall, const std::vector<Vector_c>& feet) {
    const Vector_c middle = middleOf(wall);
    const auto away = [&middle](const Vector_c& foot) { return awayInPlan(middle, foot, foot); };
    return wall.Foot() < std::ranges::min(feet, {}, away).z + 1000;
}

std::vector<geometry::Extrema_c> boxesOfFloors(const Frame_s& frame) {  // with what lies on them; on the ground: none
    // One box for each area, in the same order, so an index fits both; areas that don't count keep
    // an empty box.
    std::vector<geometry::Extrema_c> boxes;
    for (const Area_s& area : frame.areas) {
        const auto* part = db().Get<db_analysis_part_s>(area.analysisPart);
        geometry::Extrema_c& box = boxes.emplace_back();
        const double around = area.thickness + 200;
        if (part && !part->isOnGround && area.corners.size() > 2)
            for (const Vector_c& corner : area.corners) {
                box.Add(corner - Vector_c{besideFloor, besideFloor, around});
                box.Add(corner + Vector_c{besideFloor, besideFloor, around});
            }
    }
    return boxes;
}

// Within about 1.1 degrees, whichever way the bar was drawn.
bool runsAlong(const Bar_s& bar, const Vector_c& line) { return std::abs(Dot(geometry::Normalised(bar.b - bar.a), line)) >= 0.9998; }

bool isColumn(const Bar_s& bar) { return std::abs(bar.b.z - bar.a.z) > 0.9 * bar.Length(); }

// Tests the direction only: a bar parallel to the plane passes at any distance from it.
bool liesIn(const Bar_s& bar, const Vector_c& n) { return std::abs(Dot(geometry::Normalised(bar.b - bar.a), n)) < 0.02; }

double heightOfTop(const Bar_s& bar, const Vector_c& up) {
    const Body_s body = bodyOf(bar);
    return Dot(body.middle, up) + body.half[1] * std::abs(Dot(body.axes[1], up)) + body.half[2] * std::abs(Dot(body.axes[2], up));
}

// The direction that dialogs offer says nothing about a floor. Nor does that of a line, or one square to a wall.
bool saysHowItSpans(const db_load_s& load, const Vector_c& normal) {
    const Vector_c offered{1, 0, 0}, given = geometry::Normalised(load.primaryAxis);
    const bool isOwn = load.type == DB_LINE_LOAD && load.points.size() > 1 &&
                       std::abs(Dot(geometry::Normalised(load.points[1] - load.points[0]), given)) > 0.9998;
    return !isOwn && geometry::Length(given) > 0 && Distance(given, offered) > 1e-6 && std::abs(Dot(given, normal)) < 0.999;
}

bool isOnJoists(const db_load_s& load, const Vector_c& normal) {
    const bool isSurface = load.type == DB_AREA_LOAD || load.type == DB_UNIFORM_LOAD;
    return isSurface && load.spanning != twoWays && !saysHowItSpans(load, normal);
}

// Counts the edges crossed by a ray along x; an odd number means within. For a square from 0 to
// 1000, the point (1300, 500) crosses none and gets 300, from the right edge.
double awayFrom(const std::vector<Vector_c>& corners, const Vector_c& normal, const Vector_c& p) {  // seen along it; 0 within
    const Vector_c x = geometry::Normalised(corners[1] - corners[0]), y = geometry::Cross(normal, x);
    bool isWithin = false;
    double least = 1e300;
    for (size_t k = 0; k < corners.size(); ++k) {
        const Vector_c a = corners[k] - p, b = corners[(k + 1) % corners.size()] - p;
        const double ax = Dot(a, x), ay = Dot(a, y), bx = Dot(b, x), by = Dot(b, y), square = std::pow(bx - ax, 2) + std::pow(by - ay, 2);
        // Of two edges that share a corner level with p, the strict comparison doesn't count that
        // corner twice, and ay - by can't be 0.
        if ((ay > 0) != (by > 0) && std::lerp(ax, bx, ay / (ay - by)) > 0) isWithin = !isWithin;
        // A repeated corner makes an edge without length, hence the test before the division.
        const double place = square > 0 ? std::clamp((ax * (ax - bx) + ay * (ay - by)) / square, 0.0, 1.0) : 0;
        least = std::min(least, std::hypot(std::lerp(ax, bx, place), std::lerp(ay, by, place)));
    }
    return isWithin ? 0 : least;
}

bool touches(const std::vector<Vector_c>& corners, const Vector_c& a, const Vector_c& b, double reach) {
    const Vector_c normal = geometry::NormalOf(corners);
    // Keeps samples closer together than reach, which must be above 0: 2500 long with a reach of
    // 1000 gives 3 steps of 833.
    const int steps = static_cast<int>(Distance(a, b) / reach) + 1;
    for (int i = 0; i <= steps; ++i)
        if (const Vector_c p = a + (b - a) * (i / double(steps));
            std::abs(Dot(p - corners[0], normal)) <= reach && awayFrom(corners, normal, p) <= reach)
            return true;
    return false;
}

Vector_c leastOf(const Vector_c& a, const Vector_c& b) { return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)}; }

Vector_c mostOf(const Vector_c& a, const Vector_c& b) { return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)}; }

bool isDividedAtCorners(const db_load_s& load) {
    return load.spanning == twoWays && load.automaticAxisWeight && (load.type == DB_AREA_LOAD || load.type == DB_UNIFORM_LOAD);
}

}  // namespace analysis::spreading
