#include "corpa/objects/search.h"

#include <algorithm>
#include <cmath>

#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "fundora/search_tree.h"
#include "geometry/current_system.h"
#include "voluma/form.h"

namespace model {

using namespace objects;

bool ObjectSearch_i::GetExtrema(int id, int mode, geometry::Extrema_c& box) {
    if (!find(id)) return false;
    if (mode == 0 && solids::GetObjectExtrema(id, box)) return true;
    const std::vector<Vector_c> points = mode >= 4 ? HullWithMembers(id) : HullOf(id);
    if (points.empty()) return false;
    geoTransformation_t system = geometry::Current();
    if (mode == 3 || mode == 5) system = {};
    if (mode >= 20 && !callbacks().GetViewTransformation(callbacks().GetCurrentWorld(), system)) system = geometry::Current();
    box = {};
    for (const Vector_c& p : points) box.Add(geometry::TransformPoint(system.toLocal, p));
    return true;
}

Ids_t ObjectSearch_i::ObjectsInBox(const geometry::Extrema_c& global, unsigned classMask) {
    const geometry::SystemScope system{geoTransformation_t()};  // the tree takes its boxes in the current one
    const int before = srchGetCurrentSearchTree();
    srchSetCurrentSearchTree(1);
    SearchCursor_t hits = srchStartSearch(int(classMask), global);
    if (before) srchSetCurrentSearchTree(before);
    return std::move(hits.ids);
}

bool ObjectSearch_i::BoxesOverlap(const OrientedBox_s& a, const OrientedBox_s& b) {
    // Two boxes are apart when they are apart along a face normal or along a direction square to an edge of each.
    const Vector_c between = b.centre - a.centre;
    const auto apart = [&](const Vector_c& axis) {
        if (geometry::Length(axis) < 1e-9) return false;
        double reach = 0;
        for (int i = 0; i < 3; ++i)
            reach += std::abs(geometry::Dot(a.axis[i], axis)) * a.half[i] + std::abs(geometry::Dot(b.axis[i], axis)) * b.half[i];
        return std::abs(geometry::Dot(between, axis)) > reach;
    };
    for (int i = 0; i < 3; ++i) {
        if (apart(a.axis[i]) || apart(b.axis[i])) return false;
        for (int j = 0; j < 3; ++j)
            if (apart(geometry::Cross(a.axis[i], b.axis[j]))) return false;
    }
    return true;
}

int ObjectSearch_i::FindObjectAt(Vector_c at, int) {  // the smallest one that has the point in its box
    const Vector_c p = geometry::ToGlobal(at);
    geometry::Extrema_c box;
    box.Add(p);
    box.Grow(1);
    int best = 0;
    double smallest = 0;
    for (const int id : ObjectsInBox(box)) {
        geometry::Extrema_c own;
        if (!GetExtrema(id, 3, own)) continue;
        const double size = geometry::Distance(own.min, own.max);
        if (!best || size < smallest) best = id, smallest = size;
    }
    return best;
}

}  // namespace model
