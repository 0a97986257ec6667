#pragma once

// Which objects lie in a box. Numbered trees of axis-parallel boxes, one of them current: 1 holds the model, 2 the drawing editor's
// objects, others are temporary. User-interface thread only.

#include <cstddef>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

#include "geometry/plain.h"

bool srchCreateSearchTree(int tree);
bool srchDeleteSearchTree(int tree);  // deleting the current one makes 1 current; 1 itself can only be cleared
bool srchSetCurrentSearchTree(int tree);
int srchGetCurrentSearchTree();
bool srchClearSearchTree(int tree);

// How the model's tree is kept: changed objects are only marked; the next search asks for their boxes. False: the object is gone.
void srchSetBoxProvider(int tree, std::function<bool(int id, int& kind, geometry::Extrema_c&)>);
void srchMarkChanged(int tree, int id);
bool srchFindBox(int tree, int id, geometry::Extrema_c&);  // false: it has none, or something has changed since the last search

bool insert_new_leaf(int id, int kind, const geometry::Extrema_c&);  // into the current tree; replaces the id's box

struct SearchCursor_t {  // a snapshot: deleting and drawing while walking is safe
    std::vector<int> ids;
    size_t next = 0;
};
// Objects whose box meets or touches the given one, by ascending identifier. Kinds are bits; 0 and -1 stand for all.
SearchCursor_t srchStartSearch(int kindMask, const geometry::Extrema_c&);
int nextleaf(SearchCursor_t&);  // 0 at the end
void srchStopSearch(SearchCursor_t&);
bool srchGetObjectsFromSearchTree(const geometry::Extrema_c&, std::vector<int>& ids, int kindMask = -1);  // true when there are some

bool gettreeminmax(geometry::Extrema_c&);  // the extents of all boxes; false and an empty box for an empty tree
void srch_calculate_tree_minmax();

// Search boxes are given in the system of this to-local matrix: four columns of three values. The identity at start.
bool srch_set_search_tree_transformation(std::span<const double, 12> toLocal);

using IdMap_t = std::function<bool(int from, int& to, std::string_view asker)>;
using IdMapCallback_t = std::function<bool(const IdMap_t&)>;
bool srchUpdateSearchTreeAfterCompactingCB(const IdMap_t&);  // renumbers the boxes; true
