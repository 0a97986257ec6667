/*
 * Checks undo journals attached by database name, the text form of GUIDs, and dumps of SQLite
 * files. The journal test changes which database is current, a state that outlives single calls,
 * and ends with Model current again.
 */
#include "tables/memora.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include "support/folders.h"

TEST(Memora, UndoGoesToTheJournalOfTheCurrentDatabase) {
    // Knows a step in direction 0 only. Under the guard dbv_undo(0) therefore gives 0, and -1001
    // for the same call after the guard shows that Model doesn't reach this journal.
    struct Journal_c : dbv::Journal_i {
        int Step(int direction) override { return direction == 0 ? 0 : -1001; }
        dbv::LogInfo_s Info(int direction) override { return {direction == 0 ? 1 : 0, {101}, {3}, "move"}; }
        int Savepoint() override { return 5; }
        void ClearTo(int) override {}
        void Release(int) override {}
    };
    EXPECT_EQ(dbv::GetVirtualDatabase(), "Model");
    EXPECT_EQ(dbv::SetVirtualDatabase("nowhere"), "");
    EXPECT_EQ(dbv::SetVirtualDatabase("Model"), "");
    dbv::AttachJournal("A [1]", std::make_unique<Journal_c>());
    {
        const dbv::DatabaseGuard guard("A [1]");
        dbv::LogInfo_s info;
        EXPECT_EQ(dbv_getloginfo(0, 0, 0, info), 0);
        EXPECT_EQ(info.name, "move");
        EXPECT_EQ(dbv_getloginfo(1, 0, 0, info), -1001);
        EXPECT_EQ(dbv_undo(0), 0);
        EXPECT_EQ(dbv_savepoint(), 5);
    }
    EXPECT_EQ(dbv::GetVirtualDatabase(), "Model");
    EXPECT_EQ(dbv_undo(0), -1001);
    dbv::SetVirtualDatabase("A [1]");
    dbv::DetachJournal("A [1]");
    EXPECT_EQ(dbv::GetVirtualDatabase(), "Model") << "a closed drawing is no longer current";
}

TEST(Memora, GuidsAreBytesInTheirOrder) {
    // 01 23 stay in this order in the first group, which isn't turned round like a little-endian
    // number.
    std::array<std::byte, 16> guid{std::byte(0x01), std::byte(0x23)};
    guid[15] = std::byte(0xFE);
    EXPECT_EQ(dbv_guidtostring(guid), "01230000-0000-0000-0000-0000000000FE");
}

TEST(Memora, DumpsDatabasesAsText) {
    const TemporaryFolder folder;
    sqlite3* database = nullptr;
    ASSERT_EQ(sqlite3_open((folder / "a.db1").c_str(), &database), SQLITE_OK);
    // Row 102 goes in before 101 but is dumped after it, in the order of the primary key. The dump
    // leaves out the guid, NULL or not, and writes the line break as a backslash and an n.
    const char* sql =
        "CREATE TABLE object(db, id, guid BLOB, body, PRIMARY KEY(db, id)) WITHOUT ROWID; CREATE TABLE meta(key, value);"
        "INSERT INTO object VALUES(1, 102, x'00112233445566778899AABBCCDDEEFF', 'b'), (1, 101, NULL, 'two\nlines')";
    EXPECT_EQ(sqlite3_exec(database, sql, nullptr, nullptr, nullptr), SQLITE_OK);
    sqlite3_close(database);

    dbv::DumpDatabase_c dump(folder / "a.txt");
    EXPECT_TRUE(dump.Write(folder / "a.db1", "model"));
    EXPECT_EQ(readFile(folder / "a.txt"), "meta: 0 rows\nobject: 2 rows\n\ndb=1\nid=101\nbody=two\\nlines\n\ndb=1\nid=102\nbody=b\n");
    // With 0 the counts stay but no rows follow.
    dump.SetMaxTableRowCount(0);
    EXPECT_TRUE(dump.Write(folder / "a.db1", "model"));
    EXPECT_EQ(readFile(folder / "a.txt"), "meta: 0 rows\nobject: 2 rows\n");
    writeFile(folder / "b.db1", "no database");
    EXPECT_FALSE(dump.Write(folder / "b.db1", "model"));
}
