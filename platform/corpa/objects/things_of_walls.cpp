/*
 * Splits loose walls into those that stay whole in a core around at most one line and those that
 * span between lines. findCores drives it: looseWalls gathers neighbours and lines,
 * stretchBesideDoors settles the rows in withDoors, and the remaining walls are merged into cores
 * one by one. Each decision feeds the next through spanning and the cores, so the order of the
 * walls shapes the result. Both loose and withDoors must be filled beforehand.
 */
#include "corpa/objects/things.h"

#include <algorithm>
#include <cmath>

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};

}  // namespace

// An end off the lines may still be held by a line up to 1000 inside the wall. For a wall from 0
// to 6000, the end at 6000 looks through 5000 to 6000 and the end at 0 through 0 to 1000. Without
// a line there, the result is empty.
std::optional<double> Things_c::lineAtEnd(const Reach_s& wall, double end) const {
    if (!linesOf(end, end).empty()) return end;
    constexpr double projection = 1000;
    const bool isHigh = end > (wall.low + wall.high) / 2;
    const std::vector<BayShift_c::Way_s> passed = shift.LinesBetween(isHigh ? end - projection : end, isHigh ? end : end + projection);
    return passed.empty() ? std::nullopt : std::optional(isHigh ? passed.back().at : passed.front().at);
}

// Only a wall lying wholly before or after this one counts, by the end that faces this wall. If it
// is still loose and not spanning, that end must itself be on a line; otherwise lineAtEnd may also
// search inward.
std::optional<double> Things_c::lineBeside(const Reach_s& wall, const Reach_s& other) const {
    const bool isBelow = wall.low > other.high - AtLine;
    if (isAcross(other) || !isWall(other) || !(isBelow || wall.high < other.low + AtLine)) return std::nullopt;
    const double end = isBelow ? other.high : other.low;
    const bool isWhole = loose.contains(other.id) && !spanning.contains(other.id);
    return isWhole && linesOf(end, end).empty() ? std::nullopt : lineAtEnd(other, end);
}

std::map<int, Things_c::Wall_s> Things_c::looseWalls() {
    std::map<int, Wall_s> walls;
    for (const int id : loose) {
        const Reach_s& one = *reaches.at(id);
        if (!isWall(one)) continue;
        Wall_s& wall = walls.emplace(id, Wall_s{&one, goesWith[id], {}}).first->second;
        for (const Reach_s* const other : beside(one)) wall.beside.push_back(other->id);
        for (const auto& [line, at] : linesOf(one.low, one.high)) wall.lines.insert(line);
        for (const BayShift_c::Way_s& line : shift.LinesBetween(one.low, one.high)) wall.lines.insert(*shift.LineNear(line.at));
    }
    for (auto& [id, wall] : walls) {
        const Reach_s& one = *wall.reach;
        // An end is held by a line or by a neighbour lying beyond it, and canStretch needs both
        // ends held.
        const auto isHeld = [&, &beside = wall.beside](double end, const auto& isThere) {
            return !linesOf(end, end).empty() || std::ranges::any_of(beside, [&](int other) { return isThere(*reaches.at(other)); });
        };
        wall.canStretch = isHeld(one.low, [&](const Reach_s& other) { return other.high < one.low + AtLine; }) &&
                          isHeld(one.high, [&](const Reach_s& other) { return other.low > one.high - AtLine; });
    }
    std::unordered_map<int, std::vector<const Reach_s*>> joined;  // by the walls across that they touch
    for (const auto& [id, wall] : walls)
        for (const int other : isAcross(*wall.reach) ? Ids_t() : wall.beside)
            if (isAcross(*reaches.at(other))) joined[other].push_back(wall.reach);
    // Walls that touch the same wall across, match at both ends and stand more than Narrow apart
    // form a shaft; each of such a pair finds the other, so both are marked.
    for (const auto& [across, some] : joined)
        for (const Reach_s* const a : some)
            walls.at(a->id).isOfShaft |= std::ranges::any_of(some, [this, a](const Reach_s* b) {
                const bool isAsLong = std::abs(a->low - b->low) < AtLine && std::abs(a->high - b->high) < AtLine;
                return isAsLong && std::abs(ofGrid(a->points[0]).y - ofGrid(b->points[0]).y) > Narrow;
            });
    return walls;
}

// A row gives way only if its outer ends are held by different lines and no piece is of a shaft.
// The outer pieces then span, while the middle ones and the members between them share one way.
void Things_c::stretchBesideDoors(std::map<int, Wall_s>& walls) {
    for (const std::vector<const Reach_s*>& pieces : withDoors) {
        const Reach_s &first = *pieces.front(), &last = *pieces.back();
        const std::optional<double> from = lineAtEnd(first, first.low), to = lineAtEnd(last, last.high);
        const std::optional<double> way = shift.OfWhole(first.high, last.low);
        const auto isOfShaft = [&walls](const Reach_s* one) { return walls.contains(one->id) && walls.at(one->id).isOfShaft; };
        if (!from || !to || !way || shift.LineNear(*from) == shift.LineNear(*to) || std::ranges::any_of(pieces, isOfShaft)) continue;
        Ids_t whole;
        for (const Reach_s* const piece : pieces) {
            if (piece == &first || piece == &last)
                spanning.insert(piece->id);
            else
                whole.push_back(piece->id);
            for (const Reach_s* const other : beside(*piece)) {
                const bool isBetween = other->low > first.high - Joint && other->high < last.low + Joint;
                if (isBetween && !isAcross(*other) && memberOf(*other)) whole.push_back(other->id);
            }
        }
        // Ways are given before all pieces join the list, because the outer two also leave loose
        // but must not get a way.
        for (const int id : whole) ways[id] = *way;
        for (const Reach_s* const piece : pieces) whole.push_back(piece->id);
        for (const int id : whole) {
            loose.erase(id);
            walls.erase(id);
        }
    }
}

