#pragma once

// On which parts a load lies, and where these have gone.

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "corpa/objects/warmed_parts.h"
#include "geometry/geo_box_index.h"
#include "geometry/polygons.h"
#include "geometry/segments.h"

namespace model::objects {

using Points_t = std::vector<Vector_c>;

constexpr double Same = 1, AtCorner = 100, UnderLoad = 400;

inline Vector_c InPlan(const Vector_c& v) { return {v.x, v.y, 0}; }

struct Carrier_s {
    int part;
    Points_t then, now;
    bool HasMoved() const { return then != now; }
    bool IsPlate() const { return then.size() > 2; }
    Vector_c OutOf(size_t end) const { return IsPlate() ? Vector_c() : geometry::Normalised(then[end] - then[1 - end]); }  // its axis
    bool IsLevel() const {
        constexpr double steep = 0.7;
        return then.size() == 2 ? std::abs(geometry::Normalised(then[1] - then[0]).z) < steep
                                : std::abs(geometry::NormalOf(then).z) > steep;
    }
    Points_t PlacesNear(const Vector_c& p) const {
        Points_t places = then;
        if (then.size() > 2 && geometry::IsInPlan(p, then)) places.push_back({p.x, p.y, then[0].z});  // a large floor under a small load
        constexpr int pieces = 10;
        for (int i = 1; then.size() == 2 && i < pieces; ++i) places.push_back(then[0] + (then[1] - then[0]) * (i / double(pieces)));
        return places;
    }
    double HeightAt(const Vector_c& p) const {
        if (then.size() > 2) return then[0].z;
        return std::lerp(then[0].z, then[1].z, geometry::PlaceOnSegment(InPlan(p), InPlan(then[0]), InPlan(then[1])));
    }
    Vector_c WayOf(size_t end) const {  // none where another end of it is there now: it was only turned round
        const Vector_c& at = then[end];
        const bool hasItsDirection = then.size() == 2 && geometry::Dot(then[1] - then[0], now[1] - now[0]) > 0;
        if (hasItsDirection) return now[end] - at;  // perhaps by its own length
        return std::ranges::any_of(now, [&at](const Vector_c& p) { return geometry::Distance(p, at) < Same; }) ? Vector_c() : now[end] - at;
    }
};

// What has changed, found by where it was
class FormerParts_c {
public:
    explicit FormerParts_c(const FormerPoints_t&);
    std::vector<Carrier_s> CarriersAround(const Points_t& corners) const;  // none: all has stayed there

private:
    const FormerPoints_t& former;
    Ids_t parts;
    geoBoxIndex_c index;
};

// How far all went up or down on which a load lies. None: nothing is there, they don't go alike, or it is wind on a wall.
std::optional<double> RiseOfAllUnder(const Points_t& corners, const std::vector<Carrier_s>&);

}  // namespace model::objects
