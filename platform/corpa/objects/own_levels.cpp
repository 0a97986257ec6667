#include "corpa/objects/own_levels.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <set>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/storey_walls.h"
#include "geometry/vector_math.h"

namespace model::objects {

namespace {

using Room_t = std::pair<size_t, size_t>;  // a bay of each direction, seen from above; also before the first line, and beyond the last
using Floors_t = std::map<size_t, geometry::Extrema_c>;  // by their level

// Close to a line it stands in both.
std::vector<size_t> baysOf(const std::vector<double>& lines, double low, double high) {
    constexpr double beside = 500;
    const auto baysWithin = [&lines](double low, double high, double least) {
        std::vector<size_t> bays;
        for (size_t i = 0; i <= lines.size(); ++i) {
            const double from = i ? std::max(lines[i - 1], low) : low, to = i < lines.size() ? std::min(lines[i], high) : high;
            if (to - from > least) bays.push_back(i);
        }
        return bays;
    };
    const std::vector<size_t> wide = baysWithin(low, high, beside);
    return wide.empty() ? baysWithin(low - beside, high + beside, 0) : wide;
}

class Rooms_c {
public:
    Rooms_c(const GridPlan_s& plan, const BayShift_c& levels) : plan(plan), levels(levels) {
        for (std::vector<double>* const lines : {&this->plan.at[0], &this->plan.at[1]}) std::ranges::sort(*lines);
    }

    void NoteFloors(const std::vector<Reach_s>& all) {
        constexpr double smallest = 1500, shortest = 2500;                      // landings, and what carries them
        std::map<std::tuple<Room_t, size_t, long>, geometry::Extrema_c> there;  // what lies at one height, near a level
        for (const Reach_s& one : all)
            for (const double end : endsOf(one))
                if (const std::optional<size_t> level = levels.LineNear(end))
                    for (const Room_t& room : roomsOf(one, end)) there[{room, *level, std::lround(end / 10)}].Add(boxOf(one, end));
        for (const auto& [where, box] : there)
            if (box.max.x - box.min.x > smallest && box.max.y - box.min.y > smallest)
                floors[std::get<0>(where)][std::get<1>(where)].Add(box);
        // A single beam or column counts, too; but not on the line towards a room that has its floor there.
        std::map<Room_t, Floors_t> single;
        for (const Reach_s& one : all) {
            const geometry::Extrema_c whole = boxOf(one);
            const Vector_c size = whole.max - whole.min;
            const bool isSloping = size.z > PointTolerance && std::hypot(size.x, size.y) > PointTolerance;
            if (isSloping || geometry::Length(size) < shortest) continue;
            for (const double end : endsOf(one)) {
                const std::optional<size_t> level = levels.IsOnLine(end, PointTolerance) ? levels.LineNear(end) : std::nullopt;
                const std::vector<Room_t> rooms = roomsOf(one, end);
                if (!level || std::ranges::any_of(rooms, [&](const Room_t& room) { return floors[room].contains(*level); })) continue;
                for (const Room_t& room : rooms) single[room][*level].Add(boxOf(one, end));
            }
        }
        for (const auto& [room, own] : single) floors[room].insert(own.begin(), own.end());
        for (const auto& [room, own] : floors)
            for (const auto& [level, box] : own) used.insert(level);
    }

    // `lowest`: its foot, or that of what it is joined to
    std::vector<bool> LevelsOf(const Reach_s& one, double lowest) const {
        constexpr double beside = 1000, near = 500;
        geometry::Extrema_c place = boxOf(one);
        place.min.z = std::min(place.min.z, lowest);
        const auto concerns = [&](geometry::Extrema_c floor) {  // what is well above a floor stands on that only where it is
            const double top = floor.max.z;
            floor.Grow(beside);
            floor.max.z = place.max.z;
            return place.min.z < top + near || floor.Overlaps(place);
        };
        std::vector<std::set<size_t>> own;
        for (const Room_t& room : roomsOf(one)) {
            std::set<size_t> here;
            if (const auto known = floors.find(room); known != floors.end())
                for (const auto& [level, box] : known->second)
                    if (concerns(box)) here.insert(level);
            if (!here.empty()) own.push_back(std::move(here));
        }
        const std::optional<size_t> foot = levels.LineNear(lowest);
        const auto isOnFloor = [&foot](const std::set<size_t>& here) { return foot && here.contains(*foot); };
        if (std::ranges::any_of(own, isOnFloor)) std::erase_if(own, [&](const std::set<size_t>& here) { return !isOnFloor(here); });
        std::vector<bool> count(levels.Count());
        for (size_t level = 0; level < count.size(); ++level)
            count[level] = own.empty() || !used.contains(level) ||
                           std::ranges::any_of(own, [level](const std::set<size_t>& here) { return here.contains(level); });
        count.front() = count.back() = true;  // all stands on the ground, and what lies beyond the last one goes with that
        return count;
    }

private:
    static std::vector<double> endsOf(const Reach_s& one) {
        if (typeOf(one.id) != DB_PART) return {};
        if (one.high - one.low > PointTolerance) return {one.low, one.high};
        if (!IsUprightWall(one.id, {0, 0, 1})) return {one.low};
        constexpr int globalBox = 3;
        geometry::Extrema_c wall;
        Model_i::Get()->GetExtrema(one.id, globalBox, wall);
        return {wall.min.z, wall.max.z};
    }

