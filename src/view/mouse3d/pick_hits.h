#pragma once

// What lies under the pointer of a 3-D view, or in the rectangle that was dragged: the list that each toleration (toleration.h) fills.

#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "geometry/plain.h"
#include "plana/selection.h"

enum glHitKind_e { GL_HIT_NONE, GL_HIT_EDGE, GL_HIT_FACE };
enum glTransparency_e { GL_OPAQUE, GL_TRANSPARENT, GL_INVISIBLE };

struct glPickHit_t {
    int id = 0, sub = 0, subSub = 0, glId = 0;  // these and the next two: of the object's row in the scene tables
    unsigned flags = 0;
    int type = 0;                    // selection type
    int layerType = 0, glLayer = 0;  // 0 for grid lines
    int kind = GL_HIT_NONE;          // none: of a rectangle
    double distance = 0, depth = 0;  // from the pointer's ray, and along it
    Vector_c point, normal;          // global; only faces have a normal
    int transparency = GL_OPAQUE;
    bool isShadow = false;  // of what was not selected when the rest was hidden (glShowAsShadow)
    double fromMiddle = 0;  // of a symbol, from the pointer's ray: zoomed out, both ends of a short part are near it
    double behind = 0;      // the depth of a symbol in a list where all of them are equally deep
};

int glPickHitCompare(double depth1, double depth2, double distance1, double distance2);  // -1, 0, 1: depth first, each within 0.001

std::span<const glPickHit_t> glGetPickHits();  // valid until the next toleration
void glClearPickHits();
void glKeepPickHitsNear(const Vector_c& point);  // parts that only stand in the line of sight to it aren't meant
bool glAppendObjectRowHit(const glPickHit_t&);   // false for what is no object of the model, or only its label
bool glAppendPointRowHit(const glPickHit_t&);    // of a grid line
bool glSavePickHits();                           // these two: whether there were any
bool glRestorePickHits();
bool glPickHitsHaveType88();  // reference objects
bool glGetClosestPickHit(Vector_c& point, Vector_c* normal = nullptr);
std::optional<Vector_c> glGetPickedHandlePosition();  // the point that a handle under the pointer stands for

bool glIsOpaqueSnapEnabled();  // what lies behind an opaque face is not picked
void glSetTolerateOpaqueSurfaces(bool);

// Both append the hits of these selection types, the best first; an object may come more than once. Shadows are not picked. They answer
// whether there was any hit at all, the work area aside. Symbols come with depth 0 to the first; their tolerance is
// glGetWorldPickTolerance().
bool AddObjectToPickedList(std::vector<glPickHit_t>& picked, std::span<const int> types);
// With handles first, if they are preferred: the connection at the end of a beam lies under them.
bool AddObjectToSelectList(drSelection_t& selected, std::span<const int> types, bool prefersHandles = true,
                           const std::function<bool()>& isCancelled = {});
