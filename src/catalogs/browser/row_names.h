#pragma once

// What the rows of the browsers tell of an object beside its kind, so that one finds it among thousands.

#include <string>
#include <vector>

#include "corpa/objects/grid_lines.h"

class diaRowNames_c {
public:
    diaRowNames_c();                   // asks for the grids of the model
    std::string Of(int object) const;  // "C15 COLUMN HEB260, 1/A, 28000" of a part or assembly; empty: of others

private:
    std::vector<std::vector<GridLine_s>> grids;
};
