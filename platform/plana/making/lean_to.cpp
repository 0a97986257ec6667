/*
 * Finds sloping steel members that carry level ones, and completes a plan with those purlins when
 * it shows the rafter. purlinsOn does the geometry on reference lines in global coordinates, with
 * candidates from partsNear. withWholeRoofs goes from a shown rafter to its purlins, and
 * isOnWholeRafter asks the same from the side of a purlin.
 */
#include "plana/making/lean_to.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/cut_faces.h"
#include "plana/making/making.h"
#include "plana/making/roof.h"
#include "plana/resources.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr double Cleat = 300;  // between the lines of a rafter and of what lies on it

// Without a box of its own the part has no neighbours.
std::vector<int> partsNear(int part) {
    constexpr int globalBox = 3;
    geometry::Extrema_c box;
    if (!state().modelLibrary->GetExtrema(part, globalBox, box)) return {};
    box.Grow(Cleat);
    std::vector<int> parts = state().modelLibrary->ObjectsInBox(box);
    std::erase_if(parts, [part](int id) { return id == part || !model().Get<db_part_s>(id); });
    return parts;
}

// An empty line stands for whatever is no straight steel member, and the functions below take it
// as such.
std::vector<Vector_c> lineOf(int part) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    const bool isSteelMember = line.size() == 2 && !state().modelLibrary->IsConcrete(part) && !state().modelLibrary->IsPlate(part);
    return isSteelMember ? line : std::vector<Vector_c>();
}

// Rise per length on the plan. The divisor is at least 1, so a column 3000 high gets 3000, far
// beyond steepestRafter, instead of a division by zero.
double slopeOf(const std::vector<Vector_c>& line) {
    if (line.empty()) return 0;
    const Vector_c way = line[1] - line[0];
    return std::abs(way.z) / std::max(std::hypot(way.x, way.y), 1.0);
}

constexpr double Level = 0.003;

// Along the rafter, from 0 to 1. None: it doesn't lie on it
std::optional<double> placeOn(const std::vector<Vector_c>& rafter, const std::vector<Vector_c>& purlin) {
    if (purlin.empty() || slopeOf(purlin) > Level) return {};
    const Vector_c along = rafter[1] - rafter[0], way = purlin[1] - purlin[0];
    const double turn = along.x * way.y - along.y * way.x;
    // The product is the sine of the angle on the plan, so lines that cross at less than some 64
    // degrees are left out.
    if (std::abs(turn) < 0.9 * std::hypot(along.x, along.y) * std::hypot(way.x, way.y)) return {};  // not across it
    const Vector_c out = purlin[0] - rafter[0];
    // Where the two lines cross on the plan, as shares of both. A rafter from (0, 0) to (4000, 0)
    // and a purlin from (1000, -500) to (1000, 1500) give a turn of 8000000, and 0.25 for each.
    const double share = (out.x * way.y - out.y * way.x) / turn, there = (out.x * along.y - out.y * along.x) / turn;
    // If that rafter rises by 1000, it is at 250 there; a purlin at 400 lies 150 above it, within
    // the limits of -100 and 300.
    const double above = purlin[0].z - (rafter[0].z + along.z * share);
    constexpr double end = 0.1, sunk = 100;  // the latter: it may lie between the rafters
    const bool isThere = share > -end && share < 1 + end && there > -end && there < 1 + end && above > -sunk && above < Cleat;
    return isThere ? std::optional(share) : std::nullopt;
}

}  // namespace

std::vector<int> purlinsOn(int rafter) {
    constexpr size_t fewest = 2;
    const std::vector<Vector_c> line = lineOf(rafter);
    if (slopeOf(line) < Level || slopeOf(line) > steepestRafter) return {};
    std::vector<int> purlins;
    std::vector<double> places;  // on the plan
    for (const int id : partsNear(rafter))
        if (const auto place = placeOn(line, lineOf(id))) {
            purlins.push_back(id);
            places.push_back(*place * std::hypot(line[1].x - line[0].x, line[1].y - line[0].y));
        }
    constexpr double same = 50, ofTreads = 450;
    std::ranges::sort(places);
    // Members at 0, 280 and 560 lie as close as treads, so the part is taken for no rafter; at 0,
    // 1500 and 3000 it is one. Gaps up to 50 count as one place.
    for (size_t i = 1; i < places.size(); ++i)
        if (places[i] - places[i - 1] > same && places[i] - places[i - 1] < ofTreads) return {};
    return purlins.size() < fewest || isUnderParallelMember(rafter) ? std::vector<int>() : purlins;
}

std::vector<int> withWholeRoofs(std::vector<int> shown, const drView_s& view, const std::string& filter) {
    if (!isFromAbove(view) || view.view_type != GR_V_MODEL) return shown;
    // Goes through a copy, because shown grows in the loop. What is added isn't examined itself.
    for (const int id : std::vector(shown)) {
        const double slope = model().Get<db_part_s>(id) ? slopeOf(lineOf(id)) : 0;
        // Left are rafters whose top rises above the depth of the view.
        if (slope < Level || slope > steepestRafter || topShownOf(view, id) <= view.box.max.z) continue;
        for (const int purlin : purlinsOn(id))
            if (!std::ranges::count(shown, purlin) && callbacks().PassesFilter(filter, purlin)) shown.push_back(purlin);
    }
    return shown;
}

bool isOnWholeRafter(const drView_s& view, int purlin) {
    const std::vector<Vector_c> line = lineOf(purlin);
    // An inclined member is no purlin, and placeOn would refuse it as well.
    if (line.empty() || slopeOf(line) > Level) return false;
    return std::ranges::any_of(partsNear(purlin), [&](int id) {
        geometry::Extrema_c rafter;  // that begins in the depth of the view; what lies above it is for topShownOf to ask here
        return slopeOf(lineOf(id)) > Level && extentIn(view, id, rafter) && rafter.min.z <= view.box.max.z &&
               topShownOf(view, id) > view.box.max.z && std::ranges::count(purlinsOn(id), purlin);
    });
}

}  // namespace drawings
