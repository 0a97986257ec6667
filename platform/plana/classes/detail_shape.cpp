#include "plana/classes/detail_shape.h"

#include <cmath>

#include "geometry/vector_math.h"

void drReshape(drDetailMark_s& mark, int shape) {
    if (shape == 1 && mark.shape != 1) {
        const double half = geometry::Distance(mark.centre, mark.boundary) / std::sqrt(2.0);
        mark.boundary = mark.centre + Vector_c{half, half, 0};
    }
    mark.shape = shape;
}
