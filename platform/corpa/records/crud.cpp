/*
 * Carries records between the store, which keeps global coordinates, and callers, who work in the
 * current coordinate system. Reading fills the record from the store, adds the header and turns it
 * to local; inserting and updating turn a clone to global and give that to the rules, which can be
 * replaced. A locked object stops updates and deletions and is noted until TakeRefused fetches the
 * list. The rules, that list and the id given to SetBesideModel exist once for the whole process.
 */
#include "corpa/records/crud.h"

#include <algorithm>
#include <unordered_map>

#include "corpa/records/assembly.h"
#include "corpa/records/beside_model.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace productmodel {

using model::store::Db;
using model::store::Object_s;
using model::store::Record_s;
using model::store::Value_t;

namespace {

// Holds a rules object from the first call on; SetRecordRules puts the plain one back when given
// null, so callers use the pointer without a test.
std::unique_ptr<RecordRules_i>& rules() {
    static std::unique_ptr<RecordRules_i> rules = std::make_unique<RecordRules_i>();
    return rules;
}

// 0 means that none is set; then IsBesideModel is false for whatever id.
int besideModel = 0;

Ids_t& refused() {
    static Ids_t refused;
    return refused;
}

// Moves a record in place: points are turned and shifted, directions only turned, whole systems
// rebuilt. It changes just what a record's Visit presents as geometry, so a coordinate presented
// as a plain value would stay behind.
class Mover_c : public model::store::FieldVisitor_i {
public:
    explicit Mover_c(const geoMatrix4x3_t& by) : by(by) {}

protected:
    void Places(std::string_view, Vector_c* p, size_t count, bool directions) override {
        for (size_t i = 0; i < count; ++i) p[i] = directions ? geometry::TransformDirection(by, p[i]) : geometry::TransformPoint(by, p[i]);
    }
    void Frame(std::string_view, geoTransformation_t& system) override {
        // Column i of toGlobal is axis i of the system, seen in global coordinates.
        const auto axis = [&](int i) {
            return geometry::TransformDirection(by, {system.toGlobal.r[0][i], system.toGlobal.r[1][i], system.toGlobal.r[2][i]});
        };
        // Built anew from the origin and two axes, so that toLocal fits the moved toGlobal. The z
        // axis is not passed on, not even when the movement mirrors.
        system = geometry::CoordinateSystem(geometry::TransformPoint(by, system.toGlobal.t), axis(0), axis(1));
    }

private:
    // Only a reference: the matrix has to outlive the mover, as it does within Transform.
    const geoMatrix4x3_t& by;
};

bool isGlobal(const geoTransformation_t& system) { return system.toGlobal == geoMatrix4x3_t{}; }

// Fills the members that Visit does not present. The climb through the fathers ends at the first
// component or where no father is found, so a component several levels up counts as well.
void fillHeader(const Object_s& from, db_object_s& object) {
    object.father = from.father;
    object.modification = from.modification;
    object.flags = from.flags;
    object.guid = from.guid;
    bool insideComponent = false;
    for (const Object_s* above = Db().Find(from.father); above && !insideComponent; above = Db().Find(above->father))
        insideComponent = IsComponentType(above->type);
    object.selectType = SelectType(*from.record, insideComponent);
}

// Shared by Crud_c::Read and the row walks. The typeid test matches db_object_s itself and no
// derived struct: asking for a part under the id of a view still gives false.
bool read(const model::store::Store_c& store, int id, Record_s& record) {
    const Object_s* object = store.Find(id);
    if (!object) return false;
    // Null for structs that do not derive from db_object_s; they are read all the same, but get no
    // header.
    auto* common = dynamic_cast<db_object_s*>(&record);
    if (!store.Read(id, record)) {
        // Views, phases and the like have no common part; what is known of them all the same is the header.
        if (!common || typeid(record) != typeid(db_object_s)) return false;
        *common = db_object_s();
        common->state = 1;
        common->type = object->type;
        common->id = id;
    }
    if (common) fillHeader(*store.Find(id), *common);
    ToLocal(record);
    return true;
}

class Crud_c : public DbStructCrud_i {
public:
    bool Read(Record_s& record) override { return read(Db(), record.id, record); }

    bool Insert(Record_s& record) override {
        if (isGlobal(geometry::Current())) return rules()->Insert(record);
        // The rules work in global coordinates. With a clone, the caller's record keeps its values
        // when they refuse.
        const auto global = record.Clone();
        ToGlobal(*global);
        if (!rules()->Insert(*global)) return false;
        record.Assign(*global);  // with the points and the assembly that it was given
        ToLocal(record);
        return true;
    }
    bool Update(const Record_s& record) override {
        // The lock is asked before the rules, and asking also notes the id for TakeRefused.
        if (!Db().Find(record.id) || RefuseLocked(record.id)) return false;
        if (isGlobal(geometry::Current())) return rules()->Update(record);
        const auto global = record.Clone();
        ToGlobal(*global);
        return rules()->Update(*global);
    }
    bool Delete(const Record_s& record) override { return Db().Find(record.id) && !RefuseLocked(record.id) && rules()->Delete(record.id); }
    bool ReadPosition(int id, int kind, db_frame_s& frame) override { return rules()->ReadPosition(id, kind, frame); }
    bool Commit() override { return Db().Journal().Commit(); }
};

}  // namespace

