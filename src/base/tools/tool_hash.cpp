/*
 * Maps words to words through an array of buckets, each the head of a singly linked chain, with
 * hashing and comparing left to functions chosen at creation. Lookup, removal and the step to the
 * next entry share findLink; it yields the link rather than the entry, so that removal can unhook
 * an entry without a second search. The table keeps no cursor: a walk finds its place again from
 * the key the caller passes back. Entries belong to the table, but what their words point to is
 * released only by free functions passed in.
 */
#include "base/tools/tool_hash.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <limits>

#include "base/tools/tool_dstring.h"
#include "base/tools/tool_memory.h"

// The count stays fixed after creation because it decides the bucket of a key; with another count,
// present entries would be looked for in the wrong chains.
struct tool_hash_t {
    int count;
    toolHashFunction_t hash;
    toolHashCompare_t compare;
    tool_hash_entry_t** buckets;  // each a chain, newest first
};

namespace {

bool report(const char* message, int line) {
    std::fprintf(stderr, "Error: %s (FILE '%s', LINE %d)\n", message, "tool_hash", line);
    return false;
}

// A null table fails silently, one without buckets or compare function with a message. A missing
// hash function passes here, since bucketOf copes with it.
bool isSound(const tool_hash_t* table) {
    return table && ((table->buckets && table->compare) || report("Corrupted hash table.", __LINE__));
}

int bucketOf(const tool_hash_t* table, toolWord_t key) {
    // The clamp keeps the result of a caller's hash function inside the array: with 10 buckets, -3
    // goes to bucket 0 and 12 to bucket 9.
    if (table->hash) return std::clamp(table->hash(table->count, key), 0, table->count - 1);
    report("Hash function missing (corrupted hash?)", __LINE__);
    return 0;
}

// The link that leads to the key's first entry, or to null.
tool_hash_entry_t** findLink(const tool_hash_t* table, toolWord_t key) {
    tool_hash_entry_t** link = &table->buckets[bucketOf(table, key)];
    while (*link && table->compare((*link)->key, key) != 0) link = &(*link)->next;
    return link;
}

const tool_hash_entry_t* firstFrom(const tool_hash_t* table, int bucket) {
    while (bucket < table->count && !table->buckets[bucket]) ++bucket;
    return bucket < table->count ? table->buckets[bucket] : nullptr;
}

int answer(const tool_hash_entry_t* entry, toolWord_t* key, toolWord_t* data) {
    if (key) *key = entry ? entry->key : toolWord_t();
    if (data) *data = entry ? entry->data : toolWord_t();
    return entry != nullptr;
}

}  // namespace

tool_hash_t* tool_hash_create(int buckets, toolHashFunction_t hash, toolHashCompare_t compare) {
    const auto table = static_cast<tool_hash_t*>(tool_malloc(sizeof(tool_hash_t)));
    if (!table) {
        report("Memory allocation failed.", __LINE__);
        return nullptr;
    }
    table->count = buckets > 0 ? buckets : 10000;
    table->hash = hash ? hash : tool_hash_int;
    table->compare = compare ? compare : tool_hash_intcmp;
    table->buckets = static_cast<tool_hash_entry_t**>(tool_malloc(static_cast<size_t>(table->count) * sizeof(tool_hash_entry_t*)));
    // The table is returned even without its buckets; isSound then keeps the operations off the
    // null array, and tool_hash_destroy can still release it.
    if (!table->buckets) report("Memory allocation failed.", __LINE__);
    return table;
}

int tool_hash_insert(tool_hash_t* table, toolWord_t key, toolWord_t data) {
    tool_hash_entry_t* const entry = isSound(table) ? tool_hash_entry_new(key, data) : nullptr;
    if (!entry) return 0;
    tool_hash_entry_t*& head = table->buckets[bucketOf(table, key)];
    entry->next = head;
    head = entry;
    return 1;
}

toolWord_t tool_hash_find(const tool_hash_t* table, toolWord_t key) {
    if (!isSound(table)) return {};
    // Begins at the key's newest entry but passes over data 0 to older ones: after inserting key 5
    // with data 8 and then with data 0, the answer is 8.
    for (const tool_hash_entry_t* entry = *findLink(table, key); entry; entry = entry->next)
        if (entry->data != 0 && table->compare(entry->key, key) == 0) return entry->data;
    return {};
}

// Takes out just the newest entry of the key, so an older one comes back into view. For an absent
// key the entry is null and tool_hash_entry_free answers 0.
int tool_hash_remove(tool_hash_t* table, toolWord_t key, toolHashFree_t freeKey, toolHashFree_t freeData, void* argument) {
    if (!isSound(table)) return 0;
    tool_hash_entry_t** const link = findLink(table, key);
    tool_hash_entry_t* entry = *link;
    if (entry) *link = entry->next;
    return tool_hash_entry_free(&entry, freeKey, freeData, argument);
}

int tool_hash_clear(tool_hash_t** table, toolHashFree_t freeKey, toolHashFree_t freeData, void* argument) {
    if (!table || !*table) return 0;
    // Needs neither hash nor compare function, so a table without buckets counts as cleared. Each
    // entry leaves its chain before it is freed.
    for (int i = 0; (*table)->buckets && i < (*table)->count; ++i)
        while (tool_hash_entry_t* entry = (*table)->buckets[i]) {
            (*table)->buckets[i] = entry->next;
            tool_hash_entry_free(&entry, freeKey, freeData, argument);
        }
    return 1;
}

