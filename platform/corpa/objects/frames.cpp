#include "corpa/objects/frames.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <ranges>
#include <unordered_set>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/straight_member.h"
#include "corpa/records/load.h"

using geometry::Dot, geometry::Extrema_c;

namespace model::objects {

namespace {

constexpr double Nib = 150;  // beside an opening
const Vector_c up{0, 0, 1};

bool isOpening(int id) { return typeOf(id) == DB_ANTIMATERIAL; }
int castOf(int id) { return isOpening(id) ? read<db_part_s>(id)->part : id; }
bool isConcrete(int id) {
    const db_part_s* const cast = read<db_part_s>(castOf(id));
    return cast && isConcretePart(*cast);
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

double heightOf(const Reach_s& one) { return std::ranges::max(one.points, {}, &Vector_c::z).z; }
bool isOnLine(const Reach_s& one) { return !one.shift->IsBetween(one.low) || !one.shift->IsBetween(one.high); }
bool isAcross(const Reach_s& one) { return one.high - one.low < PointTolerance; }

struct Frame_s {
    std::vector<const Reach_s*> parts;
    std::vector<double> held;  // how far the places go where something holds it
    bool isOfStair = false;
};

class Frames_c {
public:
    Frames_c(const std::vector<Reach_s>& all, const Vector_c& direction, BayShift_c& shift, const std::function<bool(int)>& isOfStair)
        : all(all), direction(direction), shift(shift), isOfStair(isOfStair) {
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    }

    std::unordered_map<int, double> Ways() {
        // What holds others comes first: openings the beams beside them, posts what ends there.
        const auto keepAll = [this](const auto& isFirst) {
            for (const Reach_s& one : all)
                if (!known.contains(one.id) && !ways.contains(one.id) && canRide(one) && isFirst(one)) keepWith(one);
        };
        keepAll([](const Reach_s& one) { return isConcrete(one.id); });
        for (const auto& [id, way] : std::unordered_map(ways))
            if (isOpening(id)) keepHeaders(id, way);
        keepAll([this](const Reach_s& one) { return isPost(one); });
        keepAll([](const Reach_s&) { return true; });
        for (const Reach_s& one : all)
            if (read<db_load_s>(one.id)) keepLoad(one);
        return std::move(ways);
    }

private:
    // A raft may reach close to both lines, and belong to what stands on it.
    bool isWithinBay(const Reach_s& one) const {
        return !isAcross(one) && typeOf(one.id) == DB_PART && isPlate(*read<db_part_s>(one.id)) && isConcrete(one.id) &&
               shift.IsInBay(one.low) && shift.IsInBay(one.high) && shift.LinesBetween(one.low, one.high).empty();
    }

    bool canRide(const Reach_s& one) const {
        const db_part_s* const part = read<db_part_s>(one.id);
        const bool isBody = part && !isItem(*part) && (typeOf(one.id) == DB_PART || (isOpening(one.id) && isConcrete(one.id)));
        if (!isBody || one.points.size() < 2 || isOfStair(one.id)) return false;
        return isWithinBay(one) || ((shift.IsBetween(one.low) || shift.IsBetween(one.high)) && shift.OfWhole(one.low, one.high));
    }

    const Member_s* memberOf(const Reach_s& one) {
        const auto [found, isNew] = members.try_emplace(one.id);
        if (isNew && !isOpening(one.id)) found->second = MemberOf(one);
        return found->second ? &*found->second : nullptr;
    }
    bool isPost(const Reach_s& one) {
        const Member_s* const member = memberOf(one);
        return member && member->IsAlong(up);
    }

    std::vector<const Reach_s*> beside(const Reach_s& one) {  // what touches it
        Extrema_c box = boxOf(one.id);
        box.Grow(isOpening(one.id) ? Nib : Joint);
        std::vector<const Reach_s*> found;
        for (const int id : box.IsEmpty() ? Ids_t() : Model_i::Get()->ObjectsInBox(box)) {
            const auto reach = reaches.find(id);
            if (id == one.id || reach == reaches.end() || !read<db_part_s>(id) || id == castOf(one.id) || castOf(id) == one.id) continue;
            if ((isOpening(one.id) && !isConcrete(id)) || (isOpening(id) && !isConcrete(one.id))) continue;  // beams follow the opening
            if (touch(one, *reach->second)) found.push_back(reach->second);
        }
        return found;
    }

    bool touch(const Reach_s& one, const Reach_s& other) {
        if (const Member_s* a = memberOf(one), *b = memberOf(other); a && b) return a->Touches(*b);
        const double gap = isOpening(one.id) || isOpening(other.id) ? Nib : Joint;
        return std::ranges::any_of(piecesOf(one), [&](Extrema_c piece) {
            piece.Grow(gap);
            return std::ranges::any_of(piecesOf(other), [&piece](const Extrema_c& its) { return piece.Overlaps(its); });
        });
    }

    Vector_c ofGrid(const Vector_c& p) const { return {Dot(p, direction), direction.x * p.y - direction.y * p.x, p.z}; }

    const std::vector<Extrema_c>& piecesOf(const Reach_s& one) {  // boxes along the grid, of each leg
        const auto [found, isNew] = pieces.try_emplace(one.id);
        if (!isNew) return found->second;
        Extrema_c whole;
        for (const Vector_c& p : HullOf(one.id)) whole.Add(ofGrid(p));
        PartAxes_s axes;
        const db_part_s& part = *read<db_part_s>(one.id);
        if (isOpening(one.id) || !isPolybeam(part) || !PlacePart(part, axes)) return found->second = {whole};
        const double side = std::min(axes.height, axes.width);  // of its line, on which it may lie
        for (size_t i = 1; i < one.points.size(); ++i) {
            Extrema_c leg;
            for (const size_t end : {i - 1, i}) leg.Add(ofGrid(one.points[end]));
            leg.Grow(side);
            leg.min.z = whole.min.z;
            leg.max.z = whole.max.z;
            found->second.push_back(leg);
        }
        return found->second;
    }

    bool standsOn(const Reach_s& post, const Reach_s& other) {  // a beam, where it may stand anywhere; but not a pad
        const Member_s* const member = memberOf(other);
        if (!member && isConcrete(other.id)) return false;
        return heightOf(other) < std::ranges::min(post.points, {}, &Vector_c::z).z + (member ? member->HalfDepth(up) : 0) + Joint;
    }

    // Rails of a wall end at the posts of a gate, but below its lintel.
    bool endsBelowLintel(const Reach_s& rail, const Reach_s& post) {
        constexpr double below = 300;
        return isOnLine(rail) && std::ranges::any_of(beside(post), [&](const Reach_s* other) {
                   return !isOnLine(*other) && !isOpening(other->id) && !isPost(*other) && heightOf(*other) > heightOf(rail) + below;
               });
    }

    std::optional<double> placeOfContact(const Reach_s& one, const Reach_s& other) {  // none: it lies along it
        if (isAcross(one)) return one.low;
        if (isAcross(other)) return other.low;
        const Member_s *own = memberOf(one), *its = memberOf(other);
        if (own && its && own->IsAlong(its->axes.frame.x)) return std::nullopt;
        for (const Vector_c& end : one.points)
            if (its && its->DistanceTo(end) < Joint) return Dot(end, direction);
        return (std::max(one.low, other.low) + std::min(one.high, other.high)) / 2;
    }

    void meet(Frame_s& frame, const Reach_s& one, const Reach_s& other) {
        const bool isUpright = isPost(one), isOtherUpright = isPost(other), isCorner = isUpright != isOtherUpright;
        const auto riding = ways.find(other.id);
        const bool isCarried = isUpright && riding != ways.end();
        if (isCorner && !isCarried && (isUpright ? standsOn(one, other) : standsOn(other, one))) return;
        if (isOfStair(other.id)) {
            frame.isOfStair |= !isOpening(one.id);
        } else if (riding != ways.end()) {
            frame.held.push_back(riding->second);
        } else if (canRide(other) && !(isCorner && (isUpright ? endsBelowLintel(other, one) : endsBelowLintel(one, other)))) {
            if (known.insert(other.id).second) frame.parts.push_back(&other);
        } else if ((!isUpright || isOtherUpright) && !isOpening(other.id) && !(isConcrete(other.id) && isFloor(other.id))) {
            if (const std::optional<double> at = placeOfContact(one, other)) frame.held.push_back(shift.At(*at));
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
            if (isOnLine(one) && !isWithinBay(one)) frame.held.push_back(*shift.OfWhole(one.low, one.high));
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
        if (!way && low < high) shift.SetOut((low + high) / 2);
        if (!way) way = shift.OfWhole(low, high).value_or(shift.At((low + high) / 2));
        if (!way || (high - low < PointTolerance && std::abs(*way - shift.At(low)) < PointTolerance)) return;
        for (const Reach_s* const one : frame.parts) ways[one->id] = *way;
        keepRoom(frame, *way);
    }

    bool isWall(const Reach_s& one) {
        const Member_s* const member = isConcrete(one.id) ? memberOf(one) : nullptr;
        return member && !member->IsAlong(up) && 2 * member->HalfDepth(up) > 3 * std::min(member->axes.height, member->axes.width);
    }

    // Walls of both directions, as those of a shaft or a pit, take all along that stands between them.
    void keepRoom(const Frame_s& frame, double way) {
        const auto hasWall = [&](bool across) {
            return std::ranges::any_of(frame.parts, [&](const Reach_s* one) { return isAcross(*one) == across && isWall(*one); });
        };
        if (!hasWall(false) || !hasWall(true)) return;
        constexpr double footing = 300;
        Extrema_c around;
        for (const Reach_s* const one : frame.parts)
            for (const Extrema_c& piece : piecesOf(*one)) around.Add(piece);
        around.Grow(footing);
        for (const Reach_s& one : all) {
            const bool isInside = std::ranges::all_of(one.points, [&](const Vector_c& p) { return around.Contains(ofGrid(p)); });
            if (isInside && (shift.IsBetween(one.low) || shift.IsBetween(one.high))) ways.emplace(one.id, way);
        }
    }

    // Beams of the floor on both sides of an opening stay there.
    void keepHeaders(int opening, double way) {
        constexpr double under = 500;
        const std::vector<Vector_c> corners = HullOf(opening);
        if (corners.empty()) return;
        const auto [low, high] = std::ranges::minmax(corners | std::views::transform([&](const Vector_c& p) { return Dot(p, direction); }));
        Extrema_c around = boxOf(opening);
        around.Grow(Nib);
        around.min.z -= under;
        std::vector<int> headers[2];
        for (const int id : Model_i::Get()->ObjectsInBox(around)) {
            const auto reach = reaches.find(id);
            const Member_s* const beam = reach == reaches.end() || isConcrete(id) ? nullptr : memberOf(*reach->second);
            if (!beam || !beam->IsAcross() || beam->IsAlong(up) || !canRide(*reach->second)) continue;
            for (const bool isHigh : {false, true})
                if (std::abs(reach->second->low - (isHigh ? high : low)) < Nib) headers[isHigh].push_back(id);
        }
        if ((headers[0].empty() || headers[1].empty()) && !isOnLine(*reaches.at(opening))) return;
        for (const std::vector<int>& side : headers)
            for (const int id : side) ways[id] = way;
    }

    std::optional<double> wayOfOpening(const Reach_s& rail) const {  // round which it stands
        Extrema_c box = boxOf(rail.id);
        box.Grow(Nib);
        for (const int id : box.IsEmpty() ? Ids_t() : Model_i::Get()->ObjectsInBox(box))
            if (isOpening(id) && ways.contains(id)) return ways.at(id);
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

    const std::vector<Reach_s>& all;
    const Vector_c direction;
    BayShift_c& shift;
    const std::function<bool(int)>& isOfStair;
    std::unordered_map<int, const Reach_s*> reaches;
    std::unordered_map<int, std::optional<Member_s>> members;
    std::unordered_map<int, std::vector<Extrema_c>> pieces;
    std::unordered_set<int> known;
    std::unordered_map<int, double> ways;
};

}  // namespace

std::unordered_map<int, double> WaysOfFrames(const std::vector<Reach_s>& all, const Vector_c& direction, BayShift_c& shift,
                                             const std::function<bool(int)>& isOfStair) {
    return Frames_c(all, direction, shift, isOfStair).Ways();
}

}  // namespace model::objects
