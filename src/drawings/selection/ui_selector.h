#pragma once

#include "drawings/selection/selection_info.h"
#include "plana/callbacks.h"

class grseUISelector_ci {
public:
    static grseUISelector_c* Instance();
};
void grseHighlightSelection();  // with the handles of views and details

struct grsePickRecord_t {
    int id = 0, sub = 0, type = 0;
    Vector_c point;
};
bool grsePickObjectWithFilter(const char* world, const char* workarea, double x, double y,
                              grsePickRecord_t& hit);  // as .NET code has asked for
