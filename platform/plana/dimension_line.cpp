/*
 * Turns the points of a dimension from the model into the anchor, direction and distance of its
 * line on paper. The rule for the anchor depends on the type, and drLeastDistance limits how near
 * the arc of an angle may come to its centre.
 */
#include "plana/dimension_line.h"

#include <algorithm>

#include "geometry/vector_math.h"
#include "plana/view_map.h"

using geometry::Distance;
using geometry::Normalised;

namespace {

constexpr int angle = 3, radius = 4;

}  // namespace

drDimensionLine_s drLineOf(const drDimension_s& d) {
    const drawings::ViewMap_c map = drawings::mapOf(d.view);
    const Vector_c reference = map.ToPaper(d.reference);
    if (d.main_type <= 2 || d.points.empty()) return {reference, Normalised(map.VectorToPaper(d.direction)), d.distance};
    const Vector_c centre = map.ToPaper(d.centre), first = map.ToPaper(d.points.front()), last = map.ToPaper(d.points.back());
    if (d.main_type == radius) return {first, Normalised(first - centre), d.distance};
    const Vector_c out = Normalised(Normalised(first - centre) + Normalised(last - centre));
    // Without a positive distance the arc runs through the farther point: 40 and 60 from the
    // centre give 60.
    if (d.main_type == angle) return {centre, out, d.distance > 0 ? d.distance : std::max(Distance(first, centre), Distance(last, centre))};
    // The anchor lies on the bisector, as far from the centre as the reference point.
    return {centre + out * Distance(reference, centre), out, d.distance};
}

double drLeastDistance(const drDimension_s& d) {
    constexpr Vector_c leastRadius{25, 0, 0};  // in the model
    // For other types the value is so low that it sets no limit in practice.
    return d.main_type == angle ? geometry::Length(drawings::mapOf(d.view).VectorToPaper(leastRadius)) : -1e9;
}
