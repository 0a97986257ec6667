#pragma once

// Bolt groups in 3-D views. Each bolt is a piece, numbered from 1, with two parts: 1 the bolt, 2 its hole.

#include "geometry/plain.h"

struct db_bolt_s;
struct dglWorldContext_t;

int dglDrawBoltGroup(const db_bolt_s&, dglWorldContext_t&);  // the record is global. Not 0: drawn

// The new current system has z against the axis, and x against the reference. False, and no change: they are parallel.
bool dglSetAxisCoordinateSystem(const Vector_c& origin, const Vector_c& axis, const Vector_c& reference);
