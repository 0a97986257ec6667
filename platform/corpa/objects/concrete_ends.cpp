#include "corpa/objects/concrete_ends.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"

using geometry::Dot;

namespace model::objects {

namespace {

constexpr double Same = 1, Farthest = 500;
constexpr double WidestJoint = 20;  // of precast concrete

struct Range_s {
    double low = 0, high = 0;
    double CommonWith(const Range_s& o) const { return std::min(high, o.high) - std::max(low, o.low); }
};

struct Side_s {  // of a leg, as it was
    Vector_c outwards, along;
    double at = 0, by = 0;  // in that direction
    Range_s length, height;
    bool isEnd = false;  // which has followed another side: only what begins there goes with it
};

Shapes_t shapeNow(const db_part_s& part) { return ShapeOf(part, pointAt(part.start), pointAt(part.end)); }

Range_s rangeOf(const std::vector<Vector_c>& points, const Vector_c& direction) {
    const auto place = [&direction](const Vector_c& p) { return Dot(p, direction); };
    const auto [low, high] = std::ranges::minmax(points, {}, place);
    return {place(low), place(high)};
}

std::vector<Vector_c> cornersOf(const Shape_s& leg, double from, double to) {
    std::vector<Vector_c> corners;
    for (const double x : {from, to})
        for (const double y : {leg.low.y, leg.high.y})
            for (const double z : {leg.low.z, leg.high.z}) corners.push_back(leg.origin + leg.DirectionToGlobal({x, y, z}));
    return corners;
}

// Upright ones, where the part has not moved as a whole.
std::vector<Side_s> changedSides(const Shape_s& was, const Shape_s& is) {
    constexpr double upright = 0.02;
    std::vector<Side_s> sides;
    const bool isSection = was.corners.empty() && !IsTurned(was, is);
    for (const Axis_t axis : {&Vector_c::y, &Vector_c::z}) {
        const Vector_c way = was.DirectionToGlobal(Unit(axis));
        const double thicker = is.high.*axis - is.low.*axis - was.high.*axis + was.low.*axis;
        if (!isSection || std::abs(way.z) > upright || std::abs(thicker) < PointTolerance) continue;
        const double moved = Dot(is.origin - was.origin, way);
        const std::vector<Vector_c> corners = cornersOf(was, was.low.x, was.high.x);
        const Vector_c along = geometry::Cross(way, {0, 0, 1});
        for (const double sign : {-1.0, 1.0}) {
            const auto face = [&](const Shape_s& leg) { return sign > 0 ? leg.high.*axis : leg.low.*axis; };
            const double by = (moved + face(is) - face(was)) * sign;
            if (std::abs(by) > PointTolerance && std::abs(by) < Farthest)
                sides.push_back({way * sign, along, (Dot(was.origin, way) + face(was)) * sign, by, rangeOf(corners, along),
                                 rangeOf(corners, {0, 0, 1})});
        }
    }
    return sides;
}

struct Met_s {  // how far the end of a wall or the edge of a floor has to go outwards from itself to follow a side, and how much of it lies
                // there
    double way = 0, length = 0, height = 0;
    bool isFlush = false;
};
std::optional<Met_s> meet(const Side_s& side, const std::vector<Vector_c>& end, const Vector_c& outwards) {
    constexpr double parallel = 0.9999;
    const double facing = Dot(outwards, side.outwards);
    const Range_s place = rangeOf(end, side.outwards);
    const double gap = place.low - side.at;
    const bool isFlush = facing > 0;
    if (std::abs(facing) < parallel || place.high - place.low > Same || gap < -Same || gap > (isFlush ? Same : WidestJoint + Same))
        return {};
    if (isFlush && side.isEnd) return {};
    return Met_s{side.by * facing, side.length.CommonWith(rangeOf(end, side.along)), side.height.CommonWith(rangeOf(end, {0, 0, 1})),
                 isFlush};
}

double farther(double a, double b) { return std::abs(a) > std::abs(b) ? a : b; }

bool isAsLong(const Shapes_t& was, const Shapes_t& is) {  // it ends where it did
    return AreAlike(was, is) && was.front().corners == is.front().corners && std::abs(was.back().high.x - is.back().high.x) < Same &&
           geometry::Distance(was.front().x * Dot(was.front().origin, was.front().x), is.front().x * Dot(is.front().origin, is.front().x)) <
               Same;
}

struct End_s {
    std::vector<Vector_c> corners;
    Vector_c outwards;
    double way = 0;
};
std::array<End_s, 2> endsOf(const Shapes_t& legs, const std::vector<Side_s>& sides) {
    const auto endAt = [&sides](const Shape_s& leg, double at, const Vector_c& outwards) {
        End_s end{cornersOf(leg, at, at), outwards};
        for (const Side_s& side : sides) {
            const auto met = meet(side, end.corners, outwards);
            if (met && met->height > Same && met->length > (met->isFlush ? -WidestJoint : Same)) end.way = farther(met->way, end.way);
        }
        return end;
    };
    return {endAt(legs.front(), legs.front().low.x, -legs.front().x), endAt(legs.back(), legs.back().high.x, legs.back().x)};
}

void moveEnds(const db_part_s& part, const Shapes_t& legs, const std::vector<Side_s>& sides) {
    const auto [start, end] = endsOf(legs, sides);
    const Vector_c atStart = start.outwards * start.way, atEnd = end.outwards * end.way;
    if (geometry::Length(atStart) + geometry::Length(atEnd) < PointTolerance || productmodel::RefuseLocked(part.id)) return;
    if (isPolybeam(part)) {
        db_part_s bent = part;
        bent.contour.front().p += atStart;
        bent.contour.back().p += atEnd;
        Update(bent);
        return;
    }
    const int first = part.start, last = part.end;
    PlacePoint(first, pointAt(first) + atStart);
    PlacePoint(last, pointAt(last) + atEnd);
}

void moveEdges(const db_part_s& part, const Shape_s& plate, const std::vector<Side_s>& sides) {
    constexpr double level = 0.999, sharpest = 0.1;
    const size_t count = plate.corners.size();
    if (std::abs(plate.z.z) < level || count != part.contour.size()) return;
    double area = 0;
    for (size_t i = 0; i < count; ++i) {
        const Vector_c &a = plate.corners[i], &b = plate.corners[(i + 1) % count];
        area += a.x * b.y - b.x * a.y;
    }
    std::vector<Vector_c> outwards;
    std::vector<double> ways;
    for (size_t i = 0; i < count; ++i) {
        const Edge_s edge = EdgeOf(plate.corners, i);
        outwards.push_back(plate.DirectionToGlobal(edge.Aside()) * (area > 0 ? -1 : 1));
        std::vector<Vector_c> ends;
        for (const Vector_c& corner : {plate.corners[i], plate.corners[(i + 1) % count]})
            for (const double z : {plate.low.z, plate.high.z})
                ends.push_back(plate.origin + plate.DirectionToGlobal({corner.x, corner.y, z}));
        double way = 0, there = 0;  // a single column doesn't take all of it along
        for (const Side_s& side : sides)
            if (const auto met = meet(side, ends, outwards.back()); met && met->height > -WidestJoint && met->length > Same) {
                way = farther(met->way, way);
                there += met->length;
            }
        ways.push_back(there > edge.length / 2 ? way : 0);
    }
    if (std::ranges::all_of(ways, [](double way) { return way == 0; }) || productmodel::RefuseLocked(part.id)) return;
    db_part_s changed = part;
    for (size_t i = 0; i < count; ++i) {  // to where both edges meet now
        const size_t before = (i + count - 1) % count;
        const Vector_c &a = outwards[before], &b = outwards[i];
        const double cosine = Dot(a, b), square = 1 - cosine * cosine;
        changed.contour[i].p += square < sharpest * sharpest
                                    ? a * farther(ways[before], ways[i])
                                    : a * ((ways[before] - ways[i] * cosine) / square) + b * ((ways[i] - ways[before] * cosine) / square);
    }
    Update(changed);
}

Shapes_t shapesThatEnd(int id) {  // as they were; none: it has got another length itself
    Shapes_t was = ShapesBefore(id), is = shapeNow(*read<db_part_s>(id));
    if (was.empty()) return is;
    return is.empty() || !isAsLong(was, is) ? Shapes_t() : was;
}

using Beside_t = std::map<int, std::vector<Side_s>>;  // by what may end there

void note(Beside_t& beside, int own, const std::vector<Side_s>& sides, const geometry::Extrema_c& box) {
    for (const int near : Model_i::Get()->ObjectsInBox(box)) {
        const auto* const other = typeOf(near) == DB_PART && near != own ? read<db_part_s>(near) : nullptr;
        if (!other || !isConcretePart(*other) || find(near)->father) continue;
        std::vector<Side_s>& its = beside[near];
        its.insert(its.end(), sides.begin(), sides.end());
    }
}

// Where a wall goes on ending flush with such a side, the next one goes on beginning at its end.
void noteNextInLine(Beside_t& beside) {
    for (const auto& [id, sides] : Beside_t(beside)) {
        const Shapes_t legs = IsLocked(id) ? Shapes_t() : shapesThatEnd(id);
        if (legs.empty() || !legs.front().corners.empty()) continue;
        for (const auto& [corners, outwards, way] : endsOf(legs, sides)) {
            if (std::abs(way) < PointTolerance) continue;
            const Vector_c along = geometry::Cross(outwards, {0, 0, 1});
            geometry::Extrema_c box;
            for (const Vector_c& corner : corners) box.Add(corner);
            box.Grow(WidestJoint);
            note(beside, id,
                 {{outwards, along, Dot(corners.front(), outwards), way, rangeOf(corners, along), rangeOf(corners, {0, 0, 1}), true}}, box);
        }
    }
}

}  // namespace

void EndConcreteAtSides(const std::set<int>& changed) {
    Beside_t beside;
    for (const int id : changed) {
        const auto* const part = read<db_part_s>(id);
        const Shapes_t was = ShapesBefore(id), is = part && !was.empty() ? shapeNow(*part) : Shapes_t();
        if (!AreAlike(was, is)) continue;
        for (size_t i = 0; i < was.size(); ++i) {
            const std::vector<Side_s> sides = changedSides(was[i], is[i]);
            if (sides.empty()) continue;
            geometry::Extrema_c box = BoxAround({was[i]});
            box.Grow(Farthest);  // they may have got thinner, too
            note(beside, id, sides, box);
        }
    }
    noteNextInLine(beside);
    for (const auto& [id, sides] : beside) {
        const Shapes_t then = shapesThatEnd(id);
        if (then.empty()) continue;
        const db_part_s part = *read<db_part_s>(id);
        then.front().corners.empty() ? moveEnds(part, then, sides) : moveEdges(part, then.front(), sides);
    }
}

}  // namespace model::objects
