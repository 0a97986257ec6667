#pragma once

// Where dimension lines go: which points, in which order, where the line and its text stand. The drawing library owns the dimension
// objects and their looks. All points lie in the plane z = 0; angles in radians.

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "geometry/plain.h"

namespace dimensioning {

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>);

// Indices of the points in order along the direction; of points nearer to each other than the tolerance the first one of `points` stays
// unless another lies closer to the line through the outermost ones.
std::vector<int> SortAlong(std::span<const Vector_c> points, const Vector_c& direction, double tolerance = 0.01);
std::vector<Vector_c> SortedAlong(std::span<const Vector_c> points, const Vector_c& direction);  // the points in that order

struct ChainValue_s {
    double value = 0;
    int count = 1;  // equal neighbours drawn as "count × value"
};
struct Chain_s {
    Vector_c direction{1, 0, 0};       // of the dimension line
    double level = 0;                  // of the line, along the direction turned left
    std::vector<Vector_c> points;      // measured points in order
    std::vector<Vector_c> feet;        // their places on the line
    std::vector<ChainValue_s> values;  // from point to point, or from the first point when running
    bool running = false;
};
struct Box2_s {
    double xmin = 0, ymin = 0, xmax = 0, ymax = 0;
};

// `distance`: of the line from the nearest point, to the left of the direction when positive. relative: from point to point; else running.
Chain_s MakeChain(std::span<const Vector_c> points, const Vector_c& direction, double distance, bool relative);
std::vector<Chain_s> Merge(std::vector<Chain_s>);  // parallel chains on one line become one; equal neighbours are grouped
// Puts the chains outside the four sides of the box, each on the side where it lies, short ones inside: the first `first` away, then
// `next`.
void Stack(std::vector<Chain_s>&, const Box2_s& object, double first, double next);

struct TextPlace_s {
    enum Place_e { Between = 0, OutsideLeft = 1, OutsideRight = 2, AboveWithLeader = 3 } place = Between;
    double offset = 0;  // of the text's middle from the first extension line
    bool arrowsOutside = false;
};
enum TextRule_e { TextFree = 0, TextAlwaysBetween = 1, TextOutsideLeft = 2, TextOutsideRight = 3, TextAbove = 4 };
TextPlace_s PlaceText(double length, double textWidth, double arrow, int rule);

}  // namespace dimensioning
