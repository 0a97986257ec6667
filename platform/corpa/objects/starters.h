#pragma once

// Starters stand in the wall or column that is cast on their concrete, and lap with its bars. Each of their ends belongs to the concrete in
// which it lies: their lap above the floor stays as long, and beside a door of that wall they stand where it goes.

#include <array>
#include <optional>
#include <vector>

#include "corpa/objects/part_shapes.h"
#include "corpa/records/rebar.h"

namespace model::objects {

class Starters_c {
public:
    Starters_c(const db_rebar_s&, const Change_s& own, const std::vector<Change_s>& around);

    bool AreLaps() const { return areLaps; }  // false: they are no starters, or reinforce a whole storey and only go on into the next one
    Vector_c Take(size_t polygon, size_t point, const Vector_c& from, Vector_c to) const;

private:
    struct Stand_s {  // of the first or the last bar
        Vector_c along;
        std::optional<double> withEdge;  // how far that of an opening beside which it stands has gone
        std::optional<double> withSill;  // and that of an opening above it
    };

    void keepLap(const Vector_c& head, const Change_s& own, const Change_s& wall);
    static void findEdges(const Vector_c& head, const Change_s& wall, Stand_s&);

    bool areLaps = false;
    size_t shapes;
    std::array<Stand_s, 2> stands;
    double floor = 0;
    std::optional<double> raised;  // what lies above the floor
};

}  // namespace model::objects
