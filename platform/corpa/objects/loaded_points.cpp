/*
 * Turns the drawn points of a load into the places where it acts, with the force and moment at
 * each. CornersOfLoad completes an area, LoadedPoints builds on it and shortens lines, and
 * SizesOfLoad adds the magnitudes to those points.
 */
#include "corpa/objects/loaded_points.h"

#include <algorithm>

#include "geometry/vector_math.h"

namespace model::objects {

std::vector<Vector_c> CornersOfLoad(const db_load_s& load) {
    constexpr int triangle = 1003;
    std::vector<Vector_c> p = load.points;
    // Picks at (0, 0), (4000, 0) and (4000, 3000) give the fourth corner (0, 3000).
    if (load.type == DB_AREA_LOAD && p.size() == 3 && load.form != triangle) p.push_back(p[0] + p[2] - p[1]);
    return p;
}

std::vector<Vector_c> LoadedPoints(const db_load_s& load) {
    std::vector<Vector_c> p = CornersOfLoad(load);
    if (load.type != DB_LINE_LOAD || p.size() < 2) return p;
    const double length = geometry::Distance(p[0], p[1]), from = load.distances[0], to = length - load.distances[1];
    const Vector_c along = geometry::Normalised(p[1] - p[0]);
    // A line of 5000 with distances 500 and 1000 is loaded from 500 to 4000. Distances that meet
    // or overlap leave no points.
    return from < to ? std::vector{p[0] + along * from, p[0] + along * to} : std::vector<Vector_c>();
}

std::vector<LoadedPoint_s> SizesOfLoad(const db_load_s& load) {
    const std::vector<Vector_c> points = LoadedPoints(load);
    std::vector<LoadedPoint_s> sizes;
    for (const Vector_c& p : points) {
        const size_t corner = load.type == DB_UNIFORM_LOAD ? 0 : std::min<size_t>(sizes.size(), 3);
        sizes.push_back({p, load.magnitudes[corner], load.type == DB_POINT_LOAD ? load.moment : Vector_c()});
    }
    if (load.type != DB_LINE_LOAD || sizes.size() != 2) return sizes;
    const Vector_c along = geometry::Normalised(points[1] - points[0]);  // torsion turns about it
    sizes[0].moment = along * load.moment.x;
    sizes[1].moment = along * load.moment2.x;
    if (constexpr int roof = 1004; load.form == roof) {
        const Vector_c middle = load.magnitudes[1];
        // Both ends of a roof get the first magnitude and the middle gets the second, which the
        // loop had given to the far end.
        sizes[1].force = load.magnitudes[0];
        sizes.push_back({(points[0] + points[1]) / 2, middle, {}});
    }
    return sizes;
}

}  // namespace model::objects
