#pragma once

// Where an object reaches, from its record alone: quick, and good enough to find it. Global coordinates.

#include <vector>

#include "geometry/plain.h"

namespace model::objects {

std::vector<Vector_c> HullOf(int id);           // corner points of its own body; empty: it has none
std::vector<Vector_c> HullWithMembers(int id);  // also of assemblies, components and grids

}  // namespace model::objects
