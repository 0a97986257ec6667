/*
 * Finds how far concrete bodies in a bay move when they keep their size. The constructor describes
 * bodies as boxes in the axes of the grid, starts from concrete with an end inside the bay, and
 * spreads to whatever touches it. Ways then marks what is held or stretched until nothing changes,
 * joins the remaining touching bodies into groups and gives each group one way. Bodies that get no
 * way are missing from the result. The caller's `shift` answers all questions about the lines, and
 * its SetOut is called for each group that is measured.
 */
#include "corpa/objects/riding.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <optional>
#include <ranges>
#include <unordered_set>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/straight_member.h"

using geometry::Dot, geometry::Extrema_c;

namespace model::objects {

namespace {

constexpr double Nib = 150;  // beside a door

enum Kind_e { Wall, Beam, Slab, Opening };  // a beam is any member that is no wall

// The boxes and ends are in grid axes, while `reach` points into the caller's list. `isHeld` marks
// a member across the bay that ends at stretched ones, `spans` one that is stretched between held
// members or lines; once set, neither is cleared.
struct Body_s {
    const Reach_s* reach = nullptr;
    Kind_e kind = Slab;
    std::vector<Extrema_c> pieces;  // x runs along the axis of the grid
    std::vector<Vector_c> ends;     // of a member
    Extrema_c around;
    bool isSteel = false, isLanding = false, isHeld = false, spans = false;

    double Middle() const { return (around.min.x + around.max.x) / 2; }
    // Only members have ends, so slabs and openings are never across.
    bool IsAcross() const { return !ends.empty() && reach->high - reach->low < PointTolerance; }
    bool Touches(const Body_s& other) const {
        // The outer boxes are a cheap first test. They are not enough alone, since the one around
        // a bent or skew wall covers much ground where the wall is not.
        if (!around.Overlaps(other.around)) return false;
        return std::ranges::any_of(pieces, [&](const Extrema_c& a) {
            return std::ranges::any_of(other.pieces, [&a](const Extrema_c& b) { return a.Overlaps(b); });
        });
    }
    bool IsAt(const Vector_c& p) const {
        return std::ranges::any_of(pieces, [&p](const Extrema_c& piece) { return piece.Contains(p); });
    }
};

class Riders_c {
public:
    Riders_c(const std::vector<Reach_s>& all, const Vector_c& direction, BayShift_c& shift, const std::function<bool(int)>& isOfStair)
        : all(all), direction(direction), shift(shift), isOfStair(isOfStair) {
        // Has to be complete before the first call of know, which finds nothing without it.
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
        for (const Reach_s& one : all)
            if (isConcrete(one.id) && !isOfStair(one.id) && (shift.IsBetween(one.low) || shift.IsBetween(one.high))) know(one.id);
        // know may append to `bodies` during the loop, so a chain of touching bodies is followed
        // to its end. It may also move them, so no reference to a body may be kept across that
        // call.
        for (size_t i = 0; i < bodies.size(); ++i) {
            constexpr int globalBox = 3;
            Extrema_c box;
            // The search does not spread from what is stretched or has no end inside the bay,
            // though its neighbours can still find it.
            if (endsOnLine(bodies[i]) || reachesLines(bodies[i])) continue;
            if (!Model_i::Get()->GetExtrema(bodies[i].reach->id, globalBox, box)) continue;
            // Openings touch others as far away as Nib, so the search has to reach at least that
            // far.
            box.Grow(Nib);
            for (const int id : Model_i::Get()->ObjectsInBox(box)) {
                // A slab with stairs at it is a landing and does not ride. Parts of stairs never
                // become bodies here.
                bodies[i].isLanding |= bodies[i].kind == Slab && isOfStair(id);
                const std::optional<size_t> other = isOfStair(id) ? std::nullopt : know(id);
                // A pair can come twice, once from each side. Later loops look at both directions
                // and bear repeats.
                if (other && *other != i && bodies[i].Touches(bodies[*other])) touching.emplace_back(i, *other);
            }
        }
    }

