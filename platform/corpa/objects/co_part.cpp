/*
 * Creates and changes parts from two end points or from a contour of corners. SetPoints keeps the
 * ends in the object, in global coordinates, and hasPoints marks them as waiting until the record
 * is inserted or modified. SetContour writes straight into the record instead. GetPoints hides the
 * difference, and InsertRecord picks plate, polybeam, beam or a part attached to another from what
 * it finds.
 */
#include "corpa/objects/co_part.h"

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/co_visitor.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "geometry/current_system.h"
#include "voluma/query_interface.h"

using namespace model;
using namespace model::objects;

coPart_c::coPart_c(int type, int kind) {
    Record().type = type;
    Record().kind = kind;
}

bool coPart_c::Accept(coVisitor_c& visitor) { return visitor.VisitPart(this); }

bool coPart_c::SetPoints(const Vector_c& a, const Vector_c& b) {
    // Written as a negated comparison so that a NaN distance is refused too.
    if (!(geometry::Distance(a, b) >= PointTolerance)) return false;
    // Global, so that a change of work plane before Insert or Modify does not move the ends.
    points[0] = geometry::ToGlobal(a);
    points[1] = geometry::ToGlobal(b);
    return hasPoints = true;
}

bool coPart_c::GetPoints(Vector_c& a, Vector_c& b) const {
    const db_part_s& part = Record();
    // Waiting ends win over the contour, and the contour over the stored points.
    if (hasPoints) {
        a = geometry::ToLocal(points[0]);
        b = geometry::ToLocal(points[1]);
    } else if (part.contour.size() > 1) {
        a = part.contour.front().p;
        b = part.contour.back().p;
    } else if (read<db_point_s>(part.start) && read<db_point_s>(part.end)) {
        a = geometry::ToLocal(pointAt(part.start));
        b = geometry::ToLocal(pointAt(part.end));
    } else {
        return false;
    }
    return true;
}

bool coPart_c::SetContour(const std::vector<Vector_c>& corners) {
    if (corners.size() < 2 || corners.size() > 1000) return false;
    std::vector<db_corner_s>& contour = Record().contour;
    // Resizing keeps the corners in front with their chamfers: from 4 corners to 3 the first three
    // keep theirs.
    contour.resize(corners.size());
    for (size_t i = 0; i < corners.size(); ++i) contour[i].p = corners[i];
    return true;
}

std::vector<db_corner_s> coPart_c::GetContour() const { return Record().contour; }

int coPart_c::GetPartCode() const { return Record().kind; }

int coPart_c::GetGeometryClass() const {
    const db_part_s& part = Record();
    if (isItem(part)) return 5;
    // Must come before the contour test, or a plate with 4 corners would count as a polybeam.
    if (isPlate(part)) return 3;
    if (part.contour.size() > 1) return 2;
    return part.twin ? 4 : part.radius != 0;
}

bool coPart_c::IsConcrete() const { return isConcretePart(Record()); }

std::string coPart_c::GetText() const {
    std::string position;
    GetProperty("proNUMBERING_POSITION", position);
    return position.empty() ? Record().name : Record().name + " " + position;
}

int coPart_c::SetInput(int, const std::vector<Vector_c>& given) {
    // Two points are ends; any other number is a contour, so a single point is refused there.
    return given.size() == 2 ? SetPoints(given[0], given[1]) : SetContour(given);
}

int coPart_c::InsertRecord() {
    db_part_s& part = Record();
    Model_i* model = Model_i::Get();
    Vector_c a, b;
    int id = 0;
    const int type = part.type;
    if (type == DB_PART) {
        if (part.contour.size() > 1) {
            std::vector<Vector_c> corners;
            for (const db_corner_s& corner : part.contour) corners.push_back(corner.p);
            // Integer division: kinds 80 to 89 become slabs.
            id = isPlate(part) ? model->CreatePlate(part, corners, part.kind / 10 == 8 ? PLATE_SLAB : PLATE_CONTOUR)
                               : model->CreatePolybeam(part, corners);
        } else if (GetPoints(a, b)) {
            id = model->CreateBeam(part, a, b);
        }
    } else if (read<db_part_s>(part.part) && GetPoints(a, b)) {  // cut from, or added to, another part
        // A copy, so that the object's own record stays in local coordinates.
        db_part_s stored = part;
        productmodel::ToGlobal(stored);
        id = RefuseReshaping(nullptr, &stored) ? 0 : InsertPart(stored, geometry::ToGlobal(a), geometry::ToGlobal(b));
    }
    // Cleared even when the insertion gave 0; set the points again before another try.
    hasPoints = false;
    return id;
}

bool coPart_c::ModifyRecord() {
    // A failure leaves the flag set, so the ends still wait for the next Modify.
    if (hasPoints && !PlaceEnds(GetId(), Record().start, Record().end, points)) return false;
    hasPoints = false;
    return coCommonObject_c::ModifyRecord();
}
