#pragma once

// Commands on parts and other members of the frame. 0: nothing was changed.

#include "corpa/records/object.h"
#include "geometry/plain.h"

int SplitMember(int part, const Vector_c& point);
int SplitPolygonPlate(int plate, const std::vector<Vector_c>& line);
int SplitRebar(int bars, const Vector_c& start, const Vector_c& end);
int CombineMembers(const Ids_t&);  // asks where profiles or axes differ
int SelectParents(const Ids_t&);   // in place of what was selected
int ShowAddedMaterial(const Ids_t& parts);
int FindDistantObjects();  // far from all others: shows a list of them
