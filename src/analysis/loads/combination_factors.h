#pragma once

// The factors by which load combinations are made, as the options give them for a design code: that of the current analysis model, if none
// is named. Without one they are 0. They are read at each call.

#include <string>
#include <vector>

#include "calvix/loads.h"

enum CombinationType { COMBINE_ULTIMATE = 1, COMBINE_SERVICE };

int loadmCurrentCode();                                                                      // 0: no analysis model
double loadmGetMinFactor(int loadType, int combinationType, int code = loadmCurrentCode());  // partial factors
double loadmGetMaxFactor(int loadType, int combinationType, int code = loadmCurrentCode());
double loadmGetBsMiddleFactor(int loadType, int combinationType, int code = loadmCurrentCode());  // 0 unless the code is British
double loadmGetCombinationFactor(int loadType, int index, int code = loadmCurrentCode());         // 0 to 3; -1: none, so 1
int loadmGetEcFormula(vamCombinationGenerationParameters_t&, int code = loadmCurrentCode());      // with the reliability factor; other
                                                                                                  // codes leave both. 1
double loadmGetEcReliabilityFactor(int code = loadmCurrentCode());                                // other codes 1

// For the model library, of any code: four partial factors for each type of its loads, the most and least ultimate and the same of service
bool lcGetDesignCodeDefaults(const std::string& code, std::vector<double>& factors);  // false: no such code
