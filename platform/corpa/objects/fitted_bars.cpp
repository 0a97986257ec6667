#include "corpa/objects/fitted_bars.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <sstream>
#include <string>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bars_at_openings.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/common_concrete.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/starters.h"
#include "geometry/matrix_math.h"
#include "geometry/polygons.h"

using geometry::Dot;

namespace model::objects {

namespace {

const store::Store_c& model() { return store::Db(store::DB_MODEL); }

struct Range_s {
    double low, high;
};

// Bars reach only into concrete that is cast around them. One that ends before the far face of another part, as stirrups do under the top
// of the slab above their beam, keeps to that face as long as neither face moves farther than the bar reaches. Else a
// storey gets another height: the bar goes with its own part then, whichever of the two is changed first.
std::optional<double> besideFarFace(double at, const Range_s& own, double byOwn, const Range_s& was, const Range_s& is, double unmoved) {
    const double out = at > own.high ? 1 : -1, reach = out > 0 ? at - own.high : own.low - at,
                 toFace = out > 0 ? was.high - at : at - was.low;
    if (reach < 1 || toFace > reach / 2) return {};
    const double with = out > 0 ? is.high - toFace : is.low + toFace, byOther = with - unmoved;
    const auto isLittle = [](double by, double before, double after) { return std::abs(by) < std::min(before, after); };
    const bool keeps = isLittle(byOwn, reach, reach - byOwn * out) && isLittle(byOther, reach, reach + byOther * out);
    return keeps ? std::optional(with) : std::nullopt;
}

double withinFaces(double to, double at, const Range_s& was, const Range_s& is) {  // an end that goes on with an opening stays in the part
    constexpr double least = 50;
    if (at < was.low || at > was.high) return to;
    const double low = is.low + std::min(at - was.low, least), high = is.high - std::min(was.high - at, least);
    return low < high ? std::clamp(to, low, high) : to;
}

struct End_s {  // of bent bars in a row
    Vector_c leg, row;

