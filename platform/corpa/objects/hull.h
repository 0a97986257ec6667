#pragma once

// Where an object reaches, from its record alone: quick, and good enough to find it. Global coordinates.

#include <vector>

#include "geometry/plain.h"

struct db_corner_s;
struct db_part_s;
struct db_pour_s;
struct db_pour_break_s;

namespace model::objects {

struct PlateFrame_s;

std::vector<Vector_c> HullOf(int id);                          // corner points of its own body; empty: it has none
geometry::Extrema_c BoxOf(int id);                             // around these
std::vector<Vector_c> HullInPour(int part, const db_pour_s&);  // what the pour breaks leave of a part there
std::vector<Vector_c> HullWithMembers(int id);                 // also of assemblies, components and grids

// The corners of an outline, and points on its arcs that lie so close that nothing reaches further out than by the tolerance.
std::vector<Vector_c> OutlinePoints(const std::vector<db_corner_s>&, double tolerance = 0.05);

// As PlacePlate, but with x along that side which has the smallest rectangle around the plate, from whichever corner it was drawn.
bool LayPlate(const db_part_s&, PlateFrame_s&);

struct BreakPlane_s {
    Vector_c on, normal;
};
BreakPlane_s PlaneOf(const db_pour_break_s&);  // of its largest face; a pour lies on one side, 1 where the normal points

}  // namespace model::objects
