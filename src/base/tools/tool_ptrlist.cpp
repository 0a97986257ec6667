/*
 * Keeps words in a singly linked list whose nodes it allocates and frees itself; what a word
 * points to is touched only through a release function. A list has a single cursor, so two walks
 * over the same list at once disturb each other. Sorting leaves a mark with its direction, which
 * spares a repeated sort until tool_ptrlist_add clears it.
 */
#include "base/tools/tool_ptrlist.h"

#include <cstdio>

#include "base/tools/tool_memory.h"
#include "base/tools/tool_sort.h"

// The zero-filled block from tool_malloc is already a valid empty list: no nodes, no cursor, not
// sorted. The direction means something only while isSorted is set.
struct tool_ptrlist_t {
    bool isSorted;
    int direction;  // of the last sort
    tool_ptrlist_node_t *first, *current;
};

namespace {

bool report(const char* message, int line) {
    std::fprintf(stderr, "Error: %s (FILE '%s', LINE %d)\n", message, "tool_ptrlist", line);
    return false;
}

}  // namespace

tool_ptrlist_t* tool_ptrlist_create() {
    const auto list = static_cast<tool_ptrlist_t*>(tool_malloc(sizeof(tool_ptrlist_t)));
    if (!list) report("Memory allocation failed!", __LINE__);
    return list;
}

int tool_ptrlist_add(tool_ptrlist_t* list, toolWord_t data) {
    tool_ptrlist_node_t* const node = list ? tool_ptrlist_node_new(data) : nullptr;
    if (!node) return 0;
    node->next = list->first;
    list->first = node;
    list->isSorted = false;
    return 1;
}

int tool_ptrlist_remove(tool_ptrlist_t* list, toolWord_t data, toolListFree_t release, void* argument) {
    if (!list) return 0;
    tool_ptrlist_node_t** link = &list->first;
    while (*link && (*link)->data != data) link = &(*link)->next;
    tool_ptrlist_node_t* node = *link;
    if (!node) return 0;
    *link = node->next;
    // Keeps the cursor off the freed node. A walk that removes its current element ends there, as
    // tool_ptrlist_next needs a cursor.
    if (list->current == node) list->current = nullptr;
    return tool_ptrlist_node_free(&node, release, argument);
}

int tool_ptrlist_free(tool_ptrlist_t** list, toolListFree_t release, void* argument) {
    if (!list || !*list) return 0;
    while (tool_ptrlist_node_t* node = (*list)->first) {
        (*list)->first = node->next;
        tool_ptrlist_node_free(&node, release, argument);
    }
    tool_free(*list);
    *list = nullptr;
    return 1;
}

bool tool_ptrlist_first(tool_ptrlist_t* list) { return list && (list->current = list->first); }
bool tool_ptrlist_next(tool_ptrlist_t* list) { return list && list->current && (list->current = list->current->next); }

toolWord_t tool_ptrlist_current(const tool_ptrlist_t* list) {
    if (list && !list->current) report("List current not found.", __LINE__);
    return list && list->current ? list->current->data : toolWord_t();
}

int tool_ptrlist_sort(tool_ptrlist_t* list, int direction, toolListCompare_t compare) {
    if (!list) return 0;
    if (list->isSorted && list->direction == direction) return 1;
    struct Order_s {
        toolListCompare_t compare;
        int direction;
    } order{compare ? compare : tool_ptrlist_default_compare, direction};
    // Captures nothing, so that it converts to a plain function pointer; the compare function and
    // direction travel in the argument instead. The compare function itself must turn the order
    // round for a negative direction.
    const auto compareNodes = [](const void* a, const void* b, void* argument) {
        const auto wanted = static_cast<const Order_s*>(argument);
        return wanted->compare(static_cast<const tool_ptrlist_node_t*>(a)->data, static_cast<const tool_ptrlist_node_t*>(b)->data,
                               &wanted->direction);
    };
    // The sort takes the place of the link as an index in pointer-sized units: with 8-byte words,
    // offset 8 gives 1.
    constexpr int next = offsetof(tool_ptrlist_node_t, next) / sizeof(void*);
    list->first = static_cast<tool_ptrlist_node_t*>(tool_linked_list_merge_sort(list->first, next, compareNodes, &order));
    list->isSorted = true;
    list->direction = direction;
    return 1;
}

// Compares rather than subtracts, so no difference can overflow. Being unsigned, -1 is the largest
// value; a null direction means ascending.
int tool_ptrlist_default_compare(toolWord_t a, toolWord_t b, const int* direction) {
    const auto x = static_cast<uintptr_t>(a.value), y = static_cast<uintptr_t>(b.value);
    const int order = (x > y) - (x < y);
    return direction && *direction < 0 ? -order : order;
}

tool_ptrlist_node_t* tool_ptrlist_node_new(toolWord_t data) {
    const auto node = static_cast<tool_ptrlist_node_t*>(tool_malloc(sizeof(tool_ptrlist_node_t)));
    if (node)
        node->data = data;
    else
        report("Memory allocation failed!", __LINE__);
    return node;
}

int tool_ptrlist_node_free(tool_ptrlist_node_t** node, toolListFree_t release, void* argument) {
    if (!node || !*node) return 0;
    if (release) release(*node, argument);
    tool_free(*node);
    *node = nullptr;
    return 1;
}
