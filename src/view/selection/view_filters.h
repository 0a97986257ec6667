#pragma once

#include "fundora/search_tree.h"

bool selUpdateViewFilterMapIdsAfterCompactingCB(const IdMap_t&);
bool sel_reset_filters();  // everything can be picked and is shown; true
