#include "tables/memora.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include "support/folders.h"

namespace {

struct Row_s {
    int id = 0;
    std::string text;
};

class Selection_c {  // a table that writes down what its callback hears, and its content
public:
    explicit Selection_c(const std::string& database) : table(database, "selection", 7), byId(table.AddIndex(true, &Row_s::id)) {
        table.SetDoCallback([this](const Row_s* before, const Row_s* after, int phase, int operation) {
            trace += " " + std::to_string(phase) + std::to_string(operation) + (before ? before->text : "-") + (after ? after->text : "-");
            return 0;
        });
    }
    std::string Trace() { return std::exchange(trace, {}); }
    std::string Content() const {
        std::string text;
        for (const Row_s& row : table) text += row.text;
        return text;
    }

    dbv::VTable_c<Row_s> table;
    tabra::Index_c<Row_s>& byId;
    std::string trace;
};

}  // namespace

TEST(Memora, UndoRestoresRowsAndTellsTheirCallback) {
    ASSERT_TRUE(dbv_createdatabase("Undo"));
    EXPECT_FALSE(dbv_createdatabase("Undo"));
    const dbv::DatabaseGuard guard("Undo");
    Selection_c selection("Undo");
    selection.table.Insert({1, "a"});
    selection.table.Insert({2, "b"});
    dbv::Commit("select");
    selection.byId.Update({1, "A"});
    selection.byId.DeleteKey(2);
    selection.table.Insert({3, "c"});
    EXPECT_EQ(selection.Trace(), " 11-a 11-b 12aA 13b- 11-c");

    dbv::LogInfo_s info;
    EXPECT_EQ(dbv_getloginfo(0, 0, 0, info), 0);
    EXPECT_EQ(info.count, 3);
    EXPECT_EQ(dbv_getloginfo(1, 0, 0, info), -1001);

    EXPECT_EQ(dbv_undo(0), 0) << "an open step is closed first";
    EXPECT_EQ(selection.Trace(), " 01-c 03b- 02aA") << "each change as it was made, in phase 0, the last first";
    EXPECT_EQ(selection.Content(), "ab") << "the deleted row is back at its place";
    EXPECT_EQ(dbv_undo(1), 0);
    EXPECT_EQ(selection.Trace(), " 22aA 23b- 21-c");
    EXPECT_EQ(dbv_undo(1), -1001);
    dbv_undo(0);
    dbv_undo(0);
    EXPECT_EQ(selection.Content(), "");
    EXPECT_EQ(dbv_undo(0), -1001);

    dbv_undo(1);
    selection.table.SetTableLogMode(false);
    selection.table.DeleteAll();
    EXPECT_EQ(selection.Content(), "");
    selection.table.SetTableLogMode(true);
    selection.table.Insert({4, "d"});
    const int savepoint = dbv_savepoint();
    selection.table.Insert({5, "e"});
    EXPECT_EQ(dbv_clearlogtosavepoint(savepoint), 0);
    EXPECT_EQ(dbv_deletesavepoint(savepoint), 0);
    EXPECT_EQ(dbv_undo(0), 0);
    EXPECT_EQ(dbv_undo(0), -1001) << "what came before the save point stays";
    EXPECT_EQ(selection.Content(), "d");

    selection.byId.Update({4, "D"});
    selection.table.Clear();
    EXPECT_EQ(dbv_undo(0), -1001) << "a cleared table has left the log";
    selection.Trace();
    selection.table.RefreshCurrent({4, "D"});
    EXPECT_EQ(selection.Trace(), " 30D-");
}

TEST(Memora, UndoGoesToTheJournalOfTheCurrentDatabase) {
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
    std::array<std::byte, 16> guid;
    for (const char* text : {"01234567-89AB-CDEF-0011-22334455FFFE", "{01234567-89ab-cdef-0011-22334455fffe}"}) {
        guid = {};
        EXPECT_TRUE(dbv_parseguidstring(text, guid));
        EXPECT_EQ(std::to_integer<int>(guid[1]), 0x23);
        EXPECT_EQ(dbv_guidtostring(guid), "01234567-89AB-CDEF-0011-22334455FFFE");
    }
    for (const char* text :
         {"", "01234567-89AB-CDEF-0011-22334455FFF", "0123456789AB-CDEF-0011-22334455FFFE0", "{01234567-89AB-CDEF-0011-22334455FFFE",
          "0123456G-89AB-CDEF-0011-22334455FFFE", "-1234567-89AB-CDEF-0011-22334455FFFE"})
        EXPECT_FALSE(dbv_parseguidstring(text, guid)) << text;
}
TEST(Memora, DumpsDatabasesAsText) {
    const TemporaryFolder folder;
    sqlite3* database = nullptr;
    ASSERT_EQ(sqlite3_open((folder / "a.db1").c_str(), &database), SQLITE_OK);
    const char* sql =
        "CREATE TABLE object(db, id, guid BLOB, body, PRIMARY KEY(db, id)) WITHOUT ROWID; CREATE TABLE meta(key, value);"
        "INSERT INTO object VALUES(1, 102, x'00112233445566778899AABBCCDDEEFF', 'b'), (1, 101, NULL, 'two\nlines')";
    EXPECT_EQ(sqlite3_exec(database, sql, nullptr, nullptr, nullptr), SQLITE_OK);
    sqlite3_close(database);

    dbv::DumpDatabase_c dump(folder / "a.txt");
    EXPECT_TRUE(dump.Write(folder / "a.db1", "model"));
    EXPECT_EQ(readFile(folder / "a.txt"), "meta: 0 rows\nobject: 2 rows\n\ndb=1\nid=101\nbody=two\\nlines\n\ndb=1\nid=102\nbody=b\n");
    dump.SetMaxTableRowCount(0);
    EXPECT_TRUE(dump.Write(folder / "a.db1", "model"));
    EXPECT_EQ(readFile(folder / "a.txt"), "meta: 0 rows\nobject: 2 rows\n");
    writeFile(folder / "b.db1", "no database");
    EXPECT_FALSE(dump.Write(folder / "b.db1", "model"));
    EXPECT_FALSE(dump.Write("plandb"));

    dbv::SetDumpSource("plandb", [](dbv::DumpOutput_c& out) {
        const std::pair<std::string, std::string> row[] = {{"id", "1"}, {"guid", "x"}};
        if (out.Begin("drawing", 2)) out.Row(row);
    });
    dump.SetMaxTableRowCount(1);
    dump.SetTryWriteDbvGuids(true);
    EXPECT_TRUE(dump.Write("plandb"));
    EXPECT_EQ(readFile(folder / "a.txt"), "drawing: 2 rows\n\nid=1\nguid=x\n");
    dbv::SetDumpSource("plandb", {});
}
