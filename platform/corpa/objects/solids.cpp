/*
 * Answers geometric questions about objects by identifier: the intersection and test methods make
 * a solid with solidOf on each call and pass it to the library, while extrema take the identifier
 * itself.
 */
#include "corpa/objects/solids.h"

#include "voluma/form.h"
#include "voluma/query_interface.h"

namespace model {

namespace {

solids::Solid_t solidOf(int id) { return solids::GetQueryInterface()->sol_create(id); }

}  // namespace

bool ObjectSolids_i::GetSolidExtrema(int id, geometry::Extrema_c& box) { return solids::GetObjectExtrema(id, box); }
bool ObjectSolids_i::IntersectLine(int id, const Vector_c& a, const Vector_c& b, std::vector<Vector_c>& points, double* inside) {
    return solids::IntersectLine(solidOf(id), a, b, points, inside);
}
solids::Section_s ObjectSolids_i::IntersectPlane(int id, const Vector_c p[3]) { return solids::IntersectPlane(solidOf(id), p); }
int ObjectSolids_i::TestSolids(int a, int b) { return solids::TestSolids(solidOf(a), solidOf(b)); }
// Goes through FindLike, not solidOf, so the mass is that of whatever it finds for the identifier.
solids::Mass_s ObjectSolids_i::GetMass(int id) { return solids::GetMass(solids::FindLike(id, -1)); }

}  // namespace model
