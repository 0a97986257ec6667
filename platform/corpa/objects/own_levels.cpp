#include "corpa/objects/own_levels.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <utility>

#include "corpa/objects/access.h"

namespace model::objects {

namespace {

using Room_t = std::pair<size_t, size_t>;  // a bay of each direction, seen from above; also before the first line, and beyond the last
using Levels_t = std::set<size_t>;

struct Span_s {
    size_t bay = 0;
    double low = 0, high = 0;
};

// In which bays it stands. On a line, or beside it: in both.
std::vector<Span_s> spansOf(const std::vector<double>& lines, double low, double high) {
    constexpr double beside = 500;
    std::vector<Span_s> spans;
    for (size_t i = 0; i <= lines.size(); ++i) {
        const double from = i ? std::max(lines[i - 1], low) : low, to = i < lines.size() ? std::min(lines[i], high) : high;
        if (to > from - PointTolerance) spans.push_back({i, from, to});
    }
    const auto isWide = [](const Span_s& span) { return span.high - span.low > beside; };
    if (std::ranges::any_of(spans, isWide)) std::erase_if(spans, [&](const Span_s& span) { return !isWide(span); });
    return spans;
}

class Rooms_c {
public:
    Rooms_c(const GridPlan_s& plan, const BayShift_c& levels) : plan(plan), levels(levels) {
        for (std::vector<double>* const lines : {&this->plan.at[0], &this->plan.at[1]}) std::ranges::sort(*lines);
    }

    void NoteFloors(const std::vector<Reach_s>& all) {
        constexpr double smallest = 1500;                                // landings are narrower
        std::map<std::pair<Room_t, size_t>, geometry::Extrema_c> there;  // what stands or lies on each level
        for (const Reach_s& one : all) {
            if (typeOf(one.id) != DB_PART) continue;
            const std::optional<size_t> low = levels.LineNear(one.low), high = levels.LineNear(one.high);
            for (const auto& [level, end] : {std::pair(low, one.low), std::pair(low == high ? std::nullopt : high, one.high)})
                if (level)
                    for (const auto& [room, box] : roomsOf(one, end)) there[{room, *level}].Add(box);
        }
        for (const auto& [where, box] : there)
            if (box.max.x - box.min.x > smallest && box.max.y - box.min.y > smallest) floors[where.first].insert(where.second);
        for (const auto& [room, own] : floors) kinds.insert(own);
    }

    std::vector<bool> LevelsOf(const Reach_s& one) const {
        std::vector<Levels_t> own;
        const std::optional<size_t> foot = levels.LineNear(one.low);
        bool isOnFloor = false;
        for (const auto& [room, box] : roomsOf(one)) {
            const auto known = floors.find(room);
            const Levels_t& there = own.emplace_back(known == floors.end() ? Levels_t() : known->second);
            isOnFloor |= foot && there.contains(*foot);
        }
        if (isOnFloor) std::erase_if(own, [&](const Levels_t& there) { return !there.contains(*foot); });
        std::vector<bool> count(levels.Count());
        for (size_t level = 0; level < count.size(); ++level)
            count[level] = std::ranges::any_of(own, [&](const Levels_t& there) { return concerns(level, there); });
        return count;
    }

private:
    std::vector<std::pair<Room_t, geometry::Extrema_c>> roomsOf(const Reach_s& one, std::optional<double> height = {}) const {
        geometry::Extrema_c box;
        for (const Vector_c& p : one.points)
            if (!height || std::abs(p.z - *height) < PointTolerance) box.Add(geometry::TransformDirection(plan.axes.toLocal, p));
        std::vector<std::pair<Room_t, geometry::Extrema_c>> rooms;
        for (const Span_s& x : spansOf(plan.at[0], box.min.x, box.max.x))
            for (const Span_s& y : spansOf(plan.at[1], box.min.y, box.max.y))
                rooms.push_back({{x.bay, y.bay}, {{x.low, y.low, box.min.z}, {x.high, y.high, box.max.z}}});
        return rooms;
    }

    // One that has no floor here, but elsewhere, does so only if all floors from here are there, too, as beside a gallery.
    bool concerns(size_t level, const Levels_t& own) const {
        if (own.empty() || own.contains(level)) return true;
        const auto isThere = [level](const Levels_t& other) { return other.contains(level); };
        const auto isOfSameHouse = [&](const Levels_t& other) { return isThere(other) && std::ranges::includes(other, own); };
        return std::ranges::none_of(kinds, isThere) || std::ranges::any_of(kinds, isOfSameHouse);
    }

    GridPlan_s plan;
    const BayShift_c& levels;
    std::map<Room_t, Levels_t> floors;
    std::set<Levels_t> kinds;
};

}  // namespace

std::deque<BayShift_c> GiveOwnLevels(std::vector<Reach_s>& all, const GridPlan_s& plan, const BayShift_c& levels) {
    Rooms_c rooms(plan, levels);
    rooms.NoteFloors(all);
    std::deque<BayShift_c> shifts;
    std::map<std::vector<bool>, const BayShift_c*> known;
    for (Reach_s& one : all) {
        const std::vector<bool> own = rooms.LevelsOf(one);
        const BayShift_c*& shift = known[own];
        if (!shift) shift = &shifts.emplace_back(levels.With(own));
        one.shift = shift;
    }
    return shifts;
}

}  // namespace model::objects
