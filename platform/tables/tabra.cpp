#include "tables/tabra.h"

#include <algorithm>
#include <cstring>
#include <unordered_set>

struct Table_t {
    explicit Table_t(const tables::RowType_s& type) : core(type), rowSize(type.size) {}

    tables::Core_c core;
    size_t rowSize;
    std::vector<tables::Column_s> fields;
    std::vector<FieldDef_s> definition;
    std::vector<Index_t*> indexes;
    std::vector<Cursor_t*> cursors;
};

struct Index_t {
    Table_t* table;
    tables::CoreIndex_c* core;
};

struct Cursor_t {
    Table_t* table;
    tables::Walk_c walk;
    tables::RowNumber_t current = tables::NoRow;
};

namespace {

using tables::Key_s;
using tables::NoRow;

std::unordered_set<const void*>& livingHandles() {
    static auto& all = *new std::unordered_set<const void*>;
    return all;
}

bool isLiving(const void* handle) { return handle && livingHandles().contains(handle); }

template <class T>
Key_s readField(const void* member, size_t) {
    T value;
    std::memcpy(&value, member, sizeof(T));
    return tables::MakeKey(value);
}

Key_s readText(const void* member, size_t size) {
    const char* text = static_cast<const char*>(member);
    return Key_s(std::string_view(text, strnlen(text, size)));
}

struct FieldType_s {
    size_t size;  // 0: told by the field
    size_t alignment;
    Key_s::Kind_e kind;
    Key_s (*read)(const void* member, size_t size);
};
constexpr FieldType_s fieldTypes[] = {{4, 4, Key_s::Integer, readField<int32_t>},  {2, 2, Key_s::Integer, readField<int16_t>},
                                      {8, 8, Key_s::Real, readField<double>},      {0, 1, Key_s::Text, readText},
                                      {4, 4, Key_s::Real, readField<float>},       {8, 8, Key_s::Integer, readField<int64_t>},
                                      {8, 8, Key_s::Text, readField<const char*>}, {0, 1, Key_s::Text, readText}};
constexpr int maxFields = 256, endOfFields = 100;

size_t alignUp(size_t offset, size_t alignment) { return (offset + alignment - 1) / alignment * alignment; }

void takeBytes(void* place, void* row, size_t size) { std::memcpy(place, row, size); }
void exchangeBytes(void* row, void* other, size_t size) {
    std::swap_ranges(static_cast<std::byte*>(row), static_cast<std::byte*>(row) + size, static_cast<std::byte*>(other));
}

std::vector<std::byte> copyOf(const Table_t& table, const void* row) {
    const auto* bytes = static_cast<const std::byte*>(row);
    return {bytes, bytes + table.rowSize};
}

int replaceRow(Table_t& table, tables::RowNumber_t number, const void* row) {
    if (number == NoRow || !table.core.Row(number)) return tabra::NotFound;
    return table.core.Update(number, copyOf(table, row).data()) ? tabra::Ok : tabra::DuplicateKey;
}

int eraseRow(Table_t& table, tables::RowNumber_t number) {
    if (number == NoRow || !table.core.Row(number)) return tabra::NotFound;
    table.core.Detach(number);
    table.core.Free(number);
    return tabra::Ok;
}

Cursor_t* openCursor(Table_t* table, tables::Walk_c walk) {
    auto* cursor = new Cursor_t{table, std::move(walk)};
    table->cursors.push_back(cursor);
    livingHandles().insert(cursor);
    return cursor;
}

template <class Handle>
void drop(Handle* handle) {
    livingHandles().erase(handle);
    delete handle;
}

}  // namespace

int dbf_alignfield(int type, int size, int offset) {
    (void)size;
    if (type < 0 || type >= static_cast<int>(std::size(fieldTypes)) || offset < 0) return offset;
    return static_cast<int>(alignUp(static_cast<size_t>(offset), fieldTypes[type].alignment));
}

Table_t* dbf_createtable(const TableDef_s& definition, const FieldDef_s* field) {
    std::vector<tables::Column_s> fields;
    const FieldDef_s* const first = field;
    size_t size = 0, widest = 1;
    for (; field && field->type != endOfFields; field++) {
        if (field->type < 0 || field->type >= static_cast<int>(std::size(fieldTypes)) || fields.size() == maxFields) return nullptr;
        const auto& [fixedSize, alignment, kind, read] = fieldTypes[field->type];
        if (!fixedSize && field->size <= 0) return nullptr;
        const size_t width = fixedSize ? fixedSize : static_cast<size_t>(field->size);
        size = alignUp(size, alignment);
        fields.push_back({size, width, kind, read});
        size += width;
        widest = std::max(widest, alignment);
    }
    if (fields.empty()) return nullptr;
    auto* table = new Table_t({alignUp(size, widest), widest, takeBytes, exchangeBytes, [](void*) {}});
    table->fields = std::move(fields);
    table->definition.assign(first, field);
    if (definition.initial > 0) table->core.Reserve(static_cast<size_t>(definition.initial));
    livingHandles().insert(table);
    return table;
}

