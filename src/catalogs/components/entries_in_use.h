#pragma once

// Catalogs may lose entries that objects of the model have. The objects keep the name; whoever deleted the entry is told.

#include <string>

void catalogTellOfLostMaterial(const std::string& name);
void catalogTellOfLostBolts(const std::string& standard);
void catalogTellOfLostProfile(const std::string& name);  // of a parametric one: whatever its sizes are

// "ANG120*10", in the model or its components, with a value for the dimension at this place or for one behind it. "": there is none.
std::string catalogFindNameWithDimension(const std::string& profile, size_t place);
