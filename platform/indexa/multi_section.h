#pragma once

// Items with several sketched sections along the part, for the catalog's own sources.

#include <memory>

#include "indexa/catalog_file.h"
#include "indexa/name_dimensions.h"
#include "indexa/profile_items.h"

namespace catalogs {

std::unique_ptr<pdbProfileItem_c> MakeMultiSectionItem();
std::unique_ptr<pdbProfileItem_c> CloneItem(const pdbProfileItem_c&);  // of the same kind
void ReadMultiSection(pdbProfileItem_c&, const Json_t&);
void WriteMultiSection(const pdbProfileItem_c&, Json_t&);

// What the sketch of a cross section is drawn with when the dimensions of the name are given.
std::vector<ProfileValue_s> SketchValues(const pdbProfileItem_c&, int crossSection,
                                         const std::vector<std::pair<std::string, double>>& dimensions);
// Moves the outline of a further cross section to where its variables want it: flush with an edge of the first one, or beside that. Both
// come centred.
void PlaceOutline(const pdbProfileItem_c&, int crossSection, const std::vector<std::pair<std::string, double>>& dimensions,
                  const Outlines_t& first, Outlines_t&);

}  // namespace catalogs