    std::unordered_map<int, double> Ways() {
        // Each round that returns true has set at least one mark, and marks are never taken back,
        // so this ends. It has to be done before grouping, because rides depends on the marks.
        while (holdMore()) {
        }
        std::vector<size_t> next(bodies.size());  // towards the first one of its group
        std::iota(next.begin(), next.end(), size_t(0));
        const auto firstOf = [&next](size_t i) {
            while (next[i] != i) i = next[i] = next[next[i]];
            return i;
        };
        // Only riders are joined, so a stretched wall does not tie together what stands on either
        // side of it. The pairs 0-1 and 1-2 put all three under 0.
        for (const auto& [i, j] : touching)
            if (rides(bodies[i]) && rides(bodies[j])) next[firstOf(j)] = firstOf(i);
        std::unordered_map<size_t, Group_s> groups;
        for (size_t i = 0; i < bodies.size(); ++i)
            if (rides(bodies[i])) groups[firstOf(i)].bodies.push_back(&bodies[i]);
        // Held neighbours do not join the group but decide its way in add.
        for (const auto& [i, j] : touching)
            for (const auto& [one, other] : {std::pair(i, j), std::pair(j, i)})
                if (rides(bodies[one]) && bodies[other].isHeld) groups[firstOf(one)].holders.push_back(&bodies[other]);
        std::unordered_map<int, double> ways;
        for (const auto& [first, group] : groups) add(group, ways);
        return ways;
    }

private:
    struct Group_s {
        // Pointers into `bodies` hold here because nothing is appended any more once Ways runs.
        std::vector<const Body_s*> bodies, holders;
    };

    // Takes `direction` as level and of length 1. With direction (0, 1, 0) the point (2, 5, 3)
    // becomes (5, -2, 3).
    Vector_c ofGrid(const Vector_c& p) const { return {Dot(p, direction), direction.x * p.y - direction.y * p.x, p.z}; }

    static bool isConcrete(int id) {  // or an opening in it
        const db_part_s* const part = read<db_part_s>(id);
        const db_part_s* const cast = part && typeOf(id) == DB_ANTIMATERIAL ? read<db_part_s>(part->part) : part;
        return cast && isConcretePart(*cast);
    }

    std::optional<size_t> know(int id) {
        const auto reach = reaches.find(id);
        if (reach == reaches.end()) return std::nullopt;
        // The entry is made before the body is tried, so an object that yields none stays on
        // record as empty and is not examined again.
        const auto [known, isNew] = numbers.try_emplace(id);
        if (!isNew) return known->second;
        std::optional<Body_s> body = bodyOf(*reach->second);
        if (!body) return std::nullopt;
        bodies.push_back(std::move(*body));
        return known->second = bodies.size() - 1;
    }

    std::optional<Body_s> bodyOf(const Reach_s& one) const {
        const db_part_s* const part = read<db_part_s>(one.id);
        const bool isOpening = part && typeOf(one.id) == DB_ANTIMATERIAL;
        if (!part || isItem(*part) || !(isOpening || typeOf(one.id) == DB_PART)) return std::nullopt;
        Body_s body;
        body.reach = &one;
        body.isSteel = !isConcrete(one.id);
        PartAxes_s axes;
        const bool isMember = !isPlate(*part) && PlacePart(*part, axes);
        // Columns and sloping members get no boxes and so no body.
        const bool isLevel = isMember && std::abs(axes.frame.x.z) < 0.01;
        if (isOpening || isPlate(*part)) {
            // Steel plates and openings in steel are left out; level steel members stay, since
            // they can hold or stretch concrete although they never ride.
            if (body.isSteel) return std::nullopt;
            body.kind = isOpening ? Opening : Slab;
            Extrema_c& box = body.pieces.emplace_back();
            for (const Vector_c& p : HullOf(one.id)) box.Add(ofGrid(p));
        } else if (isLevel) {
            addLegs(*part, axes, body);
        }
        for (Extrema_c& piece : body.pieces) {
            // Half of Joint on each of two bodies lets them touch across a gap narrower than
            // Joint.
            piece.Grow(isOpening ? Nib : Joint / 2);
            body.around.Add(piece);
        }
        return body.pieces.empty() ? std::nullopt : std::optional(std::move(body));
    }

