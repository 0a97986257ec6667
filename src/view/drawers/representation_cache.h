#pragma once

// What the rules of the object representation say of each object. They are asked once, until the object changes or the cache is reset.

#include <vector>

#include "groups/representation_entry.h"

void drEnsureRepresentationCache();
int drResetRepresentationCache();     // whenever the rules, their groups or the model are others. 1
bool drForgetRepresentation(int id);  // false: it wasn't known

// Null when no rule is about the object. The class counts at the first question only. Valid until the cache changes.
const diaRepresentationEntry_t* drGetRepresentationRecord(int id, int objectClass);
std::vector<int> drListRepresentationCacheIds();
