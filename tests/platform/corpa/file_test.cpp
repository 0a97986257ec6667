/*
 * Exercises saving a model store to an SQLite file and loading it again: what must come back
 * unchanged, which files a load must refuse, and what is left on disk when a save fails or its
 * process is killed. Most tests fill a store, save it into a temporary folder, edit the file as
 * raw bytes or through SQL, then load it and compare contentOf of both stores. Edits that change
 * content first delete the checksum entries from meta, so that the checksum does not decide the
 * outcome. Literal ids rest on an empty store giving its first record the id 101.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sqlite3.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <bit>
#include <cmath>
#include <random>
#include <thread>

#include "corpa/records/assembly.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/registry.h"
#include "corpa/records/service_records.h"
#include "corpa/store/body.h"
#include "corpa/store/store.h"
#include "platform/corpa/store_content.h"
#include "support/folders.h"

using namespace model::store;

namespace {

// Gives the parts comments numbered from 0, so the name "mine" yields "mine0", "mine1" and so on.
// The first part has start 0 and the later ones 101, which in an empty store is the id of that
// first part. The commit at the end closes one journal step, which also takes in changes the
// caller made before without committing.
void fillStore(Store_c& store, int parts, const std::string& name) {
    for (int i = 0; i < parts; ++i) {
        db_part_s part;
        part.name = name;
        part.start = i ? 101 : 0;
        const int id = store.Insert(part);
        store.SetAttribute(id, "comment", name + std::to_string(i));
    }
    store.Journal().Commit();
}

// Values are joined without a separator, so rows "a" and "b" give "ab", and a NULL adds the word
// "null". A statement that returns no rows gives an empty string, which is why the same helper
// serves for edits.
std::string sql(const std::string& file, const std::string& statement) {  // the first column of all rows
    sqlite3* database = nullptr;
    std::string answer;
    EXPECT_EQ(sqlite3_open(file.c_str(), &database), SQLITE_OK);
    char* error = nullptr;
    sqlite3_exec(
        database, statement.c_str(),
        [](void* to, int, char** values, char**) {
            *static_cast<std::string*>(to) += values[0] ? values[0] : "null";
            // Anything but 0 would make sqlite3_exec stop after this row.
            return 0;
        },
        &answer, &error);
    EXPECT_EQ(error, nullptr) << error;
    sqlite3_close(database);
    return answer;
}

}  // namespace

// Four leftovers are laid out and only one may go: it has the model's name, a generated-looking
// middle part and an age of 30 hours. The others differ from it in one respect each: age, middle
// part or model name.
TEST(ModelFile, SweepsAwayWhatAKilledSaveLeftADayAgo) {
    const TemporaryFolder folder;
    const std::string model = folder / "hall.db1";
    const auto make = [&](const char* name, int hours) {
        writeFile(folder / name, "half");
        std::filesystem::last_write_time(folder / name, std::filesystem::file_time_type::clock::now() - std::chrono::hours(hours));
    };
    make("hall.db1.abcdefghijkl.tmp", 30);
    make("hall.db1.abcdefghijkm.tmp", 1);  // somebody may still write it
    // The middle part has twelve characters like the generated one, but with underscores, so
    // length alone must not be enough to delete a file.
    make("hall.db1.notes_of_eva.tmp", 30);
    make("mall.db1.abcdefghijkl.tmp", 30);
    Store_c store;
    fillStore(store, 1, "BEAM");
    ASSERT_TRUE(store.Save(model));
    int left = 0;
    // The comparison adds 1 for each .tmp file. Three of the four remain, which also shows that
    // the save left no temporary file of its own behind.
    for (const auto& entry : std::filesystem::directory_iterator(folder.path())) left += entry.path().extension() == ".tmp";
    EXPECT_EQ(left, 3);
    EXPECT_FALSE(std::filesystem::exists(folder / "hall.db1.abcdefghijkl.tmp"));
}

TEST(ModelFile, BringsBackEveryFieldOfEveryKind) {
    TemporaryFolder folder;
    // The second store is attached to the first under the number 4. It is saved and loaded through
    // the first one, so no test step calls Save or Load on it.
    Store_c store, drawings(store, 4);
    store.SetUser("eva");
    for (int i = 0; i < 50; ++i) store.Insert(*MakeRecord(1));  // to which the others refer
    for (int type = 1; type < 300; ++type) {
        const auto record = MakeRecord(type);
        // Not every number up to 299 has a record kind; MakeRecord gives null for the gaps.
        if (!record) continue;
        EXPECT_GT(store.Insert(*record), 0) << type;  // all fields as they are made
        // Each kind goes in twice, once with its default fields and once with filled ones, because
        // a default value and a set value may be written differently.
        fillFields(*record);
        const int id = store.Insert(*record, 101);
        ASSERT_GT(id, 0) << type;
        const auto copy = MakeRecord(type);
        EXPECT_TRUE(copy->Assign(*store.Find(id)->record));
    }
    EXPECT_GT(store.Count(), 90u);
    fillStore(drawings, 3, "drawing");
    db_cut_s cut;
    // No record has the id 5000. Such a reference must not stop the load; it is reported as a
    // problem together with the id of the record that holds it.
    cut.part = 5000;
    const int dangling = store.Insert(cut);
    // A whole 7 and a 7.0 are different kinds of value, and the kind has to survive too. The text
    // and the extra block contain a zero byte, so their lengths are given explicitly; a plain
    // literal would end at that byte.
    store.SetAttribute(101, "whole", 7);
    store.SetAttribute(101, "double", 7.0);
    store.SetAttribute(101, "text", std::string("7\0?", 3));
    store.SetMeta("counter", 12);
    store.SetExtra("picture", std::string("\0\xff", 2));
    ASSERT_TRUE(store.Save(folder / "a.db1"));
    // PeekMeta answers from the file alone, without a store being loaded.
    EXPECT_EQ(PeekMeta(folder / "a.db1", "counter"), Value_t(12));
    EXPECT_EQ(PeekMeta(folder / "a.db1", "guid"), Value_t(store.ModelGuid().Text()));

    Store_c read, readDrawings(read, 4);
    const LoadResult_s result = read.Load(folder / "a.db1");
    ASSERT_TRUE(result) << result.error;
    EXPECT_EQ(contentOf(read), contentOf(store));
    EXPECT_EQ(contentOf(readDrawings), contentOf(drawings));
    EXPECT_EQ(*read.Find(101)->Attribute("double"), Value_t(7.0));
    EXPECT_EQ(read.Meta("counter"), Value_t(12));
    EXPECT_EQ(read.Extra("picture"), store.Extra("picture"));
    EXPECT_EQ(read.ModelGuid(), store.ModelGuid());
    EXPECT_EQ(read.PeekNextId(), store.PeekNextId());
    ASSERT_EQ(result.problems, LoadResult_s::DanglingReferences);
    EXPECT_EQ(result.dangling.back().id, dangling);
    EXPECT_EQ(result.dangling.back().target, 5000);
    EXPECT_FALSE(read.HasUnsavedChanges());

    // This store has no companion with the number 4. It must carry the drawings it did not open
    // over into the new file, which shows when the pair of stores loads b.db1.
    Store_c onlyModel;  // does not open the drawings, and loses none
    ASSERT_TRUE(onlyModel.Load(folder / "a.db1"));
    ASSERT_TRUE(onlyModel.Save(folder / "b.db1"));
    ASSERT_TRUE(read.Load(folder / "b.db1"));
    EXPECT_EQ(contentOf(readDrawings), contentOf(drawings));
}

TEST(ModelFile, BringsBackCoordinatesToTheLastBit) {
    const TemporaryFolder folder;
    Store_c store, read;
    std::mt19937 random(7);
    // Edge values: negative zero, the smallest and largest finite doubles, numbers near the limit
    // of 15 digits, and fractions that have no exact binary form.
    std::vector<double> numbers{-0.0, 0.1, 1e15, 999999999999999, 1e-7, 5e-324, 1.7976931348623157e308, 1.0 / 3};
    // The loops cover 17 magnitudes times 17 decimal scales with 20 numbers each, 5780 in all. The
    // random factor lies from -1 up to just below 1; with digits 1000 and decimals 100, a factor
    // of -0.537 gives -537 / 100 = -5.37. The fixed seed repeats the same numbers in every run.
    for (double digits = 1; digits < 1e17; digits *= 10)
        for (double decimals = 1; decimals < 1e17; decimals *= 10)
            for (int i = 0; i < 20; ++i) numbers.push_back(std::round(digits * (random() / 2147483648.0 - 1)) / decimals);
    std::vector<int> ids;
    for (const double number : numbers) {
        db_point_s point;
        point.p = {number, 1, -number};
        ids.push_back(store.Insert(point));
    }
    ASSERT_TRUE(store.Save(folder / "a.db1"));
    ASSERT_TRUE(read.Load(folder / "a.db1"));
    // Compares bit patterns because == takes -0.0 and 0.0 for equal. The y coordinate is 1
    // throughout and is left out.
    const auto bits = [](const Vector_c& p) { return std::array{std::bit_cast<uint64_t>(p.x), std::bit_cast<uint64_t>(p.z)}; };
    for (size_t i = 0; i < ids.size(); ++i)
        EXPECT_EQ(bits(read.Get<db_point_s>(ids[i])->p), bits({numbers[i], 1, -numbers[i]})) << numbers[i];
}

TEST(ModelFile, WhatANewerProgramWroteSurvives) {
    TemporaryFolder folder;
    const std::string file = folder / "a.db1";
    Store_c store;
    fillStore(store, 2, "B");
    ASSERT_TRUE(store.Save(file));
    // Plays a newer program: object 900 has the unknown type 777, and the body of 101 gains
    // members this program does not know, at the top, inside place and inside an element of
    // contour. The text in spin contains a closing brace, so skipping the member by counting
    // braces without regard to strings would end too early. The profile is a list where a text is
    // expected.
    sql(file,
        "DELETE FROM meta WHERE key LIKE '%checksum';"
        "INSERT INTO object SELECT "
        "db,900,777,x'00112233445566778899aabbccddeeff',father,flags,modification,created,modified,owner,'{\"new\":[1,{\"a\":2}]}' FROM "
        "object WHERE id=101;"
        "INSERT INTO attribute VALUES(1,900,'note','kept');"
        "UPDATE object SET "
        "body='{\"name\":\"B\",\"spin\":{\"x\":\"}\"},\"place\":{\"plane\":1,\"tilt\":7},\"contour\":[{\"x\":1},{\"soft\":true}],"
        "\"profile\":[5]}' WHERE id=101");
    const LoadResult_s loaded = store.Load(file);
    ASSERT_TRUE(loaded) << loaded.error;
    EXPECT_EQ(store.Find(900)->type, 777);

    db_part_s part = *store.Get<db_part_s>(101);
    EXPECT_EQ(part.place.plane, 1);
    EXPECT_EQ(part.profile, "") << "a value of another kind is no value";
    part.name = "C";
    // A plane of 0 is left out of the written body, while the unknown tilt beside it must stay, so
    // place is still written with tilt alone.
    part.place.plane = 0;
    ASSERT_TRUE(store.Update(part));
    ASSERT_TRUE(store.Save(file));
    EXPECT_EQ(sql(file, "SELECT body FROM object WHERE id=900"), "{\"new\":[1,{\"a\":2}]}");
    EXPECT_EQ(sql(file, "SELECT value FROM attribute WHERE id=900"), "kept");
    // Known members come first and the unknown ones follow. The profile list is kept as it was,
    // because the field read from it as empty and was not set since.
    EXPECT_EQ(sql(file, "SELECT body FROM object WHERE id=101"),
              "{\"name\":\"C\",\"place\":{\"tilt\":7},\"contour\":[{\"x\":1},{\"soft\":true}],\"spin\":{\"x\":\"}\"},\"profile\":[5]}");
    // The unknown object counts for numbering as well: after 900 comes 901. Otherwise a new record
    // could take an id that is already in use.
    EXPECT_EQ(store.PeekNextId(), 901);
}

TEST(ModelFile, RefusesDamagedFilesAndLeavesTheOpenModelAlone) {
    TemporaryFolder folder;
    const std::string file = folder / "a.db1", damaged = folder / "b.db1";
    Store_c saved, open;
    fillStore(saved, 200, "saved");
    fillStore(open, 3, "open");
    ASSERT_TRUE(saved.Save(file));
    const std::string bytes = readFile(file), before = contentOf(open);

    // Loads the content into a store that already holds a model, and expects exactly the given
    // problem, an error text and an untouched model. A load therefore has to finish its checks
    // before it replaces anything.
    const auto refuses = [&](const std::string& content, unsigned problem) {
        writeFile(damaged, content);
        const LoadResult_s result = open.Load(damaged);
        EXPECT_FALSE(result) << content.size();
        EXPECT_EQ(result.problems, problem) << content.size() << ": " << result.error;
        EXPECT_NE(result.error, "");
        EXPECT_EQ(contentOf(open), before);
    };
    refuses("", LoadResult_s::Foreign);
    refuses("PK\x03\x04" + std::string(5000, 'x'), LoadResult_s::Foreign);
    // An SQLite header is 100 bytes long. A piece of 50 bytes cannot be recognised as a database
    // and is foreign; from 100 bytes on it is recognised, and what is lacking makes it damaged.
    for (const size_t size : {size_t(50), size_t(100), size_t(4096), bytes.size() / 2, bytes.size() - 1})
        refuses(bytes.substr(0, size), size < 100 ? LoadResult_s::Foreign : LoadResult_s::Damaged);
    std::string newer = bytes;
    // Bytes 60 to 63 of an SQLite header hold the user version, highest byte first, so this sets
    // its lowest byte to 2.
    newer[63] = 2;
    refuses(newer, LoadResult_s::Newer);
    EXPECT_EQ(open.Load(folder / "missing.db1").problems, LoadResult_s::Unreadable);
    writeFile(damaged, bytes);
    // 203 - 101 is 102 and 203 - 102 is 101, so the two records become father of one another and
    // following the fathers would not end.
    sql(damaged, "DELETE FROM meta WHERE key LIKE '%checksum'; UPDATE object SET father=203-id WHERE id IN (101,102)");  // of each other
    refuses(readFile(damaged), LoadResult_s::Damaged);

    // Whatever byte is changed: the load notices, or the byte carried nothing.
    std::mt19937 random(7);
    int noticed = 0;
    for (int i = 0; i < 300; ++i) {
        std::string altered = bytes;
        // Starts behind the 100 bytes of the header. The mask runs from 1 to 255 and is not 0, so
        // the byte does change in every round.
        altered[100 + random() % (bytes.size() - 100)] ^= static_cast<char>(1 + random() % 255);
        writeFile(damaged, altered);
        Store_c other;
        const LoadResult_s result = other.Load(damaged);
        noticed += !result;
        ASSERT_EQ(result.ok, result.error.empty());
        ASSERT_TRUE(!result || contentOf(other) == contentOf(saved)) << "altered content was taken for good";
    }
    // Keeps the loop from passing without proof: if nearly all changes had hit bytes without
    // meaning, the test would say little.
    EXPECT_GT(noticed, 100);
}

// Each is small, and made to run for ever or to fill the memory.
TEST(ModelFile, RefusesWhatIsNoPlainTable) {
    TemporaryFolder folder;
    const std::string file = folder / "a.db1";
    Store_c store;
    fillStore(store, 3, "B");
    const std::string columns = "db,id,type,guid,father,flags,modification,created,modified,owner";
    const std::string rename = "ALTER TABLE object RENAME TO held;", head = "CREATE TABLE object(" + columns + ",body ";
    // In order: a view that yields rows without end; a computed body of two million hex digits per
    // row; a default body that rows share without storing it; one body listing about 35,000 ids; a
    // db number below zero; and an id below the first one a store gives out. In the last, the
    // attributes are deleted first so that none is left with the old id.
    const std::string cases[] = {
        rename +
            "CREATE VIEW object AS WITH RECURSIVE n(i) AS (SELECT 200 UNION ALL SELECT i+1 FROM n) SELECT 1 AS db,i AS id,2 AS type,"
            "zeroblob(16) AS guid,0 AS father,0 AS flags,0 AS modification,0 AS created,0 AS modified,'' AS owner,'{}' AS body FROM n",
        rename + head + "AS ('{\"name\":\"' || hex(zeroblob(1000000)) || '\"}'));INSERT INTO object(" + columns + ") SELECT " + columns +
            " FROM held",
        rename + head + "DEFAULT '{\"name\":\"" + std::string(10000, 'x') + "\"}');INSERT INTO object(" + columns + ") SELECT " + columns +
            " FROM held",
        "WITH RECURSIVE n(i) AS (SELECT 1000 UNION ALL SELECT i+256 FROM n WHERE i<9000000) UPDATE object SET type=80,"
        "body=(SELECT '{\"objects\":[' || group_concat(i) || ']}' FROM n) WHERE id=101",
        "UPDATE object SET db=-1",
        "DELETE FROM attribute;UPDATE object SET id=1 WHERE id=101",
    };
    for (const std::string& change : cases) {
        // Every case starts from a newly saved file, so that the changes do not add up.
        ASSERT_TRUE(store.Save(file));
        sql(file, "DELETE FROM meta WHERE key LIKE '%checksum';" + change);
        const LoadResult_s result = Store_c().Load(file);
        EXPECT_FALSE(result) << change;
        EXPECT_NE(result.error, "");
    }
}

TEST(ModelFile, MendsReferencesThatLeadBack) {
    TemporaryFolder folder;
    Store_c store;
    const int part = store.Insert(*MakeRecord(DB_PART));
    db_weld_s welds[3];
    // Insert writes the new id back into the record. The loops can be closed only afterwards, once
    // the ids are known, and that is why the records are stored first and updated later.
    for (db_weld_s& weld : welds) {
        weld.main = part;
        store.Insert(weld);
    }
    db_assembly_s assembly;
    store.Insert(assembly);
    // Weld 0 refers to itself, welds 1 and 2 to each other, and the assembly to itself. The store
    // accepts all this; the load is what breaks the loops.
    welds[0].secondary = welds[0].id;
    welds[1].secondary = welds[2].id;
    welds[2].secondary = welds[1].id;
    assembly.mainObject = assembly.id;
    for (const Record_s* record : {static_cast<const Record_s*>(&welds[0]), static_cast<const Record_s*>(&welds[1]),
                                   static_cast<const Record_s*>(&welds[2]), static_cast<const Record_s*>(&assembly)})
        ASSERT_TRUE(store.Update(*record));
    ASSERT_TRUE(store.Save(folder / "a.db1"));
    ASSERT_TRUE(store.Load(folder / "a.db1"));
    EXPECT_EQ(store.Get<db_weld_s>(welds[0].id)->secondary, 0);
    EXPECT_EQ(store.Get<db_weld_s>(welds[0].id)->main, part) << "the rest of it stays";
    // Exactly one of the two references must be 0. Clearing both would lose more than is needed to
    // break the loop, and which one goes is left open.
    EXPECT_NE(!store.Get<db_weld_s>(welds[1].id)->secondary, !store.Get<db_weld_s>(welds[2].id)->secondary) << "one of them is enough";
    EXPECT_EQ(store.Get<db_assembly_s>(assembly.id)->mainObject, 0);
}

TEST(ModelFile, RefusesABodyThatIsNoJson) {
    // No store is created in this test, so the record kinds are registered directly before
    // MakeRecord is used.
    RegisterModelRecords();
    for (const char* body : {R"({"kind":3,"name":A*,"p":[0,0)0]})", "{\"kind\":3,\"name\":\xe1,\"p\":[0]}"}) {
        const auto plane = MakeRecord(30);
        Unknown_t unknown;
        // If kind 30 were not registered, the first half makes the check fail instead of using a
        // null record.
        EXPECT_FALSE(!plane || ReadBody(body, *plane, unknown)) << body;
    }
}

TEST(ModelFile, ASecondSaveTakesOverRowsOnlyWhenTheyAreStillThere) {
    TemporaryFolder folder;
    const std::string file = folder / "a.db1";
    Store_c store, other;
    fillStore(store, 300, "mine");
    fillStore(other, 5, "other");
    // Reads the file with a new store, so the comparison rests on what is on disk and not on what
    // the saving store remembers. Each call below covers another way in which rows from the last
    // save may or may not be reused.
    const auto expectSaved = [&](const char* when) {
        ASSERT_TRUE(store.Save(file)) << when;
        Store_c read;
        ASSERT_TRUE(read.Load(file)) << when;
        EXPECT_EQ(contentOf(read), contentOf(store)) << when;
        EXPECT_EQ(read.Meta("note"), store.Meta("note")) << when;
        EXPECT_EQ(read.Extra("block"), store.Extra("block")) << when;
    };
    expectSaved("first");
    store.SetMeta("note", "new");
    store.SetExtra("block", std::string(100'000, 'x'));
    expectSaved("only values are new");
    store.SetAttribute(101, "comment", "new");
    expectSaved("a row is new");
    // Closes the earlier change as its own step. The undo below then takes back only the erasing,
    // the attribute and the two added parts.
    store.Journal().Commit();
    store.Erase(102);
    store.SetAttribute(103, "comment", {});
    fillStore(store, 2, "more");
    expectSaved("rows are gone, changed and new");
    store.Journal().Step(0);
    expectSaved("that is undone");
    // The path is the same but the rows now belong to another store, so nothing in the file may be
    // reused for this one.
    ASSERT_TRUE(other.Save(file));
    expectSaved("another program has saved meanwhile");

    // The disk has lost a byte of a row, and nobody was told.
    const auto time = std::filesystem::last_write_time(file);
    std::string bytes = readFile(file);
    bytes[bytes.find("mine7")] = 'M';
    {
        std::fstream lost(file, std::ios::in | std::ios::out | std::ios::binary);
        lost << bytes;
    }
    std::filesystem::last_write_time(file, time);
    store.SetAttribute(101, "comment", "newer");
    expectSaved("the file is not as it was written");

    // Its content is sound, but what is put in its tables would not be.
    sql(file,
        "ALTER TABLE object RENAME TO earlier;"
        "CREATE TABLE object(db, id, type, guid, flags, father, modification, created, modified, owner, body, PRIMARY KEY(db, id)) WITHOUT "
        "ROWID;"
        "INSERT INTO object SELECT db, id, type, guid, flags, father, modification, created, modified, owner, body FROM earlier;"
        "DROP TABLE earlier");
    ASSERT_TRUE(store.Load(file));
    store.SetAttribute(104, "comment", "after opening");
    expectSaved("a model of somebody else was opened");

    // If an equal number of changes were taken as a sign of equal content, the second round would
    // leave "first" in the file.
    for (const char* comment : {"first", "second"}) {  // as a plan is imported: each time by a new store, with the same number of changes
        const auto again = std::make_unique<Store_c>();
        ASSERT_TRUE(again->Load(file));
        again->SetAttribute(101, "comment", comment);
        ASSERT_TRUE(again->Save(file));
        Store_c read;
        ASSERT_TRUE(read.Load(file));
        EXPECT_EQ(contentOf(read), contentOf(*again)) << comment;
    }
}

TEST(ModelFile, ASaveThatFailsLeavesTheOldFile) {
    TemporaryFolder folder;
    Store_c old, store;
    fillStore(old, 5, "old");
    fillStore(store, 3000, "new");
    // What must hold after any failed save: an error is reported, no temporary file remains, and
    // the file at the path still loads with the old content.
    const auto check = [&](const std::string& file, const SaveResult_s& result) {
        EXPECT_FALSE(result);
        EXPECT_NE(result.error, "");
        for (const auto& entry : std::filesystem::directory_iterator(folder.path())) EXPECT_NE(entry.path().extension(), ".tmp");
        Store_c read;
        EXPECT_TRUE(read.Load(file));
        EXPECT_EQ(contentOf(read), contentOf(old));
    };
    const std::string file = folder / "a.db1";
    ASSERT_TRUE(old.Save(file));
    // The function given to Save can stop it by returning false.
    check(file, store.Save(file, [] { return false; }));

    // No room for more than 100 kB: the system refuses the write in the middle.
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit is lowered. The hard one stays as it was, so that the old limit can be
    // set again afterwards.
    const rlimit little{100'000, before.rlim_max};
    // By default this signal ends the process when the limit is exceeded. Ignored, it lets the
    // write fail with an error that Save can report.
    const auto handler = signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &little);
    const SaveResult_s limited = store.Save(file);
    setrlimit(RLIMIT_FSIZE, &before);
    signal(SIGXFSZ, handler);
    check(file, limited);

    // Without write permission on the folder, no new file can be created in it and none can be
    // renamed.
    std::filesystem::permissions(folder.path(), std::filesystem::perms(0555));
    const bool isRoot = geteuid() == 0;  // whom no permission stops
    if (isRoot) {
        // Changes only the effective user, so the process can become root again. That has to
        // happen before the permissions are restored, since the other user may not change a folder
        // of root.
        EXPECT_EQ(seteuid(65534), 0);
    }
    const SaveResult_s readOnly = store.Save(file);
    if (isRoot) {
        EXPECT_EQ(seteuid(0), 0);
    }
    std::filesystem::permissions(folder.path(), std::filesystem::perms(0755));
    check(file, readOnly);

    // The function runs when the content to be written is already fixed. The note it sets is
    // therefore missing from the file, and MarkSaved must not count it as saved.
    const SaveResult_s saved = store.Save(file, [&] {
        store.SetMeta("note", "written while the files beside the model were saved");
        return true;
    });
    ASSERT_TRUE(saved);
    store.MarkSaved(saved);
    EXPECT_TRUE(store.HasUnsavedChanges()) << "the note is not in the file";
    Store_c backup;
    // The file that was replaced is kept beside the new one under the added ending .bak.
    EXPECT_TRUE(backup.Load(file + ".bak"));
    EXPECT_EQ(contentOf(backup), contentOf(old));
}

TEST(ModelFile, AFullDiskLeavesTheOldFile) {
    TemporaryFolder folder;
    // A file system of 200 kB is mounted over the folder: enough for 5 parts, too little for 3000.
    // Mounting needs privileges, so the test is skipped where it is refused.
    if (mount("tmpfs", folder.path().c_str(), "tmpfs", 0, "size=200k") != 0)
        GTEST_SKIP() << "mounting is not allowed here: " << strerror(errno);
    Store_c old, store;
    fillStore(old, 5, "old");
    fillStore(store, 3000, "new");
    // The checks from here on use EXPECT, because a failing ASSERT would leave the test before the
    // folder is unmounted.
    EXPECT_TRUE(old.Save(folder / "a.db1"));
    const SaveResult_s result = store.Save(folder / "a.db1");
    EXPECT_FALSE(result);
    EXPECT_NE(result.error, "");
    Store_c read;
    EXPECT_TRUE(read.Load(folder / "a.db1"));
    EXPECT_EQ(contentOf(read), contentOf(old));
    EXPECT_TRUE(old.Save(folder / "a.db1")) << "the room was given back";
    umount(folder.path().c_str());
}

TEST(ModelFile, KilledAtAnyMomentOfASave) {
    TemporaryFolder folder;
    Store_c store;
    fillStore(store, 200, "one");
    const std::string before = contentOf(store);
    // These erasures stay uncommitted until the next fillStore commits them with its 30 new parts.
    // One journal step thus leads from the second content to the first and back.
    for (int id = 110; id < 120; ++id) store.Erase(id);
    fillStore(store, 30, "two");
    const std::string contents[] = {before, contentOf(store)};
    using Clock_t = std::chrono::steady_clock;
    const auto end = Clock_t::now() + std::chrono::seconds(6);
    auto pace = Clock_t::duration::zero();  // the longest that one save took so far
    std::mt19937 random(11);
    int found[2] = {};

    // Some processes at once, each with a file of its own, save, undo, save, redo, and send a byte before each save. All are killed
    // together.
    struct Saver_s {
        std::string file;
        pid_t process;
        int begun[2];
    } savers[6];
    while (found[0] + found[1] < 400 && Clock_t::now() < end) {
        for (Saver_s& saver : savers) {
            saver.file = folder / std::to_string(&saver - savers) + ".db1";
            // The pipe tells the parent how far the child is: one byte arrives before each save,
            // so the second byte means that the first save is over.
            ASSERT_EQ(pipe(saver.begun), 0);
            saver.process = fork();
            // The child works on its own copy of the store, which holds the second content. The
            // first step undoes to the old content, the next redoes, and so on. The loop has no
            // exit, so the child cannot run on into the rest of the test.
            if (saver.process == 0)
                for (int direction = 0;; direction = !direction)
                    (void)(write(saver.begun[1], "", 1) == 1 && store.Save(saver.file) && store.Journal().Step(direction));
        }
        for (const Saver_s& saver : savers) {
            char byte;
            ASSERT_EQ(read(saver.begun[0], &byte, 1), 1);
            const auto start = Clock_t::now();
            ASSERT_EQ(read(saver.begun[0], &byte, 1), 1);  // the first save is done: there is a file
            pace = std::max(pace, Clock_t::now() - start);
        }
        // The factor runs from 0 to 1.98. With a pace of 10 ms the kill comes up to 19.8 ms later,
        // spread over about two saves, so both contents should turn up.
        std::this_thread::sleep_for(pace * (random() % 100) / 50);
        for (const Saver_s& saver : savers) kill(saver.process, SIGKILL);
        for (const Saver_s& saver : savers) {
            // Waits until the process is really gone before its file is read. Closing both ends of
            // the pipe keeps the descriptors from running out over the many rounds.
            waitpid(saver.process, nullptr, 0);
            close(saver.begun[0]);
            close(saver.begun[1]);
            for (const std::string& name : {saver.file, saver.file + ".bak"}) {
                // The model itself must exist, as the first save was seen to end. The backup may
                // be absent, but where it exists it must be whole as well.
                if (name != saver.file && !std::filesystem::exists(name)) continue;
                Store_c read;
                const LoadResult_s result = read.Load(name);
                ASSERT_TRUE(result) << name << ": " << result.error;
                const std::string content = contentOf(read);
                ASSERT_TRUE(content == contents[0] || content == contents[1]) << "neither the old nor the new content";
                // The comparison serves as the index: 0 for the old content, 1 for the new.
                // Backups are checked but not counted.
                if (name == saver.file) ++found[content == contents[1]];
            }
        }
    }
    EXPECT_GT(found[0], 0) << "the moments were badly chosen";
    EXPECT_GT(found[1], 0);
}