    // An opening holds the leg where that has come past it, or ends before it. Else it only stands beside it, and keeps its length.
    bool IsBeside(const Shape_s& opening, const Vector_c& way, const Vector_c& at) const {
        if (std::abs(Dot(leg, way)) < 0.7) return false;
        const Vector_c aside = geometry::Normalised(row);
        const geometry::Extrema_c hole = BoxOf({opening}, {at, leg, aside, geometry::Cross(leg, aside), {}, {}});
        return hole.max.x > LargestCover && (hole.max.y < 1 || hole.min.y > geometry::Length(row) - 1);
    }
};

// Bars that reach from their part into others, as the ties of a corbel do, or trim an opening: in each direction a handle goes with the
// face that is nearest. Where two parts have a face there, it waits until both have gone.
using Openings_t = std::array<int, 3>;  // with which a handle goes in each direction. 0: none
Vector_c follow(const Vector_c& global, const Change_s& own, const std::vector<Change_s>& reached, int how, Openings_t* takenBy = nullptr,
                const End_s& end = {}) {
    const InLeg_s place(own.before, global);
    const Shape_s &before = place.leg, &now = own.now[size_t(&before - own.before.data())];
    const Vector_c &at = place.at, &low = place.box.min, &high = place.box.max, unmoved = now.ToLocal(global);
    Vector_c to = before == now ? unmoved : now.ToLocal(FollowShape(global, before, now, how));
    const bool hasOutline = !before.corners.empty() && !IsRectangle(before), isUnchanged = before == now,
               keepsCorners = before.corners.empty() || isUnchanged || KeepsSquareEdges(before, now);  // else handles go with their edge
    const auto onSection = FollowSection({at.y, at.z, 0}, before.section, now.section, how);
    for (const Axis_t& axis : Axes) {
        double nearest = ToNearest(at.*axis, low.*axis, high.*axis);
        if (hasOutline && axis != &Vector_c::z) nearest = std::min(nearest, ToEdgeAcross(at, before.corners, axis));
        if (onSection && axis != &Vector_c::x) nearest = std::min(nearest, onSection->distances[axis == &Vector_c::z]);
        const double withOwn = to.*axis;
        const bool isBeyond = at.*axis < low.*axis - 1 || at.*axis > high.*axis + 1;  // through its face, with which it goes
        bool isWithOwn = true;
        for (const Change_s& other : reached) {
            const geometry::Extrema_c was = BoxOf(other.before, before), is = BoxOf(other.now, now);
            if (other.as == CAST_AROUND) {
                const auto with = besideFarFace(at.*axis, {low.*axis, high.*axis}, withOwn - unmoved.*axis, {was.min.*axis, was.max.*axis},
                                                {is.min.*axis, is.max.*axis}, unmoved.*axis);
                if (with && IsInside(other.before, global)) to.*axis = *with;
                continue;
            }
            if (other.as == OPENING && (isBeyond || GoesThrough(was, place.box, axis) || !was.Overlaps(place.box) || !keepsCorners))
                continue;
            const double distance = ToNearest(at.*axis, was.min.*axis, was.max.*axis);
            if (other.as == OPENING) {
                if (end.IsBeside(other.before[0], before.DirectionToGlobal(Unit(axis)), global)) continue;
                if (other.flat == axis ? !other.isItsOwn : distance > other.reach + 1) continue;
                const bool isLeg = std::abs(Dot(end.leg, before.DirectionToGlobal(Unit(axis)))) > 0.7;  // which may end anywhere
                if (other.flat == axis || (isWithOwn && nearest > (isLeg ? LargestCover : BesideEdge)))
                    nearest = std::numeric_limits<double>::max();
            }
            double with = FollowBetween(at.*axis, was.min.*axis, was.max.*axis, is.min.*axis, is.max.*axis, how);
            if (other.as == OPENING) with = withinFaces(with, at.*axis, {low.*axis, high.*axis}, {now.low.*axis, now.high.*axis});
            const bool isAsNear = std::abs(distance - nearest) < 1,
                       movesLess = std::abs(with - unmoved.*axis) < std::abs(to.*axis - unmoved.*axis);
            if (isAsNear ? !movesLess : distance > nearest) continue;
            nearest = distance;
            to.*axis = with;
            isWithOwn = false;
            if (other.as == OPENING && takenBy) (*takenBy)[size_t(&axis - Axes.data())] = other.id;
        }
    }
    return global + now.DirectionToGlobal(to - unmoved);
}

// A row of equal bars stays level where only its beginning stands in the other concrete: how far its end goes aside for that.
Vector_c alongRow(const std::vector<Vector_c>& row, const Change_s& own, const std::vector<Change_s>& reached, int how) {
    std::vector<Change_s> others = reached;
    std::erase_if(others, [](const Change_s& other) { return other.as == CAST_AROUND; });
    if (others.size() == reached.size()) return {};
    const auto byOthers = [&](const Vector_c& p) { return follow(p, own, reached, how) - follow(p, own, others, how); };
    const Vector_c along = geometry::Normalised(row[1] - row[0]), by = byOthers(row[0]) - byOthers(row[1]);
    return by - along * Dot(by, along);
}

// At an edge of their slab, or of an opening that they trim, bars stay. Elsewhere each end goes with the wall, beam or column over which it
// lies, or else with the one across which they were laid, if they end not far from that on both sides.
class Supports_c {
public:
    Supports_c(const db_rebar_s& bars, const Change_s& own, const Around_s& around, const std::vector<Change_s>& trimmed,
               bool haveTrimmedChanged)
        : own(own),
          slab(own.before[0]),
          supports(around.supports),
          trimmed(trimmed),
          lines(around.lines),
          haveTrimmedChanged(haveTrimmedChanged) {
        const auto [leg, row] = IsFlatMesh(bars) ? ofMesh(bars) : ofBars(bars);
        const bool isBent = !IsFlatMesh(bars) && bars.polygons[0].points.size() > 2;
        for (const Vector_c& way : {leg, row}) {
            const double half = geometry::Length(way) / 2;
            const auto isAcross = [half](double low, double high) {
                constexpr double least = 100, farthest = 2500;
                const auto reaches = [](double past) { return past > least && past < farthest; };
                return reaches(low + half) && reaches(half - high);
            };
            if (half < 1) continue;
            constexpr double widestTrim = 500;  // some bars side by side, of which the first one lies at the edge
            const Vector_c direction = way / (2 * half);
            const double longestAtEdge = isBent && way == leg ? LongestLeg : widestTrim;
            if (2 * half < longestAtEdge && (isAtEdge(centre - way / 2, direction) || isAtEdge(centre + way / 2, direction))) continue;
            ways.push_back({direction, shiftOf(centre, direction, isAcross), isBent && way == leg && 2 * half < LongestLeg});
        }
    }

