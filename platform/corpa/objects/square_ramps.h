#pragma once

// Trusses and ramps with posts that stand square to them. In another bay they get longer just as level ones do: they lie level while the
// rules look at them. Where one end goes higher, they turn as a whole.

#include <cmath>
#include <functional>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "corpa/objects/stairs.h"
#include "corpa/objects/trial_places.h"
#include "geometry/vector_math.h"

namespace model::objects {

class SquareRamps_c {
public:
    SquareRamps_c(std::vector<Reach_s>& all, const Vector_c& direction, const std::unordered_set<int>& moving);

    const std::unordered_set<int>& Parts() const { return taken; }
    void Raise(const std::function<std::vector<double>(const Reach_s&)>& waysOf);  // the rules have looked; of each point
    using Drag_t = std::function<void(int id, const std::function<Vector_c(const Vector_c&)>& placeOf)>;
    void Place(const Drag_t&) const;  // once all has gone along the grid

private:
    struct Slope_s {
        Vector_c low, high;
        Vector_c run = geometry::Normalised({high.x - low.x, high.y - low.y, 0}), along = geometry::Normalised(high - low);
        Vector_c across = geometry::Cross({0, 0, 1}, run), up = geometry::Cross(along, across);

        Vector_c Of(const Vector_c& p) const;  // how far along the run, aside and above
        Vector_c At(const Vector_c& own) const;
        Vector_c Levelled(const Vector_c& way) const;
    };
    struct Part_s {
        Reach_s* reach;
        std::vector<Vector_c> before, after;
        Vector_c shift;        // in which they go as a whole
        bool isWhole = false;  // and as steep as the ramp
    };
    struct Ramp_s {
        Slope_s was, is;
        std::vector<Part_s> parts;
    };
    using Reaches_t = std::unordered_map<int, Reach_s*>;
    std::vector<Reach_s*> carriedBy(const Slope_s&, const Reach_s& chord, const Reaches_t&) const;
    void layLevel();
    static bool staysAsLong(const Part_s&, const Slope_s&);
    void setReach(Reach_s&, const std::vector<Vector_c>& points) const;

    bool isUpright() const { return std::abs(direction.z) > 0.99; }

    const Vector_c direction;
    std::vector<Ramp_s> ramps;
    std::unordered_set<int> taken;
    std::optional<TrialPlaces_c> level;
};

}  // namespace model::objects
