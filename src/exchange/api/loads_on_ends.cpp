/*
 * Lets corners of loads follow the ends of parts. The constructor notes, for each corner, the part
 * ends near it, so it has to run before the parts change; Follow runs afterwards, compares the
 * noted positions with those of now and moves the corners.
 */
#include "exchange/api/loads_on_ends.h"

#include <algorithm>
#include <cmath>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "geometry/geo_extrema.h"
#include "geometry/vector_math.h"

using model::store::Db;

qzLoadsOnEnds_c::qzLoadsOnEnds_c() {
    constexpr double near = 100, upright = 0.7;
    const auto endsAt = [](const Vector_c& at) {
        geometry::Extrema_c box;
        // The box is only a coarse search; the distance below decides, as its corners reach
        // further than 100.
        for (const double away : {-near, near}) box.Add(at + Vector_c{away, away, away});
        std::vector<End_s> level, all;
        for (const int id : models().ObjectsInBox(box)) {
            const auto* const part = Db().Get<db_part_s>(id);
            const auto* const start = part ? Db().Get<db_point_s>(part->start) : nullptr;
            const auto* const end = part ? Db().Get<db_point_s>(part->end) : nullptr;
            if (!start || !end) continue;
            for (const db_point_s* const one : {start, end}) {
                if (geometry::Distance(one->p, at) > near) continue;
                all.push_back({one->id, one->p});
                // The z of a unit vector: below 0.7 the part rises by less than about 44 degrees.
                // If such a part ends here, steeper ones are ignored.
                if (std::abs(geometry::Normalised(end->p - start->p).z) < upright) level.push_back(all.back());
            }
        }
        return level.empty() ? all : level;  // columns follow their girders later
    };
    for (const int type : {DB_POINT_LOAD, DB_LINE_LOAD, DB_AREA_LOAD, DB_UNIFORM_LOAD, DB_TEMPERATURE_LOAD})
        for (const int id : Db().Ids(type)) {
            const std::vector<Vector_c>& points = Db().Get<db_load_s>(id)->points;
            for (size_t i = 0; i < points.size(); ++i)
                if (std::vector<End_s> ends = endsAt(points[i]); !ends.empty()) corners.push_back({id, i, points[i], std::move(ends)});
        }
}

void qzLoadsOnEnds_c::Follow() const {
    constexpr double same = 1;
    for (const Corner_s& corner : corners) {
        const auto wayOf = [](const End_s& end) {
            const auto* const now = Db().Get<db_point_s>(end.point);
            return now ? now->p - end.at : Vector_c();
        };
        const Vector_c way = wayOf(corner.ends.front());
        const auto isSame = [&](const End_s& end) { return geometry::Distance(wayOf(end), way) < same; };
        // Read anew for each corner: an earlier corner of the same load may just have been
        // updated, and an older copy would undo that.
        const auto* const load = Db().Get<db_load_s>(corner.load);
        // A corner that no longer lies exactly where it was noted has been moved already and
        // stays, so a second Follow doesn't move it twice.
        const bool stands = load && corner.place < load->points.size() && load->points[corner.place] == corner.at;
        // One end that went another way, or not at all, holds the corner in place.
        if (!stands || geometry::Length(way) < same || !std::ranges::all_of(corner.ends, isSame)) continue;
        db_load_s changed = *load;
        changed.points[corner.place] += way;
        Db().Update(changed);
    }
}
