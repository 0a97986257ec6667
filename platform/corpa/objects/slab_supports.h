#pragma once

// What carries a floor holds the bars over it: walls, beams and columns below it, or else what stands on it.

#include <optional>
#include <utility>
#include <vector>

#include "corpa/objects/laid_out.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/records/rebar.h"

namespace model::objects {

// At an edge of their slab, or of an opening that they trim, bars stay. Elsewhere each end goes with the wall, beam or column over which it
// lies, or else with the one across which they were laid, if they end not far from that on both sides. Links around a column, as those
// against punching, go with it as a whole, on whichever side of it they stand.
class SlabSupports_c {
public:
    SlabSupports_c(const db_rebar_s&, const Change_s& own, const std::vector<Change_s>& supports, const MovedLines_c&,
                   const std::vector<Change_s>& trimmed, bool haveTrimmedChanged);

    Vector_c Take(const Vector_c& from, Vector_c to) const;
    bool AreLinksAtColumn() const { return !withColumn.empty(); }

private:
    struct Way_s {
        Vector_c direction;
        std::optional<double> acrossIt;  // with what all bars lie across
        bool isOnePiece;                 // bent bars keep their legs
    };

    void goWithColumn(const db_rebar_s&);
    bool isAtEdge(const Vector_c& p, const Vector_c& direction) const { return isAtOpening(p, direction) || isBesideFace(p, direction); }
    bool isAtOpening(const Vector_c&, const Vector_c& direction) const;
    bool isBesideFace(const Vector_c&, const Vector_c& direction) const;  // of the slab

    const Change_s& own;
    const Shape_s& slab;
    const std::vector<Change_s>&supports, &trimmed;
    const MovedLines_c& lines;
    bool haveTrimmedChanged;
    Vector_c centre;
    std::vector<Way_s> ways;
    std::vector<std::pair<Vector_c, double>> withColumn;  // so far in each direction
};

// One that its bars reach, and beside which their row ends not far on both sides, as that of the bars over a column.
bool IsRowOverOne(const db_rebar_s&, const std::vector<Change_s>& supports);

}  // namespace model::objects
