#pragma once

// What stands on the lines of another grid belongs to that one: it stays when the bays of this one get another size.

#include <array>
#include <cstddef>
#include <optional>
#include <set>
#include <vector>

#include "corpa/objects/grid_bays.h"
#include "corpa/objects/grid_lines.h"

namespace model::objects {

struct GridPlan_s {
    geoTransformation_t axes;
    std::array<std::vector<double>, 3> at;  // along these: its lines as seen from above, and its levels
};
GridPlan_s PlanOf(const db_grid_s&, const std::vector<GridLine_s>&);

class OtherGrids_c {
public:
    OtherGrids_c(int grid, const GridPlan_s& own);

    // Within another one, or with a magnetic one in it, what holds what tells more than the plan.
    const std::optional<std::set<int>>& Own() const { return ownParts; }  // none: the plan decides
    bool HaveWithin(int part) const { return ofInner.contains(part); }
    bool HoldAll(const std::vector<Vector_c>&, const GridPlan_s& own) const;  // also one that isn't magnetic

    bool StandOutside(const std::vector<Vector_c>&, const GridPlan_s& own) const;  // of all magnetic ones
    // Each grid has a vote for each of these points to which no other one is nearer: the own one first. With as many the earlier grid wins.
    using Votes_t = std::vector<ptrdiff_t>;
    void Vote(Votes_t&, const std::vector<Vector_c>&, const GridPlan_s& own) const;
    bool HasMost(const Votes_t&) const;
    struct Gaps_s {
        double own = geometry::Extrema_c::big, other = own;
    };
    void NoteGaps(Gaps_s&, const std::vector<Vector_c>&, const GridPlan_s& own) const;  // the least ones, in plan
    bool IsAlone() const { return magnetic.empty() && held[0].empty() && held[1].empty(); }

    bool Share(const std::vector<Vector_c>&, const GridPlan_s& own) const;  // where a line of the one crosses one of the other, askew

    // In another storey, what lies over two grids goes with the one on which most of it stands. Where that is neither, the first one whose
    // levels change takes it along, and the other one leaves it there. A beam may slope from the one to the other, if it isn't in one
    // piece.
    bool KeepLevelOf(const std::vector<Vector_c>&, bool isInOnePiece, const GridPlan_s& own, const BayShift_c&) const;

    // Where the own one takes a corner of this outline, by so much. On a line that leads on to the other one it stays on that line, too:
    // walls and edges go on running along their lines.
    Vector_c Place(const Vector_c&, const Vector_c& by, const std::vector<Vector_c>& outline, const GridPlan_s& own) const;

private:
    bool isBridge(const std::vector<Vector_c>&, const GridPlan_s& own) const;
    // A magnetic one does, nearer to its lines than to those of the own one.
    bool hold(const Vector_c& corner, const std::vector<Vector_c>& outline, const GridPlan_s& own) const;
    bool staysStraight(const Vector_c& corner, const Vector_c& by, const std::vector<Vector_c>& outline, const GridPlan_s& own) const;
    enum Side_e { Inner, Outer };
    void lookWithin(const GridPlan_s& inner, const std::vector<GridPlan_s>& around, Side_e own);
    bool isHeld(const Vector_c& corner, const Vector_c& by, const std::vector<Vector_c>& outline) const;

    std::vector<GridPlan_s> magnetic, others;
    std::optional<std::set<int>> ownParts;
    std::set<int> ofInner;
    struct Held_s {  // of what leads from the one within to the one around it
        std::vector<Vector_c> points;
        std::vector<bool> isHeld;
    };
    std::array<std::vector<Held_s>, 2> held;  // sideways, and in height
    std::vector<bool> areLater;               // the magnetic ones
};

}  // namespace model::objects
