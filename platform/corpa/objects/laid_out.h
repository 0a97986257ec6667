#pragma once

// Along a wall, beam or footing bars are laid out by what they meet there: the end of other concrete into which they reach, an opening of
// it, a wall across it, or else the lines of the grid. They stay with that when their part gets longer or shorter somewhere else.

#include <optional>
#include <vector>

#include "corpa/objects/grid_bays.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/records/rebar.h"

namespace model::objects {

class MovedLines_c {  // of grids, since bars have followed the last time
public:
    void Note(const BayShift_c&, const Vector_c& direction);  // a level one
    // How far what stands there in a part goes with the nearest line. None: the part doesn't reach over such lines, or has kept its size.
    std::optional<double> WayOf(const Vector_c& place, const Vector_c& direction, const Shapes_t& before, const Shapes_t& now) const;

private:
    struct Lines_s {
        Vector_c direction;
        BayShift_c by;
    };
    std::vector<Lines_s> all;
};

class LaidOut_c {
public:
    // Starters know the faces of all concrete around them by themselves.
    LaidOut_c(const db_rebar_s&, const Change_s& own, const std::vector<Change_s>& around, const MovedLines_c&, bool areStarters);

    Vector_c Take(size_t polygon, size_t point, const Vector_c& from, Vector_c to, const std::vector<Vector_c>& withOpening) const;

private:
    struct Edge_s {
        double by = 0;
        bool isKept = false;  // otherwise
    };
    std::optional<Edge_s> edgeAt(const std::vector<Vector_c>& bar, double low, double high, double reach) const;
    std::optional<double> wayBetween(double low, double high) const;

    const db_rebar_s& bars;
    const Change_s& own;
    std::vector<const Change_s*> reached;
    const MovedLines_c& lines;
    bool areStarters;
    std::vector<Vector_c> last;  // bar of the row
    Shape_s axes;                // along x
    bool isKnown = false;
};

}  // namespace model::objects