    void addLegs(const db_part_s& part, const PartAxes_s& axes, Body_s& body) const {
        constexpr double step = 500;  // of what lies askew
        // A member rolled onto its side has its height and width exchanged, so that walls are
        // still told by their true height.
        const bool isUpright = std::abs(axes.frame.y.z) > 0.99, isBent = isPolybeam(part);
        const double height = isUpright ? axes.height : axes.width, width = isUpright ? axes.width : axes.height;
        // A section 2400 high and 200 wide is a wall; 600 by 200 is still a beam, as 600 is not
        // above 600.
        body.kind = height > 3 * width ? Wall : Beam;
        std::vector<Vector_c> line{axes.frame.start, axes.frame.end};
        if (isBent) line = OutlinePoints(part.contour);
        if (part.radius != 0) line = MiddleOfCurve(part);
        const double half = isBent ? width : width / 2;  // it may lie on either side of its line
        for (size_t i = 1; i < line.size(); ++i) {
            Vector_c a = ofGrid(line[i - 1]), b = ofGrid(line[i]);
            a.z = b.z = axes.frame.start.z;
            // One box around a skew leg would cover everything beside it, so it is cut up. A leg
            // of 2000 by 1200 gets 1 + int(2.4) = 3 pieces, one along either axis gets 1.
            const int count = 1 + int(std::min(std::abs(b.x - a.x), std::abs(b.y - a.y)) / step);
            for (int k = 0; k < count; ++k) {
                Extrema_c piece;
                piece.Add(a + (b - a) * (double(k) / count));
                piece.Add(a + (b - a) * (double(k + 1) / count));
                body.pieces.push_back({piece.min - Vector_c{half, half, height / 2}, piece.max + Vector_c{half, half, height / 2}});
            }
        }
        body.ends = {ofGrid(line.front()), ofGrid(line.back())};
        // Puts the ends at the height on which the pieces are centred, so that IsAt does not miss
        // them for their height.
        for (Vector_c& end : body.ends) end.z = axes.frame.start.z;
    }

    bool endsOnLine(const Body_s& body) const { return !shift.IsBetween(body.reach->low) && !shift.IsBetween(body.reach->high); }
    bool reachesLines(const Body_s& body) const { return !shift.OfWhole(body.reach->low, body.reach->high); }
    bool rides(const Body_s& body) const {
        return !body.isSteel && !body.isLanding && !body.isHeld && !body.spans && !endsOnLine(body) && !reachesLines(body);
    }

    // A beam or wall across the bay ends at others that are stretched: it keeps its share of them. What ends at two of those is stretched.
    bool holdMore() {
        bool isAny = false;
        for (const auto& [i, j] : touching)
            for (const auto& [one, other] : {std::pair(i, j), std::pair(j, i)}) {
                Body_s& body = bodies[one];
                const Body_s& by = bodies[other];
                // Only a beam or wall that runs along the bay, or askew in it, can hold one that
                // lies across.
                if (body.isHeld || !body.IsAcross() || endsOnLine(body) || by.kind == Slab || by.kind == Opening || by.IsAcross()) continue;
                if (!by.spans && !reachesLines(by)) continue;
                // The end itself has to lie in the other body; passing by or crossing it is not
                // enough.
                body.isHeld = std::ranges::any_of(body.ends, [&](const Vector_c& end) { return by.IsAt(end); });
                isAny |= body.isHeld;
            }
        std::vector<std::array<bool, 2>> ends(bodies.size());
        for (const auto& [i, j] : touching)
            for (const auto& [one, other] : {std::pair(i, j), std::pair(j, i)}) {
                const Reach_s& reach = *bodies[one].reach;
                if (!bodies[other].isHeld || bodies[one].kind == Opening || bodies[one].IsAcross()) continue;
                // A held body lies across, so its low and high are practically the same. For a
                // reach from 0 to 6000, one at 5900 is at the high end.
                const double at = bodies[other].reach->low;
                ends[one][at > (reach.low + reach.high) / 2] = true;
            }
        for (size_t i = 0; i < bodies.size(); ++i) {
            Body_s& body = bodies[i];
            const bool isLow = ends[i][0] || !shift.IsBetween(body.reach->low), isHigh = ends[i][1] || !shift.IsBetween(body.reach->high);
            // Both ends must be fixed, by a held body or by not lying inside the bay, and at least
            // one by a held body. A beam from a line to a held wall is stretched; it may then hold
            // others in the next round.
            if (body.spans || body.IsAcross() || body.kind == Opening || !isLow || !isHigh || !(ends[i][0] || ends[i][1])) continue;
            body.spans = isAny = true;
        }
        return isAny;
    }

