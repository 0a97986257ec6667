/*
 * Writes other points or another up vector into parts and loads for as long as a TrialPlaces_c
 * lives. Put goes by the kind of record: a load, a part with a contour, or a straight part.
 */
#include "corpa/objects/trial_places.h"

#include <utility>

#include "corpa/objects/access.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"

namespace model::objects {

TrialPlaces_c::TrialPlaces_c() : whole(db().Journal()) {}

void TrialPlaces_c::Put(int id, const std::vector<Vector_c>& points) {
    if (const db_load_s* const load = read<db_load_s>(id)) {
        db_load_s changed = *load;
        changed.points = points;
        db().Update(changed);
    } else if (db_part_s part = *read<db_part_s>(id); part.contour.size() > 1) {
        for (size_t i = 0; i < points.size(); ++i) part.contour[i].p = points[i];
        db().Update(part);
    } else {
        // The ends are records of their own, so whatever else refers to them sees them moved, too.
        for (const auto& [end, p] : {std::pair(part.start, points.front()), std::pair(part.end, points.back())}) {
            db_point_s point = *read<db_point_s>(end);
            point.p = p;
            db().Update(point);
        }
    }
}

void TrialPlaces_c::Turn(int id, const Vector_c& up) {
    db_part_s part = *read<db_part_s>(id);
    part.up = up;
    db().Update(part);
}

}  // namespace model::objects
