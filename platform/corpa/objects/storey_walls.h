#pragma once

// Walls have their height in their profile: where a storey gets another height, so do those that reach from level to level.

#include <optional>
#include <string>

#include "geometry/plain.h"

struct db_part_s;

namespace model::objects {

class BayShift_c;

bool IsUprightWall(int id, const Vector_c& up);  // drawn by a line, with its height in its profile

struct StoreyWall_s {
    std::string profile;  // that it gets
    double by = 0;        // how far its line goes up
};
std::optional<StoreyWall_s> WallOfStorey(int id, const BayShift_c&, const Vector_c& up);  // none: its height doesn't change
bool HasGrown(const db_part_s& wall, const db_part_s& before);  // or been lowered; its section is the same otherwise

}  // namespace model::objects