    Vector_c Take(const Vector_c& from, Vector_c to) const {
        const auto isAbove = [](double low, double high) { return low < BesideEdge && high > -BesideEdge; };
        for (const Way_s& way : ways) {
            if (isAtEdge(from, way.direction)) continue;
            const Vector_c inRow = from - centre, place = centre + way.direction * Dot(inRow, way.direction);  // of the middle one
            std::optional<double> by = shiftOf(place, way.direction, isAbove);
            if (!by) by = way.acrossIt;
            if (!by) by = lines.WayOf(way.isOnePiece ? centre : place, way.direction, own.before, own.now);
            if (by) to += way.direction * (*by - Dot(to - from, way.direction));
        }
        return to;
    }

private:
    struct Way_s {
        Vector_c direction;
        std::optional<double> acrossIt;  // with what all bars lie across
        bool isOnePiece;                 // bent bars keep their legs
    };

    using Extent_t = std::array<Vector_c, 2>;  // in both directions

    Extent_t ofBars(const db_rebar_s& bars) {
        const std::vector<Vector_c>&line = bars.polygons[0].points, last = LastOfRow(bars);
        Vector_c leg, middle;  // the longest one
        for (size_t i = 1; i < line.size(); ++i)
            if (const Vector_c next = line[i] - line[i - 1]; geometry::Length(next) > geometry::Length(leg)) {
                leg = next;
                middle = (line[i] + line[i - 1]) / 2;
            }
        const Vector_c row = last.empty() ? Vector_c() : last[0] - line[0];
        centre = middle + row / 2;
        return {leg, row};
    }

    Extent_t ofMesh(db_rebar_s mesh) {
        mesh.cutByFatherCuts = 0;
        const std::vector<Vector_c> outline = MeshOutline(mesh);
        if (outline.empty()) return {};
        Vector_c side;
        for (size_t i = 1; i < outline.size(); ++i)
            if (const Vector_c next = outline[i] - outline[i - 1]; geometry::Length(next) > geometry::Length(side)) side = next;
        const Vector_c x = geometry::Normalised(side), y = geometry::Cross(geometry::Normalised(geometry::AreaVector(outline)), x);
        const Shape_s axes{outline[0], x, y, geometry::Cross(x, y), {}, {}};
        geometry::Extrema_c box;
        for (const Vector_c& p : outline) box.Add(axes.ToLocal(p));
        centre = axes.origin + axes.DirectionToGlobal((box.min + box.max) / 2);
        return {x * (box.max.x - box.min.x), y * (box.max.y - box.min.y)};
    }

