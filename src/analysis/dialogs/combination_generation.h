#pragma once

// Load combinations by the design code of the current analysis model: which kinds it knows, and the dialog that has them made.

#include <span>
#include <string>
#include <vector>

#include "calvix/loads.h"

std::span<const int> diaCombinationKindsOfCode(int code);     // vamCombinationKind_e
int diaCombinationKindFromText(const std::string& typeText);  // of the current model's code; 0 and a message for others
bool diaBuildCombinationFactorTable(int code, std::vector<vamCombinationFactor_t>&, vamCombinationGenerationParameters_t&);  // false: an
                                                                                                                             // empty table
int diaGetHighestCombinationId();  // of the current analysis model; 0 none
int diaGetNextCombinationId();

// The kinds that are ticked in the dialog, and those that were generated before and are out of date. False, and the user is told: not all
bool diaGenerateLoadCombinations();
void diaRefreshCombinationGenerationDialog(bool areGroupsUsable);  // after the options were applied
