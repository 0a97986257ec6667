/*
 * Tells which parts have come apart or got into each other through an operation, by comparing
 * their bodies before and after it. The functions that begin with Note keep, per model, a snapshot
 * either of everything or of just the changed parts and their neighbours; TakeParted takes it out,
 * compares it with the model as it is by then and answers what to report. On the way old and new
 * bodies are paired, neighbours are picked by their boxes, and each such pair is judged by its
 * lines, depth and gap. A snapshot must be taken while the former state can still be read, and its
 * box index built before pairs are looked for.
 */
#include "corpa/objects/contacts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <unordered_map>
#include <utility>

#include "corpa/members/seats.h"
#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/concrete_ends.h"
#include "corpa/objects/crossed_openings.h"
#include "corpa/objects/former_members.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/held_ends.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/lost_joints.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/own_bolts.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/stairs.h"
#include "corpa/objects/straight_member.h"
#include "corpa/objects/ties.h"
#include "corpa/records/component.h"
#include "corpa/store/former_rows.h"
#include "fundora/long_work.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/segments.h"
#include "voluma/measured_pairs.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

using Points_t = std::vector<Vector_c>;
// Millimetres. Less than the first counts as contact or as the same way; a distance or a change of
// a gap is told from the second on, so that rounding and small corrections don't count.
constexpr double touching = 1, parted = 5;
constexpr std::array axes{&Vector_c::x, &Vector_c::y, &Vector_c::z};

struct Range_s {
    Vector_c low, high;  // the outermost points along an axis, and where they are now
    Vector_c lowNow, highNow;
};
// The places of the outermost points in `then` serve as indices into `now`, so both lists must be
// as long as each other, in the same order and not empty.
Range_s rangeOf(const Points_t& then, const Points_t& now, double Vector_c::*axis) {
    const auto [low, high] = std::ranges::minmax_element(then, {}, axis);
    return {*low, *high, now[size_t(low - then.begin())], now[size_t(high - then.begin())]};
}

// How far a place of the part has gone along with it.
Vector_c wayOf(const Vector_c& p, const Points_t& then, const Points_t& now) {
    // Between two ends the way is shared out by the place on the line: if one end stays and the
    // other goes 100, a place at a quarter of the length from the first goes 25.
    if (then.size() == 2) {
        const double share = geometry::PlaceOnSegment(p, then[0], then[1]);
        return (now[0] - then[0]) * (1 - share) + (now[1] - then[1]) * share;
    }
    // With more points each axis is taken for itself, as if the part were stretched between its
    // outermost points. A plate from 0 to 200 that now reaches to 300 takes its middle along by
    // 50.
    Vector_c way;
    for (const auto axis : axes) {
        const Range_s range = rangeOf(then, now, axis);
        // A part that is flat along this axis gets share 0, as a division by almost nothing would
        // throw the place far off. Places beyond the outermost points go as those points do.
        const double size = range.high.*axis - range.low.*axis,
                     share = size > 1 ? std::clamp((p.*axis - range.low.*axis) / size, 0.0, 1.0) : 0;
        way.*axis = std::lerp(range.lowNow.*axis - range.low.*axis, range.highNow.*axis - range.high.*axis, share);
    }
    return way;
}

// Rounded to hundredths, so a depth of 0.004 becomes exactly 0. faultOf relies on that where it
// asks whether the depth was above 0.
double depthOf(const StandingPart_s& a, const StandingPart_s& b) {
    constexpr double perMillimetre = 100;  // of equal parts that just touch, noise would name some
    return std::round(solids::DepthInEachOther({a.solid, a.form}, {b.solid, b.form}) * perMillimetre) / perMillimetre;
}
double gapBetween(const StandingPart_s& a, const StandingPart_s& b) { return solids::GapBetween({a.solid, a.form}, {b.solid, b.form}); }

// The type has to be asked first, since the row is then read as that of a part.
bool isConcrete(int id) { return typeOf(id) == DB_PART && isConcretePart(*read<db_part_s>(id)); }

// Precast concrete never touches: there is a joint, mortar or a pad between.
double jointBetween(int a, int b) { return isConcrete(a) || isConcrete(b) ? Joint : touching; }

// False also for a component that is gone, so callers need not look for it first.
bool isJoinedBy(int component, int part) { return find(component) && has(TiedTo(*find(component)->record, Role_e::Joins), part); }

// Starts from what refers to `a` and keeps the components that join `b` as well; empty where the
// two are not connected.
Ids_t connectionsOf(int a, int b) {
    Ids_t found = db().Referrers(a);
    std::erase_if(found, [b](int id) { return !IsComponentType(typeOf(id)) || !isJoinedBy(id, b); });
    return found;
}

// A post and a diagonal, each welded to the chord by its own connection: by their slopes they touch there or end a little apart.
bool areWebsOfOneChord(int a, int b) {
    // Main parts of the truss joints in which this part is not the main one itself. A chord, too,
    // is referred to by such joints, but finds no chord by them.
    const auto chordsOf = [](int web) {
        Ids_t chords;
        for (const int id : db().Referrers(web, DB_JOINT))
            if (const auto* joint = find(id)->Attribute(TrussAttribute) ? read<db_joint_c_tag>(id) : nullptr; joint && joint->main != web)
                chords.push_back(joint->main);
        return chords;
    };
    const Ids_t ofA = chordsOf(a), ofB = chordsOf(b);
    return std::ranges::any_of(ofA, [&ofB](int chord) { return has(ofB, chord); });
}

// `b` comes by value, as it is grown here. Growing one box by the whole distance is enough, and
// with 0 the boxes themselves must overlap.
bool isNear(const geometry::Extrema_c& a, geometry::Extrema_c b, double within) {
    b.Grow(within);
    return a.Overlaps(b);
}

// Where the boxes are apart along an axis, it is the middle of the gap: of one that ends at 100
// and one that begins at 120 it is 110. faultOf and within count on that.
Vector_c middleOf(const geometry::Extrema_c& a, const geometry::Extrema_c& b) {  // of what they have in common
    const Vector_c low{std::max(a.min.x, b.min.x), std::max(a.min.y, b.min.y), std::max(a.min.z, b.min.z)};
    const Vector_c high{std::min(a.max.x, b.max.x), std::min(a.max.y, b.max.y), std::min(a.max.z, b.max.z)};
    return (low + high) / 2;
}

// Ids that are gone or have no body are left out, so the answer may be shorter than the list. Each
// remaining id must be that of a part.
std::vector<StandingPart_s> partsNow(const Ids_t& ids) {
    std::vector<StandingPart_s> parts;
    std::unordered_map<int, size_t> made;  // by components
    for (const int id : ids) {
        if (!find(id)) continue;
        const int top = find(id)->father ? Model_i::Get()->GetTopFather(id) : id;
        StandingPart_s part{.id = id, .component = IsComponentType(typeOf(top)) ? top : 0};
        // Counted in the order of the ids and before the body is looked for, so a plate without
        // one still takes its number. changesSince finds plates again by this number when a
        // component has made them anew.
        if (part.component) part.place = made[top]++;
        part.solid = solids::FindLike(id);
        if (!part.solid) continue;
        part.form = solids::FormOfObject(id);
        // A body may be shared by like parts and stand elsewhere; `by` takes it to this one.
        // Whoever reads its vertices must add that, too.
        part.box = {part.solid.solid->box.min + part.solid.by, part.solid.solid->box.max + part.solid.by};
        part.points = PointsThatLie(id);
        part.radius = RadiusOf(*read<db_part_s>(id));
        parts.push_back(std::move(part));
    }
    return parts;
}

