#pragma once

// Commands on cast units. Concrete parts join one as parts, everything else as a sub-assembly. Object -1 stands for the selection.

#include <functional>

#include "corpa/records/object.h"

// These highlight the result and, but for cmdCreateCastUnit, commit. A component stands for its parts when it joins a unit.
int cmdAddToCastUnit(int object, int target);  // the cast unit, or 0
bool cmdCreateCastUnit(const Ids_t& objects);
bool cmdCreateCastUnitFromSelectedObjects();
bool cmdExplodeCastUnit(int object);
bool cmdRemoveFromCastUnit(int object);

// The changes alone. The cast unit, or 0. The warning comes when precast and cast-in-place parts mix.
int AddToCastUnit(int target, const Ids_t& objects, const std::function<void()>& typeWarning);
int CreateCastUnitFromObjects(const Ids_t& objects, const std::function<void()>& typeWarning);
