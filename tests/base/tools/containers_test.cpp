/*
 * Exercises the C-style arrays, lists and hash table, the array template, the block pools and the
 * sorting functions. The C containers are driven through a count and a data pointer or through a
 * handle, which the calls update and the matching free or destroy call clears. Many steps continue
 * from the state that the previous one left, so inserting or moving a line changes the numbers
 * expected further down. Two helpers flatten a table or a list into one text for comparison.
 */
#include <gtest/gtest.h>

#include <cstdarg>
#include <cstring>
#include <set>
#include <string>

#include "base/tools/allocator.h"
#include "base/tools/dstring.h"
#include "base/tools/tool_array.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/tool_hash.h"
#include "base/tools/tool_sort.h"
#include "base/tools/tool_strlist.h"
#include "fundora/text.h"

namespace {

std::string report;
// Stands in for a printf-like output function. The text is appended, as a report may arrive in
// several calls, so a test clears it before asking for the next one.
int collect(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    report += tools::FormatTextVA(format, arguments);
    va_end(arguments);
    return 0;
}

// Direction 1 gives rising keys, -1 falling keys, and 0 the order in which the table itself is
// walked. The list is created by the call and has to be freed here.
std::string keysOf(const tool_hash_t* table, int direction) {
    tool_ptrlist_t* keys = nullptr;
    std::string all;
    tool_hash_to_ptrlist(table, direction, nullptr, &keys);
    for (bool more = tool_ptrlist_first(keys); more; more = tool_ptrlist_next(keys))
        all += std::to_string(tool_ptrlist_current(keys)) + ' ';
    tool_ptrlist_free(&keys);
    return all;
}

std::string itemsOf(const tool_strlist_t& list) {
    std::string all;
    for (int i = 0; i < list.count; ++i) all.append(list.items[i]).append(" ");
    return all;
}

}  // namespace

TEST(CArrays, GrowAndAnswer) {
    int count = 0, *data = nullptr, position = 0;
    // The return value is the new count. The data pointer is passed by address because growing may
    // move the block.
    for (int i = 0; i < 2500; ++i) ASSERT_EQ(tool_array_add(i, &count, &data), i + 1);
    const int more[] = {7, -3};
    EXPECT_EQ(tool_array_add_many(2, more, &count, &data), 2502);
    // 2499 from the loop plus the appended -3 gives 2496.
    EXPECT_EQ(data[2499] + data[2501], 2496);
    EXPECT_EQ(tool_array_find(0, count, data, &position), 1);
    EXPECT_EQ(position, 1);
    EXPECT_EQ(tool_array_find(9999, count, data, &position), 0);
    EXPECT_EQ(position, -1);
    EXPECT_EQ(tool_array_min_max_avg(1, count, data), -3);
    // The first argument selects the result: 1 the minimum, 2 the maximum, 3 the average, here (7
    // - 3) / 2 = 2.
    EXPECT_EQ(tool_array_min_max_avg(3, 2, more), 2);
    // The first three values agree, so the lengths decide: 3 - 5 = -2.
    EXPECT_EQ(tool_array_compare(3, data, 5, data), -2);
    tool_array_reverse(count, data, sizeof *data);
    EXPECT_EQ(data[0], -3);
    EXPECT_EQ(tool_array_free(&count, &data), 1);
    EXPECT_TRUE(count == 0 && !data);

    double* numbers = nullptr;
    // Both characters of "; " separate, and the two together leave no empty item between 1.5 and
    // 2. The x counts as an item although it is no number.
    EXPECT_EQ(tool_darray_parse("1.5; 2;x", "; ", &count, &numbers), 3);
    EXPECT_EQ(tool_darray_min_max_avg(2, count, numbers), 2);
    EXPECT_TRUE(tool_darray_contains(1.45, count, numbers, 0.1));
    tool_darray_free(&count, &numbers);
}

TEST(ArrayTemplate, GrowsInStepsAndSurvivesAWrongIndex) {
    DStringArray_c array;
    for (int i = 0; i < 4; ++i) array.Add(DString_c(i));
    // The argument refers into the storage that is being replaced, so its value must survive until
    // the new element has been made.
    array.Add(array[0]);  // of its own, while it grows
    EXPECT_EQ(array.Capacity(), 12);
    EXPECT_EQ(array[4], "0");
    // From 0 1 2 3 0 this makes first 1 2 3 0. With five elements, index 9 is too large for an
    // insertion and 5 for a removal.
    EXPECT_TRUE(array.InsertAt(0, "first") && array.RemoveAt(1) && !array.InsertAt(9, "") && !array.RemoveAt(5));
    EXPECT_EQ(array[0] + array[1], "first1");
    testing::internal::CaptureStderr();
    // Index 5 is one past the end. The write must land outside the array's elements, and the next
    // wrong index must still read as empty.
    array.At(5) = "lost";
    EXPECT_EQ(array.At(-1), "");
    EXPECT_NE(testing::internal::GetCapturedStderr().find("nIndex >= 0 && nIndex < m_Count"), std::string::npos);
}