// With the same body the two offsets tell the way. Otherwise the vertices are compared one by one
// in their order, and a part that was turned, stretched or cut gets none.
std::optional<Vector_c> shiftOf(const StandingPart_s& then, const StandingPart_s& now) {  // none: it has got another form, too
    const std::vector<Vector_c>&from = then.solid.solid->vertices, &to = now.solid.solid->vertices;
    const Vector_c by = now.solid.by - then.solid.by;
    if (then.solid.solid == now.solid.solid) return by;
    if (from.size() != to.size()) return std::nullopt;
    const Vector_c way = to[0] - from[0];
    // The first vertex sets the way, and a single other one that goes differently means another
    // form.
    for (size_t i = 0; i < from.size(); ++i)
        if (Distance(to[i] - from[i], way) > PointTolerance) return std::nullopt;
    return way + by;
}

// As when a connection makes a post as high as another beam: its own points don't tell.
bool isFittedAnew(const StandingPart_s& then, const StandingPart_s& now) {
    // Reach is measured beyond an end point along the line, which takes exactly two points then
    // and now.
    if (then.points.size() != 2 || now.points.size() != 2) return false;
    constexpr double much = 50;
    // The direction points outwards from the other end. If a post's point stays at 3000 while its
    // body, which ended there, now goes up to 3200, the reach has grown from 0 to 200, more than
    // `much`.
    const auto reachOf = [](const StandingPart_s& part, size_t end) {  // beyond that point
        const Vector_c &at = part.points[end], x = Normalised(at - part.points[1 - end]);
        double reach = -geometry::Extrema_c::big;
        for (const Vector_c& p : part.solid.solid->vertices) reach = std::max(reach, Dot(p + part.solid.by - at, x));
        return reach;
    };
    return std::abs(reachOf(now, 0) - reachOf(then, 0)) > much || std::abs(reachOf(now, 1) - reachOf(then, 1)) > much;
}

// Pairs with the smaller id first. TakeParted fills it after a comparison of the whole model, and
// faultOf reads it in the next one, to keep quiet about a pair that is being pulled out of each
// other again.
std::set<std::pair<int, int>>& toldBefore() { return perModel<std::set<std::pair<int, int>>>(); }  // after the last change

// Straight, with two points, and not made by a component. The functions below that use both points
// of a part ask this first.
bool isBar(const StandingPart_s& part) { return part.points.size() == 2 && part.radius == 0 && !part.component; }

// They are to be connected there, or both to a column: their bodies say nothing yet.
bool meetAtEnd(const StandingPart_s& one, const StandingPart_s& other) {
    // Ends that belong to one node needn't meet in a point: one within this distance of an end of
    // the other counts, or one on the other's line.
    constexpr double node = 300;
    const auto endsThere = [](const StandingPart_s& bar, const StandingPart_s& at) {
        return std::ranges::any_of(bar.points, [&](const Vector_c& end) {
            const auto isNear = [&end](const Vector_c& p) { return Distance(p, end) < node; };
            return geometry::DistanceToSegment(end, at.points[0], at.points[1]) < touching || std::ranges::any_of(at.points, isNear);
        });
    };
    // One end of either bar is enough, so a beam that ends at the middle of a column meets it
    // although the column ends elsewhere.
    return isBar(one) && isBar(other) && (endsThere(one, other) || endsThere(other, one));
}

// One in the other, as when a frame comes to stand where another one is
bool lieAlongEachOther(const StandingPart_s& one, const StandingPart_s& other) {
    if (!isBar(one) || !isBar(other)) return false;
    const Vector_c x = Normalised(one.points[1] - one.points[0]);
    // The length of the cross product is the sine of the angle between them, so up to about half a
    // degree counts as parallel, in either direction.
    if (geometry::Length(Cross(Normalised(other.points[1] - other.points[0]), x)) > 0.01) return false;
    const auto [low, high] = std::minmax({Dot(one.points[0], x), Dot(one.points[1], x)});
    const auto [from, to] = std::minmax({Dot(other.points[0], x), Dot(other.points[1], x)});
    // They must share more than half of the shorter one. Bars from 0 to 1000 and from 500 to 1300
    // share 500, more than 400, and do; from 600 to 1400 they share just 400 and don't. The
    // distance sideways isn't looked at.
    return std::min(high, to) - std::max(low, from) > std::min(high - low, to - from) / 2;
}

// Points into the two lists that changesSince was given, which must outlive it. `now` stays null
// for a part that is gone, and the methods that read it must not be called then.
struct Change_s {  // of one part
    const StandingPart_s *then = nullptr, *now = nullptr;
    std::optional<Vector_c> shift;  // none: it has got another form, too
    bool isFittedAnew = false;

    // Both must have kept their form: then nothing between them can have changed, and the pair
    // needs no measuring.
    bool GoesAlongWith(const Change_s& other) const { return shift && other.shift && Distance(*shift, *other.shift) < touching; }
    // Another form counts as movement even where the part has stayed in its place.
    bool HasMoved() const { return !shift || geometry::Length(*shift) > PointTolerance; }
    // The component in place of its plate, so that a connection with ten plates is reported once.
    int Unit() const { return then->component ? then->component : then->id; }
    // To be asked only if IsWayKnown, since wayOf needs as many points now as then.
    Vector_c WayAt(const Vector_c& p) const { return shift ? *shift : wayOf(p, then->points, now->points); }
    bool IsWayKnown() const {  // the middle of a curved part goes another way than its ends
        return shift || (!isFittedAnew && now->radius == 0 && then->points.size() > 1 && then->points.size() == now->points.size());
    }
};

