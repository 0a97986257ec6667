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

}  // namespace catalogs
