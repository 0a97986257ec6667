#include "corpa/objects/joined_ends.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>

#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/awaited_parts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/cut_depths.h"
#include "corpa/objects/fitting.h"
#include "corpa/objects/left_behind.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"

using geometry::Dot;

namespace model::objects {

namespace {

using Ends_t = std::array<Vector_c, 2>;

// On a component that has let go of a part: how much it took off its end. Back there, the part is joined again.
constexpr const char* cutOffAttribute = "__cutOff";

// Those that have got such a part back in the same change, perhaps by its other end. How it came there counts no more, or they would let go
// of it again, and so on.
std::set<int> takenBack;

// Planes that components have made since the same change began: they lie at the parts as these are now.
std::set<int> madeSince;

const std::array<Vector_c, 2>* endsBefore(int component, int part) { return takenBack.contains(component) ? nullptr : EndsBefore(part); }

std::optional<double> cutOffWhenLetGo(int component) {
    const store::Object_s* const row = find(component);  // it may leave when its work is done
    return row ? CutOffWhenLetGo(*row) : std::nullopt;
}

Ids_t partsOf(int component) {
    const auto* joint = read<db_joint_c_tag>(component);
    Ids_t parts;
    if (joint) addOnce(parts, joint->main);
    if (joint)
        for (const int id : joint->secondaries) addOnce(parts, id);
    std::erase_if(parts, [](int id) { return !read<db_part_s>(id); });
    return parts;
}

Ends_t endsOf(int part) {
    const auto* record = read<db_part_s>(part);
    return {pointAt(record->start), pointAt(record->end)};
}

Ids_t ownOf(int component, Ids_t ids) {
    std::erase_if(ids, [component](int id) { return find(id)->father != component; });
    return ids;
}

double cutOff(const db_cut_s& plane, const Ends_t& ends, size_t which) {
    const Vector_c normal = geometry::Normalised(geometry::Cross(plane.p[1] - plane.p[0], plane.p[2] - plane.p[0]));
    const double depth = Dot(ends[which] - plane.p[0], normal);
    return Dot(ends[which] - ends[1 - which], normal) < 0 ? -depth : depth;
}

// How far the end of a part lies past the far side of another one, seen along the part. Where that runs on in the same direction, as at
// a splice, past the place where they meet.
double pastFarSide(const Ends_t& ends, size_t which, int other, double cutOff) {
    constexpr double acrossAtLeast = 0.5, ofFlatBrace = 0.2, asFarAsOneReachesIntoTheOther = 500;
    PartAxes_s axes;
    const auto* record = read<db_part_s>(other);
    if (!record || !PlacePart(*record, axes)) return cutOff - asFarAsOneReachesIntoTheOther;
    const solids::PartFrame_s& frame = axes.frame;
    const Vector_c outwards = geometry::Normalised(ends[which] - ends[1 - which]);
    const Vector_c across = outwards - frame.x * Dot(outwards, frame.x);
    const double share = geometry::Length(across), along = Dot(ends[which] - frame.start, frame.x);
    const bool passes = std::min(along, geometry::Distance(frame.start, frame.end) - along) > asFarAsOneReachesIntoTheOther;
    if (share < (passes ? ofFlatBrace : acrossAtLeast)) return cutOff - asFarAsOneReachesIntoTheOther;
    const double side = (std::abs(Dot(across, frame.y)) * axes.height + std::abs(Dot(across, frame.z)) * axes.width) / 2;
    return (Dot(ends[which] - frame.start, across) - side) / (share * share);
}

double awayFrom(const Vector_c& end, const Ends_t& axis) {
    const Vector_c x = geometry::Normalised(axis[1] - axis[0]);
    const double along = std::clamp(Dot(end - axis[0], x), 0.0, geometry::Distance(axis[0], axis[1]));
    return geometry::Distance(end, axis[0] + x * along);
}

// How the main part has moved as a whole, if it has taken others along.
Vector_c wayTogether(int component, const Ids_t& parts) {
    const auto wayOf = [component](int part, size_t which) {
        const Ends_t* const before = endsBefore(component, part);
        return before ? endsOf(part)[which] - (*before)[which] : Vector_c{};
    };
    const Vector_c way = wayOf(parts.front(), 0);
    const auto isSame = [&way](const Vector_c& other) { return geometry::Distance(way, other) < PointTolerance; };
    const auto goesAlong = [&](int part) { return part != parts.front() && (isSame(wayOf(part, 0)) || isSame(wayOf(part, 1))); };
    return isSame(wayOf(parts.front(), 1)) && std::ranges::any_of(parts, goesAlong) ? way : Vector_c{};
}

struct Left_s {
    size_t which;
    Vector_c by;
};

// Has an end left those that it was joined to, which have moved as well? Not where it has gone with one of them or along it.
std::optional<Left_s> leftMoved(int part, const Ids_t& others) {
    constexpr double smallShift = 50;
    const Ends_t &before = *EndsBefore(part), now = endsOf(part);
    const auto toNearest = [&](const Vector_c& end) {
        double least = 1e9;
        for (const int other : others) least = std::min(least, awayFrom(end, *EndsBefore(other)));
        return least;
    };
    const size_t which = toNearest(before[1]) < toNearest(before[0]) ? 1 : 0;
    std::optional<Left_s> left;
    for (const int other : others) {
        const Ends_t &otherBefore = *EndsBefore(other), otherNow = endsOf(other);
        if (awayFrom(now[which], otherNow) <= awayFrom(before[which], otherBefore) + smallShift) return {};
        for (const size_t end : {0, 1}) {  // it may have been made longer at one of them
            const Vector_c by = now[which] - before[which] - (otherNow[end] - otherBefore[end]);
            if (!left || geometry::Length(by) < geometry::Length(left->by)) left = {which, by};
        }
    }
    return left;
}

// Was the end moved sideways until it lies wholly beside the other part?
bool hasPassedBeside(int part, const Vector_c& end, const Vector_c& by, int other) {
    constexpr double acrossAtLeast = 0.5;
    PartAxes_s own, support;
    const auto *record = read<db_part_s>(part), *otherRecord = read<db_part_s>(other);
    if (!record || !otherRecord || !PlacePart(*record, own) || !PlacePart(*otherRecord, support)) return false;
    const Vector_c aside = by - own.frame.x * Dot(by, own.frame.x), across = aside - support.frame.x * Dot(aside, support.frame.x);
    if (geometry::Length(across) < std::max(1.0, acrossAtLeast * geometry::Length(by))) return false;
    const Vector_c way = geometry::Normalised(across);
    const auto half = [&](const PartAxes_s& axes) {
        return (std::abs(Dot(way, axes.frame.y)) * axes.height + std::abs(Dot(way, axes.frame.z)) * axes.width) / 2;
    };
    return std::abs(Dot(end - support.frame.start, way)) > half(own) + half(support);
}

}  // namespace

JoinedEnds_c::JoinedEnds_c(int id)
    : component(id),
      isNew(db().Children(id).empty()),
      haveAllMoved(std::ranges::all_of(partsOf(id), [id](int part) { return endsBefore(id, part) != nullptr; })) {
    const Ids_t parts = partsOf(id);
    std::ranges::copy_if(parts, std::back_inserter(cutBefore), [&](int part) { return !ownOf(id, PlanesOf(part)).empty(); });
    const auto othersOf = [&](int part) {
        Ids_t others = parts;
        const int main = read<db_joint_c_tag>(id)->main;
        std::erase_if(others, [&](int other) { return part == main ? other == main : other != main; });
        return others;
    };
    const int main = parts.empty() ? 0 : parts.front();
    const Ends_t* const mainBefore = std::ranges::any_of(parts, IsLocked) ? endsBefore(id, main) : nullptr;
    const Vector_c wayOfMain = mainBefore ? endsOf(main)[0] - mainBefore->front() : Vector_c{};
    const Vector_c wayOfWhole = parts.size() > 2 && !mainBefore ? wayTogether(id, parts) : Vector_c{};
    const std::optional<double> before = cutOffWhenLetGo(id);
    for (const int part : parts) {
        const Ends_t* const former = endsBefore(id, part);
        const Ends_t now = endsOf(part), at = former ? *former : now;
        const Ids_t planes = ownOf(id, PlanesOf(part));
        const std::optional<Left_s> left = haveAllMoved && !planes.empty() ? leftMoved(part, othersOf(part)) : std::nullopt;
        for (const int plane : planes) {
            const auto& cut = *read<db_cut_s>(plane);
            if (haveAllMoved) {
                const auto lesser = [](double a, double b) { return std::abs(a) < std::abs(b) ? a : b; };
                const Ends_t& asCut = madeSince.contains(plane) ? now : at;
                const auto off = [&](size_t which) { return lesser(cutOff(cut, asCut, which), cutOff(cut, now, which)); };
                cutOffs[part] = std::max(cutOffs[part], std::abs(lesser(off(0), off(1))));
                if (left) {
                    const size_t which = left->which;
                    const bool isMoved = geometry::Distance(now[which], at[which]) > PointTolerance;  // maybe its other end alone
                    ends.push_back({part, which, left->by, off(which), isMoved});
                }
                continue;
            }
            const Ends_t& asCut = HasChanged(plane) ? now : at;  // it goes along with a whole part, but not with one end
            const size_t which = std::abs(cutOff(cut, asCut, 0)) < std::abs(cutOff(cut, asCut, 1)) ? 0 : 1;
            // Beside one that is locked, who has gone with the main part is still joined to it.
            const Vector_c ofMain = part == main ? Vector_c{} : wayOfMain;
            ends.push_back({part, which, now[which] - at[which] - ofMain, cutOff(cut, asCut, which), former || !(ofMain == Vector_c{})});
            if (part != main) ends.back().ofMain = wayOfWhole;
        }
        if (planes.empty() && before) ends.push_back({part, 0, {}, *before, false, true});
    }
}

// Its joint reaches from where the component cuts it to the far side of what it is joined to.
bool JoinedEnds_c::HasLeftJoint(const End_s& end, const Ends_t& now, size_t which, double cutOff) const {
    constexpr double smallShift = 50;
    if (std::abs(cutOff - end.cutOff) <= smallShift) return false;
    const auto& joint = *read<db_joint_c_tag>(component);
    const Ids_t others = joint.main == end.part ? joint.secondaries : Ids_t{joint.main};
    return std::ranges::all_of(others, [&](int other) {
        const double past = pastFarSide(now, which, other, cutOff), pastBefore = past + end.cutOff - cutOff;
        return std::max({past, -cutOff, 0.0}) > std::max({pastBefore, -end.cutOff, 0.0}) + smallShift;
    });
}

bool JoinedEnds_c::HasParted(const End_s& end, bool isBuilt) const {
    constexpr double beyondItsOwn = 500, asFarAsItLooks = 2000;  // for a column that was moved along a beam
    if (!read<db_part_s>(end.part)) return false;                // the component has taken it away
    if (!isBuilt && IsBackInPlace(component, end.part)) return false;
    const Ends_t now = endsOf(end.part);
    if (!isBuilt) {  // of several parts those stay joined that have gone with the main one
        const Vector_c by = end.by - end.ofMain;
        const double along = Dot(by, geometry::Normalised(now[end.which] - now[1 - end.which]));
        const auto& joint = *read<db_joint_c_tag>(component);
        const auto isBeside = [&] { return end.part != joint.main && hasPassedBeside(end.part, now[end.which], by, joint.main); };
        return (end.isMoved || !(end.ofMain == Vector_c{})) &&
               (geometry::Length(by) > beyondItsOwn || HasLeftJoint(end, now, end.which, end.cutOff + along) || isBeside());
    }
    if (haveAllMoved && !end.isFree && geometry::Length(end.by) <= beyondItsOwn) return false;  // as what keeps its share of a wider bay
    const bool isPartsDoing = end.isMoved || end.isFree;
    if (!isPartsDoing && !FollowsInputs(component)) return false;  // by a value of its own it may cut wherever it likes
    const Ids_t planes = ownOf(component, PlanesOf(end.part));
    return !planes.empty() && std::ranges::none_of(planes, [&](int plane) {
        const auto isJoined = [&](size_t which) {
            const double off = cutOff(*read<db_cut_s>(plane), now, which);
            return isPartsDoing ? !HasLeftJoint(end, now, which, off) : std::abs(off - end.cutOff) <= asFarAsItLooks;
        };
        return isJoined(end.which) || (end.isFree && isJoined(1 - end.which));
    });
}

const char* JoinedEnds_c::LossOf() const {
    constexpr double mostOfNew = 500;  // a support may have been moved before they were joined
    constexpr double most = 250;       // of what lay on its support, and runs into it now
    const auto* joint = read<db_joint_c_tag>(component);
    if (!joint || joint->joint_no <= 0 || joint->definition || HasLetGo(component)) return nullptr;
    if (find(component)->Attribute(TrussAttribute)) return nullptr;  // whose members may end at each other
    const auto isLost = [&](int part, auto beyond) {
        const auto* member = read<db_part_s>(part);
        if (has(cutBefore, part) || !member || isPlate(*member)) return false;
        const Ends_t now = endsOf(part);
        return std::ranges::any_of(ownOf(component, PlanesOf(part)), [&](int plane) {
            const auto& cut = *read<db_cut_s>(plane);
            const size_t which = std::abs(cutOff(cut, now, 0)) < std::abs(cutOff(cut, now, 1)) ? 0 : 1;
            return beyond(now, which, cutOff(cut, now, which)) > (isNew ? mostOfNew : most);
        });
    };
    const auto* main = read<db_part_s>(joint->main);
    const bool isStraight = main && main->radius == 0 && !isPolybeam(*main), isFoot = partsOf(component).size() == 1 && isNew;
    const auto pastMain = [&](const Ends_t& now, size_t which, double off) { return pastFarSide(now, which, joint->main, off); };
    const auto isCutInTwo = [&](int part) { return part != joint->main && isLost(part, pastMain); };
    if (isStraight && std::ranges::any_of(joint->secondaries, isCutInTwo)) return "goes_on_beyond";
    return isFoot && isLost(joint->main, [](const Ends_t&, size_t, double off) { return off; }) ? "point_is_before_end" : nullptr;
}

bool JoinedEnds_c::HaveParted(bool isBuilt) {
    parted.clear();
    std::ranges::copy_if(ends, std::back_inserter(parted), [&](const End_s& end) { return HasParted(end, isBuilt); });
    const auto* joint = read<db_joint_c_tag>(component);
    if (!isBuilt && parted.empty() && joint) {  // it may cut none of them, as that of purlins
        for (const int part : joint->secondaries)
            if ((EndsBefore(part) || EndsBefore(joint->main)) && AreApart(part, joint->main)) parted.push_back({.part = part});
        if (!JoinsOthers()) parted.clear();
    }
    // What had left is taken back where it reaches the other part again, not where that would go on.
    const std::optional<double> formerCutOff = isBuilt ? cutOffWhenLetGo(component) : std::nullopt;
    const auto isTakenFromBeside = [&formerCutOff](int part, int main) {
        constexpr double play = 100;
        return formerCutOff && AreApart(part, main, play + std::abs(*formerCutOff));
    };
    if (isBuilt && parted.empty() && joint)  // plates and welds go along with a brace or a purlin, wherever that is
        for (const int part : joint->secondaries) {
            const auto end = std::ranges::find(ends, part, &End_s::part);
            const auto together = cutOffs.find(part);
            const double ofTogether = together == cutOffs.end() ? 0 : together->second,
                         reach = end == ends.end() ? ofTogether : end->cutOff;  // of the gusset of a brace that lies flat
            if (!read<db_part_s>(part) || !(EndsBefore(part) || EndsBefore(joint->main))) continue;
            if (AreFarApart(part, joint->main, reach) || isTakenFromBeside(part, joint->main)) parted.push_back({.part = part});
        }
    return !parted.empty();
}

void JoinedEnds_c::LetGo() const {
    for (const End_s& end : parted)
        if (!IsLocked(end.part)) LetGoOf(component, end.part, end.cutOff);  // else it stays as it is
}

void LetGoOf(int component, int part, double cutOff) {
    db().SetAttribute(component, cutOffAttribute, store::Value_t(cutOff));
    for (const int id : ownOf(component, PlanesOf(part))) Erase(id);
    for (const int id : ownOf(component, CuttersOf(part))) Erase(id);
    for (const int id : db().Children(component)) {
        const store::Object_s* const row = find(id);
        if (!row) continue;  // it went with another one
        const std::shared_ptr<const store::Record_s> before = row->record;
        if (const auto* weld = read<db_weld_s>(id); weld && (weld->main == part || weld->secondary == part)) {
            Erase(id);
            Resettle(*before);
        } else if (const auto* bolts = read<db_bolt_s>(id); bolts && has(bolts->parts, part)) {
            db_bolt_s others = *bolts;
            const auto other = std::ranges::find_if(others.parts, [&](int one) { return one != part; });
            if (other == others.parts.end()) continue;
            std::ranges::replace(others.parts, part, int(*other));
            Update(others);
        }
    }
}

Ids_t JoinedEnds_c::Others() const {
    const auto* joint = read<db_joint_c_tag>(component);
    const auto hasParted = [&](int part) { return std::ranges::count(parted, part, &End_s::part) > 0; };
    if (!joint || joint->joint_no <= 0 || joint->definition || hasParted(joint->main)) return {};
    if (std::ranges::any_of(parted, IsLocked, &End_s::part)) return {};  // it keeps its plate and its cut until they are back
    Ids_t others = joint->secondaries;
    std::erase_if(others, hasParted);
    return others;
}

bool JoinedEnds_c::JoinsOthers() const { return !Others().empty(); }

void JoinedEnds_c::LeaveOthers() const {
    db_joint_c_tag joint = *read<db_joint_c_tag>(component);
    joint.secondaries = Others();
    const Quiet_c quiet;  // it is built at once
    db().Update(joint);
    db().SetAttribute(component, cutOffAttribute, std::nullopt);
}

void JoinedEnds_c::AreJoined() const {
    for (const int part : partsOf(component))
        for (const int plane : ownOf(component, PlanesOf(part))) madeSince.insert(plane);
    if (!HasLetGo(component)) return;
    takenBack.insert(component);
    db().SetAttribute(component, cutOffAttribute, std::nullopt);
}

void ForgetTakenBack() {
    takenBack.clear();
    madeSince.clear();
}

std::optional<double> CutOffWhenLetGo(const store::Object_s& component) {
    const store::Value_t* const known = component.Attribute(cutOffAttribute);
    const auto* const before = known ? std::get_if<double>(known) : nullptr;
    return before ? std::optional(*before) : std::nullopt;
}

bool HasLetGo(int component) { return cutOffWhenLetGo(component).has_value(); }

}  // namespace model::objects
