#pragma once

// Brackets that hang at the side of a sloping member go up or down as it does there when a grid gives it another slope, and so do the seats
// or planks on them: the steps of a stand stay even, and its brackets alike.

#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "corpa/objects/stairs.h"
#include "corpa/objects/touching.h"

namespace model::objects {

class BracketsOnSlopes_c {  // found while all stands as it was
public:
    BracketsOnSlopes_c(const std::vector<Reach_s>& all, const Stairs_c&);
    Ids_t Parts() const;                                        // with what lies on the brackets
    void KeepSizes(Ways_t&) const;                              // a seat angle gets no longer in a wider bay
    void GoAlong(const std::unordered_set<int>& moving) const;  // once all else has moved

private:
    struct Line_s {
        Vector_c from, to;
        double depth = 0;
        double ShareAt(const Vector_c&) const;
        double HeightAt(const Vector_c&) const;  // beyond its ends as there
        bool IsBehindEnd(const std::vector<Vector_c>& points) const;
    };
    struct Bracket_s {
        const Reach_s* own = nullptr;
        const Reach_s* carrier = nullptr;
        Line_s line{};    // of that, along the middle of its section
        Vector_c at{};    // where it is held
        Ids_t carried{};  // by it, and by these
    };
    static std::optional<Line_s> lineOf(const Reach_s&);
    std::optional<Bracket_s> bracketOn(const Reach_s& carrier, int id) const;
    Ids_t carriedBy(int bracket, int carrier) const;

    const Stairs_c& stairs;
    std::unordered_map<int, const Reach_s*> reaches;
    std::vector<Bracket_s> brackets;
};

}  // namespace model::objects
