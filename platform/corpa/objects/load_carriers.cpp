/*
 * Finds the parts near a load, each with its points before and after a change, and tells how far
 * those under the load rose. FormerParts_c indexes the changed parts by their former boxes;
 * CarriersAround looks up that index first and adds unchanged parts from the model only if it
 * found something. RiseOfAllUnder then takes these carriers and gives one height, provided that
 * all of them agree on it.
 */
#include "corpa/objects/load_carriers.h"

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/points_that_lie.h"

using geometry::Dot, geometry::Extrema_c;

namespace model::objects {

namespace {

std::vector<Extrema_c> boxesOf(const FormerPoints_t& former, const Ids_t& parts) {
    std::vector<Extrema_c> boxes(parts.size());
    for (size_t i = 0; i < parts.size(); ++i)
        for (const Vector_c& p : former.at(parts[i])) boxes[i].Add(p);
    return boxes;
}

Ids_t partsOf(const FormerPoints_t& former) {
    Ids_t parts;
    for (const auto& [id, points] : former)
        if (typeOf(id) == DB_PART && !points.empty()) parts.push_back(id);
    // The index answers with positions in this list, so boxes and parts must keep the same order.
    std::ranges::sort(parts);
    return parts;
}

// Upright on what is loaded
Vector_c normalOf(const Points_t& corners) {
    const Vector_c up{0, 0, 1};
    if (corners.size() > 2) return geometry::NormalOf(corners);
    const Vector_c along = geometry::Normalised(corners.back() - corners.front());
    // Takes from the upward direction what runs along the line. A line along (0.6, 0, 0.8) gives
    // (-0.48, 0, 0.36), normalised (-0.8, 0, 0.6).
    return geometry::Normalised(up - along * along.z);
}

bool liesUnder(const Carrier_s& one, const Points_t& corners, const Vector_c& normal) {
    Vector_c middle;
    for (const Vector_c& corner : corners) middle += corner / static_cast<double>(corners.size());
    if (corners.size() > 2)
        return std::ranges::any_of(one.PlacesNear(middle), [&](const Vector_c& p) {
            // Places at the edge count too, as each is drawn 1% towards the middle first. The
            // quotient is the vertical distance to the plane of the load; normal.z isn't near
            // zero, since RiseOfAllUnder has already turned steep loads away.
            return geometry::IsInPlan(p + (middle - p) * 0.01, corners) && std::abs(Dot(p - middle, normal) / normal.z) < UnderLoad;
        });
    const Vector_c from = InPlan(corners.front()), to = InPlan(corners.back());
    const bool isBelow = one.IsPlate() ? geometry::IsInPlan(middle, one.then)
                                       : geometry::DistanceOfSegments(InPlan(one.then[0]), InPlan(one.then[1]), from, to) < AtCorner;
    return isBelow && std::abs(one.HeightAt(middle) - middle.z) < UnderLoad;
}

}  // namespace

// The former points are held by reference and have to outlive this object. The index is built from
// parts, which is therefore declared before it.
FormerParts_c::FormerParts_c(const FormerPoints_t& former) : former(former), parts(partsOf(former)), index(boxesOf(former, parts)) {}

std::vector<Carrier_s> FormerParts_c::CarriersAround(const Points_t& corners) const {
    Extrema_c box;
    constexpr double inBay = 3000;
    const double around = corners.size() < 3 ? inBay : AtCorner;
    for (const Vector_c& corner : corners)
        for (const double sign : {-1.0, 1.0}) box.Add(corner + Vector_c{around, around, UnderLoad} * sign);
    std::vector<Carrier_s> carriers;
    const auto add = [&carriers](int part, const Points_t& then, const Points_t& now) {
        // Points are compared pair by pair later, so a part whose number of points has changed is
        // left out.
        if (then.size() > 1 && then.size() == now.size()) carriers.push_back({part, then, now});
    };
    for (const uint32_t i : index.Find(box)) add(parts[i], former.at(parts[i]), PointsThatLie(parts[i]));
    if (carriers.empty()) return {};
    for (const int id : Model_i::Get()->ObjectsInBox(box))
        if (typeOf(id) == DB_PART && !former.contains(id)) {
            const Points_t points = PointsThatLie(id);
            // The same points twice: it counts as a carrier that hasn't moved.
            add(id, points, points);
        }
    return carriers;
}

std::optional<double> RiseOfAllUnder(const Points_t& corners, const std::vector<Carrier_s>& carriers) {
    constexpr double steep = 0.7, askew = 0.3;
    const Vector_c normal = normalOf(corners);
    if (std::abs(normal.z) < steep) return {};
    std::optional<double> rise;
    for (const Carrier_s& one : carriers) {
        const bool isOfConnection = find(one.part)->father != 0, isBrace = std::abs(Dot(one.OutOf(0), normal)) > askew;
        if (isOfConnection || isBrace || !one.IsLevel() || !liesUnder(one, corners, normal)) continue;
        for (size_t i = 0; i < one.then.size(); ++i) {
            const double own = one.WayOf(i).z;
            // The first end sets the rise. Ends that rose by 300 and 300.5 give 300; 300 and 0
            // give none.
            if (std::abs(own - rise.value_or(own)) > Same) return {};
            if (!rise) rise = own;
        }
    }
    return rise;
}

}  // namespace model::objects
