#pragma once

// While the user picks planes and faces the one under the pointer is shown.

#include "fundora/search_tree.h"
#include "geometry/plain.h"

struct GlWindowRow;

void glAutoShowStart(const char* mode);  // "PickFace", "PickFaceWithCuts", "PickExtremaPlane"; null: planes
void glAutoShowEnd();
bool glTakePickedPlane(int& face);  // the one that was picked, 0 none; it is then forgotten

bool glShowsFacesOf(int part, int view);  // it is drawn there, or a pour in its place; a 2-D view must be the current one
int glPlaneMoveCB(const GlWindowRow&, const Vector_c& point);  // the pointer is on this point, global
int glPlaneEndCB(bool isFinal);
int glShowPlaneThroughPoints(int view, const Vector_c (&points)[4]);  // 0: there is no face through them
bool glUpdatePlaneIdAfterCompacting(const IdMap_t&);
