// What lies in the box of a view. Boxes around parts that lie askew or turn a corner reach into it, too.

#include "plana/making/views/content.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iterator>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/bars.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/clip.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/views/axes.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

using geometry::Cross;
using geometry::Dot;

namespace drawings {

namespace {

// Tells which objects lie in the box of a view, from coarse to fine. objectsNear asks the model
// for a global box that is too large, `within` compares extents in the view's own system and looks
// between the bars of a group, and seenWithin drops askew and bent parts whose box reaches in
// though they don't. Objects without an extent fall out in `within`, while the finer tests keep
// what they can't measure. Callers therefore run `within` first and seenWithin on its result.
bool liesBetweenBars(int group, const drCoordinateSystem_s& system, const drBox_s& box) {  // of stirrups, say
    const auto* bars = model().Get<db_rebar_s>(group);
    if (!bars) return false;
    const geoTransformation_t view = systemOf(system);
    const auto isOutside = [&](const reinforcement::Bar_s& bar) {
        geometry::Extrema_c own;
        for (const Vector_c& p : bar.points) own.Add(geometry::TransformPoint(view.toLocal, p));
        // The points get half the diameter around them. Bars of 10 at 0 and 200 reach to 5 and
        // from 195, so a box from 20 to 180 lies between them.
        own.Grow(bar.diameter / 2);
        return !overlap(own, box);
    };
    const model::objects::Bars_s made = model::objects::MakeBars(*bars);
    // A group for which no longitudinal bars were made counts as not between, and so stays.
    return !made.longitudinal.empty() && std::ranges::all_of(made.longitudinal, isOutside) && std::ranges::all_of(made.cross, isOutside);
}

// Its box in the view tells whether it is in the area: all of it is, or it lies along the axes of the view.
bool isAsItsBox(int part, const drCoordinateSystem_s& system, const drCoordinateSystem_s& own, const drBox_s& area) {
    // The area shrinks by this on each side, so a part that merely touches it is not settled here
    // but goes on to the closer test.
    constexpr double clearly = 0.1;
    geometry::Extrema_c inView, room(area);
    room.Grow(-clearly);
    if (!extentIn(system, part, inView) || !room.Overlaps(inView)) return false;
    if (room.Contains(inView.min) && room.Contains(inView.max)) return true;
    const auto [x, y, z] = axesOf(own);
    const geoMatrix4x3_t toView = systemOf(system).toLocal;
    // Two axes are enough, as the third is square to both. A unit vector with one component this
    // near to 1 runs along an axis of the view; the slack is about 0.014 over a length of 10000.
    return std::ranges::all_of(std::array{x, y}, [&](const Vector_c& axis) {
        const Vector_c way = geometry::TransformDirection(toView, axis);
        return std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)}) > 1 - 1e-12;
    });
}

