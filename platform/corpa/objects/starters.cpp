/*
 * Works out how bars that stand up out of one concrete into a wall above follow when both change
 * their shape or place. The constructor takes the first and the last bar of the group, finds the
 * walls around that hold their heads, and compares these walls and their openings before and
 * after. What it finds stays in `stands`, `floor` and `raised`. Take then only reads these to
 * correct the new place of single points, so nothing is decided there anew.
 */
#include "corpa/objects/starters.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "corpa/objects/bars.h"
#include "corpa/objects/bars_at_openings.h"
#include "corpa/objects/common_concrete.h"

using geometry::Dot;

namespace model::objects {

namespace {

// A body has to be higher than the first to count as a wall in standsOn; the second limits the gap
// between its foot and the concrete below.
constexpr double thickestSlab = 500, deepestFloor = 1000;  // with its beams
constexpr double thinner = 100;                            // the wall above may be for a moment, so that they stand beside it

// The upper end of a bar that stands up out of its own concrete.
std::optional<Vector_c> headOf(const std::vector<Vector_c>& line, const Shapes_t& own) {
    std::optional<Vector_c> head;
    for (size_t i = 1; i < line.size(); ++i) {
        const Vector_c &a = line[i - 1], &b = line[i], &upper = a.z > b.z ? a : b;
        // Within about 26 degrees of the vertical, so the level foot of an L-shaped bar gives no
        // head.
        const bool isUpright = std::abs(a.z - b.z) > 0.9 * geometry::Distance(a, b);
        if (isUpright && !IsInside(own, upper) && (!head || upper.z > head->z)) head = upper;
    }
    return head;
}

bool standsOn(const geometry::Extrema_c& wall, const geometry::Extrema_c& concrete) {  // or on a floor between them
    constexpr double joint = 50;
    const double between = wall.min.z - concrete.max.z;
    return wall.max.z - wall.min.z > thickestSlab && between > -joint && between < deepestFloor;
}

}  // namespace

Starters_c::Starters_c(const db_rebar_s& bars, const Change_s& own, const std::vector<Change_s>& around)
    : shapes(size_t(ShapeCount(bars))) {
    std::array lines{bars.polygons[0].points, shapes > 1 ? bars.polygons[shapes - 1].points : LastOfRow(bars)};
    // A single bar then stands for both ends of the row.
    if (lines[1].empty()) lines[1] = lines[0];
    const geometry::Extrema_c concrete = BoxAround(own.before);
    const std::array heads{headOf(lines[0], own.before), headOf(lines[1], own.before)};
    const auto holdsRow = [&](const Change_s& wall) {
        const auto isIn = [&](const auto& head) { return head && IsInside(wall.before, *head); };
        return wall.as != OPENING && std::ranges::all_of(heads, isIn) && standsOn(BoxAround(wall.before), concrete);
    };
    const bool areInOne = std::ranges::any_of(around, holdsRow);  // others only begin or end beside them
    for (size_t i = 0; i < lines.size(); ++i) {
        const std::optional<Vector_c>& head = heads[i];
        const auto isAround = [&](const Change_s& wall, double tolerance) {
            return wall.as != OPENING && IsInside(wall.before, *head, tolerance) && standsOn(BoxAround(wall.before), concrete);
        };
        const auto isIn = [&](const Change_s& wall) { return isAround(wall, 1); };
        // The wider tolerance applies only if no wall holds the head within 1: a head 60 beside
        // the face is found in the second try. The lambdas dereference `head`, so it has to be
        // tested first here and below.
        const double tolerance = head && std::ranges::none_of(around, isIn) ? thinner : 1;
        for (const Change_s& wall : around) {
            if (!head || !isAround(wall, tolerance) || (areInOne && !holdsRow(wall))) continue;
            areLaps = !AreOfStorey(lines[i], concrete);
            if (!raised) keepLap(*head, own, wall);
            if (areLaps) findEdges(*head, wall, stands[i]);
        }
    }
    for (size_t i = 0; i < lines.size(); ++i) {  // they stay in their own concrete
        const auto foot = std::ranges::find_if(lines[i], [&](const Vector_c& p) { return IsInside(own.before, p); });
        // A bar whose foot would leave its concrete with the edge doesn't follow that edge at all.
        if (foot != lines[i].end() && stands[i].withEdge && !IsInside(own.now, *foot + stands[i].along * *stands[i].withEdge))
            stands[i].withEdge.reset();
    }
    // The sill's way replaces what keepLap has found, but only if both bars stand under an
    // opening.
    if (stands[0].withSill && stands[1].withSill) raised = stands[0].withSill;
}

// Where both concretes part, or grow into each other, only one of them has got its new place so far: the bars go with their own one.
void Starters_c::keepLap(const Vector_c& head, const Change_s& own, const Change_s& wall) {
    const geometry::Extrema_c was = BoxAround(wall.before), is = BoxAround(wall.now);
    const double top = BoxAround(own.before).max.z;
    // With the concrete's top at 0 and the wall's at 3000, a head at 2800 leaves 200 < 1400 and is
    // no lap; one at 800 leaves 2200 > 400 and is.
    const bool endsUnderItsTop = was.max.z - head.z < (head.z - top) / 2;
    if (endsUnderItsTop || !standsOn(is, BoxAround(own.now))) return;
    floor = (top + was.min.z) / 2;
    raised = is.min.z - was.min.z;
}

void Starters_c::findEdges(const Vector_c& head, const Change_s& wall, Stand_s& stand) {
    const InLeg_s place(wall.before, head);
    for (const Axis_t axis : Axes) {
        const Vector_c along = place.leg.DirectionToGlobal(Unit(axis));
        if (std::abs(along.z) > 0.5) continue;
        // It begins anew for each axis, so edges farther off than BesideEdge don't count; of two
        // equally near ones the later wins.
        double nearest = BesideEdge;
        const auto add = [&](double edge, double to) {
            const double distance = std::abs(place.at.*axis - edge);
            if (distance > nearest) return;
            nearest = distance;
            stand.along = along;
            stand.withEdge = to - edge;
        };
        for (const Change_s& opening : wall.openings) {
            const geometry::Extrema_c hole = BoxAround(opening.before), was = BoxOf(opening.before, place.leg),
                                      is = BoxOf(opening.now, place.leg);
            if (GoesThrough(was, place.box, axis) || hole.min.z - head.z > BesideEdge) continue;
            const bool isUnderIt =
                hole.min.z > head.z && place.at.*axis > was.min.*axis - BesideEdge && place.at.*axis < was.max.*axis + BesideEdge;
            if (isUnderIt) stand.withSill = BoxAround(opening.now).min.z - hole.min.z;
            add(was.min.*axis, is.min.*axis);
            add(was.max.*axis, is.max.*axis);
        }
    }
}

Vector_c Starters_c::Take(size_t polygon, size_t point, const Vector_c& from, Vector_c to) const {
    // The first polygon or point goes with the first bar, all others with the last one.
    const Stand_s& stand = stands[polygon < shapes ? polygon > 0 : point > 0];
    if (raised && from.z > floor) to.z = from.z + *raised;
    // Replaces the way along the wall instead of adding to it: if `to` has gone 100 and the edge
    // 300, 200 are added.
    if (stand.withEdge) to += stand.along * (*stand.withEdge - Dot(to - from, stand.along));
    return to;
}

}  // namespace model::objects
