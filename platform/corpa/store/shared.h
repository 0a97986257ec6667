#pragma once

// What stands behind Store_c. Internal to the store.

#include <array>
#include <atomic>
#include <limits>
#include <map>
#include <unordered_map>
#include <unordered_set>

#include "corpa/store/id_set.h"
#include "corpa/store/modelled.h"
#include "corpa/store/store.h"

namespace model::store {

constexpr int32_t firstId = 101;  // callers treat identifiers below 11 as "no object"
constexpr int32_t lastId = 999'999'999;

// The rows of one database, in pages by identifier, with their indexes.
struct Rows_s {
    struct Row_s {  // also exists for identifiers without an object that something refers to
        std::shared_ptr<const Object_s> object;
        IdSet_c referrers, children;
    };

    const Row_s* Find(int32_t id) const {
        const size_t page = static_cast<size_t>(id) / pageSize;
        return id > 0 && page < pages.size() && pages[page] ? &(*pages[page])[static_cast<size_t>(id) % pageSize] : nullptr;
    }
    std::shared_ptr<const Object_s> Object(int32_t id) const {
        const Row_s* row = Find(id);
        return row ? row->object : nullptr;
    }
    void Put(int32_t id, std::shared_ptr<const Object_s> object);                 // null removes
    void Retype(const Object_s& object, std::shared_ptr<const Record_s> record);  // the same record in its own struct, at last
    const std::unordered_map<Guid_s, int32_t>& Guids() const;
    const IdBits_c* OfType(int32_t type) const;  // 0 all; null none
    const IdBits_c& DefiningPoints() const { return definingPoints; }
    template <class Function>
    void EachRow(Function function) const {  // function(id, row)
        for (size_t page = 0; page < pages.size(); ++page)
            for (size_t i = 0; pages[page] && i < pageSize; ++i) function(static_cast<int32_t>(page * pageSize + i), (*pages[page])[i]);
    }

    // Members that a newer program wrote into records of known types. They belong to the identifier for good: undo needs no copy of them.
    std::unordered_map<int32_t, std::vector<std::pair<std::string, std::string>>> unknown;
    uint64_t revision = 0;
    std::vector<int32_t> latest;  // whom the last changes were about, one for each revision
    uint64_t modelled = 0;        // see ModelledRevision
    void CountChange(int32_t id, int32_t type) {
        constexpr size_t most = 200'000;
        if (latest.size() == most) latest.erase(latest.begin(), latest.begin() + most / 2);
        latest.push_back(id);
        ++revision;
        if (IsModelled(type)) ++modelled;
    }
    void Follow(const Rows_s& before) {  // in the same database
        revision = before.revision + 1;
        modelled = before.modelled + 1;
    }
    // While a file is read: who leads up to whom, ascending. Null: nobody asks.
    std::unique_ptr<std::vector<std::pair<int32_t, int32_t>>> waysUp;
    // How many more pages may be made. A file that refers to identifiers far apart would fill the memory with them.
    size_t pagesLeft = noLimit;
    static constexpr size_t noLimit = std::numeric_limits<size_t>::max();

private:
    static constexpr size_t pageSize = 256;
    std::vector<std::unique_ptr<std::array<Row_s, pageSize>>> pages;
    std::unordered_map<int32_t, IdBits_c> types;
    IdBits_c all, definingPoints;
    mutable std::unordered_map<Guid_s, int32_t> guids;  // made when first asked for
    mutable bool guidsKnown = false;

    Row_s& At(int32_t id);
    void MoveReferences(int32_t id, const Record_s* before, const Record_s* after);
    void NotePoint(int32_t id, const Record_s* record);
};

// What the databases of one file have in common.
struct Shared_s {
    Shared_s() : journal(*this) {}

    const uint64_t number = Next();  // nobody else has it while the program runs: another one may get the same address
    static uint64_t Next() {
        static std::atomic<uint64_t> last = 0;
        return ++last;
    }

