#pragma once

// Gutters in floors and niches in walls: from the front they look as openings do. For the library's own sources.

#include <vector>

#include "plana/making/features.h"
#include "plana/records.h"

namespace drawings {

struct Recess_s {
    int cut = 0;
    geometry::Extrema_c box;
    long Depth() const;
};
std::vector<Recess_s> recessesIn(const drView_s&);              // of the concrete of which it is a view
std::vector<Recess_s> recessesBesideSections(const drView_s&);  // through which none goes that would tell how deep they are
void tellDepths(const drView_s&, bool onlyNew);                 // of those, unless all recesses are equally deep

}  // namespace drawings
