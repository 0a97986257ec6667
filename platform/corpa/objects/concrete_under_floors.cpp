/*
 * Lets walls, columns, beams and footings of concrete follow level parts whose thickness has
 * changed. Each part is read once into a Body_s, which keeps its shape from before the change and
 * how far its underside and top have gone since, so neighbours are found by the old faces and
 * moved by the new ones. Floors_c queues the changed parts, moves what lay on or under each, and
 * queues what it moved, so that the next in line follow too. The model must already hold the new
 * shapes while ShapesBefore still gives the old ones.
 */
#include "corpa/objects/concrete_under_floors.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <map>
#include <optional>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/objects/place.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/storey_walls.h"
#include "geometry/polygons.h"

namespace model::objects {

namespace {

// Faces less than Same apart count as touching. A changed part of which a face went further than
// Farthest starts nothing. Upright parts higher than LeastStorey stretch between their ends, lower
// ones may keep their depth.
constexpr double Same = 2, Farthest = 500, LeastStorey = 1500;
const Vector_c up{0, 0, 1};

struct Body_s {  // as it was
    Shape_s shape;
    Shapes_t legs{};  // of a beam with corners
    double low = 0, high = 0;
    // How far underside and top have gone, upwards positive: a floor from -200..0 that now fills
    // -300..0 has byLow -100 and byHigh 0.
    double byLow = 0, byHigh = 0;
    bool isLevel = false;  // a floor, beam or strip footing
    bool isWall = false, isPlate = false;
    bool isPanel = false;  // drawn as a wall, however low

    bool IsOfStorey() const { return !isLevel && high - low > LeastStorey; }
    // Each copy keeps low and high of the whole part. Its own legs are cleared, or IsAt would call
    // itself without end.
    std::vector<Body_s> Legs() const {
        std::vector<Body_s> each;
        for (const Shape_s& leg : legs) {
            each.push_back(*this);
            each.back().shape = leg;
            each.back().legs.clear();
        }
        return each.empty() ? std::vector{*this} : each;
    }
    bool IsAt(const Vector_c& p) const {  // seen from above
        if (!legs.empty()) return std::ranges::any_of(Legs(), [&p](const Body_s& leg) { return leg.IsAt(p); });
        // The height of p is replaced by the middle of the part, so that only the plan decides.
        const Vector_c at = shape.ToLocal({p.x, p.y, (low + high) / 2});
        if (isPlate) return geometry::IsInPlan(at, shape.corners);
        return at.x > shape.low.x && at.x < shape.high.x && at.y > shape.low.y && at.y < shape.high.y && at.z > shape.low.z &&
               at.z < shape.high.z;
    }
    // The middles of nine equal stretches: at 500, 1500 and so on to 8500 of a length of 9000. The
    // ends themselves are left out, as a neighbour may just touch there.
    std::vector<Vector_c> Places() const {  // along it
        constexpr int count = 9;
        std::vector<Vector_c> places;
        const Vector_c middle = (shape.low + shape.high) / 2;
        for (int i = 0; i < count; ++i)
            places.push_back(shape.origin +
                             shape.DirectionToGlobal({std::lerp(shape.low.x, shape.high.x, (i + 0.5) / count), middle.y, middle.z}));
        return places;
    }
    std::vector<Vector_c> Across(
        double share) const {  // from its middle to that share of the way to its sides; of a column, to its corners
        const Vector_c half = (shape.high - shape.low) / 2 * share, y = shape.DirectionToGlobal({0, half.y, 0}),
                       z = shape.DirectionToGlobal({0, 0, half.z});
        if (std::abs(shape.x.z) > 0.5) return {y + z, y - z, -y - z, z - y};
        // The profile may be turned, so the flatter of its two axes is the one that leads to the
        // sides.
        const Vector_c aside = std::abs(y.z) < std::abs(z.z) ? y : z;
        return {aside, -aside};
    }
    Vector_c ToSide() const {  // from its middle to just beyond its side
        constexpr double beyond = 10;
        const Vector_c half = (shape.high - shape.low) / 2, along = shape.DirectionToGlobal({1, 0, 0}),
                       aside = geometry::Normalised(geometry::Cross(up, along));
        const auto widthOf = [&](const Vector_c& own) { return std::abs(geometry::Dot(shape.DirectionToGlobal(own), aside)); };
        // Both axes add their share, whichever way the profile is turned: a beam 300 wide gives
        // 150 + 0 + 10 = 160.
        return aside * (widthOf({0, half.y, 0}) + widthOf({0, 0, half.z}) + beyond);
    }
};

// Gives nothing for parts that have a father, are not of concrete or slope; those neither follow
// nor are followed.
std::optional<Body_s> bodyOf(int id) {
    const auto* const part = typeOf(id) == DB_PART && !find(id)->father ? read<db_part_s>(id) : nullptr;
    if (!part || !isConcretePart(*part)) return {};
    const Shapes_t was = ShapesBefore(id), is = ShapeOf(*part, pointAt(part->start), pointAt(part->end));
    constexpr double level = 1e-4;
    const auto isLevel = [](const Shape_s& leg) { return std::abs(leg.x.z) < level; };
    // Old and new legs are only comparable if there are as many of them as before.
    if (is.empty() || (!was.empty() && was.size() != is.size()) || (is.size() > 1 && !std::ranges::all_of(is, isLevel))) return {};
    if (is.size() > 1 && !isPolybeam(*part)) return {};
    // Without an earlier shape the present one serves for both, and the shifts come out as 0.
    const Shapes_t& then = was.empty() ? is : was;
    Body_s body{.shape = then[0], .legs = is.size() > 1 ? then : Shapes_t()};
    const Shape_s global{{}, {1, 0, 0}, {0, 1, 0}, up, {}, {}};
    const geometry::Extrema_c box = BoxOf(then, global), now = BoxOf(is, global);
    body.low = box.min.z;
    body.high = box.max.z;
    body.byLow = now.min.z - box.min.z;
    body.byHigh = now.max.z - box.max.z;
    body.isPlate = !body.shape.corners.empty();
    body.isWall = IsUprightWall(id, up);
    constexpr int panel = 7;
    body.isPanel = part->kind / 10 == panel;
    body.isLevel = !body.isWall && (body.isPlate ? std::abs(body.shape.z.z) > 1 - level && body.high - body.low < LeastStorey
                                                 : std::abs(body.shape.x.z) < level);
    const bool isUpright = !body.isPlate && std::abs(body.shape.x.z) > 1 - level;
    return body.isLevel || body.isWall || isUpright ? std::optional(body) : std::nullopt;
}

class Floors_c {
public:
    explicit Floors_c(const std::set<int>& changed) {
        for (const int id : changed) {
            const Body_s* const body = ShapesBefore(id).empty() ? nullptr : of(id);
            // A part that was only shifted has equal byLow and byHigh and starts nothing; its
            // thickness must have changed.
            if (!body || !body->isLevel || std::abs(body->byHigh - body->byLow) < PointTolerance) continue;
            const double farthest = std::max(std::abs(body->byLow), std::abs(body->byHigh));
            if (farthest > Farthest) continue;
            moved.push_back(id);
            reach = std::max(reach, farthest + Same);
        }
    }

