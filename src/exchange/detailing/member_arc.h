#pragma once

#include "exchange/detailing/member_line.h"

// Where the plane through `at`, square to `outwards`, meets a circle; the nearer of two places. `at` lies in its plane.
bool qz_cut_circle(const Vector_c& centre, const Vector_c& normal, double radius, const Vector_c& at, const Vector_c& outwards,
                   Vector_c& out);

struct pmlArc_s {
    Vector_c start, end, centre, normal;  // it runs from the start to the end as a right-handed screw turns
    double sweep = 0;                     // degrees, at most 180
};
// Of a curved part, between the ends that its fittings leave. False: it has none.
bool pml_member_arc(const db_part_s&, const std::array<Vector_c, 2>& ends, const pmlCuts_s&, pmlArc_s&);
