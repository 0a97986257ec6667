#pragma once

// Parts in 2-D views: as their outline, with all edges of their solid, or as a line, as the view wants them. Each goes into the world that
// is being drawn, in place of what that showed of it before. The current coordinate system is the same afterwards.

#include <array>

#include "geometry/plain.h"

struct db_object_s;
struct db_part_s;

using drPoints_t = std::array<Vector_c, 3>;  // start, end and a point of the object's plane

int drDrawPartObject(const db_object_s&);   // also cut parts, added material and weld cuts; only the common part of the record is used. 1
drPoints_t drDrawPart(const db_object_s&);  // where it was drawn, as the view displays it
int drDrawSurfaceTreatment(int id);         // 1 when drawn

// Into the open segment, while the display system is the current one. 0 when there is no line to see.
int drDrawPartReferenceLine(const db_part_s&);
int drDrawPartReferencePolyline(const db_part_s&, int pointKind, int lineType);  // kind 4: through its picked points; else its centre line

// How far the normal, the third and the second point rise out of the plane of the current system, times 1000.
std::array<double, 3> drViewAxisMeasures(const drPoints_t&);
bool drShortenCutPartsEnabled();
