/*
 * Measures where the bars of a group lie in a straight section, in the view's coordinates.
 * barsAtCut brings the centre line of each bar into them and gathers two boxes: of bars that pass
 * through the plane at view.box.max.z, and of the flat links nearest behind it. The first has
 * precedence; a link is shifted to the plane by as much as the concrete's sides differ between
 * there and where it stands.
 */
#include "plana/making/cut_bars.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "armora/bars.h"
#include "corpa/model/model.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/records/rebar.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/cut_faces.h"
#include "plana/making/shapes.h"
#include "plana/records.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

namespace drawings {

namespace {

geometry::Extrema_c boxOf(const std::vector<Vector_c>& line, double diameter) {  // it is sawn off square
    geometry::Extrema_c box;
    for (size_t i = 1; i < line.size(); ++i) {
        const Vector_c along = geometry::Normalised(line[i] - line[i - 1]);
        Vector_c aside;
        // Half the diameter times the sine of the angle to the axis: a bar of 20 along x reaches 0
        // aside in x and 10 in y and z. Rounding may bring the square just over 1, hence the max.
        for (const auto axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z})
            aside.*axis = diameter / 2 * std::sqrt(std::max(0.0, 1 - along.*axis * along.*axis));
        for (const Vector_c& end : {line[i - 1], line[i]}) {
            box.Add(end - aside);
            box.Add(end + aside);
        }
    }
    return box;
}

// Where the line goes through the plane, if most of it leads on from there, and not straight away from the viewer.
void addCrossing(geometry::Extrema_c& cut, const std::vector<Vector_c>& line, double diameter, double plane, bool isRound) {
    constexpr double askew = 0.001;
    double length = 0;
    for (size_t i = 1; i < line.size(); ++i) length += geometry::Distance(line[i - 1], line[i]);
    for (size_t i = 1; i < line.size(); ++i) {
        const Vector_c way = line[i] - line[i - 1];
        const double before = line[i - 1].z - plane, behind = line[i].z - plane, whole = geometry::Length(way);
        // An end exactly in the plane counts as behind it, so a line that meets it there isn't
        // counted twice.
        if ((before > 0) == (behind > 0)) continue;
        if (!isRound && (whole < length / 2 || std::hypot(way.x, way.y) < askew * whole)) continue;
        // Linear between both ends: 30 before and 10 behind the plane gives 30 / 40, so three
        // quarters of the way.
        const Vector_c at = line[i - 1] + way * (before / (before - behind)), aside{diameter / 2, diameter / 2, 0};
        cut.Add(at - aside);
        cut.Add(at + aside);
    }
}

geometry::Extrema_c concreteAt(double z, int part, const geoTransformation_t& system) {
    geometry::Extrema_c area;
    const solids::Solid_t solid = plainSolid(part);
    // The points of the plane are meant in the view's system, which has to be current for the cut.
    const geometry::SystemScope scope(system);
    const Vector_c plane[3] = {{0, 0, z}, {1, 0, z}, {0, 1, z}};
    for (const solids::SectionPolygon_s& polygon :
         solid ? solids::IntersectPlane(solid, plane).polygons : std::vector<solids::SectionPolygon_s>())
        for (const Vector_c& p : polygon.loops.front().points) area.Add(p);
    return area;
}

// The link as it would stand in the plane: its part may slope from there to where it stands, and its cover is the same.
void carryToPlane(geometry::Extrema_c& link, double from, double plane, int part, const geoTransformation_t& system) {
    const geometry::Extrema_c there = concreteAt(from, part, system), here = concreteAt(plane - behindCut, part, system);
    if (there.IsEmpty() || here.IsEmpty()) return;
    const auto carry = [&](double& side, double way) {
        // With the link 300 behind the plane, a side that is 40 farther out there moves it by 40,
        // one that is 350 farther leaves it.
        if (std::abs(way) < std::abs(plane - from)) side += way;  // else a corbel or the like begins there
    };
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        carry(link.min.*axis, here.min.*axis - there.min.*axis);
        carry(link.max.*axis, here.max.*axis - there.max.*axis);
    }
}

}  // namespace

geometry::Extrema_c barsAtCut(int group, const drView_s& view) {
    geometry::Extrema_c cut, link;
    const auto* record = model().Get<db_rebar_s>(group);
    if (!record || !isSection(view) || !view.curve.empty() || model::objects::IsMesh(*record)) return cut;
    const bool isRound = record->kind == REBAR_CURVE || record->kind == REBAR_CIRCLE;
    constexpr double chordError = 0.01, flattest = 5;  // in diameters: the hooks of a link lie beside each other
    const geoTransformation_t system = systemOf(view.system);
    double nearest = std::numeric_limits<double>::lowest();  // of the links behind the plane
    for (const reinforcement::Bar_s& bar : model::objects::MakeBars(*record).longitudinal) {
        std::vector<Vector_c> line = reinforcement::CentreLine(bar, chordError);
        for (Vector_c& p : line) p = geometry::TransformPoint(system.toLocal, p);
        addCrossing(cut, line, bar.diameter, view.box.max.z, isRound);
        const auto [back, front] = std::ranges::minmax(line, {}, &Vector_c::z);
        // A link counts if it is less than five diameters deep, not in front of the plane and no
        // more than a diameter behind the nearest so far.
        if (isRound || front.z - back.z >= flattest * bar.diameter || front.z > view.box.max.z || front.z < nearest - bar.diameter)
            continue;
        // Clearly nearer than those before, so they are dropped.
        if (front.z > nearest + bar.diameter) link = {};
        nearest = std::max(nearest, front.z);
        link.Add(boxOf(line, bar.diameter));
    }
    if (!cut.IsEmpty()) return cut;
    if (!link.IsEmpty()) carryToPlane(link, nearest, view.box.max.z, record->part, system);
    return link;
}

}  // namespace drawings
