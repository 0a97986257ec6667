#pragma once

#include "fundora/search_tree.h"

bool glUpdatePlaneIdAfterCompacting(const IdMap_t&);

// While the user picks planes and faces the one under the pointer is shown.
void glAutoShowStart(const char* mode);  // "PickFace", "PickFaceWithCuts", "PickExtremaPlane"; null: planes
void glAutoShowEnd();
bool glTakePickedPlane(int& face);  // the one that was picked; it is then forgotten
