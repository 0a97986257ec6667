#pragma once

// Rafters, chords and girders that get steeper or flatter with the lines of a grid, and what turns with them: purlins that lie on them,
// bracing in the plane of the roof.

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "corpa/objects/place.h"
#include "corpa/objects/stairs.h"
#include "geometry/vector_math.h"

namespace model::objects {

// A member that has got another slope, as it was and as it is.
struct Slope_s {
    Vector_c a, b, newA, newB;
    Vector_c x = geometry::Normalised(b - a), newX = geometry::Normalised(newB - newA),
             n = geometry::Cross(x, newX);  // it has turned about the last
    int id = 0;
    double height = 0, turn = std::asin(std::min(1.0, geometry::Length(n)));
    bool isBracing = false;   // which at most carries what lies on top of it
    bool isWeb = false;       // of a truss: at its nodes the chords carry
    bool isOfBridge = false;  // in several lengths, from one house to another
    Vector_c middle = {};     // of its section, from the line along which it was drawn
};

Vector_c MiddleOfSection(const PartAxes_s&);                  // from the line along which it was drawn
bool IsStraightPart(const Reach_s&, PartAxes_s&);             // as it lies now
std::optional<Slope_s> SlopeOfTurned(const Reach_s& before);  // none: as steep as it was
// Rafters and chords that stay as steep: what moves along them rises all the same.
std::vector<Slope_s> OtherSlopes(const std::vector<Slope_s>& known, const std::vector<Reach_s>& before, const Vector_c& direction,
                                 const Stairs_c&);
// From one grid to another beams slope, at least until both are as high. What lies on them goes along, whichever grid it belongs to.
std::vector<Reach_s> CarriedByOthers(const std::vector<Slope_s>&, const std::unordered_map<int, const Reach_s*>& known, bool hasOthers);
// Answers those that lie on them. `stands`: goes its own way though it is there.
std::unordered_set<int> TurnWithSlopes(const std::vector<Slope_s>&, const std::vector<Reach_s>& before,
                                       const std::unordered_set<int>& moving,
                                       const std::function<bool(const Reach_s&, const Slope_s&)>& stands);
// Bracing that lies flat in a roof turns with it, or its gussets would stand askew on the rafters.
void TurnBracing(const std::vector<Slope_s>& rafters, const std::vector<Reach_s>& before, const std::unordered_set<int>& moving);

}  // namespace model::objects
