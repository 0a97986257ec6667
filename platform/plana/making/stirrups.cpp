/*
 * Collects where the stirrups of a part stand along a direction, as intervals in sorted order, and
 * moves section planes out of them. The constructor does all the reading; the queries then work on
 * its intervals alone.
 */
#include "plana/making/stirrups.h"

#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/bars.h"
#include "geometry/vector_math.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

Stirrups_c::Stirrups_c(int part, const drCoordinateSystem_s& of, const Vector_c& toward) {
    const geoTransformation_t system = systemOf(of);
    for (const int id : state().modelLibrary->GetRebars(part)) {
        const auto* record = model().Get<db_rebar_s>(id);
        if (!record) continue;
        for (const reinforcement::Bar_s& bar : model::objects::MakeBars(*record).longitudinal) {
            Place_s place{1e300, -1e300};
            for (const Vector_c& p : bar.points) {
                const double at = geometry::Dot(geometry::TransformPoint(system.toLocal, p), toward);
                place = {std::min(place.from, at), std::max(place.to, at)};
            }
            constexpr double flattest = 5;  // in diameters: its hooks lie beside each other
            // With a diameter of 10, a bar that spreads over 50 or more isn't square to the
            // direction and is passed over. One from 90 to 110 is kept as 80 to 120.
            if (place.to - place.from >= flattest * bar.diameter) continue;
            places.push_back({place.from - bar.diameter, place.to + bar.diameter});
            groups.insert(id);
        }
    }
    std::ranges::sort(places);
}

double Stirrups_c::Before(double plane) const {
    // One pass is enough because the places are sorted by their start: with 100 to 120 and 115 to
    // 135, a plane at 110 goes to 120 and then to 135.
    for (const auto& [from, to] : places)
        if (from < plane && plane < to) plane = to;
    return plane;
}

double Stirrups_c::Nearest(double plane) const {
    const auto away = [plane](const Place_s& place) { return std::abs(place.to - plane); };
    // The spot before the nearest stirrup may lie within another, hence Before.
    return places.empty() ? plane : Before(std::ranges::min_element(places, {}, away)->to);
}

bool Stirrups_c::Stand(double from, double to) const {
    return std::ranges::any_of(places, [&](const Place_s& place) { return place.to > from && place.from < to; });
}

}  // namespace drawings
