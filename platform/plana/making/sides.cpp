#include "plana/making/sides.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <string>

#include "corpa/model/model.h"
#include "geometry/matrix_math.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

constexpr int edges = 4;  // of the outline of a wall

int placeOfSide(const std::string& name) {  // "s2", and "s2_3" in the third leg of a wall that goes round corners
    const int edge = std::atoi(name.c_str() + 1);
    const size_t leg = name.find('_');
    return leg == std::string::npos ? edge : edge - 1 + edges * (std::atoi(name.c_str() + leg + 1) - 1);
}

}  // namespace

std::vector<Feature_s> sidesOf(int part, const drView_s& view) {
    const solids::Solid_t solid = plainSolid(part);
    if (!solid) return {};
    const geoTransformation_t system = systemOf(view.system);
    std::map<int, geometry::Extrema_c> faces;  // by the edge of the outline that they run along
    for (const solids::Loop_s& loop : solid->loops)
        if (const solids::Face_s& face = solid->faces[loop.face]; face.name.starts_with('s') && !face.surface)
            for (const int vertex : loop.vertices)
                faces[placeOfSide(face.name)].Add(geometry::TransformPoint(system.toLocal, solid->vertices[vertex]));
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

std::vector<Leg_s> legsOf(int part, const drView_s& view) {
    geometry::Extrema_c whole;
    if (!extentIn(view, part, whole)) return {};
    if (!state().modelLibrary->IsPolybeam(part) || !state().modelLibrary->IsConcrete(part)) return {{whole, {}}};
    std::map<int, Leg_s> legs;
    for (const Feature_s& end : sidesOf(part, view)) {
        Leg_s& leg = legs[(end.word - FIRST_SIDE) / 2 / edges];
        leg.sides.push_back(end);
        for (const double z : {whole.min.z, whole.max.z}) leg.box.Add(Vector_c{end.point.x, end.point.y, z});
    }
    std::vector<Leg_s> list;
    for (const auto& [number, leg] : legs) list.push_back(leg);
    return list;
}

}  // namespace drawings