    // It comes to an end because follow refuses what has already been shifted, so no part is moved
    // twice.
    void Follow() {
        for (; !moved.empty(); moved.pop_front()) {
            const Body_s floor = *of(moved.front());
            for (const int id : near(floor)) follow(id);
        }
    }

private:
    // Also remembers that an id gives no body. The shape is read before this class moves the part
    // and is not read again, so later comparisons still see the old place. Pointers into the map
    // stay valid while others are added.
    Body_s* of(int id) {
        const auto [entry, isNew] = bodies.try_emplace(id);
        if (isNew) entry->second = bodyOf(id);
        return entry->second ? &*entry->second : nullptr;
    }

    Ids_t near(const Body_s& body) {
        geometry::Extrema_c box = BoxAround(body.legs.empty() ? Shapes_t{body.shape} : body.legs);
        box.Grow(reach);  // some may have got thinner
        Ids_t ids = Model_i::Get()->ObjectsInBox(box);
        // The equal shape is that of the body itself.
        std::erase_if(ids, [&](int id) { return !of(id) || of(id)->shape == body.shape; });
        return ids;
    }

    // How far goes what lies on most of its head, or under most of its foot. The bottom of a sump may also lie between its sides.
    struct Next_s {
        bool isThere = false;
        double by = 0;             // 0: not all of it goes alike
        bool isSlabAlong = false;  // under or on most of it
    };
    // Looks at each place along the body for neighbours that touched it, collects how far their
    // faces went, and lets the majority of places decide.
    Next_s nextTo(const Body_s& body, bool isHead) {
        const auto isNext = [&](const Body_s& other) { return std::abs(isHead ? other.low - body.high : other.high - body.low) < Same; };
        const auto mayLieBeside = [&](const Body_s& other) {
            return !isHead && !body.IsOfStorey() && other.isPlate && std::abs(other.low - body.low) < Same;
        };
        std::vector<const Body_s*> others;
        for (const int id : near(body))
            if (const Body_s* const other = of(id); !other->IsOfStorey() && (isNext(*other) || mayLieBeside(*other)))
                others.push_back(other);
        std::vector<double> ways;
        size_t held = 0, places = 0;
        bool isSlab = true;
        const auto take = [&](const Body_s& leg, const Vector_c& place, double share) {
            const size_t known = ways.size();
            const std::vector<Vector_c> across = leg.Across(share);
            const Vector_c toSide = leg.ToSide();
            for (const Body_s* const other : others) {
                const auto isThere = [&](const Vector_c& aside) { return other->IsAt(place + aside); };
                const bool isBeside = !isNext(*other);
                if (isBeside ? !isThere(toSide) && !isThere(-toSide) : std::ranges::none_of(across, isThere)) continue;
                // A head follows the underside of what lies on it, a foot the top of what bears
                // it. A plate beside it, flush with its foot, takes it along by its underside.
                ways.push_back(isHead || isBeside ? other->byLow : other->byHigh);
                isSlab &= other->isPlate;
            }
            return ways.size() > known;
        };
        constexpr double middle = 0.05, bearing = 0.9;  // floors may end on its axis, or before that
        for (const Body_s& leg : body.Legs())
            for (const Vector_c& place : leg.Places()) {
                // The wider probe is only made where the middle finds nothing: a wall 200 thick is
                // probed 5 from its axis, then 90.
                held += take(leg, place, middle) || take(leg, place, bearing);
                ++places;
            }
        const auto isOther = [&ways](double way) { return std::abs(way - ways[0]) > PointTolerance; };
        // Of nine places five are enough and four are not. Past this line at least one place was
        // held, so ways[0] exists.
        if (2 * held < places) return {held > 0, 0};
        return {true, std::ranges::any_of(ways, isOther) ? 0 : ways[0], isSlab};
    }

