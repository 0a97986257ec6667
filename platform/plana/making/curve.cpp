/*
 * Finds the straight box in which the parts of a curved view lie, and maps points between a view
 * and its flattened arc; for a straight view both hand back what they were given.
 */
#include "plana/making/curve.h"

#include <cmath>
#include <numbers>

#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/view_map.h"

namespace drawings {

drBox_s Curve_c::Around(const drView_s& view) const {
    if (!*this) return view.box;
    const geoTransformation_t system = systemOf(view.system);
    const Vector_c toward = geometry::TransformDirection(system.toGlobal, {0, 0, 1}), centre = arc.middle - arc.out * arc.radius;
    const double outside = geometry::Dot(toward, arc.out) > 0 ? 1 : -1, half = arc.half / arc.radius;
    // At most 5 degrees each: a half angle of 12 makes 3 steps of 4.
    const int steps = int(std::ceil(half / (5 * std::numbers::pi / 180)));
    const double over = 1 / std::cos(half / steps);  // the corners of an outline around the arc
    geometry::Extrema_c around;
    for (int i = -steps; i <= steps; ++i)
        for (const double depth : {view.box.min.z, view.box.max.z}) {
            // Depth adds to the radius where the view's z points away from the centre and shortens
            // it elsewhere, at most down to the centre.
            const double angle = half * i / steps, radius = std::max(arc.radius + outside * depth, 0.0) * over;
            const Vector_c p = centre + (arc.out * std::cos(angle) + arc.along * std::sin(angle)) * radius;
            Vector_c in = geometry::TransformPoint(system.toLocal, p);
            for (const double y : {view.box.min.y, view.box.max.y}) {
                // Heights don't bend, so the view's own are put in.
                in.y = y;
                around.Add(in);
            }
        }
    drBox_s box;
    box.min = around.min;
    box.max = around.max;
    return box;
}

Vector_c flatIn(const drView_s& view, const Vector_c& p) {
    const Curve_c curve(view);
    return curve ? geometry::ToLocal(curve.Flat(geometry::ToGlobal(p))) : p;
}

}  // namespace drawings
