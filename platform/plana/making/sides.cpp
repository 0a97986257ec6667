#include "plana/making/sides.h"

#include <algorithm>
#include <cstdlib>
#include <map>

#include "geometry/matrix_math.h"
#include "plana/making/shapes.h"
#include "plana/view_map.h"

namespace drawings {

std::vector<Feature_s> sidesOf(int part, const drView_s& view) {
    const solids::Solid_t solid = plainSolid(part);
    if (!solid) return {};
    const geoTransformation_t system = systemOf(view.system);
    std::map<int, geometry::Extrema_c> faces;  // by the edge of the outline that they run along
    for (const solids::Loop_s& loop : solid->loops)
        if (const solids::Face_s& face = solid->faces[loop.face]; face.name.starts_with('s') && !face.surface)
            for (const int vertex : loop.vertices)
                faces[std::atoi(face.name.c_str() + 1)].Add(geometry::TransformPoint(system.toLocal, solid->vertices[vertex]));
    std::vector<Feature_s> sides;
    constexpr double thin = 0.05;
    for (const auto& [edge, box] : faces) {
        const Vector_c size = box.max - box.min;
        const int word = FIRST_SIDE + 2 * edge;
        if (std::min(size.x, size.y) > thin || !isOfSide(word + 1)) continue;
        sides.push_back({part, word, {box.min.x, box.min.y, 0}});
        sides.push_back({part, word + 1, {box.max.x, box.max.y, 0}});
    }
    return sides;
}

}  // namespace drawings
