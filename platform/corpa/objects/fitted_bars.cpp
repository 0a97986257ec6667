#include "corpa/objects/fitted_bars.h"

#include <algorithm>
#include <cmath>
#include <iterator>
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
#include "corpa/objects/links_at_columns.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/slab_supports.h"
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

// What an opening holds in one direction stays at a slanted edge of its plate in the other one.
void slideAlong(const Vector_c& edge, const Vector_c& from, Vector_c& to, Axis_t held) {
    const Axis_t other = held == &Vector_c::x ? &Vector_c::y : &Vector_c::x;
    if (std::abs(edge.*held) > std::abs(edge.*other)) to.*other += (to.*held - from.*held) * (edge.*other / edge.*held);
}

// Bars that reach from their part into others, as the ties of a corbel do, or trim an opening: in each direction a handle goes with the
// face that is nearest. Where two parts have a face there, it waits until both have gone.
using Openings_t = std::array<int, 3>;  // with which a handle goes in each direction. 0: none
Vector_c follow(const Vector_c& global, const Change_s& own, const std::vector<Change_s>& reached, int how, Openings_t* takenBy = nullptr,
                const End_s& end = {}) {
    const InLeg_s place(own.before, global);
    const Shape_s &before = place.leg, &now = own.now[size_t(&before - own.before.data())];
    const Vector_c &at = place.at, &low = place.box.min, &high = place.box.max, unmoved = now.ToLocal(global);
    Vector_c to = before == now ? unmoved : now.ToLocal(FollowShape(global, before, now, how));
    const bool hasOutline = !before.corners.empty() && !IsRectangle(before),
               isSkewed = !before.corners.empty() && before != now && !KeepsSquareEdges(before, now);
    const Vector_c withPart = to;
    Openings_t holding{};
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
            if (other.as == OPENING && (isBeyond || GoesThrough(was, place.box, axis) || !was.Overlaps(place.box))) continue;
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
            if (other.as == OPENING) holding[size_t(&axis - Axes.data())] = other.id;
        }
    }
    if (isSkewed && (holding[0] == 0) != (holding[1] == 0))
        slideAlong(EdgeBeside(at, before, now), withPart, to, holding[0] ? &Vector_c::x : &Vector_c::y);
    if (takenBy) *takenBy = holding;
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
    Ids_t openings;  // by handle. None: they had room

    NoRoom_s(int id, const db_rebar_s& bars, const Shape_s& leg, const std::vector<Change_s>& known) {
        const store::Value_t* const value = model().Find(id)->Attribute(noRoomAttribute);
        const auto* const text = value ? std::get_if<std::string>(value) : nullptr;
        std::istringstream in(text ? *text : "");
        if (in >> axis && axis < Axes.size())
            for (int opening = 0; in >> opening;) openings.push_back(opening);
        size_t handles = 0;
        for (const db_polygon_s& polygon : bars.polygons) handles += polygon.points.size();
        const auto isKnown = [&](int one) { return one == 0 || std::ranges::count(known, one, &Change_s::id); };  // not in a copy
        if (openings.size() != handles || !std::ranges::all_of(openings, isKnown) || !IsIn(bars.polygons, leg, Axes[axis]))
            openings.clear();
    }
    static bool IsIn(const std::vector<db_polygon_s>& polygons, const Shape_s& leg, Axis_t axis) {
        geometry::Extrema_c box;
        for (const db_polygon_s& polygon : polygons)
            for (const Vector_c& p : polygon.points) box.Add(leg.ToLocal(p));
        return box.max.*axis - box.min.*axis < 1;
    }
    std::vector<Change_s> Of(size_t handle, std::vector<Change_s> reached) const {
        if (openings.empty()) return reached;
        for (Change_s& one : reached) {
            one.flat = Axes[axis];
            one.isItsOwn = one.id == openings[handle];
        }
        return reached;
    }
};

bool isUnchanged(const Change_s& one) {
    const auto isSame = [](const Change_s& change) { return change.before == change.now; };
    return isSame(one) && std::ranges::all_of(one.openings, isSame);
}
bool areUnchanged(const std::vector<Change_s>& all) { return std::ranges::all_of(all, isUnchanged); }

