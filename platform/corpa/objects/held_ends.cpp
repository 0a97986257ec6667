#include "corpa/objects/held_ends.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <unordered_set>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"
#include "geometry/current_system.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr double node = 300;
constexpr double grouted = 100;  // between steel and concrete

std::optional<Member_s> barOf(int id) {  // that the user has drawn
    const auto* const part = typeOf(id) == DB_PART && !find(id)->father ? read<db_part_s>(id) : nullptr;
    return part && !isPlate(*part) && !isItem(*part) ? MemberOf({id, PointsThatLie(id), 0, 0}) : std::nullopt;
}

const Vector_c& endOf(const Member_s& bar, bool isLast) { return isLast ? bar.axes.b : bar.axes.a; }

bool isUpright(const Member_s& bar) { return std::abs(bar.axes.frame.x.z) > 0.99; }

// Of a girder, which may lie there on a wall, or a purlin on a truss
Vector_c undersideOf(const Member_s& bar, bool isLast) {
    constexpr Vector_c up{0, 0, 1};
    return isUpright(bar) ? endOf(bar, isLast) : (isLast ? bar.axes.frame.end : bar.axes.frame.start) - up * bar.HalfDepth(up);
}

bool mayCarry(int part) { return Model_i::Get()->IsConcrete(part) || barOf(part); }  // no plate

// How far a floor or a roof lies above this place: one that slopes has a box that says nothing.
std::optional<double> heightOver(int part, const Vector_c& p) {
    constexpr double steepest = 0.5;  // a cosine
    const auto* const record = read<db_part_s>(part);
    PlateFrame_s plate;
    if (!record || !isPlate(*record) || !PlacePlate(*record, plate) || std::abs(plate.normal.z) < steepest) return std::nullopt;
    const double out = Dot(plate.origin - p, plate.normal);
    return std::min((out + plate.from) / plate.normal.z, (out + plate.to) / plate.normal.z);
}

bool liesOver(int part, const Vector_c& p) {
    geometry::Extrema_c box;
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
    const std::optional<Member_s> bar = barOf(part);
    if (!reaches(part, bar, end) || liesOver(part, end)) return false;
    if (!bar) return true;
    const bool goesOn = Distance(bar->axes.a, end) > Joint && Distance(bar->axes.b, end) > Joint;
    return goesOn || (isUpright(*bar) && (!isFoot || std::min(bar->axes.a.z, bar->axes.b.z) < end.z - Joint));
}

geometry::Extrema_c boxAt(const Member_s& bar, bool isLast) {
    geometry::Extrema_c box;
    box.Add(endOf(bar, isLast));
    box.Add(undersideOf(bar, isLast));
    return box;
}

Ids_t partsAround(geometry::Extrema_c box) {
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
    const std::optional<Member_s> post = isUpright(rail) ? std::nullopt : barOf(id);
    if (!post || !isUpright(*post)) return std::nullopt;
    const Vector_c &x = rail.axes.frame.x, &up = post->axes.frame.x, across = geometry::Normalised(geometry::Cross(x, up));
    const Vector_c out = post->axes.frame.start - rail.axes.frame.start;
    const double at = Dot(out, x), height = Dot(rail.axes.frame.start + x * at - post->axes.frame.start, up);
    const double beside = std::abs(Dot(out, across)) - post->HalfDepth(across);
    return height > 0 && height < post->length && beside > 0 && beside < rail.HalfDepth(across) + Joint ? std::optional(at) : std::nullopt;
}

bool endsOnPost(const Member_s& rail, bool isLast, int id) {
    const std::optional<double> at = placeOfPost(rail, id);
    return at && std::abs(*at - (isLast ? rail.length : 0)) < barOf(id)->HalfDepth(rail.axes.frame.x) + Joint;
}

// Their connection holds the rail there, too, but its end is in the air.
bool isPassed(const Member_s& rail, bool isLast, int id, const Ids_t& connections) {
    const auto isFine = [](int connection) { return Model_i::Get()->GetJointStatus(connection) == 0; };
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

}  // namespace

