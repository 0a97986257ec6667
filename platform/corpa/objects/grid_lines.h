#pragma once

// The lines of a grid, from its texts, and the planes that stand for them. A grid of the model has one plane object for each line.

#include <string>
#include <vector>

#include "corpa/records/grid.h"

struct GridLine_s {
    int number = 0;         // sub-object of the grid, from 1: x, then y, then z lines
    int axis = 0;           // 0 x 1 y 2 z: the axis on which its coordinate lies
    double coordinate = 0;  // in the grid's system
    std::string label;
    int plane = 0;  // object that stands for it; 0 none
    Vector_c a, b;  // drawn from a to b in the plane of the grid; z lines: along x
};

namespace model::objects {

std::vector<GridLine_s> LinesOf(const db_grid_s&);  // global; with the planes of a stored grid
std::vector<std::vector<GridLine_s>> AllGrids();    // of the model
struct GridCrossing_s {                             // labels of lines; none where the point is on no crossing
    std::string x, y;
};
GridCrossing_s CrossingAt(const std::vector<std::vector<GridLine_s>>& grids, const Vector_c&);  // seen from above
void MakePlanes(const db_grid_s&);                     // for the lines without one; planes of lines that are gone go too
void FollowPlane(const db_plane_s& before);            // a plane was moved: so is the coordinate in its grid's texts
int AxisOfPlane(const db_grid_s&, const db_plane_s&);  // on which its coordinate lies; -1: it is oblique to the grid
bool TakeLineOf(const db_plane_s&);                    // a new plane: its grid gets a line there. False: that line has a plane already
bool WithoutLine(db_grid_s&, const db_plane_s&);       // takes its coordinate and label out of the texts; false: not found

}  // namespace model::objects
