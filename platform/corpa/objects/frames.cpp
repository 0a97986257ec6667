#include "corpa/objects/frames.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <unordered_set>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/objects/straight_member.h"
#include "corpa/records/load.h"

using geometry::Dot, geometry::Extrema_c;

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};

bool isSteel(int id) {
    const db_part_s* const part = typeOf(id) == DB_PART ? read<db_part_s>(id) : nullptr;
    return part && !isConcretePart(*part) && !isItem(*part);
}

bool isFloor(int id) {  // or a footing
    const db_part_s& part = *read<db_part_s>(id);
    PlateFrame_s plate;
    if (isPlate(part)) return PlacePlate(part, plate) && std::abs(plate.normal.z) > 0.99;
    PartAxes_s axes;
    return PlacePart(part, axes) && std::abs(axes.frame.x.z) > 0.99 && geometry::Distance(axes.a, axes.b) < axes.height;
}

Extrema_c boxOf(int id) {
    constexpr int globalBox = 3;
    Extrema_c box;
    Model_i::Get()->GetExtrema(id, globalBox, box);
    return box;
}

class Frames_c {
public:
    Frames_c(std::unordered_map<int, double>& ways, const std::vector<Reach_s>& all, const Vector_c& direction,
             const std::function<bool(int)>& isOfStair)
        : ways(ways), all(all), direction(direction), isOfStair(isOfStair) {
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    }

    void Keep() {
        for (const bool arePosts : {true, false})  // what ends at a post goes on doing so
            for (const Reach_s& one : all)
                if (!known.contains(one.id) && !ways.contains(one.id) && canRide(one) && isPost(one) == arePosts) keepWith(one);
        for (const Reach_s& one : all)
            if (read<db_load_s>(one.id)) keepLoad(one);
    }

private:
    struct Frame_s {
        std::vector<const Reach_s*> parts;
        std::vector<double> held;  // how far the places go where something holds it
        bool isOfStair = false;
    };

    bool canRide(const Reach_s& one) const {
        const bool isBetween = one.shift->IsBetween(one.low) || one.shift->IsBetween(one.high);
        return isBetween && one.points.size() > 1 && isSteel(one.id) && !isOfStair(one.id) && one.shift->OfWhole(one.low, one.high);
    }
    static bool isOnLine(const Reach_s& one) { return !one.shift->IsBetween(one.low) || !one.shift->IsBetween(one.high); }

    const Member_s* memberOf(const Reach_s& one) {
        const auto [found, isNew] = members.try_emplace(one.id);
        if (isNew) found->second = MemberOf(one);
        return found->second ? &*found->second : nullptr;
    }
    bool isPost(const Reach_s& one) {
        const Member_s* const member = memberOf(one);
        return member && member->IsAlong(up);
    }

    std::vector<const Reach_s*> beside(const Reach_s& one) {  // parts that touch it
        Extrema_c box = boxOf(one.id);
        box.Grow(Joint);
        std::vector<const Reach_s*> found;
        for (const int id : box.IsEmpty() ? Ids_t() : Model_i::Get()->ObjectsInBox(box)) {
            const auto reach = id == one.id || typeOf(id) != DB_PART ? reaches.end() : reaches.find(id);
            if (reach == reaches.end()) continue;
            const Member_s *own = memberOf(one), *other = memberOf(*reach->second);
            if (!own || !other || own->Touches(*other)) found.push_back(reach->second);
        }
        return found;
    }

    static double heightOf(const Reach_s& one) { return std::ranges::max(one.points, {}, &Vector_c::z).z; }

    bool standsOn(const Reach_s& post, const Reach_s& beam) {  // where it may stand anywhere
        const Member_s* const member = memberOf(beam);
        return heightOf(beam) < std::ranges::min(post.points, {}, &Vector_c::z).z + (member ? member->HalfDepth(up) : 0) + Joint;
    }

    // Rails of a wall end at the posts of a gate, but below its lintel.
    bool endsBelowLintel(const Reach_s& rail, const Reach_s& post) {
        constexpr double below = 300;
        return isOnLine(rail) && std::ranges::any_of(beside(post), [&](const Reach_s* other) {
                   return !isOnLine(*other) && isSteel(other->id) && !isPost(*other) && heightOf(*other) > heightOf(rail) + below;
               });
    }

