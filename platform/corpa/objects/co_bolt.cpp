/*
 * Handle of a bolt group: its setters check what they are given and write it to the record, while
 * its getters read it back. The two end points are an exception, as they wait in the handle until
 * InsertRecord or ModifyRecord turns them into the object's ends. Bolt, washers and nuts are
 * packed into the bits of one number, and the slotted holes into those of another.
 */
#include "corpa/objects/co_bolt.h"

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/co_visitor.h"
#include "corpa/objects/locked_parts.h"
#include "geometry/current_system.h"
#include "indexa/bolts.h"

using namespace model;
using namespace model::objects;

bool coBolt_c::Accept(coVisitor_c& visitor) { return visitor.VisitBolt(this); }

// Collects into a list of its own first, so that one id that is no part leaves the record's parts
// as they were. Zeros are skipped, but a list with nothing else fails.
bool coBolt_c::SetParts(const Ids_t& ids) {
    Ids_t parts;
    for (const int id : ids) {
        if (!id) continue;
        if (!isPart(typeOf(id))) return false;
        addOnce(parts, id);
    }
    if (parts.empty()) return false;
    Record().parts = parts;
    return true;
}
Ids_t coBolt_c::GetParts() const { return Record().parts; }

bool coBolt_c::SetPoints(const Vector_c& a, const Vector_c& b) {
    // Written as a negation so that a distance that is not a number is refused as well.
    if (!(geometry::Distance(a, b) >= PointTolerance)) return false;
    // Kept in global coordinates, so a change of the current system before the insert or modify
    // doesn't move them.
    points[0] = geometry::ToGlobal(a);
    points[1] = geometry::ToGlobal(b);
    return hasPoints = true;
}
bool coBolt_c::GetPoints(Vector_c& a, Vector_c& b) const {
    // Waiting points go before the stored ones; without them both end records must be readable,
    // otherwise a and b stay untouched.
    if (!hasPoints && (!read<db_point_s>(Record().start) || !read<db_point_s>(Record().end))) return false;
    a = geometry::ToLocal(hasPoints ? points[0] : pointAt(Record().start));
    b = geometry::ToLocal(hasPoints ? points[1] : pointAt(Record().end));
    return true;
}

bool coBolt_c::SetShape(int code, const std::string& x, const std::string& y) {
    // Worked out before anything is written: texts that give no positions leave the old shape
    // whole.
    const std::vector<Vector_c> positions = objects::MakeBoltPositions(x, y, code);
    if (positions.empty()) return false;
    Record().shape = code;
    Record().distX = x;
    Record().distY = y;
    Record().positions = positions;
    return true;
}

bool coBolt_c::SetBoltItems(bool bolt, const int items[5]) {
    // The first bit means a hole without bolt, hence the negation. With a bolt, the first washer
    // and the first nut, items 1, 0, 0, 1, 0 give 2 + 16 = 18.
    Record().structure = GetBoltStructureFromParameters(!bolt, items[0], items[1], items[2], items[3], items[4]);
    return true;
}
bool coBolt_c::GetBoltItems(bool& bolt, int items[5]) const {
    int hole = 0;
    GetValuesFromBoltStructure(Record().structure, hole, items[0], items[1], items[2], items[3], items[4]);
    bolt = !hole;
    return true;
}
bool coBolt_c::SetHoles(const int slotted[5]) {
    Record().slots = CalculateUnifiedLongHolesValue(slotted[0], slotted[1], slotted[2], slotted[3], slotted[4]);
    return true;
}
bool coBolt_c::GetHoles(int slotted[5]) const {
    GetSeparateLongHoles(Record().slots, slotted[0], slotted[1], slotted[2], slotted[3], slotted[4]);
    return true;
}
bool coBolt_c::IsHolesOnly() const { return TestStructure(Record().structure, 6); }
bool coBolt_c::IsStud() const { return ::catalogs::BoltCatalog_i::Get()->IsStudStandard(Record().standard); }

int coBolt_c::GetBoltStructureFromParameters(int hole, int washer1, int washer2, int washer3, int nut1, int nut2) {
    // Each value is reduced to 0 or 1 before the shift, otherwise a 2 would set its neighbour's
    // bit.
    return (hole != 0) | (washer1 != 0) << 1 | (washer2 != 0) << 2 | (washer3 != 0) << 3 | (nut1 != 0) << 4 | (nut2 != 0) << 5;
}
// Tests 1 to 5 ask for the bit of that number, 6 for bit 0, and others are false: 18 passes tests
// 1 and 4.
bool coBolt_c::TestStructure(int code, int test) { return test == 6 ? code & 1 : test >= 1 && test <= 5 && (code >> test & 1); }
void coBolt_c::GetValuesFromBoltStructure(int code, int& hole, int& washer1, int& washer2, int& washer3, int& nut1, int& nut2) {
    int* const values[] = {&hole, &washer1, &washer2, &washer3, &nut1, &nut2};
    for (int i = 0; i < 6; ++i) *values[i] = code >> i & 1;
}
int coBolt_c::CalculateUnifiedLongHolesValue(int h1, int h2, int h3, int h4, int h5) {
    return (h1 != 0) | (h2 != 0) << 1 | (h3 != 0) << 2 | (h4 != 0) << 3 | (h5 != 0) << 4;
}
void coBolt_c::GetSeparateLongHoles(int value, int& h1, int& h2, int& h3, int& h4, int& h5) {
    int* const values[] = {&h1, &h2, &h3, &h4, &h5};
    for (int i = 0; i < 5; ++i) *values[i] = value >> i & 1;
}

int coBolt_c::SetInput(int, const Ids_t& ids) { return SetParts(ids); }
int coBolt_c::SetInput(int, const std::vector<Vector_c>& given) { return given.size() == 2 && SetPoints(given[0], given[1]); }

int coBolt_c::InsertRecord() {
    Vector_c a, b;
    // Without two end points nothing is created and the answer is 0.
    const int id = GetPoints(a, b) ? Model_i::Get()->CreateBolts(Record(), Record().parts, a, b) : 0;
    hasPoints = false;
    return id;
}

bool coBolt_c::ModifyRecord() {
    // If the ends can't be placed, the record isn't modified and the points keep waiting for
    // another try.
    if (hasPoints && !PlaceEnds(GetId(), Record().start, Record().end, points)) return false;
    hasPoints = false;
    return coCommonObject_c::ModifyRecord();
}