TEST(Pools, ReuseBlocksAndReport) {
    report.clear();
    allocatorReport(collect);
    // Zero allocators are expected, so a pool left over by an earlier test in the same process
    // would make this fail.
    EXPECT_EQ(report,
              "**** Allocator memory use *********************************\nNumber of allocators: 0\n Total Memory        0.000 kb\n"
              "**** Allocator memory use  end ****************************\n");

    // The figures below show the rounding: blocks of 20 bytes take 32, and a request for 100
    // blocks gives 108 to a chunk.
    allocator_t* const pool = allocatorCreate(20, 100, true, "beams", 12);
    std::vector<void*> blocks;
    // Block 109 forces a second chunk. Filling the 20 bytes would expose a pool that keeps its own
    // data inside a block in use.
    for (int i = 0; i < 109; ++i) blocks.push_back(std::memset(allocatorAlloc(pool), 0xFF, 20));
    EXPECT_EQ(std::set<void*>(blocks.begin(), blocks.end()).size(), 109u);
    EXPECT_EQ(allocatorStatistics(pool).heldBytes, 2u * 108 * 32);
    allocatorFree(blocks.back());
    EXPECT_EQ(allocatorStatistics(pool).chunks, 1) << "the chunk of the last block is given back";
    report.clear();
    EXPECT_EQ(allocatorReportOne(pool, collect), 108u * 32);
    // 108 * 32 bytes are 3.375 kb. The peak stays at 109 blocks, which is 3.406 kb.
    EXPECT_EQ(report, "beams" + std::string(49, ' ') +
                          "Linex: 12\n      108 in     1 bl        3.375/       3.375 (100%) max     109        3.406  kb\n");
    allocatorReset(pool);
    // After the reset the old pointers serve just for comparing addresses: the new block must come
    // from memory the pool already had.
    EXPECT_TRUE(std::ranges::count(blocks, allocatorAlloc(pool)));
    EXPECT_EQ(allocatorDestroy(pool), 1);
}

TEST(HashTable, HidesOlderEntriesAndWalksThroughAll) {
    tool_hash_t* table = tool_hash_create(7);
    toolWord_t key, data;
    EXPECT_EQ(tool_hash_first(table, &key, &data), 0);
    for (const int number : {30, 10, 20}) tool_hash_insert(table, number, number * 2);
    // A second entry for 10 hides the first. Removing takes away the newer one, and the older
    // value 20 shows again.
    tool_hash_insert(table, 10, 5);
    EXPECT_EQ(tool_hash_find(table, 10), 5);
    EXPECT_EQ(tool_hash_remove(table, 10), 1);
    EXPECT_EQ(tool_hash_find(table, 10), 20);
    EXPECT_EQ(keysOf(table, 1), "10 20 30 ");
    EXPECT_EQ(keysOf(table, -1), "30 20 10 ");
    const auto walk = [&] {
        std::string walked;
        // The limit of 100 characters ends the loop if the walk should go round in circles.
        for (int more = tool_hash_first(table, &key, &data); more && walked.size() < 100; more = tool_hash_next(table, &key, &data))
            walked += std::to_string(key) + ' ';
        return walked;
    };
    EXPECT_EQ(walk(), keysOf(table, 0));
    tool_hash_insert(table, 10, 5);
    EXPECT_EQ(walk(), "10 20 30 ") << "each key once, however many entries it has";
    tool_hash_destroy(&table);
    EXPECT_EQ(table, nullptr);

    EXPECT_EQ(tool_hash_string(10000, "a"), 9694);
    table = tool_hash_create(100, tool_hash_string, tool_hash_strcmp);
    // Key and data are heap copies that the table holds, which is why the destroy call below gets
    // a free function for both.
    tool_hash_insert(table, tool_strdup("beam"), tool_strdup("HEA300"));
    // The key is built at another address, so the lookup succeeds only when the texts are
    // compared, not the pointers.
    EXPECT_STREQ(tool_hash_find(table, std::string("beam").c_str()).As<char>(), "HEA300");
    tool_hash_destroy(&table, tool_hash_free_string, tool_hash_free_string);

    tool_ptrlist_t* list = tool_ptrlist_create();
    testing::internal::CaptureStderr();
    EXPECT_EQ(tool_ptrlist_current(list), 0);
    // The compared text stops before the line number, so edits in the list's source do not break
    // the test.
    EXPECT_TRUE(testing::internal::GetCapturedStderr().starts_with("Error: List current not found. (FILE 'tool_ptrlist', LINE "));
    tool_ptrlist_free(&list);
}

