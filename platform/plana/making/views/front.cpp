// From where the front view looks at an object: so that most of it is seen, and its joints square.

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <tuple>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/place.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/ring.h"
#include "plana/making/shapes.h"
#include "plana/making/views/axes.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "voluma/query_interface.h"

using geometry::Dot;

namespace drawings {

namespace {

// Whether members of an assembly stand out of its main one towards the viewer, not up or down: a girder would be seen edge-on.
bool isSeenEdgeOn(int assembly, const drCoordinateSystem_s& main) {
    // Sums up the longest side of each member that stands out of the chord, as hidden if it goes
    // farther along z than along y, else as shown. Members that stand out equally both ways, or
    // not at all, count for neither.
    const int chord = mainPartOf(assembly);
    const auto isMember = [](int id) {
        return model().Get<db_part_s>(id) && !state().modelLibrary->IsPlate(id) && !state().modelLibrary->IsContourPlate(id) &&
               !state().modelLibrary->IsConcrete(id);
    };
    geometry::Extrema_c strip;
    if (!isMember(chord) || !extentIn(main, chord, strip)) return false;
    double shown = 0, hidden = 0;  // lengths of members
    for (const int id : state().modelLibrary->GetAssemblyService()->GetAssemblyObjectsAll(assembly)) {
        geometry::Extrema_c own;
        if (id == chord || !isMember(id) || !extentIn(main, id, own)) continue;
        const Vector_c above = own.max - strip.max, below = strip.min - own.min, size = own.max - own.min;
        const double up = std::max({above.y, below.y, 0.0}), out = std::max({above.z, below.z, 0.0});
        (out > up ? hidden : shown) += out == up ? 0 : std::max({size.x, size.y, size.z});
    }
    // Half the length of the chord is the margin, so that a few short members do not turn the
    // view. With a chord of 6000 and 1000 shown, more than 4000 must be hidden.
    return hidden > shown + (strip.max.x - strip.min.x) / 2;
}

// A round tube has no sides of its own: it lies so that its slots are seen square, turned as little as that takes.
drCoordinateSystem_s squareToSlots(int tube, const drCoordinateSystem_s& lying) {
    // Without a round bar or a modeller there is no solid, the loop has no faces and the system is
    // returned as it came.
    const solids::Solid_t solid = isRoundBar(tube) && state().solids ? state().solids->sol_create(tube) : nullptr;
    const auto [x, y, z] = axesOf(lying);
    for (const solids::Face_s& face : solid ? solid->faces : std::vector<solids::Face_s>()) {
        if (face.surface || !face.name.starts_with('c') || std::abs(Dot(face.normal, x)) > 0.001) continue;
        // The remainder to a quarter turn keeps the turn within 45 degrees either way: a normal at
        // 100 degrees from y turns the tube by 10, not by 100. The first face that fits decides.
        const double quarter = std::numbers::pi / 2, angle = std::remainder(std::atan2(Dot(face.normal, z), Dot(face.normal, y)), quarter);
        return systemWith(lying.origin, x, y * std::cos(angle) + z * std::sin(angle));
    }
    return lying;
}

// A rod with lugs, which all lie in one plane, however that leans in the roof
drCoordinateSystem_s squareToLugs(int assembly, const drCoordinateSystem_s& lying) {
    const int rod = mainPartOf(assembly);
    if (rod == assembly || !isRoundBar(rod)) return lying;
    std::optional<double> turn;
    for (const int lug : state().modelLibrary->GetAssemblyService()->GetAssemblyObjectsAll(assembly)) {
        if (lug == rod || !model().Get<db_part_s>(lug)) continue;
        constexpr double same = 0.002;
        const auto normal = normalOf(lug, lying);
        // One lug without a normal, or with one that leans along the rod, is enough to leave the
        // system as it is.
        if (!normal || std::abs(normal->x) > same) return lying;
        const double angle = std::remainder(std::atan2(normal->z, normal->y), std::numbers::pi / 2);
        // Compared by quarter turns, as lugs at 44.95 and -44.95 degrees are square to the same
        // axes: their difference of 89.9 leaves only -0.1, which is within the tolerance.
        if (turn && std::abs(std::remainder(angle - *turn, std::numbers::pi / 2)) > same) return lying;
        if (!turn) turn = angle;
    }
    const auto [x, y, z] = axesOf(lying);
    return turn ? systemWith(lying.origin, x, y * std::cos(*turn) + z * std::sin(*turn)) : lying;
}

// A single part, or settings that choose a system or a turn about x, keep the main system. Only
// assemblies left to themselves are laid by their stringer or turned to show their members.
drCoordinateSystem_s frontOfNew(int object, const drViews_s& settings) {
    const drCoordinateSystem_s main = squareToJoints(object, mainSystem(object, settings), settings);
    if (settings.coord_sys != 0 || settings.coord_sys_x_rotate || model().Get<db_part_s>(object)) return main;
    auto [x, y, z] = axesOf(main);
    const auto* stringer = model().Get<db_part_s>(mainPartOf(object));
    if (stringer && model::objects::isPolybeam(*stringer) && !state().modelLibrary->IsConcrete(stringer->id)) {
        model::objects::LayOnLongestLeg(*stringer, x, y, z);
        // Turns z and x together, so y stays and the object still reads from left to right.
        if (std::abs(x.x) > 0.7 ? x.x < 0 : x.y < 0) turn(z, x, 180);
    }
    // Level line of sight with a leaning y means a sloping run: at 35 degrees y.z is about 0.82
    // and counts as a stair, at 20 degrees it is about 0.94 and does not.
    const bool isStair = (std::abs(z.z) < 0.1 && std::abs(y.z) > 0.1 && std::abs(y.z) < 0.9) ||  // which is read from its side
                         (stringer && model::objects::IsReadLevel(*stringer, z));
    const drCoordinateSystem_s lying = systemWith(main.origin, x, y);
    // Turned a quarter about x, the former line of sight becomes the upright of the view, reversed
    // unless it clearly points up.
    return isStair || !isSeenEdgeOn(object, lying) ? lying : systemWith(main.origin, x, z.z > 0.1 ? z : -z);
}

}  // namespace

// Slots come first and lugs last, measured in the system that the slots gave, so lugs have the
// final say.
drCoordinateSystem_s squareToJoints(int object, const drCoordinateSystem_s& lying, const drViews_s& settings) {
    const bool isAsItComes = settings.coord_sys == 0 && !settings.coord_sys_x_rotate;
    return isAsItComes ? squareToLugs(object, squareToSlots(mainPartOf(object), lying)) : lying;
}

// A front view that is already there keeps its system, even if the object would now be laid
// differently. Settings other than those of the drawing skip this, as that view was not made by
// them.
drCoordinateSystem_s frontSystem(int object, const drViews_s& settings) {
    const auto lies = [](const drViews_s& s) {
        return std::tuple(s.coord_sys, s.coord_sys_x_rotate, s.coord_sys_y_rotate, s.coord_sys_z_rotate);
    };
    if (lies(settings) == lies(state().current->Properties().views))
        for (const int id : all().GetViews())
            if (const drView_s& view = *state().current->ViewById(id); view.part_id == object && view.view_type == GR_V_FRONT)
                return view.system;
    return frontOfNew(object, settings);
}

}  // namespace drawings