int tool_hash_destroy(tool_hash_t** table, toolHashFree_t freeKey, toolHashFree_t freeData, void* argument) {
    if (!tool_hash_clear(table, freeKey, freeData, argument)) return 0;
    tool_free((*table)->buckets);
    tool_free(*table);
    *table = nullptr;
    return 1;
}

// All entries ---------------------------------------------------------------------------------------------------------------------------

int tool_hash_first(const tool_hash_t* table, toolWord_t* key, toolWord_t* data) {
    return answer(isSound(table) ? firstFrom(table, 0) : nullptr, key, data);
}

int tool_hash_next(const tool_hash_t* table, toolWord_t* key, toolWord_t* data) {
    if (!key || !isSound(table) || (!table->hash && !report("Hash function missing (corrupted hash?)", __LINE__)))
        return answer(nullptr, key, data);
    const int bucket = bucketOf(table, *key);
    const tool_hash_entry_t* const current = *findLink(table, *key);
    if (!current) return answer(firstFrom(table, bucket), key, data);  // removed meanwhile
    // In a chain with the keys 5, 7, 5 the walk gives 5, then 7, then goes on to the next bucket.
    // Accepting the last 5 would make the following call start from the first one and return 7
    // again, without end. The head of a chain needs no such test, being the newest of its key.
    const tool_hash_entry_t* next = current->next;
    while (next && *findLink(table, next->key) != next) next = next->next;  // a hidden entry's key would lead back to the newer one
    return answer(next ? next : firstFrom(table, bucket + 1), key, data);
}

// Lists the key of every entry, hidden ones included, so a key inserted twice appears twice. The
// caller owns the new list, which exists even when the table is refused.
int tool_hash_to_ptrlist(const tool_hash_t* table, int direction, toolListCompare_t compare, tool_ptrlist_t** keys) {
    if (!keys) return 0;
    *keys = tool_ptrlist_create();
    if (!isSound(table)) return 0;
    int count = 0;
    tool_ptrlist_t* reversed = tool_ptrlist_create();  // new ones go to the front of a list
    for (int i = 0; i < table->count; ++i)
        for (const tool_hash_entry_t* entry = table->buckets[i]; entry; entry = entry->next)
            count += tool_ptrlist_add(reversed, entry->key);
    for (bool more = tool_ptrlist_first(reversed); more; more = tool_ptrlist_next(reversed))
        tool_ptrlist_add(*keys, tool_ptrlist_current(reversed));
    tool_ptrlist_free(&reversed);
    if (direction != 0) tool_ptrlist_sort(*keys, direction, compare);
    return count;
}

int tool_hash_print(const tool_hash_t* table) {
    int count = 0;
    for (int i = 0; isSound(table) && i < table->count; ++i) {
        if (!table->buckets[i]) continue;
        std::printf("%12.12d", i);
        for (const tool_hash_entry_t* entry = table->buckets[i]; entry; entry = entry->next, ++count)
            std::printf(" -> %p %p", entry->key.As<void>(), entry->data.As<void>());
        std::printf("\n");
    }
    return count;
}

// Functions for keys and data -------------------------------------------------------------------------------------------------------------

int tool_hash_int(int buckets, toolWord_t key) {
    // Unsigned arithmetic wraps, so negative keys get a valid index, too. Key 1 in 10000 buckets:
    // 69069 + 1 = 69070, which leaves bucket 9070.
    return buckets > 0 ? static_cast<int>((static_cast<uint32_t>(key) * 69069U + 1U) % static_cast<uint32_t>(buckets)) : 0;
}

int tool_hash_intcmp(toolWord_t a, toolWord_t b) {
    const intptr_t difference = a.value - b.value;
    // Without the clamp, cutting a 64-bit difference of 4294967296 to int would give 0 and make
    // two different keys equal.
    return static_cast<int>(std::clamp<intptr_t>(difference, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

int tool_hash_string(int buckets, toolWord_t text) {
    uint32_t hash = 0;
    // Null and "" both hash to 0 and share a bucket; tool_hash_strcmp still keeps them apart.
    for (const char* c = text.As<const char>(); c && *c; ++c)
        hash = (static_cast<uint32_t>(static_cast<signed char>(*c)) ^ hash) * 69069U + 1U;
    return buckets > 0 ? static_cast<int>(hash % static_cast<uint32_t>(buckets)) : 0;
}

int tool_hash_strcmp(toolWord_t a, toolWord_t b) { return tool_strcmp(a.As<const char>(), b.As<const char>()); }

void tool_hash_free_string(toolWord_t* slot, void*) {
    char* text = slot->As<char>();
    tool_free_string(&text);
    *slot = text;
}

void tool_hash_free_block(toolWord_t* slot, void*) {
    tool_free(slot->As<void>());
    *slot = {};
}

tool_hash_entry_t* tool_hash_entry_new(toolWord_t key, toolWord_t data) {
    const auto entry = static_cast<tool_hash_entry_t*>(tool_malloc(sizeof(tool_hash_entry_t)));
    if (entry)
        *entry = {key, data, nullptr};
    else
        report("Memory allocation failed.", __LINE__);
    return entry;
}

int tool_hash_entry_free(tool_hash_entry_t** entry, toolHashFree_t freeKey, toolHashFree_t freeData, void* argument) {
    if (!entry || !*entry) return 0;
    // The free functions run before the block goes, because they get addresses inside it.
    if (freeKey) freeKey(&(*entry)->key, argument);
    if (freeData) freeData(&(*entry)->data, argument);
    tool_free(*entry);
    *entry = nullptr;
    return 1;
}
