#pragma once

// Grids that have been turned since a view was drawn: what is set out by their lines turns with them. For the library's own sources.

#include <vector>

#include "corpa/objects/grid_lines.h"
#include "geometry/vector_math.h"
#include "plana/records/view.h"

namespace drawings {

struct GridTurn_s {  // in the coordinates of a plan
    double angle = 0;
    Vector_c before, now;        // a point of the grid
    std::vector<Vector_c> ways;  // of its lines, before
    Vector_c Of(const Vector_c& way) const;
    Vector_c Place(const Vector_c& p) const { return now + Of(p - before); }
    bool Explains(const Vector_c& was, const Vector_c& is) const;  // the way from one thing to another
};

class GridTurns_c {
public:
    explicit GridTurns_c(const drView_s& plan);  // before its lines are drawn anew
    const std::vector<GridTurn_s>& All() const { return turns; }
    const GridTurn_s* Of(const Vector_c& way) const;  // null: no line that has turned ran that way, or one did that has not

private:
    std::vector<GridTurn_s> turns;
    std::vector<Vector_c> standing;  // ways of the lines of all others
};

// An elevation that no longer stands in its line of the grid turns with it, and with it what was cut out of it.
void turnWithLine(int view, const GridLine_s&);

}  // namespace drawings
