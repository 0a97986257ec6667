// Where walls, strip footings and stairs end that lie along the chain.

#include "plana/making/groups/places.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/family.h"
#include "plana/making/groups/points.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

bool standsOn(const geometry::Extrema_c& upper, const geometry::Extrema_c& lower) {  // as a wall on that of the storey below
    constexpr double joint = 50;
    return lower.max.z < upper.min.z + joint;
}

}  // namespace

// Where a wall that lies along the axis ends, unless it ends at another one, whose faces tell it; and a strip footing, unless at another
// one.
std::vector<Feature_s> freeEndsOf(const drView_s& view, int id, const std::vector<int>& parts, bool formwork) {
    const auto isOf = [](Family_e family, int part) { return familyOf(part) == family && state().modelLibrary->IsConcrete(part); };
    std::vector<Feature_s> ends;
    const bool isOnGround = formwork && isOf(Family_e::StripFooting, id);
    if (!isFromAbove(view) || !(isOf(Family_e::Wall, id) || isOnGround)) return ends;
    const auto mayEndAt = [&](int other) {
        return isOnGround ? isFooting(other) : isOf(Family_e::Wall, other) || isOf(Family_e::Column, other);
    };
    geometry::Extrema_c own;
    extentIn(view, id, own);
    for (const bool isStart : {true, false}) {
        int word = isStart ? PIECE_START : PIECE_END;
        auto end = featureAt(id, word, view);
        if (!end && formwork && !hasOffset(id)) {  // a plan of the slab on it shows its top alone
            word = isStart ? WORK_START : WORK_END;
            end = featureAt(id, word, view);
        }
        const bool meetsOther = end && std::ranges::any_of(parts, [&](int other) {
                                    geometry::Extrema_c box;
                                    if (other == id || !mayEndAt(other) || !extentIn(view, other, box)) return false;
                                    if (!isOnGround && standsOn(own, box)) return false;
                                    box.Grow(1);
                                    return end->x > box.min.x && end->x < box.max.x && end->y > box.min.y && end->y < box.max.y;
                                });
        if (end && !meetsOther) ends.push_back({id, word, *end});
    }
    return ends;
}

// Where a stair that climbs along the axis begins and ends on the storey. Braces and rafters come to their place with what they join.
std::vector<Feature_s> endsOfStair(const drView_s& view, int id, const std::vector<int>& parts, Axis_t axis) {
    constexpr double steep = 0.36, tooSteep = 2, nearColumn = 600, touching = 50;  // 20 to 63 degrees
    const Axis_t across = axis == X ? Y : X;
    const geometry::SystemScope scope(systemOf(view.system));
    const auto lineOf = [](int part) { return state().modelLibrary->GetReferenceLine(part); };
    const auto slopeOf = [](const std::vector<Vector_c>& line) {
        const Vector_c way = line.empty() ? Vector_c() : line.back() - line.front();
        return std::abs(way.z) / std::max(std::hypot(way.x, way.y), 1.0);
    };
    const std::vector<Vector_c> line = lineOf(id);
    if (!isFromAbove(view) || line.size() != 2 || slopeOf(line) < steep || slopeOf(line) > tooSteep) return {};
    const auto isJoined = [&](const Vector_c& end) {
        return std::ranges::any_of(parts, [&](int other) {
            const std::vector<Vector_c> its = other == id ? std::vector<Vector_c>() : lineOf(other);
            if (its.size() < 2) return false;
            const auto isNear = [&](const Vector_c& p, double by) { return std::hypot(p.x - end.x, p.y - end.y) < by; };
            if (slopeOf(its) > tooSteep) return isNear(its.front(), nearColumn);
            if (slopeOf(its) > steep) return isNear(its.front(), touching) || isNear(its.back(), touching);
            const auto [low, high] = std::minmax(its.front().*axis, its.back().*axis);
            const bool isAlong =
                std::abs(its.front().*across - end.*across) < touching && std::abs(its.back().*across - end.*across) < touching;
            return isAlong && end.*axis > low - touching && end.*axis < high + touching;
        });
    };
    std::vector<Feature_s> ends;
    for (const bool isStart : {true, false}) {
        const Vector_c& end = isStart ? line.front() : line.back();
        const bool isHere = end.z > view.box.min.z - 1 && end.z < view.box.max.z + 1;
        if (isHere && !isJoined(end)) ends.push_back({id, isStart ? WORK_START : WORK_END, {end.x, end.y, 0}});
    }
    return ends;
}

}  // namespace drawings
