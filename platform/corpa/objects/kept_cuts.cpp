/*
 * Decides how cuts, added material and weld cuts move when the lines along one direction are
 * shifted. For each, KeepCuts gets the way of its part from `wayOf` and tries the cases in a fixed
 * order: a cut that ends with a reshaped part, one that runs along it, then those that depend on
 * levels. An answer goes into `ways` and the id into the result; without one the entry in `ways`
 * stays as it was.
 */
#include "corpa/objects/kept_cuts.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <unordered_map>

#include "corpa/objects/access.h"
#include "corpa/objects/edge_cuts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/storey_walls.h"

namespace model::objects {

namespace {

std::vector<BayShift_c::Way_s> levelsPassed(const Reach_s& part) {  // between its ends
    std::vector<BayShift_c::Way_s> passed = part.shift->LinesBetween(part.low, part.high);
    std::erase_if(passed, [&part](const BayShift_c::Way_s& level) {
        return level.at < part.low + PointTolerance || level.at > part.high - PointTolerance;
    });
    return passed;
}

// Where a column passes a level, the seat of a girder goes with that.
BayShift_c::Ends_s wayWith(const Reach_s& part, const BayShift_c::Ends_s& by, const Reach_s& cut) {
    const std::vector<BayShift_c::Way_s> passed = levelsPassed(part);
    const bool isWhole = std::abs(by.low - by.high) < PointTolerance, isAtFoot = cut.low < part.low + PointTolerance;
    const bool isAtHead = cut.high > part.high - PointTolerance;
    // Either the whole column goes alike and passes no level, or the cut takes its full height:
    // the ends of the column are enough.
    if ((isWhole && passed.empty()) || (isAtFoot && isAtHead)) return by;
    // Below the first level passed, its lower side goes with the foot, not by a value for its own
    // height.
    const bool isOverFoot = isAtFoot || passed.empty() || cut.low < passed.front().at - PointTolerance;
    const std::optional<size_t> under = part.shift->LineNear(cut.high), over = part.shift->LineNear(cut.low);
    const double low = isOverFoot ? by.low : part.shift->At(cut.low), high = isAtHead ? by.high : part.shift->At(cut.high);
    // Near two different lines it is stretched between them.
    if (under && over && *under != *over) return {low, high};
    // Otherwise it keeps its size, as both ends get one value: that of the upper side if this is
    // at the head or near a line, else that of the lower side.
    return isAtHead || under ? BayShift_c::Ends_s{high, high} : BayShift_c::Ends_s{low, low};
}

// A strip out of a flange, or a groove: it leaves as much at both ends of its member as before.
bool runsAlong(const Reach_s& part, const Reach_s& cut) {
    const db_part_s* const member = part.points.size() == 2 ? read<db_part_s>(part.id) : nullptr;
    // In a member of 6000 a cut of 4000 runs along, one of 3000 doesn't.
    return member && !isPlate(*member) && !IsUprightWall(part.id, {0, 0, 1}) && cut.high - cut.low > (part.high - part.low) / 2;
}

// Where its part ends: it follows that, whatever line is near.
bool endsWithPart(int id, const Vector_c& direction) {
    const db_part_s &cut = *read<db_part_s>(id), &part = *read<db_part_s>(cut.part);
    if (!isPlate(cut) || part.radius != 0 || find(id)->father) return false;
    const std::vector<Piece_s> pieces = PiecesOf(part, pointAt(part.start), pointAt(part.end));
    if (pieces.empty()) return false;
    // A single bar is measured along its own first normal, as it may lie askew to `direction`;
    // plates and parts of several pieces are measured along `direction`.
    const bool isBar = pieces.size() == 1 && !isPlate(part);
    const Reached_s reached = EndsReachedBy(id, pieces, isBar ? pieces[0].normals[0] : direction);
    // Concrete must be reached at both ends; in other parts one is enough.
    return isConcretePart(part) ? reached.low && reached.high : reached.low || reached.high;
}

}  // namespace

Ids_t KeepCuts(Ways_t& ways, const std::vector<Reach_s>& all, const Vector_c& direction,
               const std::function<std::optional<BayShift_c::Ends_s>(int)>& wayOf) {
    std::unordered_map<int, const Reach_s*> reaches;
    for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    const bool isUpright = direction.z > 1 - 1e-9;
    const auto wayOfCut = [&](const Reach_s& cut) -> std::optional<BayShift_c::Ends_s> {
        const int id = read<db_part_s>(cut.id)->part;
        const auto part = reaches.find(id);
        if (part == reaches.end()) return BayShift_c::Ends_s();  // it stays
        const std::optional<BayShift_c::Ends_s> by = wayOf(id);
        // A part without a way of its own, as one that turns, counts as reshaped too.
        const bool isReshaped = !by || std::abs(by->low - by->high) > PointTolerance;
        // Zero is an answer, unlike none: the cut counts as kept. This is asked before runsAlong,
        // since a long cut may pass both tests and would then get the way of the part.
        if (isReshaped && endsWithPart(cut.id, direction)) return BayShift_c::Ends_s();
        if (by && isReshaped && runsAlong(*part->second, cut)) return by;
        if (!by || (isUpright && IsOpeningOfWall(cut.id))) return std::nullopt;
        const bool isCorbel = isUpright && typeOf(cut.id) == DB_ADDMATERIAL && !levelsPassed(*part->second).empty();
        if (isCorbel) return std::nullopt;  // it goes with its beam
        if (isUpright) return wayWith(*part->second, *by, cut);
        // In floors and along walls they go with what stands beside them.
        return part->second->high - part->second->low < PointTolerance ? by : std::nullopt;
    };
    Ids_t kept;
    for (const Reach_s& cut : all) {
        const int type = typeOf(cut.id);
        if (type != DB_ANTIMATERIAL && type != DB_ADDMATERIAL && type != DB_WELD_CUT) continue;
        const std::optional<BayShift_c::Ends_s> way = wayOfCut(cut);
        if (!way) continue;
        // The cut must have an entry already: at() throws otherwise.
        ways.at(cut.id) = *way;
        kept.push_back(cut.id);
    }
    return kept;
}

}  // namespace model::objects
