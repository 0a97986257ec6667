#pragma once

// The model store: every object of a model, in memory, with its indexes, its undo journal and its file.
//
// A model is one file and several numbered databases in it that share identifiers, journal and meta values. Store_c is one database.
// It is raw: global millimetres, no rules about what belongs together. The record interface ("corpa/records/crud.h") stands on top.
// User-interface thread only.

#include <algorithm>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "corpa/store/attributes.h"
#include "corpa/store/guid.h"
#include "corpa/store/journal.h"
#include "corpa/store/record.h"

namespace model::store {

struct Rows_s;

struct Object_s {  // one row. Never changes: a change puts another one in its place
    int32_t id = 0, type = 0;
    Guid_s guid;                        // made at insertion, kept for life
    int32_t father = 0;                 // component that created it, owner; 0 none
    uint32_t flags = 0;                 // class-flag word, kept up by the store ("corpa/records/types.h")
    int32_t modification = 0;           // raised by 1 with every change
    int64_t created = 0, modified = 0;  // seconds since 1970, UTC
    Name_c owner;                       // login name of the creator
    std::shared_ptr<const Record_s> record;
    std::shared_ptr<const Attributes_t> attributes;  // null: none

    const Value_t* Attribute(std::string_view name) const { return attributes ? attributes->Get(name) : nullptr; }  // null: none
};

struct HeaderChange_s {  // what is left empty stays
    std::optional<int32_t> father{};
    std::optional<uint32_t> flags{};
    std::optional<std::string> owner{};
    std::optional<Guid_s> guid{};
    std::optional<int64_t> created{}, modified{};
};

struct SaveResult_s {
    bool ok = false;
    std::string error;     // SQLite's or the system's text
    uint64_t changes = 0;  // made up to the moment that was saved
    explicit operator bool() const { return ok; }
};

struct Dangling_s {
    int db, id, target;  // a record, and the missing one it refers to
};

struct LoadResult_s {
    enum Problem_e : unsigned {
        Unreadable = 1,
        Damaged = 2,
        DanglingReferences = 4,
        Newer = 8,
        Foreign = 0x400
    };                // Foreign: no model file
    bool ok = false;  // also with dangling references: they are reported, not dropped
    unsigned problems = 0;
    std::string error;
    std::vector<Dangling_s> dangling;
    explicit operator bool() const { return ok; }
};

class Store_c {
public:
    explicit Store_c(int number = 1);     // a file of its own: a drawing, a packet, another model to compare with
    Store_c(Store_c& first, int number);  // one more database in the file of `first`, which must outlive it
    ~Store_c();
    Store_c(const Store_c&) = delete;
    Store_c& operator=(const Store_c&) = delete;
    int Number() const { return number; }

    // Rows
    int32_t Insert(Record_s& record, int32_t father = 0);  // fills and answers the identifier; 0 when refused
    bool Update(const Record_s& record);                   // false: unknown identifier or other type; nothing happens when nothing differs
    bool Erase(int32_t id);                                // this row only; what depends on it is the caller's task
    const Object_s* Find(int32_t id) const;                // null when there is none; valid until the next change
    const Object_s* Find(const Guid_s&) const;
    template <class R>
    const R* Get(int32_t id) const;                     // its record; null also for another type
    bool Read(int32_t id, Record_s& into) const;        // a copy; false, and `into` untouched, also for another struct
    bool SetHeader(int32_t id, const HeaderChange_s&);  // import and sharing, and moving an object to another father
    bool SetAttribute(int32_t id, std::string_view name, std::optional<Value_t> value);  // nullopt removes; false: unknown identifier
    bool SetAttributes(int32_t id, Attributes_t all);                                    // in place of those it has

