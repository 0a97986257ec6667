/*
 * Turns SQLite result codes into one lasting flag. Execute and the prepare and step calls of
 * Statement_c pass their results to Note, which can turn good off but never on again; after a
 * failed prepare, stepping the null statement fails as well, so Next gives no rows. A statement
 * keeps a reference to its database and must therefore end first.
 */
#pragma once

// An SQLite file as the stores read and write it. It remembers a failure, so that a row of calls needs one look at the end.

#include <string>
#include <string_view>

#include "tables/sqlite_file.h"

namespace environment {

class Database_c : private tables::SqliteFile_c {
public:
    Database_c(const std::string& path, int flags) : SqliteFile_c(path, flags), good(IsOpen()) {}

    bool IsGood() const { return good; }
    void Execute(const char* sql) { Note(sqlite3_exec(handle, sql, nullptr, nullptr, nullptr)); }
    using SqliteFile_c::Problem;

private:
    friend class Statement_c;
    void Note(int result) { good = good && (result == SQLITE_OK || result == SQLITE_DONE || result == SQLITE_ROW); }

    bool good;
};

class Statement_c {
public:
    Statement_c(Database_c& database, const char* sql) : database(database) {
        database.Note(sqlite3_prepare_v2(database.handle, sql, -1, &statement, nullptr));
    }
    ~Statement_c() { sqlite3_finalize(statement); }
    Statement_c(const Statement_c&) = delete;
    Statement_c& operator=(const Statement_c&) = delete;

    template <class... T>
    void Run(const T&... values) {  // once with these parameters
        // SQLite counts parameters from 1, but columns from 0. The fold binds from left to right:
        // Run(a, b) puts a in place 1 and b in place 2.
        int place = 0;
        (Bind(++place, values), ...);
        database.Note(sqlite3_step(statement));
        sqlite3_reset(statement);
    }
    bool Next() {  // the next row of the answer
        const int result = sqlite3_step(statement);
        database.Note(result);
        return result == SQLITE_ROW;
    }
    int Columns() const { return sqlite3_column_count(statement); }
    int Type(int column) const { return sqlite3_column_type(statement, column); }
    int Integer(int column) const { return sqlite3_column_int(statement, column); }
    double Real(int column) const { return sqlite3_column_double(statement, column); }
    std::string Text(int column) const {
        // The text is fetched before its size, because the size must be that of the converted
        // text. SQL NULL gives an empty string.
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
        const auto size = static_cast<size_t>(sqlite3_column_bytes(statement, column));
        database.Count(size);
        return text ? std::string(text, size) : std::string();
    }

private:
    void Bind(int place, int value) { sqlite3_bind_int(statement, place, value); }
    void Bind(int place, double value) { sqlite3_bind_double(statement, place, value); }
    void Bind(int place, std::string_view value) {
        // SQLITE_TRANSIENT makes SQLite copy the bytes, so the view need only live through this
        // call.
        sqlite3_bind_text(statement, place, value.data(), static_cast<int>(value.size()), SQLITE_TRANSIENT);
    }

    Database_c& database;
    sqlite3_stmt* statement = nullptr;
};

}  // namespace environment
