#pragma once

// Which entries of catalogs the objects of a model name.

#include <set>
#include <string>
#include <utility>
#include <vector>

#include "indexa/files.h"

namespace model {

namespace store {
class Store_c;
}

struct CatalogNames_s {
    std::set<std::string> profiles, materials, boltAssemblies;
    std::set<std::pair<std::string, std::string>> bars;  // size and grade
};
CatalogNames_s CatalogNamesOfChanges();  // named by what the next packet brings
CatalogNames_s CatalogNamesInUse();      // by the whole model

// ---- For the library's own sources

catalogs::EntryNames_s entriesOf(const store::Store_c& model, const std::vector<int>& objects);

}  // namespace model
