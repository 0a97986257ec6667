#pragma once

// Grids that lie askew in a plan, as that of a wing. What stands on them is set out by them: how far its corners lie from the lines of
// another grid helps nobody. For the library's own sources.

#include <vector>

#include "plana/records/view.h"

namespace drawings {

class TurnedGrids_c {
public:
    explicit TurnedGrids_c(const drView_s&);
    bool Hold(int part) const;

private:
    struct Line_s {
        Vector_c on, along;
    };
    const drView_s& view;
    std::vector<Line_s> turned, straight;
};

}  // namespace drawings
