#include "calvix/result_store.h"

#include <filesystem>
#include <memory>

#include "ambra/database.h"
#include "fundora/log.h"
#include "os/new_file.h"

using environment::Database_c;
using environment::Statement_c;

namespace analysis {

namespace {

constexpr const char* table =
    "CREATE TABLE IF NOT EXISTS result(object INTEGER, loadcase INTEGER, position REAL, valuetype INTEGER, value REAL);"
    "CREATE TABLE IF NOT EXISTS belongs(state TEXT);";
// Files of before have only one index, by object, load case and type: of them a load case costs a look at all.
constexpr const char* indexes =
    "CREATE INDEX IF NOT EXISTS by_object ON result(object);"
    "CREATE INDEX IF NOT EXISTS by_case ON result(loadcase, object, valuetype)";
constexpr const char* insertion = "INSERT INTO result VALUES(?, ?, ?, ?, ?)";

void writeState(Database_c& db, const std::string& state) {
    db.Execute("DELETE FROM belongs");
    Statement_c(db, "INSERT INTO belongs VALUES(?)").Run(state);
}

Row_s rowOf(Statement_c& query) { return {query.Integer(0), query.Integer(1), query.Real(2), query.Integer(3), query.Real(4)}; }

struct Coming_s {  // rows that come one by one, in one transaction
    explicit Coming_s(const std::string& path) : path(path), db(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE) {
        db.Execute(table);
        db.Execute(indexes);
        db.Execute("BEGIN");
        insert = std::make_unique<Statement_c>(db, insertion);
    }
    std::string path;
    Database_c db;
    std::unique_ptr<Statement_c> insert;
};
std::unique_ptr<Coming_s> coming;

}  // namespace

bool ResultStore_c::Flush() {
    const std::unique_ptr<Coming_s> last = std::move(coming);
    if (!last) return true;
    last->insert.reset();
    last->db.Execute("COMMIT");
    if (!last->db.IsGood()) logPrintf(2, "Error: results cannot be stored: %s\n", last->db.Problem().c_str());
    return last->db.IsGood();
}

bool ResultStore_c::Exists() const {
    std::error_code error;
    return std::filesystem::exists(path, error);
}

std::string ResultStore_c::State() const {
    if (!Exists()) return {};
    Flush();
    Database_c db(path, SQLITE_OPEN_READONLY);
    Statement_c query(db, "SELECT state FROM belongs");
    return query.Next() ? query.Text(0) : std::string();
}

bool ResultStore_c::SetState(const std::string& state) {
    Flush();
    Database_c db(path, SQLITE_OPEN_READWRITE);
    db.Execute(table);
    db.Execute(indexes);
    writeState(db, state);
    return db.IsGood();
}

bool ResultStore_c::Replace(const std::vector<Row_s>& rows, const std::string& state) {
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
    Flush();
    os::NewFile_c fresh(path);
    {
        Database_c db(fresh.Path(), SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
        db.Execute("PRAGMA journal_mode = OFF");
        db.Execute(table);
        db.Execute("BEGIN");
        Statement_c insert(db, insertion);
        for (const Row_s& row : rows) insert.Run(row.object, row.loadCase, row.position, row.valueType, row.value);
        db.Execute(indexes);  // quicker than with each row
        writeState(db, state);
        db.Execute("COMMIT");
        if (!db.IsGood()) {
            logPrintf(2, "Error: results cannot be stored: %s\n", db.Problem().c_str());
            return false;
        }
    }
    return fresh.Replace();
}

bool ResultStore_c::Add(const Row_s& row) {
    if (coming && (coming->path != path || !Exists())) Flush();
    if (!coming) {
        std::error_code error;
        std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
        coming = std::make_unique<Coming_s>(path);
    }
    coming->insert->Run(row.object, row.loadCase, row.position, row.valueType, row.value);
    if (coming->db.IsGood()) return true;
    Flush();
    return false;
}

int ResultStore_c::Delete(int object) {
    if (!Exists()) return 0;
    int count = object ? static_cast<int>(Read(object).size()) : 0;
    if (!object) ForEach([&count](const Row_s&) { ++count; });
    {
        Database_c db(path, SQLITE_OPEN_READWRITE);
        if (object)
            Statement_c(db, "DELETE FROM result WHERE object = ?").Run(object);
        else
            db.Execute("DELETE FROM result");
        if (!db.IsGood()) return 0;
    }
    std::error_code error;
    if (LoadCases().empty()) std::filesystem::remove(path, error);
    return count;
}

std::vector<Row_s> ResultStore_c::Read(int object, int loadCase, int valueType) const {
    std::vector<Row_s> rows;
    if (!Exists()) return rows;
    Flush();
    Database_c db(path, SQLITE_OPEN_READONLY);
    Statement_c query(db, ("SELECT object, loadcase, position, valuetype, value FROM result WHERE object = " + std::to_string(object) +
                           (loadCase ? " AND loadcase = " + std::to_string(loadCase) : "") +
                           (valueType ? " AND valuetype = " + std::to_string(valueType) : "") + " ORDER BY loadcase, valuetype, position")
                              .c_str());
    while (query.Next()) rows.push_back(rowOf(query));
    return rows;
}

void ResultStore_c::ForEach(const std::function<void(const Row_s&)>& function) const {
    if (!Exists()) return;
    Flush();
    Database_c db(path, SQLITE_OPEN_READONLY);
    Statement_c query(db, "SELECT object, loadcase, position, valuetype, value FROM result");
    while (query.Next()) function(rowOf(query));
}

void ResultStore_c::ForEachByCase(std::optional<int> loadCase, const std::function<bool(const Row_s&)>& function) const {
    if (!Exists()) return;
    Flush();
    Database_c db(path, SQLITE_OPEN_READONLY);
    const bool isIndexed = Statement_c(db, "SELECT 1 FROM sqlite_master WHERE name = 'by_case'").Next();
    const std::string wanted = loadCase ? " WHERE loadcase = " + std::to_string(*loadCase) : "";
    Statement_c query(db, ("SELECT object, loadcase, position, valuetype, value FROM result" +
                           std::string(isIndexed ? " INDEXED BY by_case" : "") + wanted + " ORDER BY loadcase DESC, object DESC")
                              .c_str());
    while (query.Next() && function(rowOf(query))) continue;
}

std::vector<int> ResultStore_c::LoadCases() const {
    std::vector<int> cases;
    if (!Exists()) return cases;
    Flush();
    Database_c db(path, SQLITE_OPEN_READONLY);
    Statement_c query(db, "SELECT DISTINCT loadcase FROM result ORDER BY loadcase DESC");
    while (query.Next()) cases.push_back(query.Integer(0));
    return cases;
}

}  // namespace analysis
