#pragma once

// What the sketch in work looks like. Points are global; a sketch lies in the XY plane.

#include <string>
#include <vector>

#include "geometry/plain.h"

namespace model {

struct SketchFigure_s {
    int id = 0, kind = 0;  // SketchItem_e
    // Lines, arcs and circles: along them. Position lines: opposite corners of what they reach across. Lengths and radii: the ends of the
    // dimension line. Angles: the vertex, then a point on each leg, counter-clockwise.
    std::vector<Vector_c> points;
    std::vector<int> about;         // the items of a constraint or dimension
    std::vector<Vector_c> anchors;  // the two points of these that it ties or measures
    double value = 0;               // of a dimension; angles in degrees
    std::string text;
    bool isHidden = false, isAboutHidden = false;
    bool isChamfered = false;  // a chamfer takes one of its ends away
};

std::vector<SketchFigure_s> GetSketchFigures(int sketch, int only = 0);  // by identifier; only: just this item
std::vector<std::vector<Vector_c>> GetSketchOutlines(int sketch);        // of what is closed, with chamfers; each ends where it began
void OfferStoredSketches();                                              // to the profile catalog, and only them: after undo the two differ
bool IsProfileOfSketch(const std::string& profile, const std::string& sketch);  // "LIP200*75" of LIP
bool IsSketchOutlineLegal(int sketch);  // all of it is closed, nothing crosses, and there is one outer contour

}  // namespace model
