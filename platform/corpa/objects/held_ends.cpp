/*
 * Remembers which ends of bars rested on something before a change, and tells afterwards which of
 * them rest on nothing. The first constructor has to run before the change: it finds the
 * neighbours of the changing parts, notes in `ends` who holds which end, then in `overhangs` how
 * far bars reach out past their outermost support. The second notes copied posts whose original
 * stood on concrete that was not copied. Hanging looks at the model as it is then, passes over
 * ends whose connections tell by themselves, searches for a holder at the others, and adds what
 * HeldPlates_c and HungPosts_c find.
 */
#include "corpa/objects/held_ends.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <unordered_set>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/drawn_bar.h"
#include "corpa/objects/place.h"
#include "corpa/objects/straight_member.h"
#include "corpa/objects/unheld.h"
#include "geometry/current_system.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr double node = 300;
constexpr double grouted = 100;  // between steel and concrete

const Vector_c& endOf(const Member_s& bar, bool isLast) { return isLast ? bar.axes.b : bar.axes.a; }

// Of a girder, which may lie there on a wall, or a purlin on a truss
Vector_c undersideOf(const Member_s& bar, bool isLast) {
    constexpr Vector_c up{0, 0, 1};
    return IsUpright(bar) ? endOf(bar, isLast) : (isLast ? bar.axes.frame.end : bar.axes.frame.start) - up * bar.HalfDepth(up);
}

bool mayCarry(int part) { return Model_i::Get()->IsConcrete(part) || DrawnBar(part); }  // no plate

// How far a floor or a roof lies above this place: one that slopes has a box that says nothing.
std::optional<double> heightOver(int part, const Vector_c& p) {
    constexpr double steepest = 0.5;  // a cosine
    const auto* const record = read<db_part_s>(part);
    PlateFrame_s plate;
    if (!record || !isPlate(*record) || !PlacePlate(*record, plate) || std::abs(plate.normal.z) < steepest) return std::nullopt;
    // Measured straight up from p to both faces of the plate; the lesser is its underside,
    // whichever way the normal points. With the origin 200 above p and faces at -10 and 0 along an
    // upward normal this gives 190; with the normal downward and faces at 0 and 10, `out` is -200
    // and it is 190 again.
    const double out = Dot(plate.origin - p, plate.normal);
    return std::min((out + plate.from) / plate.normal.z, (out + plate.to) / plate.normal.z);
}

bool liesOver(int part, const Vector_c& p) {
    geometry::Extrema_c box;
    // What has no box counts as lying over, and so holds nothing. The -1 lets an underside that is
    // just less than 1 below p still count as above it.
    return !Model_i::Get()->GetExtrema(part, GlobalBox, box) || heightOver(part, p).value_or(box.min.z - p.z) > -1;
}

bool reaches(int part, const std::optional<Member_s>& asBar, const Vector_c& p) {
    geometry::Extrema_c box;
    const double gap = Model_i::Get()->IsConcrete(part) ? grouted : Joint;
    if (asBar) return asBar->DistanceTo(p) < gap;
    if (!Model_i::Get()->GetExtrema(part, GlobalBox, box)) return false;
    box.Grow(gap);
    return box.Contains(p);
}

// Beams that end at the same column don't hold each other, and a floor holds none of those below it.
bool holds(int part, const Vector_c& end, bool isFoot) {
    const std::optional<Member_s> bar = DrawnBar(part);
    if (!reaches(part, bar, end) || liesOver(part, end)) return false;
    if (!bar) return true;
    // A bar that passes the end holds it. One that ends there does so only if it is upright and,
    // under a foot, starts lower: a column carries the one on top of it, but two that stand side
    // by side on one level don't carry each other.
    const bool goesOn = Distance(bar->axes.a, end) > Joint && Distance(bar->axes.b, end) > Joint;
    return goesOn || (IsUpright(*bar) && (!isFoot || std::min(bar->axes.a.z, bar->axes.b.z) < end.z - Joint));
}