    // Questions
    std::vector<int32_t> Ids(int32_t type = 0) const;  // ascending; 0 all types. A copy: safe while changing
    size_t Count(int32_t type = 0) const;
    std::vector<int32_t> Children(int32_t father) const;                 // ascending
    std::vector<int32_t> Referrers(int32_t id, int32_t type = 0) const;  // records with a reference field that holds id, ascending
    uint64_t Revision() const;  // raised with every change of any row, also by undo: the key for caches

    // Shared by all databases of the file
    Value_t Meta(std::string_view key, Value_t fallback = {}) const;   // saved and undone
    void SetMeta(std::string_view key, std::optional<Value_t> value);  // nullopt removes
    std::string Extra(std::string_view name) const;                    // opaque blocks of other libraries: saved, not undone
    void SetExtra(std::string_view name, std::string bytes);           // empty removes
    Guid_s ModelGuid() const;
    void SetModelGuid(const Guid_s&);
    int32_t NextId();                          // reserves an identifier; a record that carries it is inserted under it
    int32_t GiveId();                          // for a record in another file: never given again
    bool Reserve(int32_t id);                  // an identifier that another file gave; false: in use here
    int32_t PeekNextId() const;                // not reserved
    void SetUser(std::string_view loginName);  // owner of what is inserted from now on
    Journal_c& Journal() const;
    bool HasUnsavedChanges() const;
    void MarkSaved();                     // as it stands now
    void MarkSaved(const SaveResult_s&);  // what that save has written; later changes stay unsaved
    void AddListener(StoreListener_i*);   // hears of all databases of the file. Not owned
    void RemoveListener(StoreListener_i*);

    // The file. All databases in it are emptied, saved and loaded together.
    void Clear();  // new model GUID
    // Writes a whole new file beside the old one and then puts it in its place; the old one stays as <path>.bak. Whatever goes wrong, or
    // whenever the process dies, the path holds the old content or the new one. `beforeReplacing` may still call it off (false).
    SaveResult_s Save(const std::filesystem::path& path, const std::function<bool()>& beforeReplacing = {}) const;
    LoadResult_s Load(const std::filesystem::path& path);  // a failed load changes nothing

private:
    friend struct Shared_s;
    const Record_s& Known(const Object_s&, const Record_s& blank) const;  // turns a raw record into the struct when it is one of its types
    bool InComponent(int32_t father) const;
    void RefreshFlags(int32_t id);
    template <class Change>
    bool Edit(int32_t id, Change change);  // puts a changed copy of the row in its place

    std::unique_ptr<Shared_s> owned;  // only in the first database of a file
    Shared_s& shared;
    const int number;
    std::unique_ptr<Rows_s> rows;
};

template <class R>
const R* Store_c::Get(int32_t id) const {
    const Object_s* object = Find(id);
    if (!object) return nullptr;
    if constexpr (requires { R::storedTypes; })  // the row tells at once; its record would have to come from memory
        if (!std::ranges::count(R::storedTypes, object->type)) return nullptr;
    if (const Record_s& record = *object->record; typeid(record) == typeid(R)) return static_cast<const R*>(&record);
    static const R blank;
    return dynamic_cast<const R*>(&Known(*object, blank));
}

std::optional<Value_t> PeekMeta(const std::filesystem::path& path, std::string_view key);  // of a closed model; none when unreadable

// Databases by number: "access mode", "current database" and "database number" all mean this.
enum DbNumber_e { DB_MODEL = 1, DB_LIBRARY = 2, DB_COMPARE = 3, DB_DRAWINGS = 4 };  // 1, 2 and 4 are one file; 3 is never saved or undone
Store_c& Db(int number = 0);                                                        // 0 the current one
int CurrentDb();
int SelectDb(int number);  // answers the previous number, 0 when refused

struct DbGuard {  // another current database for the length of a scope
    explicit DbGuard(int number) : before(SelectDb(number)) {}
    ~DbGuard() {
        if (before) SelectDb(before);
    }
    DbGuard(const DbGuard&) = delete;
    DbGuard& operator=(const DbGuard&) = delete;

private:
    int before;
};

}  // namespace model::store
