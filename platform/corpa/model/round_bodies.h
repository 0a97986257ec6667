#pragma once

// Tubes, round bars and what such bodies cut out of others, as numbering compares them: their flat faces lie where the part's shape says,
// not where somebody drew them.

#include <string>
#include <vector>

#include "voluma/solid.h"

namespace model {

bool isRoundProfile(const std::string& profile);
bool hasRoundBody(int part);  // it is one, or has been cut with one

// The solid as built, or those to compare in its place: several where the shape suggests several directions.
std::vector<solids::Solid_t> solidsToCompare(int part, const solids::Solid_t& asBuilt);

}  // namespace model
