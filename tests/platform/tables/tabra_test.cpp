/*
 * Tests tables held in memory, whose rows are reached in order of insertion or through indexes, by
 * a typed interface and by C functions that take rows as lists of fields. A change is made through
 * a table, an index or a cursor and then looked at through another, since they all have to agree.
 * A long random run compares them with a std::map.
 */
#include "tables/tabra.h"

#include <gtest/gtest.h>

#include <cstring>
#include <map>
#include <random>

namespace {

struct Row_s {
    int id = 0, sub = 0;
    std::string text;
};

// Runs a cursor to its end, so that a whole order can be compared as one string.
template <class Cursor>
std::string walk(Cursor cursor) {
    std::string trace;
    while (const Row_s* row = cursor.Next()) trace += row->text;
    return trace;
}

}  // namespace

TEST(Tabra, TellsOneStoryThroughTableIndexAndCursor) {
    tabra::Table_c<Row_s> table("scene");
    auto& byId = table.AddIndex(false, &Row_s::id);
    EXPECT_EQ(table.Insert({7, 2, "a"}), tabra::Ok);
    EXPECT_EQ(table.Insert({3, 1, "b"}), tabra::Ok);
    // Joins when a and b are already in the table and has to take them in. byId is used again
    // below, so a reference to an index must outlast the adding of another.
    auto& byBoth = table.AddIndex(true, &Row_s::id, &Row_s::sub);
    EXPECT_EQ(table.Insert({7, 1, "c"}), tabra::Ok);
    // Only byBoth refuses this row. byId would take a third 7, so a refusal by one index must
    // leave no entry in the other.
    EXPECT_EQ(table.Insert({7, 2, "d"}), tabra::DuplicateKey);

    EXPECT_EQ(walk(table.All()), "abc") << "order of insertion; a refused row is nowhere";
    EXPECT_EQ(walk(byId.All()), "bac") << "ascending keys, equal ones in the order of insertion";
    EXPECT_EQ(walk(byBoth.All()), "bca");
    EXPECT_EQ(walk(byBoth.Equal(7)), "ca") << "leading keys";
    EXPECT_EQ(byBoth.Find(7, 2)->text, "a");
    EXPECT_EQ(byBoth.Find(7, 3), nullptr);

    EXPECT_EQ(byBoth.Update({7, 1, "C"}), tabra::Ok);
    EXPECT_EQ(byBoth.Update({9, 1, "x"}), tabra::NotFound);
    Row_s row{3, 1, ""};
    EXPECT_EQ(byBoth.Select(row), tabra::Ok);
    EXPECT_EQ(row.text, "b");
    EXPECT_EQ(byId.DeleteKey(7), tabra::Ok) << "all rows with the key";
    EXPECT_EQ(walk(table.All()), "b");
    auto cursor = table.All();
    cursor.Close();
    EXPECT_EQ(cursor.Fetch(row), tabra::NoCursor);
}

TEST(Tabra, AnythingMayChangeUnderACursor) {
    tabra::Table_c<Row_s> table;
    auto& byId = table.AddIndex(true, &Row_s::id);
    for (int i = 0; i < 200; i++) table.Insert({i, 0, std::string(1, static_cast<char>('a' + i % 26))});

    for (const bool indexed : {false, true}) {
        auto cursor = indexed ? byId.All() : table.All();
        int shown = 0;
        while (const Row_s* row = cursor.Next()) {
            // Copied, as the row is gone by the time the last insert needs its id.
            const int id = row->id;
            shown++;
            byId.DeleteKey(id + 1);                                  // still to be shown
            EXPECT_EQ(table.Insert({id + 1, 0, "new"}), tabra::Ok);  // not there when the cursor was opened
            EXPECT_EQ(cursor.DeleteCurrent(), tabra::Ok);
            EXPECT_EQ(cursor.DeleteCurrent(), tabra::NotFound);
            EXPECT_EQ(table.Insert({id, 0, "new"}), tabra::Ok);
        }
        // Each round replaces the row after the current one by one that the cursor doesn't show:
        // 0, 2, 4 up to 198 make 100. All 200 ids are there again for the second pass.
        EXPECT_EQ(shown, 100);
    }
    auto cursor = table.All();
    cursor.Next();
    table.Clear();
    EXPECT_EQ(cursor.Next(), nullptr);
    EXPECT_EQ(table.Insert({5, 0, "e"}), tabra::Ok);
    EXPECT_EQ(walk(byId.All()), "e");
}

TEST(Tabra, IndexesAgreeWithAMapUnderRandomChanges) {
    tabra::Table_c<Row_s> table;
    auto& byId = table.AddIndex(true, &Row_s::id);
    auto& byText = table.AddIndex(false, &Row_s::text, &Row_s::sub);
    std::map<int, Row_s> expected;
    std::mt19937 random(1);
    for (int step = 0; step < 60000; step++) {
        Row_s row{static_cast<int>(random() % 3000), static_cast<int>(random() % 3), "profile " + std::to_string(random() % 40)};
        // Of six steps about four insert, one deletes and one updates. try_emplace leaves a known
        // id as it is, just as the unique index refuses it, so both sides stay alike.
        if (random() % 3) {
            ASSERT_EQ(table.Insert(row) == tabra::Ok, expected.try_emplace(row.id, row).second);
        } else if (random() % 2) {
            ASSERT_EQ(byId.DeleteKey(row.id) == tabra::Ok, expected.erase(row.id) == 1);
        } else {
            const auto found = expected.find(row.id);
            ASSERT_EQ(byId.Update(row) == tabra::Ok, found != expected.end());
            if (found != expected.end()) found->second = row;
        }
        if (step % 97) continue;  // now and then, so that the order is also made anew
        // Sorted like the second key of byText. Rows equal in text and sub may come in either
        // order, so the id shown is only looked up, not foretold.
        std::multiset<int> subs;
        for (const auto& [id, known] : expected)
            if (known.text == row.text) subs.insert(known.sub);
        auto cursor = byText.Equal(row.text);
        for (const int sub : subs) {
            const Row_s* shown = cursor.Next();
            ASSERT_TRUE(shown);
            ASSERT_EQ(shown->sub, sub);
            ASSERT_EQ(expected.at(shown->id).text, row.text);
        }
        ASSERT_EQ(cursor.Next(), nullptr);
    }
    ASSERT_EQ(table.Size(), expected.size());
    auto cursor = byId.All();
    for (const auto& [id, row] : expected) ASSERT_EQ(cursor.Next()->id, id);
}

