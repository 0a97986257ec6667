#pragma once

// What stands in the ground beside a cellar or pit, on footings of its own or without any: a retaining wall, a basin, a channel. It goes
// with the level of the ground, however deep the cellar gets.

#include <unordered_map>
#include <vector>

#include "corpa/objects/grid_bays.h"
#include "corpa/records/object.h"
#include "geometry/plain.h"

namespace model::objects {

class InGround_c {
public:
    explicit InGround_c(const BayShift_c& levels);
    bool Has(int part);
    void Count(std::vector<bool>& levels) const;  // those that count for what it has

private:
    double footOf(int part) const;       // piles stand at their heads, however deep they reach, and floors where one walks on them
    bool isLow(int part) const;          // nearer to the cellar than to the ground
    bool isNearGround(int part) const;   // below it with its foot, and nearer to it than to the cellar
    Ids_t touchingFrom(int part) const;  // itself, and all near the ground that hangs together with it
    bool isOfCellar(int part) const;     // that carries or holds it, or lies below it
    bool reachesAcrossCellar(const geometry::Extrema_c&) const;

    std::vector<BayShift_c::Way_s> levels;
    size_t ground = 0;  // the level of the ground; 0: there is none below it
    std::unordered_map<int, bool> known;
};

}  // namespace model::objects
