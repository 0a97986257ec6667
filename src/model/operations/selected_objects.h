#pragma once

// What the user has selected in the model, for commands that work on it.

#include <initializer_list>

#include "corpa/records/object.h"

Ids_t mopGetSelectedObjects(std::initializer_list<int> types = {});  // in their order; of these selection types, none: all

// Each once, for lists and files of parts: a component stands for what it has made, an assembly for its members.
Ids_t mopGetSelectedContent();
