#pragma once

// An SQLite file, as every library opens one. Anybody may have written it, so only plain tables are taken, and nothing in it runs: no view
// or trigger, nothing that is calculated. Reading ends when it has gone through more than the file can hold.

#include <sqlite3.h>

#include <filesystem>
#include <fstream>
#include <limits>
#include <string>
#include <string_view>

#include "os/inside.h"

namespace tables {

class SqliteFile_c {
public:
    SqliteFile_c(const std::string& path, int flags) {  // as for sqlite3_open_v2
        std::error_code missing;
        const uintmax_t size = std::filesystem::file_size(path, missing);
        if (os::LeadsOut(path)) return;
        removeForeignJournal(path + "-journal");
        result = sqlite3_open_v2(path.c_str(), &handle, flags, nullptr);
        if (result != SQLITE_OK || missing || size == 0) return;  // a new one is our own
        for (const int option : {SQLITE_DBCONFIG_TRUSTED_SCHEMA, SQLITE_DBCONFIG_ENABLE_TRIGGER, SQLITE_DBCONFIG_ENABLE_VIEW})
            sqlite3_db_config(handle, option, 0, nullptr);
        sqlite3_db_config(handle, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
        Allow(size);
        sqlite3_progress_handler(
            handle, turn, [](void* left) { return static_cast<int>(--*static_cast<int64_t*>(left) < 0); }, &turnsLeft);
        if (!hasPlainTables()) result = SQLITE_CORRUPT;
        if (flags & SQLITE_OPEN_READWRITE) sqlite3_progress_handler(handle, 0, nullptr, nullptr);  // it may grow
    }
    ~SqliteFile_c() { sqlite3_close(handle); }
    SqliteFile_c(const SqliteFile_c&) = delete;
    SqliteFile_c& operator=(const SqliteFile_c&) = delete;

    bool IsOpen() const { return result == SQLITE_OK; }
    int Result() const { return result; }
    std::string Problem() const { return result == SQLITE_CORRUPT || !handle ? sqlite3_errstr(result) : sqlite3_errmsg(handle); }

    // How much may be read from now on. For whoever keeps a file open, and asks again.
    void Allow(uintmax_t size) {
        bytesLeft = 1'000'000 + 4 * static_cast<int64_t>(size);  // some read it twice
        turnsLeft = (10'000'000 + 10 * static_cast<int64_t>(size)) / turn;
    }
    // Whoever takes texts out of it counts them: a damaged file may hand out one page again and again.
    void Count(size_t bytes) {
        if ((bytesLeft -= static_cast<int64_t>(bytes)) < 0) turnsLeft = 0;
    }

    sqlite3* handle = nullptr;

private:
    static constexpr int turn = 1000;  // steps of SQLite's machine

    // The journal of a transaction over several files ends with the name of one, which SQLite deletes when it opens them again. We write
    // none such: who sends a model would choose the file.
    static void removeForeignJournal(const std::string& path) {
        constexpr std::string_view sign = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";  // behind the name
        std::ifstream journal(path, std::ios::binary);
        std::string end(sign.size(), ' ');
        std::error_code ignored;
        if (journal.seekg(-std::streamoff(sign.size()), std::ios::end).read(end.data(), std::streamsize(end.size())) && end == sign)
            std::filesystem::remove(path, ignored);
    }

    bool hasPlainTables() const {  // also when that can't be told: whoever reads it will find out why
        sqlite3_stmt* others = nullptr;
        // Whatever calculates stands in brackets of its own, or behind one of these words.
        sqlite3_prepare_v2(
            handle,
            "SELECT 1 FROM sqlite_schema WHERE type NOT IN ('table', 'index') OR sql LIKE '%virtual%' OR sql LIKE '%default%'"
            " OR sql LIKE '%)%where%' OR replace(sql, 'PRIMARY KEY(', '') LIKE '%(%(%' LIMIT 1",
            -1, &others, nullptr);
        const bool isPlain = !others || sqlite3_step(others) != SQLITE_ROW;
        sqlite3_finalize(others);
        return isPlain;
    }

    int result = SQLITE_CANTOPEN;
    int64_t turnsLeft = 0, bytesLeft = std::numeric_limits<int64_t>::max();
};

}  // namespace tables
