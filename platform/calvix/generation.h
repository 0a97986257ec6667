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

// What an action is to the codes. Bits, so that a set of actions tells at once what is in it.
enum Nature_e : unsigned {
    DEAD = 1,
    SPECIAL = 2,  // permanent, but not sure to be there
    LIVE = 4,
    ROOF = 8,
    SNOW = 16,
    RAIN = 32,
    WIND = 64,
    TEMPERATURE = 128,
    FLUIDS = 256,
    SOIL = 512,
    VERTICAL_CRANE = 1024,
    HORIZONTAL_CRANE = 2048,
    ACCIDENT = 4096,
    QUAKE = 8192,
    SWAY = 16384  // imperfections of dead loads: chosen one way or the other, but with the factors of what they belong to
};
unsigned natureOf(int type);                                                                    // of load groups
bool isDeadLoadType(int type);                                                                  // the weight of the parts is such a load
const vamCombinationFactor_t* factorOfType(std::span<const vamCombinationFactor_t>, int type);  // null: a type of another design code

constexpr size_t mostCombinations = 5000;

// Each variable action may be there or not, so that those which relieve are left out once. Equal combinations come once.
// False: there would be more than the limit; what was made by then is no complete set.
bool makeCombinations(const vamCombinationGenerationParameters_t&, std::span<const vamCombinationFactor_t>,
                      const std::vector<CombinedGroup_s>&, std::vector<LoadCombination_c>& made);

}  // namespace analysis
