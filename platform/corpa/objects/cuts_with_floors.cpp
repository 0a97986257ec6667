#include "corpa/objects/cuts_with_floors.h"

#include <algorithm>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"

namespace model::objects {

namespace {

bool isSameCorner(const db_corner_s& a, const db_corner_s& b) { return geometry::Distance(a.p, b.p) < PointTolerance; }

bool isCopyOf(const db_part_s& cut, const db_part_s& floor) {
    return cut.profile == floor.profile && cut.place.depth == floor.place.depth &&
           std::ranges::equal(cut.contour, floor.contour, isSameCorner);
}

}  // namespace

CutsWithFloors_c::CutsWithFloors_c() {
    for (const int id : db().Ids(DB_ANTIMATERIAL)) {
        const db_part_s& cut = *read<db_part_s>(id);
        if (!isPlate(cut) || find(id)->father) continue;
        for (const int other : Model_i::Get()->ObjectsInBox(BoxOf(id))) {
            const db_part_s* const floor = typeOf(other) == DB_PART ? read<db_part_s>(other) : nullptr;
            if (!floor || !isPlate(*floor) || !isCopyOf(cut, *floor)) continue;
            cuts.emplace_back(id, other);
            break;
        }
    }
}

void CutsWithFloors_c::Follow() const {
    for (const auto& [id, other] : cuts) {
        const db_part_s *const cut = read<db_part_s>(id), *const floor = read<db_part_s>(other);
        if (!cut || !floor || isCopyOf(*cut, *floor)) continue;
        edit<db_part_s>(id, [contour = floor->contour](db_part_s& one) { one.contour = contour; });
    }
}

}  // namespace model::objects