void Things_c::findCores() {
    std::map<int, Wall_s> walls = looseWalls();
    stretchBesideDoors(walls);
    std::vector<const Wall_s*> order;
    for (const auto& [id, wall] : walls) order.push_back(&wall);
    const auto isAlone = [](const Wall_s& one) { return !one.isOfShaft && !isAcross(*one.reach) && one.reach->points.size() == 2; };
    // False sorts first: free walls lead, then those that cannot stretch, and short before long.
    // Early walls claim cores, so long walls that can stretch come last and are likelier to span.
    // Ties keep the order of identifiers.
    std::ranges::stable_sort(order, {}, [&](const Wall_s* one) {
        const bool isFree = one->lines.empty() && !isAlone(*one);
        return std::tuple(!isFree, one->canStretch, isAlone(*one), one->reach->high - one->reach->low);
    });
    struct Core_s {
        std::set<size_t> lines;
        bool isShaft;
        size_t of;  // itself, or a larger one
    };
    std::vector<Core_s> cores;
    std::unordered_map<int, size_t> coreOf;  // by the walls
    // Follows the links to the core that finally took this one in, shortening the path. Only that
    // core has the merged lines and shaft mark.
    const auto whole = [&cores](size_t core) {
        while (cores[core].of != core) core = cores[core].of = cores[cores[core].of].of;
        return core;
    };
    constexpr size_t byItself = size_t(-1);  // a shaft between two lines needs none
    for (const Wall_s* const wall : order) {
        std::set<size_t> own = wall->lines, joined;
        for (const int id : wall->beside) {
            if (const auto core = coreOf.find(id); core != coreOf.end()) joined.insert(whole(core->second));
            if (const std::optional<double> line = lineBeside(*wall->reach, *reaches.at(id))) {
                own.insert(*shift.LineNear(*line));
                heldAt.emplace(wall->reach->id, *line);
            }
        }
        bool isShaft = wall->isOfShaft;
        for (const size_t core : joined) {
            own.insert(cores[core].lines.begin(), cores[core].lines.end());
            isShaft |= cores[core].isShaft;
            // The mark counts as one more line, so a wall along that touches a shaft without lines
            // and also a line has two entries and spans.
            if (cores[core].isShaft && cores[core].lines.empty() && !wall->isOfShaft && !isAcross(*wall->reach)) own.insert(byItself);
        }
        if (own.size() > 1) {
            spanning.insert(wall->reach->id);
            continue;
        }
        for (const size_t core : joined) cores[core].of = cores.size();
        coreOf.emplace(wall->reach->id, cores.size());
        cores.push_back({std::move(own), isShaft, cores.size()});
    }
    // Floors and members that touch one line span if an end off the lines meets a core wall or a
    // post. Entries leave loose only afterwards, as this loop runs over it.
    for (const int id : loose) {
        const Reach_s& one = *reaches.at(id);
        if (coreOf.contains(id) || isAcross(one) || stairs.IsAlongFlight(one) || !(isFloor(one) || memberOf(one))) continue;
        if (linesOf(one.low, one.high).size() != 1) continue;
        const auto isCore = [&](const Reach_s* other) { return coreOf.contains(other->id) && endsAt(one, *other); };
        if (std::ranges::any_of(beside(one), isCore) || postAtEnd(one)) spanning.insert(id);
    }
    for (const int id : spanning) loose.erase(id);
}

// Exactly one post must qualify: upright, off the lines but within 500 of one, and reaching from
// below the beam to no more than Joint above it. Two candidates give null.
const Reach_s* Things_c::postAtEnd(const Reach_s& beam) {
    constexpr double besideLine = 500;
    if (!memberOf(beam)) return nullptr;
    std::vector<const Reach_s*> posts;
    for (const Reach_s* const other : beside(beam)) {
        const Member_s* const post = isAcross(*other) && linesOf(other->low, other->low).empty() ? memberOf(*other) : nullptr;
        const auto [foot, head] = std::ranges::minmax(other->points, {}, &Vector_c::z);
        if (post && post->IsAlong(up) && foot.z < beam.points[0].z - Narrow && head.z < beam.points[0].z + Joint) posts.push_back(other);
    }
    const bool isThere = posts.size() == 1 && shift.IsOnLine(posts[0]->low, besideLine) && endsAt(beam, *posts[0]);
    return isThere ? posts[0] : nullptr;
}

bool Things_c::endsAt(const Reach_s& one, const Reach_s& wall) const { return isLowAt(one, wall) || isHighAt(one, wall); }

bool Things_c::isLowAt(const Reach_s& one, const Reach_s& other) const {
    return linesOf(one.low, one.low).empty() && other.high < one.low + AtLine;
}

bool Things_c::isHighAt(const Reach_s& one, const Reach_s& other) const {
    return linesOf(one.high, one.high).empty() && other.low > one.high - AtLine;
}

}  // namespace model::objects
