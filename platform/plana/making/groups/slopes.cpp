// Rafters, stringers and columns that lean, and what stands out of the building.

#include "plana/making/groups/places.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/end_offset.h"
#include "plana/making/groups/lines.h"
#include "plana/making/groups/points.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

namespace {

// The head of a leaning column is in another plan than its foot.
bool isInDepth(const drView_s& view, int part, int end) {
    if (!isFromAbove(view)) return true;
    // While this scope lives, the reference line is read in the system of the view, so that its z
    // can be compared with the view's box.
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    // A part without a reference line gets the bottom of the box, which passes the test below.
    const double z = line.empty() ? view.box.min.z : (end == WORK_START ? line.front() : line.back()).z;
    return z > view.box.min.z - 1 && z < view.box.max.z + 1;
}

struct Cross_s {  // a beam that the view shows from its end
    int part;
    // The middle of its box in the view, not a point of its reference line.
    Vector_c at;
};

// The longest one: from left to right, with the same rise from each to the next
std::vector<Cross_s> climbingRow(const std::vector<Cross_s>& beams) {
    // Each pair of beams defines a line, and those within 5 of it in height form a row. `beams`
    // must be sorted by x. With beams at (0, 0), (1000, 100), (2000, 200), (3000, 300) and (1500,
    // 0), the first and the fourth give a row of four; the last one is 150 too low for it.
    constexpr double least = 20, steepest = 1.75, inLine = 5;
    std::vector<Cross_s> longest;
    for (size_t first = 0; first < beams.size(); ++first)
        for (size_t last = first + 1; last < beams.size(); ++last) {
            const Vector_c way = beams[last].at - beams[first].at;
            // Also keeps the division below from being by zero: with no distance in x, a rise of
            // 20 or more is already too steep. Rows that fall to the right pass as well.
            if (std::abs(way.y) < least || std::abs(way.y) > steepest * way.x) continue;
            std::vector<Cross_s> row;
            for (size_t i = first; i <= last; ++i) {
                const Vector_c to = beams[i].at - beams[first].at;
                if (std::abs(to.y - way.y * to.x / way.x) < inLine) row.push_back(beams[i]);
            }
            if (row.size() > longest.size()) longest = row;
        }
    return longest;
}

}  // namespace

// As the cross beams of a ramp between whose girders the view looks: the first and the last tell the slope.
std::set<int> innerOfClimbingRows(const drView_s& view, const std::vector<int>& parts) {
    // The search for a row looks through the beams for each pair of them, so a profile with more
    // than 100 beams is left out altogether.
    constexpr size_t fewest = 4, most = 100;
    constexpr double level = 1;
    std::map<std::string, std::vector<Cross_s>> alike;
    for (const int id : isFromSide(view) ? parts : std::vector<int>()) {
        const auto start = featureAt(id, WORK_START, view), end = featureAt(id, WORK_END, view);
        geometry::Extrema_c box;
        const auto* record = model().Get<db_part_s>(id);
        // Ends that fall together in the view mean that the beam is seen from its end. Grouping by
        // profile keeps other beams that happen to lie in line out of the row.
        if (record && start && end && std::hypot(end->x - start->x, end->y - start->y) < level && extentIn(view, id, box))
            alike[record->profile].push_back({id, (box.min + box.max) / 2});
    }
    std::set<int> inner;
    for (auto& [profile, beams] : alike) {
        // `climbingRow` relies on this order.
        std::ranges::sort(beams, {}, [](const Cross_s& beam) { return beam.at.x; });
        // A row that is found is taken out whole, so another ramp of the same profile can be found
        // next, and the loop ends because `beams` shrinks. Of a row of four, the second and third
        // are returned.
        for (std::vector<Cross_s> row; beams.size() <= most && (row = climbingRow(beams)).size() >= fewest;) {
            for (size_t i = 1; i + 1 < row.size(); ++i) inner.insert(row[i].part);
            std::erase_if(beams, [&row](const Cross_s& beam) { return std::ranges::count(row, beam.part, &Cross_s::part) > 0; });
        }
    }
    return inner;
}

