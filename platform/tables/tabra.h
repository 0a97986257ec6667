#pragma once

// Tables in memory, for what dies with the process: rows of one struct, indexes over some of its members, cursors.
//
// - Cursors show each row that was there when they were opened and still is, once, as it is now. Anything may change while one walks.
//   Over all rows they keep the order of insertion; over an index they go by ascending key, equal keys in the order of insertion.
// - A failed insert or update changes nothing.
// - Texts compare by their exact bytes, fixed text fields up to their 0. Key members: numbers, enums, texts, pointers, plain bytes.
// - Rows stay where they are: a pointer to one is valid until it is deleted.
// - User-interface thread only.

#include <functional>
#include <iterator>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "fundora/log.h"
#include "tables/core.h"

namespace tabra {

enum Result_e { Ok = 0, NotFound = 1, End = 1, DuplicateKey = 2, NoTable = -1, NoCursor = -932 };

template <class Row>
class Index_c;
template <class Row>
class Cursor_c;

template <class Row>
class Table_c {  // neither copied nor moved: indexes and cursors point to it
public:
    explicit Table_c(std::string name = {}) : name(std::move(name)), core(tables::RowType<Row>()) {}
    Table_c(const Table_c&) = delete;
    Table_c& operator=(const Table_c&) = delete;

    // Before or after rows exist. Lives as long as the table. A unique index over rows with equal keys is an assertion and then not unique.
    template <class... Member>
    Index_c<Row>& AddIndex(bool unique, Member Row::*... keys);

    int Insert(Row row);  // Ok or DuplicateKey
    void Reserve(size_t rows) { core.Reserve(rows); }
    size_t Size() const { return core.Size(); }
    bool Empty() const { return core.Size() == 0; }
    void Clear() { core.Clear(); }
    Cursor_c<Row> All() { return Cursor_c<Row>(*this, tables::Walk_c(0, core.End())); }
    const std::string& Name() const { return name; }

    class Iterator_c;  // for (const Row& row : table), when nothing is inserted or deleted inside
    Iterator_c begin() const { return Iterator_c(core, 0); }
    Iterator_c end() const { return Iterator_c(core, core.End()); }

private:
    friend Index_c<Row>;
    friend Cursor_c<Row>;

    int Replace(tables::RowNumber_t, Row row);
    int Erase(tables::RowNumber_t);
    const Row* Get(tables::RowNumber_t number) const { return static_cast<const Row*>(core.Row(number)); }

    std::string name;
    tables::Core_c core;
    std::vector<std::unique_ptr<Index_c<Row>>> indexes;
};

template <class Row>
class Index_c {  // owned by its table
public:
    // The first row with these leading keys; null when there is none.
    template <class... Key>
    const Row* Find(const Key&... keys) const {
        if constexpr (std::is_same_v<std::tuple<Key...>, std::tuple<int>>)
            if (core.IsByNumber()) return static_cast<const Row*>(core.FindNumber(keys...));
        return table.Get(core.Find(std::array{tables::MakeKey(keys)...}));
    }
    int Select(Row& keyInRowOut) const;  // Ok: the row is filled
    int Update(Row row);                 // replaces the row with the same key: Ok, NotFound, DuplicateKey
    int Delete(const Row& key) { return DeleteRows(core.KeysOf(&key)); }
    template <class... Key>
    int DeleteKey(const Key&... keys) {  // every row with these leading keys: Ok or NotFound
        return DeleteRows(std::array{tables::MakeKey(keys)...});
    }
    // The rows with these leading keys: (id) of an index over (id, subId) gives all of them.
    template <class... Key>
    Cursor_c<Row> Equal(const Key&... keys) const {
        return Rows(std::array{tables::MakeKey(keys)...});
    }
    Cursor_c<Row> All() const { return Cursor_c<Row>(table, tables::Walk_c(core.Select({}, {}))); }  // by ascending key

private:
    friend Table_c<Row>;
    Index_c(Table_c<Row>& table, tables::CoreIndex_c& core) : table(table), core(core) {}

