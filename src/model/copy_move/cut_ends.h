#pragma once

// Fittings and cuts that the user has made stay where they are when an end of their part moves by itself. The part may then look as if
// nothing had happened, or lose what it was to get: the status line tells it.

#include <map>
#include <vector>

#include "geometry/plain.h"
#include "plana/selection.h"

class cmdCutEnds_c {
public:
    explicit cmdCutEnds_c(const drSelection_t& moving);  // made before they move
    void Tell() const;                                   // when they have

private:
    std::map<int, std::vector<Vector_c>> axes;  // of the parts, as they were
};
