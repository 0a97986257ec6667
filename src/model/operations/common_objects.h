#pragma once

#include <vector>

bool commonObjectSelect(const char* command);                           // whose input is read next; null ends it
int commonObjectInputCount();                                           // what it takes
bool commonObjectInputStep(int i, int& kind, std::vector<int>& types);  // from 0; kinds as in "model/components/component_input.h"
