#pragma once

#include "corpa/model/callbacks.h"

int drDrawLibraryObject(const model::DrawnObject_s&);  // an object as the model library describes it, into the view that is drawn; 1 drawn
