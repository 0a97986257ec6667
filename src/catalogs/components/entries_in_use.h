#pragma once

// Catalogs may lose entries that objects of the model have. The objects keep the name; whoever deleted the entry is told.

#include <string>

void catalogTellOfLostMaterial(const std::string& name);
void catalogTellOfLostBolts(const std::string& standard);
void catalogTellOfLostProfile(const std::string& name);  // of a parametric one: whatever its sizes are
