// Holes in a beam that is bent to an arc are measured along it.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <vector>

#include "corpa/objects/arcs.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/making/places.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

namespace drawings {

// Of a main part that is bent to an arc, in this view. None: it isn't, or no view shows the arc, along which holes are measured.
std::optional<Vector_c> Gatherer_c::AxisOfArc() const {
    const auto* part = model().Get<db_part_s>(parts.front());
    const auto arc = part ? model::objects::ArcOf(*part) : std::nullopt;
    const auto upIn = [&](const drView_s& other) { return geometry::TransformDirection(systemOf(other.system).toLocal, arc->up); };
    const auto showsIt = [&](int id) {
        const drView_s& other = *state().current->ViewById(id);
        return other.part_id == view.part_id && other.view_type != GR_V_3D && !cutsOut(other) && std::abs(upIn(other).z) > square;
    };
    return arc && !cutsOut(view) && std::ranges::any_of(all().GetViews(), showsIt) ? std::optional(upIn(view)) : std::nullopt;
}

// Who bends the bar marks its holes along the flange, from where that ends.
void Gatherer_c::GatherAlongArc(const std::vector<Feature_s>& holes) {
    const auto centre = featureAt(parts.front(), ARC_CENTRE, view), start = featureAt(parts.front(), WORK_START, view);
    const solids::Solid_t solid = centre && start ? plainSolid(parts.front()) : nullptr;
    if (!solid) return;
    const Vector_c middle = (main.min + main.max) / 2, from = *start - *centre;
    const double radius = geometry::Distance(holes.front().point, *centre);
    const double way = geometry::Cross(from, Vector_c{middle.x, middle.y, 0} - *centre).z < 0 ? -1 : 1;
    const auto placeOf = [&](const Vector_c& p) {  // along the arc, from where its line begins
        const Vector_c to = p - *centre;
        const double angle = std::atan2(way * (from.x * to.y - from.y * to.x), from.x * to.x + from.y * to.y);
        return radius * (angle < -std::numbers::pi / 2 ? angle + 2 * std::numbers::pi : angle);
    };
    std::vector<Vector_c> flange;
    constexpr double thickness = 40;
    for (const Vector_c& vertex : solid->vertices) {
        const Vector_c p = geometry::TransformPoint(systemOf(view.system).toLocal, vertex);
        if (std::abs(std::hypot(p.x - centre->x, p.y - centre->y) - radius) < thickness) flange.push_back({p.x, p.y, 0});
    }
    if (flange.empty()) return;
    const auto [first, last] = std::ranges::minmax(flange, {}, placeOf);
    std::vector<Feature_s> points = holes;
    std::erase_if(points, [&](const Feature_s& f) { return std::abs(geometry::Distance(f.point, *centre) - radius) > thickness; });
    points.push_back(placeOn(parts.front(), first, view));
    points.push_back(placeOn(parts.front(), last, view));
    std::ranges::stable_sort(points, {}, [&](const Feature_s& f) { return placeOf(f.point); });
    const auto isBeside = [&](const Feature_s& a, const Feature_s& b) { return placeOf(b.point) - placeOf(a.point) < same; };
    points.erase(std::ranges::unique(points, isBeside).begin(), points.end());
    points.push_back({parts.front(), ARC_CENTRE, *centre});
    skewed.push_back({points, {}, {}, 8, false, true});
}

}  // namespace drawings
