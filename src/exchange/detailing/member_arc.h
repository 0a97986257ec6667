#pragma once

#include "exchange/detailing/member_line.h"

struct pmlArc_s {
    Vector_c start, end, centre, normal;  // it runs from the start to the end as a right-handed screw turns
    double sweep = 0;                     // degrees, at most 180
};
// Of a curved part, between the ends that its fittings leave. False: it has none.
bool pml_member_arc(const db_part_s&, const std::array<Vector_c, 2>& ends, const pmlCuts_s&, pmlArc_s&);

struct qzArc_s {
    Vector_c centre, start, axis;  // about which it turns to the left
    double sweep = 0;              // radians

    Vector_c At(double angle) const;
};
// As qzFindCutEnds, for a part along this arc: radians from its ends.
std::array<double, 2> qzFindArcSetbacks(int part, const qzArc_s&);
