#pragma once

// Named databases of tables with a change log, undo and change callbacks, and the door to the undo of the model and of open drawings.
// One database is current; "Model" exists from the start. What is saved with the model lives in its store, not here.

#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "tables/tabra.h"

class ToolFile_c;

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

void Commit(std::string name = {});  // closes an undo step of the current database's own log; nothing without changes

}  // namespace dbv

bool dbv_createdatabase(std::string_view name);  // false when it exists

// All of these go to the current database: to its journal, or to its own log of at most 1,000 steps.
int dbv_undo(int direction);                                       // 0 undo, 1 redo; 0 done, -1001 nothing to take back or repeat
int dbv_getloginfo(int direction, int, int, dbv::LogInfo_s& out);  // what that step would do: 0, or -1001 without one
int dbv_savepoint();                                               // its number, above 0
int dbv_clearlogtosavepoint(int savepoint);                        // drops the steps before it; 0 done
int dbv_deletesavepoint(int savepoint);

// ---- Tables of a database

namespace dbv {

struct LoggedChange_i {
    virtual ~LoggedChange_i() = default;
    virtual void Apply(bool back) = 0;
    const void* table = nullptr;
    int tableNumber = 0, row = 0;  // shown by dbv_getloginfo as type and id
};
enum Phase_e { Undoing = 0, FirstTime = 1, Redoing = 2, Refreshing = 3 };
Phase_e CurrentPhase();
void LogChange(const std::string& database, std::unique_ptr<LoggedChange_i>);
void ForgetChanges(const void* table);

template <class Row>
class VTable_c : public tabra::Table_c<Row> {
public:
    // Called after every change, also of undo and redo, which tell the change they take back or repeat: the phase says which way.
    // Operation 1 insert, 2 update, 3 delete, 0 refresh (phase 3, the row as `oldRow`); a missing side is null. The answer is not used.
    using Callback_t = std::function<int(const Row* oldRow, const Row* newRow, int phase, int operation)>;

    VTable_c(std::string database, std::string name, int number = 0)
        : tabra::Table_c<Row>(std::move(name)), database(std::move(database)), number(number) {}
    ~VTable_c() override { ForgetChanges(this); }

    void SetDoCallback(Callback_t function) { callback = std::move(function); }
    void SetTableLogMode(bool on) { isLogged = on; }  // off: changes are not undone, the callback still runs
    void RefreshCurrent(const Row& row) {
        if (callback) callback(&row, nullptr, Refreshing, 0);
    }
    void DeleteAll() {  // row by row, with the callback; Clear does without, and can't be undone
        auto rows = this->All();
        while (rows.Next()) rows.DeleteCurrent();
    }

private:
    struct Change_s : LoggedChange_i {
        void Apply(bool back) override {
            auto& rows = *static_cast<VTable_c*>(const_cast<void*>(table));
            const std::optional<Row>& now = back ? after : before;
            const std::optional<Row>& then = back ? before : after;
            if (!then)
                rows.Erase(place);
            else if (now)
                rows.Replace(place, *then);
            else
                rows.PutBack(place, *then);
        }
        tables::RowNumber_t place = tables::NoRow;
        std::optional<Row> before, after;
    };

    void OnRow(tables::RowNumber_t place, const Row* before, const Row* after) override {
        const Phase_e phase = CurrentPhase();
        if (phase == Undoing) std::swap(before, after);
        if (phase == FirstTime && isLogged) {
            auto change = std::make_unique<Change_s>();
            change->table = this;
            change->tableNumber = number;
            change->row = static_cast<int>(place) + 1;
            change->place = place;
            if (before) change->before = *before;
            if (after) change->after = *after;
            LogChange(database, std::move(change));
        }
        if (callback) callback(before, after, phase, !before ? 1 : after ? 2 : 3);
    }
    void OnClear() override { ForgetChanges(this); }

    std::string database;
    int number;
    bool isLogged = true;
    Callback_t callback;
};

// ---- Tables by number: read-only views of rows that another library keeps, and the tables of "tables/lexo.h"

using Value_t = std::variant<int, double, std::string>;
struct RowSource_i {
    virtual ~RowSource_i() = default;
    virtual size_t Count() = 0;
    virtual bool Select(size_t row) = 0;  // from 0; false behind the last
    virtual Value_t Get(std::string_view column) = 0;
};
bool RegisterRows(int number, std::unique_ptr<RowSource_i>);  // null takes the view away; false when the number belongs to a table
RowSource_i* GetRows(int number);                             // null when unknown

// The different values of a column in the order of the rows, formatted with one conversion such as "%s" or "%.2f" (empty: as they are).
// With a filter column only rows whose text there equals the filter text.
std::vector<std::string> ColumnTexts(int number, std::string_view column, std::string_view format, std::string_view filterColumn = {},
                                     std::string_view filterText = {});

// ---- Model sharing

struct ModelSharingInterface_c {  // whether the model uses run-time identifiers, because it is shared. Kept by the model library
    static inline bool s_RuntimeIdEnabled = false;
    static bool IsRuntimeIdsEnabled() { return s_RuntimeIdEnabled; }
};

}  // namespace dbv

// 8-4-4-4-12 hexadecimal digits in the order of the bytes, upper case. Parsing takes both cases and optional braces, nothing else.
std::string dbv_guidtostring(std::span<const std::byte, 16> guid);
bool dbv_parseguidstring(std::string_view text, std::span<std::byte, 16> guid);

// ---- Text dump of a database, for comparing models

namespace dbv {

class DumpOutput_c {  // what the owner of a live database writes to
public:
    DumpOutput_c(ToolFile_c* file, bool withGuids, int maxRows) : file(file), withGuids(withGuids), maxRows(maxRows) {}
    bool Begin(std::string_view table, size_t rows);                        // false: only the number of rows is wanted
    bool Row(std::span<const std::pair<std::string, std::string>> values);  // names and values, rows by ascending identifier; false: enough

private:
    ToolFile_c* file;
    bool withGuids;  // values named "guid" are left out otherwise
    int maxRows, written = 0;
};
void SetDumpSource(std::string name, std::function<void(DumpOutput_c&)> source);  // an empty function takes it away

class DumpDatabase_c {
public:
    explicit DumpDatabase_c(std::string path) : path(std::move(path)) {}
    void SetTryWriteDbvGuids(bool on) { withGuids = on; }              // off at start
    void SetMaxTableRowCount(int count) { maxRows = count; }           // rows of each table: 0 only their number, -1 all (at start)
    bool Write(std::string_view database);                             // a live one, by the name of its source
    bool Write(std::string_view databaseFile, std::string_view kind);  // any SQLite file, which is only read; false for other files

private:
    std::string path;
    bool withGuids = false;
    int maxRows = -1;
};

}  // namespace dbv
