#include "corpa/objects/other_grids.h"

#include <algorithm>
#include <cmath>

#include "corpa/objects/access.h"
#include "corpa/objects/grids_within.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/records/grid.h"
#include "geometry/matrix_math.h"

using geometry::Dot;

namespace model::objects {

namespace {

struct Place_s {  // of a point in the plan of a grid
    double beyond = 0;
    int lines = 0;  // on which it lies
};

constexpr double DrawnBeyond = 2000;  // lines go on after the last one across

Place_s placeIn(const GridPlan_s& plan, const Vector_c& p, double onLines = 0) {
    const Vector_c own = geometry::TransformDirection(plan.axes.toLocal, p);
    const double along[] = {own.x, own.y};
    double beyond[2] = {};
    Place_s place;
    for (size_t axis = 0; axis < 2; ++axis) {
        const std::vector<double>& at = plan.at[axis];
        if (at.empty()) return {geometry::Extrema_c::big, 0};
        const auto [low, high] = std::ranges::minmax(at);
        beyond[axis] = std::max({low - along[axis], along[axis] - high, 0.0});
    }
    for (const size_t axis : {0, 1}) {
        const auto isThere = [&](double line) { return std::abs(line - along[axis]) < PointTolerance; };
        if (std::ranges::none_of(plan.at[axis], isThere)) continue;
        ++place.lines;
        if (beyond[1 - axis] < onLines) beyond[1 - axis] = 0;
    }
    place.beyond = std::hypot(beyond[0], beyond[1]);
    return place;
}

struct Sides_s {
    Place_s here, there;
    bool IsSame() const { return std::abs(there.beyond - here.beyond) < 1 && there.lines == here.lines; }
    bool IsTheirs() const { return std::abs(there.beyond - here.beyond) < 1 ? there.lines > here.lines : there.beyond < here.beyond; }
    bool IsOpen() const { return IsSame() && there.lines == 0; }  // between the lines of both
};

bool isSkew(const GridPlan_s& a, const GridPlan_s& b) {
    const Vector_c x{1, 0, 0};
    const double turn = Dot(geometry::TransformDirection(a.axes.toGlobal, x), geometry::TransformDirection(b.axes.toGlobal, x));
    return std::abs(turn) > 0.01 && std::abs(turn) < 0.9999;
}

Sides_s sidesOf(const Vector_c& p, const GridPlan_s& own, const GridPlan_s& other) {
    const double onLines = isSkew(own, other) ? DrawnBeyond : 0;  // where their outermost lines cross
    return {placeIn(own, p, onLines), placeIn(other, p, onLines)};
}

struct LineInPlan_s {
    Vector_c across;
    double at = 0;
    Vector_c ends[2];

