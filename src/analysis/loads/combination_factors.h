#pragma once

// The factors by which load combinations are made, as the options give them for the design code of the current analysis model; without
// one they are 0. They are read at each call.

#include <string>
#include <vector>

#include "calvix/loads.h"

enum CombinationType { COMBINE_ULTIMATE = 1, COMBINE_SERVICE };

double loadmGetMinFactor(int loadType, int combinationType);  // partial factors
double loadmGetMaxFactor(int loadType, int combinationType);
double loadmGetBsMiddleFactor(int loadType, int combinationType);  // 0 unless the code is British
double loadmGetCombinationFactor(int loadType, int index);         // 0 to 3; -1: none, so 1
int loadmGetEcFormula(vamCombinationGenerationParameters_t&);      // with the reliability factor; other codes leave both. 1
double loadmGetEcReliabilityFactor();                              // other codes 1

// For the model library, of any code: four partial factors for each type of its loads, the most and least ultimate and the same of service
bool lcGetDesignCodeDefaults(const std::string& code, std::vector<double>& factors);  // false: no such code
