/*
 * Finds end plates that lean in two directions against their steel member, and recognises the
 * sections that look squarely at such a plate. Both functions compare unit directions in the
 * system of a view: slantingPlatesAmong takes the normals of plates in the front view,
 * slantingPlateIn the way of the member in the section.
 */
#include "plana/making/slanting_plates.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/along_arc.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// Shares of a unit vector: below 0.005, about 0.3 degrees, it doesn't lean that way; below 0.5 it
// is more than 60 degrees off the axis.
constexpr double askew = 0.005, flattest = 0.5;

std::optional<Vector_c> wayOf(int member, const drCoordinateSystem_s& axes) {  // none: it is bent, or no steel
    if (!model().Get<db_part_s>(member) || state().modelLibrary->IsConcrete(member) || isAlongArc(member)) return {};
    const geometry::SystemScope scope(systemOf(axes));
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(member);
    return line.size() == 2 ? std::optional(geometry::Normalised(line[1] - line[0])) : std::nullopt;
}

}  // namespace

std::vector<int> slantingPlatesAmong(const std::vector<int>& parts, const drCoordinateSystem_s& front) {
    geometry::Extrema_c main;
    std::vector<int> plates;
    if (parts.empty() || !wayOf(parts.front(), front) || !extentIn(front, parts.front(), main)) return plates;
    for (const int part : parts) {
        geometry::Extrema_c own;
        const auto normal = part == parts.front() ? std::nullopt : normalOf(part, front);
        // Both y and z must have a share. A normal of (0.98, 0.17, 0) leans one way only and is
        // passed over.
        if (!normal || std::abs(normal->x) < flattest || std::min(std::abs(normal->y), std::abs(normal->z)) < askew) continue;
        // The plate must reach to within 1 of either end of the main part along x, or beyond it.
        // Plates in between don't count.
        if (extentIn(front, part, own) && (own.min.x < main.min.x + 1 || own.max.x > main.max.x - 1)) plates.push_back(part);
    }
    return plates;
}

int slantingPlateIn(const drView_s& section) {
    if (!isSection(section) || !section.part_id || !section.curve.empty()) return 0;
    const auto way = wayOf(mainPartOf(section.part_id), section.system);
    if (!way || std::abs(way->z) < flattest || std::min(std::abs(way->x), std::abs(way->y)) < askew) return 0;
    const std::vector<int> parts = partsIn(section);
    // The normal may be about a quarter of a degree off the line of sight, no more. If the member
    // was turned since, no part passes, and the answer is lostPlate and not 0.
    const auto isSquare = [&section](int part) {
        constexpr double square = 0.99999;
        const auto normal = normalOf(part, section.system);
        return normal && std::abs(normal->z) > square;
    };
    const auto plate = std::ranges::find_if(parts, isSquare);
    return plate == parts.end() ? lostPlate : *plate;
}

}  // namespace drawings
