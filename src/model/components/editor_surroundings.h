#pragma once

// What the editors of components, cross sections and profiles have in common. Only one of them is open at a time.

#include "geometry/plain.h"

void editorEnableOtherActions(bool on, bool withFiles = true);  // of the other editors, and those that save or leave the model
Vector_c editorPlaceBesideModel();                              // where nothing else shows in the editor's views
