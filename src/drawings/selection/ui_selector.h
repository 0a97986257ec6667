#pragma once

// Turns clicks and rubber bands in the drawing window into changes of the selection.

#include "drawings/selection/selection_info.h"
#include "geometry/plain.h"
#include "plana/callbacks.h"

class grseUISelector_ci {
public:
    static grseUISelector_c* Instance();  // never null
};

// Shows what is selected, with the handles of views and details; a view stands under its identifier.
void grseHighlightSelection();
void grseUnhighlightSelection();
bool grseHighlightItem(int id, int sub, int type);
bool grseUnhighlightItem(int id, int sub, int type);

class grseHighlightPause_c {  // around changes of what is selected: its frames and handles come along
public:
    grseHighlightPause_c() { grseUnhighlightSelection(); }
    ~grseHighlightPause_c() { grseHighlightSelection(); }
    grseHighlightPause_c(const grseHighlightPause_c&) = delete;
    grseHighlightPause_c& operator=(const grseHighlightPause_c&) = delete;
};

// One object that a filter accepts, for .NET code that asks for one.
struct grsePickRecord_t {
    int id = 0, sub = 0, type = 0;
    double distance = 0;
    Vector_c point;
};
using grsePickObjectFilter_t = bool (*)(const grsePickRecord_t&);
bool grseSetPickObjectFilter(grsePickObjectFilter_t);
bool grsePickObjectWithFilter(const char* world, const char* workarea, double x, double y, grsePickRecord_t& hit);
double grseGetPixelSize(const char* workarea);  // in world units; 0 unless it is shown

bool grseRefreshPluginChildren(int plugin);  // its dimension sets and texts are drawn anew
