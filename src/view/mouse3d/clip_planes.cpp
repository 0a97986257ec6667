/*
 * Manages the planes that cut a 3-D view, and works out the sides of what a window shows. The
 * planes themselves are held by the kit and looked up anew by view; only the plane being edited is
 * kept here. glEditClipPlaneAtPointer fills it from the pick hits, the cursor callback shows it,
 * and glCreateClipPlaneFromEdit makes a plane of it. Points are converted on their way to and from
 * the kit, normals are not. The side planes come from a pick region over the whole window.
 */
#include "view/mouse3d/clip_planes.h"

#include <algorithm>

#include "view/containers/graphics_containers.h"
#include "view/mouse3d/cursor_graphics.h"
#include "view/mouse3d/pick_hits.h"
#include "view/mouse3d/pick_regions.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/windows/view_camera.h"

namespace {

// Without a face under the pointer its normal is zero, which isNormal tells from a unit normal by
// a length above 0.5.
glSidePlane_t edited;

bool isNormal(const Vector_c& normal) { return geometry::Length(normal) > 0.5; }
// Keeps a plane's identifier from being used through a view that it doesn't belong to.
bool isOfView(int view, int plane) { return std::ranges::count(glGetClipPlanes(view), plane); }

// Works out the plane afresh at each call, then marks the face, or only the point when there is
// none. The kit's zero counts as success and becomes 1.
int glOnClipPlaneEdit(const GlWindowRow& window, const Vector_c&) {
    glEditClipPlaneAtPointer();
    return isNormal(edited.normal)
               ? !dzx_containerdrawdragmarker(window.WorkAreaBox, window.GlInteractor, glToKit(edited.point), edited.normal)
               : !dzx_containerdrawpointmarker(window.WorkAreaBox, window.GlInteractor);
}

int glOnClipPlaneEditEnd(bool isFinal) {
    // An end that isn't final leaves both callbacks in place, so the preview goes on.
    if (!isFinal) return 1;
    glSetClipPlaneCursorMoveCallback(nullptr);
    glSetClipPlaneCursorEndCallback(nullptr);
    return 1;
}

glPickRegion_t sidesOf(const GlWindowRow& window) { return glBuildAreaPickRegion(window, 0, 0, window.Width, window.Height); }

}  // namespace

// Overwrites the plane being edited, and it stays set after the creation.
int glCreateClipPlane(int view, const Vector_c& point, const Vector_c& normal) {
    edited = {point, normal};
    return glCreateClipPlaneFromEdit(view);
}

int glCreateClipPlaneFromEdit(int view) {
    const GlWindowRow* window = glSelectWindowRow(view);
    if (!window || !isNormal(edited.normal) || glGetClipPlaneCount(view) >= glMostClipPlanes) return 0;
    return dzx_clipplanecreate(window->WorkAreaBox, glToKit(edited.point), edited.normal);
}

bool glModifyClipPlane(int view, int plane, const Vector_c& point, const Vector_c& normal) {
    return isOfView(view, plane) && !dzx_clipplaneset(plane, glToKit(point), normal);
}

bool glDeleteClipPlane(int view, int plane) { return isOfView(view, plane) && !dzx_clipplanedelete(plane); }

bool glDeleteMarkedClipPlanes(int view) {
    bool isDeleted = false;
    // The list is a copy, so deleting planes doesn't disturb the loop.
    for (const int plane : glGetClipPlanes(view))
        isDeleted |= dzx_clipplanegetstate(plane) == DZ_PLANE_SELECTED && !dzx_clipplanedelete(plane);
    return isDeleted;
}

void glClearClipPlaneMarks(int view) {
    for (const int plane : glGetClipPlanes(view)) dzx_clipplanedeselect(plane);
}

std::vector<int> glGetClipPlanes(int view) {
    const GlWindowRow* window = glSelectWindowRow(view);
    return window && window->WorkAreaBox ? dzx_containergetplanes(window->WorkAreaBox) : std::vector<int>();
}

int glGetClipPlaneCount(int view) { return static_cast<int>(glGetClipPlanes(view).size()); }

bool glGetClipPlane(int view, int plane, Vector_c& point, Vector_c& normal) {
    if (!isOfView(view, plane) || dzx_clipplaneget(plane, &point, &normal)) return false;
    point = glFromKit(point);
    return true;
}

int glClipPlaneUnderCursor(const GlWindowRow& window) {
    const auto pointer = glInteractorGetState(window);
    if (!pointer || pointer->GlWindow != window.GlWindow || !window.WorkAreaBox) return 0;
    double pixels = 0;
    const int plane = dzx_containernearestplane(window.WorkAreaBox, window.GlWindow, pointer->x, pointer->y, &pixels);
    // The handle catches the pointer at less than 16 pixels.
    return pixels < 16 ? plane : 0;
}

void glEditClipPlaneAtPointer() {  // near an edge the nearest hit is no face
    const glPickHit_t* face = nullptr;
    for (const glPickHit_t& hit : glGetPickHits())
        if (hit.kind == GL_HIT_FACE && (!face || hit.depth < face->depth)) face = &hit;
    // No face clears the plane, so that a click on nothing doesn't create one at the face pointed
    // at before.
    edited = face ? glSidePlane_t{face->point, face->normal} : glSidePlane_t();
}

void glInstallClipPlaneCallbacks() {
    glSetClipPlaneCursorMoveCallback(glOnClipPlaneEdit);
    glSetClipPlaneCursorEndCallback(glOnClipPlaneEditEnd);
}

// ---- The sides of a window

std::optional<std::array<glSidePlane_t, 4>> glGetViewSidePlanes(int view) {
    const GlWindowRow* window = glSelectWindowRow(view);
    const glPickRegion_t region = window ? sidesOf(*window) : glPickRegion_t();
    if (region.empty()) return {};
    const Vector_c eye = glGetCamera(*window).value_or(glCamera_t()).eye;
    // There is room for four, so the region must not hold more planes than that.
    std::array<glSidePlane_t, 4> sides;
    std::ranges::transform(region, sides.begin(), [&](const DxPlane_s& plane) {
        const Vector_c normal{plane.a, plane.b, plane.c};
        // The point is the foot of the perpendicular from the eye to the side.
        return glSidePlane_t{eye - normal * glDistanceFromPlane(plane, eye), normal};
    });
    return sides;
}

// Cuts the segment by one side after another, in place. When a later side rejects what is left,
// the ends have already been changed, so they mean nothing after false.
bool glClipSegmentToView(const GlWindowRow& window, Vector_c& start, Vector_c& end) {
    const glPickRegion_t sides = sidesOf(window);
    for (const DxPlane_s& side : sides) {
        const double first = glDistanceFromPlane(side, start), second = glDistanceFromPlane(side, end);
        if (first < 0 && second < 0) return false;
        // The signed distances give the share of the way to the crossing: -2 and 6 give -2 / -8 =
        // 0.25, and start moves there. One is negative and the other isn't, so the divisor can't
        // be zero.
        if (first < 0 || second < 0) (first < 0 ? start : end) = start + (end - start) * (first / (first - second));
    }
    return !sides.empty();
}

bool glClipSegmentToViewById(int view, Vector_c& start, Vector_c& end) {
    const GlWindowRow* window = glSelectWindowRow(view);
    return window && glClipSegmentToView(*window, start, end);
}

bool glClipSegmentToCurrentView(Vector_c& start, Vector_c& end) { return glClipSegmentToViewById(glGetCurrentView(), start, end); }
