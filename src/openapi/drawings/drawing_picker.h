#pragma once

// What .NET code asks the user for in the open drawing, and what it gets.

#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

std::vector<std::string> dotGrPickerPopPrompts();
int dotGrPickerGetValue();                        // how many positions; 0 when nobody asks
bool dotGrPickerBeginPick(const Ids_t& objects);  // false: none of them is wanted
void dotGrPickerSetWorld(int view);
bool dotGrPickerEndPick(const std::vector<Vector_c>& points);

// Each time a command begins: nothing is picked yet.
void dotGrPickerClearPoints();
void dotGrPickerPushEmptyIntList();
