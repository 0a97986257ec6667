#include "corpa/objects/on_concrete.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>

#include "corpa/members/axes.h"
#include "corpa/members/held.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/unheld.h"
#include "corpa/records/component.h"
#include "geometry/current_system.h"

namespace model::objects {

namespace {

constexpr double Apart = 100;  // grout, plates and play between steel and concrete

// What stands on the bar, or ends at its side, doesn't hold it. A post below does, and so does the beam as which it goes on.
bool isOfLoad(int connector, int bar, const geometry::Extrema_c& box) {
    constexpr double touching = 20, parallel = 0.7;
    const auto* joint = read<db_joint_c_tag>(find(connector)->father);
    PartAxes_s own;
    return joint && joint->main == bar && IsBarEnding(bar, false, own) && std::ranges::all_of(joint->secondaries, [&](int id) {
               PartAxes_s load;
               geometry::Extrema_c there;
               return IsBarEnding(id, false, load) && std::abs(geometry::Dot(load.frame.x, own.frame.x)) < parallel &&
                      Model_i::Get()->GetExtrema(id, 3, there) && there.max.z > box.min.z + touching;
           });
}

// Anchors and studs hold the concrete in which they end, picked or not. Of those that stand in the air it is told when they are placed.
bool isFixedTo(int bolts, int concrete) {
    const Ids_t held = Model_i::Get()->GetConnection(bolts).parts;
    return EndIn(bolts, concrete) || (has(held, concrete) && !has(PartsMissedBy(bolts), concrete));
}

// By a bolt, a weld, a connection or a plate that reaches out of the bar there, whatever that is fixed to.
bool isHeldAt(int bar, const Vector_c& end, double half, int concrete) {
    constexpr double surface = 1;
    Model_i& model = *Model_i::Get();
    const Ids_t ofConcrete = model.GetComponents(concrete);
    const Ids_t components = model.GetComponents(bar);
    if (std::ranges::any_of(components, [&](int id) { return has(ofConcrete, id); })) return true;
    geometry::Extrema_c there, own;
    there.Add(end);
    there.Grow(half + Apart);
    const auto carriesItThere = [&](int id) {  // as a column does a brace that ends well before its axis
        const auto* joint = read<db_joint_c_tag>(id);
        geometry::Extrema_c box;
        return joint && has(joint->secondaries, bar) && !HasFailed(id) && model.GetExtrema(joint->main, GlobalBox, box) &&
               box.Overlaps(there);
    };
    if (std::ranges::any_of(components, carriesItThere)) return true;
    if (!model.GetExtrema(bar, GlobalBox, own)) return true;
    own.Grow(surface);
    const auto reachesOut = [&](int id) {
        geometry::Extrema_c box;
        return id != bar && id != concrete && model.GetExtrema(id, GlobalBox, box) && box.Overlaps(there) &&
               !(own.Contains(box.min) && own.Contains(box.max));
    };
    for (const int type : {DB_SCREW, DB_WELDING})
        for (const int connector : db().Referrers(bar, type)) {
            const Ids_t held = model.GetConnection(connector).parts;
            if (isOfLoad(connector, bar, own)) continue;
            const bool isFixed = type == DB_SCREW ? isFixedTo(connector, concrete) : has(held, concrete);
            if (isFixed || std::ranges::any_of(held, reachesOut)) return true;
        }
    return false;
}

constexpr const char *groutAttribute = "__grout", *depthAttribute = "__concrete", *aboveAttribute = "__above",
                     *besideAttribute = "__beside", *foundationAttribute = "__foundation";
constexpr const char *stoodAtX = "__stood_x", *stoodAtY = "__stood_y";  // on concrete; else that is still to be drawn
// Of a base plate under a girder that lies on its concrete: see Bearing_s.
constexpr const char *placeAttribute = "__bearing", *lengthAttribute = "__bearing_length", *roomAttribute = "__bearing_room",
                     *gapAttribute = "__bearing_gap";

// Where a base plate stands; nothing: it is none.
std::optional<Vector_c> footOf(const db_joint_c_tag* joint) {
    constexpr int basePlate = 1101;
    if (!joint || joint->joint_no != basePlate) return {};
    if (joint->secondaries.size() == 1 && typeOf(joint->secondaries[0]) == DB_POINT) return pointAt(joint->secondaries[0]);
    return joint->points.empty() ? std::nullopt : std::optional(joint->points[0]);
}

struct Bearing_s {      // how a girder lies on the top of a wall, beam or pad
    double place = 0;   // of its middle, from the picked point along the girder
    double length = 0;  // along that
    double room = 0;    // for anchors, from the girder's axis to the nearer side
    double gap = 0;     // below its flange; less than 0: it reaches into the concrete
    bool IsAs(const Bearing_s& other) const {
        constexpr double uneven = 0.5;
        return std::abs(place - other.place) <= uneven && std::abs(length - other.length) <= uneven &&
               std::abs(room - other.room) <= uneven && std::abs(gap - other.gap) <= uneven;
    }
};

struct Below_s {                            // or behind, at a wall
    static constexpr double deepest = 500;  // more of it is all the same to anchors
    double grout = 0;                       // from the base plate to the concrete
    double depth = deepest;                 // of the concrete there
    double above = deepest;                 // how far a wall goes on above the foot
    std::optional<Bearing_s> bearing{};
    bool isThere = false;  // any concrete
    bool IsAs(const Below_s& other) const {
        constexpr double uneven = 0.5;
        if (bearing.has_value() != other.bearing.has_value() || (bearing && !bearing->IsAs(*other.bearing))) return false;
        return std::abs(grout - other.grout) <= uneven && std::abs(depth - other.depth) <= uneven &&
               std::abs(above - other.above) <= uneven;
    }
};

constexpr double usualGrout = 150, LowestConcrete = 500;  // a footing may have been lowered under its column

struct Foot_s {
    Vector_c at, way;  // to the concrete
    std::optional<Bearing_s> bearing{};
};

Ids_t concreteIn(const geometry::Extrema_c& box) {
    Ids_t found = Model_i::Get()->ObjectsInBox(box);
    std::erase_if(found, [](int id) { return typeOf(id) != DB_PART || !Model_i::Get()->IsConcrete(id); });
    return found;
}

// How much of that line lies in concrete from where it first meets some: behind a gap lies another piece, which is counted `acrossGaps`
// alone. Where two pieces lie in each other, as a slab and the one that is drawn in its place, that counts once.
double insideOf(const Ids_t& concrete, const Vector_c& from, const Vector_c& to, bool acrossGaps = true) {
    constexpr double play = 5;
    double all = 0, gap = 0;
    Ids_t reached;
    std::vector<Vector_c> faces{from, to}, met;
    const auto insideOne = [&met](int id, const Vector_c& a, const Vector_c& b) {
        double inside = 0;
        met.clear();
        Model_i::Get()->IntersectLine(id, a, b, met, &inside);
        return inside;
    };
    for (const int id : concrete)
        if (const double inside = insideOne(id, from, to); inside > 0) {
            reached.push_back(id);
            faces.insert(faces.end(), met.begin(), met.end());
            all += inside;
        }
    if (reached.size() < 2) return all;
    std::ranges::sort(faces, {}, [&](const Vector_c& p) { return geometry::Dot(p - from, to - from); });
    all = 0;
    for (size_t i = 1; i < faces.size(); ++i) {
        const Vector_c way = faces[i] - faces[i - 1], begin = faces[i - 1] + way * 0.1, end = faces[i] - way * 0.1;  // clear of both faces
        const double length = geometry::Length(way);
        if (std::ranges::any_of(reached, [&](int id) { return insideOne(id, begin, end) > length / 2; })) {
            all += length;
            gap = 0;
        } else if (gap += length; all > 0 && gap > play && !acrossGaps)
            break;
    }
    return all;
}

double toFace(int concrete, const Vector_c& from, const Vector_c& way, double farthest = Below_s::deepest) {  // that if there is none
    std::vector<Vector_c> met;
    Model_i::Get()->IntersectLine(concrete, from, from + way * farthest, met);
    for (const Vector_c& p : met) farthest = std::min(farthest, geometry::Dot(p - from, way));
    return farthest;
}

double notedAt(int component, const char* attribute, double otherwise) {
    const store::Value_t* const value = find(component)->Attribute(attribute);
    const auto* const number = value ? std::get_if<double>(value) : nullptr;
    return number ? *number : otherwise;
}

std::optional<Bearing_s> notedBearing(int basePlate) {
    if (!find(basePlate)->Attribute(placeAttribute)) return {};
    return Bearing_s{.place = notedAt(basePlate, placeAttribute, 0),
                     .length = notedAt(basePlate, lengthAttribute, 0),
                     .room = notedAt(basePlate, roomAttribute, 0),
                     .gap = notedAt(basePlate, gapAttribute, 0)};
}

double halfBelow(const PartAxes_s& girder) {  // straight down from its axis
    const double run = 1 - girder.frame.x.z * girder.frame.x.z;
    return HalfDepth(girder, {0, 0, 1}) / run;
}

Vector_c flangeBelow(const PartAxes_s& girder, const Vector_c& picked, double place) {
    const Vector_c along = girder.frame.x;
    return girder.frame.start + along * (geometry::Dot(picked - girder.frame.start, along) + place) - Vector_c{0, 0, halfBelow(girder)};
}

struct Span_s {
    double from = 0, to = 0;
    double Size() const { return to - from; }
    double Middle() const { return (from + to) / 2; }
    double Nearest(double place, double edge) const {  // so far from its ends
        return Size() > 2 * edge ? std::clamp(place, from + edge, to - edge) : Middle();
    }
};

// Along a girder: the plate comes where it was picked. Who picks the girder's end, or beside the concrete, means the middle of what lies on
// it, and so did everybody in earlier releases, unless that was long.
double middleOfBearing(double picked, const Span_s& concrete, const Span_s& onIt, const std::optional<Bearing_s>& before) {
    constexpr double longest = 600, halfOfPlate = 100, atEnd = 20, same = 0.5;
    const double usual = onIt.Size() > longest ? onIt.Nearest(picked, halfOfPlate) : onIt.Middle();
    const bool isInside = picked > onIt.from + atEnd && picked < onIt.to - atEnd,
               staysThere = before && std::abs(picked + before->place - usual) < same;
    return isInside && !staysThere ? concrete.Nearest(picked, halfOfPlate) : usual;
}

// Where a girder lies with its lower flange on the top of concrete, near that place. What stands with its end on a floor doesn't.
std::optional<Foot_s> bearingOf(const PartAxes_s& girder, const Vector_c& picked, double mostGap, const std::optional<Bearing_s>& before) {
    constexpr double nearlyLevel = 0.17, steepestRamp = 0.21, mostSunk = 50, farthest = 300, step = 25, below = 10, touching = 5;
    const Vector_c along = girder.frame.x, down{0, 0, -1};
    const double run = std::sqrt(1 - along.z * along.z), length = geometry::Distance(girder.frame.start, girder.frame.end),
                 half = halfBelow(girder), at = geometry::Dot(picked - girder.frame.start, along);
    const Vector_c level = geometry::Normalised({along.x, along.y, 0}), across = geometry::Cross(down, level);
    geometry::Extrema_c around;
    around.Add(picked);
    around.Grow(farthest + half + mostGap);
    const Ids_t concrete = concreteIn(around);
    if (concrete.empty()) return {};
    for (double aside = 0; aside <= farthest; aside += step)
        for (const double place : {at - aside, at + aside}) {
            if (place < -step || place > length + step) continue;
            const Vector_c axis = girder.frame.start + along * std::clamp(place, 0.0, length);
            if (insideOf(concrete, axis, axis + down) > 0.5) return {};  // it ends in the concrete
            int carrier = 0;
            double drop = half + mostGap;
            for (const int id : concrete)
                if (const double own = toFace(id, axis, down, drop); own < drop) {
                    drop = own;
                    carrier = id;
                }
            if (!carrier) continue;
            const Vector_c inside = axis + down * (drop + below);
            const double back = toFace(carrier, inside, -level), on = toFace(carrier, inside, level);
            if (std::min(back, on) < 1) continue;  // down its very face
            const double here = geometry::Dot(axis - girder.frame.start, along);
            const Span_s top{here - back / run, here + on / run}, onIt{std::max(top.from, 0.0), std::min(top.to, length)};
            const bool isRamp = std::abs(along.z) <= steepestRamp && drop > half - touching,  // its flange begins on the floor
                standsOnIt = (back + on >= Below_s::deepest && !isRamp) || drop < half - std::min(mostSunk, half / 2);
            if (std::abs(along.z) > nearlyLevel && standsOnIt) return {};
            const double middle = middleOfBearing(at, top, onIt, before);
            const Vector_c under = inside + level * ((middle - here) * run);
            return Foot_s{flangeBelow(girder, picked, middle - at), down,
                          Bearing_s{.place = middle - at,
                                    .length = onIt.Size(),
                                    .room = std::min(toFace(carrier, under, across), toFace(carrier, under, -across)),
                                    .gap = drop - half}};
        }
    return {};
}

struct End_s {
    Vector_c at, outwards;
};
End_s endNear(const PartAxes_s& axes, const Vector_c& place) {
    const bool atStart = geometry::Distance(axes.frame.start, place) <= geometry::Distance(axes.frame.end, place);
    return atStart ? End_s{axes.frame.start, -axes.frame.x} : End_s{axes.frame.end, axes.frame.x};
}

// A base plate stays under its girder when the concrete is lowered or taken away, unless there is some at the girder's end.
std::optional<Foot_s> footOfGirder(const PartAxes_s& girder, const Vector_c& foot, const std::optional<Bearing_s>& before) {
    const std::optional<Foot_s> now = bearingOf(girder, foot, before ? LowestConcrete : usualGrout, before);
    if (now || !before) return now;
    const auto [end, outwards] = endNear(girder, foot);
    const Vector_c inside = end - outwards * usualGrout;
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(usualGrout);
    const bool isAtConcrete =
        std::ranges::any_of(concreteIn(around), [&](int id) { return toFace(id, inside, outwards, 2 * usualGrout) < 2 * usualGrout; });
    return isAtConcrete ? std::nullopt : std::optional(Foot_s{flangeBelow(girder, foot, before->place), {0, 0, -1}, before});
}

// As base plates lie: level on what the member stands on, lies on or hangs from, else upright, and then from the middle of its section.
Foot_s footOn(const db_joint_c_tag& basePlate, const Vector_c& foot) {
    constexpr double nearlyLevel = 0.17, half = 0.7071;
    const Vector_c down{0, 0, -1};
    const auto* const member = read<db_part_s>(basePlate.main);
    PartAxes_s axes;
    if (!member || !PlacePart(*member, axes)) return {foot, down};
    const auto [end, way] = endNear(axes, foot);
    const auto bearing = std::abs(way.z) > half ? std::nullopt : footOfGirder(axes, foot, notedBearing(basePlate.id));
    if (bearing) return *bearing;
    if (way.z < -nearlyLevel) return {foot, down};
    if (way.z > half) return {foot, -down};
    return {{foot.x, foot.y, end.z}, geometry::Normalised({way.x, way.y, 0})};
}

Vector_c placeBefore(int main, const Vector_c& foot) {  // its member may have moved with the concrete
    const auto* const former = EndsBefore(main);
    const auto* const member = former ? read<db_part_s>(main) : nullptr;
    if (!member) return foot;
    const std::array now{pointAt(member->start), pointAt(member->end)};
    const size_t end = geometry::Distance(now[0], foot) <= geometry::Distance(now[1], foot) ? 0 : 1;
    return foot + former->at(end) - now[end];
}

// Of the one in which that point lies: what is cast on top of it later doesn't hold the anchors.
double topAbove(const Ids_t& concrete, const Vector_c& inside) {
    double lowest = Below_s::deepest;
    for (const int id : concrete) {
        std::vector<Vector_c> met;
        if (insideOf({id}, inside, inside + Vector_c{0, 0, 1}) < 0.5) continue;
        Model_i::Get()->IntersectLine(id, inside, inside + Vector_c{0, 0, Below_s::deepest}, met);
        for (const Vector_c& p : met)
            if (p.z > inside.z) lowest = std::min(lowest, p.z - inside.z);
    }
    return lowest;
}

constexpr double touching = 5, behindFace = 30;

// Where the anchors stand, of which some may meet a lower footing, a thickening or a cross wall that others miss: that of the concrete
// whose face lies as far from the foot as that behind its middle.
double leastDepthAround(int member, const Ids_t& underMiddle, const Vector_c& foot, const Vector_c& way, double grout) {
    constexpr double outside = 50, uneven = 30;
    double least = Below_s::deepest;
    PartAxes_s axes;
    const auto* const part = read<db_part_s>(member);
    if (!part || !PlacePart(*part, axes)) return least;
    const Vector_c up = axes.frame.y * (axes.height / 2 + outside), aside = axes.frame.z * (axes.width / 2 + outside);
    for (const Vector_c& corner : {up + aside, up - aside, -up + aside, -up - aside}) {
        const Vector_c inside = foot + corner + way * (grout + uneven - geometry::Dot(corner, way)), above = inside - way * (2 * uneven),
                       behind = inside + way * Below_s::deepest;
        geometry::Extrema_c around;
        around.Add(above);
        around.Add(behind);
        const Ids_t concrete = concreteIn(around);
        if (concrete.size() == 1 && concrete == underMiddle) continue;
        if (insideOf(concrete, inside, inside + way) < 0.5) continue;  // beside its edge
        least = std::min(least, insideOf(concrete, above, behind, false));
    }
    return least;
}

Below_s below(const db_joint_c_tag& basePlate, const Vector_c& point, double mostGrout) {
    const geometry::SystemScope global{geoTransformation_t()};
    const auto [foot, way, bearing] = footOn(basePlate, point);
    const auto exact = [](double length) { return std::round(length * 100) / 100; };  // the same wherever it stands
    const Vector_c before = foot - way * touching, behind = foot + way * (mostGrout + Below_s::deepest);
    geometry::Extrema_c around;
    around.Add(before);
    around.Add(behind);
    const Ids_t concrete = concreteIn(around);
    if (bearing) {
        const Vector_c top = foot + way * bearing->gap;
        return {.grout = exact(std::max(bearing->gap, 0.0)),
                .depth = exact(insideOf(concrete, top, top + way * Below_s::deepest)),
                .bearing = Bearing_s{exact(bearing->place), exact(bearing->length), exact(bearing->room), exact(bearing->gap)},
                .isThere = true};
    }
    double grout = mostGrout;
    for (const int id : concrete) {
        std::vector<Vector_c> met;
        Model_i::Get()->IntersectLine(id, before, behind, met);
        for (const Vector_c& p : met) grout = std::min(grout, geometry::Dot(p - foot, way));
    }
    if (grout >= mostGrout) return {};
    const double depth = std::min(insideOf(concrete, before, behind, false), leastDepthAround(basePlate.main, concrete, foot, way, grout));
    return {.grout = exact(std::max(grout, 0.0)),
            .depth = exact(depth),
            .above = way.z == 0 ? exact(topAbove(concrete, foot + way * (grout + behindFace))) : Below_s::deepest,
            .isThere = true};
}

Below_s below(const db_joint_c_tag& basePlate, const Vector_c& foot) {
    const Below_s near = below(basePlate, foot, usualGrout);
    return near.IsAs({}) ? below(basePlate, foot, LowestConcrete) : near;
}

// Around each anchor there has to be concrete, nearly as far as its plate reaches. Where there is none at all, it is still to be drawn,
// unless it `was` there.
bool areAnchorsBeside(const db_joint_c_tag& basePlate, const Vector_c& point, bool was) {
    constexpr int waysAround = 8;
    constexpr double near = 100, mostAround = 45;  // plates end 50 mm beside large anchors
    const geometry::SystemScope global{geoTransformation_t()};
    const auto [foot, way, bearing] = footOn(basePlate, point);
    const Vector_c aside = std::abs(way.z) > 0.5 ? Vector_c{1, 0, 0} : Vector_c{0, 0, 1}, across = geometry::Cross(way, aside);
    std::vector<Vector_c> places;
    for (const int id : db().Children(basePlate.id))
        if (const auto* const anchors = read<db_bolt_s>(id))
            for (const Vector_c& anchor : BoltPoints(*anchors))
                for (int i = 0; i < waysAround; ++i) {
                    const double angle = i * 2 * std::numbers::pi / waysAround, out = std::min(2 * anchors->size, mostAround);
                    const Vector_c place = anchor + aside * (out * std::cos(angle)) + across * (out * std::sin(angle));
                    places.push_back(place - way * geometry::Dot(place - foot, way));
                }
    if (places.empty()) return false;
    const Vector_c reach = way * (below(basePlate, point).grout + near);
    geometry::Extrema_c around;
    for (const Vector_c& place : places) around.Add(place);
    around.Add(foot + reach);
    const Ids_t concrete = concreteIn(around);
    const auto isOnIt = [&](const Vector_c& place) { return insideOf(concrete, place - way * touching, place + reach) > near / 2; };
    return !std::ranges::all_of(places, isOnIt) && (was || isOnIt(foot) || std::ranges::any_of(places, isOnIt));
}

// The concrete has been lowered so much that the anchors end above it.
bool isFarBelow(const db_joint_c_tag& basePlate, const Vector_c& point) {
    constexpr double farthest = 3000;
    return footOn(basePlate, point).way.z < -0.9 && !below(basePlate, point, LowestConcrete).isThere &&
           below(basePlate, point, farthest).isThere;
}

// Farther below, there is another storey: the concrete for this one is still to be drawn. So may be a pedestal or a slab on the footing of
// a column, while nothing comes on a slab.
bool hangsAbove(const db_joint_c_tag& basePlate, const Vector_c& point) {
    constexpr double farthest = 1000, half = 0.7071;
    const auto [foot, way, bearing] = footOn(basePlate, point);
    const auto* const member = read<db_part_s>(basePlate.main);
    PartAxes_s axes;
    if (way.z > 0 || !member || !PlacePart(*member, axes) || !below(basePlate, point, farthest).isThere) return false;
    if (std::abs(axes.frame.x.z) < half) return true;
    geometry::Extrema_c around;
    around.Add(foot);
    around.Add(foot + way * farthest);
    const Ids_t concrete = concreteIn(around);
    const auto nearest = std::ranges::min_element(concrete, {}, [&](int id) { return toFace(id, foot, way, farthest); });
    return nearest != concrete.end() && isPlate(*read<db_part_s>(*nearest));
}

Below_s noted(int component) {
    return {.grout = notedAt(component, groutAttribute, 0),
            .depth = notedAt(component, depthAttribute, Below_s::deepest),
            .above = notedAt(component, aboveAttribute, Below_s::deepest),
            .bearing = notedBearing(component)};
}

Ids_t basePlatesAt(int concrete) {  // where it is, and where it was
    Ids_t basePlates;
    const db_part_s* const part = read<db_part_s>(concrete);
    geometry::Extrema_c box;
    if (!part || !isConcretePart(*part) || !Model_i::Get()->GetExtrema(concrete, GlobalBox, box)) return basePlates;
    if (const geometry::Extrema_c before = ConcreteBefore(concrete); !before.IsEmpty()) {
        box.Add(before.min);
        box.Add(before.max);
    }
    box.Grow(LowestConcrete);
    for (const int id : Model_i::Get()->ObjectsInBox(box)) {
        const int made = typeOf(id) == DB_PART ? find(id)->father : 0;
        if (made && footOf(read<db_joint_c_tag>(made))) addOnce(basePlates, made);
    }
    return basePlates;
}

// Whether the way leads from outside into concrete.
bool meetsFace(int concrete, const Vector_c& from, const Vector_c& to) {
    std::vector<Vector_c> met, atStart;
    double inside = 0;
    Model_i::Get()->IntersectLine(concrete, from, to, met);
    Model_i::Get()->IntersectLine(concrete, from, from + geometry::Normalised(to - from), atStart, &inside);
    return !met.empty() && inside < 0.5;
}

// The edge angles of a pit or a hatch come as one frame: it holds where one of them is anchored.
bool isOfAnchoredFrame(int bar, const PartAxes_s& axes, int concrete) {
    constexpr double level = 0.1;
    const db_part_s& own = *read<db_part_s>(bar);
    const auto isAnchored = [&](int id) {
        const db_part_s* const other = read<db_part_s>(id);
        return other && other->profile == own.profile &&
               std::ranges::any_of(db().Referrers(id, DB_SCREW), [concrete](int bolts) { return EndIn(bolts, concrete); });
    };
    return own.assembly && std::abs(axes.frame.x.z) < level && std::ranges::any_of(MembersOf(own.assembly), isAnchored);
}

// A rail goes on beyond its last post, and ends free before the wall.
bool hasPostNear(int bar, const Vector_c& end) {
    constexpr double upright = 0.98, near = 500, under = 50;  // what stands on it doesn't hold it
    return std::ranges::any_of(HoldersOf(bar), [&](int id) {
        PartAxes_s post;
        return IsBar(id, post) && std::abs(post.frame.x.z) > upright && DistanceToBar(end, id) < near &&
               std::min(post.frame.start.z, post.frame.end.z) < end.z - under;
    });
}

bool isLooseAt(int bar, const PartAxes_s& axes, bool atEnd) {
    constexpr double upright = 0.98, seen = 20;  // a gap that somebody has left
    const Vector_c &end = atEnd ? axes.frame.end : axes.frame.start, outwards = atEnd ? axes.frame.x : -axes.frame.x;
    const double half = HalfDepth(axes, {0, 0, 1});
    if (outwards.z > upright) return false;  // a floor lies on the head of a column
    constexpr double drawnToAxis = 500;      // of a concrete column, as beams are that meet one of steel
    const bool isUpright = std::abs(outwards.z) > upright;
    const double length = geometry::Distance(axes.frame.start, axes.frame.end);
    const Vector_c inside = end - outwards * (Apart / 2), before = isUpright ? inside : end - outwards * std::min(drawnToAxis, length / 2);
    geometry::Extrema_c around;
    around.Add(end);
    around.Grow(half + Apart);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        if (typeOf(id) != DB_PART || !Model_i::Get()->IsConcrete(id)) return false;
        const bool isOnIt = !isUpright && meetsFace(id, inside, inside - Vector_c{0, 0, half + Apart / 2});
        if (!isOnIt && !isUpright && !meetsFace(id, before, end + outwards * seen) && hasPostNear(bar, end)) return false;
        return (isOnIt || meetsFace(id, before, end + outwards * Apart)) && !isHeldAt(bar, end, half, id) &&
               !isOfAnchoredFrame(bar, axes, id);
    });
}

}  // namespace

