#pragma once

// Joints whose plane also meets concrete that they don't part, such as the opposite wall of a building.

#include <vector>

#include "corpa/objects/hull.h"
#include "corpa/records/object.h"
#include "voluma/queries.h"
#include "voluma/solid.h"

struct db_pour_s;
struct db_pour_break_s;

namespace model::objects {

bool MeetsSeveralPieces(const db_pour_break_s&, const Ids_t& parts);         // which don't hang together in its plane
bool GoesThrough(const db_pour_break_s&, int part, const db_pour_s& piece);  // what other joints have left of the part there
// A joint ends at those before it. The last are those whose line ends in the concrete: they go on to the next joint, or to the edge.
Ids_t InOrderOfWork(const Ids_t& joints, const Ids_t& parts);

struct CastPiece_s {
    std::vector<solids::Solid_t> solids;  // they touch
    Ids_t joints;                         // that bound it
};
// What the joints leave. Each goes through the concrete that its face reaches, and all that hangs together with that in its plane.
std::vector<CastPiece_s> PartByJoints(const solids::Solid_t& whole, const Ids_t& joints);
bool IsPartedBy(const solids::Solid_t& whole, const std::vector<Vector_c>& face);  // by a joint with these four corners alone. Global

bool ReachesTo(const db_pour_break_s&, int concrete, const Vector_c& place);  // in its plane, whatever the level. Global

// Where concrete on both sides of a plane meets: at the root of a leg only this leg, not all of the face from which it grows. `x` and `y`
// are square unit vectors, in the current system.
std::vector<solids::SectionPolygon_s> SectionBetween(const solids::Solid_t&, const Vector_c& on, const Vector_c& x, const Vector_c& y);

solids::Solid_t ConcreteOf(const Ids_t& parts, int accuracy, std::vector<solids::Solid_t>& beside);  // what could not be united: beside it

std::vector<Vector_c> WhereCut(const solids::Solid_t&, const BreakPlane_s&);  // points where its edges go through the plane

// Where a joint between pours goes through a part, also if it was drawn on another one that is cast with it. Global
std::vector<std::vector<Vector_c>> OutlinesOfJoint(int joint, int part);

// Of these parts alone, which were copied without the rest of its concrete: the copy of a joint that was drawn on that.
void LayCopiedJoint(int copy, int joint, const std::vector<std::vector<Vector_c>>& outlines);

bool IsPartedByFaces(const db_pour_s&);  // its joints don't reach as far as their planes
bool HasInside(const CastPiece_s&, const Vector_c&);
Vector_c PlaceInside(const CastPiece_s&);

}  // namespace model::objects
