#pragma once

// The view in which a cross section is drawn.

#include "geometry/plain.h"

bool edobCreateEditorView(const geometry::Extrema_c& sketch);
void edobDeleteEditorViews();
const char* edobGetEditorViewName();
bool edobIsEditorViewName(const char* name);
