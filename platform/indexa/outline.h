#pragma once

// Cross sections as outlines: from the formulas of a family to points, from corner chamfers to chords. For the catalog's own sources.

#include <string>
#include <vector>

#include "expression/expression.h"
#include "indexa/catalogs.h"

namespace catalogs {

// The formulas of a section ("indexa/families.inc" tells their form), parsed once.
class Shape_c {
public:
    Shape_c() = default;
    Shape_c(const std::string& definitions, const std::string& loops);  // throws std::invalid_argument
    // The outline for these symbols: closed, counter-clockwise, holes clockwise, rounded corners as chamfers, in the formulas' own system.
    // Empty when the values make no section.
    Outlines_t Evaluate(expression::Names_i& symbols) const;
    bool HasRoomForWalls(expression::Names_i& symbols) const;  // false: they stand in each other, as two flanges of 140 in a height of 260

private:
    Outlines_t LoopsFor(expression::Names_i& symbols) const;  // as the formulas have them
    struct Corner_s {
        expression::Expression_c y, z;
        std::optional<expression::Expression_c> radius;
    };
    struct Loop_s {
        enum { Corners, Strip, Ellipse } kind = Corners;
        std::vector<expression::Expression_c> sizes;
        std::vector<Corner_s> corners;
    };
    std::vector<std::pair<std::string, expression::Expression_c>> definitions;
    std::vector<Loop_s> loops;
};

// The same outline without chamfers: curves become chords that stay within `tolerance`, with at least `circle` of them to a full turn.
Outlines_t WithoutChamfers(const Outlines_t&, double tolerance, int circle = 8);

// Removes doubled points and points on a straight line, turns the loops the right way round. False when no area is left or a loop crosses
// itself.
bool CleanOutline(Outlines_t&);

struct AreaValues_s {  // what ComputeSectionValues finds first, for callers who need no more
    double area = 0, perimeter = 0;
};
AreaValues_s ComputeArea(const Outlines_t&);

geometry::Extrema_c OutlineBox(const Outlines_t&);  // of one with points
void CentreOutline(Outlines_t&);                    // the middle of the extents becomes the origin

}  // namespace catalogs
