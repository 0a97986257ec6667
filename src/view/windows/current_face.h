#pragma once

#include "fundora/search_tree.h"

bool glUpdatePlaneIdAfterCompacting(const IdMap_t&);
