/*
 * Carries out changes and lookups in databases that may share one file. A change to a row builds a
 * new object and ends in Shared_s::Replace, which swaps the row, counts the change, records it in
 * the journal and tells the listeners, in this order. The first database owns the shared state
 * (identifiers, journal, meta values, listeners); the others refer to it, so it must outlive them.
 * Inserts, edits and erasures are refused while the journal is running anything but an ordinary
 * change. At the end stand the program's own databases, found by number.
 */
#include "corpa/store/store.h"

#include <ctime>

#include "corpa/records/registry.h"
#include "corpa/records/types.h"
#include "corpa/store/as.h"
#include "corpa/store/body.h"
#include "corpa/store/new_row.h"
#include "corpa/store/own_records.h"
#include "corpa/store/quiet.h"
#include "corpa/store/shared.h"
#include "corpa/store/snapshot.h"

namespace model::store {

// ---- What the databases of a file share

void Shared_s::Replace(Store_c& store, const std::shared_ptr<const Object_s>& before, const std::shared_ptr<const Object_s>& after) {
    // One side may be null, but not both: the row needs an identifier and a type from one of them.
    const Object_s& any = after ? *after : *before;
    store.rows->Put(any.id, after);
    store.rows->CountChange(any.id, any.type);
    Steps().CountChange();
    Steps().Record(store, before, after);
    if (listeners.empty()) return;
    const Change_s change{store.number, any.id,     any.type, !before ? Change_s::Inserted : !after ? Change_s::Deleted : Change_s::Updated,
                          before.get(), after.get()};
    // Told last, so a listener that asks the store finds the new state. The old object is still
    // readable here, because the caller holds it.
    Tell([&](StoreListener_i& listener) { listener.OnChange(change); });
}

Store_c& Shared_s::ByFileNumber(int number) {
    for (Store_c* store : stores)
        if (FileNumber(*store) == number) return *store;
    // The constructor enters the new database in `stores` itself, so the next call with this
    // number finds it there.
    return *unopened.emplace_back(std::make_unique<Store_c>(*stores.front(), number));
}

// No value removes the key, and removing an absent key does nothing. The change is not counted
// here; Store_c::SetMeta does that and records the step.
void Shared_s::SetMeta(std::string_view key, std::optional<Value_t> value) {
    const auto found = meta.find(key);
    if (value && found != meta.end())
        found->second = std::move(*value);
    else if (value)
        meta.emplace(key, std::move(*value));
    else if (found != meta.end())
        meta.erase(found);
}

// ---- One database

Store_c::Store_c(int number) : owned(std::make_unique<Shared_s>()), shared(*owned), number(number), rows(std::make_unique<Rows_s>()) {
    RegisterModelRecords();
    shared.stores.push_back(this);
}

Store_c::Store_c(Store_c& first, int number) : shared(first.shared), number(number), rows(std::make_unique<Rows_s>()) {
    shared.stores.push_back(this);
}

Store_c::~Store_c() {
    if (owned) {
        // The destructors of these databases reach into the journal and the list of stores, so
        // they must run while the shared state is still whole.
        owned->unopened.clear();
        return;
    }
    // The journal is common to the file, so taking down one further database drops the recorded
    // steps of the others too.
    shared.journal.Clear();  // its steps name this database
    std::erase_if(shared.Steps().open.rows, [&](const auto& row) { return row.store == this; });
    std::erase(shared.stores, this);
}

namespace {

bool accepts(const Record_s& record) {  // may the struct be stored under its type?
    if (record.type <= 0) return false;
    // The struct must name the type among its own; a raw record is taken under whatever positive
    // type it carries.
    return std::ranges::count(record.Types(), record.type) != 0 || AsRaw(record);
}

void markStored(Record_s& record, int32_t id) {
    record.word0 = 0;
    record.state = 1;
    record.id = id;
}

// No attributes are stored as null, not as an empty set. SetAttributes counts on this when it
// compares.
std::shared_ptr<const Attributes_t> packed(Attributes_t attributes) {
    if (attributes.empty()) return nullptr;
    attributes.Pack();
    return std::make_shared<const Attributes_t>(std::move(attributes));
}

}  // namespace

int32_t Shared_s::Insert(Store_c& store, std::shared_ptr<Record_s> record, int32_t father, Attributes_t attributes) {
    if (journal.Running() != Reason_e::Change || !accepts(*record)) return 0;
    int32_t id = record->id;
    // The record's own identifier counts only if it was reserved, and the reservation is used up.
    // If NextId gave 105, a record with 105 is stored under it; one that brings an unreserved 400
    // gets the next free number, 106.
    if (reserved.empty() || reserved.erase(id) == 0) {
        if (nextId > lastId) return 0;
        id = nextId++;
    }
    markStored(*record, id);
    auto object = NewRow();
    object->id = id;
    object->type = record->type;
    object->guid = Guid_s::Make();
    object->father = father;
    object->flags = ClassFlag(*record, store.InComponent(father));
    object->created = object->modified = std::time(nullptr);
    object->owner = user;
    // Moved as late as this because the type and the flags above are read from it.
    object->record = std::move(record);
    object->attributes = packed(std::move(attributes));
    Replace(store, nullptr, object);
    return id;
}

// Stores the given struct itself, without a copy. The caller must not change it afterwards, since
// the row shares it with the journal and with snapshots.
int32_t InsertOwn(Store_c& store, std::shared_ptr<Record_s> record, int32_t father, Attributes_t attributes) {
    return Shared_s::Of(store).Insert(store, std::move(record), father, std::move(attributes));
}

int32_t Store_c::Insert(Record_s& record, int32_t father) {
    const int32_t id = shared.Insert(*this, record.Clone(), father, {});
    // Gives the caller's record the new identifier as well, so that it can be passed to Update
    // next.
    if (id) markStored(record, id);
    return id;
}

// Changes a copy of the row and swaps it in; the old object stays as it was for the journal and
// for snapshots. False when there is no such object or the journal is busy with something other
// than a change.
template <class Change>
bool Store_c::Edit(int32_t id, Change change) {
    const std::shared_ptr<const Object_s> before = rows->Object(id);
    if (!before || shared.journal.Running() != Reason_e::Change) return false;
    auto after = NewRow(*before);
    ++after->modification;
    after->modified = std::time(nullptr);
    // Runs after the time is set, so that SetHeader can put another time in its place.
    change(*after);
    shared.Replace(*this, before, after);
    return true;
}

bool Shared_s::Update(Store_c& store, const Record_s& record, std::shared_ptr<Record_s> own) {
    const Object_s* object = store.Find(record.id);
    if (!object || object->type != record.type || !accepts(record)) return false;
    // Known first turns a raw record into its struct where it can, so that the two can be compared
    // field by field.
    const Record_s& present = store.Known(*object, record);
    // Still another struct, for instance a raw record whose body could not be read: nothing is
    // overwritten.
    if (typeid(present) != typeid(record)) return false;
    // Equal content is a success without a new row: no revision, no step, no message to listeners.
    if (SameBody(record, present)) return true;
    if (!own) own = record.Clone();
    markStored(*own, record.id);
    return store.Edit(record.id, [&](Object_s& changed) {
        changed.flags = ClassFlag(*own, store.InComponent(changed.father));
        changed.record = std::move(own);
    });
}

bool Store_c::Update(const Record_s& record) { return shared.Update(*this, record, nullptr); }
// The record goes in twice: once to be compared, once to be stored in place of a clone.
bool UpdateOwn(Store_c& store, std::shared_ptr<Record_s> record) { return Shared_s::Of(store).Update(store, *record, record); }

// Takes away this row alone. Objects below it keep its number as their father, and records that
// refer to it keep their references.
bool Store_c::Erase(int32_t id) {
    const std::shared_ptr<const Object_s> before = rows->Object(id);
    if (!before || shared.journal.Running() != Reason_e::Change) return false;
    shared.Replace(*this, before, nullptr);
    return true;
}

const Object_s* Store_c::Find(int32_t id) const {
    const Rows_s::Row_s* row = rows->Find(id);
    return row ? row->object.get() : nullptr;
}

const Object_s* Store_c::Find(const Guid_s& guid) const {
    const auto& guids = rows->Guids();
    const auto found = guids.find(guid);
    return found == guids.end() ? nullptr : Find(found->second);
}

// Gives the record in the struct that `blank` stands for. A raw record is read on first demand and
// replaced in its row, so later calls find it ready; that is no change of the model and is not
// counted. If the struct does not cover the type or the body cannot be read, the raw record comes
// back, so callers must not assume the struct.
const Record_s& Store_c::Known(const Object_s& object, const Record_s& blank) const {
    const RawRecord_s* const raw = AsRaw(*object.record);
    if (!raw || std::ranges::count(blank.Types(), object.type) == 0) return *object.record;
    const std::shared_ptr<Record_s> record = blank.Blank().Clone();
    Unknown_t unknown;
    if (!ReadBody(raw->body, *record, unknown)) return *object.record;
    record->state = 1;
    record->type = object.type;
    record->id = object.id;
    // Kept by identifier, because the raw body that held these members leaves the row in the next
    // step.
    if (!unknown.empty()) rows->unknown[object.id] = std::move(unknown);
    rows->Retype(object, record);
    return *record;
}

bool Store_c::Read(int32_t id, Record_s& into) const {
    const Object_s* object = Find(id);
    return object && into.Assign(Known(*object, into));
}

// Climbs from the father given, which counts itself, until an object is missing. It comes to an
// end only if no object lies below itself, which SetHeader sees to.
bool Store_c::InComponent(int32_t father) const {
    for (const Object_s* object = Find(father); object; object = Find(object->father))
        if (IsComponentType(object->type)) return true;
    return false;
}

// After a change of father: the class flags of the object and of everything below it.
void Store_c::RefreshFlags(int32_t id) {
    const std::shared_ptr<const Object_s> before = rows->Object(id);
    if (!before) return;
    if (const uint32_t flags = ClassFlag(*before->record, InComponent(before->father)); flags != before->flags) {
        auto after = NewRow(*before);
        after->flags = flags;
        // Goes past Edit, so the modification count and time stay: the user did not edit this
        // object.
        shared.Replace(*this, before, after);
    }
    // Children returns a list of its own, so rows can be replaced during the loop. It goes on
    // below even where the flags here stayed the same.
    for (const int32_t child : Children(id)) RefreshFlags(child);
}

bool Store_c::SetHeader(int32_t id, const HeaderChange_s& header) {
    const Object_s* object = Find(id);
    if (!object) return false;
    if (header.father)  // no object lies below itself
        for (int32_t above = *header.father; above > 0;) {
            if (above == id) return false;
            const Object_s* father = Find(above);
            above = father ? father->father : 0;
        }
    if (header.guid) {
        const Object_s* other = Find(*header.guid);
        // An empty guid is refused, and so is one that another object has; the object's own guid
        // may be given again.
        if (!*header.guid || (other && other->id != id)) return false;
    }
    // Found out before the edit, since `object` belongs to the old row and may be gone after it.
    const bool moved = header.father && *header.father != object->father;
    const bool done = Edit(id, [&](Object_s& changed) {
        changed.father = header.father.value_or(changed.father);
        changed.flags = header.flags.value_or(changed.flags);
        changed.guid = header.guid.value_or(changed.guid);
        changed.created = header.created.value_or(changed.created);
        changed.modified = header.modified.value_or(changed.modified);
        if (header.owner) changed.owner = Name_c(*header.owner);
    });
    // Flags given by the caller win: then neither this object nor those below it are worked out
    // anew.
    if (done && moved && !header.flags) RefreshFlags(id);
    return done;
}

bool Store_c::SetAttribute(int32_t id, std::string_view name, std::optional<Value_t> value) {
    const Object_s* object = Find(id);
    if (!object || name.empty()) return false;
    // Nothing to do when the value is already there, or when an attribute to be removed is absent.
    if (const Value_t* present = object->Attribute(name); value ? present && *present == *value : !present) return true;
    Attributes_t attributes = object->attributes ? *object->attributes : Attributes_t();
    attributes.Set(name, std::move(value));
    return SetAttributes(id, std::move(attributes));
}

bool Store_c::SetAttributes(int32_t id, Attributes_t all) {
    const Object_s* object = Find(id);
    if (!object) return false;
    if (object->attributes ? all == *object->attributes : all.empty()) return true;
    return Edit(id, [&](Object_s& changed) { changed.attributes = packed(std::move(all)); });
}

// ---- Questions

std::vector<int32_t> Store_c::Ids(int32_t type) const {
    std::vector<int32_t> ids;
    if (const IdBits_c* bits = rows->OfType(type)) {
        ids.reserve(bits->Count());
        bits->Each([&](int32_t id) { ids.push_back(id); });
    }
    return ids;
}

size_t Store_c::Count(int32_t type) const {
    const IdBits_c* bits = rows->OfType(type);
    return bits ? bits->Count() : 0;
}

std::vector<int32_t> Store_c::Children(int32_t father) const {
    std::vector<int32_t> ids;
    if (const Rows_s::Row_s* row = rows->Find(father)) row->children.Each([&](int32_t id) { ids.push_back(id); });
    return ids;
}

std::vector<int32_t> Store_c::Referrers(int32_t id, int32_t type) const {
    std::vector<int32_t> ids;
    const Rows_s::Row_s* row = rows->Find(id);
    const IdBits_c* those = rows->OfType(type);
    if (!row || !those || !those->Count()) return ids;  // columns have many referrers, and most models no pours
    row->referrers.Each([&](int32_t from) {
        if (type == 0 || those->Has(from)) ids.push_back(from);  // the rows themselves lie all over the memory
    });
    return ids;
}

uint64_t Store_c::Revision() const { return rows->revision; }
uint64_t ModelledRevision(const Store_c& store) { return Shared_s::RowsOf(store).modelled; }
// A QuietScope_c puts the first number back but not the second, so the pair differs even after a
// quiet change.
std::pair<uint64_t, uint64_t> MomentOf(const Store_c& store) {
    const Shared_s& shared = Shared_s::Of(store);
    return {shared.changes, shared.lastChange};
}

// ---- Shared values

Value_t Store_c::Meta(std::string_view key, Value_t fallback) const {
    const auto found = shared.meta.find(key);
    return found == shared.meta.end() ? fallback : found->second;
}

void Store_c::SetMeta(std::string_view key, std::optional<Value_t> value) {
    const auto found = shared.meta.find(key);
    std::optional<Value_t> before;
    if (found != shared.meta.end()) before = found->second;
    if (before == value || shared.journal.Running() != Reason_e::Change) return;
    // Recorded before the next line moves the value away.
    shared.Steps().RecordMeta(key, before, value);
    shared.SetMeta(key, std::move(value));
    shared.Steps().CountChange();
}

std::string Store_c::Extra(std::string_view name) const {
    const auto found = shared.extra.find(name);
    return found == shared.extra.end() ? std::string() : found->second;
}

void Store_c::SetExtra(std::string_view name, std::string bytes) {
    // An absent entry reads as empty, so removing one ends here, and the erase below can rely on
    // finding its entry.
    if (Extra(name) == bytes) return;
    if (bytes.empty())
        shared.extra.erase(shared.extra.find(name));
    else
        shared.extra.insert_or_assign(std::string(name), std::move(bytes));
    shared.CountChange();
}

Guid_s Store_c::ModelGuid() const { return shared.guid; }

void Store_c::SetModelGuid(const Guid_s& guid) {
    if (std::exchange(shared.guid, guid) != guid) shared.CountChange();
}

// Reserves the number it gives, so a record that carries it is later inserted under it. 0 when the
// numbers have run out.
int32_t Store_c::NextId() {
    if (shared.nextId > lastId) return 0;
    shared.reserved.insert(shared.nextId);
    return shared.nextId++;
}

int32_t Store_c::PeekNextId() const { return shared.nextId; }
// Leaves no reservation, unlike NextId: a record that carries this number gets another one from
// Insert.
int32_t Store_c::GiveId() { return shared.nextId > lastId ? 0 : shared.nextId++; }

bool Store_c::Reserve(int32_t id) {
    const auto taken = [id](const Store_c* store) { return store->Find(id) != nullptr; };
    // All databases of the file share one range of identifiers, so each of them is asked.
    if (id < firstId || id > lastId || std::ranges::any_of(shared.stores, taken)) return false;
    // Numbers passed over are not given out later: with 101 next, reserving 500 makes 501 the next
    // one.
    shared.nextId = std::max(shared.nextId, id + 1);
    return shared.reserved.insert(id).second;
}

void Store_c::SetUser(std::string_view loginName) { shared.user = Name_c(loginName); }
Journal_c& Store_c::Journal() const { return shared.journal; }
bool Store_c::HasUnsavedChanges() const { return shared.changes != shared.savedChanges; }
void Store_c::MarkSaved() { shared.savedChanges = shared.changes; }
// Takes the number from the result and not the current one, so changes counted since then still
// show as unsaved.
void Store_c::MarkSaved(const SaveResult_s& save) { shared.savedChanges = save.changes; }
void Store_c::AddListener(StoreListener_i* listener) { shared.listeners.push_back(listener); }

// While listeners are being told, the entry is just set to null, so that the running loop keeps
// its positions; Tell clears it out when the outermost call ends.
void Store_c::RemoveListener(StoreListener_i* listener) {
    std::ranges::replace(shared.listeners, listener, static_cast<StoreListener_i*>(nullptr));
    if (shared.telling == 0) std::erase(shared.listeners, nullptr);
}

QuietScope_c::QuietScope_c(Store_c& store) : store(store), changes(Shared_s::Of(store).changes), wasSaved(!store.HasUnsavedChanges()) {}

QuietScope_c::~QuietScope_c() {
    Shared_s& shared = Shared_s::Of(store);
    // Putting the old number back here would make a model saved within the scope look unsaved.
    if (!wasSaved && !store.HasUnsavedChanges()) return;  // saved meanwhile
    shared.changes = changes;
    // With 7 saved and 9 reached inside, both go back to 7 and the model still counts as saved.
    // Needed when a save inside the scope has moved the saved number to 9.
    if (wasSaved) shared.savedChanges = changes;
}

void MarkUnsaved(Store_c& store) { Shared_s::Of(store).CountChange(); }

// ---- The file

void Store_c::Clear() {
    // Before the rows go, because the steps hold objects of the model that is being left.
    shared.Steps().Reset();
    for (Store_c* store : shared.stores) {
        auto rows = std::make_unique<Rows_s>();
        // The revision goes on from the old rows, say from 40 to 41 and not to 0, so that whoever
        // remembers a revision notices the change.
        rows->Follow(*store->rows);
        store->rows = std::move(rows);
    }
    shared.guid = Guid_s::Make();
    shared.nextId = firstId;
    shared.reserved.clear();
    shared.meta.clear();
    shared.extra.clear();
    shared.CountChange();
    // After the count: the empty model has a new number, yet nothing in it waits to be saved.
    MarkSaved();
    shared.Tell([](StoreListener_i& listener) { listener.OnReload(); });
}

// Does not mark the store as saved; the caller hands the result to MarkSaved.
SaveResult_s Store_c::Save(const std::filesystem::path& path, const std::function<bool()>& beforeReplacing) const {
    return Snapshot_c(*this).Save(path, beforeReplacing);
}
LoadResult_s Store_c::Load(const std::filesystem::path& path) { return shared.Load(path); }

// ---- Databases by number

namespace {

struct Databases_s {
    // The order matters: library and drawings use the shared state of model, so it must be built
    // first. Compare has its own, with separate identifiers and a separate journal.
    Store_c model{DB_MODEL}, library{model, DB_LIBRARY}, compare{DB_COMPARE}, drawings{model, DB_DRAWINGS};
    int current = DB_MODEL;
    Databases_s() { compare.Journal().SetLogging(false); }
};

Databases_s& databases() {
    static auto& all = *new Databases_s;  // never taken down: what runs at the end of the process may still ask
    return all;
}

}  // namespace

// 0 stands for the selected database, and an unknown number leads to the model.
Store_c& Db(int number) {
    Databases_s& all = databases();
    switch (number == 0 ? all.current : number) {
        case DB_LIBRARY: return all.library;
        case DB_COMPARE: return all.compare;
        case DB_DRAWINGS: return all.drawings;
        default: return all.model;
    }
}

int CurrentDb() { return databases().current; }

// Returns the number selected before, so the caller can put it back; 0 means out of range and
// nothing selected anew.
int SelectDb(int number) {
    if (number < DB_MODEL || number > DB_DRAWINGS) return 0;
    return std::exchange(databases().current, number);
}

}  // namespace model::store
