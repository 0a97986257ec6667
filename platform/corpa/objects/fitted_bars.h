#pragma once

// When concrete gets another size or place, its bars follow it, its openings, and the other concrete into which they reach.

#include <map>
#include <set>
#include <vector>

#include "corpa/objects/part_shapes.h"
#include "corpa/store/store.h"

namespace model::objects {

struct Around_s {  // a part with bars
    std::vector<Change_s> castWithIt{}, openings{}, supports{};
    std::map<int, std::set<size_t>> cages{};  // by bars: the openings to which they belong with their stirrups
};

int AdaptivityOf(const store::Object_s&);
void FitBars(int bars, const Change_s& own, const Around_s& = {});

}  // namespace model::objects
