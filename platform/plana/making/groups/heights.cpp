// How high floors, footings and walls lie in elevations and sections.

#include "plana/making/groups/places.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "plana/making/family.h"
#include "plana/making/groups/points.h"
#include "plana/state.h"

namespace drawings {

namespace {

// A plinth or parapet ends in the open: no floor, nor the next wall, tells how high.
bool endsInTheOpen(int wallPart) {
    constexpr double joint = 100;
    const geometry::SystemScope global{geoTransformation_t()};
    geometry::Extrema_c above;
    if (!extentIn({{}, {1, 0, 0}, {0, 1, 0}}, wallPart, above)) return false;
    above.min.z = above.max.z + 1;
    above.max.z += joint;
    return std::ranges::none_of(state().modelLibrary->ObjectsInBox(above),
                                [&](int id) { return id != wallPart && state().modelLibrary->IsConcrete(id); });
}

}  // namespace

std::optional<PartLevels_s> levelsOf(const drView_s& view, int part, const Vector_c& up) {
    constexpr int lowerLeft = 1, lowerRight = 2, upperRight = 3, upperLeft = 4;
    geometry::Extrema_c box;
    if (!isFromSide(view) || !extentIn(view, part, box)) return {};
    const bool isRight = up.x > 0;
    const double x = isRight ? box.max.x : box.min.x;
    return PartLevels_s{{part, isRight ? lowerRight : lowerLeft, {x, box.min.y, 0}},
                        {part, isRight ? upperRight : upperLeft, {x, box.max.y, 0}}};
}

// The top of floors, and their underside where a level of the grid lies in them; of footings and `formwork` both.
void addFaces(std::vector<Feature_s>& places, const drView_s& view, int part, const std::vector<Feature_s>& grid, const Vector_c& up,
              bool formwork) {
    const auto levels = isLevelSlab(view, part) || isFooting(part) ? levelsOf(view, part, up) : std::nullopt;
    if (!levels) return;
    places.push_back(levels->top);
    const auto isInIt = [&](const Feature_s& line) { return levels->Enclose(line.point); };
    if (isFooting(part) || formwork || std::ranges::any_of(grid, isInIt)) places.push_back(levels->underside);
}

void addFreeTop(std::vector<Feature_s>& places, const drView_s& view, int part, const Vector_c& up) {
    const auto* record = model().Get<db_part_s>(part);
    const bool isWall = record && familyOf(*record) == Family_e::Wall && state().modelLibrary->IsConcrete(part);
    if (const auto levels = isWall ? levelsOf(view, part, up) : std::nullopt; levels && endsInTheOpen(part)) places.push_back(levels->top);
}

// A chain that tells both faces of a floor passes over the level that lies in it.
bool isInToldFloor(const Feature_s& level, const drView_s& view, const std::vector<Feature_s>& points, const Vector_c& up) {
    return std::ranges::any_of(points, [&](const Feature_s& f) {
        const auto levels = isLevelSlab(view, f.object) ? levelsOf(view, f.object, up) : std::nullopt;
        return levels && levels->underside.word == f.word && levels->Enclose(level.point);
    });
}

}  // namespace drawings
