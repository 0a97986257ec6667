#pragma once

// Objects that views don't show until they are drawn anew.

#include "corpa/records/object.h"

int HideObjectList(const Ids_t&);
int HideSelectedObjects();
int HideUnselectedObjects();
