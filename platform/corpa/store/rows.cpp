/*
 * Keeps the rows of one database and the indexes over them in step. Put swaps the object of one
 * row and then corrects the referrers, children, types, defining points and guids from the
 * difference between the old object and the new one. Two visitors walk the fields of a record: one
 * gathers the identifiers it refers to, the other rewrites them. ReferrersOf then answers from the
 * indexes and opens no record.
 */
#include "corpa/records/part.h"
#include "corpa/store/as.h"
#include "corpa/store/circles.h"
#include "corpa/store/defining_points.h"
#include "corpa/store/lazy_forms.h"
#include "corpa/store/shared.h"
#include "fundora/heap.h"

namespace model::store {

namespace {

class References_c : public FieldVisitor_i {  // everything a record refers to, ascending, each once
public:
    std::vector<int32_t> ids;
    std::vector<std::pair<int32_t, int32_t>>* waysUp = nullptr;

    void Collect(const Record_s* record) {
        ids.clear();
        if (!record) return;
        constexpr size_t usualMost = 8;
        ids.reserve(usualMost);
        from = record->id;
        const_cast<Record_s*>(record)->Visit(*this);  // this visitor changes nothing
        // MoveReferences merges two such lists side by side, so they must be ascending and without
        // repeats: 205, 101, 205 becomes 101, 205.
        std::ranges::sort(ids);
        ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    }

protected:
    void Reference(std::string_view name, int32_t& id) override {
        // Numbers outside the range of identifiers are no references: 0 and 100 are dropped, 101
        // is kept. This also keeps negative numbers away from At.
        if (id < firstId || id > lastId) return;
        ids.push_back(id);
        if (waysUp && LeadsUp(name)) waysUp->emplace_back(from, id);
    }
    void References(std::string_view name, std::vector<int32_t>& list) override {
        for (int32_t& id : list) Reference(name, id);
    }

private:
    int32_t from = 0;
};

class ReferenceMapper_c : public FieldVisitor_i {
public:
    explicit ReferenceMapper_c(const std::function<int32_t(int32_t)>& map) : map(map) {}

protected:
    void Reference(std::string_view, int32_t& id) override {
        if (id >= firstId) id = map(id);
    }
    void References(std::string_view, std::vector<int32_t>& ids) override {
        for (int32_t& id : ids) Reference({}, id);
        // A map that answers 0 takes the entry out of a list; a single reference field keeps the 0
        // instead.
        std::erase(ids, 0);
    }

private:
    const std::function<int32_t(int32_t)>& map;
};

bool isDefiningPoint(const Record_s* record) {
    const auto* point = As<db_point_s>(record);
    return point && point->kind != 1 && point->kind != 2;
}

}  // namespace

std::vector<int32_t> ReferencesOf(const Record_s& record) {
    References_c references;
    references.Collect(&record);
    // The list is a member and not a local variable, so without the move it would be copied.
    return std::move(references.ids);
}

void MapReferences(Record_s& record, const std::function<int32_t(int32_t)>& map) {
    ReferenceMapper_c mapper(map);
    record.Visit(mapper);
}

// Makes the page when it is missing: identifier 600 lies in page 2, slot 88. Pages are held by
// pointer, so a row reference stays good while the vector of pages grows; Put relies on that when
// it reaches other rows.
Rows_s::Row_s& Rows_s::At(int32_t id) {
    const size_t page = static_cast<size_t>(id) / pageSize;
    if (page >= pages.size()) pages.resize(page + 1);
    if (!pages[page]) {
        if (pagesLeft != noLimit && pagesLeft-- == 0) throw std::length_error("the file refers to more objects than it can hold");
        pages[page] = std::make_unique<std::array<Row_s, pageSize>>();
    }
    return (*pages[page])[static_cast<size_t>(id) % pageSize];
}

void Rows_s::Put(int32_t id, std::shared_ptr<const Object_s> object) {
    tools::PrepareHeap();
    Row_s& row = At(id);
    // Holds the old object until the end, because its record, father, type and guid are still read
    // after the row has let go of it.
    const std::shared_ptr<const Object_s> before = std::exchange(row.object, std::move(object));
    const Object_s *old = before.get(), *now = row.object.get();
    if (!old && !now) return;

    const Record_s *oldRecord = old ? old->record.get() : nullptr, *record = now ? now->record.get() : nullptr;
    // Two objects that share one record have the same references, so the walk over the fields is
    // spared.
    if (oldRecord != record) MoveReferences(id, oldRecord, record);

    const int32_t oldFather = old ? old->father : 0, father = now ? now->father : 0;
    if (oldFather != father) {
        if (oldFather > 0) At(oldFather).children.Erase(id);
        if (father > 0) At(father).children.Insert(id);
    }
    const int32_t oldType = old ? old->type : 0, type = now ? now->type : 0;
    if (oldType != type) {
        // The set stays in the map even when it becomes empty, so OfType can return a set that
        // holds nothing; callers check the count too.
        if (old) types[oldType].Erase(id);
        if (now) types[type].Insert(id);
    }
    NotePoint(id, record);
    if (!old) all.Insert(id);
    if (!now) all.Erase(id);
    if (guidsKnown && (!old || !now || old->guid != now->guid)) {
        const auto known = old ? guids.find(old->guid) : guids.end();
        if (known != guids.end() && known->second == id) guids.erase(known);  // else another object has taken it over
        if (now) guids[now->guid] = id;
    }
}

// Walks both ascending lists together and touches just the rows that differ. From 101, 205 to 205,
// 300: row 101 loses this referrer, 205 is left alone, 300 gains it.
void Rows_s::MoveReferences(int32_t id, const Record_s* before, const Record_s* after) {
    // Being static, these two serve the rows of all databases, so two threads must not change rows
    // at the same time.
    static References_c old, now;  // kept for their memory
    old.Collect(before);
    // Set anew on each call, since the last one may have been for other rows.
    now.waysUp = waysUp.get();
    now.Collect(after);
    auto a = old.ids.begin(), b = now.ids.begin();
    while (a != old.ids.end() || b != now.ids.end()) {
        if (b == now.ids.end() || (a != old.ids.end() && *a < *b)) {
            At(*a++).referrers.Erase(id);
        } else if (a == old.ids.end() || *b < *a) {
            At(*b++).referrers.Insert(id);
        } else {
            ++a;
            ++b;
        }
    }
}

void Rows_s::NotePoint(int32_t id, const Record_s* record) {
    if (const bool defines = isDefiningPoint(record); defines != definingPoints.Has(id))
        defines ? definingPoints.Insert(id) : definingPoints.Erase(id);
}

void Rows_s::Retype(const Object_s& object, std::shared_ptr<const Record_s> record) {
    // With null as the earlier record, the references of the new one are added and none is taken
    // away.
    MoveReferences(object.id, nullptr, record.get());
    NotePoint(object.id, record.get());
    const std::lock_guard lock(lazyForms);
    const_cast<Object_s&>(object).record = std::move(record);  // the content stays: nobody can tell the difference
}

const std::unordered_map<Guid_s, int32_t>& Rows_s::Guids() const {
    if (!guidsKnown) {
        guids.reserve(all.Count());
        // When two objects share a guid, emplace keeps the one met first, while Put lets the
        // latest one win.
        all.Each([&](int32_t id) { guids.emplace(Find(id)->object->guid, id); });
        guidsKnown = true;
    }
    return guids;
}

const IdBits_c* Rows_s::OfType(int32_t type) const {
    if (type == 0) return &all;
    const auto found = types.find(type);
    return found == types.end() ? nullptr : &found->second;
}

std::vector<int32_t> ReferrersOf(const Store_c& store, int32_t id, std::span<const int32_t> types) {
    const Rows_s& rows = Shared_s::RowsOf(store);
    std::vector<int32_t> ids;
    const Rows_s::Row_s* const row = rows.Find(id);
    if (!row || row->referrers.Empty()) return ids;
    thread_local std::vector<const IdBits_c*> wanted;  // keeps its room: this is asked for each part of a model
    wanted.clear();
    // A type without objects adds nothing to the search. A type named twice does no harm: the walk
    // goes over the referrers, so each is tested once and keeps its place in the order.
    for (const int32_t type : types)
        if (const IdBits_c* const those = rows.OfType(type); those && those->Count()) wanted.push_back(those);
    row->referrers.Each([&](int32_t from) {
        if (std::ranges::any_of(wanted, [from](const IdBits_c* those) { return those->Has(from); })) ids.push_back(from);
    });
    return ids;
}

bool IsDefiningPoint(const Store_c& store, int32_t id) { return id > 0 && Shared_s::RowsOf(store).DefiningPoints().Has(id); }

}  // namespace model::store
