#pragma once

// What 3-D views show at the pointer while a command picks. Points are global millimetres.

#include "geometry/plain.h"

struct GlWindowRow;

void glDrawPickCursor(const GlWindowRow&, const Vector_c& point);  // these two: after each toleration
void glDrawFreeCursor(const GlWindowRow&, const Vector_c& point);
void glRemoveCursorGraphics();
bool glRefreshDimensionCursors();  // after the picks of the running command have changed
bool glUpdateDimensionCursor(const GlWindowRow&);

// In place of the pick cursor, while a face or a clip plane is picked; null removes them.
void glSetClipPlaneCursorMoveCallback(int (*)(const GlWindowRow&, const Vector_c& point));
void glSetClipPlaneCursorEndCallback(int (*)(bool isFinal));
void glNotifyClipPlaneCursorEnd(bool isFinal);