// A post has its place on a footing that is made for it. On a floor it may stand anywhere.
double besideItsPlace(const Change_s& post, const Change_s& seat) {
    // A concrete part as wide as this or wider is taken for a floor along that axis, on which
    // moving the post is no fault.
    constexpr double widest = 3000;
    const geometry::Extrema_c &under = seat.then->box, &underNow = seat.now->box;
    if (!isConcretePart(*read<db_part_s>(seat.now->id)) || std::abs(post.then->box.min.z - under.max.z) > Joint) return 0;
    // The lowest vertices alone, within a millimetre of the bottom: the box of a leaning post, or
    // of one with brackets, has its middle elsewhere.
    const auto footOf = [](const StandingPart_s& part) {
        geometry::Extrema_c foot;
        for (const Vector_c& p : part.solid.solid->vertices)
            if (p.z + part.solid.by.z < part.box.min.z + 1) foot.Add(p + part.solid.by);
        return foot;
    };
    const geometry::Extrema_c foot = footOf(*post.then), footNow = footOf(*post.now);
    // How far the foot has gone less how far the seat has gone. If the foot goes 30 and the
    // footing 10 the same way, it stands 20 beside its place.
    const auto besideAlong = [&](double Vector_c::*axis) {
        const auto middle = [axis](const geometry::Extrema_c& box) { return (box.min.*axis + box.max.*axis) / 2; };
        const double size = under.max.*axis - under.min.*axis, sizeNow = underNow.max.*axis - underNow.min.*axis;
        const bool wasWithin = foot.min.*axis > under.min.*axis - 1 && foot.max.*axis < under.max.*axis + 1;
        // A footing that got another size has been changed on purpose along with its middle, so it
        // tells nothing of the post's place.
        const bool isMadeForIt = wasWithin && size < widest && std::abs(size - sizeNow) < 1;
        return isMadeForIt ? std::abs(middle(footNow) - middle(foot) - middle(underNow) + middle(under)) : 0;
    };
    // The larger of the two axes, not the slanting distance: 4 along both is still less than
    // `parted`.
    return std::max(besideAlong(&Vector_c::x), besideAlong(&Vector_c::y));
}

// Bars are drawn to each other's ends and lines, whether one lies on the other, runs through it or is cut back there.
double awayFromLine(const Change_s& bar, const Change_s& other) {
    // Only ends that lay on the other's line before are followed, and 0 comes out if none did.
    // When a column goes 200 sideways and leaves the end of a beam behind, that is 200. Both need
    // two points, which betweenLines makes sure of.
    const Points_t &line = other.then->points, &lineNow = other.now->points;
    double away = 0;
    for (size_t end = 0; end < 2; ++end)
        if (geometry::DistanceToSegment(bar.then->points[end], line[0], line[1]) < touching)
            away = std::max(away, geometry::DistanceToSegment(bar.now->points[end], lineNow[0], lineNow[1]));
    return away;
}

// Thickest bedding between a steel beam and concrete that still counts as lying on it.
constexpr double mostGrout = 100;

// Reads two points, so isBar has to come first. The run in plan is taken over the whole length,
// however long the bar is.
bool isPost(const StandingPart_s& bar) {
    const Vector_c way = bar.points[1] - bar.points[0];
    return std::hypot(way.x, way.y) < touching;
}

// Looked at both ways, since it may be the end of either that lay on the other. Curved parts and
// plates give 0.
double betweenLines(const Change_s& a, const Change_s& b) {  // that met
    if (!isBar(*a.then) || !isBar(*b.then) || !isBar(*a.now) || !isBar(*b.now)) return 0;
    return std::max(awayFromLine(a, b), awayFromLine(b, a));
}

// What two bars have in common at a node is left to their connection; bars that lie in each other
// lengthwise are no node, even if their ends are close.
bool meetOnly(const StandingPart_s& a, const StandingPart_s& b) { return meetAtEnd(a, b) && !lieAlongEachOther(a, b); }

// A beam that lies on concrete with a plate and grout between them
double awayFromBed(const Change_s& beam, const Change_s& bed) {
    // The first must be a steel beam and the second concrete, in this order, so faultOf calls it
    // both ways round.
    if (!isBar(*beam.then) || isPost(*beam.then) || isConcrete(beam.now->id) || !isConcrete(bed.now->id)) return 0;
    const geometry::Extrema_c &under = bed.then->box, &over = beam.then->box;
    const bool isOver = over.min.x < under.max.x && over.max.x > under.min.x && over.min.y < under.max.y && over.max.y > under.min.y;
    // Boxes are compared before the gap between the bodies is measured: the beam must have lain
    // above the top of the concrete or reached above it, not more than `mostGrout` higher.
    if (!isOver || over.min.z > under.max.z + mostGrout || over.max.z < under.max.z) return 0;
    const double gap = gapBetween(*beam.then, *bed.then);
    // Gaps up to Joint are left to the general check in faultOf. Here any change counts, up or
    // down: grout of 60 that has become 75 gives 15, if 60 is more than Joint.
    return gap > Joint && gap < mostGrout ? std::abs(gapBetween(*beam.now, *bed.now) - gap) : 0;
}

// A pile may stand anywhere under its cap, and a column on its footing, but no longer carries it with less than half of its section.
bool isHalfBeside(const Change_s& post, const Change_s& other) {
    // Once the middle of the section is past an edge of the other box, less than half is over it.
    // It must have been within before, so a post that stood beside from the start isn't told.
    if (!isBar(*post.then) || !isPost(*post.then) || !isConcrete(post.now->id) || !isConcrete(other.now->id)) return false;
    const auto standsWithin = [](const StandingPart_s& one, const StandingPart_s& part) {
        const Vector_c middle = middleOf(one.box, one.box);
        return std::ranges::all_of(std::array{&Vector_c::x, &Vector_c::y}, [&](double Vector_c::*axis) {
            return middle.*axis > part.box.min.*axis - touching && middle.*axis < part.box.max.*axis + touching;
        });
    };
    return standsWithin(*post.then, *other.then) && !standsWithin(*post.now, *other.now);
}

// None is 0, so `!kind` asks whether there is a fault. `by` is how much deeper they stand in each
// other than before, or by how much they have parted.
struct Fault_s {
    enum Kind_e { None, Apart, InEachOther } kind = None;
    double by = 0;
};

