#pragma once

// A list of integers or pointers with a cursor: tool_ptrlist_first, then tool_ptrlist_current and tool_ptrlist_next. New ones go to the
// front.

#include "base/tools/tool_word.h"

struct tool_ptrlist_t;
struct tool_ptrlist_node_t {
    toolWord_t data;
    tool_ptrlist_node_t* next;
};
using toolListCompare_t = int (*)(toolWord_t a, toolWord_t b, const int* direction);
using toolListFree_t = void (*)(tool_ptrlist_node_t*, void* argument);  // frees what the node's data points to

tool_ptrlist_t* tool_ptrlist_create();
int tool_ptrlist_add(tool_ptrlist_t*, toolWord_t data);
int tool_ptrlist_remove(tool_ptrlist_t*, toolWord_t data, toolListFree_t = nullptr, void* argument = nullptr);
int tool_ptrlist_free(tool_ptrlist_t**, toolListFree_t = nullptr, void* argument = nullptr);

bool tool_ptrlist_first(tool_ptrlist_t*);
bool tool_ptrlist_next(tool_ptrlist_t*);
toolWord_t tool_ptrlist_current(const tool_ptrlist_t*);

int tool_ptrlist_sort(tool_ptrlist_t*, int direction, toolListCompare_t = nullptr);  // a negative direction: largest first
int tool_ptrlist_default_compare(toolWord_t a, toolWord_t b, const int* direction);  // as unsigned numbers

tool_ptrlist_node_t* tool_ptrlist_node_new(toolWord_t data);
int tool_ptrlist_node_free(tool_ptrlist_node_t**, toolListFree_t, void* argument);
