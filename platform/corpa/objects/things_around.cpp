/*
 * Answers questions about the surroundings of a part: what kind of body it is, what touches it,
 * which lengths go on in line with it, and which posts, pads or concrete hold it. Neighbours come
 * from a coarse search by boxes in the model, then from a closer test of members or of boxes along
 * the grid. Members, boxes, neighbours and runs are kept by id once found, so they show the
 * geometry of the first request. Some answers also depend on the sets of loose parts and of rows,
 * and so on when they are asked for.
 */
#include "corpa/objects/things.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/storey_walls.h"

using geometry::Dot, geometry::Extrema_c;

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};

}  // namespace

bool Things_c::isOpening(int id) { return typeOf(id) == DB_ANTIMATERIAL; }

// An opening stands for the part that it is cut out of, anything else for itself.
int Things_c::castOf(int id) { return isOpening(id) ? read<db_part_s>(id)->part : id; }

// Posts and level beams square to the change are alike here: neither has any length in its
// direction.
bool Things_c::isAcross(const Reach_s& one) { return one.high - one.low < PointTolerance; }

bool Things_c::isBody(const Reach_s& one) {
    return !one.points.empty() && (typeOf(one.id) == DB_PART || isOpening(one.id) || IsComponentType(typeOf(one.id)));
}

// The limit lets a slab with a fall of 1% pass, at 0.99995, but not one with 2%, at 0.9998.
bool Things_c::isFloor(const Reach_s& one) {
    const db_part_s* const part = typeOf(one.id) == DB_PART || isOpening(one.id) ? read<db_part_s>(one.id) : nullptr;
    PlateFrame_s plate;
    return part && isPlate(*part) && PlacePlate(*part, plate) && std::abs(plate.normal.z) > 0.9999;
}

bool Things_c::isWall(const Reach_s& one) const {
    const db_part_s* const part = typeOf(one.id) == DB_PART ? read<db_part_s>(one.id) : nullptr;
    if (!part || !isConcretePart(*part) || stairs.IsAlongFlight(one)) return false;
    PlateFrame_s plate;
    return isPlate(*part) ? PlacePlate(*part, plate) && std::abs(plate.normal.z) < 1e-4 : IsUprightWall(one.id, up);
}

bool Things_c::isLevel(const Reach_s& one) { return memberOf(one) && std::abs(memberOf(one)->axes.frame.x.z) < 1e-6; }

// The rise is measured against the length in the direction of the change, not along the part: at
// 0.02, a rafter that covers 6000 must rise by more than 120. An arch may begin and end at the
// same height, so its curve is looked at instead of its ends.
bool Things_c::isSloping(const Reach_s& one, double least) const {
    const db_part_s* const part = read<db_part_s>(one.id);
    if (!part || isPlate(*part) || isAcross(one) || stairs.IsAlongFlight(one)) return false;
    Extrema_c line;
    for (const Vector_c& p : part->radius != 0 ? MiddleOfCurve(*part) : one.points) line.Add(p);
    return line.max.z - line.min.z > least * (one.high - one.low);
}

bool Things_c::isStripFooting(const Reach_s& one) {
    constexpr int stripFooting = 4;  // the tens of its kind
    const db_part_s* const part = typeOf(one.id) == DB_PART ? read<db_part_s>(one.id) : nullptr;
    return part && part->kind / 10 == stripFooting;
}

bool Things_c::isAtLineAlong(const Vector_c& p, double near) const {
    // Lines that run along the change are those of the other axis: if the change goes along the
    // local x, they are told apart by their y.
    const size_t other = std::abs(geometry::TransformDirection(plan.axes.toLocal, direction).x) > 0.5 ? 1 : 0;
    const Vector_c own = geometry::TransformDirection(plan.axes.toLocal, p);
    return std::ranges::any_of(plan.at[other], [near, at = other ? own.y : own.x](double line) { return std::abs(line - at) < near; });
}

// Turns a point so that x runs along the change and y level across it: with the direction (0, 1,
// 0), the point (3, 5, 2) becomes (5, -3, 2). The boxes of piecesOf are in these coordinates,
// those from the model are not.
Vector_c Things_c::ofGrid(const Vector_c& p) const { return {Dot(p, direction), direction.x * p.y - direction.y * p.x, p.z}; }

// The ways of both ends, put in the order of the part's points, which may run against the change.
std::vector<double> Things_c::waysOfPoints(const Reach_s& one, double low, double high) const {
    const bool isForward = Dot(one.points.front(), direction) < Dot(one.points.back(), direction);
    return isForward ? std::vector{low, high} : std::vector{high, low};
}