geometry::Extrema_c boxAt(const Member_s& bar, bool isLast) {
    geometry::Extrema_c box;
    box.Add(endOf(bar, isLast));
    box.Add(undersideOf(bar, isLast));
    return box;
}

Ids_t partsAround(geometry::Extrema_c box) {
    // The search goes 100 further than the box, as `reaches` allows that much to concrete.
    box.Grow(grouted);
    Ids_t found = Model_i::Get()->ObjectsInBox(box);
    std::erase_if(found, [](int id) { return typeOf(id) != DB_PART || find(id)->father; });
    return found;
}

Ids_t connectionsBetween(int a, int b) {
    const Ids_t ofOther = Model_i::Get()->GetComponents(b);
    Ids_t between = Model_i::Get()->GetComponents(a);
    std::erase_if(between, [&](int id) { return !has(ofOther, id); });
    return between;
}

// How far along the rail that lies on its flange it stands. None: it holds none, or the rail ends at its side.
std::optional<double> placeOfPost(const Member_s& rail, int id) {
    const std::optional<Member_s> post = IsUpright(rail) ? std::nullopt : DrawnBar(id);
    if (!post || !IsUpright(*post)) return std::nullopt;
    const Vector_c &x = rail.axes.frame.x, &up = post->axes.frame.x, across = geometry::Normalised(geometry::Cross(x, up));
    const Vector_c out = post->axes.frame.start - rail.axes.frame.start;
    const double at = Dot(out, x), height = Dot(rail.axes.frame.start + x * at - post->axes.frame.start, up);
    // The gap from the axis of the rail to the near face of the post. With a rail of half width
    // 50, a post of half depth 40 and axes 90 apart it is 50, so they touch; with axes 30 apart it
    // is -10, the post stands in the line of the rail, and there is no place.
    const double beside = std::abs(Dot(out, across)) - post->HalfDepth(across);
    return height > 0 && height < post->length && beside > 0 && beside < rail.HalfDepth(across) + Joint ? std::optional(at) : std::nullopt;
}

bool endsOnPost(const Member_s& rail, bool isLast, int id) {
    const std::optional<double> at = placeOfPost(rail, id);
    // 0 and the length are the two ends along the rail, and the post reaches half its depth to
    // either side of its own axis.
    return at && std::abs(*at - (isLast ? rail.length : 0)) < DrawnBar(id)->HalfDepth(rail.axes.frame.x) + Joint;
}

// Their connection holds the rail there, too, but its end is in the air.
bool isPassed(const Member_s& rail, bool isLast, int id, const Ids_t& connections) {
    const auto isFine = [](int connection) { return Model_i::Get()->GetJointStatus(connection) == 0; };
    // One connection with another status than 0 is enough to make this false; Hanging then takes
    // the end as joined and doesn't search for a holder.
    return placeOfPost(rail, id) && !endsOnPost(rail, isLast, id) && std::ranges::all_of(connections, isFine);
}

bool isToldByBasePlate(int bar) {
    return std::ranges::any_of(Model_i::Get()->GetComponents(bar), [](int id) {
        return Model_i::Get()->GetJointStatus(id) != 0 && Model_i::Get()->GetConnection(id).parts.size() == 1;
    });
}

// Of a railing, under the grating in which it was drawn to stand
bool standsOnBeamBelow(int post, const Vector_c& foot) {
    constexpr double grating = 100;
    return std::ranges::any_of(Model_i::Get()->GetComponents(post), [&](int connection) {
        return std::ranges::any_of(Model_i::Get()->GetConnection(connection).parts, [&](int id) {
            geometry::Extrema_c box;
            return id != post && Model_i::Get()->GetExtrema(id, GlobalBox, box) && box.max.z < foot.z + Joint &&
                   box.max.z > foot.z - grating;
        });
    });
}

struct Seat_s {
    double at;  // from that end
    int by;
};

