#pragma once

// The record interface: read, insert, update and delete records of the current database. Points are given and taken in the current
// coordinate system.

#include <memory>
#include <string>

#include "corpa/records/iterator.h"
#include "corpa/records/object.h"
#include "corpa/store/store.h"

struct db_frame_s {  // an object's coordinate system, or the points by which it was defined
    int count = 0;
    Vector_c p[3];
};

namespace productmodel {

class DbStructCrud_i {
public:
    virtual ~DbStructCrud_i() = default;
    virtual bool Read(model::store::Record_s& record) = 0;  // the record names the id. False, and the record untouched: no such object, or
                                                            // another struct. A db_object_s reads the common part of any object
    virtual bool Insert(model::store::Record_s& record) = 0;        // fills id; by the same rules as the Create… operations
    virtual bool Update(const model::store::Record_s& record) = 0;  // false also for a locked object
    virtual bool Delete(const model::store::Record_s& record) = 0;  // with everything that has no meaning without it
    virtual bool ReadPosition(
        int id, int kind,
        db_frame_s& frame) = 0;  // kind 0: coordinate system {origin, x point, y point}; 31: the defining points as picked
    virtual bool Commit() = 0;   // closes the undo step, tells the listeners, draws
};

struct CrudObject_c {
    static DbStructCrud_i* CreateDbStructCrud();  // the caller deletes it; it holds nothing, so one kept for the process works as well
};

// What stands behind the record interface for model objects: which points and assemblies a new part gets, what is deleted along, where an
// object's coordinate system lies. The object side of the library replaces it; as it stands, records go into the store as they are.
// Records come and go in global coordinates.
class RecordRules_i {
public:
    virtual ~RecordRules_i() = default;
    virtual bool Insert(model::store::Record_s& record) { return model::store::Db().Insert(record) != 0; }
    virtual bool Update(const model::store::Record_s& record) { return model::store::Db().Update(record); }
    virtual bool Delete(int id) { return model::store::Db().Erase(id); }
    virtual bool ReadPosition(int /*id*/, int /*kind*/, db_frame_s&) { return false; }
};
void SetRecordRules(std::unique_ptr<RecordRules_i>);  // null: as it stands above

// Locked objects (attribute "OBJECT_LOCKED" is 1) refuse changes. Whoever changes objects asks this first: true when it is locked, and then
// it stands in the list of refused changes.
bool RefuseLocked(int id);
Ids_t TakeRefused();  // the list, which is emptied

// Points and directions of a record, from the current coordinate system into the global one and back.
void ToGlobal(model::store::Record_s&);
void ToLocal(model::store::Record_s&);
void Transform(model::store::Record_s&, const geoMatrix4x3_t&);  // any movement: copy, move, mirror

class StructuralPM_i {  // lists of the current database, ascending identifiers
public:
    Ids_t ObjectIds(int type = DB_OBJECT);  // all of the model or one type; never points that only define other objects
    template <class T>
    db::Iterator_c<T> Each() {  // any record struct
        return {IdsOf(T()), [database = model::store::CurrentDb()](int id, T& record) { return ReadRow(database, id, record); }};
    }

private:
    static Ids_t IdsOf(const model::store::Record_s& blank);  // of all types that are kept in the struct
    static bool ReadRow(int database, int id, model::store::Record_s& record);
};
StructuralPM_i& Structural();

}  // namespace productmodel
