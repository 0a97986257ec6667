#pragma once

#include "fundora/search_tree.h"

bool selUpdateViewFilterMapIdsAfterCompactingCB(const IdMap_t&);
