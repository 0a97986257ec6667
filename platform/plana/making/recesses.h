#pragma once

// Gutters in floors, niches in walls, pockets in steel, and windows in one wall of a tube: from the front they look as openings do. For the
// library's own sources.

#include <vector>

#include "plana/making/shapes.h"
#include "plana/records.h"

namespace drawings {

struct Recess_s {
    int cut = 0;
    geometry::Extrema_c box;
    long Depth() const;
};
std::vector<Recess_s> recessesIn(const drView_s&);              // of the concrete of which it is a view
std::vector<Recess_s> recessesBesideSections(const drView_s&);  // through which none goes that would tell how deep they are
// Of those, unless all recesses are equally deep; of pockets; and through which walls of a tube a window goes
void tellDepths(const drView_s&, bool onlyNew);
// A pocket in steel or a window in one wall of a tube, in the system of the front view. `main`: where the part is
bool isSeenFromBehind(int part, const Cut_s&, const geometry::Extrema_c& main);

}  // namespace drawings