// `byGrid` stands for a comparison of the whole model, `isGapAsked` for one in which parting
// matters, too. The checks go from lines and boxes to bodies, and most pairs should leave early; a
// check that is moved down also loses its say over those that it goes before.
Fault_s faultOf(const Change_s& a, const Change_s& b, bool byGrid, bool isGapAsked) {
    constexpr Fault_s NoFault;
    if (a.then->component && b.then->component) return NoFault;  // connections look at each other themselves
    // A distance between lines says nothing of bars that lay in each other lengthwise, so these
    // are judged by their bodies alone.
    const double away =
        byGrid && !lieAlongEachOther(*a.then, *b.then) ? std::max({betweenLines(a, b), awayFromBed(a, b), awayFromBed(b, a)}) : 0;
    const bool haveLeft = away >= parted, wereNear = isNear(a.then->box, b.then->box, Joint);
    const Vector_c between = middleOf(a.then->box, b.then->box);
    // What counts is the way at the place where they met, not that of the whole part: a beam that
    // is stretched because its column has moved goes along with it there, though its other end
    // stays.
    if (!haveLeft && byGrid && wereNear && a.IsWayKnown() && b.IsWayKnown() && Distance(a.WayAt(between), b.WayAt(between)) < touching)
        return NoFault;
    // Parts that were not near each other matter only if they have come together, and not where
    // they just meet at a node now.
    if (!haveLeft && !wereNear && (!isNear(a.now->box, b.now->box, 0) || meetOnly(*a.now, *b.now))) return NoFault;
    // At most one of the two is made by a component by now, so the larger number is that
    // component, or 0.
    const int component = std::max(a.then->component, b.then->component);
    // A connection may cut, touch or leave the parts that it joins; its plates are judged against
    // the others.
    if (component && isJoinedBy(component, (a.then->component ? b : a).then->id)) return NoFault;
    const Ids_t connections = component ? Ids_t() : connectionsOf(a.then->id, b.then->id);
    // A connection that warns or has failed is reported by its status, so the pair isn't told a
    // second time.
    const auto tellsByItself = [](int connection) { return Model_i::Get()->GetJointStatus(connection) != 0; };
    if (std::ranges::any_of(connections, tellsByItself) || (!byGrid && HaveLostJoint(a.now->id, b.now->id))) return NoFault;
    if (haveLeft) return {Fault_s::Apart, away};
    const bool isSteelByUser = !byGrid && !(isConcrete(a.now->id) && isConcrete(b.now->id));
    if (isSteelByUser && (!connections.empty() || meetOnly(*a.now, *b.now))) return NoFault;  // he ends them there to join them
    const double depth = depthOf(*a.now, *b.now);
    // From here on bodies are measured. Without contact in depth, only the question of a gap can
    // still lead to a fault.
    if (depth <= touching && !isGapAsked) return NoFault;
    // For parts that were apart nothing is measured: no depth, and a gap of Joint, which for
    // concrete is just too much to have touched.
    const double depthThen = wereNear ? depthOf(*a.then, *b.then) : 0, gapThen = wereNear ? gapBetween(*a.then, *b.then) : Joint;
    const bool areDrawnUp = isSteelByUser && depthThen <= touching, haveTouched = gapThen < jointBetween(a.now->id, b.now->id);
    constexpr double rough = 50;  // of what was drawn through each other, or is fitted by a connection
    // Pairs that had no contact to speak of, no connection and no common node: any real depth
    // between them is new.
    const bool areNew = (areDrawnUp || (gapThen > touching && !component)) && connections.empty() && !meetAtEnd(*a.then, *b.then);
    // How much more depth or gap is let pass: 1 for new pairs, 5 for parts that touched cleanly
    // and have no connection, 50 for the rest.
    const double much = areNew ? touching : haveTouched && connections.empty() && depthThen < parted ? parted : rough;
    // Less deep than before and told the last time: whoever pulls them apart in steps needn't hear
    // it at each step.
    if (depthThen > 0 && depth < depthThen && toldBefore().contains(std::minmax(a.now->id, b.now->id))) return NoFault;  // mended
    // These pairs are held to 1 in all, whatever the depth was. With the usual limit a depth of
    // 0.9 would allow 2.35 the next time, and so on, until small steps had pushed one part through
    // the other.
    const bool doStepsCount = areDrawnUp && areNew;  // of less than a millimetre each
    // Otherwise the limit grows with the old depth: at 10 before it is 15 + 50 = 65, at 2 between
    // parts without a connection 3 + 5 = 8.
    if (depth > (doStepsCount ? much : 1.5 * depthThen + much)) return {Fault_s::InEachOther, depth - depthThen};
    if (!haveTouched || !isGapAsked) return NoFault;
    const double gap = gapBetween(*a.now, *b.now);
    if (gap < Joint && areWebsOfOneChord(a.now->id, b.now->id)) return NoFault;
    // The change counts, not the gap: a joint that was 15 wide and still is has not parted. A gap
    // that closes counts as well, as long as it is not quite closed.
    if (gap >= touching && std::abs(gap - gapThen) >= much) return {Fault_s::Apart, std::abs(gap - gapThen)};
    // In a change of a few parts a post may be shifted on its footing, until its middle leaves it.
    if (!byGrid) return isHalfBeside(a, b) || isHalfBeside(b, a) ? Fault_s{Fault_s::Apart, gap} : NoFault;
    const double beside = std::max(besideItsPlace(a, b), besideItsPlace(b, a));
    return beside >= parted ? Fault_s{Fault_s::Apart, beside} : NoFault;
}

// Between two walls in line, from end to end; negative where they overlap
std::optional<double> openingBetween(const Points_t& one, const Points_t& other) {
    // Both ends of the second wall must lie on the endless line through the first, else they are
    // not in line and there is no opening.
    if (one.size() != 2 || other.size() != 2) return std::nullopt;
    const Vector_c x = Normalised(one[1] - one[0]);
    for (const Vector_c& p : other)
        if (geometry::Length(Cross(p - one[0], x)) >= touching) return std::nullopt;
    const auto [low, high] = std::minmax({Dot(one[0], x), Dot(one[1], x)});
    const auto [from, to] = std::minmax({Dot(other[0], x), Dot(other[1], x)});
    // One of the two differences is the gap, the other far below 0: walls from 0 to 4000 and from
    // 5000 to 9000 give 1000, and if the second begins at 3500, -500.
    return std::max(from - high, low - to);
}

// An open bay is as wide as its lines are apart: both walls end at one.
bool isOpenBay(const Points_t& one, const Points_t& other) {
    constexpr double near = 350;
    const std::vector<std::vector<GridLine_s>> grids = AllGrids();
    // The reveal is that end of the wall which is nearest to an end of the other one.
    const auto isAtLine = [&](const Points_t& wall, const Points_t& towards) {
        const auto away = [&towards](const Vector_c& p) { return std::min(Distance(p, towards[0]), Distance(p, towards[1])); };
        const Vector_c reveal = std::ranges::min(wall, {}, away), x = Normalised(wall[1] - wall[0]);
        // The product with `across` is the sine of the angle between wall and grid line, so lines
        // at 30 degrees or less are passed over: a line along the wall is no end for it.
        return std::ranges::any_of(grids | std::views::join, [&](const GridLine_s& line) {
            const Vector_c along = Normalised(line.b - line.a), across{-along.y, along.x, 0};
            return line.axis != 2 && std::abs(Dot(across, x)) > 0.5 && std::abs(Dot(reveal - line.a, across)) < near;
        });
    };
    return isAtLine(one, other) && isAtLine(other, one);
}

// Each box gives its point nearest to the middle between them. Walls from 0 to 4000 and from 5000
// to 9000 give 4000 and 5000, at half of the common height, so what stands in the opening there is
// found by this box.
geometry::Extrema_c within(const geometry::Extrema_c& one, const geometry::Extrema_c& other) {  // an opening, from reveal to reveal
    const Vector_c middle = middleOf(one, other);
    geometry::Extrema_c box;
    for (const geometry::Extrema_c& from : {one, other})
        box.Add(Vector_c{std::clamp(middle.x, from.min.x, from.max.x), std::clamp(middle.y, from.min.y, from.max.y), middle.z});
    return box;
}

// The line must be level, which leaves out columns, and the body tall, which leaves out beams and
// upstands. The row is read last and must still exist.
bool isWall(const StandingPart_s& part) {
    constexpr double lowest = 1800;
    return isBar(part) && part.box.max.z - part.box.min.z > lowest && std::abs(part.points[0].z - part.points[1].z) < 1 &&
           isConcretePart(*read<db_part_s>(part.id));
}