DbStructCrud_i* CrudObject_c::CreateDbStructCrud() { return new Crud_c; }

void SetRecordRules(std::unique_ptr<RecordRules_i> other) { rules() = other ? std::move(other) : std::make_unique<RecordRules_i>(); }

// A missing object, a missing attribute or a value other than 1 counts as not locked. Two refusals
// of id 7 both return true but leave one entry.
bool RefuseLocked(int id) {
    const Object_s* object = Db().Find(id);
    const Value_t* locked = object ? object->Attribute("OBJECT_LOCKED") : nullptr;
    if (!locked || *locked != Value_t(1)) return false;
    if (std::ranges::find(refused(), id) == refused().end()) refused().push_back(id);
    return true;
}

Ids_t TakeRefused() { return std::exchange(refused(), {}); }

void Transform(Record_s& record, const geoMatrix4x3_t& by) {
    Mover_c mover(by);
    record.Visit(mover);
}

void ToGlobal(Record_s& record) {
    // Skipped in the global system, so that coordinates stay exactly as they are, without
    // rounding.
    if (const geoTransformation_t system = geometry::Current(); !isGlobal(system)) Transform(record, system.toGlobal);
}

void ToLocal(Record_s& record) {
    if (const geoTransformation_t system = geometry::Current(); !isGlobal(system)) Transform(record, system.toLocal);
}

// ---- Lists

StructuralPM_i& Structural() {
    static StructuralPM_i lists;
    return lists;
}

void SetBesideModel(int id) { besideModel = id; }

// Climbs from the object through its fathers; the object set by SetBesideModel counts itself. An
// assembly is judged by its main object.
bool IsBesideModel(int id) {
    if (!besideModel || model::store::CurrentDb() != model::store::DB_MODEL) return false;
    if (const auto* assembly = Db().Get<db_assembly_s>(id)) id = assembly->mainObject;
    const Object_s* object = Db().Find(id);
    while (object && object->id != besideModel) object = Db().Find(object->father);
    return object != nullptr;
}

// Leaves out what IsBesideModel finds, which ShownObjectIds keeps. The climb for each id is spared
// when nothing is set.
Ids_t StructuralPM_i::ObjectIds(int type) {
    Ids_t ids = ShownObjectIds(type);
    if (besideModel) std::erase_if(ids, IsBesideModel);
    return ids;
}

// For DB_OBJECT, type 0 fetches the ids of all types, and those whose record is no db_object_s are
// dropped. Points of kind 1 are dropped both there and for DB_POINT.
Ids_t ShownObjectIds(int type) {
    const model::store::Store_c& store = Db();
    Ids_t ids = store.Ids(type == DB_OBJECT ? 0 : type);
    if (type != DB_OBJECT && type != DB_POINT) return ids;  // each of them counts
    std::unordered_map<int, bool> isModelObject;            // by type; views, phases, series and the like are none
    size_t next = 0;
    // The copy in all is needed because erase_if shifts the ids while it runs; next keeps step
    // with the calls and is held by reference, so that it survives copies of the lambda.
    std::erase_if(ids, [&, all = ids](int id) {
        // In large models the time goes into waiting for the memory: ask for what comes soon.
        constexpr size_t objectsAhead = 16, recordsAhead = 8;
        if (next + objectsAhead < all.size()) {
            const Object_s* const soon = store.Find(all[next + objectsAhead]);
            __builtin_prefetch(soon);
            __builtin_prefetch(&soon->record);
        }
        // Half as far ahead as the objects: entry 16 is asked for at next = 0 and its record at
        // next = 8, when the object holding the pointer should have arrived.
        if (next + recordsAhead < all.size()) __builtin_prefetch(store.Find(all[next + recordsAhead])->record.get());
        ++next;
        const Object_s& object = *store.Find(id);
        if (const auto* point = object.type == DB_POINT ? store.Get<db_point_s>(id) : nullptr) return point->kind != 1;
        if (type != DB_OBJECT) return false;
        // The cast runs once for each type; this relies on all records of a type having the same
        // struct.
        const auto [known, isNew] = isModelObject.try_emplace(object.type);
        if (isNew) known->second = dynamic_cast<const db_object_s*>(object.record.get()) != nullptr;
        return !known->second;
    });
    return ids;
}

Ids_t StructuralPM_i::IdsOf(const Record_s& blank) {
    if (blank.Types().empty()) return Structural().ObjectIds();
    Ids_t ids;
    for (const int type : blank.Types()) std::ranges::copy(Db().Ids(type), std::back_inserter(ids));
    std::ranges::sort(ids);
    return ids;
}

// The database is the one that was current when Each was called, so a walk goes on there after a
// switch. False makes the iterator skip the row.
bool StructuralPM_i::ReadRow(int database, int id, Record_s& record) { return read(Db(database), id, record); }

}  // namespace productmodel