TEST(Tabra, FieldListsMakeTheSameTables) {
    struct Device_s {
        char name[11];
        int16_t kind;
        double size;
        const char* note;
    };
    // Type and size for each member of Device_s, ended by 100: 3 is the char array, 1 the int16_t,
    // 2 the double, 6 the pointer to text. Index lists count these fields from 0 and end with -1,
    // so the 4 in wrong is one too many.
    const FieldDef_s fields[] = {{3, 11}, {1, 0}, {2, 0}, {6, 0}, {100, 0}};
    const FieldDef_s unknown[] = {{7, 0}, {100, 0}};
    EXPECT_EQ(dbf_createtable({}, unknown), nullptr);
    Table_t* table = dbf_createtable({10, 10}, fields);
    ASSERT_TRUE(table);
    const int byName[] = {0, -1}, byNote[] = {3, 2, -1}, wrong[] = {4, -1};
    EXPECT_EQ(dbf_createindex(table, {1, 0}, wrong), nullptr);
    Index_t* names = dbf_createindex(table, {1, 1}, byName);
    Index_t* notes = dbf_createindex(table, {1, 0}, byNote);

    // The same characters at another address: the index on note has to compare texts, not
    // pointers.
    const std::string sameText = "note";
    Device_s device{"Laser", 3, 2.5, "note"}, other{"", 4, -1, sameText.c_str()};
    std::memcpy(other.name, "Plotter 123", 11);  // full to the last byte
    EXPECT_EQ(dbf_insert(table, &device), 0);
    EXPECT_EQ(dbf_insert(table, &other), 0);
    EXPECT_EQ(dbf_insert(table, &device), 2);
    Device_s found{"Laser", 0, 0, nullptr};
    EXPECT_EQ(dbf_select(names, &found), 0);
    EXPECT_EQ(found.size, 2.5);
    // From (note, -1) to (note, 2.5), both ends included. The first fetch gives other, which is
    // then deleted under the cursor; the second gives device, the third 1 for the end.
    Cursor_t* cursor = dbf_opencursor(notes, &other, &device);
    EXPECT_EQ(dbf_fetch(cursor, &found), 0);
    EXPECT_EQ(found.kind, 4);
    EXPECT_EQ(dbf_deletecurrent(cursor), 0);
    EXPECT_EQ(dbf_fetch(cursor, &found), 0);
    EXPECT_EQ(dbf_fetch(cursor, &found), 1);
    EXPECT_EQ(dbf_delete(names, &other), 1);

    EXPECT_EQ(dbf_droptable(table), 0);
    EXPECT_EQ(dbf_droptable(table), -1);
    EXPECT_EQ(dbf_closecursor(cursor), -932);
    EXPECT_EQ(dbf_select(names, &found), -1);
    EXPECT_EQ(dbf_insert(nullptr, &found), -1);
}

TEST(Tabra, KeysAreTextsNumbersAndBytes) {
    tabra::FastMap_c<std::unique_ptr<int>> map;
    EXPECT_TRUE(map.Insert("b", std::make_unique<int>(1)));
    EXPECT_TRUE(map.Insert("a", std::make_unique<int>(2)));
    EXPECT_FALSE(map.Insert("b", nullptr));
    **map.Find("b") = 5;
    std::string trace;
    // The trace shows order of insertion, not of keys, and that the refused second b left the
    // value alone.
    for (const auto& [key, value] : map) trace += key + std::to_string(*value);
    EXPECT_EQ(trace, "b5a2");
    EXPECT_TRUE(map.Delete("b"));
    EXPECT_EQ(map.Find("b"), nullptr);

    struct Object_s {
        std::array<std::byte, 16> guid;
        double place;
        void* handle;
    };
    tabra::Table_c<Object_s> table;
    auto& byGuid = table.AddIndex(true, &Object_s::guid);
    auto& byPlace = table.AddIndex(false, &Object_s::place);
    auto& byHandle = table.AddIndex(false, &Object_s::handle);
    for (const double place : {2.0, -1.5, 0.0, -0.0, std::nan("")}) {
        // The first byte of the guid is the number of rows so far, so it numbers the rows 0 to 4.
        // The string at the end names them by it: -1.5 is 1, the zeros are 2 and 3, then come 2.0
        // as 0 and the NaN as 4.
        Object_s object{{std::byte(table.Size())}, place, &table};
        EXPECT_EQ(table.Insert(object), tabra::Ok);
    }
    EXPECT_EQ(byGuid.Find(std::array<std::byte, 16>{std::byte(1)})->place, -1.5);
    EXPECT_EQ(byPlace.Find(2)->place, 2.0) << "whole numbers find fractions";
    EXPECT_EQ(byHandle.Find(&table)->place, 2.0);
    std::string places;
    auto cursor = byPlace.All();
    while (const Object_s* object = cursor.Next()) places += std::to_string(std::to_integer<int>(object->guid[0]));
    EXPECT_EQ(places, "12304") << "zeros are equal, what is no number comes last";
}
