#include "exchange/detailing/member_arc.h"

#include <cmath>
#include <numbers>

#include "corpa/objects/arcs.h"
#include "corpa/objects/place.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

bool qz_cut_circle(const Vector_c& centre, const Vector_c& normal, double radius, const Vector_c& at, const Vector_c& outwards,
                   Vector_c& out) {
    const Vector_c way = Normalised(Cross(outwards, normal)), from = at - centre, flat = from - normal * Dot(from, normal);
    const double b = Dot(flat, way), root = b * b - Dot(flat, flat) + radius * radius;
    if (Length(way) < 0.5 || root < 0) return false;
    const double near = -b - std::sqrt(root), far = -b + std::sqrt(root);
    out = centre + flat + way * (std::abs(near) < std::abs(far) ? near : far);
    return true;
}

namespace {

double findCurve(const db_part_s& part, pmlArc_s& arc) {  // its radius; 0: there is none
    model::objects::PartAxes_s axes;
    if (model::objects::isPolybeam(part)) {
        const geometry::SystemScope global{geoTransformation_t()};
        const std::vector<Vector_c> line = model::objects::MiddleLineOf(part.id);
        solids::Arc_s middle;
        if (line.size() < 3 || !solids::ArcThrough(line.front(), line[line.size() / 2], line.back(), middle)) return 0;
        arc = {line.front(), line.back(), middle.middle - middle.out * middle.radius, middle.up};
        return middle.radius;
    }
    if (std::abs(part.radius) <= 0.01 || !model::objects::PlacePart(part, axes)) return 0;
    const Vector_c &a = axes.frame.start, &b = axes.frame.end,
                   side = (part.curvePlane ? axes.frame.z : axes.frame.y) * (part.radius < 0 ? -1 : 1);
    const double half = Distance(a, b) / 2, radius = std::max(std::abs(axes.radius), half);
    if (half < 0.05) return 0;
    arc.centre = (a + b) / 2 - side * std::sqrt(std::max(0.0, radius * radius - half * half));
    arc.normal = Normalised(Cross(a - arc.centre, side));
    arc.start = a;
    arc.end = b;
    return radius;
}

}  // namespace

bool pml_member_arc(const db_part_s& part, const std::array<Vector_c, 2>& ends, const pmlCuts_s& cuts, pmlArc_s& arc) {
    const double radius = findCurve(part, arc);
    if (radius == 0) return false;
    if (cuts.isCut)
        for (const int end : {0, 1}) {
            const Vector_c tangent = Cross(arc.normal, ends[end] - arc.centre);  // an end without a fitting is square to the arc
            const Vector_c& outwards = cuts.freeEnd == end + 1 ? tangent : cuts.outwards[end];
            if (!qz_cut_circle(arc.centre, arc.normal, radius, ends[end], outwards, end ? arc.end : arc.start)) return false;
        }
    arc.sweep = 2 * std::asin(std::min(1.0, Distance(arc.start, arc.end) / (2 * radius))) * 180 / std::numbers::pi;
    return arc.sweep > 0.01;
}