TEST(TextLists, SortFilterAndSplit) {
    tool_strlist_t list;
    EXPECT_TRUE(tool_strlist_from_tokens("item2,item10,,item1", ",", &list));
    tool_strlist_qsort(&list);
    // Plain order compares characters, so item10 comes before item2. The natural sort below
    // compares 2 with 10.
    EXPECT_EQ(itemsOf(list), "item1 item10 item2 ");
    tool_list_qsort(&list);
    EXPECT_EQ(itemsOf(list), "item1 item2 item10 ");
    // Source and target are the same list, so the end of the source must be fixed before items are
    // added.
    EXPECT_EQ(tool_strlist_append(&list, &list), 1);
    EXPECT_EQ(tool_strlist_index(&list, "item10"), 2);
    // Filling from tokens replaces the old items. Of the new ones, data and models occur in the
    // path and go.
    tool_strlist_from_tokens("data tmp models", " ", &list);
    tool_strlist_remove_contained(&list, "C:\\data\\models");
    EXPECT_EQ(itemsOf(list), "tmp ");
    for (int i = 0; i < 100; ++i) tool_strlist_add(&list, "x");
    EXPECT_EQ(list.count, 101);
    tool_strlist_free(&list);

    // Indexed by mode. Modes 0 and 1 sort by id up and down, 2 and 3 by text up and down. Equal
    // entries keep the order of insertion: mode 0 leaves 1b before 1a.
    const char* const orders[] = {"1b1a2a", "2a1b1a", "2a1a1b", "1b2a1a", "2a1a1b", "2a1b1a"};
    for (int mode = 0; mode < 6; ++mode) {
        tool_idstrlist_t pairs;
        for (const auto& [id, text] : {std::pair(1, "b"), std::pair(2, "a"), std::pair(1, "a")}) tool_idstrlist_add(&pairs, id, text);
        tool_idstrlist_sort(&pairs, mode);
        std::string order;
        for (int i = 0; i < pairs.count; ++i) order += std::to_string(pairs.ids[i]) + pairs.strings[i];
        EXPECT_EQ(order, orders[mode]) << mode;
        // The last argument chooses what must match: 1 the id, 2 the text, 0 both in one pair. Id
        // 2 and text b both occur, but not together.
        EXPECT_TRUE(tool_idstrlist_contains(&pairs, 2, "", 1) && tool_idstrlist_contains(&pairs, 9, "b", 2));
        EXPECT_FALSE(tool_idstrlist_contains(&pairs, 2, "b", 0));
        tool_idstrlist_free(&pairs);
    }
}

TEST(Sorting, DropsWhatOccursAgain) {
    int numbers[] = {3, 1, 3, 2, 1}, count = 0;
    EXPECT_EQ(tool_intarray_sort_unique(numbers, 5, &count), 3);
    EXPECT_TRUE(count == 3 && numbers[0] == 1 && numbers[2] == 3);
    double values[] = {1.05, 2.0, 1.1, 1.0};
    // Sorted, the values are 1.0 1.05 1.1 2.0. 1.1 is 0.1 away from 1.0 but still goes, because it
    // lies within 0.06 of its neighbour 1.05.
    EXPECT_EQ(tool_doubles_sort_unique(values, 4, 0.06, &count), 2);
    EXPECT_TRUE(values[0] == 1.0 && values[1] == 2.0);
}

TEST(Sorting, LinkedRecordsKeepTheOrderOfEquals) {
    struct Node_s {
        long key;
        Node_s *next, *previous;
    } nodes[] = {{30, &nodes[1], nullptr}, {11, &nodes[2], nullptr}, {31, &nodes[3], nullptr}, {10, nullptr, nullptr}};
    // Integer division makes 30 and 31 equal, and 11 and 10 too, so their order in the result
    // shows whether the sort is stable.
    const auto byTens = [](const void* a, const void* b, void*) {
        return static_cast<int>(static_cast<const Node_s*>(a)->key / 10 - static_cast<const Node_s*>(b)->key / 10);
    };
    int count = 0;
    // 1 and 2 are the places of next and previous, counted in pointer-sized words from the start
    // of the record. The previous links start as null and are set by the sort.
    auto node = static_cast<Node_s*>(tool_linked_list_sort(nodes, 1, 2, byTens, nullptr, &count));
    EXPECT_EQ(count, 4);
    std::string order;
    for (const Node_s* before = nullptr; node; before = node, node = node->next) {
        EXPECT_EQ(node->previous, before);
        order += std::to_string(node->key) + ' ';
    }
    EXPECT_EQ(order, "11 10 30 31 ");
}
