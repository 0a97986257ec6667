#pragma once

// The lines and labels of a cursor that stay in 3-D views until they are replaced. Global millimetres.

#include <span>
#include <vector>

#include "view/snapping/snap_geometry.h"

enum glCursorSymbol_e {
    GL_CURSOR_PATH = 1,  // edges that were picked
    GL_CURSOR_GUIDE,
    GL_CURSOR_EXTENSIONS,
    GL_CURSOR_RIGHT_ANGLES,
    GL_CURSOR_DIMENSIONS,
    GL_CURSOR_HELP_PATH,  // to picks that only help to find another
    GL_CURSOR_PICKED_LINE,
    GL_CURSOR_LAST_LEG,  // in place of the guide
};
using glCursorLines_t = std::vector<snapping::Line_t>;

// In place of what was there of that kind. View 0: all.
void glPlaceCursorSymbol(glCursorSymbol_e, const glCursorLines_t&, int view = 0);

struct glLengthLabel_t {
    double length;
    Vector_c at;
};
enum glCursorLabels_e { GL_PICK_LABELS = 123123127, GL_DISTANCE_LABEL = 123123128 };
constexpr bool glIsCursorObject(int id) { return id >= 123123123 && id <= 123123129; }  // which no pick may hit: it would follow itself
void glAddLengthLabels(glCursorLabels_e, std::span<const glLengthLabel_t>, int view);   // the same
void glRemoveCursorSymbols();

// ---- What they show

void glDrawSnapGuides(const Vector_c& point);  // the direction guide, the sign of the snap, and the line that would be picked
void glDrawExtensionLines(const Vector_c& point);
void glDrawCreationDistance(int view, const Vector_c& point);
bool glDrawPickSegments(int view);  // with their lengths; whether there are two picks
