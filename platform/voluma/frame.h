#pragma once

// Where the section of a part stands in space, from the values of the part dialogs.

#include "geometry/plain.h"
#include "indexa/profile_manager.h"
#include "voluma/builder.h"

namespace solids {

struct Placement_s {
    int plane = 0;     // 0 middle, 1 left, 2 right
    int rotation = 0;  // 0 front, 1 top, 2 back, 3 below
    int depth = 0;     // 0 middle, 1 front, 2 behind
    double planeOffset = 0, rotationOffset = 0 /* degrees */, depthOffset = 0;
    double start[3] = {}, end[3] = {};  // dx, dy, dz of the ends
};

struct PartFrame_s {
    Vector_c start, end;  // ends of the section's middle line
    Vector_c x, y, z;     // along the part; the section's height lies along y, its width along z. `z` is Body_s::up
};

// From the definition points, the normal `up` of the plane in which the part was placed and the section's extents.
PartFrame_s PlacePart(const Vector_c& a, const Vector_c& b, const Vector_c& up, const Placement_s&, double height, double width);

Outline_s SectionOutline(const catalogs::Outlines_t&);  // from the catalog's axes to those of a body
// The section of a profile at both ends. False for an unknown profile; the bodies stay untouched.
bool SetSection(Body_s&, const std::string& profile);

}  // namespace solids
