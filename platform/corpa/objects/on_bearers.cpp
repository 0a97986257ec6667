/*
 * Lets level beams and posts of railings go up or down by the same way as what bears them. Keep
 * gathers those that may change together with their bearers, then settles them, beginning with the
 * lowest: as soon as a bearer's way is known, the member takes it over and can pass it on to what
 * it bears itself. The ways are changed in place, and the ids of those that got another one are
 * returned.
 */
#include "corpa/objects/on_bearers.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <unordered_map>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/braces_of_walls.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/objects/straight_member.h"

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};
constexpr double Railing = 1400;  // no post of one is longer

class Floors_c {
public:
    Floors_c(Ways_t& ways, const std::vector<Reach_s>& all) : ways(ways) {
        for (const Reach_s& one : all) {
            reaches.emplace(one.id, &one);
            if (std::optional<Member_s> member = MemberOf(one)) members.emplace(one.id, *member);
        }
    }

    std::vector<int> Keep(const std::function<bool(const Reach_s&)>& mayChange) {
        std::vector<Carried_s> carried;
        for (const auto& [id, member] : members) {
            std::optional<std::vector<int>> bearers = isOfFloor(member) && mayChange(*member.reach) ? bearersOf(member) : std::nullopt;
            // What has no list of bearers never becomes loose: its way stands as it is, and others
            // may take it over.
            if (!bearers) continue;
            loose.insert(id);
            carried.push_back({id, undersideOf(id), std::move(*bearers)});
        }
        // Lower ones come first, so that a way can climb through several layers in one pass. The
        // id decides between equal heights, as the order of the unordered map isn't fixed.
        std::ranges::sort(carried, {}, [](const Carried_s& one) { return std::pair(one.underside, one.id); });
        std::vector<int> changed;
        // False keeps the member waiting, as none of its bearers is settled. One settled bearer is
        // enough, and loose ones are passed over. Ways of 500 and 500.4 count as one, and the last
        // is taken; 500 and 520 don't agree, so the member is settled with the way it had.
        const auto settle = [&](const Carried_s& one) {
            std::optional<double> way;
            bool areOne = true;
            for (const int bearer : one.bearers) {
                if (loose.contains(bearer)) continue;
                areOne &= std::abs(way.value_or(ways.at(bearer).low) - ways.at(bearer).low) < 1;
                way = ways.at(bearer).low;
            }
            if (!way) return false;
            loose.erase(one.id);
            BayShift_c::Ends_s& own = ways.at(one.id);
            if (!areOne || std::abs(own.low - *way) < 1) return true;
            own = {*way, *way};
            changed.push_back(one.id);
            return true;
        };
        // Each settled member may free others that wait for it, so passes go on until one settles
        // nothing. Members that bear just each other therefore keep their ways.
        while (std::erase_if(carried, settle)) {
        }
        return changed;
    }

private:
    struct Carried_s {
        int id;
        double underside;
        std::vector<int> bearers;
    };

    static double undersideOf(int id) { return BoxOf(id).min.z; }

    // A level beam, or a post of a railing, that goes as a whole
    bool isOfFloor(const Member_s& member) const {
        const BayShift_c::Ends_s& by = ways.at(member.reach->id);
        if (std::abs(by.low - by.high) > PointTolerance || IsUprightWall(member.reach->id, up)) return false;
        return member.IsAlong(up) ? member.length < Railing : member.reach->high - member.reach->low < PointTolerance;
    }

    // None: a column holds it, something that slopes, or a single other beam at one end.
    std::optional<std::vector<int>> bearersOf(const Member_s& member) const {
        const int own = member.reach->id;
        geometry::Extrema_c box = BoxOf(own);
        const double underside = box.min.z;
        box.Grow(Joint);
        std::vector<int> bearers;
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto other = id == own ? members.end() : members.find(id);
            if (other == members.end() || !member.Touches(other->second)) continue;
            if (IsBraceOfWall(*other->second.reach, reaches)) continue;
            if (!isOfFloor(other->second)) return std::nullopt;
            // A bearer may have its underside up to 1 higher, so that beams of the same height
            // that meet at their sides can bear each other.
            if (undersideOf(id) < underside + 1) bearers.push_back(id);
        }
        // A post may come back with an empty list. It then stays loose, and what lies on it takes
        // no way from it.
        if (bearers.size() < 2 && !member.IsAlong(up)) return std::nullopt;
        return bearers;
    }

    Ways_t& ways;
    std::unordered_map<int, const Reach_s*> reaches;
    std::unordered_map<int, Member_s> members;
    std::unordered_set<int> loose;  // it isn't known yet on what they lie
};

}  // namespace

std::vector<int> StayOnBearers(Ways_t& ways, const std::vector<Reach_s>& all, const std::function<bool(const Reach_s&)>& mayChange) {
    return Floors_c(ways, all).Keep(mayChange);
}

}  // namespace model::objects
