#pragma once

// Commands on cast units. They complete their changes. Object -1 stands for the selection.

#include "corpa/records/object.h"

void cmdAddToCastUnit(int object, int target);
void cmdCreateCastUnit(const Ids_t& objects);
void cmdCreateCastUnitFromSelectedObjects();
void cmdExplodeCastUnit(int object);
void cmdRemoveFromCastUnit(int object);
