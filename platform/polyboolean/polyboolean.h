#pragma once

// Union, intersection and difference of plane areas with holes, on a grid of integers. The caller scales its coordinates onto the grid:
// a coordinate must lie above -524288 and below 524287.

#include <cstdint>
#include <memory>
#include <vector>

namespace polyboolean {

struct GridPoint_s {
    int32_t x, y;
    friend bool operator==(const GridPoint_s&, const GridPoint_s&) = default;
};

struct Contour_s {  // box and orientation hold only while `prepared` is set
    std::vector<GridPoint_s> points;
    int32_t left = 0, bottom = 0, right = 0, top = 0;
    bool counterClockwise = false;
    bool prepared = false;
};

struct Area_s {
    std::vector<std::unique_ptr<Contour_s>> contours;  // the outline, counter-clockwise; then the holes, clockwise
};

struct AreaRing_s {  // a null pointer is the empty ring
    std::vector<Area_s> areas;
};

void AppendVertex(Contour_s** contour, GridPoint_s);  // makes the contour with its first vertex
bool PrepareContour(Contour_s*);                      // drops doubled points and spikes; false when no area is left
void InvertContour(Contour_s*);

// Takes the contour over, also when it throws. Counter-clockwise it becomes a new area, clockwise a hole of the smallest area that
// contains it; std::invalid_argument when there is none.
void IncludeContour(AreaRing_s** ring, Contour_s* contour);
void DeleteAreaRing(AreaRing_s** ring);  // frees it and nulls the pointer

// Operations: 0 union, 1 intersection, 2 difference a - b. Null operands are empty sets, and a null result is the empty one.
// Answers 0 done, 1 unknown operation, 2 a point outside the grid, 3 internal failure; *result is null unless it is 0.
int Boolean(const AreaRing_s* a, const AreaRing_s* b, AreaRing_s** result, int operation);

}  // namespace polyboolean
