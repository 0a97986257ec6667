/*
 * Replaces a stretch of a plate's outline or of a polybeam's line. The record is read, new points
 * for a plate are moved into its plane, and the corners to keep are joined with them. A plate's
 * result is checked before the record is written, so a refusal up to there leaves the object as it
 * was.
 */
#include "model/operations/polygon_shape.h"

#include <algorithm>
#include <memory>

#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "model/copy_move/bars_in_openings.h"

using Corners_t = std::vector<db_corner_s>;

static Corners_t cornersOf(std::vector<Vector_c> points, const Corners_t& old, bool isFlat) {
    if (isFlat) {  // into the plane of the plate
        Vector_c normal;
        // A fan of triangles from the first corner, summed: corners in one line add zero, and a
        // hollow outline still gives the right direction.
        for (size_t i = 2; i < old.size(); ++i) normal += geometry::Cross(old[i - 1].p - old[0].p, old[i].p - old[0].p);
        normal = geometry::Normalised(normal);
        for (Vector_c& p : points) p -= normal * geometry::Dot(p - old[0].p, normal);
    }
    Corners_t corners;
    for (const Vector_c& p : points) corners.push_back({.p = p});
    return corners;
}

int cmdModifyPolygonShape(const std::vector<Vector_c>& points, int object, int first, int last, int side) {
    model::Model_i& library = *model::Model_i::Get();
    const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
    db_part_s part;
    part.id = object;
    if (!records->Read(part)) return 0;
    const Corners_t& old = part.contour;
    const int count = static_cast<int>(old.size());
    const auto isCorner = [&](int number) { return number >= 1 && number <= count; };
    if (first == last || !isCorner(first) || !isCorner(last) || !isCorner(side)) return 0;

    const bool isClosed = library.IsContourPlate(object);
    Corners_t fresh = cornersOf(points, old, isClosed);
    // Puts the corners in ascending order; points that led from 5 to 2 then lead from 2 to 5.
    if (first > last) {
        std::swap(first, last);
        std::ranges::reverse(fresh);
    }
    const bool isEnd = side == first || side == last;
    // In a plate of six, 2 to 4 with side 3 replaces corner 3; with side 6 it keeps 2, 3 and 4.
    // Corners 1 and 6 are neighbours across the closing edge: with side 1 all six stay and the new
    // points follow them.
    const bool isOuterSide = isClosed && (side < first || side > last || (isEnd && last - first > 1));
    Corners_t corners;
    if (!isOuterSide) {
        corners.assign(old.begin(), old.begin() + first);
        corners.insert(corners.end(), fresh.begin(), fresh.end());
        corners.insert(corners.end(), old.begin() + last - 1, old.end());
    } else {  // what lies between stays, and the new points lead back from the last corner to the first
        corners.assign(old.begin() + first - 1, old.begin() + last);
        corners.insert(corners.end(), fresh.rbegin(), fresh.rend());
    }
    std::vector<Vector_c> outline;
    for (const db_corner_s& corner : corners) outline.push_back(corner.p);
    bool isClockwise;
    if (isClosed && !library.CheckContour(outline, isClockwise)) return 0;
    // Made while the old contour is still stored, and told only once the update has succeeded.
    const cmdBarsOfParts_c bars(Ids_t{object});
    part.contour = std::move(corners);
    if (!records->Update(part)) return 0;
    bars.Tell();
    return 1;
}