    std::optional<double> placeOfContact(const Reach_s& one, const Reach_s& other) {  // none: it lies along it
        if (one.high - one.low < PointTolerance) return one.low;
        if (other.high - other.low < PointTolerance) return other.low;
        const Member_s *own = memberOf(one), *its = memberOf(other);
        if (own && its && own->IsAlong(its->axes.frame.x)) return std::nullopt;
        for (const Vector_c& end : one.points)
            if (its && its->DistanceTo(end) < Joint) return Dot(end, direction);
        return (std::max(one.low, other.low) + std::min(one.high, other.high)) / 2;
    }

    void meet(Frame_s& frame, const Reach_s& one, const Reach_s& other) {
        const bool isUpright = isPost(one), isOtherUpright = isPost(other), isCorner = isUpright != isOtherUpright;
        const auto riding = ways.find(other.id);
        const bool isCarried = isUpright && riding != ways.end();  // by a pad, say, that goes in one piece with it
        if (isCorner && !isCarried && (isUpright ? standsOn(one, other) : standsOn(other, one))) return;
        if (isOfStair(other.id)) {
            frame.isOfStair = true;
        } else if (riding != ways.end()) {
            frame.held.push_back(riding->second);
        } else if (canRide(other) && !(isCorner && (isUpright ? endsBelowLintel(other, one) : endsBelowLintel(one, other)))) {
            if (known.insert(other.id).second) frame.parts.push_back(&other);
        } else if (!isUpright && (isSteel(other.id) || !isFloor(other.id))) {
            if (const std::optional<double> at = placeOfContact(one, other)) frame.held.push_back(one.shift->At(*at));
        }
    }

    void keepWith(const Reach_s& first) {
        Frame_s frame{.parts = {&first}, .held = {}};
        known.insert(first.id);
        double low = first.low, high = first.high;
        for (size_t i = 0; i < frame.parts.size(); ++i) {
            const Reach_s& one = *frame.parts[i];
            low = std::min(low, one.low);
            high = std::max(high, one.high);
            if (isOnLine(one)) frame.held.push_back(*one.shift->OfWhole(one.low, one.high));
            for (const Reach_s* const other : beside(one)) meet(frame, one, *other);
        }
        if (frame.isOfStair) return;
        std::optional<double> way;
        if (!frame.held.empty()) {
            const auto [least, most] = std::ranges::minmax(frame.held);
            if (most - least > PointTolerance) return;
            way = least;
        }
        for (const Reach_s* const one : frame.parts)
            if (!way) way = wayOfOpening(*one);
        if (!way) way = first.shift->OfWhole(low, high);
        const bool isUsual = high - low < PointTolerance && way && std::abs(*way - first.shift->At(low)) < PointTolerance;
        for (const Reach_s* const one : frame.parts)
            if (way && !isUsual) ways[one->id] = *way;
    }

    std::optional<double> wayOfOpening(const Reach_s& rail) const {  // round which it stands
        constexpr double beside = 150;
        Extrema_c box = boxOf(rail.id);
        box.Grow(beside);
        for (const int id : box.IsEmpty() ? Ids_t() : Model_i::Get()->ObjectsInBox(box))
            if (typeOf(id) == DB_ANTIMATERIAL && ways.contains(id)) return ways.at(id);
        return std::nullopt;
    }

    void keepLoad(const Reach_s& load) {
        std::optional<double> way;
        for (const Vector_c& p : load.points) {
            const std::vector<Member_s> there = MembersAt(p, reaches);
            const auto riding = std::ranges::find_if(there, [&](const Member_s& one) { return ways.contains(one.reach->id); });
            if (riding == there.end() || (way && *way != ways.at(riding->reach->id))) return;
            way = ways.at(riding->reach->id);
        }
        if (way) ways[load.id] = *way;
    }

    std::unordered_map<int, double>& ways;
    const std::vector<Reach_s>& all;
    const Vector_c direction;
    const std::function<bool(int)>& isOfStair;
    std::unordered_map<int, const Reach_s*> reaches;
    std::unordered_map<int, std::optional<Member_s>> members;
    std::unordered_set<int> known;
};

}  // namespace

void KeepFrames(std::unordered_map<int, double>& ways, const std::vector<Reach_s>& all, const Vector_c& direction,
                const std::function<bool(int)>& isOfStair) {
    Frames_c(ways, all, direction, isOfStair).Keep();
}

}  // namespace model::objects
