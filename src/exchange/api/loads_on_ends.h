#pragma once

// A file gives parts other ends: loads whose corners lie there go along, so that a longer cantilever has its snow up to its tip.

#include <array>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

class qzLoadsOnEnds_c {
public:
    qzLoadsOnEnds_c();    // as things stand now
    void Follow() const;  // where all ends that were at a corner have gone the same way

private:
    struct End_s {
        int point;
        Vector_c at;
    };
    struct Corner_s {
        int load;
        size_t place;
        Vector_c at;
        std::vector<End_s> ends;
    };
    std::vector<Corner_s> corners;
};
