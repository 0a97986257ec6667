#pragma once

// Bars that get their camber or twist after they have been cut and drilled. What lies at such a bar goes with it, each piece as a whole.

#include "geometry/plain.h"
#include "voluma/builder.h"
#include "voluma/sweep.h"

namespace solids {

class Bow_c {
public:
    explicit Bow_c(const Body_s&);
    explicit operator bool() const { return rise != 0 || twist[0] != 0 || twist[1] != 0; }
    const Vector_c& Along() const { return frame.x; }
    double PlaceOf(const Vector_c& p) const;                      // along the bar, within its ends
    geoMatrix4x3_t ToStraight(double from, double to) const;      // for a piece that reaches from one place to another
    geoMatrix4x3_t ToStraight(const geometry::Extrema_c&) const;  // the same, by its box

private:
    double RiseAt(double place) const;

    Vector_c start, up;  // up: the way of the camber
    Frame_s frame;
    double length = 0, rise = 0, twist[2] = {};
};

// With its cuts, where they are made. False, and the body as it was, when it is straight already.
bool Straighten(Body_s&);

}  // namespace solids
