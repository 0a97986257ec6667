#pragma once

// Places of model objects to which dimensions and marks are tied. For the library's own sources.

#include <optional>
#include <string>
#include <vector>

#include "corpa/records/part.h"
#include "plana/records.h"

namespace drawings {

enum FeatureWord_e {  // below 0: places.h
    LOWER_EDGE = 5,   // of the object's box, beside the other point of the dimension; no feature that can be picked
    UPPER_EDGE = 6,
    WORK_START = 7,  // ends of the part's reference line
    WORK_END = 8,
    CENTRE = 9,
    MIDDLE_LINE = 10,  // of the object's box, beside the other point as its edges
    FIRST_PLATE_CORNER = 11,
    GRID_LOW = 901,  // where the line of a grid's plane enters the view, on the left or below
    GRID_HIGH = 902,
    GONE_LINE = 903,    // of the grid, with object 0: the model has it no more, and the chain gets mended
    PIECE_START = 904,  // ends of what the view shows of the part's reference line
    PIECE_END = 905,
    BODY_START = 906,  // the same ends, on the face or in the middle of a part that is placed with an offset from its line
    BODY_END = 907,
    // Corners 1 to 4 of a box that turns with the part
    TURNED_CORNER = 911,
    ARC_CENTRE = 916,  // of the line of a curved part
    ARC_CUT = 919,     // where the plane of the view crosses that line
    FIRST_BOLT = 1001,
    FIRST_CUT_CORNER = 10000,
};
constexpr int cornersOfACut = 1000;  // at most: so far apart are the words of two cuts

struct Feature_s {
    int object = 0;  // of the model
    // Corners of the object's box in the view 1 to 4, counter-clockwise from the lower left; else FeatureWord_e.
    int word = 0;
    Vector_c point;  // in the system of the view
};
std::vector<Feature_s> featuresOf(int object, const drView_s&);
std::optional<Vector_c> featureAt(int object, int word, const drView_s&);
std::vector<Feature_s> featuresIn(const drView_s&);  // of all that the view shows, with the holes in its parts
// The same. Where none of them lies at one of the places, also rims of holes, corners of parts that lie askew, ends of long faces, and in
// plans corners of cuts: they take the solids of the parts that are there.
std::vector<Feature_s> featuresAt(const drView_s&, const std::vector<Vector_c>& places);
std::vector<int> partsAt(const std::vector<Feature_s>&, const Vector_c& p, double radius = 0);  // whose boxes the circle around it meets
Feature_s nearestOf(const std::vector<Feature_s>&, const Vector_c& p, double tolerance = 0.5);  // object 0: none
Feature_s pickedOf(const std::vector<Feature_s>&, const Vector_c& p, const drView_s&);  // the same: in plans a corner turns with its part
// The same, to measure from it. In plans a crossing of grid lines is no place of a part that shows nothing there: object 0, it follows
// these
Feature_s measuredOf(const std::vector<Feature_s>&, const Vector_c& p, const drView_s&);
// For a level or upright dimension: where lines cross, at which no part has a place, it is one beside them that lies as far along it.
// Object 0: p itself, which a line of the grid takes along
Feature_s measuredAlong(const Vector_c& along, const std::vector<Feature_s>&, const Vector_c& p, const drView_s&);

struct GridPlace_s {  // a plane of the grid, across an axis of the view
    int plane = 0;
    double at = 0;
    bool isLevel = false;  // it lies level in the model
};
constexpr double gridReach = 1000;  // from a grid line that is farther away nobody measures
std::vector<GridPlace_s> gridPlaces(const drCoordinateSystem_s&, double Vector_c::*axis);
const GridPlace_s* nearestOf(const std::vector<GridPlace_s>&, double at);  // null: none is in reach
// To and between the lines from which an object is measured along the axis
std::string gridDistances(const drCoordinateSystem_s&, const drBox_s&, double Vector_c::*axis);

// A cambered beam is cut and drilled while it is straight, and so it is drawn. Joined to the mode of solids: 0 for all others
unsigned straightened(int object);
Vector_c normalOfOutline(const std::vector<db_corner_s>&);                     // of length 1; null: it has no area
bool extentIn(const drCoordinateSystem_s&, int object, geometry::Extrema_c&);  // of its solid; false: it has none
bool extentIn(const drView_s&, int object, geometry::Extrema_c&);              // as the view shows it
// On a side of the view, beyond which the object goes on. With two points: on the same side
bool isCutOffAt(const drView_s&, int object, const Vector_c& a, const Vector_c& b);

}  // namespace drawings
