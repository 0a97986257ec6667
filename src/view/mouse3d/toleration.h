#pragma once

// Tolerating the mouse: finding the point of the model that the pointer of a 3-D view stands for. Each toleration also fills the list of
// pick_hits.h. Global millimetres.

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "geometry/plain.h"

struct GlWindowRow;

enum glTolerationStatus_e { GL_ON_RAY, GL_ON_PLANE, GL_ON_OBJECT };  // on the ray: it meets neither, and the point has no meaning

struct glToleration_t {
    Vector_c point;      // after the running command has snapped it
    Vector_c unsnapped;  // as it was found
    Vector_c normal;     // of a face
    int status = GL_ON_RAY;
};

// At each move. While a rectangle is dragged it collects what is inside. None: the pointer isn't there, or the kit refuses.
std::optional<glToleration_t> glTolerateSnapPoint(const GlWindowRow&);
bool glRepeatSnapToleration(bool isCrossing, bool withTransparentFaces);  // in the window of the last one
int glTolerateSnapPointShow(int glWorld, int interactor);    // the kit calls these two: with the cursor of the running command,
int glTolerateSnapPointNotify(int glWorld, int interactor);  // and with a plain cross

// For a click, a zoom or a turn. Stored: it becomes the last tolerated point, and a command that picks snaps it.
std::optional<glToleration_t> glTolerateViewPoint(const GlWindowRow&, bool isStored);
bool glTolerateViewPointById(int view, Vector_c& point);
bool glIntersectSnapPlane(int view, const Vector_c& origin, const Vector_c& direction, Vector_c& point);  // its own, or the work plane

// Whether an opaque body hides it that lies more than so many millimetres in front of it. Known only near the pointer, as of the last
// toleration.
bool glIsCovered(const Vector_c& point, double by);

void glSetLastToleratedPoint(const Vector_c&);
Vector_c glGetLastToleratedPoint();
int glGetLastTolerationStatus();

// How near to the pointer things must be. With a point: at that point, which matters in perspective. 0 after a rectangle.
double glGetWorldPickTolerance(const Vector_c* point = nullptr);
void glSetWorldPickTolerance(double);

// ---- What snapping has found, for the cursor and the programming interface

void glSetSnappingReferencePoint(const Vector_c* point, bool isSet);
const Vector_c* glGetSnappingReferencePoint();  // null: none
void glSetPickedPoint(const Vector_c&);
Vector_c glGetPickedPoint();
void glSetPickPointPair(const Vector_c* two);  // null: none
bool glGetPickPointPair(Vector_c (&points)[2]);
void glSetSnapSymbolRedraw(bool);
void glDrawSnapSymbol(int symbol);  // bits of HitType_e; at the picked point. Only remembered, unless a redraw was asked for
int glGetSnapSymbolId();

struct glSnapIndicator_t {  // the sign that shows how a point has snapped
    int kind = 0;           // 0 none, 2 a right angle
    Vector_c points[6];     // global
};
glSnapIndicator_t& glSnapIndicator();

// ---- Reference objects have no geometry in the model: what is visible of them near the pointer

struct glToleratedEdges_t {
    int sub = 0;
    std::vector<std::array<Vector_c, 2>> segments;
    std::vector<std::array<Vector_c, 3>> triangles;
};
std::span<const glToleratedEdges_t> glGetToleratedEdges(int id);  // valid until the next toleration
void glCollectToleratedEdges(const GlWindowRow&);
void glClearToleratedEdges();
