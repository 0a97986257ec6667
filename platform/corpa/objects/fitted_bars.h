#pragma once

// When concrete gets another size or place, its bars follow it, its openings, and the other concrete into which they reach.

#include <vector>

#include "corpa/objects/bars_at_openings.h"
#include "corpa/objects/laid_out.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/objects/sloping_faces.h"
#include "corpa/store/store.h"

namespace model::objects {

struct Around_s {  // a part with bars
    std::vector<Change_s> castWithIt{}, openings{}, supports{};
    Cages_t cages{};
    MovedLines_c lines{};
    std::vector<SlopeChange_s> slopes{};
};

int AdaptivityOf(const store::Object_s&);
void FitBars(int bars, const Change_s& own, const Around_s& = {});

}  // namespace model::objects
