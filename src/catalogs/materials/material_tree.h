#pragma once

// The materials by their type, as the catalog's dialogs list them and its files hold them.

#include <map>
#include <set>
#include <string>
#include <string_view>

#include "fundora/text_order.h"

using diaMaterialTree_t = std::map<int, std::set<std::string, tools::NaturalOrder_s>>;

// Those that match the filter ("S2*"; case doesn't count). With aliases, each material's first one has a row, too.
diaMaterialTree_t diaBuildMaterialTree(const std::string& filter = "*", bool withAliases = false);

// Types 1 to 6: "albl_Steel", and "Steel" as parameters of callbacks name it.
const char* diaMaterialTypeLabel(int type);              // others: "albl_All"
int diaMaterialTypeOfKeyword(std::string_view keyword);  // 0 unknown
const char* diaMaterialTypeKeyword(int type);