    void add(const Group_s& group, std::unordered_map<int, double>& ways) {
        const auto isFloorBeam = [](const Body_s* body) { return body->kind == Beam && body->IsAcross(); };
        if (std::ranges::all_of(group.bodies, isFloorBeam)) return;  // side by side they keep their share of the bay
        double low = Extrema_c::big, high = -low;
        Extrema_c around;
        bool hasAlong = false, hasAcross = false;  // walls
        const bool hasOpening = std::ranges::any_of(group.bodies, [](const Body_s* body) { return body->kind == Opening; });
        for (const Body_s* body : group.bodies) {
            around.Add(body->around);
            if (body->kind == Wall) (body->IsAcross() ? hasAcross : hasAlong) = true;
            // With an opening in the group only openings set its extent, so the walls round a door
            // follow the door.
            if (hasOpening && body->kind != Opening) continue;
            low = std::min(low, body->reach->low);
            high = std::max(high, body->reach->high);
        }
        shift.SetOut((low + high) / 2);
        std::optional<double> way = shift.OfWhole(low, high);
        if (!group.holders.empty()) {
            const auto wayOf = [this](const Body_s* holder) { return shift.At(holder->reach->low); };
            const auto [least, most] = std::ranges::minmax(group.holders | std::views::transform(wayOf));
            // Holders overrule the way of the extent. Ways of 100, 300 and 300 give 200, halfway
            // between the extremes and not their average.
            way = (least + most) / 2;
        }
        if (!way) return;
        for (const Body_s* body : group.bodies) ways[body->reach->id] = *way;
        // Walls both along and across make a room, and what lies wholly inside its box goes along,
        // of whatever material.
        if (!hasAlong || !hasAcross) return;
        constexpr double footing = 300;
        around.Grow(footing);
        for (const Reach_s& one : all) {
            const bool isInside = std::ranges::all_of(one.points, [&](const Vector_c& p) { return around.Contains(ofGrid(p)); });
            // emplace does not replace a way that is already there, while the assignment above
            // does. So a body keeps the way of its own group in whichever order the groups come.
            if (isInside && (shift.IsBetween(one.low) || shift.IsBetween(one.high))) ways.emplace(one.id, *way);
        }
    }

    // These references are kept without a copy, so the object must not outlive the arguments of
    // WaysOfRiders.
    const std::vector<Reach_s>& all;
    const Vector_c direction;
    BayShift_c& shift;
    const std::function<bool(int)>& isOfStair;
    std::unordered_map<int, const Reach_s*> reaches;
    std::unordered_map<int, std::optional<size_t>> numbers;  // of bodies, by their ids
    std::vector<Body_s> bodies;
    // Indices into `bodies`, which stay right when the vector grows.
    std::vector<std::pair<size_t, size_t>> touching;
};

}  // namespace

std::unordered_map<int, double> WaysOfRiders(const std::vector<Reach_s>& all, const Vector_c& direction, BayShift_c& shift,
                                             const std::function<bool(int)>& isOfStair) {
    return Riders_c(all, direction, shift, isOfStair).Ways();
}

}  // namespace model::objects
