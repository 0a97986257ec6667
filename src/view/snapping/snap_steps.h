#pragma once

// 3-D views offer coarse steps of length and angle from afar, and fine ones from near by. Points are in the current system.

#include "geometry/plain.h"

struct glPickerData;

// Millimetres and degrees. False, and the step stays, for an unknown projection.
bool GetSnapLengthStep(const Vector_c& point, const glPickerData&, bool isFine, double& step);
bool GetSnapAngleStep(const Vector_c& point, const glPickerData&, bool isFine, double& step);

bool SnapByZoomLevel(Vector_c& point, const Vector_c& origin, const glPickerData&, double& step);  // to whole steps from the origin
bool SnapCurrentPointByZoomLevel(Vector_c& point);  // in the view under the mouse, from the origin of its cursor
