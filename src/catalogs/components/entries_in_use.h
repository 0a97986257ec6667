#pragma once

// Catalogs may lose entries that objects of the model have. The objects keep the name; whoever deleted the entry is told.

#include <optional>
#include <string>
#include <vector>

void catalogTellOfLostMaterial(const std::string& name);
void catalogTellOfLostBolts(const std::string& standard);
void catalogTellOfLostProfile(const std::string& name);  // of a parametric one: whatever its sizes are

// What the open model uses and the catalogs don't have, or have with other sizes than when it was saved, as when it comes from an office
// with its own: how many names. Who opens the model is told as long as it is so; of materials once, and again when others are missing.
int catalogTellOfMissingEntries(bool isOpening);

// Names of profiles, "ANG120*10", have their values by the order of the dimensions. Another order would give parts other sizes.
struct catalogSizeChange_s {
    size_t place;      // of the first dimension that is another one
    std::string user;  // who has a value for it or for one behind it: a name in the model or its components, or perhaps others who share it
};
std::optional<catalogSizeChange_s> catalogFindSizeChange(const std::string& profile, const std::vector<std::string>& before,
                                                         const std::vector<std::string>& now);
// Whether what has been named elsewhere has the same sizes here.
bool catalogAreNamesAlike(const std::vector<std::string>& there, const std::vector<std::string>& here);
std::string catalogTextOf(const catalogSizeChange_s&, const std::vector<std::string>& before);  // for the log
