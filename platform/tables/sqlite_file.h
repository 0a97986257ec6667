#pragma once

// An SQLite file, as every library opens one. Anybody may have written it, so nothing in it runs: a view or a trigger in place of a table,
// columns that are calculated, other functions of the schema. A query ends when it has gone through more than the file can hold.

#include <sqlite3.h>

#include <filesystem>
#include <limits>
#include <string>

namespace tables {

class SqliteFile_c {
public:
    SqliteFile_c(const std::string& path, int flags) {  // as for sqlite3_open_v2
        std::error_code missing;
        const uintmax_t size = std::filesystem::file_size(path, missing);
        result = sqlite3_open_v2(path.c_str(), &handle, flags, nullptr);
        if (result != SQLITE_OK) return;
        sqlite3_db_config(handle, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
        sqlite3_db_config(handle, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
        sqlite3_db_config(handle, SQLITE_DBCONFIG_ENABLE_TRIGGER, 0, nullptr);
        sqlite3_db_config(handle, SQLITE_DBCONFIG_ENABLE_VIEW, 0, nullptr);
        if (missing || size == 0) return;  // a new one
        constexpr int turn = 1000;
        bytesLeft = 1'000'000 + 4 * static_cast<int64_t>(size);  // some read it twice
        turnsLeft = (10'000'000 + 10 * static_cast<int64_t>(size)) / turn;
        sqlite3_progress_handler(
            handle, turn, [](void* left) { return static_cast<int>(--*static_cast<int64_t*>(left) < 0); }, &turnsLeft);
        if (!hasPlainTables()) result = SQLITE_CORRUPT;
    }
    ~SqliteFile_c() { sqlite3_close(handle); }
    SqliteFile_c(const SqliteFile_c&) = delete;
    SqliteFile_c& operator=(const SqliteFile_c&) = delete;

    bool IsOpen() const { return result == SQLITE_OK; }
    int Result() const { return result; }
    std::string Problem() const { return result == SQLITE_CORRUPT || !handle ? sqlite3_errstr(result) : sqlite3_errmsg(handle); }

    // Whoever takes texts out of it counts them: a damaged file may hand out one page again and again.
    void Count(size_t bytes) {
        if ((bytesLeft -= static_cast<int64_t>(bytes)) < 0) turnsLeft = 0;
    }

    sqlite3* handle = nullptr;

private:
    bool hasPlainTables() const {  // also when that can't be told: whoever reads it will find out why
        for (const char* query : {"SELECT 1 FROM sqlite_schema WHERE type NOT IN ('table', 'index') OR sql LIKE '%virtual%' LIMIT 1",
                                  "SELECT 1 FROM sqlite_schema AS t, pragma_table_xinfo(t.name) AS c"
                                  " WHERE t.type = 'table' AND (c.hidden OR c.dflt_value IS NOT NULL) LIMIT 1"}) {
            sqlite3_stmt* statement = nullptr;
            sqlite3_prepare_v2(handle, query, -1, &statement, nullptr);
            const bool isOther = statement && sqlite3_step(statement) == SQLITE_ROW;
            sqlite3_finalize(statement);
            if (isOther) return false;
        }
        return true;
    }

    int result = SQLITE_OK;
    int64_t turnsLeft = 0, bytesLeft = std::numeric_limits<int64_t>::max();
};

}  // namespace tables