Ids_t LooseOnConcrete(const Ids_t& parts) {
    const geometry::SystemScope global{geoTransformation_t()};
    Ids_t loose;
    for (const int id : parts) {
        const db_part_s* part = read<db_part_s>(id);
        PartAxes_s axes;
        const bool isBar =
            part && part->type == DB_PART && !find(id)->father && !isPlate(*part) && !isItem(*part) && !isConcretePart(*part);
        const bool isBent = isBar && (part->radius != 0 || !part->contour.empty());  // as it lies at each end
        const std::vector<Vector_c> line = isBent ? Bar_c(id).Line() : std::vector<Vector_c>();
        if (!isBar || (!isBent && !PlacePart(*part, axes))) continue;
        const auto isLoose = [&](bool atEnd) {
            return (!isBent || IsBarAt(id, atEnd ? line.back() : line.front(), axes)) && isLooseAt(id, axes, atEnd);
        };
        if (isLoose(false) || isLoose(true)) loose.push_back(id);
    }
    return loose;
}

// Picked for the column that stands on it
bool isFoundation(int main) {
    const auto* const part = read<db_part_s>(main);
    if (!part || !isConcretePart(*part)) return false;
    constexpr int column = 5, beam = 6;
    PartAxes_s axes;
    const bool isBar = (part->kind / 10 == column || part->kind / 10 == beam || part->kind < 30) && PlacePart(*part, axes);
    return !isBar || geometry::Distance(axes.frame.start, axes.frame.end) < std::max(axes.height, axes.width);
}

