#pragma once

// Switches of the Options menu that the views ask for at every move of the mouse, and therefore keep a copy of.

bool sel_set_rollover_highlight(int on);  // true
bool sel_rollover_highlight_active();     // never while Alt is held

bool sel_set_popup_select(int on);  // a right click first selects what is under the pointer. True
bool sel_get_popup_select();

void gl_set_crossing_selection(int on);  // also a rectangle drawn to the right takes what it only touches
bool glCrossingSelectionOn();

void gl_set_auto_rotation_center(int on);  // the view turns around the point under the pointer
bool glAutoRotationCentreOn();
