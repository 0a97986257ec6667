/*
 * Lists the bodies that an export writes, reads their records and finds the box of a part alone.
 * Attached pieces become entries of their own, so the mode and the box of a part have to leave
 * them out.
 */
#include "exchange/api/bodies.h"

#include <algorithm>

#include "base/model_library.h"
#include "corpa/objects/place.h"
#include "exchange/api/outcome.h"
#include "voluma/query_interface.h"

std::vector<int> qzWithAttached(const std::vector<int>& objects) {
    std::vector<int> bodies, attached;
    for (const int object : objects) {
        if (models().dbGetObjectType(object) == DB_ADDMATERIAL) continue;  // it comes with its part
        size_t next = bodies.size();
        // The list grows while it is walked, which also finds what is attached to attached pieces:
        // with 2 and 3 on part 1, and 4 on 2, the order is 1, 2, 3, 4.
        for (bodies.push_back(object); next < bodies.size(); ++next)
            for (const int id : models().GetChildren(bodies[next], DB_ADDMATERIAL)) {
                bodies.push_back(id);
                attached.push_back(id);
            }
    }
    qzWarnOf("attached parts that are exported as parts of their own", attached);
    return bodies;
}

bool qzReadBody(int id, db_part_s& part) {
    const int type = models().dbGetObjectType(id);
    return (type == DB_PART || type == DB_ADDMATERIAL) && models().ReadObjectRecord(id, type, part);
}

bool qzIsCutPlate(const db_part_s& part, bool alsoByParts) {
    const auto has = [&](int type) { return !models().GetChildren(part.id, type).empty(); };
    return model::objects::isPlate(part) && (has(DB_CUT) || (alsoByParts && has(DB_ANTIMATERIAL)));
}

unsigned qzModeOfBody(int part) {
    const unsigned mode = solids::GetSolidMode();
    return models().GetChildren(part, DB_ADDMATERIAL).empty() ? mode : mode & ~solids::ModeCutParts;
}

bool qzFindExtentOfBody(int part, geometry::Extrema_c& extent) {
    if (!models().GetExtrema(part, 0, extent)) return false;
    const solids::SolidMode mode(qzModeOfBody(part));
    geometry::Extrema_c bare;
    // The first box was taken before the mode changed, this one under it. If the second can't be
    // had, the first stands; x from 0 to 10 and from 2 to 12 gives 2 to 10.
    if (!(solids::GetSolidMode() & solids::ModeCutParts) && models().GetExtrema(part, 0, bare)) {
        // Other parts may cut it, and attached ones stand out of it: its own body lies in both boxes.
        const Vector_c &low = extent.min, &high = extent.max;
        extent.min = {std::max(low.x, bare.min.x), std::max(low.y, bare.min.y), std::max(low.z, bare.min.z)};
        extent.max = {std::min(high.x, bare.max.x), std::min(high.y, bare.max.y), std::min(high.z, bare.max.z)};
    }
    return true;
}