void NoteConcreteBelow(int component) {
    const auto* const joint = read<db_joint_c_tag>(component);
    const std::optional<Vector_c> foot = footOf(joint);
    if (!foot) return;
    const Below_s now = below(*joint, *foot), usual;
    const auto note = [&](const char* attribute, double value, double without) {
        db().SetAttribute(component, attribute, value != without ? std::optional<store::Value_t>(value) : std::nullopt);
    };
    note(groutAttribute, now.grout, usual.grout);
    note(depthAttribute, now.depth, usual.depth);
    note(aboveAttribute, now.above, usual.above);
    note(foundationAttribute, isFoundation(joint->main), 0);
    const auto noteBearing = [&](const char* attribute, double Bearing_s::*value) {
        db().SetAttribute(component, attribute, now.bearing ? std::optional<store::Value_t>((*now.bearing).*value) : std::nullopt);
    };
    noteBearing(placeAttribute, &Bearing_s::place);
    noteBearing(lengthAttribute, &Bearing_s::length);
    noteBearing(roomAttribute, &Bearing_s::room);
    noteBearing(gapAttribute, &Bearing_s::gap);
}

bool LiesOtherwise(int component) {
    const auto* const joint = read<db_joint_c_tag>(component);
    const std::optional<Vector_c> foot = footOf(joint);
    return foot && !below(*joint, *foot).IsAs(noted(component));
}