    // Of what `holds` there, by its faces as seen from the place: below the slab, or else above it.
    template <class Holds>
    std::optional<double> shiftOf(const Vector_c& place, const Vector_c& direction, const Holds& holds) const {
        constexpr double widest = 1000, thickestSlab = 1000;
        const Vector_c upwards = Vector_c{0, 0, 1} - direction * direction.z;
        if (geometry::Length(upwards) < 0.7) return {};
        const Vector_c up = geometry::Normalised(upwards);
        const Shape_s axes{place, direction, geometry::Cross(up, direction), up, {}, {}};
        std::optional<double> shift, shiftAbove;
        for (const Change_s& support : supports) {
            const geometry::Extrema_c was = BoxOf(support.before, axes), is = BoxOf(support.now, axes);
            const bool isAbove = was.min.z > -1 && was.min.z < thickestSlab, isBelow = was.max.z < 1 && was.max.z > -thickestSlab;
            if (!(isAbove || isBelow) || was.min.y > BesideEdge || was.max.y < -BesideEdge) continue;
            if (was.max.x - was.min.x > widest || !holds(was.min.x, was.max.x)) continue;
            const double low = is.min.x - was.min.x, high = is.max.x - was.max.x,
                         by = low * high > 0 ? (std::abs(low) < std::abs(high) ? low : high) : 0;  // 0: it only gets thicker
            std::optional<double>& its = isBelow ? shift : shiftAbove;
            if (!its || std::abs(by) < std::abs(*its)) its = by;
        }
        return shift ? shift : shiftAbove;
    }

    bool isAtEdge(const Vector_c& p, const Vector_c& direction) const { return isAtOpening(p, direction) || isBesideFace(p, direction); }

    bool isAtOpening(const Vector_c& p, const Vector_c& direction) const {
        return std::ranges::any_of(trimmed, [&](const Change_s& opening) {
            const geometry::Extrema_c hole = BoxOf(opening.before, {p, direction, {}, {}, {}, {}});
            return ToNearest(0, hole.min.x, hole.max.x) < (haveTrimmedChanged ? opening.reach + 1 : BesideEdge);
        });
    }

    bool isBesideFace(const Vector_c& p, const Vector_c& direction) const {  // of the slab
        const Vector_c at = slab.ToLocal(p);
        for (size_t i = 0; i < slab.corners.size(); ++i) {
            const Edge_s edge = EdgeOf(slab.corners, i);
            const double along = edge.At(at);
            if (std::abs(Dot(slab.DirectionToGlobal(edge.Aside()), direction)) > 0.7 && std::abs(edge.Beside(at)) < BesideEdge &&
                along > -BesideEdge && along < edge.length + BesideEdge)
                return true;
        }
        return false;
    }

    const Change_s& own;
    const Shape_s& slab;
    const std::vector<Change_s>&supports, &trimmed;
    const MovedLines_c& lines;
    bool haveTrimmedChanged;
    Vector_c centre;
    std::vector<Way_s> ways;
};

// Legs that run along an edge go on doing so: with that end of them which lies nearest to an edge of the slab or of an opening.
void keepLegsSquare(std::vector<db_polygon_s>& polygons, const std::vector<db_polygon_s>& drawn, const Shape_s& before, const Shape_s& now,
                    const std::vector<Change_s>& trimmed) {
    if (!KeepsSquareEdges(before, now) || IsTurned(before, now)) return;
    const auto toEdge = [&](const Vector_c& p, Axis_t axis) {
        double nearest = ToEdgeAcross(p, before.corners, axis);
        for (const Change_s& opening : trimmed) {
            const geometry::Extrema_c hole = BoxOf(opening.before, before);
            const Axis_t along = axis == &Vector_c::x ? &Vector_c::y : &Vector_c::x;
            const double past = std::max(hole.min.*along - p.*along, p.*along - hole.max.*along);
            nearest = std::min(nearest, std::max(past, ToNearest(p.*axis, hole.min.*axis, hole.max.*axis)));
        }
        return nearest;
    };
    for (size_t i = 0; i < polygons.size(); ++i)
        for (const Axis_t axis : {&Vector_c::x, &Vector_c::y}) {
            const std::vector<Vector_c>& line = drawn[i].points;
            const auto wayOf = [&](size_t k) { return Dot(polygons[i].points[k] - line[k], before.DirectionToGlobal(Unit(axis))); };
            for (size_t from = 0, to; from < line.size(); from = to) {
                const double at = before.ToLocal(line[from]).*axis;
                size_t leader = from;
                for (to = from + 1; to < line.size() && std::abs(before.ToLocal(line[to]).*axis - at) < 0.5; ++to) {
                    const double closer = toEdge(before.ToLocal(line[leader]), axis) - toEdge(before.ToLocal(line[to]), axis);
                    if (closer > 1 || (closer > -1 && std::abs(wayOf(to)) < std::abs(wayOf(leader)))) leader = to;
                }
                const double by = wayOf(leader);
                for (size_t k = from; k < to; ++k) polygons[i].points[k] += before.DirectionToGlobal(Unit(axis)) * (by - wayOf(k));
            }
        }
}

// The face of a plate at which a bar was drawn to end slopes otherwise when a corner of the plate has moved.
void turnFace(Vector_c& face, const Vector_c& end, const Shape_s& before, const Shape_s& now) {
    if (geometry::Length(face) < 0.5 || before.corners == now.corners) return;
    Vector_c at = before.ToLocal(end);
    at.z = 0;
    for (size_t i = 0; i < before.corners.size(); ++i) {
        const Edge_s edge = EdgeOf(before.corners, i), newEdge = EdgeOf(now.corners, i);
        const double along = edge.At(at), way = Dot(before.DirectionToGlobal(edge.Aside()), face);
        if (std::abs(edge.Beside(at)) > 1 || along < -1 || along > edge.length + 1 || std::abs(way) < 0.9999) continue;
        face = now.DirectionToGlobal(newEdge.Aside()) * (way < 0 ? -1 : 1);
        return;
    }
}

// A strip between two openings may have no room for its bars for a moment. Then they remember in which direction, and with which opening
// each of their handles goes.
constexpr const char* noRoomAttribute = "__no_room";

struct NoRoom_s {
    size_t axis = 0;
    Ids_t openings;

