#pragma once

#include <vector>

#include "corpa/objects/part_shapes.h"
#include "corpa/records/object.h"

namespace model::objects {

// Sheets of mesh that lap go on doing so where their slab or wall gets longer: a strip without mesh comes at its edge, and none between
// them.
class SheetLaps_c {
public:
    explicit SheetLaps_c(const Ids_t& bars);  // of one part, as they were
    void Keep(const Shapes_t& part) const;    // the one that has moved less leads

private:
    struct Sheet_s {
        int id = 0;
        std::vector<Vector_c> outline;
        bool isWhole = false;  // ordered in its size

        double End(const Vector_c& way) const;  // the farthest one
    };
    struct Lap_s {
        size_t sheet, next;
        Vector_c way;  // to the next one
    };
    static Sheet_s sheetOf(int mesh);
    std::vector<Sheet_s> sheets;
    std::vector<Lap_s> laps;
};

}  // namespace model::objects
