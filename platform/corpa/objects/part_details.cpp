/*
 * Finds out how a part has gone from an earlier state to its present one, and makes what belongs
 * to it follow. Both states are boiled down to landmark points and a direction, from which WayOf
 * derives one movement and whether that explains the whole change. FollowParts asks the caller for
 * the earlier state, moves the details with their points by that movement, and then leaves to
 * FollowShapes what the movement does not explain. Mirroring can't be read from the landmarks of a
 * symmetric part, so it is kept as an attribute on the definition points and carried along as a
 * flag.
 */
#include "corpa/objects/part_details.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/ties.h"
#include "geometry/matrix_math.h"
#include "voluma/frame.h"

namespace model::objects {

namespace {

// Two points nearer to each other than this count as one, in all comparisons of landmarks below.
constexpr double samePlace = 0.5;
constexpr Roles_c belonging{Role_e::LivesOn, Role_e::LiesIn, Role_e::Joins, Role_e::Bolts};

struct Landmarks_s {  // by which one sees where a part has gone, and how it has turned
    std::vector<Vector_c> points;
    Vector_c aside;  // square to the way from one to the next
};

// The corners of a plate with its normal, the bends of a polybeam, or both ends of a straight
// part. The ends come from the snapshot and not from the record, which holds just the ids of its
// points. A turn of a straight part about its own axis shows in `aside` alone.
Landmarks_s landmarksOf(const PartThen_s& one) {
    const db_part_s& part = *one.part;
    if (PlateFrame_s frame; isPlate(part) && PlacePlate(part, frame)) return {pointsOf(part.contour), frame.normal};
    const std::vector<Vector_c> line = isPolybeam(part) ? pointsOf(part.contour) : std::vector{one.start, one.end};
    return {line, solids::PlacePart(line[0], line[1], part.up, {}, 0, 0).z};
}

// Axes at one landmark with x towards another. There are none where the two coincide or where
// `aside` runs along the way between them, as no third direction could be derived then.
std::optional<geoTransformation_t> systemAt(const Landmarks_s& marks, size_t origin, size_t other) {
    const Vector_c way = marks.points[other] - marks.points[origin];
    if (geometry::Length(way) < PointTolerance) return {};
    const Vector_c x = geometry::Normalised(way), z = geometry::Cross(x, marks.aside);
    if (geometry::Length(z) < 0.01) return {};
    return geometry::CoordinateSystem(marks.points[origin], x, geometry::Cross(geometry::Normalised(z), x));
}

// How many landmarks `by` brings to where they are now. Both lists must be equally long. The
// direction has to agree first, or nothing fits: it is compared at the end of a lever of 1000, so
// that a turn by 0.001 shifts it by about 1, which is more than samePlace.
size_t fitting(const Landmarks_s& before, const Landmarks_s& now, const geoMatrix4x3_t& by) {
    constexpr double lever = 1000;
    const Vector_c aside = geometry::TransformDirection(by, before.aside);
    if (geometry::Distance(aside * lever, now.aside * lever) > samePlace) return 0;
    size_t count = 0;
    for (size_t i = 0; i < now.points.size(); ++i)
        count += geometry::Distance(geometry::TransformPoint(by, before.points[i]), now.points[i]) < samePlace;
    return count;
}

bool haveOneSection(const db_part_s& a, const db_part_s& b) {
    db_part_s copy = a;  // compared in what doesn't move with the part
    copy.start = b.start;
    copy.end = b.end;
    copy.up = b.up;
    copy.contour = b.contour;
    copy.deformingLine = b.deformingLine;
    copy.deformingAxis = b.deformingAxis;
    copy.part = b.part;
    return SameBody(copy, b);
}

// Judges two movements by where they take the landmarks of this part, since a slight difference in
// angle matters more the farther a part lies from the origin.
bool isLike(const geoMatrix4x3_t& a, const geoMatrix4x3_t& b, const PartThen_s& at) {
    return std::ranges::all_of(landmarksOf(at).points, [&](const Vector_c& p) {
        return geometry::Distance(geometry::TransformPoint(a, p), geometry::TransformPoint(b, p)) < samePlace;
    });
}

void move(int id, const geoMatrix4x3_t& by) {
    const std::shared_ptr<store::Record_s> copy = find(id)->record->Clone();
    // Has to come before Move, while the record still lies where it did.
    if (Turns(by)) RememberUp(*copy, *copy);
    Move(*copy, by);
    db().Update(*copy);
}

}  // namespace

// Works on a clone, so the snapshot passed in stays as it was. A mirroring movement flips the
// flag, so that two of them cancel out.
PartThen_s Moved(const PartThen_s& one, const geoMatrix4x3_t& by) {
    const std::shared_ptr<store::Record_s> copy = one.part->Clone();
    const auto part = std::dynamic_pointer_cast<db_part_s>(copy);
    if (Turns(by)) RememberUp(*part, one.start, one.end);
    Move(*part, by);
    return {part, geometry::TransformPoint(by, one.start), geometry::TransformPoint(by, one.end), one.isMirrored != Mirrors(by)};
}

// Staying put is the first candidate, then the movements that take one corner and the way to a
// neighbour from before to now. The best fit wins: of a plate with four corners of which one was
// dragged, three fit without any movement, so it has not moved and isn't whole. With different
// numbers of corners nothing can be paired, and the answer is no movement and not whole.
Way_s WayOf(const PartThen_s& before, const PartThen_s& now) {
    const Landmarks_s from = landmarksOf(before), to = landmarksOf(now);
    const size_t count = from.points.size();
    if (count != to.points.size()) return {Translation({}), false};
    Way_s best{Translation({}), true};
    size_t most = before.isMirrored == now.isMirrored ? fitting(from, to, best.by) : 0;
    geoMatrix4x3_t across;
    across.r[2][2] = -1;
    // The handedness that the flags tell is tried first. The other one can win only by fitting
    // more corners.
    for (const bool isMirrored : {before.isMirrored != now.isMirrored, before.isMirrored == now.isMirrored})
        for (size_t i = 0; i < count && most < count; ++i)
            for (const size_t other : {(i + 1) % count, (i + count - 1) % count}) {
                const auto was = systemAt(from, i, other), is = systemAt(to, i, other);
                if (!was || !is) continue;
                // A mirrored way goes into the old axes, flips the local z and comes out in the
                // new axes.
                const geoMatrix4x3_t by =
                    isMirrored ? geometry::After(is->toGlobal, geometry::After(across, was->toLocal)) : FromTo(*was, *is);
                const size_t fit = fitting(from, to, by);
                // On a tie the earlier candidate stays, so a part isn't moved where leaving it
                // fits as well.
                if (fit <= most) continue;
                most = fit;
                best.by = by;
            }
    best.isWhole = most == count;
    return best;
}

// Climbs from added material to the part that it finally belongs to, since a detail may sit on
// material that sits on other material. The depth limit ends the climb if records refer to each
// other in a circle. The detail itself must exist.
Ids_t PartsUnder(int detail) {
    Ids_t parts;
    for (int id : TiedTo(*find(detail)->record, belonging)) {
        for (int depth = 0; typeOf(id) == DB_ADDMATERIAL && depth < 100; ++depth) id = read<db_part_s>(id)->part;
        if (typeOf(id) == DB_PART) addOnce(parts, id);
    }
    return parts;
}

Ids_t DetailsOf(int part) {
    Ids_t details;
    Ids_t material{part};
    // The list grows while it is gone through: what sits on added material is a detail of the part
    // too. addOnce keeps the loop finite.
    for (size_t i = 0; i < material.size(); ++i)
        for (const int user : db().Referrers(material[i])) {
            const store::Object_s& row = *find(user);
            if (row.father || row.type == DB_PART || !RolesTowards(*row.record, material[i], belonging).Has(belonging)) continue;
            if (row.type == DB_ADDMATERIAL) addOnce(material, user);
            if (!IsComponentType(row.type) || PartsUnder(user).size() == 1) addOnce(details, user);
        }
    return details;
}

std::set<int> WithTheirPoints(const Ids_t& details) {
    std::set<int> all(details.begin(), details.end());
    Ids_t open = details;
    const auto take = [&](int id) {
        if (find(id) && all.insert(id).second) open.push_back(id);
    };
    // Counted by index, as take() appends to the list. Points are collected but not followed
    // further, or whatever else stands at a shared point would come along.
    for (size_t i = 0; i < open.size(); ++i) {
        const store::Object_s& row = *find(open[i]);
        if (row.type == DB_POINT) continue;
        for (const int point : TiedTo(*row.record, Role_e::StandsAt)) take(point);
        if (IsComponentType(row.type))
            for (const int point : Model_i::Get()->GetRelated(row.id, INPUT_POINTS)) take(point);
        for (const int user : db().Referrers(row.id))
            if (!find(user)->father && RolesTowards(*find(user)->record, row.id, Role_e::LivesOn).Has(Role_e::LivesOn)) take(user);
    }
    return all;
}

std::optional<PartThen_s> PartNow(int id) {
    const store::Object_s* row = find(id);
    const auto part = row ? std::dynamic_pointer_cast<const db_part_s>(row->record) : nullptr;
    if (!part) return {};
    const store::Object_s* start = find(part->start);
    return PartThen_s{part, pointAt(part->start), pointAt(part->end), start && WasMirrored(start->attributes.get())};
}

// Toggles the mark, so a second mirroring removes it. The id has to be that of a part.
void NoteMirrored(int id) {
    const auto* part = read<db_part_s>(id);
    for (const int point : {part->start, part->end})
        if (const store::Object_s* row = find(point)) {
            const bool wasMirrored = WasMirrored(row->attributes.get());
            db().SetAttribute(point, mirroredPointAttribute, wasMirrored ? std::nullopt : std::optional(store::Value_t(1)));
        }
}

bool WasMirrored(const store::Attributes_t* ofItsStart) { return ofItsStart && ofItsStart->Get(mirroredPointAttribute); }

bool LiesAs(const PartThen_s& then, const PartThen_s& now) {
    const Landmarks_s from = landmarksOf(then), to = landmarksOf(now);
    return then.isMirrored == now.isMirrored && from.points.size() == to.points.size() &&
           fitting(from, to, Translation({})) == to.points.size();
}

bool StandsAs(const PartThen_s& then, const PartThen_s& now) { return LiesAs(then, now) && haveOneSection(*then.part, *now.part); }

// Exactly one of both may have kept the shape. If ours was moved by 500 and theirs lengthened, the
// result is their longer part moved by 500. Where both only moved or both were shaped, there is no
// answer.
std::optional<PartThen_s> MovedAndShaped(const PartThen_s& before, const PartThen_s& ours, const PartThen_s& theirs) {
    const Way_s toOurs = WayOf(before, ours), toTheirs = WayOf(before, theirs);
    if (toOurs.isWhole == toTheirs.isWhole) return {};
    return toOurs.isWhole ? Moved(theirs, toOurs.by) : Moved(ours, toTheirs.by);
}

Ids_t FollowParts(const Ids_t& details, const PartsThen_t& then) {
    const Quiet_c quiet;
    struct Change_s {
        PartThen_s before, now;
        Way_s way;
    };
    // One entry for each part asked about, so `then` is called once for it. An empty entry means
    // that it stands as it did.
    std::map<int, std::optional<Change_s>> changes;
    const auto changeOf = [&](int part) -> const std::optional<Change_s>& {
        const auto [change, isNew] = changes.try_emplace(part);
        const auto before = isNew ? then(part) : std::nullopt, now = PartNow(part);
        if (before && now && !StandsAs(*before, *now)) change->second = Change_s{*before, *now, WayOf(*before, *now)};
        return change->second;
    };
    Ids_t leftBehind;
    std::set<int> following, done;
    for (const int detail : details) {
        const Ids_t parts = PartsUnder(detail);
        geoMatrix4x3_t by = Translation({});
        bool isFirst = true, isTogether = true, isReshaped = false;
        for (const int part : parts) {
            const auto& change = changeOf(part);
            const geoMatrix4x3_t way = change ? change->way.by : Translation({});
            if (isFirst) by = way;
            isFirst = false;
            // Compared with the way of the first part, at the landmarks of this one. An unchanged
            // part counts as one that has moved by nothing, so a weld between a moved part and one
            // that stayed is left behind.
            isTogether &= isLike(by, way, change ? change->before : *PartNow(part));
            isReshaped |= change && !(change->way.isWhole && haveOneSection(*change->before.part, *change->now.part));
        }
        if (!isTogether) {
            leftBehind.push_back(detail);
            continue;
        }
        const std::set<int> all = WithTheirPoints({detail});
        // Mirroring is asked for separately: a plate mirrored in its own plane has its corners
        // where they were.
        const bool isMoved = Mirrors(by) || std::ranges::any_of(parts, [&](int part) {
                                 return changeOf(part) && !isLike(by, Translation({}), changeOf(part)->before);
                             });
        // Details may share points, and `done` keeps these from being moved twice.
        for (const int id : all)
            if (isMoved && done.insert(id).second) move(id, by);
        if (isReshaped) following.insert(all.begin(), all.end());
    }
    // The old state is moved along first, so that FollowShapes finds as a difference only what the
    // movement has left over. The details have been moved by now as well.
    std::vector<PartThen_s> reshaped;
    for (const auto& [part, change] : changes)
        if (change && !following.empty()) reshaped.push_back(Moved(change->before, change->way.by));
    if (!reshaped.empty()) FollowShapes(reshaped, following);
    return leftBehind;
}

}  // namespace model::objects
