#pragma once

// Members in several lengths, end to end, as the chords of a gallery are: where a grid takes their ends different ways, they get steeper or
// flatter as one in a single length does.

#include <functional>
#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

class SplicedMembers_c {  // found while all stands as it was
public:
    SplicedMembers_c(const std::vector<Reach_s>& all, const Vector_c& direction, const Stairs_c&);
    using Drag_t = std::function<void(int, const std::function<Vector_c(const Vector_c&)>&)>;
    // Once their ends are in their new places. Answers those whose splices were not in line with these.
    std::vector<const Reach_s*> Straighten(const Drag_t&) const;

private:
    struct End_s {
        const Reach_s* own = nullptr;
        size_t which = 0;
    };
    struct Row_s {
        std::vector<const Reach_s*> lengths;
        End_s from, to;
        Vector_c along;  // so that splices keep their places in plan, of steep ones their heights
    };
    std::vector<Row_s> rows;
};

}  // namespace model::objects