HeldEnds_c::HeldEnds_c(const Ids_t& changing, bool withTheirOwn) {
    if (changing.size() >= db().Count(DB_PART)) return;  // nothing stays behind
    const geometry::SystemScope global{geoTransformation_t()};
    const std::unordered_set<int> all(changing.begin(), changing.end());
    std::unordered_set<int> beside;
    const auto add = [&](const Ids_t& ids) {
        std::ranges::copy_if(ids, std::inserter(beside, beside.end()), [&](int id) { return !all.contains(id); });
    };
    if (geometry::Extrema_c box; 2 * all.size() < db().Count(DB_PART)) {
        for (const int by : all)
            if (typeOf(by) == DB_PART && !find(by)->father && Model_i::Get()->GetExtrema(by, GlobalBox, box)) add(partsAround(box));
    } else {
        add(db().Ids(DB_PART));
    }
    const auto note = [&](int id, bool byChanging) {
        const std::optional<Member_s> bar = barOf(id);
        for (const bool isLast : {false, true}) {
            if (!bar || (isUpright(*bar) && endOf(*bar, isLast).z > endOf(*bar, !isLast).z)) continue;  // a post stands, whatever lay on it
            for (const int by : partsAround(boxAt(*bar, isLast))) {
                const bool isSeen = !byChanging && !withTheirOwn && !(isUpright(*bar) && Model_i::Get()->IsConcrete(by));
                if (isSeen || all.contains(by) != byChanging) continue;
                const bool liesOnIt = mayCarry(by) && holds(by, undersideOf(*bar, isLast), false);
                if (liesOnIt || holds(by, endOf(*bar, isLast), isUpright(*bar)) || endsOnPost(*bar, isLast, by))
                    ends[{id, isLast}].push_back(by);
            }
        }
    };
    for (const int id : beside) note(id, true);
    for (const int id : all) note(id, false);
    plates = HeldPlates_c(all, beside);
}

HeldEnds_c::HeldEnds_c(const Ids_t& originals, const Ids_t& copies) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::unordered_set<int> all(originals.begin(), originals.end());
    for (size_t i = 0; i < originals.size(); ++i) {
        const std::optional<Member_s> post = barOf(originals[i]);
        if (!post || !isUpright(*post)) continue;
        const bool isLast = post->axes.b.z < post->axes.a.z;
        Ids_t under = partsAround(boxAt(*post, isLast));
        const auto carries = [&](int id) { return Model_i::Get()->IsConcrete(id) && holds(id, endOf(*post, isLast), true); };
        std::erase_if(under, [&](int id) { return all.contains(id) || !carries(id); });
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
        const std::optional<Member_s> bar = find(one.first) ? barOf(one.first) : std::nullopt;
        const auto isJoined = [&](int id) {
            const Ids_t connections = bar && find(id) ? connectionsBetween(id, one.first) : Ids_t();
            return !connections.empty() && !isPassed(*bar, one.second, id, connections);
        };
        if (!bar || std::ranges::any_of(by, isJoined) || isToldByBasePlate(one.first)) continue;  // the connection tells
        const Vector_c& end = endOf(*bar, one.second);
        if (isUpright(*bar) && standsOnBeamBelow(one.first, end)) continue;
        const auto holdsIt = [&](int id) {
            const std::optional<Member_s> other = barOf(id);
            const auto hungThere = [&](bool isLast) {
                const auto its = other ? ends.find({id, isLast}) : ends.end();
                return its != ends.end() && Distance(endOf(*other, isLast), end) < node && !isStillJoined(id, its->second);
            };
            const bool isFloor = !other || (Model_i::Get()->IsConcrete(id) && !isUpright(*other));  // or a plank of one
            const auto reachesTo = [&](const Vector_c& p) {
                return reaches(id, other, p) && !(isFloor && !has(by, id) && liesOver(id, p));
            };
            const bool liesOnIt = mayCarry(id) && reachesTo(undersideOf(*bar, one.second));
            return id != one.first && !hungThere(false) && !hungThere(true) &&
                   (liesOnIt || reachesTo(end) || endsOnPost(*bar, one.second, id));
        };
        if (std::ranges::none_of(partsAround(boxAt(*bar, one.second)), holdsIt)) addOnce(found, one.first);
    }
    return found;
}

}  // namespace model::objects