bool MeetsEdgeOtherwise(int component, const std::function<bool(int)>& isMoving) {
    const auto* const joint = read<db_joint_c_tag>(component);
    const std::optional<Vector_c> foot = footOf(joint);
    if (!foot) return false;
    const bool wereBeside = find(component)->Attribute(besideAttribute);
    geometry::Extrema_c around;
    around.Add(footOn(*joint, *foot).at);
    around.Grow(LowestConcrete);
    return !std::ranges::all_of(concreteIn(around), isMoving) && areAnchorsBeside(*joint, *foot, wereBeside) != wereBeside;
}

bool NoteAnchorsBesideConcrete(int component) {
    const auto* const joint = read<db_joint_c_tag>(component);
    const std::optional<Vector_c> foot = footOf(joint);
    if (!foot) return false;
    const bool areBeside = areAnchorsBeside(*joint, *foot, find(component)->Attribute(besideAttribute));
    db().SetAttribute(component, besideAttribute, areBeside ? std::optional<store::Value_t>(1) : std::nullopt);
    return areBeside && !isFarBelow(*joint, *foot);
}

bool HasLostConcrete(int component) {
    const auto* const joint = read<db_joint_c_tag>(component);
    const std::optional<Vector_c> foot = footOf(joint);
    if (!foot) return false;
    const bool isThere = below(*joint, *foot, usualGrout).isThere;
    const bool wasThere = find(component)->Attribute(stoodAtX) && std::abs(notedAt(component, stoodAtX, 0) - foot->x) < 1 &&
                          std::abs(notedAt(component, stoodAtY, 0) - foot->y) < 1;
    for (const auto& [attribute, at] : {std::pair(stoodAtX, foot->x), {stoodAtY, foot->y}})
        db().SetAttribute(component, attribute, isThere || wasThere ? std::optional<store::Value_t>(at) : std::nullopt);
    return !isThere && (wasThere || hangsAbove(*joint, *foot));
}

