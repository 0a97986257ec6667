#pragma once

// Where nothing else tells two members apart, their sections and places do: in whatever order they were drawn and picked, the same steel
// gets the same connections.

#include <compare>

#include "corpa/objects/place.h"

namespace model::objects {

// Columns come first, then what is deep; low posts last. Of equally deep ones those that carry bolts and plates well, then the longer
// ones: so both edges of a platform carry what lies between them. Then the one on the left, in front or below.
struct Order_s {
    bool isBeam = true;
    double lowness = 0;
    int kind = 0;
    double narrowness = 0, shortness = 0, direction = 0, x = 0, y = 0, z = 0;
    int part = 0;
    auto operator<=>(const Order_s&) const = default;
};
Order_s OrderOf(int part, const PartAxes_s&);

void PutInOrder(Ids_t& parts);  // what is no member comes last
int FirstInOrder(Ids_t parts);  // 0: there is none

}  // namespace model::objects