// Where the handles of some equal bars go. What they belong to is asked in turn: the faces of their part and of what they reach, then what
// holds starters, carries a floor or is met along the part.
class Fitting_c {
public:
    using Polygons_t = std::vector<db_polygon_s>;

    Fitting_c(int id, const db_rebar_s& drawn, int how, const Change_s& own, const Around_s& around)
        : id(id),
          drawn(drawn),
          how(how),
          own(own),
          around(around),
          leg(NearestLeg(own.before, (drawn.polygons[0].points.front() + drawn.polygons[0].points.back()) / 2)),
          last(LastOfRow(drawn)),
          hadNoRoom(id, drawn, own.before[leg], around.openings) {
        if (how == KEEPS_DISTANCE) {
            starters.emplace(drawn, own, around.castWithIt);
            findTrimmed();
        }
    }
    Fitting_c(const Fitting_c&) = delete;  // its parts know each other
    Fitting_c& operator=(const Fitting_c&) = delete;

    bool IsNeeded() const {
        return !isUnchanged(own) || !areUnchanged(trimmed) || !areUnchanged(around.castWithIt) ||
               (haveSupports() && !areUnchanged(around.supports));
    }

    void Fit() {
        findHolders();
        Polygons_t polygons = placed(true);
        if (!common->IsKnown() && !haveRoom(polygons)) polygons = placed(false);  // what held them has gone beyond the part
        if (drawn.kind == REBAR_MESH_RECTANGLE) keepSheetWhole(polygons);
        if (isUnchanged(own) && !move(polygons)) return;
        const std::optional<store::Value_t> noRoom = noRoomIn(polygons);
        if (noRoom || model().Find(id)->Attribute(noRoomAttribute)) db().SetAttribute(id, noRoomAttribute, noRoom);
        const bool isFlat = noRoom || !hadNoRoom.openings.empty();
        write(std::move(polygons), isFlat);
    }

private:
    bool haveSupports() const { return how == KEEPS_DISTANCE && (!around.supports.empty() || isFloor()); }
    bool isFloor() const { return !own.before[0].corners.empty() && std::abs(own.before[0].z.z) > 0.7; }  // beams of steel may carry it

    void findTrimmed() {
        std::vector<Change_s> openings;
        for (const Change_s& opening : around.openings) openings.push_back(PieceBeside(drawn, opening));
        std::map<size_t, double> reaches = TrimmedBy(drawn, own.before, openings, starters->AreLaps());
        for (size_t i = 0; i < openings.size(); ++i)
            if (has(hadNoRoom.openings, openings[i].id)) reaches.emplace(i, BesideEdge);
        AddCages(around.cages, id, reaches);
        for (const auto& [i, reach] : reaches) {
            trimmed.push_back(std::move(openings[i]));
            trimmed.back().reach = reach;
        }
    }

    void findHolders() {
        common.emplace(drawn, own, around.castWithIt);
        constexpr double thinner = 300;  // the column of a corbel may be for a moment, so that they lie beside it
        const auto isReached = [this](const Change_s& other) {
            return std::ranges::any_of(drawn.polygons[0].points, [&](const Vector_c& p) {
                const auto holds = [&p](const Change_s& one) { return IsInside(one.before, p); };
                if (IsInside(own.before, p)) return false;
                return holds(other) ||
                       (other.as == OF_ITS_UNIT && IsInside(other.before, p, thinner) && std::ranges::none_of(around.castWithIt, holds));
            });
        };
        std::ranges::copy_if(around.castWithIt, std::back_inserter(reached), isReached);
        const bool isSame = isUnchanged(own) && areUnchanged(trimmed);
        if (!isSame || common->IsKnown()) reached.insert(reached.end(), trimmed.begin(), trimmed.end());
        const bool isTrimmer = std::ranges::any_of(reached, [](const Change_s& other) { return other.as == OPENING; });
        if (haveSupports()) supports.emplace(drawn, own, around.supports, around.lines, trimmed, isTrimmer);
        if (how == KEEPS_DISTANCE && (!haveSupports() || common->IsKnown()))
            laidOut.emplace(drawn, own, around.castWithIt, around.lines, common->IsKnown());
    }