    bool Holds(const Vector_c& p) const { return std::abs(Dot(p, across) - at) < PointTolerance; }
    bool IsAlong(const LineInPlan_s& other) const { return std::abs(Dot(across, other.across)) > 1 - 1e-6; }
    bool ReachesOutOf(const GridPlan_s& plan) const {
        return std::ranges::any_of(ends, [&](const Vector_c& end) { return placeIn(plan, end).beyond > 1; });
    }
    bool OnlyTouches(const GridPlan_s& plan, const Vector_c& at) const {
        constexpr double beside = 10;
        return std::ranges::all_of(ends, [&](const Vector_c& end) {
            const double length = inPlan(end, at);
            return length < 1 || placeIn(plan, at + (end - at) * (beside / length)).beyond > 1;
        });
    }
    static double inPlan(const Vector_c& a, const Vector_c& b) { return std::hypot(b.x - a.x, b.y - a.y); }
};

std::vector<LineInPlan_s> linesAt(const Vector_c& p, const GridPlan_s& plan) {
    std::vector<LineInPlan_s> lines;
    if (plan.at[0].empty() || plan.at[1].empty()) return lines;
    const auto inModel = [&plan](size_t axis, double at, double along) {
        return geometry::TransformDirection(plan.axes.toGlobal, axis == 0 ? Vector_c{at, along, 0} : Vector_c{along, at, 0});
    };
    for (const size_t axis : {0, 1}) {
        const auto [low, high] = std::ranges::minmax(plan.at[1 - axis]);
        for (const double at : plan.at[axis]) {
            const LineInPlan_s line{inModel(axis, 1, 0), at, {inModel(axis, at, low), inModel(axis, at, high)}};
            const Vector_c own = geometry::TransformDirection(plan.axes.toLocal, p);
            const double along = axis == 0 ? own.y : own.x;
            if (line.Holds(p) && along > low - DrawnBeyond && along < high + DrawnBeyond) lines.push_back(line);
        }
    }
    return lines;
}

// What reaches some way over its last line, as purlins do, belongs there with that end, too.
bool isOverhang(const Vector_c& end, const Vector_c& from, const GridPlan_s& over, const GridPlan_s& own) {
    constexpr double longest = 500;
    const auto leadsThere = [&from](const LineInPlan_s& line) { return line.Holds(from); };
    return placeIn(over, end).beyond < 1 && placeIn(own, end).beyond < longest && std::ranges::all_of(linesAt(end, over), leadsThere);
}

bool isTheirs(const Vector_c& p, const std::vector<Vector_c>& outline, const GridPlan_s& own, const GridPlan_s& other) {
    const Sides_s sides = sidesOf(p, own, other);
    if (outline.size() == 2 &&
        std::min(sides.here.beyond, sides.there.beyond) > 1) {  // the eaves belong to the house over which the roof lies
        const Sides_s middle = sidesOf((outline[0] + outline[1]) / 2, own, other);
        if (std::min(middle.here.beyond, middle.there.beyond) < 1 && !middle.IsSame()) return middle.IsTheirs();
    }
    if (sides.IsSame()) return false;
    const GridPlan_s &here = sides.IsTheirs() ? other : own, &there = sides.IsTheirs() ? own : other;
    const bool isOfOther = std::ranges::any_of(outline, [&](const Vector_c& from) {
        const Sides_s its = sidesOf(from, own, other);
        return !its.IsSame() && its.IsTheirs() != sides.IsTheirs() && isOverhang(p, from, here, there) && !isOverhang(from, p, there, here);
    });
    return sides.IsTheirs() != isOfOther;
}

bool runsAlong(const LineInPlan_s& line, const Vector_c& p, const std::vector<Vector_c>& outline) {
    const size_t count = outline.size(), at = size_t(std::ranges::find(outline, p) - outline.begin());
    if (at == count || count < 2) return false;
    return std::ranges::any_of(std::array{outline[(at + 1) % count], outline[(at + count - 1) % count]},
                               [&](const Vector_c& next) { return LineInPlan_s::inPlan(p, next) > 1 && line.Holds(next); });
}

}  // namespace

GridPlan_s PlanOf(const db_grid_s& grid, const std::vector<GridLine_s>& lines) {
    GridPlan_s plan{grid.frame, {}};
    for (const GridLine_s& line : lines) {
        const Vector_c own = geometry::TransformDirection(grid.frame.toLocal, line.a);
        plan.at[size_t(line.axis)].push_back(line.axis == 0 ? own.x : line.axis == 1 ? own.y : own.z);
    }
    return plan;
}

OtherGrids_c::OtherGrids_c(int grid, const GridPlan_s& own) {
    std::vector<GridPlan_s> around, within;
    for (const int id : db().Ids(DB_RASTER)) {
        const Ids_t planes = id == grid ? Ids_t() : db().Referrers(id, DB_PLANE);
        if (planes.empty()) continue;
        const bool isMagnetic = std::ranges::all_of(planes, [](int plane) { return read<db_plane_s>(plane)->magnetic; });
        const GridPlan_s plan = PlanOf(*read<db_grid_s>(id), LinesOf(*read<db_grid_s>(id)));
        if (IsWithin(own, plan)) around.push_back(plan);
        if (isMagnetic && IsWithin(plan, own)) {
            within.push_back(plan);
            continue;
        }
        if (isMagnetic) areLater.push_back(id > grid);
        (isMagnetic ? magnetic : others).push_back(plan);
    }
    for (const GridPlan_s& inner : within) lookWithin(inner, {own}, Outer);
    if (around.empty()) return;
    around.insert(around.end(), magnetic.begin(), magnetic.end());  // also others beside it
    ownParts.emplace();
    lookWithin(own, around, Inner);
    magnetic.clear();
    others.clear();
    areLater.clear();
}

void OtherGrids_c::lookWithin(const GridPlan_s& inner, const std::vector<GridPlan_s>& around, Side_e own) {
    const std::array found{WhatBelongsTo(inner, around, false), WhatBelongsTo(inner, around, true)};
    std::set<int> all;
    for (const PointsOfInner_t& parts : found)
        for (const auto& [id, points] : parts) all.insert(id);
    for (const int id : all) {
        bool isWhole = true;
        for (const size_t way : {0, 1}) {
            const auto known = found[way].find(id);
            Held_s one{PointsThatLie(id), {}};
            one.isHeld = known == found[way].end() ? std::vector<bool>(one.points.size()) : known->second;
            isWhole &= std::ranges::count(one.isHeld, false) == 0;
            if (own == Inner) one.isHeld.flip();
            if (std::ranges::count(one.isHeld, true)) held[way].push_back(std::move(one));
        }
        if (own == Inner) ownParts->insert(id);
        if (own == Outer && isWhole) ofInner.insert(id);
    }
}

bool OtherGrids_c::isHeld(const Vector_c& p, const Vector_c& by, const std::vector<Vector_c>& outline) const {
    const size_t corner = size_t(std::ranges::find(outline, p) - outline.begin());
    const bool isInHeight = std::abs(by.z) > std::hypot(by.x, by.y);
    const auto isSame = [](const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < PointTolerance; };
    return corner < outline.size() && std::ranges::any_of(held[isInHeight], [&](const Held_s& one) {
               return one.isHeld[std::min(corner, one.isHeld.size() - 1)] && std::ranges::equal(one.points, outline, isSame);
           });
}

bool OtherGrids_c::hold(const Vector_c& p, const std::vector<Vector_c>& outline, const GridPlan_s& own) const {
    return std::ranges::any_of(magnetic, [&](const GridPlan_s& other) { return isTheirs(p, outline, own, other); });
}

bool OtherGrids_c::StandOutside(const std::vector<Vector_c>& points, const GridPlan_s& own) const {
    constexpr double ofOuterWalls = 1000;  // these stand beside their lines
    const auto isOutside = [&points](const GridPlan_s& plan) {
        double farthest = 0;
        for (const Vector_c& p : points) {
            const double beyond = placeIn(plan, p).beyond;
            if (beyond < 1) return false;
            farthest = std::max(farthest, beyond);
        }
        return farthest > ofOuterWalls;
    };
    return !magnetic.empty() && isOutside(own) && std::ranges::all_of(magnetic, isOutside) && !isBridge(points, own);
}

// From the side of a girder on the last line of the one to that of the other
bool OtherGrids_c::isBridge(const std::vector<Vector_c>& points, const GridPlan_s& own) const {
    constexpr double besideGirder = 300;
    const auto endsAt = [&points](size_t end, const GridPlan_s& plan) { return placeIn(plan, points[end]).beyond < besideGirder; };
    return points.size() == 2 && std::ranges::any_of(magnetic, [&](const GridPlan_s& other) {
               return (endsAt(0, own) && endsAt(1, other)) || (endsAt(1, own) && endsAt(0, other));
           });
}

void OtherGrids_c::Vote(Votes_t& votes, const std::vector<Vector_c>& points, const GridPlan_s& own) const {
    std::vector<const GridPlan_s*> grids{&own};
    for (const GridPlan_s& other : magnetic) grids.push_back(&other);
    votes.resize(grids.size());
    for (const Vector_c& p : points)
        for (size_t i = 0; i < grids.size(); ++i)
            votes[i] += std::ranges::none_of(
                grids, [&](const GridPlan_s* other) { return other != grids[i] && isTheirs(p, points, *grids[i], *other); });
}

bool OtherGrids_c::HasMost(const Votes_t& votes) const {
    for (size_t i = 0; i < areLater.size(); ++i)
        if (votes[0] < votes[i + 1] + !areLater[i]) return false;
    return true;
}

void OtherGrids_c::NoteGaps(Gaps_s& gaps, const std::vector<Vector_c>& points, const GridPlan_s& own) const {
    for (const Vector_c& p : points) {
        gaps.own = std::min(gaps.own, placeIn(own, p).beyond);
        for (const GridPlan_s& other : magnetic) gaps.other = std::min(gaps.other, placeIn(other, p).beyond);
    }
}

bool OtherGrids_c::Share(const std::vector<Vector_c>& points, const GridPlan_s& own) const {
    return std::ranges::any_of(magnetic, [&](const GridPlan_s& other) {
        return isSkew(own, other) && std::ranges::all_of(points, [&](const Vector_c& p) {
                   const Sides_s sides = sidesOf(p, own, other);
                   return sides.IsSame() && sides.here.lines > 0;
               });
    });
}

bool OtherGrids_c::KeepLevelOf(const std::vector<Vector_c>& points, bool isInOnePiece, const GridPlan_s& own,
                               const BayShift_c& levels) const {
    if (StandOutside(points, own)) return false;  // what touches it there has decided, too
    return std::ranges::any_of(magnetic, [&](const GridPlan_s& other) {
        ptrdiff_t theirs = 0, ours = 0;
        for (const Vector_c& p : points) {
            const bool isOfOther = isTheirs(p, points, own, other);
            theirs += isOfOther;
            ours += !isOfOther && !sidesOf(p, own, other).IsSame();
        }
        if (!isInOnePiece && theirs && ours) return false;  // from one building to the other: each end has its own level
        return theirs == ours ? levels.HaveGoneTo(other.at[2]) : theirs > ours;
    });
}

// The eaves end of a roof beam between two buildings, say, which goes sideways with the rest of it.
bool OtherGrids_c::staysStraight(const Vector_c& p, const Vector_c& by, const std::vector<Vector_c>& outline, const GridPlan_s& own) const {
    if (outline.size() != 2) return false;
    const Vector_c &from = outline[p == outline[0] ? 1 : 0], way = p - from;
    const bool isSideways = std::abs(way.x * by.x + way.y * by.y) < 1e-6 * std::hypot(way.x, way.y) * std::hypot(by.x, by.y);
    return isSideways && !hold(from, outline, own) &&
           std::ranges::all_of(magnetic, [&p](const GridPlan_s& other) { return placeIn(other, p).beyond > 1; });
}

Vector_c OtherGrids_c::Place(const Vector_c& p, const Vector_c& by, const std::vector<Vector_c>& outline, const GridPlan_s& own) const {
    if (isHeld(p, by, outline)) return p;
    if (StandOutside(outline, own)) return p + by;
    if (hold(p, outline, own)) return staysStraight(p, by, outline, own) ? p + by : p;
    if (magnetic.empty() || std::hypot(by.x, by.y) < PointTolerance) return p + by;
    const std::vector<LineInPlan_s> ours = linesAt(p, own);
    std::vector<LineInPlan_s> theirs;  // that it would leave
    for (const GridPlan_s& other : magnetic) {
        const Sides_s sides = sidesOf(p, own, other);
        if (sides.there.beyond > sides.here.beyond + 1) continue;
        for (const LineInPlan_s& line : linesAt(p, other)) {
            const bool goesOn = line.OnlyTouches(own, p) && std::ranges::any_of(ours, [&](const auto& one) { return one.IsAlong(line); });
            if (std::abs(Dot(line.across, by)) > PointTolerance && line.ReachesOutOf(own) && !goesOn) theirs.push_back(line);
        }
    }
    if (theirs.empty()) return p + by;
    std::vector<std::pair<Vector_c, double>> kept;  // how far it goes across two lines
    const auto keep = [&](const std::vector<LineInPlan_s>& lines, bool areTheirs, auto test) {
        for (const LineInPlan_s& line : lines)
            if (kept.size() < 2 && test(line) && (kept.empty() || std::abs(Dot(kept[0].first, line.across)) < 0.99))
                kept.emplace_back(line.across, areTheirs ? 0 : Dot(line.across, by));
    };
    const auto isEdge = [&](const LineInPlan_s& line) { return runsAlong(line, p, outline); };
    const auto isAny = [](const LineInPlan_s&) { return true; };
    const auto leadsOut = [&](const LineInPlan_s& line) {
        return std::ranges::any_of(magnetic,
                                   [&](const GridPlan_s& other) { return placeIn(other, p).beyond < 1 && line.ReachesOutOf(other); });
    };
    keep(theirs, true, isEdge);
    keep(ours, false, isEdge);
    keep(theirs, true, isAny);
    keep(ours, false, [&](const LineInPlan_s& line) { return std::abs(Dot(line.across, by)) < PointTolerance; });
    keep(ours, false, leadsOut);
    keep(ours, false, isAny);
    const auto& [a, wayA] = kept[0];
    if (kept.size() < 2) return p + by - a * (Dot(a, by) - wayA);
    const auto& [b, wayB] = kept[1];
    const double turn = a.x * b.y - a.y * b.x;
    const Vector_c way{(wayA * b.y - wayB * a.y) / turn, (wayB * a.x - wayA * b.x) / turn, by.z};
    constexpr double farthest = 4;  // lines that hardly cross
    return std::hypot(way.x, way.y) < farthest * std::hypot(by.x, by.y) ? p + way : p;
}

bool OtherGrids_c::HoldAll(const std::vector<Vector_c>& points, const GridPlan_s& own) const {
    const auto holdsAll =
        [&](const GridPlan_s& other) {  // what ends between the lines of both belongs to that on which its other end stands
            const auto isHeld = [&](const Vector_c& p) { return isTheirs(p, points, own, other); };
            const auto isOpen = [&](const Vector_c& p) { return sidesOf(p, own, other).IsOpen(); };
            return std::ranges::any_of(points, isHeld) &&
                   std::ranges::all_of(points, [&](const Vector_c& p) { return isHeld(p) || isOpen(p); });
        };
    const auto isHeld = [&](const Vector_c& p) { return hold(p, points, own); };
    if (std::ranges::any_of(magnetic, holdsAll) || std::ranges::all_of(points, isHeld)) return true;
    if (others.empty() || std::ranges::any_of(points, [&](const Vector_c& p) { return placeIn(own, p).beyond < 1; })) return false;
    return std::ranges::any_of(others, [&](const GridPlan_s& other) {
        const auto linesAt = [&](const Vector_c& p) {
            const Place_s there = placeIn(other, p);
            return there.beyond < 1 ? there.lines : 0;
        };
        return std::ranges::all_of(points, [&](const Vector_c& p) { return linesAt(p) > 0; }) &&
               std::ranges::any_of(points, [&](const Vector_c& p) { return linesAt(p) > 1; });
    });
}

}  // namespace model::objects
