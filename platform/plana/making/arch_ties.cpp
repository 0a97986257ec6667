/*
 * Ties a dimension to a curved part and moves it along when the arc changes. tieToArch looks for
 * the part whose arc fits and appends three bases after those of the points: centre, start and
 * end. isTiedToArch recognises this layout, and it has to hold before followArch, which reads the
 * three by their index. followArch compares them with what arcIn finds now, moves the dimension
 * and stores the new arc. centreOfArcAt stands apart and finds the circle on which the ends of a
 * dimension lie.
 */
#include "plana/making/arch_ties.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>

#include "corpa/model/model.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/along_arc.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/view_map.h"
#include "voluma/unroll.h"

namespace drawings {

namespace {

constexpr double whole = 2 * std::numbers::pi;
constexpr int ofRadius = 4;

double angleOf(const Vector_c& way) { return std::atan2(way.y, way.x); }
Vector_c wayTo(double angle) { return {std::cos(angle), std::sin(angle), 0}; }

// The one that ran from `start` to `end` before it became `now`, which tells on which side it bulges.
PartArc_s formerArc(const Vector_c& centre, const Vector_c& start, const Vector_c& end, const PartArc_s& now) {
    PartArc_s was{centre, start, end, geometry::Distance(start, centre),
                  std::remainder(angleOf(end - centre) - angleOf(start - centre), whole)};
    // Three points leave two ways round. With 170° from start to end the other way is -190°; if
    // the arc sweeps -185° now, -190° is nearer and taken.
    const double other = was.sweep + (was.sweep > 0 ? -whole : whole);
    if (std::abs(other - now.sweep) < std::abs(was.sweep - now.sweep)) was.sweep = other;
    return was;
}

}  // namespace

std::optional<PartArc_s> arcIn(int part, const drView_s& view) {
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line = isAlongArc(part) ? state().modelLibrary->GetReferenceLine(part) : std::vector<Vector_c>();
    solids::Arc_s arc;
    if (line.size() < 3 || !solids::ArcThrough(line.front(), line[line.size() / 2], line.back(), arc)) return {};
    const auto flat = [](const Vector_c& p) { return Vector_c{p.x, p.y, 0}; };
    const double sweep = 2 * arc.half / arc.radius;
    // An arc that is tilted against the plane of the view by more than about 2.5° gets sweep 0,
    // which the callers here take for no arc. Otherwise half is a length: 500 at a radius of 1000
    // gives 1 radian.
    return PartArc_s{flat(arc.middle - arc.out * arc.radius), flat(line.front()), flat(line.back()), arc.radius,
                     std::abs(arc.up.z) < 0.999 ? 0 : std::copysign(sweep, arc.up.z)};
}

bool tieToArch(drDimension_s& d, const drView_s& view, const std::vector<Feature_s>& features) {
    constexpr double inexact = 0.02;  // picked by hand, or on the facets of a solid
    const double radius = geometry::Distance(d.reference, d.centre);
    int nearest = 0;
    double least = 1e300;
    for (const int part : partsAt(features, d.centre, radius)) {
        const auto arc = arcIn(part, view);
        if (!arc || arc->sweep == 0 || geometry::Distance(arc->centre, d.centre) > std::max(inexact * radius, 1.0)) continue;
        const model::ProfileSize_s& size = model::GetProfileSize(model().Get<db_part_s>(part)->profile);
        const double away = std::abs(arc->radius - radius);
        // At a radius of 5000 and with a profile 300 high, the dimension may run up to 300 + 100 =
        // 400 from the arc.
        if (away >= least || away > std::max(size.height, size.width) + inexact * radius) continue;
        least = away;
        nearest = part;
    }
    const auto arc = nearest ? arcIn(nearest, view) : std::nullopt;
    if (!arc) return false;
    // Also cuts off the three bases of a former tie, so that tying again doesn't pile them up.
    d.bases.resize(d.points.size());
    d.objects.resize(d.points.size());
    // With object 0 such a point is carried along the arc by followArch.
    for (size_t i = 0; d.main_type == ofRadius && i < d.points.size(); ++i) {  // wherever it touches the arc
        d.bases[i] = {d.points[i], 0};
        d.objects[i] = 0;
    }
    d.bases.insert(d.bases.end(), {{arc->centre, ARC_CENTRE}, {arc->start, WORK_START}, {arc->end, WORK_END}});
    d.objects.insert(d.objects.end(), 3, nearest);
    return true;
}

bool isTiedToArch(const drDimension_s& d) {
    const size_t centre = d.points.size();
    return d.main_type >= ofRadius && std::min(d.bases.size(), d.objects.size()) == centre + 3 && d.bases[centre].word == ARC_CENTRE;
}

bool followArch(drDimension_s& d, const drDimension_s& before, const drView_s& view) {
    constexpr double same = 0.01;
    const size_t centre = d.points.size();
    const auto now = model().Find(d.objects[centre]) ? arcIn(d.objects[centre], view) : std::nullopt;
    if (!now || now->sweep == 0) return false;
    const PartArc_s was = formerArc(d.bases[centre].point, d.bases[centre + 1].point, d.bases[centre + 2].point, *now);
    if (geometry::Distance(was.centre, now->centre) < same && geometry::Distance(was.start, now->start) < same &&
        geometry::Distance(was.end, now->end) < same)
        return true;
    // Shifted by as much as the centre of the arc, so a centre picked slightly beside it keeps its
    // offset.
    d.centre = before.centre + now->centre - was.centre;
    const auto follow = [&](const Vector_c& p) {  // as far along the arc as before, and as far beside it
        const Vector_c out = p - before.centre;
        // Measured from the middle of the sweep, so that points just beyond either end don't wrap
        // round. With a sweep of 90° a point 30° from the start has (30 - 45) / 90 + 0.5 = 1/3; if
        // the sweep becomes 120°, it goes to 40°.
        const double share = std::remainder(angleOf(out) - angleOf(was.start - was.centre) - was.sweep / 2, whole) / was.sweep + 0.5;
        return d.centre +
               wayTo(angleOf(now->start - now->centre) + share * now->sweep) * (geometry::Length(out) + now->radius - was.radius);
    };
    // Points with both an object and a word stay as they are in d.
    for (size_t i = 0; i < centre; ++i)
        if (!d.objects[i] || !d.bases[i].word) d.bases[i].point = d.points[i] = follow(before.points[i]);
    d.reference = d.main_type == ofRadius ? d.points[0] : follow(before.reference);
    if (d.main_type == ofRadius) d.direction = geometry::Normalised(d.points[0] - d.centre);
    // The next call measures the change from these three. Left as they were, the same move would
    // be added again.
    d.bases[centre].point = now->centre;
    d.bases[centre + 1].point = now->start;
    d.bases[centre + 2].point = now->end;
    return true;
}

std::optional<Vector_c> centreOfArcAt(const drDimension_s& d, const drView_s& view) {
    constexpr double same = 1;
    std::optional<Vector_c> nearest;
    const auto consider = [&](const Vector_c& centre) {
        const double radius = geometry::Distance(d.points.front(), centre);
        // Both ends must be equally far from the centre, within 1. Of several such circles the one
        // centred nearest to d.centre wins. The dimension needs at least one point.
        const bool isOnIt = std::abs(geometry::Distance(d.points.back(), centre) - radius) < same;
        if (isOnIt && (!nearest || geometry::Distance(centre, d.centre) < geometry::Distance(*nearest, d.centre))) nearest = centre;
    };
    for (const int part : std::set<int>(d.objects.begin(), d.objects.end())) {
        if (!model().Get<db_part_s>(part)) continue;
        if (const auto arc = arcIn(part, view); arc && arc->sweep != 0) consider(arc->centre);
        for (const Round_s& round : roundsOf(part, view.system)) consider(round.centre);
    }
    return nearest;
}

}  // namespace drawings
