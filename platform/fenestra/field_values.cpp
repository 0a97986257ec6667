/*
 * Takes a snapshot of the current dialog's fields and writes single values back. A table travels
 * as one string of raw rows, which contentOf builds and fill takes apart, so both must keep the
 * same layout.
 */
#include "fenestra/field_values.h"

#include <cstring>

#include "fenestra/inside/current.h"
#include "fenestra/inside/rows.h"
#include "fenestra/lists.h"

namespace fenestra {

namespace {

// Rows count from 1. With records of 12 bytes each row takes 16, the first 4 for the key.
std::string contentOf(Object_s& table) {  // the key of each row, and its record
    Rows_c& rows = RowsOf(table);
    std::string content;
    for (int i = 1; i <= rows.Count(); ++i) {
        const int32_t key = rows.Key(i);
        content.append(reinterpret_cast<const char*>(&key), sizeof key);
        content.append(rows.Record(i), size_t(rows.RecordSize()));
    }
    return content;
}

bool fill(Object_s& table, const std::string& content) {
    int32_t key = 0;
    const std::string name = table.Name();
    const size_t size = sizeof key + size_t(RowsOf(table).RecordSize());
    // Equal content ends here, before the rows are deleted and inserted again.
    if (content == contentOf(table)) return true;
    bool isDone = dad_tabledeleterow(name.c_str(), FNK_ALL, FNK_ALL_ROWS, 0) == FNK_ERROR_OK;
    // Only whole rows are read: of 40 bytes with rows of 16, those at 0 and 16.
    for (size_t at = 0; at + size <= content.size(); at += size) {
        std::memcpy(&key, content.data() + at, sizeof key);
        isDone &= dad_tableinsertrow(name.c_str(), key, 0, content.data() + at + sizeof key) == FNK_ERROR_OK;
    }
    return isDone;
}

}  // namespace

std::map<std::string, FieldValue_t> ReadFields() {
    std::map<std::string, FieldValue_t> values;
    if (Object_s* const dialog = CurrentDialog())
        ForEachBelow(*dialog, [&](Object_s& field) {
            const bool isTable = field.Is("table");
            if (!(isTable || (HoldsValue(field) && !field.Is("textlabel"))) || !IsManaged(field, *dialog)) return;
            values[field.Name()] = isTable ? contentOf(field) : ValueOf(field).value;
        });
    return values;
}

bool WriteField(const std::string& name, const FieldValue_t& value) {
    Object_s* const field = FindField(name.c_str());
    // For a table the value must hold a string, or std::get throws.
    if (field && field->Is("table")) return fill(*field, std::get<std::string>(value));
    return field && HoldsValue(*field) && StoreValue(*field, value);
}

}  // namespace fenestra
