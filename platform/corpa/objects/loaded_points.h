#pragma once

// Where loads act, whichever way they were drawn. Global coordinates.

#include <vector>

#include "corpa/records/load.h"

namespace model::objects {

std::vector<Vector_c> CornersOfLoad(const db_load_s&);  // its points, and the fourth corner of an area, of which three are picked
std::vector<Vector_c> LoadedPoints(const db_load_s&);   // of a line the ends of what is loaded. Empty: nothing is left of it

struct LoadedPoint_s {
    Vector_c at, force, moment;
};
std::vector<LoadedPoint_s> SizesOfLoad(const db_load_s&);  // at these points, and in the middle of a roof's line. No temperatures

}  // namespace model::objects
