/*
 * Finds plates of equal mark that rise step by step along a bent main part. They are grouped by
 * mark, and a group is taken as a whole or not at all, by the places and heights of its lower box
 * corners in the front system.
 */
#include "plana/making/climbing.h"

#include <cmath>
#include <map>
#include <string>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/state.h"

namespace drawings {

std::set<int> climbingAmong(const std::vector<int>& objects, const drCoordinateSystem_s& front) {
    const auto* main = objects.empty() ? nullptr : model().Get<db_part_s>(objects.front());
    if (!main || main->contour.size() < 3 || state().modelLibrary->IsContourPlate(main->id)) return {};
    struct Row_s {
        std::set<int> plates;
        std::set<long> places, heights;
    };
    std::map<std::string, Row_s> rows;  // by mark
    for (const int plate : objects) {
        const std::string mark = all().GetPositionText(plate, 2);
        geometry::Extrema_c box;
        if (plate == main->id || mark.empty() || !normalOf(plate, front) || !extentIn(front, plate, box)) continue;
        Row_s& row = rows[mark];
        row.plates.insert(plate);
        row.places.insert(std::lround(box.min.x));
        row.heights.insert(std::lround(box.min.y));
    }
    std::set<int> climbing;
    constexpr size_t fewest = 3;
    for (const auto& [mark, row] : rows)
        if (row.places.size() >= fewest && row.heights.size() == row.places.size()) climbing.insert(row.plates.begin(), row.plates.end());
    return climbing;
}

}  // namespace drawings