// Under the bar, or past it: a beam that only ends at its side hangs on it.
bool carriesAt(int by, const std::optional<Member_s>& other, const Member_s& bar, const Vector_c& p) {
    constexpr Vector_c up{0, 0, 1};
    geometry::Extrema_c box;
    const Vector_c underside = p - up * bar.HalfDepth(up);
    if (!Model_i::Get()->GetExtrema(by, GlobalBox, box)) return false;
    if (other && IsUpright(*other) && box.min.z > underside.z - Joint) return false;  // it stands on the bar
    const double aside = bar.HalfDepth(geometry::Normalised(geometry::Cross(bar.axes.frame.x, up)));
    const bool passes = !other || IsUpright(*other) || CrossingOf(other->axes, bar.axes, aside + Joint),
               isUnder = box.max.z < underside.z + Joint;
    // What passes carries at the underside or at the axis of the bar; what is merely below carries
    // at the underside alone; a post at the side of a rail carries wherever placeOfPost finds a
    // place.
    return ((passes || isUnder) && holds(by, underside, false)) || (passes && holds(by, p, false)) || placeOfPost(bar, by);
}

// What carries it between its ends, or there, the outermost first: as the columns do over which a rafter reaches out
std::vector<Seat_s> seatsOf(int id, const Member_s& bar, bool isLast) {
    constexpr double leastAngle = 0.1, level = 0.2;
    std::vector<Seat_s> seats;
    geometry::Extrema_c box;
    if (!Model_i::Get()->GetExtrema(id, GlobalBox, box)) return seats;
    const Vector_c &start = bar.axes.frame.start, &x = bar.axes.frame.x;
    const bool leans = std::abs(x.z) > level;
    for (const int by : partsAround(box)) {
        const std::optional<Member_s> other = DrawnBar(by);
        const bool areWebs = leans && other && IsOfBracing(by) && IsOfBracing(id);  // that pass each other
        // `box` changes its meaning here: for what is no bar it now holds the extent of `by`,
        // whose middle is the place below. The loop has its ids already, so nothing else needs the
        // old one.
        if (by == id || !mayCarry(by) || areWebs || (!other && !Model_i::Get()->GetExtrema(by, GlobalBox, box))) continue;
        const std::optional<Vector_c> place = other ? CrossingOf(bar.axes, other->axes, -node, leastAngle) : (box.min + box.max) / 2;
        if (!place) continue;
        // Crossings past an end are pulled back to it, then measured from the end in question: on
        // a bar of 6000 a support at 5800 is at 200 from the last end.
        const double at = std::clamp(Dot(*place - start, x), 0.0, bar.length);
        if (carriesAt(by, other, bar, start + x * at)) seats.push_back({isLast ? bar.length - at : at, by});
    }
    std::ranges::sort(seats, {}, &Seat_s::at);
    return seats;
}

// To what goes on there, or ends there, too: as rafters do at their ridge. What lies on it, or ends at its side, doesn't carry it.
bool isJoinedAtEnd(int id, const Member_s& bar, bool isLast) {
    const Vector_c& end = endOf(bar, isLast);
    geometry::Extrema_c around = boxAt(bar, isLast), box;
    around.Grow(node);
    const auto endsThere = [&](int by) {
        const std::optional<Member_s> other = by == id ? std::nullopt : DrawnBar(by);
        return other && (Distance(other->axes.a, end) < Joint || Distance(other->axes.b, end) < Joint);
    };
    const auto goesOnThere = [&](int by) {
        const std::optional<Member_s> other = DrawnBar(by);
        if (!other || !Model_i::Get()->GetExtrema(by, GlobalBox, box) || !box.Overlaps(around) || liesOver(by, end)) return false;
        return bar.DistanceTo(other->axes.a) > Joint && bar.DistanceTo(other->axes.b) > Joint;
    };
    return std::ranges::any_of(partsAround(boxAt(bar, isLast)), endsThere) || std::ranges::any_of(HoldersOf(id), goesOnThere);
}

}  // namespace