    geometry::Extrema_c boxOf(const Reach_s& one, std::optional<double> height = {}) const {  // along the grid
        geometry::Extrema_c box;
        for (const Vector_c& p : one.points)
            if (!height || one.high - one.low < PointTolerance || std::abs(p.z - *height) < PointTolerance)
                box.Add(geometry::TransformDirection(plan.axes.toLocal, p));
        return box;
    }

    std::vector<Room_t> roomsOf(const Reach_s& one, std::optional<double> height = {}) const {
        const geometry::Extrema_c box = boxOf(one, height);
        std::vector<Room_t> rooms;
        for (const size_t x : baysOf(plan.at[0], box.min.x, box.max.x))
            for (const size_t y : baysOf(plan.at[1], box.min.y, box.max.y)) rooms.emplace_back(x, y);
        return rooms;
    }

    GridPlan_s plan;
    const BayShift_c& levels;
    std::map<Room_t, Floors_t> floors;
    std::set<size_t> used;
};

// Columns in pieces and braces that meet between two levels go by the same ones, or they would part there: how low each group begins.
std::unordered_map<int, double> feetOfJoined(const std::vector<Reach_s>& all, const BayShift_c& levels) {
    std::map<std::array<long, 3>, std::vector<const Reach_s*>> meeting;
    const auto meetingAt = [&](const Vector_c& p) -> std::vector<const Reach_s*>& {
        return meeting[{std::lround(p.x), std::lround(p.y), std::lround(p.z)}];
    };
    const auto isMember = [](const Reach_s& one) { return typeOf(one.id) == DB_PART && one.points.size() == 2; };
    for (const Reach_s& one : all)
        for (const Vector_c& end : isMember(one) ? one.points : std::vector<Vector_c>())
            if (!levels.IsOnLine(end.z, PointTolerance)) meetingAt(end).push_back(&one);
    const auto isColumn = [](const Reach_s* one) {
        return std::hypot(one->points[1].x - one->points[0].x, one->points[1].y - one->points[0].y) < PointTolerance;
    };
    for (auto& [place, there] : meeting)  // roofs begin on the head of a column
        if (std::ranges::any_of(there, isColumn)) std::erase_if(there, std::not_fn(isColumn));
    std::unordered_map<int, double> feet;
    for (const Reach_s& first : all) {
        if (!isMember(first) || !feet.emplace(first.id, first.low).second) continue;
        std::vector<const Reach_s*> joined{&first};
        double foot = first.low;
        for (size_t i = 0; i < joined.size(); ++i) {
            foot = std::min(foot, joined[i]->low);
            for (const Vector_c& end : joined[i]->points) {
                std::vector<const Reach_s*>& there = meetingAt(end);
                if (!std::ranges::count(there, joined[i])) continue;
                for (const Reach_s* const next : std::exchange(there, {}))
                    if (feet.emplace(next->id, next->low).second) joined.push_back(next);
            }
        }
        for (const Reach_s* const one : joined) feet[one->id] = foot;
    }
    return feet;
}

}  // namespace

std::deque<BayShift_c> GiveOwnLevels(std::vector<Reach_s>& all, const GridPlan_s& plan, const BayShift_c& levels) {
    Rooms_c rooms(plan, levels);
    rooms.NoteFloors(all);
    std::deque<BayShift_c> shifts;
    std::map<std::vector<bool>, const BayShift_c*> known;
    const std::unordered_map<int, double> feet = feetOfJoined(all, levels);
    for (Reach_s& one : all) {
        const auto foot = feet.find(one.id);
        const std::vector<bool> own = rooms.LevelsOf(one, foot == feet.end() ? one.low : foot->second);
        const BayShift_c*& shift = known[own];
        if (!shift) shift = &shifts.emplace_back(levels.With(own));
        one.shift = shift;
    }
    return shifts;
}

}  // namespace model::objects
