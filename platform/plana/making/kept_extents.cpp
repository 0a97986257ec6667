/*
 * Keeps extents by view, state of the shapes and object while drawings are being made.
 * keepExtentsIn has to register a view before keptExtent can hand out a place for an object in it.
 * All of it lives in variables shared by the whole program and is dropped with the outermost
 * endKeepingExtents.
 */
#include "plana/making/kept_extents.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "corpa/objects/changes.h"
#include "geometry/vector_math.h"
#include "tables/numbered.h"
#include "voluma/form.h"
#include "voluma/query_interface.h"

namespace drawings {

namespace {

using Shapes_t = std::tuple<unsigned, int, uint64_t, uint64_t>;  // what else tells how far an object reaches
// As part of the key, a change of any of these leads to other extents without wiping the old ones.
Shapes_t shapesNow() { return {modeOfExtents(), solids::GetSelectedShape(), solids::DropRevision(), model::objects::GeometryRevision()}; }

struct View_s {
    drCoordinateSystem_s system;
    struct Extents_s {
        Shapes_t shapes;
        tables::Scattered_c<KeptExtent_s> byObject;
    };
    std::vector<Extents_s> extents;
};
std::pair<Vector_c, Vector_c> axesOf(const drCoordinateSystem_s& system) {
    return {system.xPoint - system.origin, system.yPoint - system.origin};
}
int drawings = 0;  // that are being made
std::vector<View_s> views;

}  // namespace

void beginKeepingExtents() { ++drawings; }
void endKeepingExtents() {
    // An end without a beginning changes nothing.
    if (drawings > 0 && --drawings == 0) views.clear();
}

void keepExtentsIn(const drCoordinateSystem_s& system) {
    if (drawings && !std::ranges::count(views, system, &View_s::system)) views.push_back({system, {}});
}

unsigned modeOfExtents() {
    const unsigned mode = solids::GetSolidMode();
    // Without this bit, modes that differ just in bolt holes share their extents.
    return views.empty() ? mode : mode & ~unsigned(solids::ModeBoltHoles);
}

KeptIn_s keptExtent(const drCoordinateSystem_s& system, int object) {
    auto view = std::ranges::find(views, system, &View_s::system);
    // A view with the same axes but another origin will do; the caller has to allow for the shift
    // between the two.
    if (view == views.end()) view = std::ranges::find(views, axesOf(system), [](const View_s& other) { return axesOf(other.system); });
    if (view == views.end()) return {};
    const Shapes_t now = shapesNow();
    auto known = std::ranges::find(view->extents, now, &View_s::Extents_s::shapes);
    if (known == view->extents.end()) {
        constexpr size_t most = 4;
        // A fifth state pushes out the one that was added first.
        if (view->extents.size() == most) view->extents.erase(view->extents.begin());
        known = view->extents.insert(view->extents.end(), {now, {}});
    }
    return {&known->byObject[object], view->system};
}

}  // namespace drawings
