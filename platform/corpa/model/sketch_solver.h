#pragma once

// The equations of a cross-section sketch. Only for the sources of this folder.

#include <map>
#include <string>
#include <utility>

#include "corpa/records/sketch.h"
#include "indexa/catalogs.h"

namespace model {

// By identifier. Points of the items: line start, end; arc start, end, a point between; circle centre, a point on it; position line one
// point. A fixed constraint holds the places, a chamfer {10 bevel or 20 rounding, size, second size} as its point.
// Handles: 0 start, 1 end, 2 centre of arcs and circles. An angle of three handles is between its legs: the first two tell the end that
// lies at the vertex. One of two, as older models have, is between the directions in which the lines were drawn.
using SketchItems_t = std::map<int, db_sketch_item_s>;

SketchItems_t sketchItemsInWork(int sketch);

bool isSketchGeometry(int kind);
bool isSketchDimension(int kind);
Vector_c sketchHandle(const db_sketch_item_s&, int handle);
bool isSketchItemSound(const db_sketch_item_s&, const SketchItems_t&);  // has all points, or items of the right kinds
double measuredValue(const db_sketch_item_s& dimension, const SketchItems_t&);
std::pair<Vector_c, Vector_c> sketchEnds(const db_sketch_item_s& constraint, const SketchItems_t&);  // the two points that it is about
Vector_c sketchLeg(const db_sketch_item_s& angle, size_t leg, const SketchItems_t&);                 // 0 or 1: away from its vertex

// Formulas of the dimensions become values; `given` comes before what stands in the sketch. False: a circle of formulas.
bool evaluateDimensions(SketchItems_t&, const std::map<std::string, double>& given);

// Moves the points until all constraints hold, as little as possible, and `held` least. False: the constraints contradict each other, and
// nothing has moved.
bool solveSketch(SketchItems_t&, int held = 0);

// What is closed, the outer contour first; the crossing of the position lines is the origin. `outer`: an item of that contour.
::catalogs::Outlines_t sketchOutlines(const SketchItems_t&, int* outer = nullptr);
bool areSketchHolesInside(const SketchItems_t&);  // and apart from each other

void offerSketches();                               // stored ones, to the catalogs: as cross sections of profiles
void openCatalogs(const std::string& modelFolder);  // with the stored sketches as profiles

}  // namespace model
