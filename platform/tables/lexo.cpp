/*
 * Keeps table definitions by name and the tables made from them by number, and stores rows of a
 * table in a binary file. A definition must be registered before CreateVirtualTable can build a
 * table and its indexes from it; after that both are looked up by the table's number. The file
 * functions work on any table whose fields they can ask for: a head with the number and size of
 * the rows, then the rows as they lie in memory. Writer and reader both compute the row layout
 * from the fields, as the file doesn't describe them.
 */
#include "tables/lexo.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <map>

#include "fundora/file.h"
#include "fundora/log.h"

namespace {

// The values up to TextPointer are also positions in the widths of widthOf, so the two must change
// together.
enum FieldType_e { Int32 = 0, Int16 = 1, Double = 2, Text = 3, Float = 4, Pointer = 5, TextPointer = 6, Bytes = 7, EndOfFields = 100 };

struct MadeTable_s {
    // Points into the map of definitions, whose elements stay in place when others are added; none
    // is ever removed.
    const TableDefinition_s* definition;
    Table_t* table;
    std::map<std::string, Index_t*, std::less<>> indexes;
};

// Made at the first call, so definitions can be registered even while other static objects are
// being set up.
std::map<std::string, TableDefinition_s, std::less<>>& definitions() {
    static std::map<std::string, TableDefinition_s, std::less<>> all;
    return all;
}

std::map<int, MadeTable_s>& madeTables() {
    static std::map<int, MadeTable_s> all;
    return all;
}

int columnOf(const TableDefinition_s& definition, std::string_view name) {  // -1 when there is none
    const auto found = std::ranges::find(definition.fields, name, &TableDefinition_s::Field_s::name);
    return found == definition.fields.end() ? -1 : static_cast<int>(found - definition.fields.begin());
}

bool isAsLongAsTold(int type) { return type == Text || type == Bytes; }

// Text and Bytes bring their own size, so the 0 in the place of Text is never used. EndOfFields
// must not get here, as it lies far behind the end of the list.
size_t widthOf(const FieldDef_s& field) {
    static constexpr size_t widths[] = {4, 2, 8, 0, 4, 8, 8};
    return isAsLongAsTold(field.type) ? static_cast<size_t>(field.size) : widths[field.type];
}

struct Layout_s {
    std::vector<size_t> offsets;
    size_t size = 0;
};

Layout_s layoutOf(const std::vector<FieldDef_s>& fields) {
    Layout_s layout;
    int end = 0, widest = 1;
    for (const FieldDef_s& field : fields) {
        const int offset = dbf_alignfield(field.type, field.size, end);
        layout.offsets.push_back(static_cast<size_t>(offset));
        end = offset + static_cast<int>(widthOf(field));
        widest = std::max(widest, dbf_alignfield(field.type, field.size, 1));  // behind one byte: its alignment
    }
    // Rounds up to a multiple of the widest alignment: an end of 6 with a widest of 4 gives (6 +
    // 3) / 4 * 4 = 8. As widest starts at 1, an empty list gives 0 and no division by zero.
    layout.size = static_cast<size_t>((end + widest - 1) / widest * widest);
    return layout;
}

}  // namespace

// Everything is checked before the definition is stored, and CreateVirtualTable relies on it: an
// unknown column would become -1, which ends a column list early, and a type outside the range
// could end the field list. A name that is taken keeps its first definition.
bool dbd_definevirtualtable(const TableDefinition_s& definition) {
    if (definition.name.empty() || definition.fields.empty() || definitions().contains(definition.name)) return false;
    for (const auto& field : definition.fields)
        if (field.type < Int32 || field.type > Bytes || (isAsLongAsTold(field.type) && field.size <= 0)) return false;
    for (const auto& index : definition.indexes)
        if (index.columns.empty() || std::ranges::any_of(index.columns, [&](const auto& name) { return columnOf(definition, name) < 0; }))
            return false;
    definitions().emplace(definition.name, definition);
    return true;
}

// False when the name isn't defined, the number is in use or the table can't be made; nothing is
// registered then. One definition may serve several numbers.
bool dbv::CreateVirtualTable(std::string_view name, int number, int, int, int) {
    const auto found = definitions().find(name);
    if (found == definitions().end() || madeTables().contains(number)) return false;
    const TableDefinition_s& definition = found->second;
    std::vector<FieldDef_s> fields;
    for (const auto& field : definition.fields) fields.push_back({field.type, field.size});
    fields.push_back({EndOfFields, 0});
    Table_t* table = dbf_createtable({}, fields.data());
    if (!table) return false;
    MadeTable_s made{&definition, table, {}};
    for (const auto& index : definition.indexes) {
        std::vector<int> columns;
        for (const std::string& column : index.columns) columns.push_back(columnOf(definition, column));
        columns.push_back(-1);
        made.indexes[index.name] = dbf_createindex(table, {1, index.unique}, columns.data());
    }
    madeTables().emplace(number, std::move(made));
    return true;
}

