#pragma once

// Where objects stand: frames of parts, plates, bolt groups and everything else that has one. Global coordinates.

#include <vector>

#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "voluma/frame.h"

namespace model::objects {

bool isPlate(const db_part_s&);     // contour plate or slab
bool isPolybeam(const db_part_s&);  // also folded plates: a section carried along corners
bool isItem(const db_part_s&);

struct PartAxes_s {
    Vector_c a, b;                 // definition points
    solids::PartFrame_s frame;     // of the section; of a polybeam, on its first leg
    double height = 0, width = 0;  // of the section
    double radius = 0;             // of a curved beam, through the middle of its section; its sign as in the record
};
bool PlacePart(const db_part_s&, PartAxes_s&);  // not for plates and items; false: its points are gone or coincide
void ReachToFittings(int part, PartAxes_s&);    // a beam that has followed its moved column ends far beyond its axis

// The definition line of a curved beam, from start to end; and through the middle of its section
std::vector<Vector_c> CurvePoints(const db_part_s&, int segments = 0);
std::vector<Vector_c> MiddleOfCurve(const db_part_s&, int segments = 0);

solids::PartFrame_s PlaceItem(const db_part_s&);  // the system of its shape

struct PlateFrame_s {
    Vector_c origin;          // first corner
    Vector_c normal, x, y;    // x from the first corner to the second
    double from = 0, to = 0;  // faces along the normal, from the origin
};
bool PlacePlate(const std::vector<db_corner_s>& contour, const Vector_c& up, double thickness, int depth, double depthOffset,
                PlateFrame_s&);
bool PlacePlate(const db_part_s&, PlateFrame_s&);

geoTransformation_t BoltSystem(const db_bolt_s&);    // x along the line of bolts, z along their axes
std::vector<Vector_c> BoltPoints(const db_bolt_s&);  // where they are

bool ReadPosition(int id, int kind, db_frame_s&);        // as DbStructCrud_i::ReadPosition
bool FrameOf(int id, geoTransformation_t&);              // of kind 0
geoTransformation_t SystemThrough(const Vector_c p[3]);  // origin, x point, plane point; identity when they lie on a line

}  // namespace model::objects
