#pragma once

// From an outline to the lines of a contour block: "AK" around the part, "IK" around an opening. Chords of a curve become one arc, slanted
// edges are told as bevels, and inner corners are treated as the settings ask.

#include <string>
#include <vector>

#include "fabrication/nc/nc_bevels.h"
#include "fabrication/nc/nc_faces.h"
#include "fabrication/nc/nc_run_record.h"

struct ncContourPoint_t {
    double x = 0, y = 0;
    char mark = ' ';                                        // 't' corner of a rounding, 'w' of a notch
    double radius = 0;                                      // of the arc that begins here; above 0 it bulges outwards
    double angle1 = 0, depth1 = 0, angle2 = 0, depth2 = 0;  // bevels of the edge that begins here
};

struct ncContourSettings_t {
    int cornerKind = NC_CORNER_SHARP;
    double cornerSize = 0, flangeClearance = 0;
};

// Corner treatments that drill add the centres of their holes.
std::vector<ncContourPoint_t> NcMakeContour(const ncPart_t&, const ncFace_t&, const ncOutline_t&, const ncContourSettings_t&,
                                            std::vector<Vector_c>* cornerHoles);
std::string NcContourBlock(const std::vector<ncContourPoint_t>&, const ncFace_t&, bool isOuter, bool roundsY);  // empty without points
