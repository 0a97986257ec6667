/*
 * Keeps the changes of objects in an SQLite file and puts the history of one object together from
 * it. Append writes a batch in one transaction. Load reads what the file holds for one GUID, then
 * fills the gaps from the model's own row and the unsaved change. The folder given to SetModel or
 * SetFolder leads to the file, so one of them comes first. Load reads through a connection that
 * outlives the call, while Clear and Append open their own.
 */
#include "corpa/history/history.h"

#include <sys/stat.h>

#include <algorithm>

#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "tables/sqlite_file.h"

namespace libhistory {

namespace {

class Database_c : public tables::SqliteFile_c {
public:
    // Opening read-only fails where no file stands, and Clear uses that as its test.
    Database_c(const std::string& path, bool create)
        : SqliteFile_c(path, create ? SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE : SQLITE_OPEN_READONLY) {
        if (IsOpen()) sqlite3_busy_timeout(handle, 2000);
    }

    explicit operator bool() const { return IsOpen(); }
    bool Run(const char* sql) { return sqlite3_exec(handle, sql, nullptr, nullptr, nullptr) == SQLITE_OK; }
};

class Statement_c {
public:
    // Where preparing fails, as with a table that doesn't exist yet, the handle stays null, and
    // Row and Done answer false instead of stepping.
    Statement_c(Database_c& database, const char* sql) : database(database) {
        sqlite3_prepare_v2(database.handle, sql, -1, &handle, nullptr);
    }
    ~Statement_c() { sqlite3_finalize(handle); }
    Statement_c(const Statement_c&) = delete;
    Statement_c& operator=(const Statement_c&) = delete;

