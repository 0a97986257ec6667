/*
 * Notes which edges of a level plate lay on parts that are about to change, and tells afterwards
 * which plates have such an edge lying on nothing. The constructor has to run before the change
 * and Hanging after it; between them goes `edges`, by plate and number of the edge. Both take the
 * middle of an edge at the underside and look for a part whose upper side is there. Plates with
 * bolts or welds are left out.
 */
#include "corpa/objects/held_plates.h"

#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"

using geometry::Dot;

namespace model::objects {

namespace {

constexpr Vector_c up{0, 0, 1};
constexpr double play = 10;  // between a plate and what carries it

// The middles of its edges, at its underside. Empty: it is cast, or leans.
std::vector<Vector_c> edgesOf(int id) {
    constexpr double level = 0.9;
    const auto* const part = typeOf(id) == DB_PART && !find(id)->father ? read<db_part_s>(id) : nullptr;
    PlateFrame_s plate;
    if (!part || !isPlate(*part) || isConcretePart(*part) || !PlacePlate(*part, plate) || std::abs(plate.normal.z) < level) return {};
    const std::vector<Vector_c> corners = PointsThatLie(id);
    std::vector<Vector_c> edges;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c middle = (corners[i] + corners[(i + 1) % corners.size()]) / 2;
        // The middle may lie on either face; moving it straight up or down by the lesser of the
        // two heights puts it on the underside.
        const double out = Dot(plate.origin - middle, plate.normal), from = (out + plate.from) / plate.normal.z,
                     to = (out + plate.to) / plate.normal.z;
        edges.push_back(middle + up * std::min(from, to));
    }
    return edges;
}

// On its upper side, or up to so much beside it
bool liesOn(int part, const Vector_c& p, double aside) {
    const auto* const record = typeOf(part) == DB_PART ? read<db_part_s>(part) : nullptr;
    if (!record) return false;
    const std::optional<Member_s> bar = isPlate(*record) ? std::nullopt : MemberOf({part, PointsThatLie(part), 0, 0});
    geometry::Extrema_c box;
    if (!bar) {
        if (!Model_i::Get()->GetExtrema(part, GlobalBox, box)) return false;
        // A neighbour 8 thick whose underside is at the same 200 has its top at 208, within 10,
        // but its middle at 204, so it isn't below.
        const bool isBelow = std::abs(box.max.z - p.z) < play && (box.min.z + box.max.z) / 2 < p.z;  // not the next grating
        box.Grow(std::max(aside, play));
        return isBelow && box.Contains(p);
    }
    const Vector_c &x = bar->axes.frame.x, out = p - bar->axes.frame.start;
    // Height over the upper side, square to the bar in its upright plane: with the axis level at 0
    // and a half depth of 150 a point at 155 is 5 above.
    const double along = Dot(out, x), above = Dot(out - x * along, geometry::Normalised(up - x * x.z)) - bar->HalfDepth(up);
    const Vector_c across = geometry::Normalised(geometry::Cross(x, up));
    return std::abs(above) < play && along > -aside - play && along < bar->length + aside + play &&
           std::abs(Dot(out, across)) < bar->HalfDepth(across) + aside;
}

template <class Counts>
bool liesOnAny(const Vector_c& p, double aside, Counts counts) {
    geometry::Extrema_c around;
    around.Add(p);
    around.Grow(std::max(aside, play));
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) { return counts(id) && liesOn(id, p, aside); });
}

}  // namespace

HeldPlates_c::HeldPlates_c(const std::unordered_set<int>& changing, const std::unordered_set<int>& beside) {
    for (const int id : beside) {
        const bool isJoined = !db().Referrers(id, DB_SCREW).empty() || !db().Referrers(id, DB_WELDING).empty();  // which tells by itself
        const std::vector<Vector_c> all = isJoined ? std::vector<Vector_c>() : edgesOf(id);
        for (size_t i = 0; i < all.size(); ++i)
            if (liesOnAny(all[i], 0, [&](int by) { return changing.contains(by); })) edges[id].push_back(i);
    }
}

Ids_t HeldPlates_c::Hanging() const {
    constexpr double overhang = 300;
    Ids_t found;
    for (const auto& [id, own] : edges) {
        const std::vector<Vector_c> all = find(id) ? edgesOf(id) : std::vector<Vector_c>();
        const auto hangs = [&](size_t edge) {
            // Wider than the 0 in the constructor, so a part up to 300 aside still counts. A plate
            // that is gone, or has fewer edges now, has nothing to check there.
            return edge < all.size() && !liesOnAny(all[edge], overhang, [id](int by) { return by != id; });
        };
        if (std::ranges::any_of(own, hangs)) found.push_back(id);
    }
    return found;
}

}  // namespace model::objects
