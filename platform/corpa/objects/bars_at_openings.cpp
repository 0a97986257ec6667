/*
 * Decides which openings of a part concern a bar, and gives each of them a length that depends on
 * how the bar lies there. TrimmedBy measures the shapes of a record and the last bar of its row
 * against the openings, and maps their indices to lengths. CagesAt finds rows of stirrups
 * alongside openings together with the bars inside them, and AddCages merges these into such a
 * map, so both need the same list of openings in the same order. PieceBeside stands apart: it
 * narrows a polygonal opening to the piece level with the bars. Records are only read here.
 */
#include "corpa/objects/bars_at_openings.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/co_rebar.h"

using geometry::Dot;

namespace model::objects {

namespace {

struct Beside_s {
    double distance;
    // Carried over when a nearer edge replaces the one found before, so a bent bar that passes
    // with one leg still counts as passing.
    bool isPassed;
};

// The nearest edge that the bar passes, at least as far as its middle or, if it is straight, by 500, or at which it ends. None: it has
// nothing to do with this opening.
std::optional<Beside_s> nearestEdge(const std::vector<Vector_c>& bar, const Shapes_t& part, const Shape_s& opening) {
    const Vector_c middle = opening.origin + opening.DirectionToGlobal((opening.low + opening.high) / 2);
    std::optional<Beside_s> nearest;
    for (size_t i = 1; i < bar.size(); ++i) {
        const Vector_c leg = bar[i] - bar[i - 1];
        // Where the middle of the opening falls on the leg: 0 is its start, 1 its end. The lower
        // bound of the divisor keeps a leg without length from dividing by zero. Only the place is
        // clamped to the leg; whether it passes needs the share as it is.
        const double share = Dot(middle - bar[i - 1], leg) / std::max(Dot(leg, leg), PointTolerance);
        const InLeg_s place(part, bar[i - 1] + leg * std::clamp(share, 0.0, 1.0));
        const geometry::Extrema_c hole = BoxOf({opening}, place.leg);
        const bool passes = share > 0 && share < 1;
        constexpr double leastBeside = 500, leastAtEdge = 100;
        const geometry::Extrema_c along = BoxOf({opening}, {bar[i - 1], geometry::Normalised(leg), {}, {}, {}, {}});
        // How much of the leg lies level with the opening. A leg of 3000 and an opening from 2000
        // to 3500 along it give 3000 - 2000 = 1000; a negative value is a gap.
        const double beside = std::min(along.max.x, geometry::Length(leg)) - std::max(along.min.x, 0.0);
        const bool liesAlong = bar.size() == 2 && beside > leastBeside;
        if (!hole.Overlaps(place.box)) continue;
        double outside = 0;
        // Stays 0 inside the box of the opening, else it is the largest gap on a single axis. As a
        // lower bound below, it keeps an edge from seeming near on one axis while the bar is far
        // off on another.
        for (const Axis_t axis : Axes) outside = std::max({outside, hole.min.*axis - place.at.*axis, place.at.*axis - hole.max.*axis});
        for (const Axis_t axis : Axes) {
            // The leg is less than 60 degrees from this axis, so the edge lies ahead of its end
            // and counts even where the leg doesn't reach the middle.
            const bool endsAtIt = std::abs(Dot(geometry::Normalised(leg), place.leg.DirectionToGlobal(Unit(axis)))) > 0.5;
            if (GoesThrough(hole, place.box, axis)) continue;
            const double distance = std::max(outside, ToNearest(place.at.*axis, hole.min.*axis, hole.max.*axis));
            if (!(passes || liesAlong || endsAtIt || (beside > leastAtEdge && distance < LargestCover))) continue;
            if (distance <= (nearest ? nearest->distance : BesideEdge)) nearest = {distance, passes || (nearest && nearest->isPassed)};
        }
    }
    return nearest;
}

// Whether some bars of a row end before the opening, though others may pass beside it. Short legs of bent bars that end farther before it
// than their cover only come there by chance.
bool endsBefore(const std::vector<Vector_c>& bar, const std::vector<Vector_c>& last, const Shapes_t& part, const Shape_s& opening) {
    // Closed bars have no ends, and without a last bar there is no row to compare.
    if (bar.size() < 2 || last.empty() || geometry::Distance(bar.front(), bar.back()) < 1) return false;
    double whole = 0;
    for (size_t i = 1; i < bar.size(); ++i) whole += geometry::Distance(bar[i - 1], bar[i]);
    return std::ranges::any_of(std::array{true, false}, [&](bool atStart) {
        const Vector_c &end = atStart ? bar.front() : bar.back(), &corner = atStart ? bar[1] : bar[bar.size() - 2],
                       leg = geometry::Normalised(end - corner);
        // An end leg shorter than half of the bar must come within the cover; a straight bar is
        // its own end leg and gets the wider limit.
        const double farthest = geometry::Distance(end, corner) < whole / 2 ? LargestCover : BesideEdge;
        const InLeg_s place(part, end);
        const geometry::Extrema_c hole = BoxOf({opening}, place.leg);
        const Vector_c endOfRow = place.leg.ToLocal(atStart ? last.front() : last.back());
        return hole.Overlaps(place.box) && std::ranges::all_of(Axes, [&](Axis_t axis) {
                   if (std::abs(Dot(leg, place.leg.DirectionToGlobal(Unit(axis)))) > 0.5)
                       return ToNearest(place.at.*axis, hole.min.*axis, hole.max.*axis) < farthest;
                   // Across the leg it is enough that the row, from its first bar to its last,
                   // overlaps the opening somewhere.
                   const auto [low, high] = std::minmax(place.at.*axis, endOfRow.*axis);
                   return low < hole.max.*axis && high > hole.min.*axis;
               });
    });
}

struct Cage_s {    // stirrups side by side
    Shape_s axes;  // along the row, and along a side of them
    geometry::Extrema_c box;

