#pragma once

// Where new primitives go. For the kit's own sources only.

#include "lineara/content.h"

namespace lineara {

struct Pen_s {
    Point_s at;
    Look_s look;
    bool exclusiveOr = false;
    int exclusiveOrColour = 1;
};
Pen_s& Pen();

bool IsUsable(double);  // neither not-a-number nor beyond 1e11

// Puts a primitive into the open segment, or into the overlay. The first `places` points are world coordinates and become the group's, the
// others stay as they are: lengths among them are divided by the scale before. Answers 0, or 1 for numbers that are refused.
int Draw(Kind_e, const Look_s&, std::span<Point_s> points, size_t places, const char* text = nullptr);  // changes the points
int Draw(Kind_e, const Look_s&, std::vector<Point_s> points, size_t places, const char* text = nullptr);
Point_s GroupScale();  // of what is drawn into

}  // namespace lineara
