/*
 * Looks up stored records by id and tells what kind of part they are, with null or a given
 * fallback for an id that isn't found.
 */
#include "corpa/objects/access.h"

#include "corpa/records/common_part.h"
#include "corpa/records/part.h"
#include "indexa/catalogs.h"

namespace model::objects {

const db_object_s* common(int id) {
    const store::Object_s* row = find(id);
    return row ? CommonPart(row->record.get()) : nullptr;
}

std::vector<Vector_c> pointsOf(const std::vector<db_corner_s>& contour) {
    std::vector<Vector_c> points;
    for (const db_corner_s& corner : contour) points.push_back(corner.p);
    return points;
}

Vector_c pointAt(int point, const Vector_c& otherwise) {
    const db_point_s* found = read<db_point_s>(point);
    return found ? found->p : otherwise;
}

bool isPart(int type) { return type == DB_PART || type == DB_ANTIMATERIAL || type == DB_ADDMATERIAL || type == DB_WELD_CUT; }

bool isConcretePart(const db_part_s& part) {
    // Cuts off the last digit, so that 47 counts as 40 and 115 as 110. Only kinds outside these
    // families need the catalog, and a material it doesn't know isn't concrete.
    const int family = part.kind / 10 * 10;
    if ((family >= 30 && family <= 80) || family == 110) return true;
    int type = 0;
    return catalogs::MaterialCatalog_i::Get()->GetMaterialType(part.material, type) && type == 2;
}

}  // namespace model::objects
