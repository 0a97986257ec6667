#pragma once

// What a user has added to a drawing by hand, and an update has found without the part that it belonged to.

#include <string>
#include <vector>

namespace drawings {

struct LostByHand_s {
    std::string view;
    std::vector<std::string> dimensions;  // their figures, which are gone
    int notes = 0;                        // of parts that were deleted: gone as well
    std::vector<std::string> adrift;      // dimensions and level marks that begin where nothing is drawn now. They stay
    std::vector<std::string> texts;       // with a leader line to where such a part was. They stay
    int shapes = 0;                       // lines from such a part, and what surrounds nothing else. They stay
};
// Who asks takes them. Of the drawing that was updated last, since the time before
std::vector<LostByHand_s> TakeLostByHand();

}  // namespace drawings
