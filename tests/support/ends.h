#pragma once

#include <cmath>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"

// Where beams and columns begin and end along one axis, in the order in which they were drawn
inline std::vector<int> Ends(double Vector_c::*axis, const Ids_t& parts = productmodel::Structural().ObjectIds(DB_PART)) {
    std::vector<int> ends;
    for (const int id : parts) {
        const std::vector<Vector_c> line = models().GetAxisPoints(id);
        for (const Vector_c& p : {line.front(), line.back()}) ends.push_back(int(std::lround(p.*axis)));
    }
    return ends;
}
