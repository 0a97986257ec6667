#pragma once

// Why do two objects have different numbers? And numbers that the user assigns himself.

#include "corpa/records/object.h"

int numCompareTwoObjects(const char* kind);                      // the selected "part", "assembly", "rebar". 0
void numCompareObjects(const char* kind, const Ids_t& objects);  // the first difference is told, what differs lights up
int numShowAssignNumberDialog(const char* kind);                 // "part", "multi_part", "assembly", "multi_assembly", "family"