bool StandsInConcrete(int component) {
    constexpr double within = 10;
    const auto* const joint = read<db_joint_c_tag>(component);
    const std::optional<Vector_c> point = footOf(joint);
    if (!point) return false;
    const auto [foot, way, bearing] = footOn(*joint, *point);
    geometry::Extrema_c around;
    around.Add(foot);
    around.Add(foot - way * within);
    return insideOf(concreteIn(around), foot - way * within, foot) > within / 2;
}

Ids_t BasePlatesThatLost() {
    Ids_t found;
    for (const int id : db().Ids(DB_JOINT)) {
        const auto* const joint = read<db_joint_c_tag>(id);
        const std::optional<Vector_c> foot = find(id)->Attribute(stoodAtX) && joint->status == 0 ? footOf(joint) : std::nullopt;
        if (foot && (!below(*joint, *foot, usualGrout).isThere || LiesOtherwise(id))) found.push_back(id);
    }
    return found;
}

Ids_t AnchoredFromAside() {
    constexpr double nearlyLevel = 0.17;
    const geometry::SystemScope global{geoTransformation_t()};
    Ids_t anchored;
    for (const int id : db().Ids(DB_JOINT)) {
        const auto* const joint = read<db_joint_c_tag>(id);
        const std::optional<Vector_c> point = footOf(joint);
        if (!point) continue;
        const auto [foot, way, bearing] = footOn(*joint, *point);
        if (std::abs(way.z) > nearlyLevel) continue;
        const Vector_c inside = foot + way * (noted(id).grout + behindFace);
        geometry::Extrema_c around;
        around.Add(foot);
        around.Add(inside);
        for (const int concrete : concreteIn(around))
            if (insideOf({concrete}, foot, inside) > behindFace / 2) addOnce(anchored, concrete);
    }
    return anchored;
}