    Cursor_c<Row> Rows(std::span<const tables::Key_s> keys) const;
    int DeleteRows(std::span<const tables::Key_s> keys);

    Table_c<Row>& table;
    tables::CoreIndex_c& core;
};

template <class Row>
class Cursor_c {  // closes itself; may outlive the rows, not the table
public:
    int Fetch(Row& out) {  // Ok, End, or NoCursor when it is closed
        if (!table) return NoCursor;
        const Row* row = Next();
        if (row) out = *row;
        return row ? Ok : End;
    }
    const Row* Next();  // null at the end
    int DeleteCurrent() { return table ? table->Erase(current) : NoCursor; }
    void Close() { table = nullptr; }

private:
    friend Table_c<Row>;
    friend Index_c<Row>;
    Cursor_c(Table_c<Row>& table, tables::Walk_c walk) : table(&table), walk(std::move(walk)) {}

    Table_c<Row>* table;
    tables::Walk_c walk;
    tables::RowNumber_t current = tables::NoRow;
};

// A text key and what it stands for, each key once. Walks in the order of insertion; values stay where they are.
template <class T>
class FastMap_c {
public:
    struct Entry_s {
        std::string key;
        mutable T value;
    };

    bool Insert(std::string key, T value) { return table.Insert({std::move(key), std::move(value)}) == Ok; }  // false: the key is there
    T* Find(std::string_view key) const {
        const Entry_s* entry = index.Find(key);
        return entry ? &entry->value : nullptr;
    }
    bool Delete(std::string_view key) { return index.DeleteKey(key) == Ok; }
    void Clear() { table.Clear(); }
    size_t Size() const { return table.Size(); }
    auto begin() const { return table.begin(); }
    auto end() const { return table.end(); }

private:
    Table_c<Entry_s> table;
    Index_c<Entry_s>& index = table.AddIndex(true, &Entry_s::key);
};

}  // namespace tabra

// ---- Tables by field list, for layouts known only at run time. Results as in tabra::Result_e; a null or closed handle answers -1 or -932.

struct FieldDef_s {  // 0 int32, 1 int16, 2 double, 3 char[size], 4 float, 5 pointer or handle, 6 pointer to a text, compared as text,
                     // 7 bytes[size], kept also behind a 0
    int type, size;  // a list ends with {100, 0}
};
struct TableDef_s {
    int initial, growth;  // rows to make room for; growth needs no hint
};
struct IndexDef_s {
    int kind;  // 1
    int unique;
};
struct Table_t;
struct Index_t;
struct Cursor_t;

Table_t* dbf_createtable(const TableDef_s&, const FieldDef_s*);  // null for an unknown type, no field, a missing end within 256 fields
int dbf_droptable(Table_t*);                                     // with its indexes and cursors
int dbf_cleartable(Table_t*);
Index_t* dbf_createindex(Table_t*, const IndexDef_s&, const int* columns);  // columns count from 0 and end with -1; at most 16
int dbf_dropindex(Index_t*);

// Rows are plain structs of the fields, each at its natural alignment.
int dbf_insert(Table_t*, const void* row);
int dbf_select(Index_t*, void* row);  // the key stands in the row, which is filled
int dbf_update(Index_t*, const void* row);
int dbf_delete(Index_t*, const void* row);

Cursor_t* dbf_opencursor_all(Table_t*);
Cursor_t* dbf_opencursor(Index_t*, const void* from, const void* to);  // both ends included
int dbf_fetch(Cursor_t*, void* row);
int dbf_updatecurrent(Cursor_t*, const void* row);
int dbf_deletecurrent(Cursor_t*);
int dbf_closecursor(Cursor_t*);

int dbf_alignfield(int type, int size, int offset);     // where such a field begins behind `offset`
int dbf_countrows(const Table_t*);                      // 0 for no table
std::vector<FieldDef_s> dbf_getfields(const Table_t*);  // without the end; empty for no table

