// Which parts of a group are measured. Fittings come to their place with what they are welded to.

#include "plana/making/groups/points.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/family.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

bool isFitting(int part) {  // it comes to its place with what it is welded to, or with what it connects
    model::Model_i* library = state().modelLibrary;
    const int main = library->GetMainPart(library->GetAssemblyOf(part));
    const bool isOfConnection = library->GetFather(part) != part && (library->IsPlate(part) || library->IsContourPlate(part));
    return (main && main != part) || isOfConnection;
}

// Of a window, welded to the post that stands in it: elevations tell its sill and its lintel. A frame of several posts is one piece.
bool isRailOnPost(int part) {
    constexpr double shortest = 1000, storey = 1500;
    model::Model_i* library = state().modelLibrary;
    const int assembly = library->GetAssemblyOf(part), post = library->GetMainPart(assembly);
    if (!post || post == part || !library->IsColumn(post)) return false;
    const geometry::SystemScope global{geoTransformation_t()};
    const auto isLong = [&](int id, bool isUpright, double least) {
        const std::vector<Vector_c> line = library->GetReferenceLine(id);
        const Vector_c way = line.size() == 2 ? line.back() - line.front() : Vector_c();
        const double run = std::hypot(way.x, way.y), rise = std::abs(way.z);
        return isUpright ? rise > least && run < 1 : run > least && rise < 1;
    };
    return isLong(part, false, shortest) && isLong(post, true, storey) &&
           std::ranges::none_of(objectsOf(KIND_ASSEMBLY, assembly),
                                [&](int id) { return id != post && model().Get<db_part_s>(id) && isLong(id, true, shortest); });
}

}  // namespace

bool isWhole(const drView_s& view, int part) {
    geometry::Extrema_c own;
    if (!extentIn(view, part, own)) return false;
    return std::ranges::all_of(
        std::array{X, Y}, [&](Axis_t axis) { return own.min.*axis > view.box.min.*axis - 1 && own.max.*axis < view.box.max.*axis + 1; });
}

// Those of the group by which the building is set out. Fittings are measured where the group has nothing else.
std::vector<int> partsOfGroup(const drView_s& view, const std::string& rules) {
    std::vector<int> parts;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
        if (const auto* part = state().current->store.Get<drPart_s>(id);
            part && part->kind == GR_K_PART && !part->neighbour && !part->hidden && callbacks().PassesFilter(rules, part->model))
            parts.push_back(part->model);
    const bool isOfAnchors = state().current->Properties().views.IsAnchorPlanDrawing;
    const auto anchored = isOfAnchors ? columnsOnAnchors(view) : std::map<int, Feature_s>();  // each post of a welded frame
    const bool isElevation = !isFromAbove(view);
    const auto isFitted = [&](int part) { return !anchored.contains(part) && isFitting(part) && !(isElevation && isRailOnPost(part)); };
    if (!std::ranges::all_of(parts, isFitted)) std::erase_if(parts, isFitted);
    return parts;
}

bool isFooting(int id) { return isAnyFooting(familyOf(id)) && state().modelLibrary->IsConcrete(id); }

bool isCastInPlace(int id) {
    constexpr int castInPlace = 1;
    const auto* part = model().Get<db_part_s>(id);
    return part && part->castUnitType == castInPlace && state().modelLibrary->IsConcrete(id);
}

bool hasOffset(int id) {
    const auto* part = model().Get<db_part_s>(id);
    return part && (part->place.planeOffset != 0 || part->place.depthOffset != 0 || part->place.d1 != std::array<double, 3>());
}

bool isFromSide(const drView_s& view) { return geometry::Normalised(view.system.yPoint - view.system.origin).z > 0.99; }

bool isLevelSlab(const drView_s& view, int part) {
    if (!state().modelLibrary->IsConcrete(part) || !state().modelLibrary->IsContourPlate(part)) return false;
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<db_corner_s> corners = state().modelLibrary->GetContour(part);
    return std::ranges::all_of(corners, [&](const db_corner_s& corner) { return std::abs(corner.p.y - corners[0].p.y) < 1; });
}

bool isSlabSeenFlat(const drView_s& view, int part) {
    geometry::Extrema_c box;
    if (!state().modelLibrary->IsConcrete(part) || !extentIn(view, part, box)) return false;
    const Vector_c size = box.max - box.min;
    return 2 * size.z < std::min(size.x, size.y);
}

}  // namespace drawings
