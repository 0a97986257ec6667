#pragma once

// Hatch patterns: files hatches/*.htc of the environment. "*name", then a line for each family of lines: angle, x, y, dx, dy[, dash …]
// (degrees, millimetres; dash > 0 line, < 0 gap, 0 dot); ';' begins a comment. For the library's own sources.

#include <string>
#include <vector>

#include "plana/presentation.h"
#include "plana/records/sets.h"

namespace drawings {

struct Hatch_s {
    std::string name;
    std::vector<grprHatchFamily_s> families;
};
const std::vector<Hatch_s>& hatches();  // in the order of the folders and files, each name once
const Hatch_s* findHatch(const std::string& name);
void forgetHatches();  // another environment

std::vector<Hatch_s> readHatches(const std::string& text, const std::string& file);  // broken lines are left out and logged

// The state that fills an area with the hatch; style 0 when there is none to draw. `automatic` is the pattern that "Automatic" means.
grprDrawState fillOf(const drHatch_s&, const std::string& automatic = {}, double offsetX = 0, double offsetY = 0);

}  // namespace drawings
