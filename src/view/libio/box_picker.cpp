/*
 * Finds the objects whose boxes lie under a pick area and orders them by how likely they are
 * meant. The area is given in the display system of the view, while the search for candidates
 * needs global boxes, so objectsBehind first gathers more than enough along the line of sight.
 * io_find_hits then measures each candidate again in display coordinates, drops what is too far
 * away or outside the view's depth, and sorts the rest by rank.
 */
#include "view/libio/box_picker.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <tuple>

#include "base/model_library.h"
#include "fundora/search_tree.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "view/selection/object_kinds.h"
#include "view/table/view_table.h"

namespace {

using geometry::Extrema_c;

// The choice of search tree is shared state, so the one that was current is put back.
Extrema_c extentsOfModel() {
    const int before = srchGetCurrentSearchTree();
    srchSetCurrentSearchTree(1);
    Extrema_c extents;
    gettreeminmax(extents);
    srchSetCurrentSearchTree(before);
    return extents;
}

// Along the line of sight. Where that runs askew, one box around it would hold most of the model: it is searched piece by piece.
std::set<int> objectsBehind(Extrema_c area, const geoTransformation_t& display, unsigned kinds) {
    constexpr double shortestPiece = 2000, mostPieces = 200;
    const Extrema_c extents = extentsOfModel();
    if (extents.IsEmpty()) return {};
    const Extrema_c seen = geometry::TransformBox(display.toLocal, extents);
    const Vector_c sight = geometry::TransformDirection(display.toGlobal, {0, 0, 1});
    // The largest component of the sight reaches 1 only along a global axis. At 45 degrees it is
    // about 0.71, and the search is split.
    const bool isAskew = std::max({std::abs(sight.x), std::abs(sight.y), std::abs(sight.z)}) < 1 - 1e-9;
    const double depth = seen.max.z - seen.min.z;
    // Pieces are no shorter than the area is wide. A depth of 50000 with an area 100 wide gives 25
    // pieces of 2000; a depth of 1000000 would give 500 and is held at 200 pieces of 5000.
    const double length = std::max({shortestPiece, area.max.x - area.min.x, area.max.y - area.min.y});
    const int pieces = isAskew ? static_cast<int>(std::clamp(depth / length, 1.0, mostPieces)) : 1;
    std::set<int> ids;
    for (int piece = 0; piece < pieces; ++piece) {
        // Neighbouring pieces overlap by 2, so nothing on a border is lost, and the set keeps an
        // object found twice only once.
        area.min.z = seen.min.z + depth * piece / pieces - 1;
        area.max.z = seen.min.z + depth * (piece + 1) / pieces + 1;
        for (const int id : models().ObjectsInBox(geometry::TransformBox(display.toGlobal, area), kinds)) ids.insert(id);
    }
    return ids;
}

bool isDefinitionPoint(int id) {  // of another object: never drawn
    constexpr int drawn = 1;
    int kind = 0, subKind = 0;
    return models().GetKind(id, kind, subKind) && kind == DB_POINT && subKind != drawn;
}

class ViewDepth_c {  // a view shows nothing that lies altogether above or below it
public:
    // A view whose plane or range can't be read has no limits, and everything reaches it.
    explicit ViewDepth_c(int view) : isLimited(applGetViewTransformation(view, plane) && applGetViewRange(view, up, down)) {}
    bool Reaches(int id) const {
        // Depth is measured along the normal of the view plane, so this system takes the place of
        // the caller's display system for the moment.
        const geometry::SystemScope system(plane);
        Extrema_c box;
        return !isLimited || (models().GetExtrema(id, 2, box) && box.min.z <= up && box.max.z >= -down);
    }

private:
    geoTransformation_t plane;
    double up = 0, down = 0;
    // Must stay the last member: its initialiser fills the three above, and their own defaults
    // would otherwise overwrite the values.
    bool isLimited;
};

drSelected_s gridLineOf(int plane) {  // the plane itself when it belongs to no grid
    for (const int grid : models().GetRelated(plane, DB_RASTER))
        for (int line = 1; models().HasSubObject(grid, line); ++line)
            if (models().GetSubObject(grid, line) == plane) return {grid, line, sel_get_object_select_type(grid)};
    return {plane, 0, sel_get_object_select_type(plane)};
}

// In x and y only, and 0 where the boxes touch or overlap. Boxes 30 apart in x and 40 in y have a
// gap of 50.
double gapBetween(const Extrema_c& a, const Extrema_c& b) {
    return std::hypot(std::max({0.0, a.min.x - b.max.x, b.min.x - a.max.x}), std::max({0.0, a.min.y - b.max.y, b.min.y - a.max.y}));
}

bool liesInside(const Extrema_c& box, const Extrema_c& area) {
    return box.min.x >= area.min.x && box.max.x <= area.max.x && box.min.y >= area.min.y && box.max.y <= area.max.y;
}

struct Hit_s {
    drSelected_s object;
    std::tuple<bool, double, double> rank;
};

}  // namespace

drSelection_t io_find_hits(int view, const ioPickArea_t& pick) {
    geoTransformation_t display;
    unsigned shownKinds = 0;
    if (!applGetViewDisplayTransformation(view, display) || !applGetViewFlags(view, shownKinds) || !shownKinds) return {};
    Extrema_c area;
    area.Add(Vector_c{pick.x1, pick.y1, 0});
    area.Add(Vector_c{pick.x2, pick.y2, 0});
    Extrema_c reach = area;
    reach.Grow(pick.tolerance);
    const std::set<int> candidates = objectsBehind(reach, display, shownKinds);
    const ViewDepth_c depth(view);

    const geometry::SystemScope system(display);
    std::vector<Hit_s> hits;
    for (const int id : candidates) {
        const int type = sel_get_object_select_type(id);
        Extrema_c box;
        if (!type || isDefinitionPoint(id) || !models().GetExtrema(id, 2, box)) continue;
        const double gap = gapBetween(box, area), size = (box.max.x - box.min.x) * (box.max.y - box.min.y);
        if (pick.wholeObjects ? !liesInside(box, area) : gap > pick.tolerance) continue;
        // Grid planes are taken without asking for the depth.
        if (sel_is_grid_plane(id))
            hits.push_back({gridLineOf(id), {true, gap, 0}});
        else if (depth.Reaches(id))  // nobody meets a point or a line exactly
            hits.push_back({{id, 0, type}, {false, size < 1 ? 0 : gap, size < 1 ? gap : pick.tolerance + size}});
    }
    // Equal ranks stay in the order of the set, by ascending id, so the same pick gives the same
    // order.
    std::ranges::stable_sort(hits, {}, &Hit_s::rank);
    drSelection_t objects;
    for (const Hit_s& hit : hits) objects.push_back(hit.object);
    return objects;
}
