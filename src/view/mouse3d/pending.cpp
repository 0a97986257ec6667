/*
 * Each function passes its own name to pendingCall and, where it has a result, returns the
 * value-initialised one of its type. So numbers come back as 0, flags as false, and optionals,
 * vectors and spans as empty. Arguments are not read and output parameters are not written, which
 * is why the warning about unused parameters is switched off. No state is kept between calls: a
 * setter has no effect on what its getter returns. Several of these functions are also defined in
 * navigation.cpp and pick_hits.cpp with the same signature, and a program can link only one
 * definition of each.
 */
#include "fundora/pending_call.h"
#include "view/mouse3d/clip_planes.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/pick_hits.h"
#include "view/mouse3d/toleration.h"
#include "view/mouse3d/view_coordinates.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

// The result is 0, whatever view, point and normal are given.
int glCreateClipPlane(int view, const Vector_c& point, const Vector_c& normal) {
    pendingCall("glCreateClipPlane");
    return {};
}
int glCreateClipPlaneFromEdit(int view) {
    pendingCall("glCreateClipPlaneFromEdit");
    return {};
}
bool glModifyClipPlane(int view, int plane, const Vector_c& point, const Vector_c& normal) {
    pendingCall("glModifyClipPlane");
    return {};
}
bool glDeleteClipPlane(int view, int plane) {
    pendingCall("glDeleteClipPlane");
    return {};
}
bool glDeleteMarkedClipPlanes(int view) {
    pendingCall("glDeleteMarkedClipPlanes");
    return {};
}
void glClearClipPlaneMarks(int view) { pendingCall("glClearClipPlaneMarks"); }
// The vector is empty, so a loop over the planes runs zero times, in agreement with the 0 of
// glGetClipPlaneCount.
std::vector<int> glGetClipPlanes(int view) {
    pendingCall("glGetClipPlanes");
    return {};
}
int glGetClipPlaneCount(int view) {
    pendingCall("glGetClipPlaneCount");
    return {};
}
// With the result false, point and normal keep what the caller had in them, so they have to be
// initialised there if they are read regardless.
bool glGetClipPlane(int view, int plane, Vector_c& point, Vector_c& normal) {
    pendingCall("glGetClipPlane");
    return {};
}
int glClipPlaneUnderCursor(const GlWindowRow&) {
    pendingCall("glClipPlaneUnderCursor");
    return {};
}
void glInstallClipPlaneCallbacks() { pendingCall("glInstallClipPlaneCallbacks"); }
// The braces make an empty optional here, not an array of four default planes; a caller has to
// test it before reading a plane.
std::optional<std::array<glSidePlane_t, 4>> glGetViewSidePlanes(int view) {
    pendingCall("glGetViewSidePlanes");
    return {};
}
// The result is false, and start and end stay unclipped. The same holds for the two variants
// below, which take the view by number or use the current one.
bool glClipSegmentToView(const GlWindowRow&, Vector_c& start, Vector_c& end) {
    pendingCall("glClipSegmentToView");
    return {};
}
bool glClipSegmentToViewById(int view, Vector_c& start, Vector_c& end) {
    pendingCall("glClipSegmentToViewById");
    return {};
}
bool glClipSegmentToCurrentView(Vector_c& start, Vector_c& end) {
    pendingCall("glClipSegmentToCurrentView");
    return {};
}
void glRegisterViewMouseCallbacks(int glWorld, int interactor) { pendingCall("glRegisterViewMouseCallbacks"); }
void glForgetMouseView(int view) { pendingCall("glForgetMouseView"); }
// The request isn't stored, so glGetInteractionState gives the same answer before and after it.
void glSetViewNavigationMode(int request) { pendingCall("glSetViewNavigationMode"); }
bool glResetViewInteractor(const GlWindowRow&) {
    pendingCall("glResetViewInteractor");
    return {};
}
void glSetExternalInteractorType(int type) { pendingCall("glSetExternalInteractorType"); }
// 0 is GL_STATE_IDLE, also straight after glSetInteractionState has been called with another
// state.
int glGetInteractionState() {
    pendingCall("glGetInteractionState");
    return {};
}
void glSetInteractionState(int) { pendingCall("glSetInteractionState"); }
int glGetViewUnderMouse() {
    pendingCall("glGetViewUnderMouse");
    return {};
}
bool glIsButton1Down() {
    pendingCall("glIsButton1Down");
    return {};
}
bool glIsButton2Down() {
    pendingCall("glIsButton2Down");
    return {};
}
bool glIsDragActive() {
    pendingCall("glIsDragActive");
    return {};
}
bool glIsAreaSelectionActive() {
    pendingCall("glIsAreaSelectionActive");
    return {};
}
bool glIsAreaEnclosing() {
    pendingCall("glIsAreaEnclosing");
    return {};
}
void glSetAreaSelectionActive(bool) { pendingCall("glSetAreaSelectionActive"); }
void glSetPressSeen(bool) { pendingCall("glSetPressSeen"); }
// The reference to an array lets the compiler reject arrays that don't have exactly four elements.
// The corners stay as they were.
bool glGetAreaCorners(int (&corners)[4]) {
    pendingCall("glGetAreaCorners");
    return {};
}
bool glGetToleratedMousePosition(int state, Vector_c& point) {
    pendingCall("glGetToleratedMousePosition");
    return {};
}
bool glSetToleratedMousePosition(int state, const Vector_c& point) {
    pendingCall("glSetToleratedMousePosition");
    return {};
}
void glSetCursorPoint(const Vector_c&) { pendingCall("glSetCursorPoint"); }
// Returns a value-initialised Vector_c, whatever glSetCursorPoint was given; unlike
// glGetExactPick, the return type has no way to say that there is no point.
Vector_c glGetCursorPoint() {
    pendingCall("glGetCursorPoint");
    return {};
}
std::optional<Vector_c> glGetExactPick() {
    pendingCall("glGetExactPick");
    return {};
}
void glPostHoverEvent(const GlWindowRow&) { pendingCall("glPostHoverEvent"); }
bool glMouseManagerKeyPressed(int count) {
    pendingCall("glMouseManagerKeyPressed");
    return {};
}
void glMouseManagerResetCycling() { pendingCall("glMouseManagerResetCycling"); }
// 0 stands for equal, so a search that replaces its candidate only on a negative result keeps the
// first one.
int glPickHitCompare(double depth1, double depth2, double distance1, double distance2) {
    pendingCall("glPickHitCompare");
    return {};
}
// The span is empty, and its data must not be read; ranged loops and counts over it work and find
// nothing.
std::span<const glPickHit_t> glGetPickHits() {
    pendingCall("glGetPickHits");
    return {};
}
void glClearPickHits() { pendingCall("glClearPickHits"); }
// In pick_hits.cpp false means that the hit was not taken into the list, and a caller sees the
// same answer here.
bool glAppendObjectRowHit(const glPickHit_t&) {
    pendingCall("glAppendObjectRowHit");
    return {};
}
bool glAppendPointRowHit(const glPickHit_t&) {
    pendingCall("glAppendPointRowHit");
    return {};
}
bool glSavePickHits() {
    pendingCall("glSavePickHits");
    return {};
}
bool glRestorePickHits() {
    pendingCall("glRestorePickHits");
    return {};
}
void glForgetPickHits(int id) { pendingCall("glForgetPickHits"); }
bool glPickHitsHaveType88() {
    pendingCall("glPickHitsHaveType88");
    return {};
}
bool glGetClosestPickHit(Vector_c& point, Vector_c* normal) {
    pendingCall("glGetClosestPickHit");
    return {};
}
bool glIsOpaqueSnapEnabled() {
    pendingCall("glIsOpaqueSnapEnabled");
    return {};
}
void glSetTolerateOpaqueSurfaces(bool) { pendingCall("glSetTolerateOpaqueSurfaces"); }
// Nothing is added to picked. A false result reads as it does in pick_hits.cpp: no object of the
// model was hit.
bool AddObjectToPickedList(std::vector<glPickHit_t>& picked, std::span<const int> types) {
    pendingCall("AddObjectToPickedList");
    return {};
}
// Without the prefersHandles parameter this is a different overload from the one in pick_hits.cpp.
// isCancelled isn't called.
bool AddObjectToSelectList(drSelection_t& selected, std::span<const int> types, const std::function<bool()>& isCancelled) {
    pendingCall("AddObjectToSelectList");
    return {};
}
std::optional<glToleration_t> glTolerateSnapPoint(const GlWindowRow&) {
    pendingCall("glTolerateSnapPoint");
    return {};
}
bool glRepeatSnapToleration(bool isCrossing, bool withTransparentFaces) {
    pendingCall("glRepeatSnapToleration");
    return {};
}
// navigation.cpp puts the addresses of this function and the next into its table of requests, so
// both must keep a signature that fits dzxChangeCallback_t.
int glTolerateSnapPointShow(int glWorld, int interactor) {
    pendingCall("glTolerateSnapPointShow");
    return {};
}
int glTolerateSnapPointNotify(int glWorld, int interactor) {
    pendingCall("glTolerateSnapPointNotify");
    return {};
}
// With an empty optional, setCentreOfRotation in navigation.cpp skips its change of the active
// centre and passes on the window's own Centre.
std::optional<glToleration_t> glTolerateViewPoint(const GlWindowRow&, bool isStored) {
    pendingCall("glTolerateViewPoint");
    return {};
}
bool glTolerateViewPointById(int view, Vector_c& point) {
    pendingCall("glTolerateViewPointById");
    return {};
}
bool glIntersectSnapPlane(int view, const Vector_c& origin, const Vector_c& direction, Vector_c& point) {
    pendingCall("glIntersectSnapPlane");
    return {};
}
void glSetLastToleratedPoint(const Vector_c&) { pendingCall("glSetLastToleratedPoint"); }
Vector_c glGetLastToleratedPoint() {
    pendingCall("glGetLastToleratedPoint");
    return {};
}
int glGetLastTolerationStatus() {
    pendingCall("glGetLastTolerationStatus");
    return {};
}
// The tolerance is 0.0 with or without a point, and also after glSetWorldPickTolerance.
double glGetWorldPickTolerance(const Vector_c* point) {
    pendingCall("glGetWorldPickTolerance");
    return {};
}
void glSetWorldPickTolerance(double) { pendingCall("glSetWorldPickTolerance"); }
void glSetSnappingReferencePoint(const Vector_c* point, bool isSet) { pendingCall("glSetSnappingReferencePoint"); }
// The result is a null pointer, so callers have to test it before they dereference it.
const Vector_c* glGetSnappingReferencePoint() {
    pendingCall("glGetSnappingReferencePoint");
    return {};
}
void glSetPickedPoint(const Vector_c&) { pendingCall("glSetPickedPoint"); }
Vector_c glGetPickedPoint() {
    pendingCall("glGetPickedPoint");
    return {};
}
void glSetPickPointPair(const Vector_c* two) { pendingCall("glSetPickPointPair"); }
// Both elements of points keep their old values; the result false tells the caller not to use
// them.
bool glGetPickPointPair(Vector_c (&points)[2]) {
    pendingCall("glGetPickPointPair");
    return {};
}
void glSetSnapSymbolRedraw(bool) { pendingCall("glSetSnapSymbolRedraw"); }
void glDrawSnapSymbol(int symbol) { pendingCall("glDrawSnapSymbol"); }
int glGetSnapSymbolId() {
    pendingCall("glGetSnapSymbolId");
    return {};
}
// As with the other spans here, nothing is allocated, and the caller has nothing to free.
std::span<const glToleratedEdges_t> glGetToleratedEdges(int id) {
    pendingCall("glGetToleratedEdges");
    return {};
}
void glCollectToleratedEdges(const GlWindowRow&) { pendingCall("glCollectToleratedEdges"); }
void glClearToleratedEdges() { pendingCall("glClearToleratedEdges"); }
// The point is passed by reference for conversion in place. Here it keeps its old coordinates, and
// only the result false tells that.
bool glPointToViewDisplayCoordinates(Vector_c& point) {
    pendingCall("glPointToViewDisplayCoordinates");
    return {};
}
bool glPointToViewCoordinates(Vector_c& point) {
    pendingCall("glPointToViewCoordinates");
    return {};
}