    explicit NoRoom_s(const store::Object_s& bars) {
        const store::Value_t* const value = bars.Attribute(noRoomAttribute);
        const auto* const text = value ? std::get_if<std::string>(value) : nullptr;
        std::istringstream in(text ? *text : "");
        if (in >> axis && axis < Axes.size())
            for (int id = 0; in >> id;) openings.push_back(id);
    }
    static bool IsIn(const std::vector<db_polygon_s>& polygons, const Shape_s& leg, Axis_t axis) {
        geometry::Extrema_c box;
        for (const db_polygon_s& polygon : polygons)
            for (const Vector_c& p : polygon.points) box.Add(leg.ToLocal(p));
        return box.max.*axis - box.min.*axis < 1;
    }
    std::vector<Change_s> Of(size_t handle, std::vector<Change_s> reached) const {
        for (Change_s& one : reached) {
            one.flat = Axes[axis];
            one.isItsOwn = one.id == openings[handle];
        }
        return reached;
    }
};

}  // namespace

int AdaptivityOf(const store::Object_s& bar) {
    const store::Value_t* own = bar.Attribute(AdaptivityAttribute);
    const int32_t* mode = own ? std::get_if<int32_t>(own) : nullptr;
    return mode ? *mode : Model_i::Get()->GetDefaultAdaptivity();
}

void FitBars(int bar, const Change_s& own, const Around_s& around) {
    const int how = AdaptivityOf(*model().Find(bar));
    const db_rebar_s old = *model().Get<db_rebar_s>(bar);
    if (how == STAYS || old.polygons.empty() || old.polygons[0].points.empty()) return;
    std::vector<Change_s> reached = around.castWithIt;
    std::erase_if(reached, [&](const Change_s& other) {
        return std::ranges::none_of(old.polygons[0].points,
                                    [&](const Vector_c& p) { return !IsInside(own.before, p) && IsInside(other.before, p); });
    });
    const auto isUnchanged = [](const Change_s& one) {
        const auto isSame = [](const Change_s& change) { return change.before == change.now; };
        return isSame(one) && std::ranges::all_of(one.openings, isSame);
    };
    const std::optional<Starters_c> starters =
        how == KEEPS_DISTANCE ? std::optional<Starters_c>({old, own, around.castWithIt}) : std::nullopt;
    const size_t leg = NearestLeg(own.before, (old.polygons[0].points.front() + old.polygons[0].points.back()) / 2);
    NoRoom_s hadNoRoom(*model().Find(bar));
    size_t handles = 0;
    for (const db_polygon_s& polygon : old.polygons) handles += polygon.points.size();
    const auto isKnown = [&](int id) { return id == 0 || std::ranges::count(around.openings, id, &Change_s::id); };  // not in a copy
    if (hadNoRoom.openings.size() != handles || !std::ranges::all_of(hadNoRoom.openings, isKnown) ||
        !NoRoom_s::IsIn(old.polygons, own.before[leg], Axes[hadNoRoom.axis]))
        hadNoRoom.openings.clear();
    std::vector<Change_s> trimmed;
    if (how == KEEPS_DISTANCE) {
        std::map<size_t, double> reaches = TrimmedBy(old, own.before, around.openings, starters->AreLaps());
        for (size_t i = 0; i < around.openings.size(); ++i)
            if (has(hadNoRoom.openings, around.openings[i].id)) reaches.emplace(i, BesideEdge);
        AddCages(around.cages, bar, reaches);
        for (const auto& [i, reach] : reaches) {
            trimmed.push_back(around.openings[i]);
            trimmed.back().reach = reach;
        }
    }
    const auto areUnchanged = [&](const std::vector<Change_s>& all) { return std::ranges::all_of(all, isUnchanged); };
    const bool haveSupports = how == KEEPS_DISTANCE && !around.supports.empty(), isSame = isUnchanged(own) && areUnchanged(trimmed);
    if (isSame && areUnchanged(around.castWithIt) && (!haveSupports || areUnchanged(around.supports))) return;
    const CommonConcrete_c common(old, own, around.castWithIt);
    if (!isSame || common.IsKnown()) reached.insert(reached.end(), trimmed.begin(), trimmed.end());
    const bool isTrimmer = std::ranges::any_of(reached, [](const Change_s& other) { return other.as == OPENING; });
    std::optional<Supports_c> supports;
    if (haveSupports) supports.emplace(old, own, around, trimmed, isTrimmer);
    const std::optional<LaidOut_c> laidOut = how == KEEPS_DISTANCE && (!haveSupports || common.IsKnown())
                                                 ? std::optional<LaidOut_c>({old, own, around.castWithIt, around.lines, common.IsKnown()})
                                                 : std::nullopt;
    const auto system = [](const Shape_s& shape) { return geometry::CoordinateSystem(shape.origin, shape.x, shape.y); };
    const geoMatrix4x3_t by = FromTo(system(own.before[leg]), system(own.now[leg]));
    std::vector<Openings_t> takenBy;
    const std::vector<Vector_c> last = LastOfRow(old);
    const auto endAt = [&](const std::vector<Vector_c>& line, size_t at) {
        const bool isLeg = last.size() > 2 && (at == 0 || at + 1 == line.size()) && geometry::Distance(line.front(), line.back()) > 1;
        return isLeg ? End_s{geometry::Normalised(line[at] - line[at > 0 ? at - 1 : 1]), last[at] - line[at]} : End_s();
    };
    const auto placed = [&](bool isHeld) {
        std::vector<db_polygon_s> polygons = old.polygons;
        takenBy.clear();
        for (db_polygon_s& polygon : polygons)
            for (const std::vector<Vector_c> line = polygon.points; const Vector_c& p : line) {
                const size_t at = size_t(&p - line.data()), handle = takenBy.size();
                const std::vector<Change_s> its = hadNoRoom.openings.empty() ? reached : hadNoRoom.Of(handle, reached);
                Vector_c to = follow(p, own, its, how, &takenBy.emplace_back(), &polygon == polygons.data() ? endAt(line, at) : End_s());
                const bool isEndOfRow = old.form == 0 && polygons.size() == 2 && &polygon == &polygons[1] && line.size() == 2 && at == 1;
                if (isEndOfRow) to += alongRow(line, own, its, how);
                std::vector<Vector_c> withOpening;
                for (size_t axis = 0; axis < Axes.size(); ++axis)
                    if (takenBy.back()[axis]) withOpening.push_back(own.now[leg].DirectionToGlobal(Unit(Axes[axis])));
                if (isHeld && common.IsKnown()) {
                    to = common.Take(size_t(&polygon - polygons.data()), at, to, how, withOpening);
                } else if (isHeld && supports) {
                    to = supports->Take(p, to);
                }
                if (isHeld && laidOut) to = laidOut->Take(size_t(&polygon - polygons.data()), at, p, to, withOpening);
                polygon.points[at] = isHeld && starters ? starters->Take(size_t(&polygon - polygons.data()), at, p, to) : to;
            }
        if (how == KEEPS_DISTANCE && !own.before[0].corners.empty() && hadNoRoom.openings.empty())
            keepLegsSquare(polygons, old.polygons, own.before[0], own.now[0], trimmed);
        return polygons;
    };
    const auto anyPoint = [&](const std::vector<db_polygon_s>& polygons, const auto& is) {
        for (size_t i = 0; i < polygons.size(); ++i)
            for (size_t k = 0; k < polygons[i].points.size(); ++k)
                if (is(old.polygons[i].points[k], polygons[i].points[k])) return true;
        return false;
    };
    const auto leaves = [&](const Vector_c& p, const Vector_c& to) { return IsInside(own.before, p) && !IsInside(own.now, to); };
    const auto moves = [](const Vector_c& p, const Vector_c& to) { return geometry::Distance(p, to) > PointTolerance; };
    std::vector<db_polygon_s> polygons = placed(true);
    if (!common.IsKnown() && anyPoint(polygons, leaves)) polygons = placed(false);  // what held them has gone beyond the part
    if (old.kind == REBAR_MESH_RECTANGLE) {                                         // a sheet keeps its size
        const auto whole = [&](const Vector_c& p) { return geometry::TransformPoint(by, p); };
        const Vector_c aside = polygons[0].points[0] - whole(old.polygons[0].points[0]);
        for (size_t i = 0; i < polygons.size(); ++i)
            std::ranges::transform(old.polygons[i].points, polygons[i].points.begin(), [&](const Vector_c& p) { return whole(p) + aside; });
    }
    if (isUnchanged(own) && !anyPoint(polygons, moves)) return;
    std::optional<store::Value_t> noRoom;
    for (size_t axis = 0; axis < Axes.size(); ++axis) {
        const bool had = hadNoRoom.openings.empty() ? !NoRoom_s::IsIn(old.polygons, own.before[leg], Axes[axis]) : axis == hadNoRoom.axis;
        if (how != KEEPS_DISTANCE || !had || !NoRoom_s::IsIn(polygons, own.now[leg], Axes[axis])) continue;
        std::string text = std::to_string(axis);
        for (size_t i = 0; i < handles; ++i)
            text += ' ' + std::to_string(hadNoRoom.openings.empty() ? takenBy[i][axis] : hadNoRoom.openings[i]);
        noRoom = text;
    }
    const bool isFlat = noRoom || !hadNoRoom.openings.empty();
    if (noRoom || model().Find(bar)->Attribute(noRoomAttribute)) db().SetAttribute(bar, noRoomAttribute, noRoom);
    edit<db_rebar_s>(bar, [&](db_rebar_s& rebar) {
        rebar.polygons = polygons;
        rebar.inside = geometry::TransformDirection(by, old.inside);
        TurnSkewEnds(rebar, by);
        if (!own.before[leg].corners.empty()) {
            const std::vector<Vector_c>& drawn = old.polygons[0].points;
            turnFace(rebar.startFace, drawn.front(), own.before[leg], own.now[leg]);
            turnFace(rebar.endFace, drawn.back(), own.before[leg], own.now[leg]);
        }
        if (isFlat) return true;  // its points don't tell to which side it lies
        TurnWithPoints(rebar, old, by);
        SpreadAsBefore(rebar, old);
        return true;
    });
}

}  // namespace model::objects