void EndGirdersAtFace(int changed) {
    constexpr double farthest = usualGrout, beside = 3, uneven = 0.5;
    const geometry::SystemScope global{geoTransformation_t()};
    for (const int id : basePlatesAt(changed)) {
        const db_joint_c_tag& joint = *read<db_joint_c_tag>(id);
        const Vector_c point = *footOf(&joint);
        const auto [foot, way, bearing] = footOn(joint, point);
        const auto* const girder = read<db_part_s>(joint.main);
        if (!girder || bearing || way.z != 0) continue;
        const bool isAtStart = geometry::Distance(pointAt(girder->start), point) < geometry::Distance(pointAt(girder->end), point);
        const int end = isAtStart ? girder->start : girder->end;
        const Vector_c faceBefore = placeBefore(joint.main, foot) + way * noted(id).grout;
        const bool endedThere = WasConcreteAt(changed, faceBefore + way * beside) && !WasConcreteAt(changed, faceBefore - way * beside);
        // The foot may have been picked or typed beside the line: it goes along with that end.
        const Vector_c along = geometry::Normalised(pointAt(end) - pointAt(isAtStart ? girder->end : girder->start));
        if (!endedThere || std::abs(geometry::Dot(pointAt(end) - point, along)) > 1) continue;

        const Vector_c outside = foot + way * (noted(id).grout - farthest);
        geometry::Extrema_c around;
        around.Add(outside);
        around.Add(outside + way * (2 * farthest));
        const Ids_t concrete = concreteIn(around);
        double face = 2 * farthest;
        for (const int one : concrete) face = std::min(face, toFace(one, outside, way, face));
        const double by = face - farthest;
        if (std::abs(by) < uneven || by >= farthest || insideOf(concrete, outside, outside + way) > uneven ||
            productmodel::RefuseLocked(joint.main))
            continue;
        PlacePoint(end, pointAt(end) + along * (by / geometry::Dot(along, way)));
    }
}

