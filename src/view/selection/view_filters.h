#pragma once

#include <span>
#include "fundora/search_tree.h"
#include "plana/selection.h"

bool selUpdateViewFilterMapIdsAfterCompactingCB(const IdMap_t&);
bool sel_reset_filters();                                      // everything can be picked and is shown; true
void sel_apply_select_filter_to_picks(drSelection_t& picked);  // removes what the select filter rejects

// Filters take their values from objects: for the selection, and for views of drawings. Numbers: parts of the objects. 1 done
int grpSetFilterFromObjects(std::span<const int> ids, std::span<const int> numbers);
int drwSetViewFilterFromObjects(std::span<const int> ids, std::span<const int> numbers);
