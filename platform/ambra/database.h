#pragma once

// An SQLite file as the stores read and write it. It remembers a failure, so that a row of calls needs one look at the end.

#include <sqlite3.h>

#include <string>
#include <string_view>

namespace environment {

class Database_c {
public:
    Database_c(const std::string& path, int flags) : good(sqlite3_open_v2(path.c_str(), &handle, flags, nullptr) == SQLITE_OK) {}
    ~Database_c() { sqlite3_close(handle); }
    Database_c(const Database_c&) = delete;
    Database_c& operator=(const Database_c&) = delete;

    bool IsGood() const { return good; }
    void Execute(const char* sql) { Note(sqlite3_exec(handle, sql, nullptr, nullptr, nullptr)); }
    std::string Problem() const { return sqlite3_errmsg(handle); }

private:
    friend class Statement_c;
    void Note(int result) { good = good && (result == SQLITE_OK || result == SQLITE_DONE || result == SQLITE_ROW); }

    sqlite3* handle = nullptr;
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
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
        return text ? std::string(text, static_cast<size_t>(sqlite3_column_bytes(statement, column))) : std::string();
    }

private:
    void Bind(int place, int value) { sqlite3_bind_int(statement, place, value); }
    void Bind(int place, double value) { sqlite3_bind_double(statement, place, value); }
    void Bind(int place, std::string_view value) {
        sqlite3_bind_text(statement, place, value.data(), static_cast<int>(value.size()), SQLITE_TRANSIENT);
    }

    Database_c& database;
    sqlite3_stmt* statement = nullptr;
};

}  // namespace environment
