// The concrete into which anchors reach.

#include "plana/making/bases/bases.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/state.h"

namespace drawings {

namespace {

double undersideOf(const Base_s& base) {  // of its plates; endless: it has none
    double lowest = 1e300;
    for (const int bolts : base.bolts)
        for (const int part : model().Get<db_bolt_s>(bolts)->parts) {
            geometry::Extrema_c own;
            const bool isPlate = part != base.column && !state().modelLibrary->IsConcrete(part);
            if (isPlate && extentIn({{}, {1, 0, 0}, {0, 1, 0}}, part, own)) lowest = std::min(lowest, own.min.z);
        }
    return lowest;
}

// The first face that is met on the way down, from outside; none: there is no concrete
std::optional<double> topBelow(int concrete, const Vector_c& from, double lowest) {
    constexpr double thin = 0.5;
    const Vector_c down{0, 0, -1};
    double inside = 0;
    std::vector<Vector_c> met;
    state().modelLibrary->IntersectLine(concrete, from, from + down * thin, met, &inside);
    const bool beginsInside = inside > thin / 2;
    met.clear();
    state().modelLibrary->IntersectLine(concrete, from, {from.x, from.y, lowest}, met);
    std::ranges::sort(met, std::greater(), &Vector_c::z);
    const size_t first = beginsInside ? 1 : 0;
    return met.size() > first ? std::optional(met[first].z) : std::nullopt;
}

}  // namespace

// What it stands on: into which its anchors reach, with its top below the plate. A slab may be notched round it, or be cast over it later.
Foundation_s concreteUnder(const Base_s& base) {
    constexpr double level = 1, besideHole = 2;  // of an anchor, in its sizes
    const geometry::SystemScope global{geoTransformation_t()};
    geometry::Extrema_c rods;
    for (const Anchors_s& anchors : anchorsOf(base, {{}, {1, 0, 0}, {0, 1, 0}})) rods.Add(anchors.box);
    if (rods.IsEmpty()) return {};
    const Vector_c middle = (rods.min + rods.max) / 2;
    std::vector<Vector_c> places{{middle.x, middle.y, rods.max.z}};
    for (const int id : base.bolts)
        for (const model::BoltPlace_s& bolt : state().modelLibrary->GetBoltPositions(id)) {
            const Vector_c inwards{middle.x - bolt.at.x, middle.y - bolt.at.y, 0};
            const double reach = std::min(besideHole * model().Get<db_bolt_s>(id)->size, geometry::Length(inwards));
            const Vector_c place = bolt.at + geometry::Normalised(inwards) * reach;
            places.push_back({place.x, place.y, rods.max.z});
        }
    const double underside = undersideOf(base) + level;
    Foundation_s found;
    const auto isBetter = [&](double top) {
        const bool isUnder = top < underside, wasUnder = found.top < underside;
        return !found.concrete || (isUnder == wasUnder ? top > found.top : isUnder);
    };
    for (const int id : state().modelLibrary->ObjectsInBox(rods)) {
        if (!model().Get<db_part_s>(id) || !state().modelLibrary->IsConcrete(id)) continue;
        for (const Vector_c& place : places)
            if (const auto top = topBelow(id, place, rods.min.z); top && isBetter(*top)) found = {id, *top};
    }
    return found;
}

std::vector<int> concreteUnderBases(const std::vector<int>& anchors) {
    std::vector<int> concrete;
    for (const Base_s& base : basesAmong(anchors))
        if (const int under = concreteUnder(base).concrete; under && !std::ranges::count(concrete, under)) concrete.push_back(under);
    return concrete;
}

}  // namespace drawings
