/*
 * Writes the contents of an SQLite file as readable text: for each table a line with its number of
 * rows, then its rows as blocks of name=value lines. Write checks the head of the file, opens it
 * for reading only and lets dumpTables walk the tables, while Output_c decides what is shown and
 * when a table has had enough rows. The tables come by name and the rows by key, so the text does
 * not hang on the order of insertion.
 */
#include <charconv>
#include <fstream>
#include <map>

#include "fundora/file.h"
#include "tables/memora.h"
#include "tables/sqlite_file.h"

namespace dbv {
namespace {

class Output_c {
public:
    Output_c(ToolFile_c* file, bool withGuids, int maxRows) : file(file), withGuids(withGuids), maxRows(maxRows) {}
    bool Begin(std::string_view table, size_t rows) {  // false: only the number of rows is wanted
        tool_fwrite(std::string(table) + ": " + std::to_string(rows) + " rows\n", file);
        written = 0;
        return maxRows != 0;
    }
    // With maxRows 2 the first call gives true and the second writes its row and gives false. A
    // negative maxRows is never reached, so the rows have no limit.
    bool Row(std::span<const std::pair<std::string, std::string>> values) {  // names and values; false: enough
        if (maxRows >= 0 && written >= maxRows) return false;
        std::string text = "\n";
        for (const auto& [name, value] : values) {
            if (!withGuids && (name == "guid" || name == "GUID")) continue;
            text += name + '=';
            // A line break inside a value would look like the start of another value, so it is
            // written as a backslash and an n.
            for (const char c : value) text += c == '\n' ? "\\n" : std::string(1, c);
            text += '\n';
        }
        tool_fwrite(text, file);
        return ++written != maxRows;
    }

private:
    ToolFile_c* file;
    bool withGuids;  // values named "guid" are left out otherwise
    int maxRows, written = 0;
};

using Statement_t = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)>;
// Null when SQLite refuses the text, so callers test the result before they step. The deleter
// finalizes the statement at the end of its scope.
Statement_t prepare(sqlite3* database, const std::string& sql) {
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(database, sql.c_str(), -1, &statement, nullptr);
    return {statement, sqlite3_finalize};
}

// Quotes a name for use inside a statement, as names can't be bound as parameters: a"b becomes
// "a""b".
std::string sqlName(std::string_view name) {
    std::string text = "\"";
    for (const char c : name) text += c == '"' ? "\"\"" : std::string(1, c);
    return text + '"';
}

std::string columnText(sqlite3_stmt* row, int column) {
    const auto size = static_cast<size_t>(sqlite3_column_bytes(row, column));
    if (sqlite3_column_type(row, column) != SQLITE_BLOB) {
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(row, column));
        return text ? std::string(text, size) : std::string();
    }
    const auto* bytes = static_cast<const std::byte*>(sqlite3_column_blob(row, column));
    if (size == 16) return dbv_guidtostring(std::span<const std::byte, 16>(bytes, 16));
    // The order of the bytes counts too, as each one is mixed in before a multiplication.
    uint64_t sum = 0xcbf29ce484222325u;  // enough to see that two differ
    for (size_t i = 0; i < size; i++) sum = (sum ^ std::to_integer<uint64_t>(bytes[i])) * 0x100000001b3u;
    return std::to_string(size) + " bytes, " + std::to_string(sum);
}

bool dumpTables(sqlite3* database, Output_c& out) {
    const Statement_t tables =
        prepare(database, "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY name");
    if (!tables) return false;
    int result;
    while ((result = sqlite3_step(tables.get())) == SQLITE_ROW) {
        const std::string name = columnText(tables.get(), 0), table = sqlName(name);
        const Statement_t count = prepare(database, "SELECT count(*) FROM " + table);
        if (!count || sqlite3_step(count.get()) != SQLITE_ROW) return false;
        if (!out.Begin(name, static_cast<size_t>(sqlite3_column_int64(count.get(), 0)))) continue;

        // Column 5 of table_info is the place in the primary key, counted from 1, or 0 outside it.
        // The map sorts by that place, so a key over (b, a) orders by b first, wherever the
        // columns stand in the table.
        std::map<int, std::string> keys;
        const Statement_t columns = prepare(database, "PRAGMA table_info(" + table + ")");
        while (columns && sqlite3_step(columns.get()) == SQLITE_ROW)
            if (const int place = sqlite3_column_int(columns.get(), 5)) keys[place] = sqlName(columnText(columns.get(), 1));
        std::string order;
        for (const auto& [place, key] : keys) order += (order.empty() ? "" : ", ") + key;

        // Only a table without a primary key is ordered by rowid; one made WITHOUT ROWID must have
        // a key, so it never gets there.
        const Statement_t rows = prepare(database, "SELECT * FROM " + table + " ORDER BY " + (order.empty() ? "rowid" : order));
        if (!rows) return false;
        std::vector<std::pair<std::string, std::string>> values;
        while ((result = sqlite3_step(rows.get())) == SQLITE_ROW) {
            values.clear();
            // NULL is left out altogether, which tells it from an empty text, shown as a name with
            // nothing behind the equals sign.
            for (int i = 0; i < sqlite3_column_count(rows.get()); i++)
                if (sqlite3_column_type(rows.get(), i) != SQLITE_NULL)
                    values.emplace_back(sqlite3_column_name(rows.get(), i), columnText(rows.get(), i));
            if (!out.Row(values)) break;
        }
        // SQLITE_ROW is left here when Row had enough and the loop was broken off, which is no
        // failure.
        if (result != SQLITE_ROW && result != SQLITE_DONE) return false;
    }
    return result == SQLITE_DONE;
}

template <class Write>
bool writeFile(const std::string& path, Write write) {
    ToolFile_c* file = gr_fopen(path, "w", false);
    if (!file) return false;
    const bool isWhole = write(file);
    // The close stands first in the condition so that it also happens after a failed write.
    if (gr_fclose(&file) && isWhole) return gr_fmove(path);
    gr_fdrop(path);
    return false;
}

}  // namespace

bool DumpDatabase_c::Write(std::string_view databaseFile, std::string_view) {
    const std::string name(databaseFile);
    char head[16] = {};
    std::ifstream(name, std::ios::binary).read(head, sizeof head);
    // A missing or short file leaves zeros in head and fails here. So does an empty file, which
    // SQLite itself would open as an empty database.
    if (std::string_view(head, 15) != "SQLite format 3") return false;
    const tables::SqliteFile_c database(name, SQLITE_OPEN_READONLY);
    return database.IsOpen() && writeFile(path, [&](ToolFile_c* file) {
               Output_c out(file, withGuids, maxRows);
               return dumpTables(database.handle, out);
           });
}

}  // namespace dbv