// Two ends near the same line give one entry, that of the low end. isOpenBay relies on this: with
// lines at 0 and 6000, a gap from 100 to 5900 has two entries and is open, while one from 100 to
// 1100 has a single one.
std::map<size_t, double> Things_c::linesOf(double low, double high) const {
    std::map<size_t, double> lines;
    for (const double end : {low, high})
        if (const std::optional<size_t> line = shift.IsOnLine(end, AtLine) ? shift.LineNear(end) : std::nullopt) lines.emplace(*line, end);
    return lines;
}

bool Things_c::isOpenBay(double from, double to) const { return linesOf(from, to).size() > 1; }

const Member_s* Things_c::memberOf(const Reach_s& one) {
    // That something is no member is remembered, too. Pointers to entries stay valid while others
    // are added, so callers may hold several at once.
    const auto [found, isNew] = members.try_emplace(one.id);
    if (isNew && !isOpening(one.id)) found->second = MemberOf(one);
    return found->second ? &*found->second : nullptr;
}

const std::vector<Extrema_c>& Things_c::piecesOf(const Reach_s& one) {
    const auto [found, isNew] = pieces.try_emplace(one.id);
    if (!isNew) return found->second;
    Extrema_c whole;
    for (const Vector_c& p : HullWithMembers(one.id)) whole.Add(ofGrid(p));
    PartAxes_s axes;
    const db_part_s* const part = read<db_part_s>(one.id);
    if (!part || isOpening(one.id) || !isPolybeam(*part) || !PlacePart(*part, axes)) return found->second = {whole};
    // A bent part gets a box for each leg, so that what stands in the corner of an angled wall
    // doesn't seem to touch it. The smaller side is added all round, as the line may lie on a face
    // instead of in the middle.
    const double side = std::min(axes.height, axes.width);  // of its line, on which it may lie
    const Vector_c wide = (axes.height > axes.width ? axes.frame.y * axes.height : axes.frame.z * axes.width) / 2;
    // A strip 10 thick and 1000 wide that lies flat has a half width of 500 with no height, so its
    // legs reach to both edges. If the wide side stands upright, as in a wall, the line alone will
    // do.
    const bool isFolded = std::abs(wide.z) < side;  // a plate, as the steps of a stair
    for (size_t i = 1; i < one.points.size(); ++i) {
        Extrema_c leg;
        for (const size_t end : {i - 1, i})
            for (const Vector_c& edge : isFolded ? std::vector{wide, -wide} : std::vector{Vector_c()})
                leg.Add(ofGrid(one.points[end] + edge));
        leg.Grow(side);
        // The height is that of the whole part, since the points of a leg say nothing of how far
        // the section reaches up and down.
        leg.min.z = whole.min.z;
        leg.max.z = whole.max.z;
        found->second.push_back(leg);
    }
    return found->second;
}

double Things_c::gapOf(int id) {
    constexpr double nib = 150;
    return isOpening(id) ? nib : Joint;
}

bool Things_c::touch(const Reach_s& one, const Reach_s& other) {
    if (const Member_s* a = memberOf(one), *b = memberOf(other); a && b) return a->Touches(*b) || hangsBefore(*a, *b);
    // The larger of the two gaps counts, so an opening finds a part just as that part finds the
    // opening.
    return std::ranges::any_of(piecesOf(one), [&, gap = std::max(gapOf(one.id), gapOf(other.id))](Extrema_c piece) {
        piece.Grow(gap);
        return std::ranges::any_of(piecesOf(other), [&piece](const Extrema_c& its) { return piece.Overlaps(its); });
    });
}

bool Things_c::hangsBefore(const Member_s& a, const Member_s& b) {
    if (!a.IsAlong(up) || !b.IsAlong(up)) return false;
    // Only the room across the change is widened: posts side by side in its direction do not
    // become neighbours by this.
    Extrema_c around = piecesOf(*a.reach).front();
    around.min.y -= Before;
    around.max.y += Before;
    return around.Overlaps(piecesOf(*b.reach).front());
}

std::vector<const Reach_s*> Things_c::findBeside(const Reach_s& one) {
    Extrema_c box = BoxOf(one.id);
    // The search for a post must reach as far as hangsBefore does, or a leaf in front of it would
    // never get to the closer test.
    box.Grow(memberOf(one) && memberOf(one)->IsAlong(up) ? Before : gapOf(one.id));
    std::vector<const Reach_s*> found;
    for (const int id : box.IsEmpty() ? Ids_t() : Model_i::Get()->ObjectsInBox(box)) {
        const auto reach = reaches.find(id);
        if (id == one.id || reach == reaches.end() || !isBody(*reach->second) || id == castOf(one.id) || castOf(id) == one.id) continue;
        if (touch(one, *reach->second)) found.push_back(reach->second);
    }
    return found;
}

