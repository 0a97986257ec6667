/*
 * Moves bars that reach from their own part into walls, columns or beams cast around it, and tells
 * afterwards which bars lost their concrete. CommonConcrete_c first finds the upright legs of the
 * bars, the thin concrete that holds them and the room in it before and after a change; Take then
 * moves one polygon point at a time by these rooms. Separately, NoteConcreteAround keeps the state
 * before a change, and TakeBared compares it with the model as it is then and empties the store.
 * Lengths are compared in the units of the model, mostly against fixed limits.
 */
#include "corpa/objects/common_concrete.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <limits>
#include <map>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bars_at_openings.h"
#include "geometry/polygons.h"

using geometry::Dot;

namespace model::objects {

namespace {

constexpr double thickest = 1000;  // of walls, columns and beams. Wider concrete has room for starters anywhere

// Hooks are cleared on a copy, so that the points of a bar can be matched with the corners of its
// polygon. Meshes give no bars, and what is built on this passes them over.
std::vector<reinforcement::Bar_s> withoutHooks(db_rebar_s bars) {
    bars.startHook = bars.endHook = {};
    return IsMesh(bars) ? std::vector<reinforcement::Bar_s>() : MakeBars(bars).longitudinal;
}

// Below 0.5 the axis rises by less than 30 degrees.
bool isLevel(const Shape_s& leg, Axis_t axis) { return std::abs(leg.DirectionToGlobal(Unit(axis)).z) < 0.5; }

// The least extent among the level axes. If no axis is level the result is the largest double,
// which counts as too thick everywhere.
double thicknessOf(const Shape_s& leg) {
    double least = std::numeric_limits<double>::max();
    for (const Axis_t axis : Axes)
        if (isLevel(leg, axis)) least = std::min(least, leg.high.*axis - leg.low.*axis);
    return least;
}

// Looks at the middles of 20 equal stretches, from 0.025 to 0.975 of the way, so the ends
// themselves are not tested. A place that lies in the excepted shapes as well does not count.
bool isAround(const Shapes_t& part, const Vector_c& foot, const Vector_c& head, const Shapes_t& but = {}) {  // somewhere
    constexpr int places = 20;
    for (int i = 0; i < places; ++i)
        if (const Vector_c at = foot + (head - foot) * ((i + 0.5) / places); IsInside(part, at, 0.1) && !IsInside(but, at, 0.1))
            return true;
    return false;
}

// For a single shape with corners the point must also lie within its outline in plan.
bool isWithin(const Shapes_t& part, const Vector_c& p) {
    const bool isPlate = part.size() == 1 && !part[0].corners.empty();
    return IsInside(part, p) && (!isPlate || geometry::IsInPlan(part[0].ToLocal(p), part[0].corners));
}

// Axes may be swapped or reversed, as each may match any axis of the other shape in either sense.
// The limit allows about 0.8 degrees.
bool areParallel(const Shape_s& a, const Shape_s& b) {
    const auto isAlong = [&](const Vector_c& way) {
        return std::ranges::any_of(std::array{b.x, b.y, b.z}, [&](const Vector_c& other) { return std::abs(Dot(way, other)) > 0.9999; });
    };
    return isAlong(a.x) && isAlong(a.y);
}

}  // namespace

// Tells whether bars belong to their own part as storey bars do, and not as starters that merely
// begin in it. They must pass its mid-height, and the part must be high or hold over 0.8 of their
// height. Bars from 50 to 950 in a wall from 0 to 1000 have 900 inside, above 720: true. Starters
// from 50 to 1200 in a footing from 0 to 500 have 450, below 920: false. The line must not be
// empty.
bool AreOfStorey(const std::vector<Vector_c>& line, const geometry::Extrema_c& own) {
    constexpr double deepestFooting = 2000, leastInside = 0.8;  // of bars in a low wall, as a culvert has
    const auto [foot, head] = std::ranges::minmax(line, {}, &Vector_c::z);
    const double middle = (own.min.z + own.max.z) / 2, inside = std::min(head.z, own.max.z) - std::max(foot.z, own.min.z);
    const bool isHigh = own.max.z - own.min.z > deepestFooting || inside > leastInside * (head.z - foot.z);
    return isHigh && foot.z < middle && head.z > middle;
}

namespace {

// More than 0.9 of the length must be rise, which allows about 25 degrees from the vertical. Index
// 0 ends no leg, and a leg of no length is not upright.
bool isUpright(const std::vector<Vector_c>& line, size_t leg) {  // the one that ends at this corner
    return leg > 0 && leg < line.size() && std::abs(line[leg].z - line[leg - 1].z) > 0.9 * geometry::Distance(line[leg], line[leg - 1]);
}

// Lengths are rounded before sorting, so that legs equal but for tiny differences keep their order
// along the line.
std::vector<size_t> uprightsOf(const std::vector<Vector_c>& line) {  // the longest first
    std::vector<size_t> legs;
    for (size_t leg = 1; leg < line.size(); ++leg)
        if (isUpright(line, leg)) legs.push_back(leg);
    std::ranges::stable_sort(legs, std::greater(), [&](size_t leg) { return std::lround(geometry::Distance(line[leg], line[leg - 1])); });
    return legs;
}

}  // namespace

// Goes through the upright legs from the longest down. The first one with a stand becomes
// uprights[0], and the code after this relies on its having one; the other legs may have none. If
// no leg finds a stand the list stays empty.
CommonConcrete_c::CommonConcrete_c(const db_rebar_s& bars, const Change_s& own, const std::vector<Change_s>& around)
    : bars(bars), own(own), shapes(size_t(ShapeCount(bars))) {
    const std::vector<Vector_c>& line = bars.polygons[0].points;
    // Bars of the storey itself follow their own part, so nothing is looked for.
    if (AreOfStorey(line, BoxAround(own.before))) return;
    std::set<Holder_t> ofFirst;
    std::vector<Upright_s> others;
    for (const size_t leg : uprightsOf(line)) {
        const Stems_t stems = stemsOf(leg, around);
        const std::set<Holder_t> holders = thinAround(stems);
        std::optional<Stand_s> stand = holders.empty() ? std::nullopt : standIn(stems);
        const bool isInOthers = std::ranges::any_of(stems[0].holders, [&](const Change_s*part) { return part != &own; }),
                   isBesideFirst = std::ranges::any_of(holders, [&](const Holder_t&one) { return ofFirst.contains(one); });
        if (uprights.empty() && stand) {
            uprights.push_back({leg, stand});
            ofFirst = holders;
        } else if (isInOthers) {  // the other leg of a pin in a wall, or the far one of a bar that is bent into two
            // A leg in the same wall as the first shares its stand, so both are moved by the same
            // rooms and keep their distance.
            others.push_back({leg, isBesideFirst ? uprights[0].stand : std::move(stand)});
        }
    }
    // Without a first leg the others are dropped, since they have no stand to fall back on.
    if (!uprights.empty()) std::ranges::move(others, std::back_inserter(uprights));
}

// That of the first and the last bar, with the concrete through which they go.
CommonConcrete_c::Stems_t CommonConcrete_c::stemsOf(size_t leg, const std::vector<Change_s>& around) const {
    const std::vector<Vector_c>& first = bars.polygons[0].points;
    std::vector<Vector_c> last = shapes > 1 ? bars.polygons[shapes - 1].points : LastOfRow(bars);
    // A leg number must mean the same leg in both lines, so a last bar with another number of
    // corners is replaced by the first.
    if (last.size() != first.size()) last = first;
    std::vector<std::array<std::vector<Vector_c>, 2>> places{{first, last}};
    if (const std::vector<reinforcement::Bar_s> made = withoutHooks(bars);
        !made.empty() && made.front().points.size() == first.size() && made.back().points.size() == first.size())
        places.insert(places.begin(), {made.front().points, made.back().points});
    Stems_t found;
    for (const auto& lines : places) {  // they were drawn on its faces, and may have their cover on the other side
        for (size_t i = 0; i < found.size(); ++i) {
            Stem_s& stem = found[i];
            stem = {lines[i][leg - 1], lines[i][leg]};
            if (isAround(own.before, stem.foot, stem.head)) stem.holders.push_back(&own);
            for (const Change_s& part : around)  // what only stands beside their own part holds them by chance
                if (part.as == CAST_AROUND && isAround(part.before, stem.foot, stem.head, own.before)) stem.holders.push_back(&part);
        }
        if (!thinAround(found).empty()) break;
    }
    return found;
}

// Gives each part together with the number of the leg nearest to the stem's middle, as a part with
// several legs may be thin in one and thick in another.
std::set<CommonConcrete_c::Holder_t> CommonConcrete_c::thinAround(const Stems_t& stems) const {  // something but their own part
    std::set<Holder_t> thin;
    for (const Stem_s& stem : stems)
        for (const Change_s* const part : stem.holders)
            if (const size_t leg = NearestLeg(part->before, stem.Middle()); part != &own && thicknessOf(part->before[leg]) < thickest)
                thin.emplace(part, leg);
    return thin;
}

// Chooses the thinnest concrete around the row as its stand and measures the room there for both
// ends. No result if none is thinner than the limit.
std::optional<CommonConcrete_c::Stand_s> CommonConcrete_c::standIn(const Stems_t& stems) const {
    const auto& [first, last] = stems;
    Stem_s ofRow = first;  // what holds all bars, or else what holds those at its ends
    std::erase_if(ofRow.holders, [&](const Change_s* part) { return !std::ranges::count(last.holders, part); });
    // With no thin part common to both ends, the holders of either end are put together.
    if (thinAround({ofRow, ofRow}).empty()) {
        ofRow.holders = first.holders;
        ofRow.holders.insert(ofRow.holders.end(), last.holders.begin(), last.holders.end());
    }
    ofRow.foot = (first.foot + last.foot) / 2;  // at a corner of a wall its ends stand in two legs of that
    ofRow.head = (first.head + last.head) / 2;
    double thinnest = thickest;
    Stand_s stand;
    for (const Change_s* part : ofRow.holders) {
        const size_t leg = NearestLeg(part->before, ofRow.Middle());
        // A later part must be thinner by at least 1 to win: after a wall of 300, one of 299.5
        // changes nothing.
        if (part == &own || thicknessOf(part->before[leg]) > thinnest - 1) continue;
        thinnest = thicknessOf(part->before[leg]);
        stand.axes = part->before[leg];
        // The leg number found before the change is used after it too, so both lists must have
        // their legs in the same order.
        stand.newAxes = part->now[leg];
    }
    if (thinnest == thickest) return {};
    const Vector_c row = geometry::Normalised(last.foot - first.foot);
    for (size_t i = 0; i < Axes.size(); ++i) {
        if (!isLevel(stand.axes, Axes[i])) continue;
        // Above 0.7 the axis runs within about 45 degrees of the row.
        stand.alongRow[i] = std::abs(Dot(row, stand.axes.DirectionToGlobal(Unit(Axes[i])))) > 0.7;
        for (size_t end = 0; end < stems.size(); ++end) {
            // Along the row each end has its own concrete and thus its own room; across it the
            // whole row shares one.
            Stem_s held = stand.alongRow[i] ? stems[end] : ofRow;
            if (stand.alongRow[i] && !std::ranges::count(held.holders, &own)) held.holders.push_back(&own);  // as of a beam between columns
            stand.rooms[end][i] = roomIn(held, stand, i);
        }
    }
    const Vector_c at = stand.axes.ToLocal(first.Middle());
    const auto onSection = FollowSection({at.y, at.z, 0}, stand.axes.section, stand.newAxes.section, KEEPS_DISTANCE);
    // For round sections whose bars stand in one place, where there is no row to give a direction.
    // The way that the point takes from the old section to the new one is kept as a global shift.
    if (stand.axes.section.radius > 0 && geometry::Length(row) < 0.5 && onSection)
        stand.outwards = stand.axes.DirectionToGlobal({0.0, onSection->p.x - at.y, onSection->p.y - at.z});
    return stand;
}

// The room is what all usable holders have in common, measured along one axis of the stand before
// and after the change. A wall from -150 to 150 and a beam from -200 to 200 leave -150 to 150.
std::optional<CommonConcrete_c::Room_s> CommonConcrete_c::roomIn(const Stem_s& stem, const Stand_s& stand, size_t axisNumber) const {
    constexpr double infinite = std::numeric_limits<double>::max(), usualCover = 50;
    const Axis_t axis = Axes[axisNumber];
    Room_s room{-infinite, infinite, -infinite, infinite};
    for (const Change_s* part : stem.holders) {
        const size_t leg = NearestLeg(part->before, stem.Middle());
        const Shape_s &before = part->before[leg], &now = part->now[leg];
        const bool isBox = before.corners.empty() || (IsRectangle(before) && IsRectangle(now));
        // A box in the stand's axes says nothing useful of a skewed or many-cornered shape, so
        // such a holder sets no limit.
        if (!isBox || !areParallel(before, stand.axes) || !areParallel(now, stand.newAxes)) continue;
        const geometry::Extrema_c was = BoxOf({before}, stand.axes), is = BoxOf({now}, stand.newAxes);
        const double width = stand.alongRow[axisNumber] ? thicknessOf(before) : was.max.*axis - was.min.*axis;
        // The bars' own part may be wide and still limit the room; other wide parts may not.
        if (part != &own && width > thickest) continue;
        room = {std::max(room.low, was.min.*axis), std::min(room.high, was.max.*axis), std::max(room.newLow, is.min.*axis),
                std::min(room.newHigh, is.max.*axis)};
    }
    const double at = stand.axes.ToLocal(stem.Middle()).*axis, toFace = std::min({at - room.low, room.high - at, usualCover});
    // The new room must fit the present distance to the face on both sides, less a tolerance of 1.
    // A bar 40 from its face needs more than 79, and distances above 50 count as 50. If no holder
    // set a limit there is no room.
    const bool hasRoom = room.high < infinite && room.high - room.low > 1 && room.newHigh - room.newLow > 2 * toFace - 1;
    return hasRoom ? std::optional(room) : std::nullopt;
}

// That which holds a corner: of the nearest upright leg. The line of places goes with the first bar.
const CommonConcrete_c::Upright_s& CommonConcrete_c::uprightAt(size_t polygon, size_t point) const {
    const std::vector<Vector_c>& line = bars.polygons[polygon < shapes ? polygon : 0].points;
    const size_t from = polygon < shapes ? point : 0;
    // Searches outwards from the corner, trying the leg that ends there before the one that starts
    // there. From corner 0 the subtraction wraps round to a huge number, which the check against
    // the line's size rejects.
    for (size_t aside = 0; aside < line.size(); ++aside)
        for (const size_t corner : {from + aside, from - aside})
            for (const size_t leg : {corner, corner + 1})
                if (corner < line.size() && isUpright(line, leg)) {
                    const auto its = std::ranges::find(uprights, leg, &Upright_s::leg);
                    // An upright leg that was not recorded uses the first one, as does a line
                    // without any.
                    return its == uprights.end() ? uprights[0] : *its;
                }
    return uprights[0];
}

// A foot that goes through its part up to the far face, as the bars of a floor do that are bent up into a wall at its edge.
bool CommonConcrete_c::endsAtOwnFace(const Vector_c& end, const Vector_c& upright, const Vector_c& direction) const {
    // Away is signed: the end must lie more than 1 off the upright, and going on by LargestCover
    // the same way must lead out of the part.
    const double away = Dot(end - upright, direction);
    return std::abs(away) > 1 && !isWithin(own.before, end + direction * std::copysign(LargestCover, away));
}

// Takes the proposed place of a point and corrects it along those axes for which a stand has room;
// the rest stays as given. Needs at least one upright, because the first one's stand is read
// without a check.
Vector_c CommonConcrete_c::Take(size_t polygon, size_t point, Vector_c to, int how, const std::vector<Vector_c>& withOpening) const {
    const Upright_s& upright = uprightAt(polygon, point);
    const std::vector<Vector_c>& line = bars.polygons[polygon < shapes ? polygon : 0].points;
    const size_t corner = polygon < shapes ? point : 0;
    // The foot is the end of the upright leg on the corner's side: with leg 2, corner 0 uses point
    // 1 and corner 3 uses point 2.
    const Vector_c &from = bars.polygons[polygon].points[point], &foot = line[corner < upright.leg ? upright.leg - 1 : upright.leg];
    const Stand_s& ofRow = *uprights[0].stand;
    // The first polygon or first place uses the room at the first end, all later ones that at the
    // last.
    const size_t end = polygon < shapes ? polygon > 0 : point > 0;
    const auto keep = [&](const Stand_s& stand, size_t i, const Vector_c& place) {
        const std::optional<Room_s>& room = stand.rooms[end][i];
        const Axis_t axis = Axes[i];
        if (!room) return;
        // The shift is found for one place and then applied to the point itself, so bends keep
        // their shape. If a foot at 110 follows to 160, a corner at 130 goes to 180.
        const double at = stand.axes.ToLocal(place).*axis,
                     by = stand.outwards ? Dot(*stand.outwards, stand.axes.DirectionToGlobal(Unit(axis)))
                                         : FollowBetween(at, room->low, room->high, room->newLow, room->newHigh, how) - at;
        // Replaces one coordinate in the new axes and leaves the others, so the axes can be
        // handled one after the other.
        to += stand.newAxes.DirectionToGlobal(Unit(axis)) * (stand.axes.ToLocal(from).*axis + by - stand.newAxes.ToLocal(to).*axis);
    };
    for (size_t i = 0; i < Axes.size(); ++i) {
        const Vector_c way = ofRow.newAxes.DirectionToGlobal(Unit(Axes[i]));
        const bool isAtOpening = std::ranges::any_of(withOpening, [&](const Vector_c& other) { return std::abs(Dot(other, way)) > 0.7; });
        // Positions along the row come from the first upright for all points, so that legs of one
        // bar do not drift apart. Directions given by withOpening are left alone here.
        if (ofRow.alongRow[i] && !isAtOpening) keep(ofRow, i, from);
        if (!upright.stand || upright.stand->alongRow[i]) continue;
        // Such a foot keeps the place proposed for its own part; it must not be drawn along with
        // the wall.
        const bool isFree = polygon < shapes && endsAtOwnFace(from, foot, upright.stand->axes.DirectionToGlobal(Unit(Axes[i])));
        if (!isFree) keep(*upright.stand, i, foot);
    }
    return to;
}

namespace {

struct Stood_s {
    db_rebar_s bars;
    std::vector<Shapes_t> concrete;
};
// Lasts between calls: filled by NoteConcreteAround, emptied by TakeBared or ForgetConcreteAround.
std::map<int, Stood_s> stoodBefore;  // by bars

// How much of the bar that has least concrete around it lies bare, or nearly so, to any side. Where parts have moved apart a little, that
// is told already.
double bareOf(const db_rebar_s& bars, const std::vector<Shapes_t>& concrete) {
    constexpr double leastCover = 15, step = 50, joint = 120;
    constexpr size_t enough = 200;
    const std::vector<reinforcement::Bar_s> made = withoutHooks(bars);
    double most = 0;
    // Long rows are thinned out: of 1000 bars every sixth is looked at, of fewer than 200 each
    // one.
    for (size_t i = 0; i < made.size(); i += 1 + made.size() / enough) {
        const std::vector<Vector_c> line = reinforcement::CentreLine(made[i]);  // a curved one has its corners outside the concrete
        double bare = 0, open = 0;
        bool isBetween = false;
        for (size_t k = 1; k < line.size(); ++k) {
            // Two directions across the bar, square to each other. Steep legs are crossed with y
            // instead of z, as a product with a nearly parallel axis would have no clear
            // direction.
            const Vector_c &from = line[k - 1], leg = line[k] - from, way = geometry::Normalised(leg),
                           aside =
                               geometry::Normalised(geometry::Cross(way, std::abs(way.z) > 0.7 ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1})),
                           other = geometry::Cross(way, aside);
            // A leg of 120 gets 3 places of 40 each. One of no length gets none, so nothing is
            // divided by zero.
            const int places = int(std::ceil(geometry::Length(leg) / step));
            for (int place = 0; place < places; ++place) {
                const Vector_c at = from + leg * ((place + 0.5) / places);
                const double length = geometry::Length(leg) / places;
                const auto isBare = [&](const Vector_c& side) {
                    const Vector_c beside = at + side * (made[i].diameter / 2 + leastCover);
                    return std::ranges::none_of(concrete, [&](const Shapes_t& one) { return isWithin(one, beside); });
                };
                const auto sides = std::ranges::count_if(std::array{aside, -aside, other, -other}, isBare);
                // Bare on all four sides means outside the concrete. The stretch is held back
                // until it is known whether concrete follows.
                if (sides == 4) {
                    open += length;
                    continue;
                }
                // A gap between two stretches in concrete counts if it is longer than the joint:
                // 100 is passed over, 150 counts in full. What sticks out before the first
                // concrete counts whatever its length.
                if (!isBetween || open > joint) bare += open;
                if (sides) bare += length;
                open = 0;
                isBetween = true;
            }
        }
        // A stretch still open at the end sticks out of the concrete and is counted too.
        most = std::max(most, bare + open);
    }
    return most;
}

// How far inside a wall or column the middle one's ends stand, in each direction in which that is thin.
std::vector<std::optional<double>> insideOf(const db_rebar_s& bars, const std::vector<Shapes_t>& concrete) {
    constexpr double leastHeight = 1000;
    std::vector<std::optional<double>> found;
    const std::vector<reinforcement::Bar_s> made = withoutHooks(bars);
    if (made.empty()) return found;
    const std::vector<Vector_c>& line = made[made.size() / 2].points;
    for (const Vector_c& end : {line.front(), line.back()}) {
        std::array<std::optional<double>, 2> nearest;  // by x and y
        for (const Shapes_t& part : concrete) {
            if (!isWithin(part, end)) continue;
            const Shape_s& leg = part[NearestLeg(part, end)];
            const geometry::Extrema_c box = BoxAround({leg});
            const Vector_c at = leg.ToLocal(end);
            if (box.max.z - box.min.z < leastHeight) continue;  // a footing has room for them anywhere
            for (const Axis_t axis : Axes) {
                if (!isLevel(leg, axis) || leg.high.*axis - leg.low.*axis > thickest) continue;
                // An axis that runs mostly along global x goes to place 0, others to place 1, so
                // values stay comparable when another part holds the end.
                std::optional<double>& its = nearest[std::abs(leg.DirectionToGlobal(Unit(axis)).x) < 0.7];
                const double toFace = std::min(at.*axis - leg.low.*axis, leg.high.*axis - at.*axis);
                // Where several parts hold the end, the nearest face counts.
                its = its ? std::min(*its, toFace) : toFace;
            }
        }
        found.insert(found.end(), nearest.begin(), nearest.end());
    }
    return found;
}

// True if an end that was less than 100 from a face is now over 50 farther in: from 40 to 95 is,
// from 40 to 85 is not. The defaults keep a missing value, before or now, from counting as a
// change.
bool haveLeftFace(const std::vector<std::optional<double>>& before, const std::vector<std::optional<double>>& now) {
    constexpr double besideFace = 100, farthestLap = 50;
    for (size_t i = 0; i < std::min(before.size(), now.size()); ++i) {
        const double was = before[i].value_or(besideFace), is = now[i].value_or(0);
        if (was < besideFace && is > was + farthestLap) return true;
    }
    return false;
}

}  // namespace

