/*
 * Keeps result rows in an SQLite file, and works out combinations that are stored as mere sums of
 * load groups. Rows arrive in one go through Replace, which fills a new file and then swaps it in,
 * or one by one through Add, which holds a transaction open in `coming`. All stores share that
 * one, so reading or writing the file otherwise has Flush end it first. On the way out, Read,
 * ForEach and ForEachByCase join the stored rows with those that Sums_c computes.
 */
#include "calvix/result_store.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <memory>
#include <set>
#include <tuple>
#include <utility>

#include "ambra/database.h"
#include "fundora/log.h"
#include "os/new_file.h"

using environment::Database_c;
using environment::Statement_c;

namespace analysis {

namespace {

constexpr const char* table =
    "CREATE TABLE IF NOT EXISTS result(object INTEGER, loadcase INTEGER, position REAL, valuetype INTEGER, value REAL);"
    "CREATE TABLE IF NOT EXISTS sum(loadcase INTEGER, loadgroup INTEGER, factor REAL);"
    "CREATE TABLE IF NOT EXISTS belongs(state TEXT);";
// Files of before have only one index, by object, load case and type: of them a load case costs a look at all.
constexpr const char* indexes =
    "CREATE INDEX IF NOT EXISTS by_object ON result(object);"
    "CREATE INDEX IF NOT EXISTS by_case ON result(loadcase, object, valuetype)";
constexpr const char* insertion = "INSERT INTO result VALUES(?, ?, ?, ?, ?)";

// Programs of before don't know of sums, and would show combinations without forces. By this ending they find the results out of date.
constexpr std::string_view withSums = " and sums";

void writeState(Database_c& db, const std::string& state) {
    // Looks into the table itself, so the sums have to be there before the state is written.
    // Emptying `belongs` next leaves a single row in it.
    const bool hasSums = Statement_c(db, "SELECT 1 FROM sum LIMIT 1").Next();
    db.Execute("DELETE FROM belongs");
    Statement_c(db, "INSERT INTO belongs VALUES(?)").Run(hasSums ? state + std::string(withSums) : state);
}

// Relies on the order object, loadcase, position, valuetype, value in the SELECT of each query
// that it is given.
Row_s rowOf(Statement_c& query) { return {query.Integer(0), query.Integer(1), query.Real(2), query.Integer(3), query.Real(4)}; }

bool has(Database_c& db, const char* tableOrIndex) {  // files of before lack some
    return Statement_c(db, ("SELECT 1 FROM sqlite_master WHERE name = '" + std::string(tableOrIndex) + '\'').c_str()).Next();
}

bool isWay(const Row_s& row) { return row.valueType >= VALUE_MOVED_X && row.valueType < VALUE_MOVED_X + 6; }

// The combinations that are sums, and what they are sums of
class Sums_c {
public:
    // Of one load case or of all, and of the rows that fulfil the condition
    Sums_c(Database_c& db, std::optional<int> loadCase, const std::string& condition = "1") {
        if (!has(db, "sum")) return;
        const std::string wanted = loadCase ? " WHERE loadcase = " + std::to_string(*loadCase) : "";
        for (Statement_c query(db, ("SELECT loadcase, loadgroup, factor FROM sum" + wanted).c_str()); query.Next();)
            factors[query.Integer(0)].emplace_back(query.Integer(1), query.Real(2));
        // Without sums, the long query over the rows of the groups is spared.
        if (factors.empty()) return;
        // The order puts rows of one place next to each other, so a look at the last one tells
        // below whether a place is new. Types from VALUE_UTILITY up to VALUE_REACTION_X are not
        // summed, and cases below 0 are no terms of a sum.
        Statement_c query(db, ("SELECT object, loadcase, position, valuetype, value FROM result WHERE loadcase >= 0 AND " + condition +
                               " AND (valuetype < " + std::to_string(VALUE_UTILITY) +
                               " OR valuetype >= " + std::to_string(VALUE_REACTION_X) + ") ORDER BY object DESC, valuetype, position")
                                  .c_str());
        const auto place = [](const Row_s& row) { return std::tuple(row.object, row.valueType, row.position); };
        while (query.Next()) {
            const Row_s row = rowOf(query);
            if (rows.empty() || place(rows.back()) != place(row)) rows.push_back(row);
            std::vector<double>& ofGroup = values[row.loadCase];
            // Fills the places that this case lacks with 0. With places A and C in case 1 and B in
            // case 2, case 1 ends as a, 0, c and case 2 as 0, b: a list may stay shorter than
            // rows, but its indexes agree.
            ofGroup.resize(rows.size());
            ofGroup.back() = row.value;
        }
    }