// The list is shared by later callers. Who wants to strike something from it has to take a copy,
// as postsUnder does.
const std::vector<const Reach_s*>& Things_c::beside(const Reach_s& one) {
    const auto [known, isNew] = neighbours.try_emplace(one.id);
    if (isNew) known->second = findBeside(one);
    return known->second;
}

std::vector<const Reach_s*> Things_c::membersUnder(const Reach_s& post) const {
    std::vector<const Reach_s*> under;
    for (const Member_s& member : MembersAt(std::ranges::min(post.points, {}, &Vector_c::z), reaches, post.id))
        under.push_back(member.reach);
    return under;
}

// Finds posts only once they are in `rows`. Pieces no higher than 500 don't count as wall, and the
// distance of 350 applies along the change, not across it.
std::vector<const Reach_s*> Things_c::postsNear(const Reach_s& one) {
    Extrema_c box = BoxOf(one.id);
    box.Grow(AtLine);
    std::vector<const Reach_s*> found;
    for (const int id : box.IsEmpty() ? Ids_t() : Model_i::Get()->ObjectsInBox(box)) {
        const Member_s* const post = rows.contains(id) ? memberOf(*reaches.at(id)) : nullptr;
        if (!post || !post->IsAlong(up)) continue;
        Extrema_c around = piecesOf(*post->reach).front();
        around.min.x -= AtLine;
        around.max.x += AtLine;
        const auto standsThere = [&](const Extrema_c& piece) { return piece.max.z - piece.min.z > Narrow && piece.Overlaps(around); };
        if (std::ranges::any_of(piecesOf(one), standsThere)) found.push_back(post->reach);
    }
    return found;
}

bool Things_c::isAtFrame(const Vector_c& p, int self) {
    const Member_s* const own = memberOf(*reaches.at(self));
    // The tolerance grows by half the smaller side of the part itself, so that a member beside its
    // axis is still found.
    const double half = own ? std::min(own->axes.height, own->axes.width) / 2 : 0;
    return std::ranges::any_of(MembersAt(p, reaches, self, Joint + half),
                               [&](const Member_s& one) { return !loose.contains(one.reach->id); });
}

const Things_c::Run_s& Things_c::runOf(const Reach_s& one) {
    if (const auto known = runs.find(one.id); known != runs.end()) return known->second;
    Run_s run{&one, &one};
    std::vector<const Reach_s*> pieces{&one};
    // The list grows during the loop, so it is walked by index: lengths found at one end are
    // searched for further ones in turn.
    for (size_t i = 0; i < pieces.size(); ++i)
        for (const Vector_c& end : pieces[i]->points)
            for (const Member_s& next : MembersAt(end, reaches, pieces[i]->id)) {
                const auto endsThere = [&end](const Vector_c& p) { return geometry::Distance(p, end) < Joint; };
                // The next length must have an end of its own here. One that merely passes this
                // place doesn't continue the run.
                if (!next.IsAlong(memberOf(one)->axes.frame.x) || std::ranges::none_of(next.reach->points, endsThere)) continue;
                if (std::ranges::find(pieces, next.reach) != pieces.end()) continue;
                if (next.reach->low < run.first->low) run.first = next.reach;
                if (next.reach->high > run.last->high) run.last = next.reach;
                pieces.push_back(next.reach);
            }
    // All lengths found share one result. Three of 6000 in a row each have a run from 0 to 18000,
    // by which goesOn sees that there is more than the length itself.
    for (const Reach_s* const piece : pieces) runs.emplace(piece->id, run);
    return runs.at(one.id);
}

bool Things_c::goesOn(const Reach_s& one) {
    const Run_s& run = runOf(one);
    return run.last->high - run.first->low > one.high - one.low + Joint;
}

std::vector<const Reach_s*> Things_c::postsUnder(const Reach_s& rail) {
    std::vector<const Reach_s*> posts = beside(rail);
    std::erase_if(posts, [this](const Reach_s* other) {
        const Member_s* const post = isAcross(*other) ? memberOf(*other) : nullptr;
        return !post || !post->IsAlong(up);
    });
    const auto isHigher = [&rail](const Reach_s* post) {
        return std::ranges::max(post->points, {}, &Vector_c::z).z > rail.points[0].z + Joint;
    };
    // Posts that end at the rail carry it in any case. Higher ones count only if they are of a
    // railing, and if at least one such post stands between the ends of this rail, not just at one
    // of them.
    const bool passesAny = std::ranges::any_of(posts, [&](const Reach_s* post) {
        return isHigher(post) && post->low > rail.low + Joint && post->low < rail.high - Joint && BelongsToRailing(post->id);
    });
    std::erase_if(posts, [&](const Reach_s* post) { return isHigher(post) && !(passesAny && BelongsToRailing(post->id)); });
    return posts;
}

