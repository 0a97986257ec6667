#pragma once

#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

bool commonObjectSelect(const char* command);                           // whose input is read next; null ends it
std::string commonObjectTypeName();                                     // "loadm_pointload"; "" without one
int commonObjectInputCount();                                           // what it takes
bool commonObjectInputStep(int i, int& kind, std::vector<int>& types);  // from 0; kinds as in "model/components/component_input.h"

// Loads, planes, bars and the like, from what the user has picked for them. False: it doesn't fit.
void BeginCommonObjectInput();
bool AddCommonObjectObjectInput(int object, int sub);
bool AddCommonObjectObjectListInput(const Ids_t&);
bool AddCommonObjectPointInput(const Vector_c&, int view);
bool AddCommonObjectPointListInput(const std::vector<Vector_c>&, int view);
int CreateCommonObject();  // 0 refused