// Answers one entry for each part of `then`, in the same order, so that an index into one is an
// index into the other; partedOf needs that for its boxes.
std::vector<Change_s> changesSince(const std::vector<StandingPart_s>& then, const std::vector<StandingPart_s>& now) {
    std::unordered_map<int, const StandingPart_s*> byId;
    std::map<std::pair<int, size_t>, const StandingPart_s*> byPlace;
    std::unordered_map<int, int> more;  // than then, of each component
    // Counted down here and up below: 0 means that the component has as many parts as before.
    for (const StandingPart_s& part : then) --more[part.component];
    for (const StandingPart_s& part : now) {
        byId.emplace(part.id, &part);
        byPlace.emplace(std::pair(part.component, part.place), &part);
        ++more[part.component];
    }
    std::vector<Change_s> changes;
    for (const StandingPart_s& part : then) {
        Change_s& change = changes.emplace_back();
        change.then = &part;
        // The same id goes first. A plate that was made anew has another one, and is found by its
        // number within the component, but only if their count is the same: with one plate more,
        // the third might be what was the fourth.
        if (const auto same = byId.find(part.id); same != byId.end())
            change.now = same->second;
        else if (const auto anew = byPlace.find({part.component, part.place});
                 part.component && anew != byPlace.end() && !more[part.component])
            change.now = anew->second;
        // The entry stays, without `now`, to keep the indices in step.
        if (!change.now) continue;
        change.shift = shiftOf(part, *change.now);
        change.isFittedAnew = !change.shift && isFittedAnew(part, *change.now);
    }
    return changes;
}

Ids_t partsAmong(Ids_t ids) {
    std::erase_if(ids, [](int id) { return typeOf(id) != DB_PART; });
    return ids;
}

Ids_t partsOfComponent(int component) { return find(component) ? partsAmong(db().Children(component)) : Ids_t(); }

// `parts` must be sorted, as they are searched by halves.
bool hasOthers(const Ids_t& parts) {  // that no component has made
    return std::ranges::any_of(db().Ids(DB_PART), [&](int id) { return !find(id)->father && !std::ranges::binary_search(parts, id); });
}

Ids_t allParts() { return productmodel::Structural().ObjectIds(DB_PART); }

class Along_c {  // a part: on a slope it has much in its upright box that lies far from it
public:
    explicit Along_c(const Points_t& line) {
        // Without a proper line the global axes stay, which gives the usual upright box;
        // AddThoseAt asks for it with an empty line.
        if (line.size() != 2 || Distance(line[0], line[1]) < touching) return;
        x = Normalised(line[1] - line[0]);
        // For a part that stands almost upright the cross product with the vertical would be next
        // to nothing and its direction chance, so another axis helps out.
        y = std::abs(x.z) > 0.999 ? Normalised(Cross({1, 0, 0}, x)) : Normalised(Cross({0, 0, 1}, x));
        z = Cross(x, y);
    }
    // Coordinates along the part's own axes: such boxes can be compared only if the same object
    // has made them.
    geometry::Extrema_c BoxOf(const Points_t& body) const {
        geometry::Extrema_c box;
        for (const Vector_c& p : body) box.Add(Vector_c{Dot(p, x), Dot(p, y), Dot(p, z)});
        return box;
    }

private:
    Vector_c x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
};

// The part itself is among the joined ones from the start, so it never finds itself.
class Strangers_c {  // of a part: others that no connection joins to it
public:
    explicit Strangers_c(int part) : joined{part} {
        for (const int id : db().Referrers(part, DB_JOINT)) {
            const auto& joint = *read<db_joint_c_tag>(id);
            // The number of the joint goes in as well, because its plates have it as their father
            // and are left out by that.
            joined.insert({id, joint.main});
            joined.insert(joint.secondaries.begin(), joint.secondaries.end());
        }
    }
    // `reach` may be negative: then others must stand in the boxes by that much to be found. It
    // adds to `found` and does not look again at what is there.
    void AddThoseAt(const Points_t& line, const Points_t& body, double reach, std::set<int>& found) const {
        if (body.empty()) return;
        const Along_c along(line);
        // The index of the model knows upright boxes only, so these make the first choice. The box
        // along the part then drops what lies in the empty corners beside a sloping one.
        geometry::Extrema_c upright = Along_c({}).BoxOf(body), own = along.BoxOf(body);
        upright.Grow(reach);
        own.Grow(reach);
        for (const int id : Model_i::Get()->ObjectsInBox(upright))
            if (typeOf(id) == DB_PART && !joined.contains(id) && !joined.contains(find(id)->father) && !found.contains(id) &&
                own.Overlaps(along.BoxOf(HullOf(id))))
                found.insert(id);
    }

private:
    std::set<int> joined;
};

// Enough for isBar and meetOnly. It must not go to depthOf or gapBetween, which need the body.
StandingPart_s outlineOf(int id) {  // without its solid, which takes much longer
    const auto* const part = read<db_part_s>(id);
    return {.id = id, .component = find(id)->father, .points = PointsThatLie(id), .radius = part ? RadiusOf(*part) : 0};
}

// Steel may stand in these, unless it just ends there.
bool hasStrangers(int steel) {
    std::set<int> near;
    // With a reach of -1 a part that just touches the steel is not yet a stranger.
    Strangers_c(steel).AddThoseAt(PointsThatLie(steel), HullOf(steel), -touching, near);
    if (near.empty()) return false;
    const StandingPart_s own = outlineOf(steel);
    return std::ranges::any_of(near, [&own](int id) { return !meetOnly(own, outlineOf(id)); });
}

std::vector<geometry::Extrema_c> boxesOf(const std::vector<StandingPart_s>& parts) {
    std::vector<geometry::Extrema_c> all;
    for (const StandingPart_s& part : parts) all.push_back(part.box);
    return all;
}

// perModel keeps one object for each type, so sets of the same kind need types of their own, or
// they would be one and the same.
struct LastParted_s {
    std::set<int> parts;
};
std::set<int>& lastParted() { return perModel<LastParted_s>().parts; }
// Empty between operations. Whole or of a few parts; TakeParted takes it out.
std::optional<Contacts_c>& noted() { return perModel<std::optional<Contacts_c>>(); }
std::optional<HeldEnds_c>& heldEnds() { return perModel<std::optional<HeldEnds_c>>(); }
struct Crossed_s {
    std::set<std::pair<int, int>> pairs;  // beams and floors, as in Parted_s
};
struct Alternatives_s {
    std::set<std::pair<int, int>> pairs;
};
Alternatives_s& alternatives() { return perModel<Alternatives_s>(); }
std::set<std::pair<int, int>>& crossed() { return perModel<Crossed_s>().pairs; }
void forget() {
    noted().reset();
    heldEnds().reset();
}

