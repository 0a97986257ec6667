#pragma once

// Voluma's questions, asked with identifiers in place of solids. Points in the current coordinate system.

#include <vector>

#include "voluma/queries.h"

namespace model {

class ObjectSolids_i {
public:
    bool GetSolidExtrema(int id, geometry::Extrema_c&);
    bool IntersectLine(int id, const Vector_c& a, const Vector_c& b, std::vector<Vector_c>&, double* inside = nullptr);
    solids::Section_s IntersectPlane(int id, const Vector_c p[3]);
    int TestSolids(int a, int b);
    solids::Mass_s GetMass(int id);
};

}  // namespace model
