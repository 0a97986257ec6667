/*
 * Dimensions curved steel rims and the beams that point at their centres, in plans seen from
 * above. The parts of the view are first reduced to one rim for each centre, then beams are
 * gathered as its spokes, and from these come figures for the radius, the angles and the distances
 * from the centre. The numbers of the parts told are noted in the store under a key of the view. A
 * later call compares them with what it finds, and only when they differ deletes the old figures
 * and makes new ones.
 */
#include "plana/making/round_steel_in_plans.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/along_arc.h"
#include "plana/making/cut_faces.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/round_walls.h"
#include "plana/making/round_walls_in_plans.h"
#include "plana/making/settings.h"
#include "plana/state.h"

namespace drawings {

namespace {

struct Spoke_s {
    Feature_s inner, outer;
    double angle = 0;
};

struct Rim_s {  // the outermost one around a centre
    Feature_s centre;
    Turn_s arc;
    std::vector<Spoke_s> spokes;  // counter-clockwise
    double Radius() const { return geometry::Distance(arc.centre, arc.points[0]); }
};

std::optional<Rim_s> rimOf(const drView_s& view, int part) {
    if (!isAlongArc(part) || state().modelLibrary->IsConcrete(part)) return {};
    const auto centre = featureAt(part, ARC_CENTRE, view);
    // Without a centre the list is empty and the part is no rim. Angles and whole circles are
    // passed over, too.
    for (const Turn_s& turn : centre ? turnsOf(part, view.system) : std::vector<Turn_s>())
        if (!turn.IsAngle() && !turn.isWhole && geometry::Distance(turn.centre, *centre) < 1)  // none where the arc doesn't lie level
            return Rim_s{{part, ARC_CENTRE, *centre}, turn, {}};
    return {};
}

// Takes the part in only if it runs towards the centre of the rim, seen in plan. The rim must have
// its final radius by then, as that limits how far out a spoke may reach.
void addSpoke(Rim_s& rim, const drView_s& view, int part) {
    constexpr double aside = 5, shortest = 100, same = 0.002, beyond = 1.5;
    const auto start = featureAt(part, WORK_START, view), end = featureAt(part, WORK_END, view);
    if (!start || !end || isAlongArc(part)) return;
    const Vector_c &centre = rim.centre.point, a = *start - centre, b = *end - centre, way = b - a;
    const double length = std::hypot(way.x, way.y), reach = std::max(std::hypot(a.x, a.y), std::hypot(b.x, b.y));
    // The cross product divided by the length is how far the line passes from the centre. From
    // (1000, 4) to (3000, 4) it is 8000 / 2000 = 4, which is within 5. A negative dot product
    // means that the ends lie on opposite sides of the centre. The length is that in plan, so
    // upright parts drop out as too short.
    if (length < shortest || std::abs(a.x * b.y - a.y * b.x) > aside * length || a.x * b.x + a.y * b.y < 0 || reach > beyond * rim.Radius())
        return;
    Spoke_s spoke{{part, WORK_START, *start}, {part, WORK_END, *end}, 0};
    // Parts may be drawn in either direction; afterwards inner is the end nearer to the centre.
    if (std::hypot(a.x, a.y) > std::hypot(b.x, b.y)) std::swap(spoke.inner, spoke.outer);
    const Vector_c out = spoke.outer.point - centre;
    // Taken from the outer end, since the inner one may lie on the centre itself, where there is
    // no direction.
    spoke.angle = std::atan2(out.y, out.x);
    const auto isThere = [&](const Spoke_s& other) {
        // The remainder makes angles just below pi and just above -pi count as neighbours.
        return std::abs(std::remainder(other.angle - spoke.angle, 2 * std::numbers::pi)) < same;
    };
    if (std::ranges::none_of(rim.spokes, isThere)) rim.spokes.push_back(spoke);  // struts stand below their brackets
}

std::vector<Rim_s> rimsIn(const drView_s& view) {
    constexpr size_t fewest = 3;
    std::vector<Rim_s> rims;
    const std::vector<int> parts = partsIn(view);
    for (const int part : parts) {
        const auto own = rimOf(view, part);
        if (!own) continue;
        const auto known =
            std::ranges::find_if(rims, [&](const Rim_s& rim) { return geometry::Distance(rim.centre.point, own->centre.point) < 1; });
        // Of arcs around one centre the largest stays. It must be larger by more than 1, so among
        // nearly equal ones the first that was found is kept.
        if (known == rims.end())
            rims.push_back(*own);
        else if (own->Radius() > known->Radius() + 1)
            *known = *own;
    }
    // Only now, when no rim can be replaced any more, are spokes gathered. Sorted by angle they
    // can be paired with their neighbours. A rim with fewer than three loses them and gets its
    // radius alone.
    for (Rim_s& rim : rims) {
        for (const int part : parts) addSpoke(rim, view, part);
        std::ranges::sort(rim.spokes, {}, &Spoke_s::angle);
        if (rim.spokes.size() < fewest) rim.spokes.clear();
    }
    return rims;
}

constexpr double square = 0.002;
bool isSquare(const Spoke_s& spoke) { return std::abs(std::remainder(spoke.angle, std::numbers::pi / 2)) < square; }

// From each spoke to the next one, and from the axis to the first, on one arc beyond the rim.
void tellAngles(const Rim_s& rim, const drView_s& view, const drDimension_s& pattern) {
    const double reach = std::max(rim.Radius(), geometry::Distance(rim.spokes.front().outer.point, rim.centre.point));
    // Read before any figure is made, so that the new ones don't count as obstacles to each other.
    const std::vector<Rect_s> taken = takenIn(view.world);
    std::vector<std::pair<Feature_s, Feature_s>> pairs;
    for (size_t i = 0; i < rim.spokes.size(); ++i) {
        const Spoke_s &from = rim.spokes[i], &to = rim.spokes[(i + 1) % rim.spokes.size()];
        // The last spoke is paired with the first, a full turn further on: with spokes at -2, 0
        // and 2 the last gap is -2 - 2 + 6.28 = 2.28. Gaps of about half a turn or more get no
        // figure.
        const double between = to.angle - from.angle + (i + 1 < rim.spokes.size() ? 0 : 2 * std::numbers::pi);
        if (between < std::numbers::pi - square) pairs.emplace_back(from.outer, to.outer);
    }
    // If no spoke lies along an axis, the angles between them would leave the whole ring free to
    // turn. One more figure ties the spoke nearest to the x axis to it.
    if (std::ranges::none_of(rim.spokes, isSquare)) {
        const auto first = std::ranges::min_element(rim.spokes, {}, [](const Spoke_s& spoke) { return std::abs(spoke.angle); });
        const Feature_s axis{rim.centre.object, 0, rim.centre.point + Vector_c{reach, 0, 0}};
        // An angle runs counter-clockwise from its first point, so the axis comes first only if
        // the spoke lies above it.
        first->angle > 0 ? pairs.emplace_back(axis, first->outer) : pairs.emplace_back(first->outer, axis);
    }
    std::vector<int> sets;
    for (const double beyond : {6.0, 10.0, 14.0, 18.0}) {
        // All figures move outwards together and so stay on one arc. Those of the last distance
        // remain even if they cover something.
        for (const int set : sets) all().DeleteObjectById(set);
        sets.clear();
        for (const auto& [from, to] : pairs)
            if (const int set = angleSet(view.world, {from, to, rim.centre}, reach / view.scale + beyond, pattern)) sets.push_back(set);
        if (std::ranges::none_of(sets, [&taken](int set) { return coversAny(set, taken); })) return;
    }
}

// Where beams begin and end is measured from the centre, once for equal ones: there pads are welded to the tank.
void tellReach(const Rim_s& rim, const drView_s& view, const drDimension_s& pattern) {
    const Vector_c& centre = rim.centre.point;
    if (centre.x < view.box.min.x || centre.x > view.box.max.x || centre.y < view.box.min.y || centre.y > view.box.max.y) return;
    std::vector<Spoke_s> spokes = rim.spokes;
    std::ranges::stable_partition(spokes, [](const Spoke_s& spoke) { return !isSquare(spoke); });  // off the lines of the grid
    const std::vector<Rect_s> taken = takenIn(view.world);
    std::set<std::pair<long, long>> told;
    for (const Spoke_s& spoke : spokes) {
        const double inner = geometry::Distance(spoke.inner.point, centre), outer = geometry::Distance(spoke.outer.point, centre);
        // Rounded to whole units, equal spokes share one figure. One that begins at the centre is
        // skipped before it is noted.
        if (inner < 1 || !told.emplace(std::lround(inner), std::lround(outer)).second) continue;
        const Vector_c aside{-std::sin(spoke.angle), std::cos(spoke.angle), 0};
        constexpr std::array distances{5.0, -5.0, 9.0, -9.0};  // on paper
        for (const double& distance : distances) {
            const Vector_c side = aside * (distance < 0 ? -1.0 : 1.0);
            const int set = tiedSet(view.world, {rim.centre, spoke.inner, spoke.outer}, side, std::abs(distance), pattern);
            // The addresses are compared to recognise the last try, which stays whatever it
            // covers.
            if (!set || &distance == &distances.back() || !coversAny(set, taken)) break;
            all().DeleteObjectById(set);
        }
    }
}

void deleteFigures(const drView_s& view) {  // but for what the user has made of them
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world)) {
        const auto* d = state().current->store.Get<drDimension_s>(id);
        bool isFromCentre = false;
        // The two lists are read in pairs, only as far as the shorter one goes. Figures from the
        // centre of concrete arcs are left alone.
        for (size_t i = 0; d && i < std::min(d->bases.size(), d->objects.size()); ++i)
            isFromCentre = isFromCentre || (d->bases[i].word == ARC_CENTRE && !state().modelLibrary->IsConcrete(d->objects[i]));
        if (const int set = isFromCentre ? all().GetDimensionSetOf(id) : 0; set && !isSetKept(set)) all().DeleteObjectById(set);
    }
}

}  // namespace

