#pragma once

// Which combinations of load groups a design code asks for. For the library's own sources.

#include <span>
#include <vector>

#include "calvix/loads.h"

namespace analysis {

struct CombinedGroup_s {
    int id;
    LoadGroup_s group;
};

bool isDeadLoadType(int type);                                                                  // the weight of the parts is such a load
const vamCombinationFactor_t* factorOfType(std::span<const vamCombinationFactor_t>, int type);  // null: a type of another design code

constexpr size_t mostCombinations = 5000;

// Each variable action may be there or not, so that those which relieve are left out once. Equal combinations come once.
// False: there would be more than the limit; what was made by then is no complete set.
bool makeCombinations(const vamCombinationGenerationParameters_t&, std::span<const vamCombinationFactor_t>,
                      const std::vector<CombinedGroup_s>&, std::vector<LoadCombination_c>& made);

}  // namespace analysis
