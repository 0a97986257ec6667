#pragma once

// The work plane: the coordinate system in which the user picks and types. It belongs to the session, not to the model. Each operation
// makes it the current system and answers 1; or 0, with nothing changed, when there is no such plane.

#include "geometry/plain.h"

int wrld_set_work_plane_to_current();
int wrld_set_work_plane_by_points(const Vector_c (&points)[3]);  // origin, x, y; global
// By one global point: level. By two: x runs towards the second, and y is level. By three: as above.
int wrld_set_work_plane_parallel(int count, const Vector_c (&points)[3]);
int wrld_set_work_plane_to_view_plane(int view);
int wrld_set_work_plane_on_object_plane(int object, int plane);  // as far in front of it as the dialog of the work plane says

// Planes 0 front, 1 top, 2 back, 3 bottom, moved along their normal. Origin, x, y; global.
bool wrld_get_object_plane(int object, int plane, double offset, Vector_c (&points)[3]);