std::vector<LadenSlope_s> slopesIn(const drView_s& view, const std::vector<int>& parts) {
    constexpr size_t fewest = 3;
    constexpr double level = 1, steepest = 1.75, cleat = 150;
    struct ChainLine_s {
        int part;
        Vector_c a, b;
        geometry::Extrema_c box;
    };
    std::vector<ChainLine_s> seenFromEnd, leaning;
    for (const int id : isFromSide(view) ? parts : std::vector<int>()) {
        const auto start = featureAt(id, WORK_START, view), end = featureAt(id, WORK_END, view);
        geometry::Extrema_c box;
        if (!start || !end || !extentIn(view, id, box)) continue;
        const Vector_c way = *end - *start;
        const double run = std::abs(way.x), rise = std::abs(way.y);
        // A part can miss both lists: level ones and those steeper than 1.75, about 60 degrees,
        // are neither seen from the end nor leaning.
        if (std::max(run, rise) < level) seenFromEnd.push_back({id, *start, *end, box});
        if (rise > level && rise < steepest * run) leaning.push_back({id, *start, *end, box});
    }
    std::vector<LadenSlope_s> slopes;
    for (const ChainLine_s& line : leaning) {
        LadenSlope_s slope{line.part, {}};
        const Vector_c along = geometry::Normalised(line.b - line.a);
        // The box is higher than the rise by the thickness measured upright; dividing by the
        // cosine of the slope gives it square to the part. At a direction of (0.8, 0.6), a length
        // of 5000 rises 3000, and a box 3240 high gives 240 / 0.8 = 300. The limit on steepness
        // keeps the divisor away from zero.
        const double length = geometry::Distance(line.a, line.b),
                     depth = (line.box.max.y - line.box.min.y - std::abs(line.b.y - line.a.y)) / std::abs(along.x);
        for (const ChainLine_s& other : seenFromEnd) {
            const Vector_c to = (other.box.min + other.box.max) / 2 - line.a, size = other.box.max - other.box.min;
            const double place = Dot(to, along), away = std::abs(geometry::Cross(along, {to.x, to.y, 0}).z);
            // The middle of the other part may lie 150 beyond either end. Sideways, a slope 300
            // deep and a purlin of 100 allow 300 + 50 + 150 = 500 from the reference line. The
            // whole depth counts, which also covers a line along one edge of the part.
            if (place > -cleat && place < length + cleat && away < depth + std::max(size.x, size.y) / 2 + cleat)
                slope.carried.insert(other.part);
        }
        if (slope.carried.size() >= fewest) slopes.push_back(slope);
    }
    return slopes;
}

// How far steel stands out beyond all that is told, at both ends of the building. Where a beam ends on its column the grid tells it.
void addOverhangs(std::vector<Feature_s>& places, const std::vector<Feature_s>& grid, const drView_s& view, const std::vector<int>& parts,
                  Axis_t axis) {
    constexpr double column = 400;
    // Along Y a view from the side measures heights, where nothing overhangs the building.
    if (grid.empty() || (axis == Y && isFromSide(view))) return;
    const auto at = [axis](const Feature_s& f) { return f.point.*axis; };
    std::vector<Feature_s> told = grid, tips;
    // Places already in the chain count as told, too, so a tip is added only if it goes beyond
    // both them and the grid.
    told.insert(told.end(), places.begin(), places.end());
    const auto [first, last] = std::ranges::minmax(told, {}, at);
    for (const int part : parts)
        for (const int end : {WORK_START, WORK_END}) {
            const bool isStart = end == WORK_START;
            const int word = endOffset(part, isStart) == 0 ? end : isStart ? PIECE_START : PIECE_END;
            // Concrete has no tip here. The others count from more than 400 beyond what is told,
            // and the depth is looked up last, for these few.
            if (const auto tip = state().modelLibrary->IsConcrete(part) ? std::nullopt : featureAt(part, word, view);
                tip && ((*tip).*axis < at(first) - column || (*tip).*axis > at(last) + column) && isInDepth(view, part, end))
                tips.push_back({part, word, *tip});
        }
    if (tips.empty()) return;
    const auto [lowest, highest] = std::ranges::minmax(tips, {}, at);
    // The tips may all be on one side. With 0 to 20000 told and tips at 20600 and 21000, the
    // lowest isn't below 0, so just 21000 is added.
    if (at(lowest) < at(first)) places.push_back(lowest);
    if (at(highest) > at(last)) places.push_back(highest);
}

// Columns that lean outwards are set out by their heads, also where something stands farther out.
void addLeaningHeads(std::vector<Feature_s>& places, const std::vector<Feature_s>& grid, const drView_s& view,
                     const std::vector<int>& parts) {
    constexpr double outside = 100, steep = 1.75, same = 1;
    if (grid.empty() || !isFromSide(view)) return;
    const auto at = [](const Feature_s& f) { return f.point.x; };
    // Measured against the grid alone, unlike the overhangs, so places farther out don't keep a
    // head from being added.
    const auto [first, last] = std::ranges::minmax(grid, {}, at);
    std::vector<Feature_s> heads;
    for (const int part : parts) {
        const auto start = featureAt(part, WORK_START, view), end = featureAt(part, WORK_END, view);
        if (!start || !end) continue;
        const double run = std::abs(end->x - start->x), rise = std::abs(end->y - start->y);
        // Upright columns and flatter parts drop out. A rise of 6000 with a run of 500 stays, as
        // 6000 is more than 875.
        if (run < same || rise < steep * run) continue;
        const bool isEndAbove = end->y > start->y;
        const Feature_s head{part, isEndAbove ? WORK_END : WORK_START, isEndAbove ? *end : *start};
        if (at(head) < at(first) - outside || at(head) > at(last) + outside) heads.push_back(head);
    }
    // `places` grows in this loop, so of several heads at one place, one behind the other, a
    // single one is added.
    for (const Feature_s& head : heads)
        if (std::ranges::none_of(places, [&](const Feature_s& told) { return std::abs(at(told) - at(head)) < same; }))
            places.push_back(head);
}

}  // namespace drawings