    End_s endAt(const std::vector<Vector_c>& line, size_t at) const {
        const bool isLeg = last.size() > 2 && (at == 0 || at + 1 == line.size()) && geometry::Distance(line.front(), line.back()) > 1;
        return isLeg ? End_s{geometry::Normalised(line[at] - line[at > 0 ? at - 1 : 1]), last[at] - line[at]} : End_s();
    }

    // `isHeld`: also by what they share with other concrete, lie over or meet.
    Polygons_t placed(bool isHeld) {
        Polygons_t polygons = drawn.polygons;
        takenBy.clear();
        for (size_t polygon = 0; polygon < polygons.size(); ++polygon)
            for (size_t at = 0; at < polygons[polygon].points.size(); ++at) {
                Vector_c& to = polygons[polygon].points[at];
                to = withFaces(polygon, at);
                if (isHeld) to = withHolders(polygon, at, to);
            }
        if (how == KEEPS_DISTANCE && !own.before[0].corners.empty() && hadNoRoom.openings.empty())
            keepLegsSquare(polygons, drawn.polygons, own.before[0], own.now[0], trimmed);
        if (how == KEEPS_DISTANCE) keepOnSlopes(polygons);
        return polygons;
    }

    void keepOnSlopes(Polygons_t& polygons) const {
        for (size_t polygon = 0; polygon < polygons.size(); ++polygon) {
            const std::vector<Vector_c> line = polygons[polygon].points;
            const bool isBar = int(polygon) < ShapeCount(drawn) && line.size() > 1;
            for (size_t at = 0; at < line.size(); ++at) {
                const bool isEnd = isBar && (at == 0 || at + 1 == line.size());
                const Vector_c leg = isEnd ? geometry::Normalised(line[at] - line[at ? at - 1 : 1]) : Vector_c();
                polygons[polygon].points[at] = KeepOnSlopes(around.slopes, own, drawn.polygons[polygon].points[at], line[at], leg);
            }
        }
    }

    Vector_c withFaces(size_t polygon, size_t at) {
        const std::vector<Vector_c>& line = drawn.polygons[polygon].points;
        const std::vector<Change_s> its = hadNoRoom.Of(takenBy.size(), reached);
        const Vector_c to = follow(line[at], own, its, how, &takenBy.emplace_back(), polygon == 0 ? endAt(line, at) : End_s());
        const bool isEndOfRow = drawn.form == 0 && drawn.polygons.size() == 2 && polygon == 1 && line.size() == 2 && at == 1;
        return isEndOfRow ? to + alongRow(line, own, its, how) : to;
    }

    Vector_c withHolders(size_t polygon, size_t at, Vector_c to) const {
        const Vector_c& from = drawn.polygons[polygon].points[at];
        std::vector<Vector_c> withOpening;
        for (size_t axis = 0; axis < Axes.size(); ++axis)
            if (takenBy.back()[axis]) withOpening.push_back(own.now[leg].DirectionToGlobal(Unit(Axes[axis])));
        if (common->IsKnown())
            to = common->Take(polygon, at, to, how, withOpening);
        else if (supports)
            to = supports->Take(from, to);
        if (laidOut) to = laidOut->Take(polygon, at, from, to, withOpening);
        return starters ? starters->Take(polygon, at, from, to) : to;
    }

    template <class Is>
    bool anyPoint(const Polygons_t& polygons, const Is& is) const {
        for (size_t i = 0; i < polygons.size(); ++i)
            for (size_t k = 0; k < polygons[i].points.size(); ++k)
                if (is(drawn.polygons[i].points[k], polygons[i].points[k])) return true;
        return false;
    }
    bool leaveTheirPart(const Polygons_t& polygons) const {
        return anyPoint(polygons,
                        [this](const Vector_c& p, const Vector_c& to) { return IsInside(own.before, p) && !IsInside(own.now, to); });
    }
    bool move(const Polygons_t& polygons) const {
        return anyPoint(polygons, [](const Vector_c& p, const Vector_c& to) { return geometry::Distance(p, to) > PointTolerance; });
    }

    bool haveRoom(Polygons_t& polygons) {  // in their part. Out of links at a column those are left that have none
        if (!supports || !supports->AreLinksAtColumn()) return !leaveTheirPart(polygons);
        if (isUnchanged(own) && !move(polygons)) return true;
        db_rebar_s row = drawn;
        row.polygons = polygons;
        if (!LeaveOutLinks(row, drawn, own, around.openings)) return false;
        polygons = std::move(row.polygons);
        if (row.spacings != drawn.spacings) spacings = std::move(row.spacings);
        return true;
    }

