#pragma once

// What is taken in a view that gets one chain of dimensions after the other. For the library's own sources.

#include <map>
#include <vector>

#include "plana/making/making.h"
#include "plana/view_map.h"

namespace drawings {

// A new chain draws its extension lines through those nearer to the parts, whose figures may step aside: only these are looked at again.
// Nothing but dimensions may come, go or change while it is in use, and those that are there only go.
class ChainTexts_c {
public:
    explicit ChainTexts_c(const drView_s& view) : view(view), map(view) {}
    std::vector<Rect_s> Taken(drCover_e from);  // as takenIn
    void IgnoreMarks() { withMarks = false; }

private:
    struct Dimension_s {  // on paper
        bool isStraight = false, crosses = false;
        Vector_c direction, across, reference;
        double distance = 0, from = 0, to = 0;  // between these another line moves its figure
        std::vector<Vector_c> points;
        std::vector<Rect_s> texts;
    };
    using Chain_t = std::vector<Dimension_s>;
    Chain_t Read(const std::vector<int>& members) const;
    static bool Moves(const Chain_t& other, const Chain_t& own, bool isGone);
    void Follow();

    const drView_s view;
    const ViewMap_c map;
    bool withMarks = true;
    std::map<drCover_e, std::vector<Rect_s>> others;
    std::map<int, Chain_t> chains;  // by set, or by the dimension that has none
};

}  // namespace drawings
