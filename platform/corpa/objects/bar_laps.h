#pragma once

#include <vector>

#include "corpa/objects/bars_at_openings.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/records/object.h"

namespace model::objects {

// Two bars in one part that run past each other's end hold each other there, and so do those that are spliced: their lap stays as long.
// Where one row of bars begins beside another one, it goes on doing so. Rows that lap stay beside each other, also where only one of them
// gets wider with an opening. A row over a column stays there, though one beside an opening begins where it does or ends.
class Laps_c {
public:
    Laps_c(const Ids_t& bars, const Shapes_t& part, const std::vector<Change_s>& openings, const std::vector<Change_s>& supports,
           const Cages_t&);
    void Keep() const;  // the end that has moved less leads, a row of shorter bars, and the wider one of two rows that lap

    enum Place_e { FIRST, LAST, FIRST_OF_ROW, LAST_OF_ROW };
    struct End_s {
        int bar = 0;
        Place_e place = FIRST;
        Vector_c at, out;
        double length = 0;     // of its leg, or of the row
        Vector_c across = {};  // along the bars of a row, or along the row of a bar

        bool IsOfRow() const { return place == FIRST_OF_ROW || place == LAST_OF_ROW; }
    };
    struct Lap_s {
        End_s a, b;
        double length;
    };

private:
    std::vector<Lap_s> levels;  // of rows: where `a` ends, beside an opening, `b` does, too
    std::vector<Lap_s> laps;
};

}  // namespace model::objects