void dimensionRoundSteel(const drView_s& view, const drDrawing_s& d, bool isNew) {
    const std::string key = keyOf(Note_e::RoundSteel, view.id);
    const model::store::Value_t noted = state().current->store.Meta(key);
    if (!isFromAbove(view) || (!isNew && !std::holds_alternative<std::string>(noted))) return;
    const std::set<int> told = numbersIn(noted);
    const std::vector<Rim_s> rims = rimsIn(view);
    std::set<int> parts;
    for (const Rim_s& rim : rims) {
        parts.insert(rim.centre.object);
        for (const Spoke_s& spoke : rim.spokes) parts.insert(spoke.outer.object);
    }
    // Only the numbers of the parts are compared, not their positions.
    if (!isNew && told == parts) return;  // figures go with their parts
    deleteFigures(view);
    std::string now;
    for (const int part : parts) now += std::to_string(part) + ' ';
    state().current->store.SetMeta(key, now);
    constexpr int angle = 3;
    for (const Rim_s& rim : rims) {
        // A rim whose number was noted before doesn't get its radius told again.
        if (!told.contains(rim.centre.object)) tellRadius(view, rim.centre.object, rim.arc, false, patternOf(d.dimensions));
        if (rim.spokes.empty()) continue;
        tellAngles(rim, view, patternOf(d.dimensions, angle));
        tellReach(rim, view, patternOf(d.dimensions));
    }
}

}  // namespace drawings