Table_t* dbd_gettable(int number) {
    const auto found = madeTables().find(number);
    return found == madeTables().end() ? nullptr : found->second.table;
}

Index_t* dbd_getvirtualindexpointer(int number, std::string_view index) {
    const auto found = madeTables().find(number);
    if (found == madeTables().end()) return nullptr;
    const auto made = found->second.indexes.find(index);
    return made == found->second.indexes.end() ? nullptr : made->second;
}

// ---- Table files. Little-endian machines only, so that a row in memory is a row in the file.

static_assert(std::endian::native == std::endian::little);

namespace {

// An address means nothing once it is read back in another run, so tables with such fields are
// neither written nor read.
bool hasPointers(const std::vector<FieldDef_s>& fields) {
    return std::ranges::any_of(fields, [](const FieldDef_s& field) { return field.type == Pointer || field.type == TextPointer; });
}

}  // namespace

int dbv_writetable(ToolFile_c* file, Table_t* table) {
    const std::vector<FieldDef_s> fields = dbf_getfields(table);
    if (!file || fields.empty() || hasPointers(fields)) return tabra::NoTable;
    const Layout_s layout = layoutOf(fields);
    // The reader expects exactly this many rows, so the table must not change between the count
    // and the end of the walk.
    const int32_t head[] = {dbf_countrows(table), static_cast<int32_t>(layout.size)};
    std::string bytes(reinterpret_cast<const char*>(head), sizeof head);
    std::vector<char> row(layout.size);
    Cursor_t* cursor = dbf_opencursor_all(table);
    while (dbf_fetch(cursor, row.data()) == tabra::Ok) {
        std::string clean(layout.size, '\0');  // what stands behind the end of a text or between fields stays out of the file
        for (size_t i = 0; i < fields.size(); i++) {
            const char* from = &row[layout.offsets[i]];
            // A text is copied up to its first zero byte, or whole when it fills the field: "ab"
            // in a field of 8 copies 2 bytes and leaves 6 zeros.
            const size_t width = fields[i].type == Text ? strnlen(from, widthOf(fields[i])) : widthOf(fields[i]);
            std::copy_n(from, width, &clean[layout.offsets[i]]);
        }
        bytes += clean;
    }
    dbf_closecursor(cursor);
    return tool_fwrite(bytes, file) ? 0 : -1;
}

// All rows are read before the table is touched, so a damaged file leaves it as it was. Mode 1
// adds to the rows that are there; any other mode replaces them.
int dbv_readtableinmode(ToolFile_c* file, Table_t* table, int mode) {
    constexpr int damaged = -2;
    const std::vector<FieldDef_s> fields = dbf_getfields(table);
    if (!file || fields.empty() || hasPointers(fields)) return tabra::NoTable;
    const Layout_s layout = layoutOf(fields);
    int32_t head[2];
    if (tool_fread(reinterpret_cast<char*>(head), sizeof head, file) != sizeof head) return damaged;
    const auto [count, size] = head;
    // The sign is tested first, as a negative size would turn into a huge number in the cast.
    if (count < 0 || size < 0 || static_cast<size_t>(size) != layout.size) return damaged;
    std::vector<std::vector<char>> rows;
    for (int i = 0; i < count; i++) {
        std::vector<char>& row = rows.emplace_back(layout.size);
        if (tool_fread(row.data(), row.size(), file) != row.size()) return damaged;
        // Puts an end into each text field, whatever the file holds, so that reading it as a text
        // stops inside the field.
        for (size_t f = 0; f < fields.size(); f++)
            if (fields[f].type == Text) row[layout.offsets[f] + widthOf(fields[f]) - 1] = '\0';
    }
    if (mode != 1) dbf_cleartable(table);
    // A refused row is logged and skipped; the rest still go in and the result stays 0.
    for (const auto& row : rows)
        if (dbf_insert(table, row.data()) != tabra::Ok) logPrintf(2, "Warning: a row that is there twice was left out\n");
    return 0;
}
