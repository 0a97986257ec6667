#pragma once

// What placements do to each other and to boxes.

#include "geometry/vector_math.h"

namespace geometry {

inline geoMatrix4x3_t After(const geoMatrix4x3_t& second, const geoMatrix4x3_t& first) {
    geoMatrix4x3_t m;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
            m.r[i][j] = second.r[i][0] * first.r[0][j] + second.r[i][1] * first.r[1][j] + second.r[i][2] * first.r[2][j];
    m.t = TransformPoint(second, first.t);
    return m;
}

inline geoMatrix4x3_t Inverse(const geoMatrix4x3_t& m) {  // of a system with perpendicular unit axes
    geoMatrix4x3_t back;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) back.r[i][j] = m.r[j][i];
    back.t = -TransformDirection(back, m.t);
    return back;
}

// The box around all eight corners in their new places; those given may be any two opposite ones.
inline Extrema_c TransformBox(const geoMatrix4x3_t& m, const Extrema_c& box) {
    Extrema_c result;
    for (int corner = 0; corner < 8; ++corner)
        result.Add(TransformPoint(
            m, {corner & 1 ? box.max.x : box.min.x, corner & 2 ? box.max.y : box.min.y, corner & 4 ? box.max.z : box.min.z}));
    return result;
}

}  // namespace geometry
