#pragma once

// What the editors of components, cross sections and profiles have in common. Only one of them is open at a time.

#include "geometry/plain.h"

void editorUpdateOtherActions();    // those of the other editors, and that save or leave the model: off while an editor is open
Vector_c editorPlaceBesideModel();  // where nothing else shows in the editor's views
