#pragma once

// The states in which the kit shows what is drawn of an object: 0 normal, 100 selected, 101 pointed at, 102 both.

// Piece 0: all of it; view 0: in all. True when any was set.
bool glHighlightObject(int state, int id, int sub, int view, int type);
inline bool glMarkObjectSelected(int id, int sub, int view, int type) { return glHighlightObject(100, id, sub, view, type); }
inline bool glMarkObjectHighlighted(int id, int sub, int view, int type) { return glHighlightObject(101, id, sub, view, type); }
inline bool glUnmarkObject(int id, int sub, int view, int type) { return glHighlightObject(0, id, sub, view, type); }
bool glHighlightViewObjects(int view, int id, int type, int state);  // the pieces that this view shows

void glSetHighlightOverride(int state);          // shown in place of 100 to 102; -1: none
bool glRestoreHighlights();                      // what is pointed at has its state of before again
void glForgetHighlights(int glLayer, int glId);  // the kit's object is deleted
void glSelectHighlightedObject();                // as a click would, with the keys that are held