    Journal_c journal;
    Journal_c::State_s& Steps() { return *journal.state; }
    const Journal_c::State_s& Steps() const { return *journal.state; }
    std::vector<Store_c*> stores;                    // the first one holds the rows that stand under number 1 in the file
    std::vector<std::unique_ptr<Store_c>> unopened;  // databases that were found in the file and that nobody here has opened
    Guid_s guid = Guid_s::Make();
    int32_t nextId = firstId;
    std::unordered_set<int32_t> reserved;
    std::map<std::string, Value_t, std::less<>> meta;
    std::map<std::string, std::string, std::less<>> extra;
    Name_c user;
    // The number of the last change that stands. No two have the same, and undo goes back to the one before: so it tells when what was
    // saved is there again.
    uint64_t changes = 1, savedChanges = 1, lastChange = 1;
    void CountChange() { changes = ++lastChange; }

    int32_t Insert(Store_c& store, std::shared_ptr<Record_s> record, int32_t father, Attributes_t attributes);
    bool Update(Store_c& store, const Record_s& record, std::shared_ptr<Record_s> own);  // the same, or null: then a copy is stored
    // One row gets another content: either side may be null.
    void Replace(Store_c& store, const std::shared_ptr<const Object_s>& before, const std::shared_ptr<const Object_s>& after);
    static const Shared_s& Of(const Store_c& store) { return store.shared; }
    static Shared_s& Of(Store_c& store) { return store.shared; }
    static Rows_s& RowsOf(const Store_c& store) { return *store.rows; }
    static void SetRows(Store_c& store, std::unique_ptr<Rows_s> rows) { store.rows = std::move(rows); }
    int FileNumber(const Store_c& store) const { return &store == stores.front() ? 1 : store.Number(); }
    Store_c& ByFileNumber(int number);
    void SetMeta(std::string_view key, std::optional<Value_t> value);  // not in the journal

    std::vector<StoreListener_i*> listeners;
    template <class Call>
    void Tell(Call call) {
        ++telling;
        for (size_t i = 0, count = listeners.size(); i < count; ++i)
            if (listeners[i]) call(*listeners[i]);
        if (--telling == 0) std::erase(listeners, nullptr);
    }
    int telling = 0;

    LoadResult_s Load(const std::filesystem::path& path);
};

struct Journal_c::State_s {
    struct Row_s {
        Store_c* store;
        std::shared_ptr<const Object_s> before, after;
        bool logged;  // false: told at the commit, but not undone
    };
    struct Meta_s {
        std::string key;
        std::optional<Value_t> before, after;
    };
    struct Step_s {
        std::string name;
        std::vector<Row_s> rows;
        std::vector<Meta_s> metas;
        int64_t number = 0;
        int author = 0;         // authors.h
        bool isMerged = false;  // no object has more than one row
        // `changes` of the store on both sides of it; `before` is 0 when other changes came between its own.
        uint64_t before = 0, after = 0;
        bool Empty() const { return rows.empty() && metas.empty(); }
    };
    struct Mark_s {
        int64_t step;
        size_t rows, metas;
    };

    explicit State_s(Shared_s& shared) : shared(shared) {}
    Shared_s& shared;
    Step_s open;
    std::vector<std::shared_ptr<Step_s>> done, undone;
    std::map<int, Mark_s> marks;
    int lastMark = 0;
    bool logging = true;
    Reason_e running = Reason_e::Change;

    void NoteAuthor();  // of the open step, when it begins
    void Record(Store_c& store, const std::shared_ptr<const Object_s>& before, const std::shared_ptr<const Object_s>& after);
    void RecordMeta(std::string_view key, std::optional<Value_t> before, std::optional<Value_t> after);
    void CountChange();  // of the store, and of the open step when it is recorded
    void ForgetCount(Step_s&);
    bool IsMarked(int64_t step) const;
    bool IsMarkedWithin(int64_t step) const;  // behind some of its changes
    void Forget(size_t steps);                // the oldest ones, and the save points in them
    void Apply(const Step_s& step, std::vector<Row_s> merged, bool back, Reason_e reason);
    void Reset();                                                      // another model: nothing that was recorded holds
    void TakeBack(size_t rows, size_t metas, bool areMerged = false);  // open changes from there on
};

}  // namespace model::store