HeldEnds_c::HeldEnds_c(const Ids_t& changing, bool withTheirOwn) {
    if (changing.size() >= db().Count(DB_PART)) return;  // nothing stays behind
    // Places are compared before and after the change, so both constructors and Hanging work in
    // the same system. HeldPlates_c sets none itself and runs within this one.
    const geometry::SystemScope global{geoTransformation_t()};
    const std::unordered_set<int> all(changing.begin(), changing.end());
    std::unordered_set<int> beside;
    const auto add = [&](const Ids_t& ids) {
        std::ranges::copy_if(ids, std::inserter(beside, beside.end()), [&](int id) { return !all.contains(id); });
    };
    // For few changing parts a search around each is enough; from half of the model on, whatever
    // part stays counts as beside them.
    if (geometry::Extrema_c box; 2 * all.size() < db().Count(DB_PART)) {
        for (const int by : all)
            if (typeOf(by) == DB_PART && !find(by)->father && Model_i::Get()->GetExtrema(by, GlobalBox, box)) add(partsAround(box));
    } else {
        add(db().Ids(DB_PART));
    }
    // Called with true for a part that stays, to note its holders among the changing ones, and
    // with false for a changing part, to note those that stay.
    const auto note = [&](int id, bool byChanging) {
        const std::optional<Member_s> bar = DrawnBar(id);
        for (const bool isLast : {false, true}) {
            if (!bar || (IsUpright(*bar) && endOf(*bar, isLast).z > endOf(*bar, !isLast).z)) continue;  // a post stands, whatever lay on it
            for (const int by : partsAround(boxAt(*bar, isLast))) {
                // Without `withTheirOwn` a changing bar is followed only as a post on concrete.
                const bool isSeen = !byChanging && !withTheirOwn && !(IsUpright(*bar) && Model_i::Get()->IsConcrete(by));
                if (isSeen || all.contains(by) != byChanging) continue;
                const bool liesOnIt = mayCarry(by) && holds(by, undersideOf(*bar, isLast), false);
                if (liesOnIt || holds(by, endOf(*bar, isLast), IsUpright(*bar)) || endsOnPost(*bar, isLast, by))
                    ends[{id, isLast}].push_back(by);
            }
        }
    };
    for (const int id : beside) note(id, true);
    for (const int id : all) note(id, false);
    // After the notes above, as an end with a known holder there is skipped.
    for (const int id : beside) noteOverhangs(id, all);
    plates = HeldPlates_c(all, beside);
    posts = HungPosts_c(all, beside);
}

void HeldEnds_c::noteOverhangs(int id, const std::unordered_set<int>& changing) {
    const std::optional<Member_s> bar = DrawnBar(id);
    constexpr double steepest = 0.65;  // of what lies on others: webs of trusses end at their chords
    if (!bar || std::abs(bar->axes.frame.x.z) > steepest) return;
    for (const bool isLast : {false, true}) {
        if (ends.contains({id, isLast})) continue;
        const std::vector<Seat_s> seats = seatsOf(id, *bar, isLast);
        Overhang_s out;
        // `seats` runs from the outermost inward, and supports less than 300 behind the first
        // count as one with it: of those at 200, 350 and 900 the first two are taken.
        for (const Seat_s& seat : seats)
            if (seat.at < seats[0].at + node) out.by.push_back(seat.by);
        const auto goes = [&changing](int by) { return changing.contains(by) && !HangsFromAbove(by); };
        // Without seats `out.by` is empty and this goes on to the other end, so seats[0] below
        // exists.
        if (std::ranges::none_of(out.by, goes) || isJoinedAtEnd(id, *bar, isLast)) continue;
        out.length = seats[0].at;
        overhangs.emplace(End_t{id, isLast}, out);
    }
}

bool HeldEnds_c::isLonger(const End_t& end, const Overhang_s& was) const {
    const std::optional<Member_s> bar = DrawnBar(end.first);
    const auto isJoined = [&end](int by) { return find(by) && !connectionsBetween(by, end.first).empty(); };
    if (!bar || std::ranges::any_of(was.by, isJoined)) return false;
    // With an overhang of 200 before, a support at 450 still does, and so does a former one at any
    // distance; if the first is now another at 2000, or there is none, the bar reaches out
    // further.
    const auto holdsAsBefore = [&was](const Seat_s& seat) { return seat.at < was.length + node || has(was.by, seat.by); };
    return std::ranges::none_of(seatsOf(end.first, *bar, end.second), holdsAsBefore);
}

