// Sections on plates at the ends of members that lean both ways.

#include "plana/making/slanting_plates.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/making/cut_views.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/making/views/axes.h"
#include "plana/making/views/sections.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Normalised;

namespace drawings {

namespace {

// On its face towards the member, along its edges, and with up as nearly up as in the source
drCoordinateSystem_s systemOn(int plate, const drView_s& source, const Vector_c& toMember) {
    const geoTransformation_t front = systemOf(source.system);
    // The normal and the source's y are taken to the building's system, in which the edges are
    // compared with them.
    const Vector_c z = Normalised(geometry::TransformDirection(front.toGlobal, toMember)),
                   up = geometry::TransformDirection(front.toGlobal, {0, 1, 0});
    const solids::Solid_t solid = plainSolid(plate);
    Vector_c edge;
    for (const solids::Edge_s& one : solid ? solid->edges : std::vector<solids::Edge_s>()) {
        const Vector_c way = solid->vertices[size_t(one.b)] - solid->vertices[size_t(one.a)];
        // Seeks the longest edge that lies in the face, that is, square to z.
        if (std::abs(Dot(Normalised(way), z)) < 0.001 && geometry::Length(way) > geometry::Length(edge)) edge = way;
    }
    edge = Normalised(edge);
    // The edge and its square, each both ways; the one closest to up wins. If they agree with up
    // by 0.2, -0.2, 0.9 and -0.9, the third becomes y. Crossing y with z then gives an x that
    // makes the system right-handed.
    const std::array ways{edge, -edge, geometry::Cross(z, edge), geometry::Cross(edge, z)};
    const Vector_c y = *std::ranges::max_element(ways, {}, [&up](const Vector_c& way) { return Dot(way, up); });
    // First set at the origin just to measure the plate. The second system has the same
    // directions, with its origin in the middle of the face towards the member.
    const drCoordinateSystem_s system = systemWith({}, geometry::Cross(y, z), y);
    geometry::Extrema_c own;
    if (!extentIn(system, plate, own)) return system;
    const Vector_c middle{(own.min.x + own.max.x) / 2, (own.min.y + own.max.y) / 2, own.max.z};
    return systemWith(geometry::TransformPoint(systemOf(system).toGlobal, middle), geometry::Cross(y, z), y);
}

// Makes a section from a line in the source, then turns it onto the plate. Returns 0 if the plate
// has no normal, if an extent is missing or if no section can be made.
int addSectionOn(const drDrawing_s& d, int viewId, int plate) {
    const drView_s source = *state().current->ViewById(viewId);
    const geoTransformation_t front = systemOf(source.system);
    geometry::Extrema_c main, own, onPlate;
    const auto normal = normalOf(plate, source.system);
    if (!normal || !extentIn(source.system, mainPartOf(source.part_id), main) || !extentIn(source.system, plate, own)) return 0;
    // Compares twice the middles along x: a plate left of the member's middle is at its start.
    const bool isAtStart = own.min.x + own.max.x < main.min.x + main.max.x;
    // Turns the normal so that x points to the member: positive at the start, negative at the end.
    // At the end a normal with x of 0.9 is reversed to -0.9.
    const Vector_c toMember = *normal * ((normal->x > 0) == isAtStart ? 1.0 : -1.0);
    const drCoordinateSystem_s system = systemOn(plate, source, toMember);
    if (!extentIn(system, plate, onPlate)) return 0;

    auto [section, mark] = newSection(d, source, "");
    constexpr double beyond = 20;
    // What the source shows of the lean: the normal without its z, and the direction square to it
    // in which the mark runs.
    const Vector_c toward = Normalised(Vector_c{toMember.x, toMember.y, 0}), along{-toward.y, toward.x, 0},
                   at = geometry::TransformPoint(front.toLocal, system.origin);
    // A plate 300 high gives 170, so the mark is 340 long and stands out by 20 at both ends.
    const double half = (onPlate.max.y - onPlate.min.y) / 2 + beyond;
    mark.start = Vector_c{at.x, at.y, 0} - along * half;
    mark.end = Vector_c{at.x, at.y, 0} + along * half;
    section.box.min = mark.start - toward;
    section.box.max = mark.start + toward;
    section.scale = source.scale;
    if (!makeSection(section, mark)) return 0;

    // Read back from the store, because the changes below must build on the view as makeSection
    // left it.
    drView_s view = *state().current->ViewById(section.id);  // its line tells only how the plate leans in the source
    constexpr double margin = 1, aboveFace = 0.1;
    view.system = view.display_system = system;
    view.box = onPlate;
    // The face is at the greatest z and the member stands before it. Just 0.1 is added there, so
    // that hardly anything of the member comes into the view; the other sides get 1.
    for (const auto axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
        view.box.min.*axis -= margin;
        view.box.max.*axis += axis == &Vector_c::z ? aboveFace : margin;
    }
    view.restriction = view.display_box = view.box;
    // Cuts noted before the system was replaced do not carry over to the new one.
    view.cuts_x.clear();
    view.cuts_y.clear();
    state().current->store.Update(view);
    return view.id;
}

}  // namespace

void deleteSectionsOfLostPlates() {
    for (const int id : all().GetViews())
        if (const drView_s view = *state().current->ViewById(id); slantingPlateIn(view) == lostPlate && !holdsWorkOfTheUser(view))
            deleteCutView(id);
}

// Where the user has deleted one, it comes again when the member leans otherwise.
void addSectionsOnPlates(const drDrawing_s& d, int viewId, const std::vector<int>& objects, std::vector<int>& made) {
    // Copied, since views are added to the store further down.
    const drView_s front = *state().current->ViewById(viewId);
    const std::vector<int> plates = slantingPlatesAmong(objects, front.system);
    std::string slants;
    for (const int plate : plates) {
        // Writes the slant of each plate in thousandths: a normal with y 0.1736 and z 0.0872 gives
        // "174,87 ". Smaller changes do not count as leaning otherwise.
        const Vector_c normal = normalOf(plate, front.system).value_or(Vector_c{});
        slants += std::to_string(std::lround(normal.y * 1000)) + ',' + std::to_string(std::lround(normal.z * 1000)) + ' ';
    }
    // The key goes by part, so all views of the same part share the note.
    const std::string key = "plates of " + std::to_string(front.part_id);
    if (slants.empty() || state().current->store.Meta(key) == model::store::Value_t(slants)) return;
    // Noted before the sections are made: a plate for which none could be made is not tried again
    // until a slant changes.
    state().current->store.SetMeta(key, slants);
    for (const int plate : plates) {
        // A plate that some view already lies on gets no second section.
        const auto isOnIt = [plate](int id) { return slantingPlateIn(*state().current->ViewById(id)) == plate; };
        if (const int added = std::ranges::any_of(all().GetViews(), isOnIt) ? 0 : addSectionOn(d, viewId, plate)) made.push_back(added);
    }
}

}  // namespace drawings