    void follow(int id) {
        Body_s& body = *of(id);
        // Parts with a change of their own, and those moved here before, keep their place.
        const bool hasChanged = !ShapesBefore(id).empty() || body.byLow != 0 || body.byHigh != 0;
        if (hasChanged || body.isPlate || productmodel::RefuseLocked(id)) return;
        const Next_s above = nextTo(body, true), below = nextTo(body, false);
        BayShift_c::Ends_s by{below.by, above.by};
        const bool isBetween = body.isLevel ? above.isSlabAlong && below.isSlabAlong  // a low wall, as the side of a sump
                                            : above.isThere && below.isThere;
        // Under a floor that grew downwards by 100, a beam goes down by 100 as a whole, while a
        // column of a storey only gets its head lowered by 100.
        if (!body.IsOfStorey() && !isBetween) {  // it keeps its depth
            by.low = above.by != 0 ? above.by : below.by;
            by.high = above.by == 0 && isLevelWithSlab(body) ? 0 : by.low;
        }
        if ((by.low != 0 || by.high != 0) && move(id, by, body)) moved.push_back(id);
    }

    bool isLevelWithSlab(const Body_s& body) {  // which stays, as the deck of a bridge does beside its back wall
        constexpr double joint = 50;
        geometry::Extrema_c beside = BoxAround({body.shape});
        beside.Grow(joint);
        return body.isPanel && std::ranges::any_of(Model_i::Get()->ObjectsInBox(beside), [&](int id) {
                   const Body_s* const other = of(id);
                   return other && other->isPlate && other->byHigh == 0 && std::abs(other->high - body.high) < Same;
               });
    }

    // Gives false, with nothing changed, if no profile can be found for the new height.
    static bool move(int id, const BayShift_c::Ends_s& by, Body_s& body) {
        db_part_s part = *read<db_part_s>(id);
        double atStart = by.low, atEnd = by.low;
        // The height of a wall or beam is in its profile, so unequal shifts need another profile
        // and one common shift of both ends. A column takes a shift at each end instead.
        if ((body.isWall || body.isLevel) && by.low != by.high) {
            const auto wall = StretchedWall(id, by, up);
            if (!wall) return false;
            atStart = atEnd = wall->by;
            part.profile = wall->profile;
            Update(part);
        } else if (!body.isLevel) {
            (pointAt(part.start).z < pointAt(part.end).z ? atEnd : atStart) = by.high;
        }
        if (isPolybeam(part)) {
            DragPoints(id, [&](const Vector_c& p) { return p + up * atStart; }, {});
        } else {
            PlacePoint(part.start, pointAt(part.start) + up * atStart);
            PlacePoint(part.end, pointAt(part.end) + up * atEnd);
        }
        // The shape stays the old one; these shifts are what the neighbours read when their turn
        // comes, and what keeps the part from being moved again.
        body.byLow = by.low;
        body.byHigh = by.high;
        return true;
    }

    std::map<int, std::optional<Body_s>> bodies;
    std::deque<int> moved;
    double reach = 0;
};

}  // namespace

void EndConcreteUnderFloors(const std::set<int>& changed) { Floors_c(changed).Follow(); }

}  // namespace model::objects