void noteContactsOf(const Ids_t& changing, bool withTheirEnds) {
    // Without open changes in the journal, what is still noted belongs to something that was given
    // up, and would be compared with a model of another time.
    if (!store::Db(store::DB_MODEL).Journal().HasOpenChanges()) forget();  // of a change that never came
    if (changing.empty()) return;
    // Must come before the contacts are noted, since it asks whether they are. The first call in
    // an operation decides, and later ones add nothing.
    if (!noted() && !heldEnds()) heldEnds().emplace(changing, withTheirEnds);
    if (!noted()) noted().emplace(changing);
}

}  // namespace

// Reads every part of the model at once, and can be indexed right away, as nothing is added later.
Contacts_c::Contacts_c() : isWhole(true), parts(partsNow(allParts())), bars(AllBars()) { Index(); }

// No bodies yet: these come through Add, when it is known what changes. Until then it keeps which
// parts are the user's own choice.
Contacts_c::Contacts_c(const Ids_t& own) : own(own.begin(), own.end()) {
    Ids_t concrete;
    std::ranges::copy_if(own, std::back_inserter(concrete), isConcrete);
    bars = BarsIn(concrete);
}

Contacts_c::Contacts_c(const Ids_t& originals, const Ids_t& copies)
    : own(copies.begin(), copies.end()), originals(originals.begin(), originals.end()) {
    // Copies come in rounds of the originals: of three originals, the copy with index 4 belongs to
    // the one with index 1. A 0 stands for one that was not made. `originals` must not be empty if
    // there are copies.
    for (size_t i = 0; i < copies.size(); ++i)
        if (const int original = originals[i % originals.size()]; copies[i] && typeOf(original) == DB_PART)
            copied.emplace_back(original, copies[i]);
    Ids_t all = partsAmong(originals);
    all.insert(all.end(), copies.begin(), copies.end());
    std::ranges::sort(all);
    // If the model has nothing but originals and copies, there is no one else to stand in.
    if (!hasOthers(all)) return;
    const geometry::SystemScope global{geoTransformation_t()};
    std::unordered_map<int, size_t> order;
    for (size_t i = 0; i < originals.size(); ++i) order.emplace(originals[i], i);
    std::vector<StandingPart_s> then;  // as if they had gone there themselves
    // The body of the original is noted under the number of each of its copies, so the comparison
    // sees a part that went from there to here.
    for (const StandingPart_s& original : partsNow(partsAmong(originals)))
        for (size_t copy = order.at(original.id); copy < copies.size(); copy += originals.size())
            if (copies[copy]) then.emplace_back(original).id = copies[copy];
    Add(std::move(then));
}

// The index answers places in `parts`, so it has to be built after the last Add and before Parted,
// OpenedAnew or stoodSo ask it.
void Contacts_c::Index() { boxes = std::make_unique<geoBoxIndex_c>(boxesOf(parts)); }

// A second snapshot for parts that come from elsewhere: there, the parts that stayed behind in
// this model had the places in `placesThere`. Parted compares arrived parts with the others by
// this one.
void Contacts_c::KnowPlacesThere(std::unordered_set<int> arrived, const PointsOfParts_t& placesThere) {
    came = std::move(arrived);
    elsewhere.clear();
    partsThere.clear();
    for (const StandingPart_s& part : parts) {
        const auto there = placesThere.find(part.id);
        if (came.contains(part.id)) partsThere.push_back(part);
        if (came.contains(part.id) || there == placesThere.end()) continue;
        // Entered before the checks below: if the other place of a part can't be worked out, its
        // pairs with arrived ones are left out rather than judged by the wrong place.
        elsewhere.insert(part.id);
        const Points_t& was = there->second;
        if (was.empty() || was.size() != part.points.size()) continue;
        const Vector_c by = was[0] - part.points[0];
        const auto hasGoneAlong = [&](size_t i) { return Distance(part.points[i] + by, was[i]) < PointTolerance; };
        // Only a part that stood there in the same form can be shown there by shifting its body.
        // With one end elsewhere the body would be another.
        if (!std::ranges::all_of(std::views::iota(size_t(0), was.size()), hasGoneAlong)) continue;
        StandingPart_s& one = partsThere.emplace_back(part);
        // Body, form, box and points have to be shifted together, as depth, neighbours and ways
        // are each taken from another of them.
        one.solid.by += by;
        one.form.place += by;
        one.box = {part.box.min + by, part.box.max + by};
        one.points = was;
    }
}

// Notes the parts with their former bodies, and around them what stays as it is. Of `components`,
// which run themselves, no part is taken for one that stays.
void Contacts_c::Add(std::vector<StandingPart_s> changed, const std::set<int>& components) {
    std::set<int> near;
    for (StandingPart_s& part : changed) {
        if (part.component) remade.insert(part.component);
        const Strangers_c strangers(part.id);
        Points_t body = part.solid.solid->vertices;
        for (Vector_c& p : body) p += part.solid.by;
        // Neighbours are sought at the old place, which the part may have left, and below at the
        // present one, where it may have run into others.
        strangers.AddThoseAt(part.points, body, Joint, near);
        if (find(part.id)) strangers.AddThoseAt(PointsThatLie(part.id), HullOf(part.id), Joint, near);
        // The first note of an operation holds the oldest state, and a later one must not replace
        // it. A part that was noted as a still neighbour has now changed itself, though, and has
        // to be read again at the end.
        if (const auto [place, isNew] = places.emplace(part.id, parts.size()); isNew)
            parts.push_back(std::move(part));
        else  // it was noted earlier in the operation
            parts[place->second].isStill = false;
    }
    std::erase_if(near, [&](int id) { return places.contains(id) || components.contains(find(id)->father); });
    for (StandingPart_s& part : partsNow({near.begin(), near.end()})) {
        // What stays still is its own state before and after, so PartsNow need not read it again.
        part.isStill = true;
        places.emplace(part.id, parts.size());
        parts.push_back(std::move(part));
    }
}

std::vector<StandingPart_s> Contacts_c::PartsNow() const {
    Ids_t moved;
    for (const StandingPart_s& part : parts)
        if (!part.isStill && !remade.contains(part.component)) moved.push_back(part.id);
    // A component that ran may have other plates under other numbers, so its present ones are
    // asked for instead of the noted ones.
    for (const int component : remade) std::ranges::copy(partsOfComponent(component), std::back_inserter(moved));
    std::vector<StandingPart_s> now = partsNow(IsOfFew() ? moved : allParts());
    std::ranges::copy_if(parts, std::back_inserter(now), &StandingPart_s::isStill);
    return now;
}

// Each pair is judged by exactly one of the two snapshots: one arrived and one elsewhere by the
// second, the rest by the first. Without the opposite conditions a pair could be told twice, or by
// places that it never had.
std::vector<Apart_s> Contacts_c::Parted(const std::vector<StandingPart_s>& now) const {
    const auto stoodOtherwise = [this](int a, int b) {
        return (came.contains(a) && elsewhere.contains(b)) || (came.contains(b) && elsewhere.contains(a));
    };
    std::vector<Apart_s> found = partedOf(parts, *boxes, now, std::not_fn(stoodOtherwise));
    if (!partsThere.empty())
        std::ranges::copy(partedOf(partsThere, geoBoxIndex_c(boxesOf(partsThere)), now, stoodOtherwise), std::back_inserter(found));
    return found;
}

