#pragma once

// Bringing drawings up to date with the model, or making them anew from their settings.

int gr_update_drawings(int recreate);                    // those selected in the drawing list; see below
int gr_update_drawings_ex(int recreate, int drawing);    // 0 the selected ones. 1 unless one of them failed
bool gr_update_single_drawing(int drawing, bool force);  // force: also while its objects have no right numbers
bool gr_update_drawing(int drawing, bool recreate);      // without questions and messages. True also when nothing was to do
void gr_autosave_after_drawing();
