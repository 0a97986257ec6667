#pragma once

// A 3-D view is cut by up to six planes, each taking away the side that its normal points to. Global millimetres.

#include <array>
#include <optional>
#include <vector>

#include "geometry/plain.h"

struct GlWindowRow;

int glCreateClipPlane(int view, const Vector_c& point, const Vector_c& normal);  // its identifier; 0 when there are six, or no normal
int glCreateClipPlaneFromEdit(int view);                                         // at the face that the user has pointed at
bool glModifyClipPlane(int view, int plane, const Vector_c& point, const Vector_c& normal);
bool glDeleteClipPlane(int view, int plane);
bool glDeleteMarkedClipPlanes(int view);  // whether there was one
void glClearClipPlaneMarks(int view);

std::vector<int> glGetClipPlanes(int view);
constexpr int glMostClipPlanes = 6;
int glGetClipPlaneCount(int view);
bool glGetClipPlane(int view, int plane, Vector_c& point, Vector_c& normal);
int glClipPlaneUnderCursor(const GlWindowRow&);  // by its handle; 0 none

void glEditClipPlaneAtPointer();     // on the nearest face of the last toleration
void glInstallClipPlaneCallbacks();  // until the command ends, the cursor shows the plane that a click would make

// ---- The four sides of what a window shows

struct glSidePlane_t {
    Vector_c point, normal;  // it points inwards
};
std::optional<std::array<glSidePlane_t, 4>> glGetViewSidePlanes(int view);

bool glClipSegmentToView(const GlWindowRow&, Vector_c& start, Vector_c& end);  // false: nothing remains
bool glClipSegmentToViewById(int view, Vector_c& start, Vector_c& end);
bool glClipSegmentToCurrentView(Vector_c& start, Vector_c& end);
