#pragma once

#include "corpa/records/object.h"
#include "view/selection/selection_table.h"

int e3SelectAll();                          // in the model
int DisplaySelectedAssembly();              // all that belongs to it, also in views that hide it. 0: nothing was drawn
Ids_t mopFindHidden(const drSelection_t&);  // by the user, in all views of the model