    std::vector<int> LoadCases() const {
        std::vector<int> cases;
        for (const auto& [loadCase, ofGroups] : factors) cases.push_back(loadCase);
        return cases;
    }

    // What a sum has beside its own rows, by object as ForEachByCase. It has its own ways of members, which go farthest elsewhere than
    // those of its groups.
    std::vector<Row_s> Of(int loadCase, const std::vector<Row_s>& own) const {
        const auto found = factors.find(loadCase);
        if (found == factors.end()) return {};
        // Objects for which the sum has stored ways of its own; the computed ways of these are
        // dropped below.
        std::set<int> members;
        for (const Row_s& row : own)
            if (isWay(row)) members.insert(row.object);
        std::vector<double> sums(rows.size());
        // With factors 1.35 and 1.5 and values 10 and 4, a place gets 13.5 + 6 = 19.5. One that
        // none of these groups reaches keeps 0 and is told all the same.
        for (const auto& [group, factor] : found->second)
            if (const auto ofGroup = values.find(group); ofGroup != values.end())  // a group without loads has no results
                for (size_t i = 0; i < ofGroup->second.size(); ++i) sums[i] += factor * ofGroup->second[i];
        std::vector<Row_s> all;
        for (size_t i = 0; i < rows.size(); ++i)
            if (!isWay(rows[i]) || !members.contains(rows[i].object))
                all.push_back({rows[i].object, loadCase, rows[i].position, rows[i].valueType, sums[i]});
        return all;
    }

private:
    // Descending, so cases below 0 come as -1, -2, -3, as in LoadCases of the store.
    std::map<int, std::vector<std::pair<int, double>>, std::greater<>> factors;
    std::vector<Row_s> rows;                    // each place of each kind of result once
    std::map<int, std::vector<double>> values;  // there, by load group
};

struct Coming_s {  // rows that come one by one, in one transaction
    explicit Coming_s(const std::string& path) : path(path), db(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE) {
        db.Execute(table);
        db.Execute(indexes);
        // One transaction for many rows; without it SQLite would commit each row by itself.
        db.Execute("BEGIN");
        insert = std::make_unique<Statement_c>(db, insertion);
    }
    std::string path;
    Database_c db;
    // Declared after db, so that it is destroyed before the connection it belongs to.
    std::unique_ptr<Statement_c> insert;
};
// Its rows can't be seen through another connection until they are committed, hence the Flush
// before each reading.
std::unique_ptr<Coming_s> coming;

}  // namespace

bool ResultStore_c::Flush() {
    // Taken out first, so that `coming` is empty afterwards even if the commit fails, and the next
    // Add begins anew.
    const std::unique_ptr<Coming_s> last = std::move(coming);
    if (!last) return true;
    // The statement is ended before the commit, as SQLite refuses to commit while one is still
    // writing.
    last->insert.reset();
    last->db.Execute("COMMIT");
    if (!last->db.IsGood()) logPrintf(2, "Error: results cannot be stored: %s\n", last->db.Problem().c_str());
    return last->db.IsGood();
}

bool ResultStore_c::Exists() const {
    std::error_code error;
    // With the error code nothing is thrown; a path that can't be looked at counts as absent.
    return std::filesystem::exists(path, error);
}

std::string ResultStore_c::State() const {
    if (!Exists()) return {};
    // Looking for the file before this is in order: Coming_s makes the tables ahead of its
    // transaction, so the file is there while rows are still coming.
    Flush();
    Database_c db(path, SQLITE_OPEN_READONLY);
    Statement_c query(db, "SELECT state FROM belongs");
    std::string state = query.Next() ? query.Text(0) : std::string();
    if (state.ends_with(withSums)) state.resize(state.size() - withSums.size());
    return state;
}

bool ResultStore_c::SetState(const std::string& state) {
    Flush();
    // Opened without CREATE, so no file comes into being just for a state.
    Database_c db(path, SQLITE_OPEN_READWRITE);
    // Adds what a file of before lacks, above all `sum`, which writeState reads.
    db.Execute(table);
    db.Execute(indexes);
    writeState(db, state);
    return db.IsGood();
}

bool ResultStore_c::Replace(const std::vector<Row_s>& rows, const std::vector<Sum_s>& sums, const std::string& state) {
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
    // Ends the transaction on the old file and closes it before another file takes its place.
    Flush();
    os::NewFile_c fresh(path);
    {
        Database_c db(fresh.Path(), SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
        // No journal, so nothing could be rolled back. That will do because this is a new file,
        // which on an error returns before it is swapped in.
        db.Execute("PRAGMA journal_mode = OFF");
        db.Execute(table);
        db.Execute("BEGIN");
        Statement_c insert(db, insertion);
        for (const Row_s& row : rows) insert.Run(row.object, row.loadCase, row.position, row.valueType, row.value);
        Statement_c insertSum(db, "INSERT INTO sum VALUES(?, ?, ?)");
        for (const Sum_s& sum : sums) insertSum.Run(sum.loadCase, sum.group, sum.factor);
        db.Execute(indexes);  // quicker than with each row
        writeState(db, state);
        db.Execute("COMMIT");
        if (!db.IsGood()) {
            logPrintf(2, "Error: results cannot be stored: %s\n", db.Problem().c_str());
            return false;
        }
    }
    // Outside the block, so that the statements and the connection are closed by now.
    return fresh.Replace();
}

bool ResultStore_c::Add(const Row_s& row) {
    // Rows for another store, or for a file that has gone in the meantime, need a connection of
    // their own.
    if (coming && (coming->path != path || !Exists())) Flush();
    if (!coming) {
        std::error_code error;
        std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
        coming = std::make_unique<Coming_s>(path);
    }
    coming->insert->Run(row.object, row.loadCase, row.position, row.valueType, row.value);
    if (coming->db.IsGood()) return true;
    // Commits what came before, as far as that works, and lets the next row start with a new
    // connection.
    Flush();
    return false;
}

int ResultStore_c::Delete(int object) {
    if (!Exists()) return 0;
    // Counted as readers are told them, so the computed rows of sums are included. Reading also
    // flushes, before the connection below is opened. Object 0 stands for all.
    int count = object ? static_cast<int>(Read(object).size()) : 0;
    if (!object) ForEach([&count](const Row_s&) { ++count; });
    {
        Database_c db(path, SQLITE_OPEN_READWRITE);
        if (object)
            Statement_c(db, "DELETE FROM result WHERE object = ?").Run(object);
        else
            db.Execute("DELETE FROM result");  // without rows the file goes, and its sums with it
        if (!db.IsGood()) return 0;
    }
    std::error_code error;
    // The block above has closed the connection, so the file can go once no row is left.
    if (LoadCases().empty()) std::filesystem::remove(path, error);
    return count;
}

std::vector<Row_s> ResultStore_c::Read(int object, int loadCase, int valueType) const {
    std::vector<Row_s> rows;
    if (!Exists()) return rows;
    Flush();
    Database_c db(path, SQLITE_OPEN_READONLY);
    // Without the load case, because Sums_c uses this condition for the rows of the groups, which
    // belong to other cases than the sum.
    const std::string wanted = "object = " + std::to_string(object) + (valueType ? " AND valuetype = " + std::to_string(valueType) : "");
    Statement_c query(db, ("SELECT object, loadcase, position, valuetype, value FROM result WHERE " + wanted +
                           (loadCase ? " AND loadcase = " + std::to_string(loadCase) : ""))
                              .c_str());
    std::map<int, std::vector<Row_s>> byCase;
    while (query.Next()) {
        rows.push_back(rowOf(query));
        byCase[rows.back().loadCase].push_back(rows.back());
    }
    const Sums_c sums(db, loadCase ? std::optional(loadCase) : std::nullopt, wanted);
    for (const int sum : sums.LoadCases()) std::ranges::copy(sums.Of(sum, byCase[sum]), std::back_inserter(rows));
    // The computed rows were put at the end; this brings them to their cases.
    std::ranges::sort(rows, {}, [](const Row_s& row) { return std::tuple(row.loadCase, row.valueType, row.position); });
    return rows;
}

void ResultStore_c::ForEach(const std::function<void(const Row_s&)>& function) const {
    if (!Exists()) return;
    Flush();
    Database_c db(path, SQLITE_OPEN_READONLY);
    const Sums_c sums(db, std::nullopt);
    std::map<int, std::vector<Row_s>> ownWays;
    // Entries for sums alone, so that the ways of other cases aren't kept in memory.
    for (const int sum : sums.LoadCases()) ownWays[sum];
    Statement_c query(db, "SELECT object, loadcase, position, valuetype, value FROM result");
    while (query.Next()) {
        const Row_s row = rowOf(query);
        function(row);
        if (const auto sum = isWay(row) ? ownWays.find(row.loadCase) : ownWays.end(); sum != ownWays.end()) sum->second.push_back(row);
    }
    // Computed rows come after all stored ones, since a sum has to know its own ways first.
    for (const int sum : sums.LoadCases()) std::ranges::for_each(sums.Of(sum, ownWays[sum]), function);
}

void ResultStore_c::ForEachByCase(std::optional<int> loadCase, const std::function<bool(const Row_s&)>& function) const {
    if (!Exists()) return;
    Flush();
    Database_c db(path, SQLITE_OPEN_READONLY);
    const Sums_c sums(db, loadCase);
    const auto tell = [&](std::vector<Row_s> rows) {  // of one case
        if (rows.empty()) return true;
        const std::vector<Row_s> others = sums.Of(rows.front().loadCase, rows);
        const auto own = std::ssize(rows);
        rows.insert(rows.end(), others.begin(), others.end());
        // Both halves run by object descending, the stored ones by their query and the others by
        // that of Sums_c; a merge needs that. For equal objects the stored rows stay first.
        std::ranges::inplace_merge(rows, rows.begin() + own, std::greater<>(), &Row_s::object);
        // Stops at the first row for which the function returns false, and that ends the cases
        // after it too.
        return std::ranges::all_of(rows, function);
    };
    const std::string all = "SELECT object, loadcase, position, valuetype, value FROM result";
    if (has(db, "by_case")) {
        for (const int one : loadCase ? std::vector{*loadCase} : LoadCases()) {
            std::vector<Row_s> rows;
            // The index begins with the load case and the object, so the rows come in order
            // without sorting. INDEXED BY makes the query fail rather than run without it. One
            // case at a time is held in memory.
            Statement_c query(db, (all + " INDEXED BY by_case WHERE loadcase = " + std::to_string(one) + " ORDER BY object DESC").c_str());
            while (query.Next()) rows.push_back(rowOf(query));
            if (!tell(std::move(rows))) return;
        }
        return;
    }
    const std::string wanted = loadCase ? " WHERE loadcase = " + std::to_string(*loadCase) : "";
    // Files without by_case have no sums to add, since the tables and indexes are made together.
    // Cases from 0 up come first, then -1, -2 and so on.
    Statement_c query(db, (all + wanted + " ORDER BY loadcase < 0, abs(loadcase), object DESC").c_str());
    while (query.Next() && function(rowOf(query))) continue;
}

std::vector<int> ResultStore_c::LoadCases() const {
    std::vector<int> cases;
    if (!Exists()) return cases;
    Flush();
    Database_c db(path, SQLITE_OPEN_READONLY);
    // By the index from one case to the next, without a look at their rows: there may be millions
    constexpr const char* byIndex =
        "WITH RECURSIVE one(id) AS (SELECT min(loadcase) FROM result UNION ALL SELECT (SELECT min(loadcase) FROM result WHERE loadcase > "
        "id) "
        "FROM one WHERE id IS NOT NULL) SELECT id FROM one WHERE id IS NOT NULL ORDER BY id < 0, abs(id)";
    constexpr const char* all = "SELECT DISTINCT loadcase FROM result ORDER BY loadcase < 0, abs(loadcase)";
    // With cases -2, -1, 3 and 7, byIndex takes five steps, the last of which finds nothing and
    // ends it; they are told as 3, 7, -1, -2. An empty table gives an empty list, by which Delete
    // knows that the file can go.
    Statement_c query(db, has(db, "by_case") ? byIndex : all);
    while (query.Next()) cases.push_back(query.Integer(0));
    return cases;
}

}  // namespace analysis