const Reach_s* Things_c::postAt(const Reach_s& rail, double end) {
    const Reach_s* nearest = nullptr;
    // Distances count from the face of the post: an end 55 from the axis of a post with a half
    // depth of 50 is 5 away, and one inside the post gets a negative distance. What is no post
    // gets the current limit and so is passed over.
    double least = Joint;
    for (const Reach_s* const other : beside(rail)) {
        const Member_s* const post = isAcross(*other) ? memberOf(*other) : nullptr;
        const double away = post && post->IsAlong(up) ? std::abs(other->low - end) - post->HalfDepth(direction) : least;
        if (away >= least) continue;
        least = away;
        nearest = other;
    }
    return nearest;
}

const Reach_s* Things_c::postPassed(const Reach_s& rail, double end) {
    constexpr double projection = 400;
    const Run_s& run = runOf(rail);
    if (std::min(std::abs(end - run.first->low), std::abs(end - run.last->high)) > Joint) return nullptr;  // the next length goes on there
    std::map<double, const Reach_s*> passed;                                                               // by their distance from the end
    for (const Reach_s* const other : beside(rail)) {
        const Member_s* const post = isAcross(*other) ? memberOf(*other) : nullptr;
        if (post && post->IsAlong(up) && other->low >= rail.low && other->low <= rail.high)
            passed.emplace(std::abs(other->low - end), other);
    }
    if (passed.empty()) return nullptr;
    const auto& [away, last] = *passed.begin();
    // A longer overhang is accepted if it is shorter than the last spacing of a row. With posts
    // 700 and 2200 from the end, 700 is less than the 1500 between them, so the nearest one is
    // taken although it is beyond 400.
    const bool isOnRow = passed.size() > 2 && rows.contains(last->id) && away < std::next(passed.begin())->first - away;
    return away < projection || isOnRow ? last : nullptr;
}

const Reach_s* Things_c::padAt(const Reach_s& beam, double end) {
    for (const Reach_s* const other : beside(beam)) {
        const Member_s* const pad = isAcross(*other) && !loose.contains(other->id) ? memberOf(*other) : nullptr;
        // The beam must end at a face of the pad, the near or the far one. An end over the middle
        // of a wide pad doesn't match.
        if (pad && shift.IsOnLine(other->low, OnLine) && std::abs(std::abs(other->low - end) - pad->HalfDepth(direction)) < Joint)
            return other;
    }
    return nullptr;
}

std::vector<const Reach_s*> Things_c::bearersUnder(const Reach_s& beam, double at) {
    constexpr double thickest = 120;
    const Member_s* const member = memberOf(beam);
    std::vector<const Reach_s*> bearers;
    // Members across the change are left out also because their length in its direction, by which
    // the share is divided below, is nil.
    if (!member || isAcross(beam) || isConcretePart(*read<db_part_s>(beam.id))) return bearers;
    const Vector_c &from = member->axes.frame.start, way = member->axes.frame.end - from;
    const double share = std::clamp((at - Dot(from, direction)) / Dot(way, direction), 0.0, 1.0);
    const Vector_c underside = from + way * share - up * member->HalfDepth(up);
    // The search runs 500 to either side along the beam's direction of change and 120 down from
    // its underside, but has no width across.
    Extrema_c under;
    for (const double aside : {-Narrow, Narrow}) under.Add(underside + direction * aside);
    under.min.z -= thickest;
    for (const int id : Model_i::Get()->ObjectsInBox(under)) {
        const auto found = id == beam.id ? reaches.end() : reaches.find(id);
        const db_part_s* const part = found == reaches.end() || typeOf(id) != DB_PART ? nullptr : read<db_part_s>(id);
        // Concrete that rises past the underside stands beside the beam and doesn't bear it. With
        // the underside at 3000, a pier up to 2950 counts, a wall that goes on to 3500 doesn't.
        if (part && isConcretePart(*part) && BoxOf(id).max.z < under.max.z + Joint) bearers.push_back(found->second);
    }
    return bearers;
}

}  // namespace model::objects
