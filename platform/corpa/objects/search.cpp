/*
 * Gives the box of one object in the system that the mode asks for, and the ids of the objects
 * that a global box meets. A box comes from the solid where mode 0 finds one, else from the points
 * of the hull, turned into the wanted system one by one before they are added.
 */
#include "corpa/objects/search.h"

#include <algorithm>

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
    // Emptied only after the last return of false, since Add widens what the box already holds.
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

}  // namespace model
