#pragma once

// The door to the undo of the model and of open drawings, each a database by its name. One is current; "Model" exists from the start.
// Also GUIDs as text, and text dumps of database files.

#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace dbv {

struct LogInfo_s {  // what one step of undo or redo changes
    int count = 0;  // 0: there is no such step
    std::vector<int> ids, types;
    std::string name;
};

struct Journal_i {  // who really undoes: the model's store, an open drawing
    virtual ~Journal_i() = default;
    virtual int Step(int direction) = 0;  // 0 undo, 1 redo; 0 done, -1001 nothing to take back or repeat
    virtual LogInfo_s Info(int direction) = 0;
    virtual int Savepoint() = 0;  // above 0
    virtual void ClearTo(int savepoint) = 0;
    virtual void Release(int savepoint) = 0;
    virtual bool MayStep(int /*direction*/, std::string_view /*besides*/) { return true; }
};
void AttachJournal(std::string_view database, std::unique_ptr<Journal_i>);  // replaces the one before; makes the database when it is new
void DetachJournal(std::string_view database);

std::string GetVirtualDatabase();                           // the current one
std::string SetVirtualDatabase(std::string_view database);  // the previous one; empty and nothing changed when unknown or already current

struct DatabaseGuard {  // makes a database current for a scope
    explicit DatabaseGuard(std::string_view database) : previous(SetVirtualDatabase(database)) {}
    ~DatabaseGuard() { SetVirtualDatabase(previous); }
    DatabaseGuard(const DatabaseGuard&) = delete;
    DatabaseGuard& operator=(const DatabaseGuard&) = delete;

private:
    std::string previous;
};

}  // namespace dbv

bool dbv_createdatabase(std::string_view name);  // false when it exists

// All of these go to the journal of the current database. Without one there is nothing to undo.
int dbv_undo(int direction);                                       // 0 undo, 1 redo; 0 done, -1001 nothing to take back or repeat
int dbv_getloginfo(int direction, int, int, dbv::LogInfo_s& out);  // what that step would do: 0, or -1001 without one
bool dbv_maystep(int direction, std::string_view besides);  // false: that step, or the one before those called `besides`, is another's
int dbv_savepoint();                                        // its number, above 0
int dbv_clearlogtosavepoint(int savepoint);                 // drops the steps before it; 0 done
int dbv_deletesavepoint(int savepoint);

// ---- Model sharing

namespace dbv {

struct ModelSharingInterface_c {  // whether the model uses run-time identifiers, because it is shared. Kept by the model library
    static inline bool s_RuntimeIdEnabled = false;
    static bool IsRuntimeIdsEnabled() { return s_RuntimeIdEnabled; }
};

}  // namespace dbv

// 8-4-4-4-12 hexadecimal digits in the order of the bytes, upper case.
std::string dbv_guidtostring(std::span<const std::byte, 16> guid);

// ---- Text dump of a database, for comparing models

namespace dbv {

class DumpDatabase_c {
public:
    explicit DumpDatabase_c(std::string path) : path(std::move(path)) {}
    void SetTryWriteDbvGuids(bool on) { withGuids = on; }              // off at start
    void SetMaxTableRowCount(int count) { maxRows = count; }           // rows of each table: 0 only their number, -1 all (at start)
    bool Write(std::string_view databaseFile, std::string_view kind);  // any SQLite file, which is only read; false for other files

private:
    std::string path;
    bool withGuids = false;
    int maxRows = -1;
};

}  // namespace dbv
