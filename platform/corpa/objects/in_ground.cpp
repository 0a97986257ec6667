/*
 * Decides whether a part belongs to the level of the ground rather than to the cellar below it.
 * The constructor finds that level, and Has then gathers the parts near the ground that hang
 * together and judges them as one: some concrete must be among them, and none may rest on, be held
 * by or span the cellar. The verdict is stored for the whole group and kept as long as the object
 * lives. The private methods read the level below the ground, so they need `ground` above 0, which
 * Has checks first.
 */
#include "corpa/objects/in_ground.h"

#include <algorithm>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/straight_member.h"

namespace model::objects {

namespace {

Ids_t partsIn(const geometry::Extrema_c& box) {
    Ids_t parts = Model_i::Get()->ObjectsInBox(box);
    std::erase_if(parts, [](int id) { return typeOf(id) != DB_PART; });
    return parts;
}

geometry::Extrema_c around(geometry::Extrema_c box) {
    // Parts with a small gap between them still count as touching.
    box.Grow(Joint);
    return box;
}

bool isConcreteAt(int part) { return isConcretePart(*read<db_part_s>(part)); }

constexpr double ThickestFloor = 500, Edge = 10;

}  // namespace

InGround_c::InGround_c(const BayShift_c& shift) : levels(shift.LinesBetween(-geometry::Extrema_c::big, geometry::Extrema_c::big)) {
    const auto isCellar = [](const BayShift_c::Way_s& level) { return level.at < -PointTolerance; };
    const auto first = std::ranges::find_if_not(levels, isCellar);
    // Levels at -6000, -3000, 0 and 3000 give 2. If the first one is no cellar the result is 0,
    // and Has then answers false throughout.
    if (levels.size() == shift.Count() && first != levels.end()) ground = size_t(first - levels.begin());
}

bool InGround_c::Has(int part) {
    if (!ground || typeOf(part) != DB_PART || !isNearGround(part)) return false;
    if (const auto entry = known.find(part); entry != known.end()) return entry->second;
    const Ids_t all = touchingFrom(part);
    // One part that belongs to the cellar takes its whole group with it.
    const bool isThere = std::ranges::any_of(all, isConcreteAt) && std::ranges::none_of(all, [this](int id) { return isOfCellar(id); });
    for (const int id : all) known.emplace(id, isThere);
    return isThere;
}

void InGround_c::Count(std::vector<bool>& counted) const {
    // Levels above the ground keep their marks; `counted` must reach at least to `ground`.
    for (size_t level = 0; level < ground; ++level) counted[level] = false;
    counted[ground] = true;
}

double InGround_c::footOf(int part) const {
    constexpr double deeper = 1000, slender = 3;
    const geometry::Extrema_c box = BoxOf(part);
    const double height = box.max.z - box.min.z, width = std::max(box.max.x - box.min.x, box.max.y - box.min.y);
    // With the cellar at -3000, a pile 600 wide from -11500 to -3500 is slender and starts below
    // -4000, so its foot is -3500.
    const bool isPile = height > slender * width && box.min.z < levels[ground - 1].at - deeper;
    const bool isFloor = height < ThickestFloor && isPlate(*read<db_part_s>(part));
    return isPile || isFloor ? box.max.z : box.min.z;
}

// Compares with the middle without dividing: between -3000 and 0, a foot at -1600 is low, one at
// -1500 is not.
bool InGround_c::isLow(int part) const { return 2 * footOf(part) < levels[ground - 1].at + levels[ground].at; }

bool InGround_c::isNearGround(int part) const {
    const geometry::Extrema_c box = BoxOf(part);
    const double top = levels[ground].at;
    const bool isItsFloor = box.max.z - box.min.z < ThickestFloor && std::abs(box.max.z - top) < Joint;  // which may lie on the cellar, too
    return !box.IsEmpty() && !isItsFloor && !isLow(part) && box.min.z < top - PointTolerance;
}

Ids_t InGround_c::touchingFrom(int part) const {
    // The list grows while it is walked, hence the index; adding each part once makes it end.
    Ids_t all{part};
    for (size_t i = 0; i < all.size(); ++i)
        for (const int id : partsIn(around(BoxOf(all[i]))))
            if (isNearGround(id)) addOnce(all, id);
    return all;
}

bool InGround_c::isOfCellar(int part) const {
    constexpr double storey = 1500;
    const geometry::Extrema_c box = BoxOf(part);
    geometry::Extrema_c under = box;
    // Drawn in at the sides, so that a neighbour which merely touches isn't taken for a support;
    // the height is set anew below.
    under.Grow(-Edge);
    under.min.z = -geometry::Extrema_c::big;
    under.max.z = box.min.z;
    if (!under.IsEmpty() && std::ranges::any_of(partsIn(under), [this](int id) { return isLow(id); })) return true;
    const auto holds = [&](int id) {  // as a flight does its landing. Walls and columns may stand beside it
        const geometry::Extrema_c its = BoxOf(id);
        return isLow(id) && (isPlate(*read<db_part_s>(id)) || its.max.z - its.min.z < storey);
    };
    return std::ranges::any_of(partsIn(around(box)), holds) || reachesAcrossCellar(box);
}

bool InGround_c::reachesAcrossCellar(const geometry::Extrema_c& box) const {
    constexpr double aboveFloor = 500;
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        const auto isHeldAt = [&](double end) {
            geometry::Extrema_c beside = box;
            beside.Grow(-Edge);  // what ends at the wall of the cellar, in one line with it, isn't held at its sides
            beside.min.*axis = end - Joint;
            beside.max.*axis = end + Joint;
            return std::ranges::any_of(partsIn(beside), [this](int id) { return footOf(id) < levels[ground - 1].at + aboveFloor; });
        };
        // Both ends along the same axis must be held; a wall that only starts at the cellar stays
        // with the ground.
        if (isHeldAt(box.min.*axis) && isHeldAt(box.max.*axis)) return true;
    }
    return false;
}

}  // namespace model::objects
