#pragma once

// The lines of one grid that two have changed: what both would have got who had done one after the other. Lines are the same when they have
// the same plane. Only for the sources of this folder.

#include <string>
#include <vector>

#include "corpa/objects/grid_lines.h"

namespace model {

struct MergedLine_s {
    int plane = 0;
    double at = 0;
    std::string label;
};

struct MergedLines_s {  // along one axis
    std::vector<MergedLine_s> lines;
    bool isDisputed = false;  // both have given a bay another width, say: that of the others holds
};

using GridLines_t = std::vector<GridLine_s>;
MergedLines_s MergeLines(int axis, const GridLines_t& before, const GridLines_t& ours, const GridLines_t& theirs);

}  // namespace model
