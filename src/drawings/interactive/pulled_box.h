#pragma once

#include <algorithm>
#include <cmath>

#include "geometry/plain.h"

// Two opposite corners of a box that is being pulled. They may pass each other, while the object answers them sorted.
struct drPulledBox_s {
    Vector_c a, b;

    void Follow(const Vector_c& low, const Vector_c& high) {  // where the object stands now
        const double differences[] = {std::min(a.x, b.x) - low.x, std::min(a.y, b.y) - low.y, std::max(a.x, b.x) - high.x,
                                      std::max(a.y, b.y) - high.y};
        if (std::ranges::any_of(differences, [](double d) { return std::abs(d) > 1e-6; })) {
            a = low;
            b = high;
        }
    }
};
