#pragma once

// In 3-D views the next point keeps to the axes of the work plane through the one before, and to their diagonals. Global millimetres.

#include "view/snapping/snap_geometry.h"

std::optional<snapping::Line_t> glGetLineOfSight(int view, const Vector_c& through);  // it starts at the eye, or level with it

// From which the next point is measured: where a drag began, else the last pick; when copying without the dialog the first.
std::optional<Vector_c> glGetCursorOrigin();

// Moves the point when the line of sight passes near such a line, or near the perpendicular to the last leg of the picks; with a segment in
// the origin's plane to where that crosses it. What it has snapped to stands in glSnapIndicator(): origin, point, and the four of its sign.
bool glSnapToDirectionGuides(const Vector_c& origin, Vector_c& point, const snapping::Line_t* segment = nullptr);

enum glGuideState_e { GL_NO_GUIDE, GL_GUIDE_AXIS, GL_GUIDE_LAST_LEG };
int glGetDirectionGuideState();
