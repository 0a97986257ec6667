#pragma once

// Shows an object of a 3-D view as selected, as pointed at, or as neither. Most only change their state in the kit; symbols are drawn
// anew; what holds other objects passes it on. Types are those of the selection. Answers are not 0 when something changed.

enum dglHighlight_e { DGL_NORMAL = 0, DGL_SELECTED = 100, DGL_POINTED_AT = 101, DGL_POINTED_AT_POINT = 102 };

int dglHighlightObjectInWorld(int id, int sub, int type, int mode, int world);
int dglHighlightGroupRows(int id, int type, int mode, int world);  // all pieces of a bolt group or a reference model at once
int dglRestorePointedObjects();                                    // they look as they did before
int dglHighlightWorkArea(int world);
int dglUnhighlightWorkArea(int world);

bool dglIsObjectShown(int id, int sub, int type, int world);  // a component also by what it has made
void dglResetObjectRows(int id);                              // it is built anew when it is next drawn
void drDropCacheTable();                                      // which symbols are drawn as selected or pointed at