    // SQLITE_TRANSIENT makes SQLite copy the text, so it may change or go before the step. Places
    // count from 1, columns from 0.
    void Bind(int place, const std::string& text) {
        sqlite3_bind_text(handle, place, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
    }
    void Bind(int place, int64_t number) { sqlite3_bind_int64(handle, place, number); }
    bool Row() { return handle && sqlite3_step(handle) == SQLITE_ROW; }
    // Without the reset, the next Bind on this statement would fail.
    bool Done() { return handle && sqlite3_step(handle) == SQLITE_DONE && sqlite3_reset(handle) == SQLITE_OK; }
    int64_t Number(int column) const { return sqlite3_column_int64(handle, column); }
    std::string Text(int column) const {
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(handle, column));
        database.Count(static_cast<size_t>(sqlite3_column_bytes(handle, column)));
        return text ? text : "";
    }

private:
    Database_c& database;
    sqlite3_stmt* handle = nullptr;
};

std::string fileIn(const std::string& modelFolder) {
    return modelFolder.empty() ? std::string()
                               : tool_create_full_filename(tool_create_full_filename(modelFolder, "history"), "history.sqlite");
}

// A list asks for each of its rows, so the file stays open until another one stands in its place. Between two questions that locks nobody
// out.
Database_c* readerOf(const std::string& path) {
    // Device and inode tell when a file was replaced under the same path, and when the path leads
    // to another model's file.
    static struct {
        std::unique_ptr<Database_c> database;
        dev_t device = 0;
        ino_t file = 0;
    } kept;
    struct stat now {};
    if (stat(path.c_str(), &now) != 0) {
        kept.database.reset();
    } else if (!kept.database || !*kept.database || kept.device != now.st_dev || kept.file != now.st_ino) {
        kept.database = std::make_unique<Database_c>(path, false);
        kept.device = now.st_dev;
        kept.file = now.st_ino;
    }
    if (!kept.database || !*kept.database) return nullptr;
    kept.database->Allow(static_cast<uintmax_t>(now.st_size));
    return kept.database.get();
}

}  // namespace

// The old entries belong to another object, so they go; Load has to be called for the new one.
void HistoryData_c::SetGuid(const std::string& text) {
    guid = text;
    items.clear();
    state = 0;
}
std::optional<int> HistoryData_c::GetModifyIndex() const {
    for (int i = GetItemCount(); i-- > 0;)
        if ((*this)[i].action == UPDATED) return i;
    return {};
}
std::string HistoryData_c::GetOwner() const {
    for (const HistoryEntryItem_s& item : items)
        if (item.action == INSERTED) return item.user;
    return {};
}

std::shared_ptr<HistoryManager_c> HistoryManager_c::GetInstance() {
    static const auto manager = std::make_shared<HistoryManager_c>();
    return manager;
}

void HistoryManager_c::SetModel(const std::string& modelFolder, const unsigned* wanted) {
    folder = modelFolder;
    flags = wanted ? *wanted : 0;
    if (flags & CLEAR_FIRST) Clear();
}
void HistoryManager_c::SetFolder(const std::string& modelFolder) { folder = modelFolder; }

bool HistoryManager_c::Load(HistoryData_c& data) {
    data.items.clear();
    data.state = data.guid.empty() ? 0 : 2;
    if (data.guid.empty()) return false;
    if (Database_c* const database = readerOf(fileIn(folder))) {
        Statement_c entries(*database, "SELECT action, time, user, first, second FROM entry WHERE guid = ? ORDER BY number");
        entries.Bind(1, data.guid);
        while (entries.Row())
            data.items.push_back(
                {static_cast<int>(entries.Number(0)), entries.Number(1), entries.Text(2), entries.Text(3), entries.Text(4)});
    }
    // What the model itself knows: who made the object, and when it changed last.
    if (const auto* row = model::store::Db(model::store::DB_MODEL).Find(model::store::Guid_s::Parse(data.guid))) {
        const std::optional<HistoryEntryItem_s> unsaved = unsavedChange ? unsavedChange(row->id) : std::nullopt;
        // Asked before the creation is put in below, which would make the list look collected.
        const bool isCollected = unsaved || !data.items.empty();
        if (data.GetOwner().empty()) data.items.insert(data.items.begin(), {INSERTED, row->created, row->owner.Text(), {}, {}});
        // An unsaved creation adds nothing here, as an INSERTED entry stands in the list by now.
        if (unsaved && unsaved->action != INSERTED)
            data.items.push_back(*unsaved);
        else if (data.items.size() == 1 && row->modified > row->created) {
            // A lone entry is the creation at this point. An object created at 100 and changed at
            // 250, with nothing collected, gets a second entry at 250 by the user whom
            // userOfChangeAt names for that moment, or by its owner where that function isn't set.
            const std::string user = isCollected || !userOfChangeAt ? data.items[0].user : userOfChangeAt(row->modified);
            data.items.push_back({UPDATED, row->modified, user, {}, {}});
        }
    }
    if (data.items.empty()) return false;
    data.state = 5;
    return true;
}

bool HistoryManager_c::Clear() {
    const std::string path = fileIn(folder);
    Database_c database(path, false);
    if (!database) return true;  // there is none
    // Opened for writing only once the file is known to exist, so that clearing doesn't create
    // one.
    Database_c writable(path, true);
    return writable && writable.Run("DELETE FROM entry");
}

// BEGIN IMMEDIATE takes the write lock at once, so waiting for another writer comes before the
// first insert. SQLite numbers the rows upwards, which gives Load its order.
bool HistoryManager_c::Append(const std::vector<Entry_s>& entries) {
    if (folder.empty()) return false;
    const std::string path = fileIn(folder);
    // SQLite creates a missing file but not a missing folder.
    tool_mkdir(tool_get_dir_from_filename(path));
    Database_c database(path, true);
    if (!database ||
        !database.Run("CREATE TABLE IF NOT EXISTS entry(number INTEGER PRIMARY KEY, guid TEXT, action INTEGER, time INTEGER, user TEXT,"
                      " first TEXT, second TEXT); CREATE INDEX IF NOT EXISTS by_guid ON entry(guid); BEGIN IMMEDIATE"))
        return false;
    Statement_c insert(database, "INSERT INTO entry(guid, action, time, user, first, second) VALUES(?, ?, ?, ?, ?, ?)");
    // Stops at the first entry that fails, and then the whole batch is rolled back. An empty batch
    // commits and counts as written.
    const bool written = std::ranges::all_of(entries, [&](const Entry_s& entry) {
        insert.Bind(1, entry.guid);
        insert.Bind(2, entry.item.action);
        insert.Bind(3, entry.item.time);
        insert.Bind(4, entry.item.user);
        insert.Bind(5, entry.item.first);
        insert.Bind(6, entry.item.second);
        return insert.Done();
    });
    return database.Run(written ? "COMMIT" : "ROLLBACK") && written;
}

}  // namespace libhistory
