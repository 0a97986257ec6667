#pragma once

// The states in which the kit shows what is drawn of an object: 0 normal, 100 selected, 101 pointed at. True when any was set.

bool glHighlightObject(int state, int id, int sub, int view, int type);
bool glHighlightViewObjects(int view, int id, int type, int state);
bool glRestoreHighlights();  // what is pointed at has its state of before again
