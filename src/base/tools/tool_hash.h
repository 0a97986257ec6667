#pragma once

// The hash table of C interfaces: keys and data are integers or pointers that stay the caller's, unless free functions are given.
// It never grows, and the newest entry of a key hides older ones. New code uses std::unordered_map.

#include "base/tools/tool_ptrlist.h"
#include "base/tools/tool_word.h"

struct tool_hash_t;
struct tool_hash_entry_t {
    toolWord_t key, data;
    tool_hash_entry_t* next;
};
using toolHashFunction_t = int (*)(int buckets, toolWord_t key);    // the index of a bucket
using toolHashCompare_t = int (*)(toolWord_t a, toolWord_t b);      // 0 when equal
using toolHashFree_t = void (*)(toolWord_t* slot, void* argument);  // gets the address of the key or data word

tool_hash_t* tool_hash_create(int buckets = 0, toolHashFunction_t = nullptr, toolHashCompare_t = nullptr);  // 10000, for integer keys
int tool_hash_insert(tool_hash_t*, toolWord_t key, toolWord_t data);
toolWord_t tool_hash_find(const tool_hash_t*, toolWord_t key);  // 0 when absent; entries with data 0 are never found
int tool_hash_remove(tool_hash_t*, toolWord_t key, toolHashFree_t freeKey = nullptr, toolHashFree_t freeData = nullptr,
                     void* argument = nullptr);
int tool_hash_clear(tool_hash_t**, toolHashFree_t freeKey = nullptr, toolHashFree_t freeData = nullptr, void* argument = nullptr);
int tool_hash_destroy(tool_hash_t**, toolHashFree_t freeKey = nullptr, toolHashFree_t freeData = nullptr, void* argument = nullptr);

// All entries: first, then next with the key just returned, until 0.
int tool_hash_first(const tool_hash_t*, toolWord_t* key, toolWord_t* data);
int tool_hash_next(const tool_hash_t*, toolWord_t* key, toolWord_t* data);
int tool_hash_to_ptrlist(const tool_hash_t*, int direction, toolListCompare_t, tool_ptrlist_t** keys);  // direction 0: not sorted
int tool_hash_print(const tool_hash_t*);                                                                // to standard output

int tool_hash_int(int buckets, toolWord_t key);
int tool_hash_intcmp(toolWord_t a, toolWord_t b);
int tool_hash_string(int buckets, toolWord_t text);  // these two make a table with texts as keys
int tool_hash_strcmp(toolWord_t a, toolWord_t b);
void tool_hash_free_string(toolWord_t* slot, void* = nullptr);
void tool_hash_free_block(toolWord_t* slot, void* = nullptr);

tool_hash_entry_t* tool_hash_entry_new(toolWord_t key, toolWord_t data);
int tool_hash_entry_free(tool_hash_entry_t**, toolHashFree_t freeKey, toolHashFree_t freeData, void* argument);
