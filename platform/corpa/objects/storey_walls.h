#pragma once

// Walls have their height in their profile: where a storey gets another height, so do those that reach from level to level, or to the slab
// that hangs under one. Their doors and windows stay as high.

#include <optional>
#include <string>

#include "corpa/objects/touching.h"
#include "geometry/plain.h"

struct db_part_s;

namespace model::objects {

bool IsUprightWall(int id, const Vector_c& up);  // drawn by a line, with its height in its profile

// It ends at a level or up to half a metre under it, and either nothing lies on its head, as on the walls of a light shaft, or it is far
// lower than a storey, as those of a duct.
bool HangsUnderLevel(int wall, double foot, double head, const BayShift_c&);

struct StoreyWall_s {
    std::string profile;  // that it gets
    double by = 0;        // how far its line goes up
};
// `ways`: of slabs. None: its height doesn't change.
std::optional<StoreyWall_s> WallOfStorey(int id, const BayShift_c&, const Vector_c& up, const Ways_t& ways);
std::optional<StoreyWall_s> StretchedWall(int id, const BayShift_c::Ends_s& by, const Vector_c& up);  // its foot and its head
std::optional<double> WayOfSlab(int id, const BayShift_c&);  // whose top lies on a level, drawn elsewhere. None: another part
bool IsOpeningOfWall(int cut);                               // whatever way the wall is drawn
std::optional<double> WayOfOpening(const Reach_s& opening, const BayShift_c&);  // none: it reaches the end of its wall, or passes a floor
bool HasGrown(const db_part_s& wall, const db_part_s& before);                  // or been lowered; it may be thicker as well
std::string ProfileAsHighAs(const db_part_s& wall, const db_part_s& other);     // of which it has grown: as thick as it is

}  // namespace model::objects
