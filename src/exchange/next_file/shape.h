#pragma once

// A part as a file can tell it. Two with the same content are equal, in whichever order their corners come.

#include <string>
#include <vector>

#include "exchange/next_file/lines.h"

namespace next_file {

struct Shape_s {
    static constexpr size_t hashLength = 16;
    std::string untold, profile, material;    // empty ones among these
    std::vector<Vector_c> body;               // its corners, without cuts; of round ones the ends of their axis
    std::vector<std::vector<Vector_c>> cuts;  // holes, notches and fitted ends that no connection has made
    std::vector<Vector_c> ends;               // as it is cut by anything

    bool EndsAs(const Shape_s& other) const { return !ends.empty() && areAtSamePlaces(ends, other.ends); }
    std::string Content(bool withProfile = true) const;  // the same for equal parts
};
Shape_s shapeOf(int part, const std::string& untold);
std::string bodyOf(Shape_s, bool withProfile = true);        // its content without cuts: files tell the holes of its bolts as such
std::string contentBehind(int earlier, const Shape_s& now);  // the user's own is as its file has it, but for ends that its connections cut

}  // namespace next_file