    geoMatrix4x3_t withLeg() const {
        const auto system = [](const Shape_s& shape) { return geometry::CoordinateSystem(shape.origin, shape.x, shape.y); };
        return FromTo(system(own.before[leg]), system(own.now[leg]));
    }

    void keepSheetWhole(Polygons_t& polygons) const {
        const auto whole = [by = withLeg()](const Vector_c& p) { return geometry::TransformPoint(by, p); };
        const Vector_c aside = polygons[0].points[0] - whole(drawn.polygons[0].points[0]);
        for (size_t i = 0; i < polygons.size(); ++i)
            std::ranges::transform(drawn.polygons[i].points, polygons[i].points.begin(),
                                   [&](const Vector_c& p) { return whole(p) + aside; });
    }

    std::optional<store::Value_t> noRoomIn(const Polygons_t& polygons) const {
        std::optional<store::Value_t> noRoom;
        for (size_t axis = 0; axis < Axes.size(); ++axis) {
            const bool had =
                hadNoRoom.openings.empty() ? !NoRoom_s::IsIn(drawn.polygons, own.before[leg], Axes[axis]) : axis == hadNoRoom.axis;
            if (how != KEEPS_DISTANCE || !had || !NoRoom_s::IsIn(polygons, own.now[leg], Axes[axis])) continue;
            std::string text = std::to_string(axis);
            for (size_t i = 0; i < takenBy.size(); ++i)
                text += ' ' + std::to_string(hadNoRoom.openings.empty() ? takenBy[i][axis] : hadNoRoom.openings[i]);
            noRoom = text;
        }
        return noRoom;
    }

    void write(Polygons_t polygons, bool isFlat) const {
        const geoMatrix4x3_t by = withLeg();
        edit<db_rebar_s>(id, [&](db_rebar_s& bars) {
            bars.polygons = std::move(polygons);
            bars.inside = geometry::TransformDirection(by, drawn.inside);
            TurnSkewEnds(bars, by);
            if (!own.before[leg].corners.empty()) {
                const std::vector<Vector_c>& line = drawn.polygons[0].points;
                turnFace(bars.startFace, line.front(), own.before[leg], own.now[leg]);
                turnFace(bars.endFace, line.back(), own.before[leg], own.now[leg]);
            }
            if (isFlat) return true;  // its points don't tell to which side it lies
            TurnWithPoints(bars, drawn, by);
            if (spacings.empty())
                SpreadAsBefore(bars, drawn);
            else
                bars.spacings = spacings;
            return true;
        });
    }

    int id;
    const db_rebar_s& drawn;
    int how;
    const Change_s& own;
    const Around_s& around;
    size_t leg;
    std::vector<Vector_c> last;  // bar of the row
    NoRoom_s hadNoRoom;
    std::vector<Change_s> trimmed, reached;  // openings, and these with the parts into which the bars go
    std::optional<Starters_c> starters;
    std::optional<CommonConcrete_c> common;
    std::optional<SlabSupports_c> supports;
    std::optional<LaidOut_c> laidOut;
    std::vector<Openings_t> takenBy;  // by handle
    std::vector<double> spacings;     // of a row out of which links are left. None: as before
};

}  // namespace

int AdaptivityOf(const store::Object_s& bar) {
    const store::Value_t* own = bar.Attribute(AdaptivityAttribute);
    const int32_t* mode = own ? std::get_if<int32_t>(own) : nullptr;
    return mode ? *mode : Model_i::Get()->GetDefaultAdaptivity();
}

void FitBars(int id, const Change_s& own, const Around_s& around) {
    const int how = AdaptivityOf(*model().Find(id));
    const db_rebar_s drawn = *model().Get<db_rebar_s>(id);
    if (how == STAYS || drawn.polygons.empty() || drawn.polygons[0].points.empty()) return;
    if (Fitting_c fitting(id, drawn, how, own, around); fitting.IsNeeded()) fitting.Fit();
}

}  // namespace model::objects
