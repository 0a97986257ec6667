/*
 * Works out how far the reinforcement of a slab moves along its own directions when supports,
 * openings or the slab itself change. Bars or a mesh are first reduced to a centre, a leg and a
 * row. The constructor turns these into ways, dropping short ones that end at an edge, and looks
 * for a column if the bars stand upright. Take then shifts single points by that stored state.
 * Shifts come from comparing the box of a support before the change with its box after it, both in
 * axes laid along the direction in question.
 */
#include "corpa/objects/slab_supports.h"

#include <algorithm>
#include <cmath>

#include "corpa/objects/bars.h"
#include "corpa/objects/bars_at_openings.h"
#include "geometry/polygons.h"

using geometry::Dot;

namespace model::objects {

namespace {

struct Extent_s {
    Vector_c centre, leg, row;  // the latter in both directions, as long as they reach
};

// Needs at least one point in the first polygon, since line[0] is read as soon as there is a last
// bar.
Extent_s ofBars(const db_rebar_s& bars) {
    // The & belongs to `line` alone; `last` is a vector of its own.
    const std::vector<Vector_c>&line = bars.polygons[0].points, last = LastOfRow(bars);
    Vector_c leg, middle;  // the longest one
    for (size_t i = 1; i < line.size(); ++i)
        if (const Vector_c next = line[i] - line[i - 1]; geometry::Length(next) > geometry::Length(leg)) {
            leg = next;
            middle = (line[i] + line[i - 1]) / 2;
        }
    // Without a last bar the row stays zero, and the constructor then makes no way of it.
    const Vector_c row = last.empty() ? Vector_c() : last[0] - line[0];
    return {middle + row / 2, leg, row};
}

Extent_s ofMesh(db_rebar_s mesh) {
    // The mesh came by value, so clearing this before the outline is taken leaves the caller's as
    // it was.
    mesh.cutByFatherCuts = 0;
    const std::vector<Vector_c> outline = MeshOutline(mesh);
    if (outline.empty()) return {};
    Vector_c side;
    // The side from the last point back to the first is not measured.
    for (size_t i = 1; i < outline.size(); ++i)
        if (const Vector_c next = outline[i] - outline[i - 1]; geometry::Length(next) > geometry::Length(side)) side = next;
    const Vector_c x = geometry::Normalised(side), y = geometry::Cross(geometry::Normalised(geometry::AreaVector(outline)), x);
    const Shape_s axes{outline[0], x, y, geometry::Cross(x, y), {}, {}};
    geometry::Extrema_c box;
    for (const Vector_c& p : outline) box.Add(axes.ToLocal(p));
    // The centre is that of the box around the outline, not the mean of its corners. A mesh of
    // 6000 by 2000 gives a leg of 6000 along its longest side and a row of 2000 across it.
    return {axes.origin + axes.DirectionToGlobal((box.min + box.max) / 2), x * (box.max.x - box.min.x), y * (box.max.y - box.min.y)};
}

Extent_s extentOf(const db_rebar_s& bars) { return IsFlatMesh(bars) ? ofMesh(bars) : ofBars(bars); }

// How far that goes which `holds` there, or so far aside, by its faces as seen from the place: below the slab, or else above it.
template <class Holds>
std::optional<double> shiftOf(const std::vector<Change_s>& supports, const Vector_c& place, const Vector_c& direction, const Holds& holds,
                              double aside = BesideEdge) {
    constexpr double widest = 1000, thickestSlab = 1000;
    const Vector_c upwards = Vector_c{0, 0, 1} - direction * direction.z;
    // A direction steeper than about 45 degrees has no usable upward axis, so nothing is found for
    // it.
    if (geometry::Length(upwards) < 0.7) return {};
    const Vector_c up = geometry::Normalised(upwards);
    const Shape_s axes{place, direction, geometry::Cross(up, direction), up, {}, {}};
    std::optional<double> shift, shiftAbove;
    for (const Change_s& support : supports) {
        const geometry::Extrema_c was = BoxOf(support.before, axes), is = BoxOf(support.now, axes);
        // The tolerance of 1 lets a support count that just touches the height of the place. One
        // that passes right through that height is neither above nor below and is skipped.
        const bool isAbove = was.min.z > -1 && was.min.z < thickestSlab, isBelow = was.max.z < 1 && was.max.z > -thickestSlab;
        if (!(isAbove || isBelow) || was.min.y > aside || was.max.y < -aside) continue;
        if (was.max.x - was.min.x > widest || !holds(was.min.x, was.max.x)) continue;
        // If both faces go the same way, the smaller move counts: 50 and 80 give 50. If they part,
        // as -20 and 30, the result is 0, which is still a find and differs from an empty result.
        const double low = is.min.x - was.min.x, high = is.max.x - was.max.x,
                     by = low * high > 0 ? (std::abs(low) < std::abs(high) ? low : high) : 0;  // 0: it only gets thicker
        std::optional<double>& its = isBelow ? shift : shiftAbove;
        // Of several supports on the same side, the one that moved least decides.
        if (!its || std::abs(by) < std::abs(*its)) its = by;
    }
    return shift ? shift : shiftAbove;
}

geometry::Extrema_c boxOfRow(const db_rebar_s& bars, const Shape_s& axes) {  // from its first bar to its last one
    geometry::Extrema_c box;
    for (const std::vector<Vector_c>& line : {bars.polygons[0].points, LastOfRow(bars)})
        for (const Vector_c& p : line) box.Add(axes.ToLocal(p));
    return box;
}

// Links or studs that stand in the slab, as against punching
bool areUpright(const db_rebar_s& bars, const Shape_s& slab) {
    constexpr double widest = 1000;
    if (IsFlatMesh(bars) || bars.polygons[0].points.size() < 2) return false;
    geometry::Extrema_c bar;
    for (const Vector_c& p : bars.polygons[0].points) bar.Add(slab.ToLocal(p));
    const Vector_c size = bar.max - bar.min;
    // In a slab 200 thick, a link 140 high passes, as it exceeds 100; a bar lying flat does not.
    return size.z > (slab.high.z - slab.low.z) / 2 && std::hypot(size.x, size.y) < widest;
}

// The column or wall beside which a whole row of them stands. Null: there is none, or it leads on to another one.
const Change_s* columnOf(const db_rebar_s& bars, const Shape_s& slab, const std::vector<Change_s>& supports) {
    constexpr double farthest = 2000, lowest = 1000;
    const geometry::Extrema_c row = boxOfRow(bars, slab);
    const Change_s* found = nullptr;
    // Each corner of the row's box picks its nearest support in plan, and all four must agree.
    for (const double x : {row.min.x, row.max.x})
        for (const double y : {row.min.y, row.max.y}) {
            const Change_s* its = nullptr;
            double nearest = farthest;
            for (const Change_s& support : supports) {
                const geometry::Extrema_c box = BoxOf(support.before, slab);
                const double distance =
                    std::hypot(std::max({box.min.x - x, x - box.max.x, 0.0}), std::max({box.min.y - y, y - box.max.y, 0.0}));
                if (box.max.z - box.min.z < lowest || distance > nearest) continue;
                const bool isBelow = box.min.z < slab.low.z;
                // At equal distance the lower one wins in either order: it replaces an upper one
                // found before, while an upper one must be more than 1 nearer to replace anything.
                if (its && distance > nearest - 1 && !isBelow) continue;  // that of the next storey stands on it
                its = &support;
                nearest = distance;
            }
            if (!its || (found && found != its)) return nullptr;
            found = its;
        }
    return found;
}

// How far a column has gone, or that end of a wall at which all of this stands.
std::optional<double> wayOf(const Change_s& support, const Shape_s& axes, const geometry::Extrema_c& row) {
    constexpr double widest = 1000;
    const geometry::Extrema_c was = BoxOf(support.before, axes), is = BoxOf(support.now, axes);
    const double low = is.min.x - was.min.x, high = is.max.x - was.max.x;
    // A long wall may move at one end only, so the row must lie wholly near that end. With a wall
    // from 0 to 5000, a row from 4200 to 4900 follows the high end, and one from 2000 to 3000 gets
    // nothing.
    if (was.max.x - was.min.x > 2 * widest) {
        if (row.min.x > was.max.x - widest) return high;
        return row.max.x < was.min.x + widest ? std::optional(low) : std::nullopt;
    }
    return low * high > 0 ? (std::abs(low) < std::abs(high) ? low : high) : 0;
}

// The faces are measured from the middle. With half = 1500 and a wall from -150 to 150, the bars
// reach 1350 past each face, which is within the limits.
auto isAcross(double half) {  // the bars reach so far to both sides of their middle
    return [half](double low, double high) {
        constexpr double least = 100, farthest = 2500;
        const auto reaches = [](double past) { return past > least && past < farthest; };
        return reaches(low + half) && reaches(half - high);
    };
}

}  // namespace

// Reads own.before[0] as the slab, so `own` must have a shape from before the change.
SlabSupports_c::SlabSupports_c(const db_rebar_s& bars, const Change_s& own, const std::vector<Change_s>& supports,
                               const MovedLines_c& lines, const std::vector<Change_s>& trimmed, bool haveTrimmedChanged)
    : own(own), slab(own.before[0]), supports(supports), trimmed(trimmed), lines(lines), haveTrimmedChanged(haveTrimmedChanged) {
    const Extent_s extent = extentOf(bars);
    centre = extent.centre;
    const bool isBent = !IsFlatMesh(bars) && bars.polygons[0].points.size() > 2;
    for (const Vector_c& way : {extent.leg, extent.row}) {
        const double half = geometry::Length(way) / 2;
        // Skips a missing leg or row, and keeps the division below from being one by zero.
        if (half < 1) continue;
        constexpr double widestTrim = 500;  // some bars side by side, of which the first one lies at the edge
        const Vector_c direction = way / (2 * half);
        const double longestAtEdge = isBent && way == extent.leg ? LongestLeg : widestTrim;
        // Four bars 150 apart make a row of 450; if either end is at an edge, that way is dropped
        // and Take leaves it alone. A longer row is kept, and Take checks its points one by one.
        if (2 * half < longestAtEdge && (isAtEdge(centre - way / 2, direction) || isAtEdge(centre + way / 2, direction))) continue;
        ways.push_back(
            {direction, shiftOf(supports, centre, direction, isAcross(half)), isBent && way == extent.leg && 2 * half < LongestLeg});
    }
    if (areUpright(bars, slab)) goWithColumn(bars);
}

// Fills withColumn for each slab axis along which neither the first nor the last bar has a point
// at an edge. Without a column the list of directions is empty and nothing is added.
void SlabSupports_c::goWithColumn(const db_rebar_s& bars) {
    const Change_s* const column = columnOf(bars, slab, supports);
    const std::vector<Vector_c>&first = bars.polygons[0].points, last = LastOfRow(bars);
    for (const Vector_c& direction : column ? std::vector{slab.x, slab.y} : std::vector<Vector_c>()) {
        const auto isHeld = [&](const Vector_c& p) { return isAtEdge(p, direction); };
        if (std::ranges::any_of(first, isHeld) || std::ranges::any_of(last, isHeld)) continue;
        const Shape_s axes{centre, direction, geometry::Cross(slab.z, direction), slab.z, {}, {}};
        if (const std::optional<double> by = wayOf(*column, axes, boxOfRow(bars, axes))) withColumn.emplace_back(direction, *by);
    }
}

// `to` may already have been moved. Along each way the shift found replaces that move, while the
// rest of it is kept.
Vector_c SlabSupports_c::Take(const Vector_c& from, Vector_c to) const {
    const auto isAbove = [](double low, double high) { return low < BesideEdge && high > -BesideEdge; };
    for (const Way_s& way : ways) {
        if (isAtEdge(from, way.direction)) continue;
        // Projecting onto the line through the centre gives bars side by side the same place, and
        // so the same answer.
        const Vector_c inRow = from - centre, place = centre + way.direction * Dot(inRow, way.direction);  // of the middle one
        std::optional<double> by = shiftOf(supports, place, way.direction, isAbove);
        // The order is one of precedence: a support right at the place, then one the whole length
        // reaches across, then the moved lines. A shift of 0 also ends the search and holds the
        // point where it was.
        if (!by) by = way.acrossIt;
        // A short bent leg asks from its centre, so that its points get one answer here and it
        // keeps its length.
        if (!by) by = lines.WayOf(way.isOnePiece ? centre : place, way.direction, own.before, own.now);
        // Adds only what is lacking: with 30 already moved and `by` at 50, it adds 20.
        if (by) to += way.direction * (*by - Dot(to - from, way.direction));
    }
    // Comes last, so the column has the final say along the slab's axes.
    for (const auto& [direction, by] : withColumn) to += direction * (by - Dot(to - from, direction));
    return to;
}

bool SlabSupports_c::isAtOpening(const Vector_c& p, const Vector_c& direction) const {
    return std::ranges::any_of(trimmed, [&](const Change_s& opening) {
        // Only x has an axis here, so only the distance along `direction` means anything in this
        // box.
        const geometry::Extrema_c hole = BoxOf(opening.before, {p, direction, {}, {}, {}, {}});
        return ToNearest(0, hole.min.x, hole.max.x) < (haveTrimmedChanged ? opening.reach + 1 : BesideEdge);
    });
}

bool SlabSupports_c::isBesideFace(const Vector_c& p, const Vector_c& direction) const {
    const Vector_c at = slab.ToLocal(p);
    for (size_t i = 0; i < slab.corners.size(); ++i) {
        const Edge_s edge = EdgeOf(slab.corners, i);
        const double along = edge.At(at);
        // The edge must face within about 45 degrees of the direction, and the point may lie
        // slightly past either end of it.
        if (std::abs(Dot(slab.DirectionToGlobal(edge.Aside()), direction)) > 0.7 && std::abs(edge.Beside(at)) < BesideEdge &&
            along > -BesideEdge && along < edge.length + BesideEdge)
            return true;
    }
    return false;
}

bool IsRowOverOne(const db_rebar_s& bars, const std::vector<Change_s>& supports) {
    const Extent_s extent = extentOf(bars);
    const double half = geometry::Length(extent.row) / 2, halfOfLeg = geometry::Length(extent.leg) / 2;
    // The row is tested before it is divided by. Half the leg as `aside` lets a support count
    // anywhere along the bars, and one that has not moved counts too, since only the presence of a
    // result matters.
    return half > 1 && shiftOf(supports, extent.centre, extent.row / (2 * half), isAcross(half), halfOfLeg);
}

}  // namespace model::objects