// What lies askew may pass by the area though the box around it reaches into it.
bool passesBy(int part, const drCoordinateSystem_s& system, const drBox_s& area) {
    // The part's own system is read in global coordinates, because inView goes from there to the
    // view.
    const geometry::SystemScope global{geoTransformation_t()};
    const std::optional<drCoordinateSystem_s> own = model().Get<db_part_s>(part) ? ownSystem(part) : std::nullopt;
    geometry::Extrema_c box;
    // Here false means that the part is kept: it has no system of its own, its plain box has told
    // enough already, or it can't be measured.
    if (!own || isAsItsBox(part, system, *own, area) || !extentIn(*own, part, box)) return false;
    const geoTransformation_t view = systemOf(system), turned = systemOf(*own);
    const Vector_c sides[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    const auto inView = [&](const Vector_c& p) {
        return geometry::TransformPoint(view.toLocal, geometry::TransformPoint(turned.toGlobal, p));
    };
    std::vector<Vector_c> apart(std::begin(sides), std::end(sides));  // if anything is between them, it shows along one of these
    for (const Vector_c& side : sides) {
        // Taking off the image of the origin leaves the direction alone. Three axes of the area,
        // three of the part and nine cross products make the 15 directions that settle whether two
        // boxes are apart.
        const Vector_c leaning = inView(side) - inView({});
        apart.push_back(leaning);
        for (const Vector_c& other : sides) apart.push_back(Cross(leaning, other));
    }
    const auto reach = [](const geometry::Extrema_c& box, const Vector_c& way, const auto& place) {
        std::pair<double, double> reach{1e300, -1e300};
        for (const double x : {box.min.x, box.max.x})
            for (const double y : {box.min.y, box.max.y})
                for (const double z : {box.min.z, box.max.z}) {
                    const double at = Dot(place(Vector_c{x, y, z}), way);
                    reach = {std::min(reach.first, at), std::max(reach.second, at)};
                }
        return reach;
    };
    return std::ranges::any_of(apart, [&](const Vector_c& way) {
        // Parallel axes have a cross product near zero, along which rounding could pass for a gap.
        if (geometry::Length(way) < 1e-6) return false;
        const auto [from, to] = reach(box, way, inView);
        // Both reaches are taken along the same vector, so its length doesn't matter. A part from
        // 0 to 50 and an area from 60 to 100 are apart, as 50 < 60; mere touching is not.
        const auto [low, high] = reach(geometry::Extrema_c(area), way, std::identity());
        return to < low || from > high;
    });
}

// Bit 1 of the index stands for x, 2 for y and 4 for z, which turnsBefore relies on. Corner 5 has
// the greatest x and z and the least y.
std::vector<Vector_c> cornersOfBox(const drBox_s& box) {  // those that share an edge differ in one bit of their index
    std::vector<Vector_c> corners;
    for (const double z : {box.min.z, box.max.z})
        for (const double y : {box.min.y, box.max.y})
            for (const double x : {box.min.x, box.max.x}) corners.emplace_back(Vector_c{x, y, z});
    return corners;
}

// What turns a corner may leave the area free, too.
bool turnsBefore(int part, const drCoordinateSystem_s& system, const drBox_s& area) {
    const bool mayTurn = state().modelLibrary->IsContourPlate(part) || state().modelLibrary->IsPolybeam(part);
    const geometry::Extrema_c room(area);
    geometry::Extrema_c own;
    // A part wholly inside needs no solid. When anything can't be had, the answer is false and the
    // part stays.
    if (!mayTurn || !state().solids || !extentIn(system, part, own) || (room.Contains(own.min) && room.Contains(own.max))) return false;
    const solids::Solid_t solid = state().solids->sol_create(part);
    if (!solid) return false;
    const geoTransformation_t view = systemOf(system);
    const auto isWithin = [&](const solids::Edge_s& edge) {
        return drawings::within(area, geometry::TransformPoint(view.toLocal, solid->vertices[size_t(edge.a)]),
                                geometry::TransformPoint(view.toLocal, solid->vertices[size_t(edge.b)]))
            .has_value();
    };
    // An edge of the part that enters the area settles it.
    if (std::ranges::any_of(solid->edges, isWithin)) return false;
    const geometry::SystemScope scope(view);  // else it fills the area, or its faces go through the edges of that
    const std::vector<Vector_c> corners = cornersOfBox(area);
    for (size_t i = 0; i < corners.size(); ++i)
        for (const size_t axis : {1, 2, 4}) {
            std::vector<Vector_c> crossings;
            double inside = 0;
            if (i & axis) continue;
            solids::IntersectLine(solid, corners[i], corners[i | axis], crossings, &inside);
            if (inside > 0) return false;
        }
    return true;
}

}  // namespace

// Strict on all sides: boxes that share just a face don't overlap.
bool overlap(const geometry::Extrema_c& a, const drBox_s& b) {
    return a.min.x < b.max.x && a.max.x > b.min.x && a.min.y < b.max.y && a.max.y > b.min.y && a.min.z < b.max.z && a.max.z > b.min.z;
}

std::vector<int> within(std::vector<int> objects, const drCoordinateSystem_s& system, const drBox_s& box) {
    std::erase_if(objects, [&](int object) {
        geometry::Extrema_c own;
        if (!extentIn(system, object, own) || !overlap(own, box)) return true;
        const geometry::Extrema_c whole(box);
        // A group of bars whose extent is wholly in the box stays without a look at its bars.
        return !(whole.Contains(own.min) && whole.Contains(own.max)) && liesBetweenBars(object, system, box);
    });
    return objects;
}

std::vector<int> seenWithin(std::vector<int> objects, const drCoordinateSystem_s& system, const drBox_s& area) {
    std::erase_if(objects, [&](int object) { return passesBy(object, system, area) || turnsBefore(object, system, area); });
    return objects;
}

// The global box is drawn around the turned one and so finds too much: a square of 1000 turned by
// 45 degrees needs one of about 1414. Callers narrow the result down.
std::vector<int> objectsNear(const drCoordinateSystem_s& area, const drBox_s& box, const std::string& filter) {
    const geoTransformation_t system = systemOf(area);
    geometry::Extrema_c global;
    for (const double x : {box.min.x, box.max.x})
        for (const double y : {box.min.y, box.max.y})
            for (const double z : {box.min.z, box.max.z}) global.Add(geometry::TransformPoint(system.toGlobal, {x, y, z}));
    std::vector<int> objects;
    for (const int object : state().modelLibrary->ObjectsInBox(global))
        if (isSeen(model().Find(object)->type) && callbacks().PassesFilter(filter, object)) objects.push_back(object);
    return objects;
}

std::vector<int> objectsInArea(const drCoordinateSystem_s& system, const drBox_s& box, const std::string& filter) {
    return within(objectsNear(system, box, filter), system, box);
}

}  // namespace drawings
