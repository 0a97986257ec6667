/*
 * Keeps steel that hangs between levels from being stretched when these move by different amounts.
 * Starting from each part that would be stretched, or whose bearer goes another way than its top,
 * it gathers the parts that touch or are joined to it below the level above. If nothing holds that
 * group from below, all of it gets one way and is marked as fixed. `ways` must already have an
 * entry for each reach, as it is read with at().
 */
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

Ids_t joinedTo(int id) {  // by connections, whose plates may keep them apart
    Ids_t joined;
    for (const int component : Model_i::Get()->GetComponents(id))
        for (const int part : Model_i::Get()->GetConnection(component).parts)
            if (part != id) addOnce(joined, part);
    return joined;
}

bool touches(int a, int b) {
    const solids::Like_s one = solids::FindLike(a), other = solids::FindLike(b);
    // Both solids are compared in the frame of the first: with offsets of 1000 and 1300 along x,
    // the second is moved by 300. Parts without a solid, or further apart, can still count through
    // a shared connection.
    if (one && other && solids::Distance(one.solid, solids::Transform(other.solid, Translation(other.by - one.by))) < Joint) return true;
    return has(joinedTo(a), b);
}

class HungSteel_c {
public:
    HungSteel_c(Ways_t& ways, const std::vector<Reach_s>& all, const std::unordered_set<int>& hanging, std::unordered_set<int>& fixed)
        : ways(ways), all(all), hanging(hanging), fixed(fixed) {
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    }

    void Keep() {
        for (const Reach_s& one : all) {
            // `known` also holds the members of refused groups, so that a group is not searched
            // again from another of its parts.
            const bool isCandidate = !isLevel(one) && one.shift->IsBetween(one.low) && !known.contains(one.id) && !fixed.contains(one.id);
            if (!isCandidate || !isSteel(one.id)) continue;
            const BayShift_c::Ends_s& by = ways.at(one.id);
            // Ends that go by 100 and 300 would change its length by 200.
            const bool isStretched = std::abs(by.high - by.low) > PointTolerance;
            const std::optional<double> ofBearer = wayOfBearer(one);
            if (!isStretched && !ofBearer) continue;
            const Group_t group = hangingWith(one);
            if (group.empty()) continue;
            const double top = std::ranges::max(group | std::views::transform(&Reach_s::high));
            // Without such a bearer, the highest point of the whole group decides, not that of the
            // part it began with, so that all move together.
            const double way = ofBearer.value_or(one.shift->Of(one.low, top).high);
            for (const Reach_s* const member : group) {
                ways.at(member->id) = {way, way};
                fixed.insert(member->id);
            }
        }
    }

private:
    using Group_t = std::vector<const Reach_s*>;

    bool isOfLevelAbove(const Reach_s& one, const Reach_s& below) const {
        const size_t storey = below.shift->BayOf(below.low);
        const std::optional<size_t> level = below.shift->LineNear(one.low);
        return hanging.contains(one.id) || (level ? *level >= storey : below.shift->BayOf(one.low) > storey);
    }

    std::vector<const Reach_s*> around(const Reach_s& one) const {
        geometry::Extrema_c box;
        std::vector<const Reach_s*> found;
        if (!Model_i::Get()->GetExtrema(one.id, GlobalBox, box)) return found;
        box.Grow(Joint);
        Ids_t near = Model_i::Get()->ObjectsInBox(box);
        for (const int id : joinedTo(one.id)) addOnce(near, id);
        for (const int id : near)
            if (const auto there = reaches.find(id); id != one.id && there != reaches.end() && typeOf(id) == DB_PART)
                found.push_back(there->second);
        return found;
    }

    // Of a beam that goes elsewhere than what hangs from it, as its underside is far below the level.
    std::optional<double> wayOfBearer(const Reach_s& one) const {
        for (const Reach_s* const bearer : around(one)) {
            const double way = ways.at(bearer->id).low;
            const bool isAbove = isLevel(*bearer) && bearer->low > one.high - PointTolerance && isOfLevelAbove(*bearer, one);
            // The exact test of touching comes last, after the cheap ones. A bearer that goes the
            // same way as the top needs no correction, so it is passed over.
            if (isAbove && std::abs(way - ways.at(one.id).high) > PointTolerance && touches(one.id, bearer->id)) return way;
        }
        return std::nullopt;
    }

    static bool standsOnGrout(const Reach_s& one) {
        constexpr double most = 100;
        const std::optional<Member_s> post = MemberOf(one);
        if (!post || !post->IsAlong({0, 0, 1})) return false;
        geometry::Extrema_c under;
        under.Add(std::ranges::min(one.points, {}, &Vector_c::z));
        // A narrow box from just above the foot to 101 below it: a foot at 50 over concrete that
        // ends at 0 stands on it, one at 150 does not.
        under.Grow(1);
        under.min.z -= most;
        return std::ranges::any_of(Model_i::Get()->ObjectsInBox(under),
                                   [](int id) { return typeOf(id) == DB_PART && isConcretePart(*read<db_part_s>(id)); });
    }

    // None: something under it holds it, or it carries a platform, which keeps its height above the floor.
    Group_t hangingWith(const Reach_s& first) {
        Group_t group{&first};
        bool isHeld = false, isVessel = false, hasLevelParts = false;
        known.emplace(first.id, first.id);
        for (size_t i = 0; i < group.size() && !isHeld; ++i) {
            const Reach_s& one = *group[i];
            constexpr double gusset = 500;
            // One plate over 500 high, more than a gusset, makes the whole group a vessel.
            isVessel |= isPlate(*read<db_part_s>(one.id)) && one.high - one.low > gusset;
            hasLevelParts |= isLevel(one);
            isHeld |= standsOnGrout(one);
            for (const Reach_s* const there : around(one)) {
                const int id = there->id;
                // What belongs to the level above is what the group hangs from; it neither joins
                // the group nor holds it from below.
                if (isOfLevelAbove(*there, first)) continue;
                const auto its = known.find(id);
                if ((its != known.end() && its->second == first.id) || !touches(one.id, id)) continue;
                const bool isBetween = there->shift->IsBetween(there->low);
                // Held if it meets a part of an earlier group, one that does not start between
                // levels, one that is not steel, or one already fixed. The search then ends, and
                // emplace leaves the mark of an earlier group as it was.
                isHeld |= its != known.end() || !isBetween || !isSteel(id) || fixed.contains(id);
                known.emplace(id, first.id);
                group.push_back(there);
            }
        }
        // Level parts alone suggest a platform, which is left as it is; together with a vessel
        // they go along with it.
        return isHeld || (hasLevelParts && !isVessel) ? Group_t() : group;
    }

    Ways_t& ways;
    const std::vector<Reach_s>& all;
    const std::unordered_set<int>& hanging;
    std::unordered_set<int>& fixed;
    // Points into `all`, which must stay unchanged while this object is in use.
    std::unordered_map<int, const Reach_s*> reaches;
    std::unordered_map<int, int> known;  // with the first one of their group
};

}  // namespace

void HangSteel(Ways_t& ways, const std::vector<Reach_s>& all, const std::unordered_set<int>& hanging, std::unordered_set<int>& fixed) {
    HungSteel_c(ways, all, hanging, fixed).Keep();
}

}  // namespace model::objects