    // The box stays empty unless this is a row of closed shapes whose first side is square to the
    // row; callers must check that before they use the cage.
    explicit Cage_s(const db_rebar_s& stirrups) {
        const std::vector<Vector_c>&first = stirrups.polygons[0].points, last = LastOfRow(stirrups);
        if (last.empty() || first.size() < 4 || geometry::Distance(first.front(), first.back()) > 1) return;
        const Vector_c row = geometry::Normalised(last[0] - first[0]), side = geometry::Normalised(first[1] - first[0]);
        if (std::abs(Dot(row, side)) > 0.01) return;
        // The origin is a corner of the first stirrup, so x counts from there and box.max.x serves
        // as the length of the row.
        axes = {first[0], row, side, geometry::Cross(row, side), {}, {}};
        for (const std::vector<Vector_c>& line : {first, last})
            for (const Vector_c& p : line) box.Add(axes.ToLocal(p));
    }
    bool LiesAlong(const Change_s& opening) const {
        const geometry::Extrema_c hole = BoxOf(opening.before, axes);
        // The gap between the two on an axis; negative where they overlap.
        const auto between = [&](Axis_t axis) { return std::max(hole.min.*axis - box.max.*axis, box.min.*axis - hole.max.*axis); };
        const double besideY = between(&Vector_c::y), besideZ = between(&Vector_c::z),
                     length = std::min(hole.max.x - hole.min.x, box.max.x);
        // They must overlap on one axis of the section and lie side by side on the other. Along
        // the row, stirrups from 0 to 2000 and an opening from 300 to 1800 give 1700, more than
        // half of 1500, and the cage goes beyond the opening by only 300 and 200.
        return std::min(besideY, besideZ) < -1 && std::max(besideY, besideZ) > -1 && std::max(besideY, besideZ) < BesideEdge &&
               -between(&Vector_c::x) > length / 2 && hole.min.x - box.min.x < LongestAnchorage &&
               box.max.x - hole.max.x < LongestAnchorage;
    }
    bool Holds(const std::vector<Vector_c>& line) const {
        for (size_t i = 1; i < line.size(); ++i) {
            const Vector_c a = axes.ToLocal(line[i - 1]), b = axes.ToLocal(line[i]);
            const auto isIn = [&](Axis_t axis) {
                return std::min(a.*axis, b.*axis) > box.min.*axis - 1 && std::max(a.*axis, b.*axis) < box.max.*axis + 1;
            };
            // One leg must stay within the section and run along more than half of the row: from
            // -500 to 1200 in a row of 2000 leaves 1200, which is more than 1000.
            if (isIn(&Vector_c::y) && isIn(&Vector_c::z) &&
                std::min(std::max(a.x, b.x), box.max.x) - std::max(std::min(a.x, b.x), 0.0) > box.max.x / 2)
                return true;
        }
        return false;
    }
};

}  // namespace

Cages_t CagesAt(const Ids_t& bars, const std::vector<Change_s>& openings) {
    Cages_t found;
    // Without openings no record is read at all.
    for (const int id : openings.empty() ? Ids_t() : bars) {
        const Cage_s cage(*read<db_rebar_s>(id));
        std::set<size_t> its;
        for (size_t i = 0; i < openings.size(); ++i)
            if (!cage.box.IsEmpty() && cage.LiesAlong(openings[i])) its.insert(i);
        for (const int other : its.empty() ? Ids_t() : bars) {
            const db_rebar_s& one = *read<db_rebar_s>(other);
            const std::vector<Vector_c> last = LastOfRow(one);
            // The stirrups belong to their own cage. Of a row of bars both the first and the last
            // must lie inside, and a bar in several cages collects the openings of all of them.
            if (other == id || (cage.Holds(one.polygons[0].points) && (last.empty() || cage.Holds(last))))
                found[other].insert(its.begin(), its.end());
        }
    }
    return found;
}

void AddCages(const Cages_t& cages, int bar, std::map<size_t, double>& trimmed) {
    // An opening not yet in the map enters it here with 0 before it is raised; a longer length
    // already found is kept.
    if (const auto cage = cages.find(bar); cage != cages.end())
        for (const size_t i : cage->second) trimmed[i] = std::max(trimmed[i], LongestAnchorage);
}

Change_s PieceBeside(const db_rebar_s& bars, const Change_s& opening) {
    const Shape_s &before = opening.before[0], &now = opening.now[0];
    // Corners are paired by index below, so both outlines need the same number of them.
    if (before.corners.size() != now.corners.size() || before.corners.empty() || (IsRectangle(before) && IsRectangle(now))) return opening;
    const std::vector<Vector_c>& line = bars.polygons[0].points;
    geometry::Extrema_c row;
    Vector_c leg;  // the longest one
    for (const Vector_c& p : line) row.Add(before.ToLocal(p));
    for (const Vector_c& p : LastOfRow(bars)) row.Add(before.ToLocal(p));
    for (size_t i = 1; i < line.size(); ++i)
        if (const Vector_c next = before.ToLocal(line[i]) - before.ToLocal(line[i - 1]); geometry::Length(next) > geometry::Length(leg))
            leg = next;
    // The axis of the opening's plane square to the longest leg. Bars askew to both axes get the
    // whole opening, since no band along an axis would fit them.
    const Axis_t across = std::abs(leg.x) > std::abs(leg.y) ? &Vector_c::y : &Vector_c::x;
    if (geometry::Length(leg) < 1 || std::abs(leg.*across) > 0.01 * geometry::Length(leg)) return opening;

    geometry::Extrema_c was, is;
    for (size_t i = 0; i < before.corners.size(); ++i) {
        const size_t next = (i + 1) % before.corners.size();
        const Vector_c &from = before.corners[i], &to = before.corners[next];
        const double way = to.*across - from.*across, slightly = 1;
        double first = 0, last = 1;
        if (std::abs(way) > slightly) {
            // The shares of the edge that lie level with the row, widened by 1 on both sides. An
            // edge from 0 to 2000 and a row from 500 to 1000 give 499 / 2000 = 0.2495 and 1001 /
            // 2000 = 0.5005. An edge outside the row ends with first above last and adds nothing.
            const auto [low, high] =
                std::minmax({(row.min.*across - slightly - from.*across) / way, (row.max.*across + slightly - from.*across) / way});
            first = std::max(first, low);
            last = std::min(last, high);
        } else if (from.*across < row.min.*across - slightly || from.*across > row.max.*across + slightly) {
            continue;
        }
        for (const double share : first < last ? std::vector{first, last} : std::vector<double>()) {
            was.Add(from + (to - from) * share);
            // The same shares on the moved edge, so that both boxes describe the same stretch
            // before and after the change.
            is.Add(now.corners[i] + (now.corners[next] - now.corners[i]) * share);
        }
    }
    if (was.IsEmpty()) return opening;
    Change_s piece = opening;
    const auto take = [](Shape_s& shape, const geometry::Extrema_c& box) {
        shape.low = {box.min.x, box.min.y, shape.low.z};
        shape.high = {box.max.x, box.max.y, shape.high.z};
        // From here on only low and high describe the shape; its extent in z is kept.
        shape.corners.clear();
    };
    take(piece.before[0], was);
    take(piece.now[0], is);
    return piece;
}

// With a tolerance of 1: an opening from 0 to 200 goes through a leg whose box has the same range.
bool GoesThrough(const geometry::Extrema_c& opening, const geometry::Extrema_c& leg, Axis_t axis) {
    return opening.min.*axis < leg.min.*axis + 1 && opening.max.*axis > leg.max.*axis - 1;
}

bool IsFlatMesh(const db_rebar_s& bars) { return bars.kind == REBAR_MESH_RECTANGLE || bars.kind == REBAR_MESH_POLYGON; }

std::vector<Vector_c> LastOfRow(const db_rebar_s& bars) {  // of equal bars, where their range ends. Empty: there is no such row
    if (IsFlatMesh(bars) || bars.form != 0 || bars.polygons.size() != 2 || bars.polygons[0].points.empty() ||
        bars.polygons[1].points.size() != 2)
        return {};
    std::vector<Vector_c> last = bars.polygons[0].points;
    // Only the distance along the range counts, measured from the first point of the bar. With a
    // range from 0 to 3000 and that point at 50, the bar moves by 2950 and keeps its place
    // sideways.
    const Vector_c &from = bars.polygons[1].points[0], &to = bars.polygons[1].points[1], along = geometry::Normalised(to - from),
                   by = along * Dot(to - last[0], along);
    for (Vector_c& p : last) p += by;
    return last;
}

std::map<size_t, double> TrimmedBy(const db_rebar_s& bars, const Shapes_t& part, const std::vector<Change_s>& openings, bool areStarters) {
    std::map<size_t, double> found;
    const std::vector<Vector_c> last = LastOfRow(bars);
    // Without a row this one is empty and finds no edge, but it still counts in the number of
    // lines.
    std::vector<std::vector<Vector_c>> lines{last};
    for (int i = 0; i < ShapeCount(bars); ++i) lines.push_back(bars.polygons[size_t(i)].points);
    std::vector<size_t> ends(openings.size());  // of how many of them
    for (const std::vector<Vector_c>& line : lines) {
        std::vector<std::optional<Beside_s>> edges;
        double nearest = BesideEdge;
        for (const Change_s& opening : openings)
            if (const auto& edge = edges.emplace_back(nearestEdge(line, part, opening.before[0])))
                nearest = std::min(nearest, edge->distance);
        for (size_t i = 0; i < openings.size(); ++i)
            if (edges[i] && edges[i]->distance < nearest + 1) {
                found[i] = std::max(found[i], line.size() > 2 ? LongestLeg : edges[i]->isPassed ? LongestAnchorage : BesideEdge);
                // One line that passes counts for all of them, so the test for starters can't drop
                // this opening.
                ends[i] += edges[i]->isPassed ? lines.size() : 1;
            }
    }
    if (areStarters) {
        // Starters keep an opening they don't pass only if every existing line ends at it: in a
        // row with one shape, where only the first bar does, 1 is less than 2 and it goes.
        const size_t all = lines.size() - size_t(last.empty());
        std::erase_if(found, [&](const auto& one) { return ends[one.first] < all; });
        return found;
    }
    // Last, what no line found by itself: openings between the first and the last bar, before
    // which others of the row end.
    for (size_t i = 0; i < openings.size(); ++i)
        if (!found.contains(i) && endsBefore(bars.polygons[0].points, last, part, openings[i].before[0])) found.emplace(i, BesideEdge);
    return found;
}

}  // namespace model::objects
