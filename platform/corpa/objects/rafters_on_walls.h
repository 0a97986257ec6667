#pragma once

// Rafters that lie on walls or beams of concrete go on lying on their heads in another bay: these keep their height, and the rafters get
// steeper or flatter between them, with their eaves and the roof.

#include <functional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

class RaftersOnWalls_c {  // found while all stands as it was
public:
    RaftersOnWalls_c(const std::vector<Reach_s>& all, const Stairs_c&);
    using Drag_t = std::function<void(int, const std::function<Vector_c(const Vector_c&)>&)>;
    void Keep(const Drag_t&) const;  // once all stands in its new bay
    const std::unordered_set<int>& Carriers() const { return carriers; }

private:
    struct Bearing_s {
        int id = 0;  // of what carries it; 0: its own end
        Vector_c at;
        Vector_c first;  // point of that
    };
    struct Line_s {  // along which it slopes, seen from aside
        Vector_c a, b;
        double HeightAt(const Vector_c&) const;
        bool IsUnder(const std::vector<Vector_c>& roof) const;
    };
    struct Rafter_s {
        const Reach_s* own = nullptr;
        Bearing_s from, to;
        std::vector<const Reach_s*> roof;  // sheets and loads on it
    };
    void noteBearings(const Reach_s&, const std::unordered_map<int, const Reach_s*>& reaches);

    std::vector<Rafter_s> rafters;
    std::unordered_set<int> carriers;
};

}  // namespace model::objects
