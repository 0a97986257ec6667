#pragma once

// Parametric definitions as entries of catalog files. For the catalog's own sources.

#include "indexa/catalog_file.h"
#include "indexa/state.h"

namespace catalogs {

Definition_s DefinitionFromJson(const Json_t&);  // throws when a formula or template can't be read
Json_t DefinitionToJson(const Definition_s&);

}  // namespace catalogs
