#pragma once

// The other catalogs' part in opening and closing. For the catalog's own sources.

#include <string>

namespace catalogs {

bool LoadMaterials(const std::string& path);  // false: unreadable, told in the log
bool LoadScrews(const std::string& path);
bool LoadAssemblies(const std::string& path);
bool LoadRebars(const std::string& path);
bool LoadMeshes(const std::string& path);
void DropMaterials();
void DropBolts();
void DropReinforcement();

// The delivered catalog of the other units, inches or millimetres. A model that is opened there keeps what it was built with: names are
// looked up in it last, and no list shows it.
std::string CatalogOfOtherUnits(const std::string& name);  // its path; empty: none

}  // namespace catalogs
