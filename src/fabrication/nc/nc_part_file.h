#pragma once

// The first pass: everything about one part as the text of a DSTV part file. The second pass (nc_translate.h) fits it to the settings.

#include <optional>

#include "fabrication/nc/nc_header.h"

struct ncPartText_t {
    std::string text;
    double webSide = 0, flangeSide = 0;  // widths of the faces
    bool isTube = false;
    bool isOnlySawn = false;  // the angles in its header tell all that its outlines do
    bool keepsSide = false;   // nobody may turn it over
};
// Nothing, and why in the log, when it can't be made
std::optional<ncPartText_t> NcWritePartFile(int part, const ncHeaderRequest_t&, ncTurn_e = NC_AS_IT_LIES);