Ids_t BasePlatesToReach(int changed) {
    Ids_t basePlates = basePlatesAt(changed);
    if (footOf(read<db_joint_c_tag>(changed))) addOnce(basePlates, changed);
    std::erase_if(basePlates, [changed](int id) {
        const db_joint_c_tag& joint = *read<db_joint_c_tag>(id);
        const Vector_c foot = *footOf(&joint);
        const bool wereBeside = find(id)->Attribute(besideAttribute);
        const auto [at, way, bearing] = footOn(joint, foot);
        const Below_s before = noted(id);
        const bool was = WasConcreteAt(changed, placeBefore(joint.main, at) + way * (before.grout + behindFace)),
                   areBeside = areAnchorsBeside(joint, foot, was || wereBeside);
        if (below(joint, foot).IsAs(before) && areBeside == wereBeside) return true;
        if (areBeside && was) db().SetAttribute(id, besideAttribute, store::Value_t(1));
        return false;
    });
    return basePlates;
}

Ids_t BasePlatesBeside(const db_joint_c_tag& joint) {
    constexpr double far = 1000;
    Ids_t beside;
    if (!footOf(&joint)) return beside;
    geometry::Extrema_c around;
    around.Add(joint.frame[0]);
    around.Grow(far);
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        const int made = typeOf(id) == DB_PART ? find(id)->father : 0;
        if (made && made != joint.id && footOf(read<db_joint_c_tag>(made))) addOnce(beside, made);
    }
    return beside;
}

}  // namespace model::objects
