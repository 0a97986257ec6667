#pragma once

#include <string>
#include <vector>

#include "fenestra/binding.h"

// Lists, tables and trees of the current dialog. Items and rows carry a key (a number that the caller chooses) and a position (from 1).

constexpr int FNK_BY_KEY = -3;  // selector: the row is told by its key, not by its position
constexpr int FNK_ALL = -4;     // key, with selector FNK_ALL_ROWS: all rows
constexpr int FNK_ALL_ROWS = -2;
constexpr int FNK_TREE_TOP = -6;  // parent of the rows of the top level

enum fnk_treecheckboxstate : int { FNK_TREE_UNCHECKED = 1, FNK_TREE_CHECKED = 2, FNK_TREE_PARTLY = 3 };

// --- Lists ------------------------------------------------------------------------------------------------------------------------

fnk_error dad_listsetitems(const char* field, const char* const* texts, const int* keys, int count);
fnk_error dad_listinsertitems(const char* field, const char* const* texts, const int* keys, int count, int position);  // 0 = at the end
fnk_error dad_listclearitems(const char* field);
fnk_error dad_listsort(const char* field);                              // natural order; keys stay with their texts
fnk_error dad_listgetitems(const char* field, std::vector<int>* keys);  // these three also for tables
fnk_error dad_listgetselecteditems(const char* field, std::vector<int>* keys);
fnk_error dad_listgetselectedpos(const char* field, std::vector<int>* positions);
fnk_error dad_listitemstostrings(const char* field, const int* keys, int count, std::vector<std::string>* texts);
fnk_error dad_listpostoitem(const char* field, int position, int* key);
fnk_error dad_listselectitems(const char* field, const int* keys, int count);  // adds to the selection; no callback runs
fnk_error dad_listdeselectitems(const char* field, const int* keys, int count);
fnk_error dad_listselectpos(const char* field, int position, int selected);

// --- Tables: rows are read and written whole, through the row record ----------------------------------------------------------------

fnk_error dad_tableinsertrow(const char* table, int key, int position,
                             const void* row);  // position 0 appends; key 0 = the next free; an existing key is refused

// *position FNK_BY_KEY: the row of *key; 0: the last row; else the row at *position. Writes key, position and record.
int dad_tablegetrow(const char* table, int* key, int* position, void* row);  // 1, or 0 when there is no such row

// *key = FNK_ALL: the *position-th selected row. Answers the number of selected rows, 0 = none or past the last. row may be null.
int dad_tablegetrowselected(const char* table, int* key, int* position, void* row);
fnk_error dad_tablesetrow(const char* table, int key, int selector, const void* row);  // selector FNK_BY_KEY, or a position
fnk_error dad_tabledeleterow(const char* table, int key, int selector,
                             int flags);  // (key, FNK_BY_KEY), (0, position), (FNK_ALL, FNK_ALL_ROWS); lists too
fnk_error dad_tablesetrowselected(const char* table, int key, int selector, int column, int selected);                   // lists too
fnk_error dad_tableshowrow(const char* table, int key, int selector);                                                    // lists too
fnk_error dad_tablesort(const char* table, int (*compare)(const void* a, const void* b, int positionA, int positionB));  // stable
fnk_error dad_tablesetsortarrow(const char* column, int direction);  // 0 none, 1 and -1 primary, 2 and -2 secondary

// --- Trees: a row is told by (parent, row, selector): (0, id, FNK_BY_KEY), or (parent, 0, k) = the k-th child ------------------------

fnk_error dad_treeinsertrow(const char* tree, int parent, int row, int position,
                            const char* text);  // row 0 = the next free id; position 0 = last
fnk_error dad_treesetrow(const char* tree, int parent, int row, int selector, const char* text);
fnk_error dad_treesetrowbitmap(const char* tree, int parent, int row, int selector, const char* bitmap);
fnk_error dad_treesetrowopened(const char* tree, int parent, int row, int selector, int open);  // 2: shut, its rows come when it is opened
fnk_error dad_treesetrowselected(const char* tree, int parent, int row, int selector, int selected);  // opens the parents
fnk_error dad_treesetrowchecked(const char* tree, int parent, int row, int selector, fnk_treecheckboxstate state);
fnk_error dad_treegetrow(const char* tree, int parent, int row, int selector, std::string* text);
fnk_error dad_treegetrowopened(const char* tree, int parent, int row, int selector, int* open);
fnk_error dad_treegetrowchecked(const char* tree, int parent, int row, int selector, int* state);
fnk_error dad_treegetrowselected(const char* tree, int* parent, int* row, int* position, std::string* text);
int dad_treefindrow(const char* tree, const char* text);  // id of the first row with that text, 0 = none
fnk_error dad_treedeleterow(const char* tree, int parent, int row, int selector,
                            int flags);  // with children; (FNK_TREE_TOP, FNK_ALL, FNK_ALL_ROWS) all
