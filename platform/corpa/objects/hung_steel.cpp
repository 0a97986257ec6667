#include "corpa/objects/hung_steel.h"

#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/objects/straight_member.h"
#include "voluma/form.h"
#include "voluma/queries.h"

namespace model::objects {

namespace {

bool isSteel(int id) { return typeOf(id) == DB_PART && !isConcretePart(*read<db_part_s>(id)); }

bool isLevel(const Reach_s& one) { return one.high - one.low < PointTolerance; }

bool touches(int a, int b) {
    const solids::Like_s one = solids::FindLike(a), other = solids::FindLike(b);
    return one && other && solids::Distance(one.solid, solids::Transform(other.solid, Translation(other.by - one.by))) < Joint;
}

class HungSteel_c {
public:
    HungSteel_c(Ways_t& ways, const std::vector<Reach_s>& all, const std::unordered_set<int>& hanging, std::unordered_set<int>& fixed)
        : ways(ways), all(all), hanging(hanging), fixed(fixed) {
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    }

    void Keep() {
        for (const Reach_s& one : all) {
            const BayShift_c::Ends_s& by = ways.at(one.id);
            const bool isStretched = std::abs(by.high - by.low) > PointTolerance && one.shift->IsBetween(one.low);
            if (!isStretched || known.contains(one.id) || fixed.contains(one.id) || !isSteel(one.id)) continue;
            const Group_t group = hangingWith(one);
            if (group.empty()) continue;
            const double top = std::ranges::max(group | std::views::transform(&Reach_s::high)), way = one.shift->Of(one.low, top).high;
            for (const Reach_s* const member : group) {
                ways.at(member->id) = {way, way};
                fixed.insert(member->id);
            }
        }
    }

private:
    using Group_t = std::vector<const Reach_s*>;

    // None: something under it holds it, or it carries a platform, which keeps its height above the floor.
    Group_t hangingWith(const Reach_s& first) {
        const size_t storey = first.shift->BayOf(first.low);
        const auto isOfLevelAbove = [&](const Reach_s& one) {
            const std::optional<size_t> level = first.shift->LineNear(one.low);
            return hanging.contains(one.id) || (level ? *level >= storey : first.shift->BayOf(one.low) > storey);
        };
        Group_t group{&first};
        bool isHeld = false, isVessel = false, hasLevelParts = false;
        known.emplace(first.id, first.id);
        for (size_t i = 0; i < group.size() && !isHeld; ++i) {
            const Reach_s& one = *group[i];
            constexpr double gusset = 500;
            isVessel |= isPlate(*read<db_part_s>(one.id)) && one.high - one.low > gusset;
            hasLevelParts |= isLevel(one);
            constexpr int globalBox = 3;
            geometry::Extrema_c box;
            if (!Model_i::Get()->GetExtrema(one.id, globalBox, box)) continue;
            box.Grow(Joint);
            for (const int id : Model_i::Get()->ObjectsInBox(box)) {
                const auto there = id == one.id ? reaches.end() : reaches.find(id);
                if (there == reaches.end() || typeOf(id) != DB_PART || isOfLevelAbove(*there->second)) continue;
                const auto its = known.find(id);
                if ((its != known.end() && its->second == first.id) || !touches(one.id, id)) continue;
                const bool isBetween = there->second->shift->IsBetween(there->second->low);
                isHeld |= its != known.end() || !isBetween || !isSteel(id) || fixed.contains(id);
                known.emplace(id, first.id);
                group.push_back(there->second);
            }
        }
        return isHeld || (hasLevelParts && !isVessel) ? Group_t() : group;
    }

    Ways_t& ways;
    const std::vector<Reach_s>& all;
    const std::unordered_set<int>& hanging;
    std::unordered_set<int>& fixed;
    std::unordered_map<int, const Reach_s*> reaches;
    std::unordered_map<int, int> known;  // with the first one of their group
};

}  // namespace

void HangSteel(Ways_t& ways, const std::vector<Reach_s>& all, const std::unordered_set<int>& hanging, std::unordered_set<int>& fixed) {
    HungSteel_c(ways, all, hanging, fixed).Keep();
}

}  // namespace model::objects
