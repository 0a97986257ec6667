#include "corpa/objects/girder_lines.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "corpa/objects/access.h"
#include "corpa/objects/straight_member.h"

using geometry::Dot;

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};

struct Row_s {  // of frames one behind the other: their girders reach from here to there
    std::vector<Reach_s*> girders;
    std::vector<bool> lines;  // that count
};
using End_t = std::pair<long, long>;  // along the axis, and its height

bool isGirder(const Reach_s& one, const Stairs_c& stairs) {
    constexpr double steep = 0.6, shortest = 2000;
    const db_part_s* const part = one.high - one.low > shortest && one.points.size() == 2 ? read<db_part_s>(one.id) : nullptr;
    return part && part->radius == 0 && !isPlate(*part) && !stairs.IsAlongFlight(one) &&
           std::abs(geometry::Normalised(one.points[1] - one.points[0]).z) < steep;
}

bool isCarriedAt(const Member_s& girder, double line, const Vector_c& direction, const std::unordered_map<int, const Reach_s*>& reaches) {
    const Vector_c &a = girder.axes.frame.start, &b = girder.axes.frame.end;
    const Vector_c there = a + (b - a) * ((line - Dot(a, direction)) / Dot(b - a, direction));
    constexpr double seat = 300, beside = 50;
    const auto isAbove = [&](const Member_s& other) {
        return other.IsAcross() && !other.IsAlong(up) &&
               other.axes.frame.start.z - other.HalfDepth(up) > there.z + girder.HalfDepth(up) - beside;
    };
    const auto isFree = [&](const Vector_c& end) { return std::ranges::all_of(MembersAt(end, reaches, girder.reach->id), isAbove); };
    const bool isHung = isFree(a) && isFree(b);  // as the beam of a hoist
    return std::ranges::any_of(MembersAt(there, reaches, girder.reach->id, girder.HalfDepth(up) + seat), [&](const Member_s& other) {
        const Vector_c& its = other.axes.frame.start;
        const bool isUnder = other.IsAcross() && its.z + other.HalfDepth(up) < there.z;
        return std::abs(Dot(its, direction) - line) < beside && (other.IsAlong(up) || isUnder || (isHung && isAbove(other)));
    });
}

}  // namespace

void GiveGirdersTheirLines(std::vector<Reach_s>& all, const Vector_c& direction, const Stairs_c& stairs, std::deque<BayShift_c>& shifts) {
    if (shifts.empty() || shifts.front().Count() < 3) return;
    const BayShift_c& lines = shifts.front();
    std::map<std::pair<End_t, End_t>, Row_s> rows;
    std::unordered_map<int, const Reach_s*> reaches;
    for (Reach_s& one : all) {
        reaches.emplace(one.id, &one);
        if (!isGirder(one, stairs)) continue;
        const auto endOf = [&](const Vector_c& p) { return End_t(std::lround(Dot(p, direction)), std::lround(p.z)); };
        Row_s& row = rows[std::minmax({endOf(one.points[0]), endOf(one.points[1])})];
        row.girders.push_back(&one);
        row.lines.resize(lines.Count(), true);
    }
    for (auto& [ends, row] : rows)
        for (const Reach_s* const girder : row.girders)
            for (const BayShift_c::Way_s& line : lines.LinesBetween(girder->low + 1, girder->high - 1)) {
                const size_t which = *lines.LineNear(line.at);
                const bool endsThere = which == lines.LineNear(girder->low) || which == lines.LineNear(girder->high);  // or a little beside
                if (which == 0 || which + 1 == row.lines.size() || !row.lines[which] || endsThere) continue;
                const std::optional<Member_s> member = MemberOf(*girder);
                row.lines[which] = !member || isCarriedAt(*member, line.at, direction, reaches);
            }
    // Two that meet at a ridge have the same lines.
    std::map<End_t, Row_s*> ending;
    for (auto& [ends, row] : rows) ending[ends.second] = &row;
    for (auto& [ends, row] : rows) {
        const auto other = lines.IsBetween(double(ends.first.first)) ? ending.find(ends.first) : ending.end();
        if (other == ending.end()) continue;
        for (size_t i = 0; i < row.lines.size(); ++i) row.lines[i] = other->second->lines[i] = row.lines[i] && other->second->lines[i];
    }
    std::map<std::vector<bool>, const BayShift_c*> known{{std::vector(lines.Count(), true), &lines}};
    for (const auto& [ends, row] : rows) {
        const auto [own, isNew] = known.try_emplace(row.lines);
        if (isNew) own->second = &shifts.emplace_back(lines.With(row.lines));
        for (Reach_s* const girder : row.girders) girder->shift = own->second;
    }
}

}  // namespace model::objects
