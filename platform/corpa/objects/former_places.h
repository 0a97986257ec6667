#pragma once

// Who types the old bays or levels back into a grid gets his old building back: parts that nobody has touched since go where they were.

#include <vector>

#include "corpa/objects/stairs.h"
#include "corpa/objects/touching.h"

namespace model::objects {

struct TypedLines_s {
    int grid = 0, axis = 0;
    std::vector<double> then, now;  // where its lines along this axis are; none: moved by hand
};

void GoBackWithLines(Ways_t&, const std::vector<Reach_s>& all,
                     const TypedLines_s&);  // to where they stood when the lines were there before
void NotePlaces(const std::vector<Reach_s>& all, const TypedLines_s&, bool areNow);

}  // namespace model::objects