int dbf_countrows(const Table_t* table) { return isLiving(table) ? static_cast<int>(table->core.Size()) : 0; }

std::vector<FieldDef_s> dbf_getfields(const Table_t* table) { return isLiving(table) ? table->definition : std::vector<FieldDef_s>(); }

int dbf_droptable(Table_t* table) {
    if (!isLiving(table)) return tabra::NoTable;
    for (Cursor_t* cursor : table->cursors) drop(cursor);
    for (Index_t* index : table->indexes) drop(index);
    drop(table);
    return tabra::Ok;
}

int dbf_cleartable(Table_t* table) {
    if (!isLiving(table)) return tabra::NoTable;
    table->core.Clear();
    return tabra::Ok;
}

Index_t* dbf_createindex(Table_t* table, const IndexDef_s& definition, const int* columns) {
    if (!isLiving(table) || !columns) return nullptr;
    std::vector<tables::Column_s> keys;
    for (; *columns != -1; columns++) {
        if (*columns < 0 || static_cast<size_t>(*columns) >= table->fields.size() || keys.size() == tables::CoreIndex_c::MaxColumns)
            return nullptr;
        keys.push_back(table->fields[static_cast<size_t>(*columns)]);
    }
    if (keys.empty()) return nullptr;
    tables::CoreIndex_c* core = table->core.AddIndex(definition.unique != 0, std::move(keys));
    qzAssert(core->IsUnique() == (definition.unique != 0), "unique index over equal rows");
    auto* index = new Index_t{table, core};
    table->indexes.push_back(index);
    livingHandles().insert(index);
    return index;
}

int dbf_dropindex(Index_t* index) {
    if (!isLiving(index)) return tabra::NoTable;
    index->table->core.DropIndex(index->core);
    std::erase(index->table->indexes, index);
    drop(index);
    return tabra::Ok;
}

int dbf_insert(Table_t* table, const void* row) {
    if (!isLiving(table) || !row) return tabra::NoTable;
    return table->core.Insert(copyOf(*table, row).data()) == NoRow ? tabra::DuplicateKey : tabra::Ok;
}

int dbf_select(Index_t* index, void* row) {
    if (!isLiving(index) || !row) return tabra::NoTable;
    const tables::RowNumber_t found = index->core->Find(index->core->KeysOf(row));
    if (found == NoRow) return tabra::NotFound;
    std::memcpy(row, index->table->core.Row(found), index->table->rowSize);
    return tabra::Ok;
}

int dbf_update(Index_t* index, const void* row) {
    if (!isLiving(index) || !row) return tabra::NoTable;
    return replaceRow(*index->table, index->core->Find(index->core->KeysOf(row)), row);
}

int dbf_delete(Index_t* index, const void* row) {
    if (!isLiving(index) || !row) return tabra::NoTable;
    const auto keys = index->core->KeysOf(row);
    int result = tabra::NotFound;
    for (const tables::RowNumber_t found : index->core->Select(keys, keys)) result = eraseRow(*index->table, found);
    return result;
}

Cursor_t* dbf_opencursor_all(Table_t* table) { return isLiving(table) ? openCursor(table, tables::Walk_c(0, table->core.End())) : nullptr; }

Cursor_t* dbf_opencursor(Index_t* index, const void* from, const void* to) {
    if (!isLiving(index) || !from || !to) return nullptr;
    return openCursor(index->table, tables::Walk_c(index->core->Select(index->core->KeysOf(from), index->core->KeysOf(to))));
}

int dbf_fetch(Cursor_t* cursor, void* row) {
    if (!isLiving(cursor) || !row) return tabra::NoCursor;
    const void* content = cursor->walk.Next(cursor->table->core, cursor->current);
    if (!content) return tabra::End;
    std::memcpy(row, content, cursor->table->rowSize);
    return tabra::Ok;
}

int dbf_updatecurrent(Cursor_t* cursor, const void* row) {
    return isLiving(cursor) && row ? replaceRow(*cursor->table, cursor->current, row) : tabra::NoCursor;
}

int dbf_deletecurrent(Cursor_t* cursor) { return isLiving(cursor) ? eraseRow(*cursor->table, cursor->current) : tabra::NoCursor; }

int dbf_closecursor(Cursor_t* cursor) {
    if (!isLiving(cursor)) return tabra::NoCursor;
    std::erase(cursor->table->cursors, cursor);
    drop(cursor);
    return tabra::Ok;
}
