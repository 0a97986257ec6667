// Views of round and of bent members.

#include "plana/anchoring/members.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/place.h"
#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

void carryViews(DrawingDb_c& db, const std::vector<int>& ids, const drCoordinateSystem_s& before, const drCoordinateSystem_s& after) {
    const geoTransformation_t from = systemOf(before), to = systemOf(after);
    for (const int id : ids) {
        drView_s view = *db.ViewById(id);
        for (drCoordinateSystem_s* system : {&view.system, &view.display_system})
            for (Vector_c* p : {&system->origin, &system->xPoint, &system->yPoint})
                *p = geometry::TransformPoint(to.toGlobal, geometry::TransformPoint(from.toLocal, *p));
        db.store.Update(view);
    }
}

// Views of a round member lie square to its slots and lugs, as they do in a new drawing.
void squareViews(DrawingDb_c& db, int object, const std::vector<int>& ids, const drViews_s& settings) {
    const auto front = std::ranges::find(ids, int(GR_V_FRONT), [&db](int id) { return int(db.ViewById(id)->view_type); });
    if (front == ids.end()) return;
    const drCoordinateSystem_s was = db.ViewById(*front)->system, now = squareToJoints(object, was, settings);
    if (geometry::Distance(was.yPoint, now.yPoint) < 1e-7) return;
    carryViews(db, ids, was, now);
}

// Assemblies about a steel member that is bent in plan lie on its longest leg: how far that is turned from the first one, seen from above.
std::optional<double> turnOfLongestLeg(int object, const drCoordinateSystem_s& own) {
    const auto* const part = model().Get<db_part_s>(mainPartOf(object));
    if (!part || part->id == object || !model::objects::isPolybeam(*part) || state().modelLibrary->IsConcrete(part->id)) return {};
    const Vector_c first = own.xPoint - own.origin;
    Vector_c x = first, y = own.yPoint - own.origin, z = geometry::Cross(x, y);
    model::objects::LayOnLongestLeg(*part, x, y, z);
    return std::atan2(geometry::Cross(first, x).z, geometry::Dot(first, x));
}

drCoordinateSystem_s turnedFromAbove(drCoordinateSystem_s system, double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    for (Vector_c* const p : {&system.xPoint, &system.yPoint}) {
        const Vector_c way = *p - system.origin;
        *p = system.origin + Vector_c{c * way.x - s * way.y, s * way.x + c * way.y, way.z};
    }
    return system;
}

}  // namespace drawings