// Must be called while the bars and the parts still have their old state, with the id of existing
// reinforcement, as the record is read without a check.
void NoteConcreteAround(int id, const Change_s& own, const std::vector<Change_s>& around) {
    // The first state noted stays, so several changes in a row are judged against the one before
    // them all.
    if (stoodBefore.contains(id)) return;
    Stood_s& stood = stoodBefore[id];
    stood = {*read<db_rebar_s>(id), {own.before}};
    for (const Change_s& one : around) stood.concrete.push_back(one.before);
}

void ForgetConcreteAround() { stoodBefore.clear(); }

Bared_s TakeBared() {
    constexpr double noticeable = 40;
    Bared_s found;
    // The store is emptied as it is taken over, so the next change starts afresh.
    for (const auto& [id, before] : std::exchange(stoodBefore, {})) {
        const auto* const bars = read<db_rebar_s>(id);
        // Bars deleted in the meantime are passed over.
        if (!bars) continue;
        geometry::Extrema_c box;
        for (const reinforcement::Bar_s& bar : withoutHooks(*bars))
            for (const Vector_c& p : bar.points) box.Add(p);
        std::vector<Shapes_t> concrete;
        // The concrete is gathered anew from the model, so parts that were not there before count
        // as well. Without bars the box is empty and there is nothing to search.
        for (const int part : box.IsEmpty() ? Ids_t() : Model_i::Get()->ObjectsInBox(box))
            if (const auto* one = typeOf(part) == DB_PART ? read<db_part_s>(part) : nullptr; one && isConcretePart(*one))
                concrete.push_back(ShapeOf(*one, pointAt(one->start), pointAt(one->end)));
        const double bare = bareOf(*bars, concrete);
        // Must be noticeable in itself and clearly worse than before: from 0 to 50 is reported,
        // from 60 to 90 is not, as it was already bare.
        if (bare > noticeable && bare > bareOf(before.bars, before.concrete) + noticeable) found.bared.insert(id);
        if (haveLeftFace(insideOf(before.bars, before.concrete), insideOf(*bars, concrete))) found.leftFace.insert(id);
    }
    return found;
}

}  // namespace model::objects
