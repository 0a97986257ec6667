// The model store with a frame of 100,000 columns and beams, against raw SQLite that inserts and reads the same rows.

#include <fcntl.h>
#include <malloc.h>
#include <sqlite3.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <string>
#include <vector>

#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "support/folders.h"

using namespace model::store;

namespace {

// Measures time and memory of a model store and prints each figure beside its limit. One store is
// filled with parts, then with attributes, and saved; the saved file is read back as raw rows,
// which plain SQLite writes into a second database. Saving and loading are judged as multiples of
// those raw times, so the verdict depends less on the machine. The order of the steps in main()
// counts, since each memory figure is the growth of the heap since an earlier reading.
constexpr int parts = 100'000;

// Measures elapsed time by a clock that is never set back, so waiting for the disk counts too.
template <class Function>
double seconds(Function function) {
    const auto start = std::chrono::steady_clock::now();
    function();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Keeps the shortest of several runs, since disturbances by other work mostly add time. With times
// = 0 it would return the 1e9 it starts from.
template <class Function>
double best(int times, Function function) {
    double least = 1e9;
    while (times-- > 0) least = std::min(least, seconds(function));
    return least;
}

// A rate has to reach its limit (atLeast), a ratio or a size must not pass it; a value equal to
// the limit is good either way. The verdict is only printed and does not change the exit code.
void row(const char* what, double value, const char* unit, double limit, bool atLeast, const std::string& note = {}) {
    const bool good = atLeast ? value >= limit : value <= limit;
    std::printf("%-46s %12.2f %-12s %s %-10g %s  %s\n", what, value, unit, atLeast ? ">=" : "<=", limit, good ? "good" : "SLOW",
                note.c_str());
}

db_part_s makePart(int i) {
    db_part_s part;
    const bool column = i % 3 == 0;
    part.kind = column ? 10 : 0;
    part.name = column ? "COLUMN" : "BEAM";
    part.profile = column ? "HEB300" : "IPE400";
    part.material = "S355J2";
    part.group = column ? "2" : "3";
    part.partNumber = {"P", 1};
    part.assemblyNumber = {column ? "C" : "B", 1};
    // The offsets run through seven values, 0 to 75: part 10 gets 3 * 12.5 = 37.5.
    part.place.depthOffset = i % 7 * 12.5;
    // Part 0 gets 101 and 102, part 1 gets 102 and 103. createParts() inserts no points for them,
    // and createWholeParts() puts real identifiers in their place.
    part.start = 101 + i;  // as if every part had its points
    part.end = 102 + i;
    return part;
}

// Puts all parts under a single commit, so the rate is that of one large change, not of many small
// ones.
void createParts(Store_c& store, int count) {
    for (int i = 0; i < count; ++i) {
        db_part_s part = makePart(i);
        store.Insert(part);
    }
    store.Journal().Commit("frame");
}

void createWholeParts(Store_c& store, int count) {  // as a command makes them: each with two points and an assembly
    for (int i = 0; i < count; ++i) {
        db_point_s start, end;
        start.kind = end.kind = 3;
        end.p.z = 3500;
        db_assembly_s assembly;
        db_part_s part = makePart(i);
        part.start = store.Insert(start);
        part.end = store.Insert(end);
        // Part and assembly refer to each other. The assembly therefore goes in first, without its
        // main object, and is updated once the part has an identifier: four inserts and one update
        // for each part.
        part.assembly = store.Insert(assembly);
        assembly.mainObject = store.Insert(part);
        store.Update(assembly);
    }
    store.Journal().Commit("frame");
}

// Sets ten attributes on each part, a mix of texts, whole numbers and decimals. main() counts with
// that ten when it works out the rate, so the two have to change together.
void addAttributes(Store_c& store) {
    for (const int id : store.Ids(DB_PART)) {
        store.SetAttribute(id, "comment", "erected from the north, bay " + std::to_string(id % 40));
        store.SetAttribute(id, "delivery", "lot " + std::to_string(id % 90));
        store.SetAttribute(id, "fire_class", Value_t("R60"));
        store.SetAttribute(id, "surface", Value_t("galvanised"));
        store.SetAttribute(id, "cost_code", id % 1000);
        store.SetAttribute(id, "checked", 1);
        store.SetAttribute(id, "floor", id % 30);
        store.SetAttribute(id, "weight_limit", 12.5 * (id % 17));
        store.SetAttribute(id, "reserve", 0.35);
        store.SetAttribute(id, "sequence", id);
    }
    store.Journal().Commit("attributes");
}

// ---- The yardstick

struct Cell_s {
    // The SQLite type code, which tells which of the other members is valid. The rest may still
    // hold values of an earlier row, because readRaw() reuses its cells.
    int type;
    int64_t whole;
    double number;
    std::string text;
};
using Rows_t = std::vector<std::vector<Cell_s>>;

// Reads every value of a table in the order of its columns. Without keep it fetches and copies the
// values just the same but collects no rows, so the timing is of reading alone.
Rows_t readRaw(const std::string& file, const char* table, bool keep) {
    Rows_t rows;
    sqlite3* database = nullptr;
    sqlite3_stmt* select = nullptr;
    sqlite3_open_v2(file.c_str(), &database, SQLITE_OPEN_READONLY, nullptr);
    sqlite3_prepare_v2(database, (std::string("SELECT * FROM ") + table).c_str(), -1, &select, nullptr);
    std::vector<Cell_s> cells(static_cast<size_t>(sqlite3_column_count(select)));
    while (sqlite3_step(select) == SQLITE_ROW) {
        for (int i = 0; i < sqlite3_column_count(select); ++i) {
            Cell_s& cell = cells[static_cast<size_t>(i)];
            // The type is asked before the value, because SQLite does not define it any more once
            // a value has been converted.
            cell.type = sqlite3_column_type(select, i);
            if (cell.type == SQLITE_INTEGER) {
                cell.whole = sqlite3_column_int64(select, i);
            } else if (cell.type == SQLITE_FLOAT) {
                cell.number = sqlite3_column_double(select, i);
            } else {
                // Texts are fetched as bytes too, with their length, so a zero byte inside does
                // not end them.
                const void* bytes = sqlite3_column_blob(select, i);
                cell.text.assign(static_cast<const char*>(bytes), static_cast<size_t>(sqlite3_column_bytes(select, i)));
            }
        }
        if (keep) rows.push_back(cells);
    }
    sqlite3_finalize(select);
    sqlite3_close(database);
    return rows;
}

// Inserts rows by position, so their cells must come in the column order of the table. The number
// of parameters is taken from the first row, which therefore has to exist: 11 cells give one "?"
// and ten times ",?".
void insertRaw(sqlite3* database, const char* table, const Rows_t& rows) {
    std::string sql = std::string("INSERT INTO ") + table + " VALUES(?";
    for (size_t i = 1; i < rows.front().size(); ++i) sql += ",?";
    sqlite3_stmt* insert = nullptr;
    sqlite3_prepare_v2(database, (sql + ")").c_str(), -1, &insert, nullptr);
    for (const auto& cells : rows) {
        int column = 0;
        // SQLITE_STATIC makes SQLite use the texts where they lie, without a copy; the rows stay
        // unchanged until the statement is finalized.
        for (const Cell_s& cell : cells) {
            // SQLite numbers its parameters from 1, so the count goes up before the first bind.
            ++column;
            if (cell.type == SQLITE_INTEGER)
                sqlite3_bind_int64(insert, column, cell.whole);
            else if (cell.type == SQLITE_FLOAT)
                sqlite3_bind_double(insert, column, cell.number);
            else if (cell.type == SQLITE_TEXT)
                sqlite3_bind_text(insert, column, cell.text.data(), static_cast<int>(cell.text.size()), SQLITE_STATIC);
            else
                sqlite3_bind_blob(insert, column, cell.text.data(), static_cast<int>(cell.text.size()), SQLITE_STATIC);
        }
        sqlite3_step(insert);
        // A statement has to be reset before it can take new values and run again.
        sqlite3_reset(insert);
    }
    sqlite3_finalize(insert);
}

void writeRaw(const std::string& file, const Rows_t& objects, const Rows_t& attributes) {
    // best() calls this three times on the same path, and CREATE TABLE would fail on the tables of
    // the run before.
    unlink(file.c_str());
    sqlite3* database = nullptr;
    sqlite3_open(file.c_str(), &database);
    sqlite3_exec(database,
                 "PRAGMA journal_mode=OFF; PRAGMA synchronous=OFF; BEGIN;"
                 "CREATE TABLE object(db INTEGER, id INTEGER, type INTEGER, guid BLOB, father INTEGER, flags INTEGER, modification INTEGER,"
                 "created INTEGER, modified INTEGER, owner TEXT, body TEXT, PRIMARY KEY(db, id)) WITHOUT ROWID;"
                 "CREATE TABLE attribute(db INTEGER, id INTEGER, name TEXT, value, PRIMARY KEY(db, id, name)) WITHOUT ROWID",
                 nullptr, nullptr, nullptr);
    insertRaw(database, "object", objects);
    insertRaw(database, "attribute", attributes);
    sqlite3_exec(database, "COMMIT", nullptr, nullptr, nullptr);
    sqlite3_close(database);
    // With synchronous=OFF SQLite leaves the data to the system's cache. The file is opened again
    // just to force it to the disk, so that this is part of the raw time.
    const int written = open(file.c_str(), O_RDWR);
    fsync(written);
    close(written);
}

// ---- Memory and undo

size_t memoryInUse() {
    // Large blocks that malloc maps on their own are counted apart from the others, so both
    // numbers are needed.
    const struct mallinfo2 info = mallinfo2();
    return info.uordblks + info.hblkhd;
}

// Times a whole round of setting an attribute, committing it and stepping the journal, and returns
// the best of 200 in microseconds.
double microsecondsToUndo(Store_c& store) {
    const int id = store.Ids(DB_PART).back();
    return best(200,
                [&] {
                    store.SetAttribute(id, "undone", static_cast<int32_t>(store.Revision() & 0xffff));
                    store.Journal().Commit();
                    store.Journal().Step(0);
                }) *
           1e6;
}

}  // namespace

int main() {
    TemporaryFolder folder;
    const std::string file = folder / "frame.db1", rawFile = folder / "raw.db";

    const size_t empty = memoryInUse();
    Store_c store;
    const double creating = best(3, [&] {
        // Each run starts from an empty store, and what the last one made is used by the steps
        // that follow.
        store.Clear();
        createParts(store, parts);
    });
    // Drops the journal before the heap is read, so that the figure is of the parts and not of
    // their history.
    store.Journal().Clear();
    const double bytes = static_cast<double>(memoryInUse() - empty) / parts;
    const double attributing = seconds([&] { addAttributes(store); });
    store.Journal().Clear();
    // The growth since the start includes the parts, so their share is taken off again.
    const double attributeBytes = static_cast<double>(memoryInUse() - empty) / parts - bytes;

    const double saving = best(3, [&] { store.Save(file); });
    const Rows_t objects = readRaw(file, "object", true), attributes = readRaw(file, "attribute", true);
    const double rawWriting = best(3, [&] { writeRaw(rawFile, objects, attributes); });
    // Reads the file that the store has saved, the same one that Load() gets below.
    const double rawReading = best(3, [&] {
        readRaw(file, "object", false);
        readRaw(file, "attribute", false);
    });
    Store_c loaded;
    const double loading = best(3, [&] { loaded.Load(file); });

    Store_c small;
    createParts(small, 100);
    // The same small change in a store of 100 parts and in one of 100,000: a ratio near 1 shows
    // that its cost does not grow with the model.
    const double smallUndo = microsecondsToUndo(small), undo = microsecondsToUndo(store);

    const size_t before = memoryInUse();
    Store_c whole;
    const double creatingWhole = best(3, [&] {
        whole.Clear();
        createWholeParts(whole, parts);
    });
    whole.Journal().Clear();
    const double wholeBytes = static_cast<double>(memoryInUse() - before) / parts;

    std::printf("%d parts, 10 attributes each, file of %.0f MB\n\n", parts, static_cast<double>(std::filesystem::file_size(file)) / 1e6);
    row("save, times raw SQLite inserting", saving / rawWriting, "times", 2, false,
        std::to_string(saving) + " s, raw " + std::to_string(rawWriting) + " s");
    row("load, times raw SQLite reading", loading / rawReading, "times", 2, false,
        std::to_string(loading) + " s, raw " + std::to_string(rawReading) + " s");
    // 100,000 parts in 0.5 s make 200, which just reaches the limit.
    row("create", parts / creating / 1000, "1000 parts/s", 200, true);
    row("create with two points and an assembly", parts / creatingWhole / 1000, "1000 parts/s", 100, true);
    row("set an attribute", 10 * parts / attributing / 1000, "1000/s", 1000, true);
    row("undo of one change, times that among 100 parts", undo / smallUndo, "times", 2, false, std::to_string(undo) + " us");
    row("memory of a part without attributes", bytes, "bytes", 1024, false);
    row("memory with its two points and its assembly", wholeBytes, "bytes", 2048, false);
    row("memory of its 10 attributes", attributeBytes, "bytes", 1024, false);
}
