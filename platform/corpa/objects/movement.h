#pragma once

// Moving, turning and mirroring records of every kind. Global coordinates.

#include "corpa/records/object.h"
#include "corpa/records/part.h"

namespace model::objects {

geoMatrix4x3_t Translation(const Vector_c& by);
geoMatrix4x3_t Rotation(const Vector_c& on, const Vector_c& axis, double radians);
geoMatrix4x3_t Reflection(const Vector_c& on, const Vector_c& normal);
geoMatrix4x3_t FromTo(const geoTransformation_t& from,
                      const geoTransformation_t& to);  // takes what stands in one system to the same place in another

bool Turns(const geoMatrix4x3_t&);  // or mirrors
bool Mirrors(const geoMatrix4x3_t&);

// The section of a part that begins along its up direction stands by the axes of the model, and so do bolts. Before they are turned: so
// that they go along. Move does it where the record has the points. False: unchanged
bool RememberUp(db_part_s&, const Vector_c& a, const Vector_c& b);
bool RememberUp(store::Record_s&, const store::Record_s& original);  // which still refers to the points where it stands
void RememberUp(const Ids_t&);
// What runs along its up direction when it is made has none above it: it turns with the plane in which it is placed, the current system.
void StandInPlane(Vector_c& up, const Vector_c& way);

// What a record says by points moves with it; a mirror image also turns left into right in what it says by codes, and keeps profiles that
// have a left and a right side true.
void Move(store::Record_s&, const geoMatrix4x3_t&);
void SwapEnds(db_chamfer_s&);  // the same edge the other way round: x and y count on the other faces

}  // namespace model::objects