// Of equal parts in each other nothing is to be seen: the work plane may have been turned.
std::vector<Apart_s> Contacts_c::CopiesInOriginals() const {
    std::vector<Apart_s> found;
    for (const auto& [original, copy] : copied) {
        geometry::Extrema_c one, other;
        constexpr int wholeParts = 0;
        // Boxes first: copies that went away from their originals are done with here, without
        // their bodies.
        const bool areNear = find(original) && find(copy) && Model_i::Get()->GetExtrema(original, wholeParts, one) &&
                             Model_i::Get()->GetExtrema(copy, wholeParts, other) && one.Overlaps(other);
        if (!areNear || AreNested(original, copy)) continue;
        // Fewer than two come back if one has no body, and then there is no depth to tell.
        const std::vector<StandingPart_s> both = partsNow({original, copy});
        if (const double depth = both.size() == 2 ? depthOf(both[0], both[1]) : 0; depth > touching)
            found.push_back({original, copy, depth});
    }
    return found;
}

// Who takes steel away from other parts wants that, and what then ends in the open is told.
bool Contacts_c::isWanted(int a, int b) const {
    // True for copies in any case, else if one of the two was changed by the user and they are not
    // both concrete. For such pairs only standing in each other is told.
    return !isWhole && (!originals.empty() || ((IsOwn(a) || IsOwn(b)) && !(isConcrete(a) && isConcrete(b))));
}

// Copies keep among themselves, and originals too, the places that they had, so these pairs are
// passed over.
bool Contacts_c::areOfOneCopy(int a, int b) const {
    const auto isOfIt = [this](int id) { return own.contains(id) || originals.contains(id); };
    return !originals.empty() && isOfIt(a) && isOfIt(b);
}

// Copies stand in other parts as what they were copied from does.
bool Contacts_c::stoodSo(const StandingPart_s& then, double depth) const {
    // Compares the depth of the original in its surroundings: if that was 80 deep and the copy is
    // 80.5, it stands as before; at 82 it is told.
    return std::ranges::any_of(boxes->Find(then.box), [&](size_t i) {
        const StandingPart_s& other = parts[i];
        return !originals.contains(other.id) && !own.contains(other.id) && depthOf(then, other) > depth - touching;
    });
}

std::vector<Apart_s> Contacts_c::partedOf(const std::vector<StandingPart_s>& then, const geoBoxIndex_c& boxesThen,
                                          const std::vector<StandingPart_s>& now, const IsAsked_t& isAsked) const {
    const std::vector<Change_s> changes = changesSince(then, now);
    std::vector<geometry::Extrema_c> all;
    // A part that is gone gets an empty box, so the places in the index remain those in `changes`.
    for (const Change_s& change : changes) all.push_back(change.now ? change.now->box : geometry::Extrema_c());
    const geoBoxIndex_c boxesNow(std::move(all));
    std::vector<Apart_s> found;
    std::set<std::pair<int, int>> known;  // a component with all of its plates is one
    const cnclShare_c share(100);
    for (size_t i = 0; i < changes.size(); ++i) {
        if (CancellableChange_c::IsCancelled(i, changes.size())) return {};  // all will be taken back
        const Change_s& one = changes[i];
        // At least one of a pair must have moved, so the search starts from these alone.
        if (!one.now || !one.HasMoved()) continue;
        geometry::Extrema_c around = one.then->box;
        around.Grow(Joint);
        std::set<size_t> beside;
        const auto add = [&](const std::vector<uint32_t>& near) {
            std::ranges::copy_if(near, std::inserter(beside, beside.end()), [&](size_t k) { return !one.GoesAlongWith(changes[k]); });
        };
        // Neighbours from before tell what has parted, those of now what has run into each other;
        // the set keeps one that is both from coming twice.
        add(boxesThen.Find(around));
        add(boxesNow.Find(one.now->box));
        for (const size_t k : beside) {
            const Change_s& other = changes[k];
            if (k == i || !other.now || (k < i && other.HasMoved())) continue;  // that pair was looked at
            if (!isAsked(one.now->id, other.now->id) || areOfOneCopy(one.now->id, other.now->id)) continue;
            // By units, so after the first fault with one plate of a component its others are
            // skipped for the same neighbour.
            const std::pair<int, int> pair = std::minmax({one.Unit(), other.Unit()});
            constexpr double faraway = 1000;  // who takes a wall there wants it elsewhere
            if (known.contains(pair) || (IsOfFew() && !isNear(one.now->box, other.now->box, faraway))) continue;
            const bool isGapAsked = !isWanted(one.now->id, other.now->id);
            const Fault_s fault = faultOf(one, other, isWhole, isGapAsked);
            if (!fault.kind || (fault.kind == Fault_s::Apart && !isGapAsked)) continue;
            // Measured last, as it compares the original with everything around it.
            if (!originals.empty() && stoodSo(*one.then, depthOf(*one.now, *other.now))) continue;
            known.insert(pair);
            found.push_back({one.now->id, other.now->id, fault.by});
        }
    }
    return found;
}

Ids_t Contacts_c::UnevenStairs() const {
    // Several parts may belong to one stair, and the set names it once.
    std::set<int> found;
    for (const StandingPart_s& part : parts)
        for (const int stair : StairsWithAnotherLastStep(part.id, part.box)) found.insert(stair);
    return {found.begin(), found.end()};
}

Ids_t Contacts_c::CurvedAnew() const {
    Ids_t found;
    for (const StandingPart_s& one : parts) {
        // Parts that were straight are not asked. One that was curved and is straight now has
        // radius 0 and counts as changed; one that is gone is passed over.
        const auto* const part = one.radius != 0 && !one.component ? read<db_part_s>(one.id) : nullptr;
        if (part && std::abs(RadiusOf(*part) - one.radius) > touching) found.push_back(one.id);
    }
    return found;
}