// ---- The typed shells

namespace tabra {

template <class Row>
class Table_c<Row>::Iterator_c {
public:
    using value_type = Row;
    using difference_type = ptrdiff_t;
    using iterator_category = std::input_iterator_tag;
    using pointer = const Row*;
    using reference = const Row&;

    Iterator_c(const tables::Core_c& core, tables::RowNumber_t from) : core(&core), row(core.FindLiving(from, core.End())) {}
    const Row& operator*() const { return *static_cast<const Row*>(core->Row(row)); }
    const Row* operator->() const { return &**this; }
    Iterator_c& operator++() {
        row = core->FindLiving(row + 1, core->End());
        return *this;
    }
    void operator++(int) { ++*this; }
    bool operator==(const Iterator_c& other) const { return row == other.row; }

private:
    const tables::Core_c* core;
    tables::RowNumber_t row;
};

template <class Row>
template <class... Member>
Index_c<Row>& Table_c<Row>::AddIndex(bool unique, Member Row::*... keys) {
    static_assert(sizeof...(Member) > 0 && sizeof...(Member) <= tables::CoreIndex_c::MaxColumns);
    const auto column = []<class M>(M Row::*key) {
        alignas(Row) static const std::byte place[sizeof(Row)]{};  // only its addresses are looked at
        const auto* member = reinterpret_cast<const std::byte*>(&(reinterpret_cast<const Row*>(place)->*key));
        const auto read = [](const void* value, size_t) { return tables::MakeKey(*static_cast<const M*>(value)); };
        return tables::Column_s{static_cast<size_t>(member - place), sizeof(M), tables::KeyKind<M>(), read};
    };
    tables::CoreIndex_c* index = core.AddIndex(unique, {column(keys)...});
    qzAssert(index->IsUnique() == unique, "unique index over equal rows");
    return *indexes.emplace_back(new Index_c<Row>(*this, *index));
}

template <class Row>
int Table_c<Row>::Insert(Row row) {
    const tables::RowNumber_t number = core.Insert(&row);
    return number == tables::NoRow ? DuplicateKey : Ok;
}

template <class Row>
int Table_c<Row>::Replace(tables::RowNumber_t number, Row row) {
    if (!Get(number)) return NotFound;
    return core.Update(number, &row) ? Ok : DuplicateKey;
}

template <class Row>
int Table_c<Row>::Erase(tables::RowNumber_t number) {
    if (!Get(number)) return NotFound;
    core.Detach(number);
    core.Free(number);
    return Ok;
}

template <class Row>
int Index_c<Row>::Select(Row& row) const {
    const Row* found = table.Get(core.Find(core.KeysOf(&row)));
    if (found) row = *found;
    return found ? Ok : NotFound;
}

template <class Row>
int Index_c<Row>::Update(Row row) {
    const tables::RowNumber_t number = core.Find(core.KeysOf(&row));
    return table.Replace(number, std::move(row));
}

template <class Row>
Cursor_c<Row> Index_c<Row>::Rows(std::span<const tables::Key_s> keys) const {
    if (!core.IsUnique() || keys.size() < core.Columns()) return Cursor_c<Row>(table, tables::Walk_c(core.Select(keys, keys)));
    const tables::RowNumber_t row = core.Find(keys);
    return Cursor_c<Row>(table, tables::Walk_c(row, row == tables::NoRow ? row : row + 1));
}

template <class Row>
int Index_c<Row>::DeleteRows(std::span<const tables::Key_s> keys) {
    Cursor_c<Row> rows = Rows(keys);  // first all row numbers: the keys may lie in a row that goes
    int result = NotFound;
    while (rows.Next()) result = rows.DeleteCurrent();
    return result;
}

template <class Row>
const Row* Cursor_c<Row>::Next() {
    return table ? static_cast<const Row*>(walk.Next(table->core, current)) : nullptr;
}

}  // namespace tabra
