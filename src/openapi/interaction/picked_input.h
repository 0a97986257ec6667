#pragma once

// What the user has picked for .NET code, which fetches it when the command is over.

#include <vector>

#include "geometry/plain.h"

void StorePickedIdentifiers(std::vector<int> ids);  // in place of what was there
void StorePickedPoints(std::vector<Vector_c> points);
void ClearPickedIdentifiers();
void ClearPickedPoints();

// The first ones, which leave the list.
std::vector<int> TakePickedIdentifiers(size_t most);
std::vector<Vector_c> TakePickedPoints(size_t most);
bool HasPickedIdentifiers();
bool HasPickedPoints();