std::vector<std::pair<int, int>> Contacts_c::OpenedAnew() const {
    constexpr double narrowest = 500, widest = 4000;
    std::vector<std::pair<int, int>> found;
    for (size_t i = 0; i < parts.size(); ++i) {
        const StandingPart_s& one = parts[i];
        if (!find(one.id) || !isWall(one)) continue;
        geometry::Extrema_c around = one.box;
        // Grown by the widest opening, so the wall on its far side is found.
        around.Grow(widest);
        for (const size_t k : boxes->Find(around)) {
            const StandingPart_s& other = parts[k];
            // Each pair is taken once, from the one that comes first, and never a wall with
            // itself.
            if (k <= i || !find(other.id) || !isWall(other)) continue;
            const std::optional<double> was = openingBetween(one.points, other.points);
            const double longer = std::max(Distance(one.points[0], one.points[1]), Distance(other.points[0], other.points[1]));
            // Between piers of 1000 and 800 a width of 3000 is more than the longer one, so it is
            // taken for a bay and not for an opening.
            if (!was || *was < narrowest || *was > std::min(longer, widest)) continue;  // a bay is open between two piers
            const std::optional<double> is = openingBetween(PointsThatLie(one.id), PointsThatLie(other.id));
            const auto isOneOfThem = [&](size_t at) { return at == i || at == k; };
            // Something else between the two reveals, by the noted boxes, means that it was no
            // free opening. If they are not in line any more, there is no width to compare either.
            if (is && std::abs(*is - *was) >= parted && std::ranges::all_of(boxes->Find(within(one.box, other.box)), isOneOfThem) &&
                !isOpenBay(PointsThatLie(one.id), PointsThatLie(other.id)))
                found.emplace_back(one.id, other.id);
        }
    }
    return found;
}

void NoteContacts() {
    // A note of the whole model stays, since it has the earlier state; one of a few parts gives
    // way to it.
    if (!noted() || noted()->IsOfFew()) noted().emplace();
}

void NotePlacesThere(const std::unordered_set<int>& came, const PointsOfParts_t& ofTheRest) {
    NoteContacts();
    noted()->KnowPlacesThere(came, ofTheRest);
}

void NoteContactsOf(const Ids_t& changing) { noteContactsOf(changing, false); }
void NoteContactsOfFile(const Ids_t& parts) { noteContactsOf(parts, true); }

// Pairs that stand in each other until one of the two is chosen. TakeParted leaves them out and
// forgets them.
void NoteAlternatives(int one, int other) { alternatives().pairs.insert(std::minmax(one, other)); }

// The changes are there already; the former rows let the parts be read once more as they were. A
// note of the whole model has them anyway.
void NoteContactsBefore(std::span<const store::Change_s> changes) {
    if (noted() && !noted()->IsOfFew()) return;
    const geometry::SystemScope global{geoTransformation_t()};
    // Kept even if the function returns below without any contacts.
    for (const auto& pair : CrossedBy(changes)) crossed().insert(pair);
    Ids_t changed = MembersChangedBy(changes);
    const std::set<int> components = ComponentsRunIn(changes);
    const bool isOfComponents = changed.empty();  // those that have followed a member look at their neighbours themselves
    // If all free parts of the model went the same way, nothing between them has changed.
    if ((isOfComponents && components.empty()) || (!hasOthers(changed) && HaveMovedAlike(changes))) return;
    // Steel is dropped if it has no strangers near, unless there is a note and it isn't one of its
    // own parts: then it was changed along with others and is looked at.
    std::erase_if(changed, [](int id) { return !isConcrete(id) && (!noted() || noted()->IsOwn(id)) && !hasStrangers(id); });
    if (changed.empty() && !isOfComponents) return;
    std::vector<StandingPart_s> then;
    {
        // Lasts to the end of these braces. Add must come after it, because it looks for
        // neighbours at the present places as well.
        const store::FormerRows_c former(db(), changes);
        Ids_t parts = changed;
        for (const int component : isOfComponents ? components : std::set<int>())
            std::ranges::copy(partsOfComponent(component), std::back_inserter(parts));
        then = partsNow(parts);
    }
    if (!noted()) noted().emplace(Ids_t());
    noted()->Add(std::move(then), components);
}

// The held ends are those of the copies from now on, whatever was noted before; contacts that are
// noted already stay.
void NoteCopies(const Ids_t& originals, const Ids_t& copies) {
    heldEnds().emplace(originals, copies);
    if (!noted() && !originals.empty()) noted().emplace(originals, copies);
}

bool AreContactsNoted() { return noted() || heldEnds() || !crossed().empty(); }

// The last two are called just to empty their lists. What was told of the last operation remains.
void ForgetContacts() {
    forget();
    crossed().clear();
    TakeStandingOut();
    TakeUnevenFlights();
}

// Knows only of the last comparison of a few parts; after one of the whole model it is empty.
bool WasParted(int part) { return lastParted().contains(part); }

Parted_s TakeParted() {
    lastParted().clear();
    // What was noted is taken out before anything is worked out, so the next operation starts
    // empty whichever way this one ends.
    const Alternatives_s toChooseFrom = std::exchange(alternatives(), {});
    const auto isChoice = [&](const Apart_s& pair) { return toChooseFrom.pairs.contains(std::minmax(pair.one, pair.other)); };
    std::optional<Contacts_c> contacts = std::exchange(noted(), std::nullopt);
    const std::optional<HeldEnds_c> held = std::exchange(heldEnds(), std::nullopt);
    const std::vector<Ids_t> ofMisplacedBolts = PartsOfMisplacedBolts();
    const geometry::SystemScope global{geoTransformation_t()};
    const std::set<std::pair<int, int>> crossedSince = std::exchange(crossed(), {});
    if (!contacts || contacts->IsOfFew()) {
        Parted_s parted;
        // Noted pairs may have been put right later in the operation; only those that cross now
        // are told.
        std::ranges::copy_if(crossedSince, std::back_inserter(parted.crossedAnew), IsCrossed);
        parted.standingOut = TakeStandingOut();
        if (held) parted.hanging = held->Hanging();
        if (contacts) {
            // Nothing is added from here on, so the boxes can be indexed; Parted would find no
            // neighbours without them.
            contacts->Index();
            parted.pairs = contacts->Parted();
            std::ranges::copy(contacts->CopiesInOriginals(), std::back_inserter(parted.pairs));
            std::erase_if(parted.pairs, isChoice);
            for (const auto& [a, b, by] : parted.pairs) lastParted().insert({a, b});
            parted.unevenStairs = contacts->UnevenStairs();
            parted.bars = contacts->Bars();
            parted.bars.leaveConcrete.clear();  // the command that changes a part tells of these
        }
        return parted;
    }
    // Read once for both comparisons, that of pairs and that of strayed parts.
    const std::vector<StandingPart_s> now = contacts->PartsNow();
    // The values go by the order of the fields in Parted_s, and the empty one stands for
    // `strayed`, which needs the pairs first.
    Parted_s parted{contacts->Parted(now),
                    contacts->OpenedAnew(),
                    CrossedAnew(contacts->Then()),
                    contacts->CurvedAnew(),
                    {},
                    TakeStandingOut(),
                    TakeUnevenFlights(),
                    ofMisplacedBolts,
                    contacts->Bars()};
    std::erase_if(parted.pairs, isChoice);
    // Not before Parted has run, which still needs the pairs of the last time.
    toldBefore().clear();
    std::set<int> told;
    for (const auto& [a, b, by] : parted.pairs) {
        toldBefore().insert(std::minmax(a, b));
        told.insert({a, b});
    }
    // Gets the parts that are named in a pair already, along with the states before and after.
    parted.strayed = StrayedFromMeetingPlaces(contacts->Then(), now, told);
    return parted;
}

}  // namespace model::objects