HeldEnds_c::HeldEnds_c(const Ids_t& originals, const Ids_t& copies) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::unordered_set<int> all(originals.begin(), originals.end());
    for (size_t i = 0; i < originals.size(); ++i) {
        const std::optional<Member_s> post = DrawnBar(originals[i]);
        if (!post || !IsUpright(*post)) continue;
        const bool isLast = post->axes.b.z < post->axes.a.z;
        Ids_t under = partsAround(boxAt(*post, isLast));
        const auto carries = [&](int id) { return Model_i::Get()->IsConcrete(id) && holds(id, endOf(*post, isLast), true); };
        std::erase_if(under, [&](int id) { return all.contains(id) || !carries(id); });
        // `copies` holds one run of the originals after another: with 3 originals and 9 copies,
        // those of number 1 are at 1, 4 and 7. A 0 among them is passed over.
        for (size_t copy = i; !under.empty() && copy < copies.size(); copy += originals.size())
            if (copies[copy]) ends[{copies[copy], isLast}] = under;
    }
}

Ids_t HeldEnds_c::Hanging() const {
    const geometry::SystemScope global{geoTransformation_t()};
    const auto isFine = [](int connection) { return Model_i::Get()->GetJointStatus(connection) == 0; };
    const auto isStillJoined = [&](int bar, const Ids_t& by) {
        return std::ranges::any_of(by, [&](int id) { return find(id) && std::ranges::any_of(connectionsBetween(id, bar), isFine); });
    };
    Ids_t found = plates.Hanging();
    for (const auto& [one, by] : ends) {
        const std::optional<Member_s> bar = find(one.first) ? DrawnBar(one.first) : std::nullopt;
        const auto isJoined = [&](int id) {
            const Ids_t connections = bar && find(id) ? connectionsBetween(id, one.first) : Ids_t();
            return !connections.empty() && !isPassed(*bar, one.second, id, connections);
        };
        if (!bar || std::ranges::any_of(by, isJoined) || isToldByBasePlate(one.first)) continue;  // the connection tells
        const Vector_c& end = endOf(*bar, one.second);
        if (IsUpright(*bar) && standsOnBeamBelow(one.first, end)) continue;
        const auto holdsIt = [&](int id) {
            const std::optional<Member_s> other = DrawnBar(id);
            // What lost its own hold at this place can't hold others: two beams that met on a
            // deleted column would otherwise keep each other up.
            const auto hungThere = [&](bool isLast) {
                const auto its = other ? ends.find({id, isLast}) : ends.end();
                return its != ends.end() && Distance(endOf(*other, isLast), end) < node && !isStillJoined(id, its->second);
            };
            const bool isFloor = !other || (Model_i::Get()->IsConcrete(id) && !IsUpright(*other));  // or a plank of one
            const auto reachesTo = [&](const Vector_c& p) {
                // A floor above the end doesn't hold it unless it was noted as its holder before.
                return reaches(id, other, p) && !(isFloor && !has(by, id) && liesOver(id, p));
            };
            const bool liesOnIt = mayCarry(id) && reachesTo(undersideOf(*bar, one.second));
            // Looser than `holds`: a bar that just ends there counts, too, as long as it hasn't
            // lost its own hold.
            return id != one.first && !hungThere(false) && !hungThere(true) &&
                   (liesOnIt || reachesTo(end) || endsOnPost(*bar, one.second, id));
        };
        if (std::ranges::none_of(partsAround(boxAt(*bar, one.second)), holdsIt)) addOnce(found, one.first);
    }
    for (const auto& [end, was] : overhangs)
        if (isLonger(end, was)) addOnce(found, end.first);
    for (const int post : posts.Hanging()) addOnce(found, post);
    return found;
}

}  // namespace model::objects
