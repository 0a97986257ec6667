/*
 * Moves footings with the level over them, and keeps the tips of deep piles, when storeys get
 * another height. In Footings_c, inGround decides what a footing is: blockOf tests the shape,
 * carriersOf looks for what bears it, postsOn for what stands on it, and levelOver picks its
 * level. StayUnderGround writes the outcome to `ways`, also for the feet of posts; KeepTips runs
 * after it, so that its zero for a tip stands. WayUnder gives the way of a footing near a place
 * and writes nothing.
 */
#include "corpa/objects/kept_footings.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/straight_member.h"

namespace model::objects {

namespace {

// A block is at most 2000 high and at least 400 across, both ways. Up to 100 may lie between its
// top and the foot of a post.
constexpr double Deepest = 2000, Narrowest = 400, MostGrout = 100;
const Vector_c up{0, 0, 1};

struct Block_s {
    const Reach_s* reach = nullptr;
    geometry::Extrema_c box;
};

std::optional<Block_s> blockOf(const Reach_s& one) {
    const std::optional<Member_s> member = MemberOf(one);
    if (!member || !member->IsAlong(up) || member->length > Deepest || !isConcretePart(*read<db_part_s>(one.id))) return std::nullopt;
    if (std::min(member->axes.height, member->axes.width) < Narrowest) return std::nullopt;
    Block_s block{&one, {}};
    for (const Vector_c& end : {member->axes.frame.start, member->axes.frame.end}) {
        const Vector_c reach{member->HalfDepth({1, 0, 0}), member->HalfDepth({0, 1, 0}), 0};
        block.box.Add(end - reach);
        block.box.Add(end + reach);
    }
    return block;
}

class Footings_c {
public:
    // Keeps a reference to `all` and pointers to its elements: the vector must outlive this object
    // and not be changed meanwhile.
    explicit Footings_c(const std::vector<Reach_s>& all) : all(all) {
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    }

    void StayUnderGround(Ways_t& ways) const {
        for (const Reach_s& one : all) {
            const std::optional<InGround_s> there = inGround(one);
            if (!there) continue;
            // The same at both ends: the footing moves but keeps its height.
            ways.at(one.id) = {there->by, there->by};
            // A post whose foot is off the lines, as in a pocket or on grout, goes with the
            // footing there; one with its foot on a line keeps the way that it has.
            for (const Reach_s* post : there->posts)
                if (!post->shift->IsOnLine(post->low, PointTolerance)) ways.at(post->id).low = there->by;
        }
    }

    // The first footing met in the box answers; of several, the order of ObjectsInBox decides.
    std::optional<double> WayUnder(const Vector_c& foot, double near) const {
        geometry::Extrema_c under;
        under.Add(foot);
        under.Grow(near);
        for (const int id : Model_i::Get()->ObjectsInBox(under)) {
            const auto known = reaches.find(id);
            const std::optional<InGround_s> there = known == reaches.end() ? std::nullopt : inGround(*known->second);
            if (there) return there->by;
        }
        return std::nullopt;
    }

    // Piles get longer or shorter: their tips are where the soil carries them. As deep as a cellar anything may reach.
    void KeepTips(Ways_t& ways) const {
        constexpr double deeper = 500;
        double deepest = geometry::Extrema_c::big;  // of all else
        std::vector<int> piles;
        for (const Reach_s& one : all)
            if (isPile(one))
                piles.push_back(one.id);
            else if (typeOf(one.id) == DB_PART)
                deepest = std::min(deepest, one.low);
        // If all else ends at -3000, a pile down to -3600 keeps its tip and one down to -3400
        // doesn't. Without other parts `deepest` is still at its huge start value, and each pile
        // keeps its tip.
        for (const int id : piles)
            if (reaches.at(id)->low < deepest - deeper) ways.at(id).low = 0;
    }

private:
    struct InGround_s {
        std::vector<const Reach_s*> posts;  // that stand on it
        double by = 0;
    };
    std::optional<InGround_s> inGround(const Reach_s& one) const {  // none: it is no footing, or a floor or piles carry it
        // A part with its underside on a line is ruled out before its shape is looked at.
        const std::optional<Block_s> block = one.shift->IsOnLine(one.low, PointTolerance) ? std::nullopt : blockOf(one);
        if (!block || !carriersOf(*block).empty()) return std::nullopt;
        InGround_s there{postsOn(*block)};
        const std::optional<BayShift_c::Way_s> level = levelOver(*block, there.posts);
        if (!level) return std::nullopt;
        const bool isHeld = std::ranges::any_of(there.posts, [](const Reach_s* post) { return IsLocked(post->id); });
        // A locked post holds the footing where it is. That is a way of 0, not none:
        // StayUnderGround still writes it.
        there.by = isHeld ? 0 : level->by;
        return there;
    }

