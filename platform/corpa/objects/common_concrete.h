#pragma once

// Starters go through two or three parts of concrete, such as a wall, the floor on it and the next wall. They keep as far from the faces of
// what these have in common as they were: so they stay covered in each of them, whichever moves or gets another thickness first. The bars
// of a floor or beam that are bent into the walls or columns at its ends do the same: each leg keeps to the faces around it, and what ends
// at the far face of its own part stays there.

#include <array>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "corpa/objects/part_shapes.h"
#include "corpa/records/rebar.h"

namespace model::objects {

// A wall's or column's own bars, which only go on into the next storey.
bool AreOfStorey(const std::vector<Vector_c>& bar, const geometry::Extrema_c& own);

class CommonConcrete_c {
public:
    CommonConcrete_c(const db_rebar_s&, const Change_s& own, const std::vector<Change_s>& around);

    bool IsKnown() const { return !uprights.empty(); }  // false: they are no starters
    // Where a handle goes. Along the row one stays beside an opening of its own part with which it has gone.
    Vector_c Take(size_t polygon, size_t point, Vector_c to, int adaptivity, const std::vector<Vector_c>& withOpening) const;

private:
    struct Stem_s {  // an upright leg of a bar
        Vector_c foot, head;
        std::vector<const Change_s*> holders = {};

        Vector_c Middle() const { return (foot + head) / 2; }
    };
    using Stems_t = std::array<Stem_s, 2>;  // of the first and the last bar
    struct Room_s {
        double low, high, newLow, newHigh;
    };
    struct Stand_s {                                                // of a leg, between the faces around it
        Shape_s axes, newAxes;                                      // of the thinnest concrete
        std::array<std::array<std::optional<Room_s>, 3>, 2> rooms;  // of the first and the last bar, by axis
        std::array<bool, 3> alongRow{};
        std::optional<Vector_c> outwards{};  // how far a single one goes in a round column
    };
    struct Upright_s {
        size_t leg;
        std::optional<Stand_s> stand;  // none: other concrete than that of the first one has room for it anywhere
    };

    using Holder_t = std::pair<const Change_s*, size_t>;  // with the leg of that part

    Stems_t stemsOf(size_t leg, const std::vector<Change_s>& around) const;
    std::set<Holder_t> thinAround(const Stems_t&) const;
    std::optional<Stand_s> standIn(const Stems_t&) const;
    std::optional<Room_s> roomIn(const Stem_s&, const Stand_s&, size_t axis) const;
    const Upright_s& uprightAt(size_t polygon, size_t point) const;
    bool endsAtOwnFace(const Vector_c& end, const Vector_c& upright, const Vector_c& direction) const;

    const db_rebar_s& bars;
    const Change_s& own;
    size_t shapes;
    std::vector<Upright_s> uprights;  // that which tells where the row stands comes first
};

// Starters that an operation leaves with less concrete around them, as where only one of two walls goes away.
void NoteConcreteAround(int bars, const Change_s& own, const std::vector<Change_s>& around);  // before they follow. The first time counts
void ForgetConcreteAround();                                                                  // of another model
struct Bared_s {
    std::set<int> bared, leftFace;  // or stand farther inside a wall or column, where they don't lap with its bars
};
Bared_s TakeBared();  // since then. Forgets what was noted

}  // namespace model::objects
