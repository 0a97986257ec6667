#pragma once

// Tubes, round bars, bolt holes and what round bodies cut out of others, as numbering compares them: their flat faces lie where the part's
// shape says, not where somebody drew or picked them.

#include <optional>
#include <string>
#include <vector>

#include "voluma/solid.h"

namespace model {

bool isRoundProfile(const std::string& profile);
bool hasRoundBody(int part);  // it is one, or has been cut with one
bool hasHoles(int part);

struct Axis_s {  // in the model's system
    Vector_c start, end;
};
std::optional<Axis_s> axisOfRevolution(int part);  // of a straight tube or bar that looks the same from all around

// The solid as built, or those to compare in its place: several where the shape suggests several directions.
std::vector<solids::Solid_t> solidsToCompare(int part, const solids::Solid_t& asBuilt);

}  // namespace model