    static bool isPile(const Reach_s& one) {  // from the lowest level down
        constexpr double shortest = 2500, raked = 0.9, above = 500;
        const std::vector<BayShift_c::Way_s> levels = one.shift->LinesBetween(one.low, geometry::Extrema_c::big);
        // No line may lie under its low end; only then is its shape asked for.
        const std::optional<Member_s> member = levels.size() == one.shift->Count() ? MemberOf(one) : std::nullopt;
        // Up to about 26 degrees off the vertical. With the lowest level at 0, its head is below
        // 500 and its tip below -2500.
        return member && std::abs(member->axes.frame.x.z) > raked && one.high < levels[0].at + above && levels[0].at - one.low > shortest;
    }

    // Under which it lies in the ground, with the plinth on it. None: it stands on a floor.
    static std::optional<BayShift_c::Way_s> levelOver(const Block_s& block, const std::vector<const Reach_s*>& posts) {
        constexpr double near = 500, above = 300;  // so far it may rise over the ground
        const Reach_s& own = *block.reach;
        double top = own.high;
        // A plinth is a block itself, so its top counts as that of the footing. Slender columns
        // don't raise it.
        for (const Reach_s* post : posts)
            if (blockOf(*post)) top = std::max(top, post->high);
        // Levels count from 300 under the top, but not from below the footing's own underside.
        std::vector<BayShift_c::Way_s> levels = own.shift->LinesBetween(std::max(own.low, top - above), geometry::Extrema_c::big);
        // If the top lies between two levels, the nearer one is taken: with the top at 0 and
        // levels at -200 and 100, the first is dropped.
        if (levels.size() > 1 && levels[1].at - top < top - levels[0].at) levels.erase(levels.begin());
        // Off the lines and with a single one under it, the footing may be at any depth below its
        // level. Elsewhere the level must be less than 500 above the top.
        const bool isInGround = own.shift->IsBetween(own.low) && own.shift->LinesBetween(-geometry::Extrema_c::big, own.low).size() == 1;
        return !levels.empty() && (isInGround || levels[0].at - top < near) ? std::optional(levels[0]) : std::nullopt;
    }

    std::vector<const Reach_s*> postsOn(const Block_s& block) const {  // or in its pocket; so do the stringers of a stair
        geometry::Extrema_c around = block.box;
        around.max.z += MostGrout;
        constexpr double flattest = 0.3;
        std::vector<const Reach_s*> posts;
        for (const int id : Model_i::Get()->ObjectsInBox(around)) {
            const auto known = id == block.reach->id ? reaches.end() : reaches.find(id);
            const std::optional<Member_s> post = known == reaches.end() ? std::nullopt : MemberOf(*known->second);
            // What rises by less than about 17 degrees is no post.
            if (!post || std::abs(post->axes.frame.x.z) < flattest) continue;
            // The lowest point, whichever way the member was drawn. It must be more than 1 above
            // the underside, so a pile that goes on downwards isn't taken for a post.
            const Vector_c foot = std::ranges::min(known->second->points, {}, &Vector_c::z);
            if (around.Contains(foot) && foot.z > block.box.min.z + 1) posts.push_back(known->second);
        }
        return posts;
    }

    static bool isFloor(int id, const Block_s& block) {  // and no blinding
        geometry::Extrema_c box;
        const db_part_s* const part = read<db_part_s>(id);
        if (!part || !isPlate(*part) || !Model_i::Get()->GetExtrema(id, GlobalBox, box)) return false;
        // How much larger the plate is than the block: under a block of 1500, a plate of 1700
        // exceeds it by 200 and is no floor, one of 6000 by 4500 and is. The limit is 800, in
        // either direction.
        const Vector_c beyond = box.max - box.min - (block.box.max - block.box.min);
        return std::max(beyond.x, beyond.y) > 2 * Narrowest;
    }

    std::vector<const Reach_s*> carriersOf(const Block_s& block) const {  // a floor, piles, or another footing
        constexpr double within = 50;
        geometry::Extrema_c under = block.box;
        // Drawn in at the sides, so that what merely touches an edge is no carrier. The height is
        // set after this, as Grow changes it too.
        under.Grow(-within);
        under.max.z = block.box.min.z - 1;
        under.min.z = block.box.min.z - Joint;
        std::vector<const Reach_s*> carriers;
        for (const int id : Model_i::Get()->ObjectsInBox(under)) {
            const auto known = id == block.reach->id ? reaches.end() : reaches.find(id);
            // Members with two points, such as piles or another footing, carry it whatever their
            // size; others must pass as a floor.
            if (known != reaches.end() && (known->second->points.size() == 2 || isFloor(id, block))) carriers.push_back(known->second);
        }
        return carriers;
    }

    const std::vector<Reach_s>& all;
    std::unordered_map<int, const Reach_s*> reaches;
};

}  // namespace

void KeepFootings(Ways_t& ways, const std::vector<Reach_s>& all) {
    const Footings_c footings(all);
    footings.StayUnderGround(ways);
    footings.KeepTips(ways);
}

// The index is built anew at each call, so the cost grows with the length of `all` even for a
// single place. None: there is no footing within `near`.
std::optional<double> WayOfFootingNear(const Vector_c& foot, double near, const std::vector<Reach_s>& all) {
    return Footings_c(all).WayUnder(foot, near);
}

}  // namespace model::objects
