// A drawing follows its model: what is gone leaves, what is new comes in, dimensions and marks go where their parts went. What the user
// placed stays.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <iterator>
#include <map>
#include <numbers>
#include <ranges>
#include <set>
#include <unordered_set>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "geometry/vector_math.h"
#include "plana/cast_units.h"
#include "plana/commands/helpers.h"
#include "plana/copies.h"
#include "plana/dimension_line.h"
#include "plana/list.h"
#include "plana/making/alike.h"
#include "plana/making/all_bases.h"
#include "plana/making/arch_ties.h"
#include "plana/making/beside_base.h"
#include "plana/making/border.h"
#include "plana/making/chain_distance.h"
#include "plana/making/cut_views.h"
#include "plana/making/equal_marks.h"
#include "plana/making/features.h"
#include "plana/making/grid_turns.h"
#include "plana/making/hand_places.h"
#include "plana/making/hand_shapes.h"
#include "plana/making/left_places.h"
#include "plana/making/lost_things.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/notes_on_sheet.h"
#include "plana/making/own_chains.h"
#include "plana/making/places.h"
#include "plana/making/plan_detail.h"
#include "plana/making/plan_levels.h"
#include "plana/making/plan_room.h"
#include "plana/making/roof.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/sheet.h"
#include "plana/making/single_parts.h"
#include "plana/making/sloping_edges.h"
#include "plana/making/tied_notes.h"
#include "plana/making/tied_shapes.h"
#include "plana/making/told_pieces.h"
#include "plana/making/turn_count.h"
#include "plana/making/unfolded.h"
#include "plana/making/view_size.h"
#include "plana/other_scale.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/trees/tree.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"
#include "plana/work_on.h"

namespace drawings {

namespace {

// Types up to 2 are the straight ones, which measure at right angles to their direction; the code
// below tells them by main_type <= 2.
constexpr int angle = 3, radius = 4, curved = 5;  // main types of dimensions

// The figure as a number: degrees for an angle, a length for the others. A straight one counts
// only what lies across its direction: from (0, 0) to (3000, 40) with direction (0, 1) it is 3000.
// A curved one gives the chord, or, if it is radial, the length of the arc: a quarter turn at
// radius 1000 gives about 1571. The turn is taken without its sign, so it lies between 0 and 180
// degrees. Without points the result is 0.
double measuredBy(const drDimension_s& d) {
    if (d.points.empty()) return 0;
    const Vector_c first = d.points.front(), last = d.points.back();
    if (d.main_type == radius) return geometry::Distance(last, d.centre);
    if (d.main_type == curved && !d.radial) return geometry::Distance(first, last);
    if (d.main_type != angle && d.main_type != curved) return std::abs(geometry::Dot(last - first, {d.direction.y, -d.direction.x, 0}));
    const Vector_c from = first - d.centre, to = last - d.centre;
    const double turn = std::abs(std::atan2(geometry::Cross(from, to).z, geometry::Dot(from, to)));
    return d.main_type == curved ? turn * geometry::Length(from) : turn * 180 / std::numbers::pi;
}

// Smaller differences than these are rounding and must not bring a sign: half a unit of length, or
// a twentieth of a degree for an angle. A changed prefix counts as another figure even if the
// length is the same.
bool tellOther(const drDimension_s& a, const drDimension_s& b) {  // their figures
    return std::abs(measuredBy(a) - measuredBy(b)) > (a.main_type == angle ? 0.05 : 0.5) || a.prefix.text != b.prefix.text;
}

bool drawnIn(int object, const drView_s& view) {
    drPart_s part;
    return all().ReadPartRecord(object, view.world, part);
}

// A view without a part of its own takes whatever the model still has. In the view of a part, a
// part must be drawn there, and bolts count as soon as one of the parts they go through is drawn.
// Other objects, neither part nor bolts, only have to exist.
bool isShown(int object, const drView_s& view) {  // bolts also by their holes
    if (!model().Find(object)) return false;
    if (!view.part_id) return true;
    const auto* bolts = model().Get<db_bolt_s>(object);
    if (!bolts) return !model().Get<db_part_s>(object) || drawnIn(object, view);
    return std::ranges::any_of(bolts->parts, [&](int part) { return drawnIn(part, view); });
}

// Looks for a straight dimension of another chain in this view that runs between the same two
// levels. Only the places along the measured direction are compared, sorted first, so it doesn't
// matter from which end the other one counts or how far out its line lies.
int otherThatTells(int setId, int view, const Feature_s& a, const Feature_s& b, const Vector_c& along) {  // 0: none does
    constexpr double same = 0.5;
    const double from = geometry::Dot(a.point, along), to = geometry::Dot(b.point, along);
    const std::vector<int> dimensions = all().GetObjectIds(GR_O_DIMENSION, view);
    const auto found = std::ranges::find_if(dimensions, [&](int id) {
        const auto* d = state().current->store.Get<drDimension_s>(id);
        if (!d || d->set == setId || d->main_type > 2 || d->points.size() != 2) return false;
        if (std::abs(geometry::Dot(d->direction, along)) > 0.01) return false;
        const auto [low, high] = std::minmax({geometry::Dot(d->points[0], along), geometry::Dot(d->points[1], along)});
        return std::abs(low - std::min(from, to)) < same && std::abs(high - std::max(from, to)) < same;
    });
    return found == dimensions.end() ? 0 : *found;
}

// The sign goes to the last point. A dimension that has a sign already is left alone, so calling
// this twice adds nothing.
void sign(int dimension) {
    drDimension_s d;
    if (!all().ReadRecord(dimension, d) || !d.clouds.empty() || d.points.empty()) return;
    d.clouds.push_back(d.points.back());
    state().current->store.Update(d);
    all().PostEvent(GR_E_REBUILD, 0, dimension, d.view, GR_O_DIMENSION);
}

}  // namespace

// Brings the signs of a dimension along and adds new ones. A sign that stood at old point i goes
// to new point i; one that stood at none of the old points is dropped. New signs come only if the
// figure differs: if both ends move by 100 the length is the same, and nothing is added. Call it
// when points and direction are final, as the figure is computed from both.
void signMoves(drDimension_s& d, const drDimension_s& before) {
    constexpr double same = 0.01;
    std::vector<Vector_c> clouds;
    for (size_t i = 0; i < std::min(d.points.size(), before.points.size()); ++i)
        if (std::ranges::any_of(d.clouds, [&](const Vector_c& p) { return geometry::Distance(p, before.points[i]) < same; }))
            clouds.push_back(d.points[i]);
    d.clouds = clouds;
    if (!tellOther(d, before)) return;
    const auto hasMoved = [&](size_t i) {
        const Vector_c way = i < before.points.size() ? d.points[i] - before.points[i] : Vector_c();
        return d.main_type <= 2 ? std::abs(geometry::Dot(way, {d.direction.y, -d.direction.x, 0})) > 0.5 : i + 1 == d.points.size();
    };
    const auto sign = [&](const Vector_c& p) {
        if (std::ranges::none_of(d.clouds, [&](const Vector_c& other) { return geometry::Distance(p, other) < same; }))
            d.clouds.push_back(p);
    };
    for (size_t i = 0; i < d.points.size(); ++i)
        if (hasMoved(i)) sign(d.points[i]);
    // No point need have moved far enough by itself: two ends that part by 0.3 each change the
    // figure by 0.6, and a prefix can change alone. The last point then takes the sign.
    if (d.clouds.empty()) sign(d.points.back());
}

// Puts a chain in order after its points have moved or some were lost. True means that it has been
// dealt with: laid out again, given other points, or deleted with all its members. False means
// that it isn't made of straight dimensions with two tied ends, and nothing was changed;
// followDimensions then deletes the members that lost a point one by one.
bool mendChain(int setId, const std::set<std::pair<int, int>>& lost) {
    std::vector<drDimension_s> members;
    for (const int id : all().GetMembers(setId))
        if (drDimension_s d; all().ReadRecord(id, d)) members.push_back(d);
    if (members.empty()) return false;
    const Vector_c up = members.front().direction, along{up.y, -up.x, 0};
    const bool isRunning = members.front().sub_type == 2, isKept = isSetKept(setId);
    std::vector<Feature_s> points;
    bool broken = false, forward = false, backward = false;
    double whole = 0;
    for (const drDimension_s& d : members) {
        if (d.main_type > 2 || d.points.size() != 2 || d.objects.size() != 2 || d.bases.size() != 2) return false;
        const double length = geometry::Dot(d.points[1] - d.points[0], along);
        // The two tests overlap, so a length of about 0 sets both. A chain whose points have come
        // to lie on each other is thus rebuilt like one whose points have passed each other, for
        // example 0, 1000, 800 with lengths 1000 and -200.
        forward |= length > -0.01;
        backward |= length < 0.01;
        whole += length;
        for (size_t i = 0; i < 2; ++i)
            if (lost.contains({d.objects[i], d.bases[i].word}))
                broken = true;
            else if (i || !isRunning || &d == &members.front())
                points.push_back({d.objects[i], d.bases[i].word, d.points[i]});
    }
    // With nothing lost and the points still in order the members are right as they stand, and
    // only the line has to be placed. Running dimensions each count from the common zero, so their
    // order doesn't matter here.
    if (!broken && (isRunning || !(forward && backward))) {
        placeLine(drDimensionSet_s(*state().current->store.Get<drDimensionSet_s>(setId)));
        return true;
    }
    // A place along the chain in steps of a twentieth, so that points which differ only by
    // rounding become one: 1000 and 1000.02 both give 20000. The sign follows the way in which the
    // chain ran as a whole, so that one which counted from right to left still does after sorting.
    const auto place = [&](const Feature_s& f) { return std::llround(geometry::Dot(f.point, along) * (whole > 0 ? 20 : -20)); };
    if (!isRunning) {  // they count from their zero, wherever the others went
        // Neighbours share a point, which has been collected twice; after sorting, one of each
        // such pair goes. The sort is stable, so the one that stays is the one met first, with its
        // object and word.
        std::ranges::stable_sort(points, {}, place);
        const auto same = std::ranges::unique(points, {}, place);
        if (isKept && !broken && same.begin() - points.begin() < 2) {  // it tells 0 until they part again
            placeLine(drDimensionSet_s(*state().current->store.Get<drDimensionSet_s>(setId)));
            return true;
        }
        points.erase(same.begin(), points.end());
    }
    const int view = members.front().view;
    // True if no member spanned exactly these two places, which means that the figure between them
    // closes a gap. With points at 0, 400 and 1000 and the one at 400 lost, the span from 0 to
    // 1000 is such a figure.
    const auto isOverLost = [&](const Feature_s& from, const Feature_s& to) {  // where there were several figures
        const auto isMember = [&](const drDimension_s& d) {
            return std::minmax({place({0, 0, d.points[0]}), place({0, 0, d.points[1]})}) == std::minmax({place(from), place(to)});
        };
        return std::ranges::none_of(members, isMember);
    };
    const auto isRepeated = [&](const Feature_s& from, const Feature_s& to) {
        return isOverLost(from, to) && otherThatTells(setId, view, from, to, along);
    };
    // Only at the ends of the chain may a figure that closes a gap be left out, and only if
    // another chain tells it already; in the middle that would tear the chain apart. Running
    // chains and those that the user keeps give up nothing, and two points are left in any case.
    const bool maySpare = !isRunning && !isKept;
    while (maySpare && points.size() > 2 && isRepeated(points[points.size() - 2], points.back())) points.pop_back();
    while (maySpare && points.size() > 2 && isRepeated(points[0], points[1])) points.erase(points.begin());
    // An edge of the same object that the chain begins at. If all points that are left are of this
    // kind, the chain says no more than the size of that one object.
    const auto isEnd = [&](const Feature_s& f) { return f.object == points.front().object && f.word > 0 && f.word <= UPPER_EDGE; };
    const auto tellsNothing = [&] {  // nothing lies between the ends any more
        return std::ranges::all_of(points, isEnd) || (points.size() == 2 && otherThatTells(setId, view, points[0], points[1], along));
    };
    // A chain that the user keeps goes only when it has fewer than two points. If the figure that
    // would have closed the gap is told by another dimension, that one gets the sign in its stead,
    // so the change isn't lost from sight with the chain.
    if (points.size() < 2 || (!isKept && tellsNothing())) {
        if (points.size() == 2 && broken && isOverLost(points[0], points[1]))
            sign(otherThatTells(setId, view, points[0], points[1], along));
        leaveToGrid(setId);
        all().DeleteObjectById(setId);
        return true;
    }
    // The members are read again after this, as the set has been given other points. With n points
    // figure i runs from point i to i + 1, so there are n - 1 of them, and those that close a gap
    // are signed.
    giveSetPoints(setId, points);
    const std::vector<int> now = all().GetMembers(setId);
    for (size_t i = 0; broken && !isRunning && i < std::min(now.size(), points.size() - 1); ++i)
        if (isOverLost(points[i], points[i + 1])) sign(now[i]);
    return true;
}

namespace {

// A radius that was picked on a rounding or hole
void followRound(drDimension_s& d, const drView_s& view) {
    // Expects two bases and one point, which followTurn has checked: the first base tells which
    // kind of rounding, the second which one of them. No rounding of that kind left: the points
    // are cleared, and this is how the caller learns that the dimension has lost what it told.
    std::vector<Round_s> rounds = isShown(d.objects[0], view) ? roundsOf(d.objects[0], view.system) : std::vector<Round_s>();
    std::erase_if(rounds, [&d](const Round_s& round) { return round.word != d.bases[0].word; });
    if (rounds.empty()) return d.points.clear();
    const auto away = [&d](const Round_s& round) { return std::hypot(round.centre.x - d.centre.x, round.centre.y - d.centre.y); };
    auto now = std::ranges::find(rounds, d.bases[1].word, &Round_s::place);
    const auto nearest = std::ranges::min_element(rounds, {}, away);
    const bool stands = away(*nearest) < 0.5;  // while others have come or gone
    // The place number alone may mislead, as the numbers shift when other roundings come or go. If
    // one of them still lies within 0.5 of the old centre while the numbered one doesn't, the one
    // that stands is taken.
    if (now == rounds.end() || (stands && away(*now) > 0.5)) now = nearest;
    // The way from the centre to the old point is kept, so the arrow goes on pointing the same way
    // when radius or centre change. It has to be taken before both are overwritten.
    const Vector_c out = geometry::Normalised(d.points[0] - d.centre);
    d.centre = now->centre;
    d.reference = d.points[0] = now->centre + out * now->radius;
    d.bases = {{d.points[0], now->word}, {now->centre, now->place}};
}

// How many equal roundings a radius tells. What the user has written instead stays.
void followCount(drDimension_s& d, int count) {
    // The count that was last told is kept as an attribute of the dimension. If there is none, the
    // number at the start of the prefix is taken, provided the whole text is exactly what the
    // program would write for it.
    const auto* stored = state().current->store.Find(d.id)->Attribute(turnCountName);
    const auto* told = stored ? std::get_if<int32_t>(stored) : nullptr;
    int before = told ? *told : count;
    if (const int written = std::atoi(d.prefix.text.c_str()); !told && written > 1 && d.prefix.text == countPrefix(written, d.sub_type))
        before = written;  // by an earlier release
    // A prefix that isn't what the program would write for the old count comes from the user and
    // stays. Otherwise the new count is noted, and the text is rewritten only if the count
    // differs: from 4 to 3 the prefix changes, and at 1 its kind becomes 0.
    if (d.prefix.kind > 1 || d.prefix.text != countPrefix(before, d.sub_type) || (told && before == count)) return;
    state().current->store.SetAttribute(d.id, turnCountName, count);
    if (before != count) {
        d.prefix.kind = count > 1;
        d.prefix.text = countPrefix(count, d.sub_type);
    }
}

// Radii and angles of a part. True: the dimension is one. What it tells is gone: it has no points any more.
bool followTurn(drDimension_s& d, const drView_s& view) {
    // False sends the caller on to its treatment of ordinary dimensions. So a true with no points
    // must be told from it: the dimension was one of these, but its corner or rounding is gone or
    // isn't shown.
    if ((d.main_type != 3 && d.main_type != 4) || d.bases.empty() || d.objects.empty() || !isTurn(d.bases[0].word)) return false;
    if (isRound(d.bases[0].word) && d.bases.size() == 2 && d.points.size() == 1) {
        followRound(d, view);
        return true;
    }
    // Cleared before the search, so that leaving early below means gone.
    d.points.clear();
    const std::vector<Turn_s> turns = isShown(d.objects[0], view) ? turnsOf(d.objects[0], view.system) : std::vector<Turn_s>();
    const auto now = std::ranges::find(turns, d.bases[0].word, &Turn_s::word);
    if (now == turns.end()) return true;
    d.centre = d.reference = now->centre;
    d.points = now->points;
    if (!now->IsAngle()) followCount(d, now->count);
    for (size_t i = 0; i < std::min(d.points.size(), d.bases.size()); ++i) d.bases[i].point = d.points[i];
    return true;
}

bool isEdge(const grclaBasePoint_c& base) { return base.word == LOWER_EDGE || base.word == UPPER_EDGE || base.word == MIDDLE_LINE; }

// Where its extension lines begin that goes from edge to edge of a part: beside what the rest of its chain measures, not at the part's end.
double besideItsChain(const drDimension_s& d, double before, const drView_s& view) {
    // Works on x alone, as the two ends differ in y. The feature in the chain that is no edge and
    // lies nearest in y to one of the ends gives its x. If there is none, the old x stays but is
    // kept between the two corners of the part: at 5000, with corners at 0 and 3200, it becomes
    // 3200.
    std::optional<Vector_c> nearest;
    const auto distance = [&d](const Vector_c& p) { return std::min(std::abs(p.y - d.points[0].y), std::abs(p.y - d.points[1].y)); };
    for (const int id : all().GetMembers(d.set)) {
        const auto* member = state().current->store.Get<drDimension_s>(id);
        for (size_t i = 0; member && i < std::min(member->objects.size(), member->bases.size()); ++i) {
            const int object = member->objects[i], word = member->bases[i].word;
            if (!object || !word || isEdge(member->bases[i]) || !isShown(object, view)) continue;
            const auto now = featureAt(object, word, view);
            if (now && (!nearest || distance(*now) < distance(*nearest))) nearest = now;
        }
    }
    if (nearest) return nearest->x;
    const auto low = featureAt(d.objects[0], 1, view), high = featureAt(d.objects[0], 3, view);
    return low && high && low->x <= high->x ? std::clamp(before, low->x, high->x) : before;
}

// Where a cut has run into another one it has got corners of that one, too, and counts them.
Vector_c besideOtherCuts(const drDimension_s& d, size_t end, const Vector_c& now, const drView_s& view) {
    const Vector_c along{d.direction.y, -d.direction.x, 0};
    // The measured place is unchanged, so there is nothing to look up. Only a corner that seems to
    // have moved along the dimension is searched for among those of the cut as it was made; if
    // none is found, the new place counts.
    if (std::abs(geometry::Dot(now - d.points[end], along)) < 0.05) return now;
    return madeCorner(d.objects[end], d.bases[end].word, view, along).value_or(now);
}

// Connections that are made anew may count their holes from the other side: a line stays at the hole of the row where it was.
Feature_s holeAsBefore(const drDimension_s& d, const Vector_c& was, size_t end, const drView_s& view) {
    // Needs the point of this end to have its new place already. It looks for a hole at that same
    // measured place, but at the level where the line began before; the figure stays the same and
    // only the start of the extension line changes. A feature without an object means that there
    // is none.
    constexpr double same = 0.5;
    const Vector_c along{d.direction.y, -d.direction.x, 0};
    const bool isHole = d.main_type <= 2 && model().Get<db_bolt_s>(d.objects[end]);
    for (const Feature_s& hole : isHole ? featuresOf(d.objects[end], view) : std::vector<Feature_s>())
        if (std::abs(geometry::Dot(hole.point - d.points[end], along)) < same &&
            std::abs(geometry::Dot(hole.point - was, d.direction)) < same)
            return hole;
    return {};
}

// Of an angle, a radius or an arc, whose points have followed what they are tied to. False: the corner is gone, or a leg.
bool followCentre(drDimension_s& d, const drDimension_s& before, const drView_s& view) {
    // Three ways to find the centre: an arch has rules of its own, a centre that is tied itself
    // goes where its feature is, and one that isn't is worked out from how the points moved. The
    // base behind those of the points belongs to the centre.
    if (isTiedToArch(d)) return followArch(d, before, view);
    const size_t last = d.points.size();
    const auto wayOf = [&](size_t i) { return d.points[i] - before.points[i]; };
    const auto isTied = [&d](size_t i) { return i < std::min(d.objects.size(), d.bases.size()) && d.objects[i] && d.bases[i].word; };
    if (isCentreTied(d)) {
        const auto now = isShown(d.objects[last], view) ? featureAt(d.objects[last], d.bases[last].word, view) : std::nullopt;
        if (!now) return false;
        d.centre = d.bases[last].point = *now;
        for (size_t i = 0; i < last; ++i) {
            const auto end = isLegAimed(before, i) ? featureAt(d.objects[i], d.bases[i].word, view) : std::nullopt;
            if (end) {
                d.bases[i].point = *end;
                // An aimed leg only gives a direction: its point is set on the way from the new
                // centre to the feature, at the old distance, so that the arc keeps its size.
                d.points[i] = d.centre + geometry::Normalised(*end - d.centre) * geometry::Distance(before.points[i], before.centre);
            } else if (!isTied(i) || isLegAimed(before, i)) {
                d.points[i] += d.centre - before.centre;  // what it tells stays the same
            }
        }
    } else if (d.points != before.points && !isBetweenGridLines(d)) {  // whose centre has moved with these
        const auto goesAlong = [&](size_t i) { return geometry::Distance(wayOf(i), wayOf(0)) < 0.01; };
        bool isMoved = true;
        for (size_t i = 1; i < last; ++i) isMoved &= goesAlong(i);
        const bool knowsCentre = d.bases.size() > last;  // else the drawing is an older one
        // If all points have moved by the same way, the centre goes that way too, and the angle or
        // length told doesn't change.
        if (isMoved) {
            d.centre += wayOf(0);
        } else if (d.main_type == curved) {
            d.centre = centreOfArcAt(d, view).value_or(d.centre);
        } else if (d.main_type == 3 && last == 2 && (knowsCentre || !nearestOf(featuresIn(view), d.centre).object)) {
            // Each leg keeps its old direction and passes through its new point. With the centre
            // at (0, 0), points at (100, 0) and (0, 100), and the first one moved to (100, 20),
            // the sine is 10000 and the factor -1, which gives (100, 20) - (100, 0) = (0, 20).
            // Legs that are nearly parallel don't cross anywhere near, and the centre stays.
            const Vector_c a = before.points[0] - before.centre, b = before.points[1] - before.centre;
            const double sine = geometry::Cross(a, b).z;  // where the legs cross now, each as it ran before
            if (std::abs(sine) > 1e-6 * geometry::Length(a) * geometry::Length(b))
                d.centre = d.points[0] + a * (geometry::Cross(d.points[1] - d.points[0], b).z / sine);
        }
    }
    d.reference += d.centre - before.centre;
    // An angle whose point lies on its centre has no leg there any more, and the caller treats it
    // as one that has lost its point.
    return d.main_type != 3 || std::ranges::none_of(d.points, [&d](const Vector_c& p) { return geometry::Distance(p, d.centre) < 0.01; });
}

// Chains that run from their first point to the last one, neither level nor upright, go on telling how far these are apart. So do all
// others when their grid is turned.
class Slopes_c {
public:
    // Has to be built before anything in the view moves, as it notes how the chains ran until
    // then. Chains no longer than 10 from end to end are left out, as their direction says little.
    // A chain counts as sloping if its direction is neither level nor upright and lies across the
    // way from its first to its last point, within 0.6.
    explicit Slopes_c(const drView_s& view) : turns(view) {
        for (const int set : all().GetObjectIds(GR_O_DIM_SET, view.world)) {
            const Vector_c up = UpOf(set), way = WayOf(set);
            const bool isAskew = std::min(std::abs(up.x), std::abs(up.y)) > 1e-6;
            if (geometry::Length(way) <= 10) continue;
            if (isAskew && std::abs(geometry::Dot(way, up)) < 0.6) before[set] = {way, IsInLine(set, up)};
            if (!turns.All().empty()) upright[set] = {way, up};
        }
    }
    // Turns a chain to the way between its ends as they are now. A turned grid explains it first;
    // only if it doesn't does the chain have to be one of the sloping ones. The line stays on the
    // side where it was: if it stood to the left of its way and that is now (1, 0), the direction
    // becomes (0, 1).
    void Follow(int set) const {
        const Vector_c now = geometry::Normalised(WayOf(set));
        if (now == Vector_c() || TurnWithGrid(set, now) || !before.contains(set)) return;
        const Slope_s& slope = before.at(set);
        const bool isLeft = geometry::Cross(slope.way, UpOf(set)).z > 0;
        const Vector_c up = isLeft ? Vector_c{-now.y, now.x, 0} : Vector_c{now.y, -now.x, 0};
        if (slope.isInLine && !IsInLine(set, up)) return;  // a row of holes has become two
        Turn(set, up);
    }

private:
    bool TurnWithGrid(int set, const Vector_c& now) const {
        const auto was = upright.find(set);
        if (was == upright.end()) return false;
        const auto& [way, up] = was->second;
        // The direction is compared with the one from before, so that a chain which has been
        // turned together with its lines isn't turned a second time.
        if (geometry::Distance(UpOf(set), up) > 1e-7) return true;  // its lines have turned it already
        const auto turn = std::ranges::find_if(turns.All(), [&](const GridTurn_s& one) { return one.Explains(way, now); });
        if (turn == turns.All().end()) return false;
        Turn(set, turn->Of(up));
        return true;
    }
    static void Turn(int set, const Vector_c& up) {
        for (const int id : all().GetMembers(set))
            if (drDimension_s d; all().ReadRecord(id, d)) {
                d.direction = up;
                state().current->store.Update(d);
            }
    }
    // Null unless the member is straight and has two points, so chains of angles or radii give an
    // empty way and are passed over by the constructor and by Follow.
    static const drDimension_s* MemberOf(int set, bool isLast) {
        const Ids_t members = all().GetMembers(set);
        const auto* d = members.empty() ? nullptr : state().current->store.Get<drDimension_s>(isLast ? members.back() : members.front());
        return d && d->main_type <= 2 && d->points.size() == 2 ? d : nullptr;
    }
    static Vector_c UpOf(int set) { return MemberOf(set, false) ? MemberOf(set, false)->direction : Vector_c(); }
    static Vector_c WayOf(int set) {
        const drDimension_s *first = MemberOf(set, false), *last = MemberOf(set, true);
        return first && last ? last->points[1] - first->points[0] : Vector_c();
    }
    // Reads the first member without a test. Callers have found a way for the set before, and that
    // exists only if there is such a member.
    static bool IsInLine(int set, const Vector_c& up) {
        const Vector_c start = MemberOf(set, false)->points[0];
        return std::ranges::all_of(all().GetMembers(set), [&](int id) {
            const auto* d = state().current->store.Get<drDimension_s>(id);
            return d && std::ranges::all_of(d->points, [&](const Vector_c& p) { return std::abs(geometry::Dot(p - start, up)) < 0.6; });
        });
    }

    struct Slope_s {
        Vector_c way;
        bool isInLine;  // all of its points
    };
    std::map<int, Slope_s> before;
    const GridTurns_c turns;
    std::map<int, std::pair<Vector_c, Vector_c>> upright;  // ways and directions of all chains, where a grid has turned
};

// Lines of chains that run beyond the parts of a view stay there when what they measure moves inside, and go out with a border that does.
class LinesBeyond_c {
public:
    LinesBeyond_c(const drView_s& before, const drView_s& view) : map(view) {
        if (!view.part_id || !state().modelLibrary) return;
        for (const int part : partsIn(view))
            if (geometry::Extrema_c own; extentIn(view.system, part, own)) parts.Add(own);
        if (parts.IsEmpty()) return;
        // Only the size of the parts now is known, so the old one is worked out from how the
        // border of the view has moved. If the view's right edge went from 1000 to 1200 and the
        // parts now end at 1190, they ended at 990.
        geometry::Extrema_c old = parts;  // which has grown with the view
        for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
            old.min.*axis += before.box.min.*axis - view.box.min.*axis;
            old.max.*axis += before.box.max.*axis - view.box.max.*axis;
        }
        const ViewMap_c was(before);  // other lengths may have been left out
        for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world)) {
            const auto* d = state().current->store.Get<drDimension_s>(id);
            const double reach = d && d->main_type <= 2 ? d->distance - ToBorder(was, old, *d) : -1;
            // Only lines that stand beyond the parts are noted, and for each chain the first of
            // its dimensions that does decides, so the whole chain keeps one reach.
            if (reach > 0) beyond.try_emplace(d->set, reach);
        }
    }
    void Keep(int set) const {
        const auto line = beyond.find(set);
        for (const int id : line == beyond.end() ? Ids_t() : all().GetMembers(set)) {
            drDimension_s d;
            if (!all().ReadRecord(id, d)) continue;
            d.distance = ToBorder(map, parts, d) + line->second;
            state().current->store.Update(d);
        }
    }

private:
    // How far on paper the border lies from the reference of the dimension, in the direction in
    // which the line stands off. Lengths left out of the view are counted by the map that is
    // given, so old and new values need their own maps.
    static double ToBorder(const ViewMap_c& map, const geometry::Extrema_c& box, const drDimension_s& d) {
        return reachOnPaper(map, box, d.direction) - reachOnPaper(map, d.reference, d.direction);
    }
    const ViewMap_c map;
    geometry::Extrema_c parts;
    std::map<int, double> beyond;  // by how much, on paper
};

// The cross product with the unit vector of the line is the distance from it. The line counts as
// endless, so a point beyond its ends is on it too.
bool isOnGridLine(int world, const Vector_c& p) {
    constexpr double same = 0.5;
    return std::ranges::any_of(all().GetObjectIds(GR_O_GRID_LINE, world), [&p](int id) {
        const auto* line = state().current->store.Get<drGridLine_s>(id);
        return line && std::abs(geometry::Cross(geometry::Normalised(line->points[1] - line->points[0]), p - line->points[0]).z) < same;
    });
}

// It tells something else, though one of its ends is where it was and nothing is there
bool isAdrift(const drDimension_s& d, const drDimension_s& before) {
    // Asked only of what the user keeps, as other chains are simply given new points. An end
    // without an object counts only if it is exactly where it was and no grid line runs there that
    // would explain it.
    if (d.main_type > 2 || !isSetKept(d.set) || !tellOther(d, before)) return false;
    for (size_t i = 0; i < std::min({d.points.size(), d.objects.size(), before.points.size()}); ++i)
        if (!d.objects[i] && d.points[i] == before.points[i] && !isOnGridLine(d.view, d.points[i])) return true;
    return false;
}

// The end of a dimension that goes with a line of the user's. False: it measures something else there.
bool followShape(drDimension_s& d, size_t end, const Vector_c& before, const drView_s& view, const HandShapes_c& shapes) {
    // An end that is tied to a feature of a part follows that feature, not the shape. For the
    // others in chains that the user keeps, the place is looked up by where the end was before the
    // grid moved, since the shapes know it by that.
    const bool isAtPart = d.objects[end] && (d.bases[end].word > 0 || isOnSlope(d.bases[end].word));
    const auto now = isAtPart || !isSetKept(d.set) ? std::nullopt : shapes.PlaceNow(before);
    const bool hasMovedWithGrid = !(d.points[end] == before);
    // If the shape has stayed while the grid has taken the end along, the move with the grid
    // stands.
    if (!now || (hasMovedWithGrid && *now == before)) return false;
    d.points[end] = *now;
    d.bases[end] = {*now, d.objects[end] ? placeOn(d.objects[end], *now, view).word : 0};
    return true;
}

// False: its part doesn't reach that level any more.
bool followEdge(drDimension_s& d, size_t end, const drView_s& view) {
    const auto now = followSlope(d.objects[end], d.bases[end].word, d.points[end], {d.direction.y, -d.direction.x, 0}, view);
    d.points[end] = now.value_or(d.points[end]);
    return now.has_value();
}

// The attribute remembers that this was reported, so that it is told once and not at each update.
// When the dimension is in order again the attribute goes, and a later loss is told anew.
bool noteIfAdrift(int id, bool isAdrift) {  // true: it wasn't before
    constexpr const char* name = "__adrift";
    Store_c& store = state().current->store;
    if (isAdrift == (store.Find(id)->Attribute(name) != nullptr)) return false;
    store.SetAttribute(id, name, isAdrift ? std::optional<model::store::Value_t>(int32_t(1)) : std::nullopt);
    return isAdrift;
}

// `grid`: whose points have moved already, as the shapes have; `slopes`: from before that
void followDimensions(const drView_s& viewBefore, const drView_s& view, const GridMoves_s& grid, const Slopes_c& slopes,
                      const HandShapes_c& shapes) {
    DrawingDb_c& db = *state().current;
    const LinesBeyond_c lines(viewBefore, view);
    // Only the view of a part whose size was set by itself, and which isn't a cut, limits what its
    // chains may measure. A point more than 1 outside its box is treated as lost, unless the user
    // keeps the chain.
    const bool isLimited = view.part_id && view.placement & DR_VIEW_OWN_SIZE && !cutsOut(view);
    const auto isBeyond = [&](const drDimension_s& d, const Vector_c& p) {  // there the view shows nothing any more
        if (!isLimited || isSetKept(d.set)) return false;
        const drBox_s& box = view.box;
        return p.x < box.min.x - 1 || p.x > box.max.x + 1 || p.y < box.min.y - 1 || p.y > box.max.y + 1;
    };
    // Filled while the dimensions are gone through and read by mendChain, which drops the points
    // named here. The entry with object 0 stands in from the start for ends at grid lines that are
    // gone.
    std::set<std::pair<int, int>> lost{{0, GONE_LINE}};  // object and word
    std::vector<int> orphans, gone, left;
    // Signs can't be set in the loop below: the chains may still be turned, and that changes the
    // figures. So the records from before are kept until then.
    std::map<int, drDimension_s> moved;  // as they were
    std::set<int> sets = grid.sets;
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world)) {
        drDimension_s d;
        if (!all().ReadRecord(id, d)) continue;
        if (d.main_type == radius && (d.objects.empty() || !d.objects[0])) {  // from an earlier release
            drDimension_s tied = d;
            tie(tied);
            if (isRound(tied.bases[0].word) || isTiedToArch(tied)) {
                d = tied;
                db.store.Update(d);
            }
        }
        const drDimension_s before = d;
        // Radii and angles at corners are finished here. If one has no points left, its whole set
        // is noted as gone and deleted further down.
        if (followTurn(d, view)) {
            if (d.points.empty()) {
                gone.push_back(d.set);
            } else if (d.points != before.points || !(d.centre == before.centre) || d.prefix.text != before.prefix.text) {
                signMoves(d, before);
                db.store.Update(d);
                all().PostEvent(GR_E_REBUILD, 0, id, view.world, GR_O_DIMENSION);
            }
            continue;
        }
        const auto onGrid = grid.before.find(id);
        // If the grid has moved this dimension, the record just read already has the new points.
        // Comparing with it would hide the move, so the one from before the grid moved is taken.
        const drDimension_s& original = onGrid == grid.before.end() ? before : onGrid->second;
        const size_t tied = std::min({d.points.size(), d.objects.size(), d.bases.size()});
        bool orphan = false, isOnShape = false, hasLeftEdge = false;
        for (size_t i = 0; i < tied; ++i) {
            if (i < original.points.size() && followShape(d, i, original.points[i], view, shapes)) {
                isOnShape = true;
                continue;
            }
            if (!d.objects[i] || !d.bases[i].word || isLegAimed(before, i)) continue;
            if (isOnSlope(d.bases[i].word) && isShown(d.objects[i], view)) {
                hasLeftEdge |= !followEdge(d, i, view);
                continue;
            }
            auto now = isShown(d.objects[i], view) ? featureAt(d.objects[i], d.bases[i].word, view) : std::nullopt;
            if (now && d.main_type <= 2 && d.bases[i].word >= FIRST_CUT_CORNER) now = besideOtherCuts(d, i, *now, view);
            // The stored feature may have got another place while something of the same kind is
            // still where the end was. Then the end stays there.
            if (now && isStillThere(d.objects[i], d.bases[i].word, d.points[i], view)) now = d.points[i];
            if (now && !isBeyond(d, *now)) {
                d.points[i] = *now;
                if (const Feature_s hole = holeAsBefore(d, before.points[i], i, view); hole.object) {
                    d.points[i] = hole.point;
                    d.bases[i].word = hole.word;
                }
            } else {
                // The dimension itself isn't touched here. It is put on the list, and its set is
                // given to mendChain, which can close the gap between the points that are left.
                orphan = true;
                lost.insert({d.objects[i], d.bases[i].word});
                noteLostPoint(view.id, before, i);
            }
        }
        if (d.main_type > 2 && !followCentre(d, before, view)) orphan = true;
        // The new x is put at the second point; the loop below copies it to the first one.
        if (tied == 2 && isEdge(d.bases[0]) && isEdge(d.bases[1])) d.points[1].x = besideItsChain(d, before.points[1].x, view);
        for (size_t i = 0; i < tied; ++i) {
            // An edge runs along the part, so any x on it will do, and the one beside the other
            // end is kept: with the edge end at 500 and a hole that went from 480 to 680, it goes
            // to 700.
            if (tied == 2 && isEdge(d.bases[i]) && !isEdge(d.bases[1 - i]))  // it begins where it did beside what it is measured to
                d.points[i].x = before.points[i].x + d.points[1 - i].x - before.points[1 - i].x;
            else if (tied == 2 && isEdge(d.bases[i]))
                d.points[i].x = d.points[1 - i].x;
            if (!isLegAimed(before, i)) d.bases[i].point = d.points[i];
        }
        if (orphan) {
            orphans.push_back(id);
            sets.insert(d.set);
        }
        const bool hasMovedWithGrid = onGrid != grid.before.end(), hasMoved = !(d.points == before.points && d.centre == before.centre);
        const bool isNewlyAdrift = noteIfAdrift(id, hasLeftEdge);
        if (isNewlyAdrift || (!isOnShape && (hasMoved || hasMovedWithGrid) && isAdrift(d, original))) left.push_back(id);
        if (!hasMoved && !hasMovedWithGrid) continue;
        moved.emplace(id, original);
        db.store.Update(d);
        if (!hasMoved) continue;
        sets.insert(d.set);
        all().PostEvent(GR_E_REBUILD, 0, id, view.world, GR_O_DIMENSION);
    }
    // The turn comes before the signs are set and before the chains are mended, as both measure
    // along the direction of the chain.
    for (const int id : sets)  // what has lost a point runs as before
        if (std::ranges::none_of(orphans, [id](int dimension) { return all().GetDimensionSetOf(dimension) == id; })) slopes.Follow(id);
    for (const auto& [id, original] : moved)
        if (drDimension_s d; all().ReadRecord(id, d)) {
            signMoves(d, original);
            db.store.Update(d);
        }
    // The figures have to be written down before mendChain and the deletions below, since nothing
    // can be read from a set that is gone. Only chains of the user's are told, others give an
    // empty list.
    const auto figuresOf = [](int set) {  // that the user has put there
        std::vector<std::string> figures;
        for (const int id : isSetKept(set) ? all().GetMembers(set) : std::vector<int>())
            if (drDimension_s d; all().ReadRecord(id, d)) figures.push_back(all().FormatDimension(d, measuredBy(d)));
        return figures;
    };
    std::map<int, std::vector<std::string>> byHand;
    for (const int set : sets) byHand[set] = figuresOf(set);
    for (const int set : gone) byHand[set] = figuresOf(set);
    std::set<int> broken(gone.begin(), gone.end());
    for (const int id : orphans) broken.insert(all().GetDimensionSetOf(id));
    for (const int id : broken) rememberLost(id);
    // What mendChain has dealt with leaves the list of orphans, so that the figures it kept or
    // renewed aren't deleted after it. The orphans that remain belong to chains it couldn't handle
    // and go one by one.
    for (const int id : sets)
        if (db.store.Get<drDimensionSet_s>(id) && mendChain(id, lost))
            std::erase_if(orphans, [id](int dimension) { return all().GetDimensionSetOf(dimension) == id; });
    for (const std::vector<int>& ids : {orphans, gone})
        for (const int id : ids) all().DeleteObjectById(id);
    // Reported as lost only if the set itself has disappeared; one that has just closed a gap is
    // still there.
    for (const auto& [set, figures] : byHand)
        if (!figures.empty() && !db.store.Get<drDimensionSet_s>(set))
            std::ranges::copy(figures, std::back_inserter(lostIn(view).dimensions));
    // Comes last because the chains may have been given other points, and the distance counts from
    // the reference that they have now.
    for (const int id : sets) lines.Keep(id);
    keepLinkedInLine(sets);
    for (const int id : left)
        if (drDimension_s d; all().ReadRecord(id, d)) lostIn(view).adrift.push_back(all().FormatDimension(d, drToldLength(d)));
}

// A text stays where it is while what it points to moves a little on paper. It goes along before its leader line gets long, or runs on an
// extension line, where nobody sees it.
bool goesAlong(const ViewMap_c& map, const Vector_c& before, const Vector_c& now, Vector_c& position) {
    // The lengths are those on paper, so the rule is the same at each scale. With a line of 30 the
    // text stays until the line would get 40 long. It also goes along if the line slanted and
    // would now run almost level or upright, within 2 of either. If it did so before, that is no
    // reason to move. True means that the position was changed.
    constexpr double longer = 10, near = 2;
    const Vector_c was = map.ToPaper(before), is = map.ToPaper(now), at = map.ToPaper(position);
    const auto isSlanting = [&at](const Vector_c& tip) { return std::min(std::abs(tip.x - at.x), std::abs(tip.y - at.y)) > near; };
    const bool goesOnSlanting = isSlanting(is) || !isSlanting(was);
    if (goesOnSlanting && geometry::Distance(is, at) < geometry::Distance(was, at) + longer) return false;
    position = map.FromPaper(at + is - was);
    return true;
}

}  // namespace

void placeAnew(const std::vector<int>& marks, int world) {
    if (marks.empty()) return;
    Taken_s taken{takenIn(world, 0, DR_COVER_TEXT, false), {}};
    // Only marks outside the list are obstacles here. Those in it are about to move, so the places
    // they leave may be used again by the others.
    for (const int type : {GR_O_MARK, GR_O_WELD})
        for (const int id : all().GetObjectIds(type, world))
            if (!std::ranges::count(marks, id)) std::ranges::copy(textsOf(id), std::back_inserter(taken.texts));
    for (const int id : marks) placeFreely(id, taken);
}

namespace {

// Which of these marks have lines of dimensions or of these parts run over them
std::vector<int> crossedIn(const drView_s& view, const std::set<int>& marks, const std::vector<int>& objects) {
    PlanRoom_c lines(view, marks.empty() ? std::vector<int>() : objects);
    for (const int id : marks.empty() ? Ids_t() : all().GetObjectIds(GR_O_DIMENSION, view.world)) lines.AddPicture(id);
    std::vector<int> crossed;
    for (const int id : marks) {
        const auto* mark = state().current->store.Get<drMark_s>(id);
        // Shrinking the text by 0.5 lets a line touch its rim without making the mark move.
        const auto isFree = [&lines](const Rect_s& text) { return lines.IsFree(text.Grown(-0.5)); };
        if (mark && !mark->fixed && !std::ranges::all_of(textsOf(id), isFree)) crossed.push_back(id);
    }
    return crossed;
}

// Which of these marks have gone onto another one
std::vector<int> onOthers(const std::vector<int>& marks, int world) {
    // All texts are collected once, with the mark they belong to, so that a mark is not found to
    // lie on itself.
    std::vector<std::pair<int, Rect_s>> texts;
    for (const int type : {GR_O_MARK, GR_O_WELD, GR_O_TEXT})
        for (const int id : marks.empty() ? Ids_t() : all().GetObjectIds(type, world))
            for (const Rect_s& text : textsOf(id)) texts.emplace_back(id, text);
    std::vector<int> covered;
    for (const int id : marks) {
        const auto isOn = [&](const Rect_s& own) {
            return std::ranges::any_of(texts,
                                       [&](const auto& other) { return other.first != id && other.second.Touches(own.Grown(-0.5)); });
        };
        if (std::ranges::any_of(textsOf(id), isOn)) covered.push_back(id);
    }
    return covered;
}

// Or above it: the leader line would run into the text, at whose side it begins.
bool isBelowText(int mark, const ViewMap_c& map, const Vector_c& tip) {
    // The tip counts as above or below when it lies more than 1 inside the sides of a text.
    const double x = map.ToPaper(tip).x;
    return std::ranges::any_of(textsOf(mark), [x](const Rect_s& text) { return x > text.x0 + 1 && x < text.x1 - 1; });
}

// `own`: marks that the user has not placed; `objects`: what the view shows
void followParts(const drView_s& viewBefore, const drView_s& view, const std::set<int>& own, const std::vector<int>& objects,
                 const HandShapes_c& shapes) {
    DrawingDb_c& db = *state().current;
    const ViewMap_c map(view);
    bringBackLost(view);
    // Has to exist before moveGrids, which runs when the arguments of followDimensions are worked
    // out, and before the dimensions follow.
    const Slopes_c slopes(view);
    followWhatTheySurround(viewBefore, view);
    followDimensions(viewBefore, view, moveGrids(view.id, db.Properties()), slopes, shapes);  // lines of the grid take parts along
    followLevels(view);
    followNotes(viewBefore, view, shapes);
    // Marks of what is gone or no longer shown leave first, so that nothing below asks for their
    // text or place.
    for (const int id : all().GetObjectIds(GR_O_MARK, view.world))
        if (const int object = all().GetModelObject(id); object && !isShown(object, view)) all().DeleteObjectById(id);

    followSubjects(view);
    drSelection_t apart;  // they stood for several that are called differently by now
    for (const int id : all().GetObjectIds(GR_O_MARK, view.world)) {
        drMark_s mark;
        if (!all().ReadRecord(id, mark) || mark.merged.empty()) continue;
        const std::string text = markText(mark);
        const auto isOther = [&](int object) {
            drMark_s one = mark;
            one.model = object;
            const std::string other = markText(one);
            // A mark for several objects is read once more for each of them, as if it stood for
            // that one alone. Those that would be called differently are split, but only after the
            // loop, since this makes new marks.
            return other != text && other != withoutSize(object, mark.view, text);  // one of equal footings tells the size of all
        };
        if (std::ranges::any_of(mark.merged, isOther)) apart.push_back({.id = id, .type = GR_O_MARK});
    }
    if (!apart.empty()) all().SplitMarks(apart);

    // Marks: the end of the leader line follows, the text stays unless it stands right beside its part. In a plan it goes along: what ran
    // beside it, lines of the grid above all, has moved with the part.
    std::vector<int> left, moved;
    std::set<int> relabelled;  // what has become longer may have no room where it stands
    // By what is new or has grown; marks stand on slabs, and in the corners of braces
    const PlanRoom_c lines(view, view.part_id ? std::vector<int>() : objects);
    const auto isOn = [](const PlanRoom_c& taken, int id) {
        return !std::ranges::all_of(textsOf(id), [&taken](const Rect_s& text) { return taken.IsFree(text.Grown(-0.5)); });
    };
    PlanRoom_c grid(view, std::vector<int>());  // a part may have left its line
    for (const int id : view.part_id ? Ids_t() : all().GetObjectIds(GR_O_GRID_LINE, view.world)) grid.AddPicture(id);
    for (const int id : all().GetObjectIds(GR_O_MARK, view.world)) {
        drMark_s mark;
        if (!all().ReadRecord(id, mark)) continue;
        const auto now = markedPoint(mark, view);
        const std::string text = markText(mark);
        if (!mark.shown.empty() && text != mark.shown) {
            // A text that differs only in the size doesn't make the mark count as changed, though
            // the new text is stored all the same.
            if (withoutSize(mark.model, mark.view, text) != withoutSize(mark.model, mark.view, mark.shown)) mark.changed = true;
            if (!view.part_id && !hasHandPlace(id)) relabelled.insert(id);
        }
        const bool isOther = isPieceOther(id);
        if (isOther) mark.changed = true;
        if (text != mark.shown || isOther) {
            mark.shown = text;
            db.store.Update(mark);
        }
        notePiece(id);
        // The marked point hasn't moved, so neither does the text. One that stands right beside
        // its part in a plan is still placed anew if something new now runs through it. A mark for
        // several goes on even if its point seems to be the same.
        if (!now || (mark.merged.empty() && geometry::Distance(*now, mark.base.point) < 1e-6)) {
            if (mark.position == mark.beside && !mark.fixed && !view.part_id && isOn(lines, id)) left.push_back(id);
            continue;
        }
        // The 10 are on paper: at a scale of 20 the old tip has to lie more than 200 outside the
        // box. Such a mark follows its tip even if the user placed it, unless it is fixed.
        const bool wasBeyond = std::hypot(std::max({view.box.min.x - mark.base.point.x, mark.base.point.x - view.box.max.x, 0.0}),
                                          std::max({view.box.min.y - mark.base.point.y, mark.base.point.y - view.box.max.y, 0.0})) >
                               10 * view.scale;  // older drawings point to what they don't show
        const bool goesWithPart = !view.part_id && !mark.fixed && !(mark.position == mark.beside) && !hasHandPlace(id);
        const bool isOwnInSheet = view.part_id && own.contains(id) && !mark.fixed,
                   wasBelow = isOwnInSheet && isBelowText(id, map, mark.base.point);
        // Three cases: what stands beside its part is placed anew, a mark in a plan makes the same
        // way on paper as its part, and one in the view of a part moves only if goesAlong asks for
        // it. The last two need the old tip, so tieMark has to come after them.
        if (mark.position == mark.beside && !mark.fixed)
            left.push_back(id);
        else if (goesWithPart)
            mark.position = map.FromPaper(map.ToPaper(mark.position) + map.ToPaper(*now) - map.ToPaper(mark.base.point));
        else if ((own.contains(id) || wasBeyond) && !mark.fixed)
            goesAlong(map, mark.base.point, *now, mark.position);
        tieMark(mark, *now);
        if (isOwnInSheet && !wasBelow && isBelowText(id, map, *now) && !std::ranges::count(left, id)) left.push_back(id);
        // In a plan a text that has come onto a new part or a grid line is placed anew. The others
        // stay where they have gone, and onOthers looks whether they have landed on another text.
        if (goesWithPart) (isOn(lines, id) || isOn(grid, id) ? left : moved).push_back(id);
    }
    std::ranges::copy(onOthers(moved, view.world), std::back_inserter(left));
    // In the view of a part all marks that the user hasn't placed are tested against lines and
    // parts. In a plan only those with a new text are, so the layout there is disturbed as little
    // as possible.
    std::vector<int> inTheWay = crossedIn(view, view.part_id ? own : relabelled, view.part_id ? objects : std::vector<int>());
    std::ranges::copy(onOthers({relabelled.begin(), relabelled.end()}, view.world), std::back_inserter(inTheWay));
    for (const int id : inTheWay)
        if (!std::ranges::count(left, id)) left.push_back(id);
    placeAnew(left, view.world);
    // followWelds moves the tips, and goesAlong needs to know where they were.
    std::map<int, Vector_c> tips;  // of weld marks
    for (const int id : all().GetObjectIds(GR_O_WELD, view.world))
        if (const auto* mark = db.store.Get<drWeldMark_s>(id)) tips[id] = mark->base.point;
    followWelds(view);
    for (const auto& [id, before] : tips)
        if (drWeldMark_s mark;
            own.contains(id) && all().ReadRecord(id, mark) && !mark.fixed && goesAlong(map, before, mark.base.point, mark.position))
            all().WriteRecord(mark);
}

// What stands beside the parts stays there when a longer piece of the view is left out.
void keepOnPaper(const drView_s& before, const drView_s& now) {
    if (before.cuts_x == now.cuts_x && before.cuts_y == now.cuts_y) return;
    const ViewMap_c from(before), to(now);
    // The shift stays 0 on an axis where the start hasn't moved. If only the start has, the far
    // end is held: when it showed at 150 and now shows at 160, all that stands beside the parts
    // goes 10 further. If both ends have moved, the start is held.
    Vector_c by;  // where a part has grown at its start, its other end shows in the old place
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        const auto isMoved = [&](Vector_c drBox_s::*edge) { return std::abs((before.box.*edge).*axis - (now.box.*edge).*axis) > 1; };
        if (!isMoved(&drBox_s::min)) continue;
        const auto edge = isMoved(&drBox_s::max) ? &drBox_s::min : &drBox_s::max;
        by.*axis = to.ToPaper(now.box.*edge).*axis - from.ToPaper(before.box.*edge).*axis;
    }
    const Motion_s motion{[&](const Vector_c& p) { return to.FromPaper(from.ToPaper(p) + by); }, true};
    for (const int type : {GR_O_MARK, GR_O_TEXT, GR_O_WELD, GR_O_GRAPHIC_OBJECT})
        for (const int id : all().GetObjectIds(type, now.world)) {
            // What is tied to something, or drawn round it, moves with that in followParts and
            // would otherwise be moved twice.
            const bool followsItsThing = type == GR_O_TEXT ? isTied(id) : type == GR_O_GRAPHIC_OBJECT && surroundsSomething(id);
            if (!followsItsThing) moveObject(id, motion);
        }
}

// A mark of holes stands at one of the parts that have them. When that goes, it stays at another one.
void passMarksOfHoles(const drView_s& view, const std::function<bool(int)>& stays) {
    constexpr int ofBolts = 1;
    for (const int id : all().GetObjectIds(GR_O_MARK, view.world)) {
        drMark_s mark;
        const auto* part = all().ReadRecord(id, mark) ? state().current->store.Get<drPart_s>(mark.part) : nullptr;
        const auto* bolts = mark.kind == ofBolts ? model().Get<db_bolt_s>(mark.model) : nullptr;
        // The mark stays if it stands at the bolts themselves, or at a part that isn't going.
        // Otherwise the first part of the bolts that stays and is drawn here takes it.
        if (!part || !bolts || part->model == mark.model || stays(part->model)) continue;
        for (const int other : bolts->parts)
            if (drPart_s drawn; stays(other) && all().ReadPartRecord(other, view.world, drawn)) {
                mark.part = drawn.id;
                state().current->store.Update(mark);
                break;
            }
    }
}

// How deep the view is in which a section is marked tells how high the section is.
void followHeight(drView_s& section) {
    for (const int id : all().GetObjectIds(GR_O_SECTION_MARK)) {
        const auto* mark = state().current->store.Get<drSectionMark_s>(id);
        const drView_s* source = mark->made_view == section.id ? state().current->View(mark->view) : nullptr;
        if (!source) continue;
        // A depth in the source view becomes a place in the section: the start of the mark at that
        // depth is taken into the model and from there into the section's own coordinates. The
        // depth shows along x or y, whichever of the two differs more between both ends.
        const auto seen = [&](double depth) {
            const Vector_c p = geometry::TransformPoint(systemOf(source->system).toGlobal, {mark->start.x, mark->start.y, depth});
            return geometry::TransformPoint(systemOf(section.system).toLocal, p);
        };
        Vector_c a = seen(source->box.min.z), b = seen(source->box.max.z);
        const auto axis = std::abs(a.x - b.x) > std::abs(a.y - b.y) ? &Vector_c::x : &Vector_c::y;
        const double height = section.restriction.max.*axis - section.restriction.min.*axis;
        // A section that was higher than its source view is deep by more than 1 isn't cut down to
        // that depth; its height is worked out from what it cuts.
        if (height > std::abs(b.*axis - a.*axis) + 1) {  // it was made to show whole walls and posts
            const auto [low, high] = heightOfSection(*source, *mark, section.restriction.min.z, section.restriction.max.z);
            a = seen(low);
            b = seen(high);
        }
        std::tie(section.restriction.min.*axis, section.restriction.max.*axis) = std::minmax(a.*axis, b.*axis);
    }
}

// Made a little smaller, so that a text which only touches the border of the parts isn't taken to
// lie on them.
Rect_s placeOfParts(const drView_s& view) {
    const drBox_s box = ViewMap_c(view).PaperBox();
    return Rect_s{box.min.x, box.min.y, box.max.x, box.max.y}.Grown(-0.2);
}

std::vector<int> marksOver(const Rect_s& place, const std::set<int>& among) {
    std::vector<int> found;
    std::ranges::copy_if(among, std::back_inserter(found), [&place](int id) {
        return std::ranges::any_of(textsOf(id), [&place](const Rect_s& text) { return text.Touches(place); });
    });
    return found;
}

// Brings one view up to date: parts first, then its box, then what refers to the parts. The view
// comes as a copy, and `before` keeps it as it was, since the later steps compare the two. The new
// state is stored before marks and dimensions follow, as they are placed by its box and the
// lengths left out.
void showWanted(drView_s view, int drawingKind) {  // as followModel
    const Unfolded_c flat(view);
    DrawingDb_c& db = *state().current;
    const drView_s before = view;
    const HandShapes_c shapes(view.world);
    const bool isOfArea = followsArea(view);
    if (isOfArea) cutsOut(view) ? followHeight(view) : followRoof(view);
    if (isOfArea && !cutsOut(view)) followBases(view);
    if (isOfArea) view.box = view.restriction;
    std::map<int, int> shown;  // model object → part
    // Has the neighbours too, as they are drawn parts like the others; whether one is a neighbour
    // is read from its record.
    for (const int id : all().GetObjectIds(0, view.world))
        if (const auto* part = db.store.Get<drPart_s>(id)) shown[part->model] = id;
    leaveMerged(view.world, [](int object) { return !model().Find(object); });  // while its parts are still there

    std::vector<int> objects = shownIn(openedToCut(view), drawingKind);
    leaveOutTowers(objects, view);
    const std::vector<int> neighbours = neighboursOf(view, objects);
    const std::unordered_set<int> own(objects.begin(), objects.end()), beside(neighbours.begin(), neighbours.end());
    std::set<int> changed;  // neighbours that belong to the object now, and what has left it and stays beside it
    for (const auto& [object, id] : shown) {
        drPart_s part;
        // The same object stays in the view but changes its role, so its record is turned round
        // and not deleted and made again. Its settings are those of the other role from now on,
        // and its old marks go, except in a frozen drawing, which wouldn't get new ones.
        if (!all().ReadRecord(id, part) || !(part.neighbour ? own : beside).contains(object)) continue;
        part.neighbour = !part.neighbour;
        part.flags &= ~static_cast<uint32_t>(DR_PART_SHOWN_AS_CAST_UNIT);
        takeSettings(part, view);
        db.store.Update(part);
        changed.insert(object);
    }
    if (!changed.empty() && !(lockOf(db.drawing) & LOCK_FROZEN)) deleteMarksOf(changed, view.id);
    std::vector<int> missing;
    std::ranges::copy_if(objects, std::back_inserter(missing), [&shown](int object) { return !shown.contains(object); });
    leaveOutSpecks(view, missing);
    for (const int object : missing) {
        drPart_s part = partIn(view, object);
        db.Insert(part);
    }
    for (const int object : neighbours)
        if (!shown.contains(object)) {
            drPart_s part = partIn(view, object, true);
            db.Insert(part);
        }
    // Stands between putting in the new parts and deleting the old ones: a mark can only be passed
    // on while the record of its old part is there, and the part that takes it may be new.
    passMarksOfHoles(view, [&](int object) { return own.contains(object) || beside.contains(object); });
    for (const auto& [object, part] : shown)
        if (!model().Find(object)) all().DeleteObjectById(part);
    leaveMerged(view.world, [&](int object) { return shown.contains(object) && !own.contains(object) && !beside.contains(object); });
    for (const auto& [object, part] : shown) {  // left the assembly or the box, or passes the filter no more
        const auto* old = model().Find(object) ? db.store.Get<drPart_s>(part) : nullptr;
        // Asks by the role that the part has now, which may just have been turned round above.
        // Joints are left out of this test, and what the model no longer has was deleted in the
        // loop before.
        if (old && old->kind != GR_K_JOINT && !(old->neighbour ? beside : own).contains(object)) all().DeleteObjectById(part);
    }
    const std::set<int> places = ownPlaces(view.id);
    // Marks that stood clear of the parts until now. After all has followed, those of them that
    // the parts have grown over are placed anew; marks that stood on the parts before may stay
    // there.
    std::set<int> beyondParts = view.part_id && !cutsOut(view) ? places : std::set<int>();
    for (const int id : marksOver(placeOfParts(before), beyondParts)) beyondParts.erase(id);
    // With nothing left to show there is no size to take, so the view keeps the one it had.
    if (isOfArea && objects.empty()) {
        view.box = before.box;
    } else if (isOfArea) {
        limitBox(view, objects);
        for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
            if (cutsOut(view)) {
                view.box.min.*axis -= view.np_extrema_size;
                view.box.max.*axis += view.np_extrema_size;
            }
            double &low = view.box.min.*axis, &high = view.box.max.*axis;  // who moves a little away from a grid line is measured from it
            // The border may go inwards only by gridReach or more. If less than that is missing,
            // it stays, so that what has moved a little from its grid line keeps that line in the
            // view.
            if (const double was = before.box.min.*axis; was < low && low - was < gridReach) low = was;
            if (const double was = before.box.max.*axis; was > high && was - high < gridReach) high = was;
        }
        view.display_box = view.box;
    }
    followSections(before, view);
    if (view.view_type != GR_V_GRABBED) {
        if (view.part_id) fitToParts(view, before, objects, [&shown](int object) { return shown.contains(object); });
        if (view.part_id && !(view.placement & DR_VIEW_OWN_SIZE)) fitSection(view, objects, view.np_extrema_size);
        shorten(view, withNeighbours(view, objects));
        // Stored only if something differs, and before keepOnPaper and followParts, which read or
        // work from the new borders and cuts.
        if (!(before.box == view.box && before.restriction == view.restriction) || before.cuts_x != view.cuts_x ||
            before.cuts_y != view.cuts_y) {
            db.store.Update(view);
            keepOnPaper(before, view);
        }
    }
    followParts(before, view, places, objects, shapes);
    placeAnew(marksOver(placeOfParts(view), beyondParts), view.world);  // the parts have grown over them
    noteOwnPlaces(view.id, places);
    all().PostEvent(GR_E_VIEW_CONTENT, 0, view.id, view.world, GR_O_DRAWING_VIEWS);
}

}  // namespace

// Applies to the part and its rebars, and only where they are drawn as neighbours. The flag may be
// flipped because the test before has found that it is the other way round. Marks of what has
// changed are deleted. False means that no view had anything to change, and then neither marks nor
// sheets are touched.
bool SetAdditional(int part, bool on) {
    std::set<int> objects{part};
    for (const int bars : state().modelLibrary->GetRebars(part)) objects.insert(bars);
    bool isChanged = false;
    for (const int viewId : all().GetViews()) {
        const int world = state().current->ViewById(viewId)->world;
        std::set<int> changed;
        for (const int object : objects)
            if (drPart_s drawn; all().ReadPartRecord(object, world, drawn) && drawn.neighbour && isAdditional(drawn) != on) {
                drawn.flags ^= DR_PART_SHOWN_AS_CAST_UNIT;
                takeSettings(drawn, *state().current->ViewById(viewId));
                all().WriteRecord(drawn);
                changed.insert(object);
            }
        if (changed.empty()) continue;
        isChanged = true;
        deleteMarksOf(changed, viewId);
    }
    if (!isChanged) return false;
    for (const int view : all().GetViews()) markView(view, true);
    for (const int sheet : all().GetObjectIds(GR_O_SHEET)) all().PostEvent(GR_E_PROPERTIES, 0, sheet, 0, GR_O_SHEET);  // its tables
    return true;
}

void followModel() {
    DrawingDb_c& db = *state().current;
    const drDrawing_s d = db.Properties();
    anchorViews(db);
    const LinesAcross_c lines;
    for (const int id : all().GetViews()) {
        lines.Keep(id);
        // The view is fetched again before each step, since the one before may have replaced its
        // record. The parts shown are noted before showWanted, so that tellCutOff can compare.
        if (const drView_s* view = db.ViewById(id)) keepBesideDoors(*view);
        if (const drView_s* view = db.ViewById(id)) keepStirrupsInSight(*view);
        const drView_s* view = db.ViewById(id);
        if (!view) continue;
        const std::set<int> before = partsShownIn(*view);
        showWanted(*view, d.kind);
        tellCutOff(*db.ViewById(id), before);
    }
    all().DispatchEvents();
}

bool wantsOtherNeighbours(const drParts_s& a, const drParts_s& b) {
    return a.np_which != b.np_which || a.np_collect_by != b.np_collect_by || a.np_use_skew != b.np_use_skew ||
           a.np_use_bolts != b.np_use_bolts || a.extension != b.extension;
}

void freeCoveredMarks(int world) {
    for (const int type : {GR_O_MARK, GR_O_WELD})
        for (const int id : all().GetObjectIds(type, world)) {
            // Collected anew for each mark, so that one which has just moved counts at its new
            // place for those that follow.
            Taken_s taken{takenIn(world, id), {}};
            const auto isCovered = [&](const Rect_s& own) {
                return std::ranges::any_of(taken.texts, [&](const Rect_s& other) { return other.Touches(own.Grown(-0.5)); });
            };
            if (std::ranges::any_of(textsOf(id), isCovered)) placeFreely(id, taken);
        }
}

namespace {

// Right beside their parts they stand where no line ran before.
void freeMarksFromLines(const drView_s& view, const std::vector<int>& dimensions) {
    if (dimensions.empty()) return;
    PlanRoom_c lines(view, std::vector<int>());
    for (const int id : dimensions) lines.AddPicture(id);
    std::vector<int> crossed;
    for (const int id : all().GetObjectIds(GR_O_MARK, view.world)) {
        const auto* mark = state().current->store.Get<drMark_s>(id);
        const auto isFree = [&lines](const Rect_s& text) { return lines.IsFree(text.Grown(-0.5)); };
        // Only marks whose position is the one beside their part are looked at. The others have a
        // leader line and were placed with the lines in mind, or by hand.
        if (mark && mark->position == mark->beside && !mark->fixed && !std::ranges::all_of(textsOf(id), isFree)) crossed.push_back(id);
    }
    placeAnew(crossed, view.world);
}

// Dimension lines have made room for each other, or got a new figure.
void freeMarksFromFigures(const drView_s& view) {
    std::vector<Rect_s> figures;
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world)) std::ranges::copy(textsOf(id), std::back_inserter(figures));
    std::vector<int> covered;
    // The marks here are those that the user hasn't placed; only figures count as obstacles, not
    // the lines that carry them.
    for (const int id : freeMarks(view)) {
        const auto isOnFigure = [&figures](const Rect_s& own) {
            return std::ranges::any_of(figures, [&own](const Rect_s& figure) { return figure.Touches(own.Grown(-0.5)); });
        };
        if (std::ranges::any_of(textsOf(id), isOnFigure)) covered.push_back(id);
    }
    placeAnew(covered, view.world);
}

// Signs at what is dimensioned where nothing was before, and at figures that have changed; those that were there stay.
void takeClouds(const drView_s& view, const std::vector<drDimension_s>& before) {
    constexpr double same = 0.01;
    const auto endsAt = [](const drDimension_s& d, int object, int word) {
        for (size_t i = 0; i < std::min(d.objects.size(), d.bases.size()); ++i)
            if (d.objects[i] == object && d.bases[i].word == word) return true;
        return false;
    };
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world)) {
        drDimension_s d;
        // The id decides: a dimension that was there before keeps the signs that signMoves gave
        // it, and only those made since are looked at.
        const bool isNew = all().ReadRecord(id, d) && std::ranges::none_of(before, [id](const drDimension_s& old) { return old.id == id; });
        if (!isNew || d.points.empty() || d.objects.size() < d.points.size() || d.bases.size() < d.points.size()) continue;
        const size_t last = d.points.size() - 1;
        const auto isLike = [&](const drDimension_s& old) {
            return old.main_type == d.main_type && geometry::Distance(old.direction, d.direction) < same;
        };
        const auto areLevel = [&](const Vector_c& a, const Vector_c& b) {
            return std::abs(geometry::Dot(a - b, {d.direction.y, -d.direction.x, 0})) < 0.5;
        };
        const bool isStraight = d.main_type <= 2;
        bool isKnown = false, isTold = false;
        std::vector<Vector_c> ends;
        for (const drDimension_s& old : before | std::views::filter(isLike)) {
            const bool endsHere = endsAt(old, d.objects[last], d.bases[last].word);
            isKnown |= endsHere;
            // Told means that an old one in the same direction ended at the same feature with the
            // same figure, or had all its points at the same levels. Then nothing new is said,
            // whatever the new one's id is.
            isTold |= (endsHere && !tellOther(d, old)) || (isStraight && std::ranges::equal(d.points, old.points, areLevel));
            if (isStraight) ends.insert(ends.end(), old.points.begin(), old.points.end());
        }
        if (isStraight && ends.empty())  // the first chain on this side: the other one has told what was there
            for (const drDimension_s& old : before)
                if (old.main_type == d.main_type && geometry::Distance(old.direction, -d.direction) < same)
                    ends.insert(ends.end(), old.points.begin(), old.points.end());
        // With old points at 0, 1000 and 3000 and new ones at 0, 1000, 1800 and 3000, only 1800 is
        // new: the figures on both sides of it get a sign there, and the one from 0 to 1000 gets
        // none. If there was nothing to compare with, no end counts as new.
        const auto isNewEnd = [&](const Vector_c& p) {
            return !ends.empty() && std::ranges::none_of(ends, [&](const Vector_c& end) { return areLevel(p, end); });
        };
        if (!isTold) std::ranges::copy_if(d.points, std::back_inserter(d.clouds), isNewEnd);
        // No end is new, but the figure at a known one has changed, so its last point is signed.
        if (!isTold && isKnown && d.clouds.empty()) d.clouds.push_back(d.points[last]);
        const auto isSigned = [&](const Vector_c& p) {  // as the same figure was before, maybe on the other side
            // Signs of the lines that were replaced are carried over. For straight ones the same
            // levels are enough, in either order and on either side, as the line may have changed
            // sides.
            return std::ranges::any_of(before, [&](const drDimension_s& old) {
                const bool isParallel =
                    old.main_type == d.main_type && geometry::Length(geometry::Cross(old.direction, d.direction)) < same;
                const bool isSame = !isStraight || (isParallel && std::ranges::is_permutation(d.points, old.points, areLevel));
                return isSame && std::ranges::any_of(old.clouds, [&](const Vector_c& cloud) {
                           return isStraight ? areLevel(cloud, p) : geometry::Distance(cloud, p) < same;
                       });
            });
        };
        for (const Vector_c& p : d.points)
            if (isSigned(p) && !std::ranges::count(d.clouds, p)) d.clouds.push_back(p);
        if (!d.clouds.empty()) state().current->store.Update(d);
    }
}

// As a new drawing would be dimensioned, if that is better.
bool dimensionAnew(const drView_s& view, const drDrawing_s& d, const std::vector<drDimension_s>& before,
                   const std::function<bool()>& isBetter) {
    // The free marks are taken down before anything is deleted. Chains that the user keeps stay,
    // the rest is made anew. Both happen under the save point: if isBetter, which looks at the new
    // lines while they are in place, says no, leaving without Keep brings the old ones back.
    const std::set<int> own = freeMarks(view);
    model::store::SavePoint_c followed(state().current->store.Journal());
    for (const int id : all().GetObjectIds(GR_O_DIM_SET, view.world))
        if (!isSetKept(id)) all().DeleteObjectById(id);
    // If no mark was placed by the user, the dimensions can be laid out as before the marks were
    // there, since all marks are placed again afterwards.
    dimensionView(view.id, d, own == marksIn(view.id) ? DIMENSION_BEFORE_MARKS : DIMENSION_ALL);
    if (!isBetter()) return false;
    followed.Keep();
    takeClouds(view, before);
    placeMarksAnew(view, view, own);
    return true;
}

// Lines that nobody has touched tell what those of a new drawing would. They stay where they are if they do so already.
bool dimensionAnewIfOther(const drView_s& view, const drDrawing_s& d, const std::vector<drDimension_s>& before) {
    const Told_t told = whatDimensionsTell(view.world);
    return dimensionAnew(view, d, before, [&] { return !tellSame(whatDimensionsTell(view.world), told); });
}

std::vector<drDimension_s> dimensionsIn(int world) {
    std::vector<drDimension_s> dimensions;
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, world))
        if (drDimension_s d; all().ReadRecord(id, d)) dimensions.push_back(d);
    return dimensions;
}

// Each figure is compared with those before it, so a pair counts once: three figures in one place
// give 0 + 1 + 2 = 3. freeFigures needs only to know whether this number goes down.
size_t figuresOnOthers(int world) {
    std::vector<Rect_s> figures;
    size_t covered = 0;
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, world))
        for (const Rect_s& figure : textsOf(id)) {
            const Rect_s own = figure.Grown(-0.5);
            covered += size_t(std::ranges::count_if(figures, [&own](const Rect_s& other) { return other.Touches(own); }));
            figures.push_back(figure);
        }
    return covered;
}

using OwnDimensions_t = std::map<int, std::vector<drDimension_s>>;  // by views whose lines nobody has touched
OwnDimensions_t ownDimensions() {
    OwnDimensions_t own;
    for (const int view : viewsDimensionedByProgram()) own[view] = dimensionsIn(all().GetWorldOfView(view));
    return own;
}

// Lines that have followed their parts keep their distance on the paper. Longer figures, or another scale, may need others.
bool freeFigures(const drDrawing_s& d, const OwnDimensions_t& own) {
    if (isTurnedOff("QZ_INTELLIGENT_UPDATE_ADD_DIMENSIONS")) return false;
    bool isChanged = false;
    for (const auto& [id, before] : own) {
        const drView_s* const found = state().current->ViewById(id);
        const size_t covered = found && found->part_id ? figuresOnOthers(found->world) : 0;
        if (!covered) continue;
        // A copy, as the record in the store may be replaced while the view is dimensioned anew.
        // The new lines are taken only if fewer figures lie on each other than before; an equal
        // number leaves the old ones.
        const drView_s view = *found;
        const Unfolded_c flat(view);
        isChanged |= dimensionAnew(view, d, dimensionsIn(view.world), [&] { return figuresOnOthers(view.world) < covered; });
    }
    return isChanged;
}

void noteUntouched(const OwnDimensions_t& own, const std::vector<int>& viewsBefore) {  // and new views
    std::vector<int> untouched = all().GetViews();
    // Leaves out only views that were there before and had been changed by hand; what is new
    // counts as untouched.
    std::erase_if(untouched, [&](int view) { return !own.contains(view) && std::ranges::count(viewsBefore, view); });
    noteDimensioned(untouched);
}

// The large views of anchor plans are dimensioned anew when their bases change: what tells another figure there gets its sign, and what had
// one keeps it.
using BaseDimensions_t = std::map<int, std::vector<drDimension_s>>;  // by views
BaseDimensions_t dimensionsOfBases() {
    BaseDimensions_t bases;
    for (const int view : all().GetViews())
        for (const int id : state().current->ViewById(view)->view_type == GR_V_BOLT
                                ? all().GetObjectIds(GR_O_DIMENSION, all().GetWorldOfView(view))
                                : Ids_t())
            if (drDimension_s d; all().ReadRecord(id, d)) bases[view].push_back(d);
    return bases;
}
void signChangedBases(const BaseDimensions_t& before, const std::vector<int>& changed) {
    std::vector<drDimension_s> ofAll;  // a base that is no longer like others has a view of its own now
    for (const auto& [view, dimensions] : before) ofAll.insert(ofAll.end(), dimensions.begin(), dimensions.end());
    for (const int view : ofAll.empty() ? std::vector<int>() : changed) {
        const auto known = before.find(view);
        // A view that wasn't there before has no old dimensions of its own, so it is compared with
        // those of all bases together.
        std::vector<drDimension_s> left = known == before.end() ? ofAll : known->second;
        for (const int id : all().GetObjectIds(GR_O_DIMENSION, all().GetWorldOfView(view))) {
            drDimension_s d;
            if (!all().ReadRecord(id, d) || d.points.empty()) continue;
            const auto same = std::ranges::find_if(
                left, [&d](const drDimension_s& old) { return geometry::Dot(old.direction, d.direction) > 0.999 && !tellOther(old, d); });
            const bool isSigned = same == left.end() || !same->clouds.empty();
            // An old dimension answers for one new one only. If there were three figures of 100
            // and now there are four, the fourth finds no partner and is signed.
            if (same != left.end()) left.erase(same);
            if (!isSigned) continue;
            // The sign goes to the ends that are tied to an object; if there is none, to the last
            // point.
            for (size_t i = 0; i < std::min(d.points.size(), d.objects.size()); ++i)
                if (d.objects[i]) d.clouds.push_back(d.points[i]);
            if (d.clouds.empty()) d.clouds.push_back(d.points.back());
            state().current->store.Update(d);
        }
    }
}

void dimensionWhatIsNew(const drView_s& view, const drDrawing_s& d, const OwnDimensions_t& before) {
    // If nobody has touched the lines, they are replaced as soon as a new drawing would tell
    // something else. In the other case, or if they tell the same, only what is new gets
    // dimensions and the rest stays.
    const auto own = before.find(view.id);
    if (own == before.end() || !dimensionAnewIfOther(view, d, own->second)) dimensionView(view.id, d, DIMENSION_NEW);
}

// The same of a plan or an elevation
void dimensionPlan(const drView_s& view, const drDrawing_s& d, const OwnDimensions_t& before) {
    dimensionGroups(view.id, d);
    const auto own = before.find(view.id);
    if (own == before.end() || own->second.empty() || view.view_type != GR_V_MODEL) return;
    // What is told now is the measure, with the new groups already in it. If dimensioning anew
    // tells the same, leaving without Keep takes it back and the lines stay where they are.
    const Told_t told = whatDimensionsTell(view.world);
    model::store::SavePoint_c followed(state().current->store.Journal());
    dimensionGroupsAnew(view.id, d);
    if (tellSame(whatDimensionsTell(view.world), told)) return;
    followed.Keep();
    takeClouds(view, own->second);
}

void tellNew(int viewId, const drDrawing_s& d, const OwnDimensions_t& dimensionsBefore) {
    const drView_s view = *state().current->ViewById(viewId);
    const Unfolded_c flat(view);
    // Both have to be read before any mark is made or moved: at the end they show which marks were
    // the user's.
    const std::set<int> own = ownPlaces(viewId), known = marksIn(viewId);
    const std::vector<int> before = all().GetObjectIds(GR_O_DIMENSION, view.world);
    const std::unordered_set<int> measured(before.begin(), before.end());
    followGrids(viewId, d);
    if (view.view_type != GR_V_BOLT && !isTurnedOff("QZ_INTELLIGENT_UPDATE_ADD_DIMENSIONS"))
        view.part_id ? dimensionWhatIsNew(view, d, dimensionsBefore) : dimensionPlan(view, d, dimensionsBefore);
    keepChainsApart(viewId);
    markView(viewId, true);
    if (!view.part_id) {
        std::vector<int> added = all().GetObjectIds(GR_O_DIMENSION, view.world);
        // In a plan only lines that are new can have come over marks that stood well, so the
        // others aren't tested.
        std::erase_if(added, [&measured](int id) { return measured.contains(id); });
        freeMarksFromLines(view, added);
        freeMarksFromFigures(view);
        return;
    }
    freeCoveredMarks(view.world);
    std::set<int> now = marksIn(viewId);
    // Marks that were there and weren't the program's are the user's, and are taken out. What is
    // left, old ones of the program's and new ones, is noted with its place, so that the next
    // update knows what it may move.
    std::erase_if(now, [&](int id) { return known.contains(id) && !own.contains(id); });
    noteOwnPlaces(viewId, now);
}

// Views in which nothing is left go with the marks that lead to them, where the firm wants that. One stays.
void dropEmptyViews(const drDrawing_s& d) {
    if (!isTurnedOff(d.kind == KIND_GENERAL ? "QZ_INTELLIGENCE_DO_NOT_REMOVE_OBSOLETE_VIEWS_IN_GA"
                                            : "QZ_INTELLIGENCE_DO_NOT_REMOVE_OBSOLETE_VIEWS"))
        return;
    for (const int id : all().GetViews()) {
        const int world = all().GetWorldOfView(id);
        const auto isEmpty = [world](int type) { return all().GetObjectIds(type, world).empty(); };
        // Counted anew for each view, since the loop deletes some. That is how the last one stays
        // even if it is empty.
        if (all().GetViews().size() < 2 ||
            !std::ranges::all_of(std::array{GR_O_DRAWING_PART, GR_O_TEXT, GR_O_GRAPHIC_OBJECT, GR_O_PLUGIN}, isEmpty))
            continue;
        deleteCutView(id);
    }
}

// Views that have grown beyond the sheet come back onto it, over whatever makes way for them.
void bringBack(const Arrangement_s& before) {
    const drSheet_s sheet = sheetOf(*state().current);
    const Rect_s paper{0, 0, sheet.width, sheet.height}, room = roomOn(sheet, marginsOf(sheet));
    for (const auto& [id, place] : arrangementOfViews().places) {
        const drView_s view = *state().current->ViewById(id);
        const auto was = before.places.find(id);
        // Only views that were wholly on the paper before and now aren't come back. One that the
        // user had put over the edge stays there, as does one larger than the room; for that one
        // the bounds of the clamp below would be the wrong way round.
        if (view.fixed || (view.placement & DR_VIEW_KEEPS_PLACE) || was == before.places.end() || !paper.Holds(was->second) ||
            paper.Holds(place) || place.Width() > room.Width() || place.Height() > room.Height())
            continue;
        grclaView_c handle;
        handle.Fields().Assign(view);
        // With room from 10 to 831, a view 200 wide at 700 may start at 631 at most, so it goes 69
        // to the left. One that starts within the bounds isn't moved on that axis.
        handle.Fields().origin += Vector_c{std::clamp(place.x0, room.x0, room.x1 - place.Width()) - place.x0,
                                           std::clamp(place.y0, room.y0, room.y1 - place.Height()) - place.y0, 0};
        handle.Modify();
        drView_s placed = *state().current->ViewById(id);
        // Written back after Modify, so that the view has the same placement bits as before and
        // doesn't pass for one placed by hand.
        placed.placement = view.placement;
        state().current->store.Update(placed);
    }
}

// Only what is in the way of a view that has grown goes elsewhere, the latest views first: users lay out their plans themselves.
bool makeWay(const drDrawing_s& d, bool resize, const Arrangement_s& before) {
    bringBack(before);
    const std::vector<int> views = all().GetViews();
    for (const int id : views | std::views::reverse) {
        const drView_s view = *state().current->ViewById(id);
        if (view.fixed || (view.placement & DR_VIEW_KEEPS_PLACE)) continue;
        // Arranged by itself first without a change of the sheet, and with one only if that gave
        // no room and the caller allows it.
        if (!haveRoomAsBefore(before, id)) arrangeViews(d, false, id);
        if (resize && !haveRoomAsBefore(before, id)) arrangeViews(d, true, id);
    }
    return haveRoomAsBefore(before);
}

bool makeWayOnSheet(const drDrawing_s& d, const Arrangement_s& before) {
    // A try: if the views don't all get room, what was moved is taken back, and the next way in
    // makeRoomInPlan starts from the old layout.
    model::store::SavePoint_c start(state().current->store.Journal());
    const bool hasRoom = makeWay(d, false, before);
    if (hasRoom) start.Keep();
    return hasRoom;
}

void makeRoomInPlan(const drDrawing_s& d, const Arrangement_s& before) {
    drDrawing_s atThisScale = d;  // on a larger sheet the marks stay where they are
    atThisScale.layout.autoscale = 0;
    // From the mildest to the strongest: keep the layout on this sheet, move only what is in the
    // way, keep the layout on another sheet, do both, then arrange all views. The next one is
    // tried only if the one before gave no room. The scale may change only in the very last step.
    const bool isKept =
        keepArrangement(atThisScale, false, before) || makeWayOnSheet(atThisScale, before) || keepArrangement(atThisScale, true, before);
    if (!isKept) makeWay(atThisScale, true, before);
    if (!haveRoomAsBefore(before)) arrangeViews(atThisScale, true);
    if (!haveRoomAsBefore(before)) arrangeViews(d, true);
}

// Beside what the user has placed, as long as there is room
void placeBases(const drDrawing_s& d, const std::vector<int>& bases) {
    // An origin of zero means that the view has no place yet.
    const auto isPlaced = [](int view) { return !(state().current->ViewById(view)->origin == Vector_c()) && viewsHaveRoom(view); };
    for (const int id : bases)
        if (!isPlaced(id)) arrangeViews(d, false, id);
    if (std::ranges::all_of(bases, isPlaced)) return;
    Arrangement_s others = arrangementOfViews();
    // Bases without a place are taken out of the arrangement, as there is nothing of theirs to
    // keep.
    std::erase_if(others.places, [&](const auto& view) { return std::ranges::count(bases, view.first) && !isPlaced(view.first); });
    if (!keepArrangement(d, true, others)) arrangeViews(d, true);
}

void followName(DrawingDb_c& db) {
    drDrawing_s d = db.Properties();
    // A name that isn't the one made from the object was given by the user and stays.
    if (!model().Find(d.object) || !isNamedAfterObject(model(), db.drawing, d.name)) return;
    d.name = nameOfObject(model(), d.object);
    db.store.Update(d);
}

std::set<int> partsShown() {
    std::set<int> parts;
    for (const int id : all().GetViews()) parts.merge(partsShownIn(*state().current->ViewById(id)));
    return parts;
}

// Kept beyond the update for whoever asks afterwards: ScaleWatch_c writes it when an update ends,
// TakeOtherScale hands it out once and empties it.
std::optional<OtherScale_s>& otherScale() {
    static std::optional<OtherScale_s> scale;
    return scale;
}

class ScaleWatch_c {  // of the first view that stays
public:
    // Works in the destructor so that both ways out of update are covered, the early one of a
    // frozen drawing too. A change of up to a thousandth doesn't count: from 20 to 20.01 is the
    // same scale.
    ~ScaleWatch_c() {
        const drView_s* const view = state().current->ViewById(first);
        const bool isOther = view && std::abs(view->scale - before) > 0.001 * before;
        otherScale() = isOther ? std::optional(OtherScale_s{before, view->scale}) : std::nullopt;
    }

private:
    // Has to stand before `before`, which is initialised from it.
    const int first = all().GetViews().empty() ? 0 : all().GetViews().front();
    const double before = first ? state().current->ViewById(first)->scale : 0;
};

// What is new gets its views, dimensions and marks. A frozen drawing keeps those that it has, and they follow the model, too.
void update() {
    DrawingDb_c& db = *state().current;
    db.store.Journal().Commit();
    countUpdate(db);
    // These objects and lists hold the state from before, and must be made before the grids and
    // the model are followed: room, notes, signs and names are all judged by comparing with them
    // later.
    const ScaleWatch_c scale;
    const Arrangement_s before = arrangementOfViews();
    const NotesOnSheet_c notes;
    const std::vector<int> viewsBefore = all().GetViews();
    const OwnDimensions_t dimensions = ownDimensions();
    const BaseDimensions_t dimensionsBefore = dimensionsOfBases();
    const BesideBases_c besideBases;
    const ViewNames_t names = namesOfModelViews();
    const std::set<int> shownBefore = partsShown();
    // Grids come before the parts, because followModel moves dimensions and marks with them.
    followGridPlanes();
    followGridEnds();
    followModel();
    followSourceNames(db);
    followName(db);  // it may show another one of equal parts now
    followLevelNames();
    nameAfterViews(names);
    const drDrawing_s d = db.Properties();
    const auto followAnchors = [&] {
        const std::vector<int> bases = d.views.IsAnchorPlanDrawing ? followBases(d) : std::vector<int>();
        signChangedBases(dimensionsBefore, bases);
        besideBases.Follow();
        return bases;
    };
    // A frozen drawing leaves here: it gets no new views, dimensions or marks, and no views are
    // dropped. What it has was followed above; parts that have come in without marks are noted.
    if (lockOf(db.drawing) & LOCK_FROZEN) {
        if (!std::ranges::includes(shownBefore, partsShown())) noteBareParts(db.drawing, true);
        placeBases(d, followAnchors());
        for (const int id : all().GetViews()) keepChainsApart(id);
        for (const int id : all().GetViews()) signPlaces(*db.ViewById(id), shownBefore);
        db.store.Journal().Commit();
        return;
    }
    noteBareParts(db.drawing, false);
    // Empty views go before missing ones are added, and both before room is made, so that space is
    // sought only for views that stay.
    dropEmptyViews(d);
    bool moreViews = !addMissingViews(d).empty();
    nameEndViews(d);
    const std::vector<int> bases = followAnchors();
    for (const int id : all().GetViews()) tellNew(id, d, dimensions);
    moreViews |= !addSinglePartViews(d).empty();
    // Drawings of an object may be laid out anew. In a plan the user's layout counts, so there
    // room is made only if some view has lost it.
    if (d.object)
        makeRoom(d, before, moreViews);
    else if (!haveRoomAsBefore(before))
        makeRoomInPlan(d, before);
    // New lines can make views larger, so room is looked for once more.
    if (freeFigures(d, dimensions)) makeRoom(d, before, false);
    placeBases(d, bases);
    makeRoomForTables(d);
    notes.Follow();
    for (const int id : all().GetViews()) signPlaces(*db.ViewById(id), shownBefore);
    // Plugins run when dimensions, views and sheet are settled, and before the views are noted as
    // untouched and the journal is closed.
    for (const int id : all().GetObjectIds(GR_O_PLUGIN)) all().PostEvent(GR_E_RUN_PLUGIN, 0, id, all().GetViewOfObject(id), GR_O_PLUGIN);
    all().DispatchEvents();
    noteUntouched(dimensions, viewsBefore);
    db.store.Journal().Commit();
}

bool updateWhole() {  // false: the user has cancelled it, and the drawing is as it was
    DrawingDb_c& db = *state().current;
    computeCutShort(db);  // what was cancelled before says nothing about this
    const bool wasSaved = !db.store.HasUnsavedChanges();
    db.store.Journal().Commit();
    {
        // Leaving this block without Keep undoes the whole update. The lines are computed inside
        // it, since the user can cancel there too, and a drawing with half of its lines mustn't be
        // kept.
        model::store::SavePoint_c start(db.store.Journal());
        update();
        for (const int id : state().settings.createSnapshot ? all().GetViews() : std::vector<int>())  // which takes them
            if (!areLinesCutShort(db)) computeLines(*db.ViewById(id));
        if (!areLinesCutShort(db)) {
            start.Keep();
            return true;
        }
    }
    // Taking the changes back counts as a change itself, so a drawing that was saved before is
    // marked so again; otherwise it would ask to be saved though it is the same.
    if (wasSaved) db.store.MarkSaved();
    return false;
}

DrawingDb_c* openOne(int drawing) {
    const auto open = std::ranges::find_if(state().open, [drawing](const auto& db) { return db->drawing == drawing; });
    return open == state().open.end() ? nullptr : open->get();
}

void leaveSnapshot(int drawing) {
    if (DrawingDb_c* db = openOne(drawing); db && state().settings.createSnapshot) writeSnapshot(*db, all().GetSnapshotName(drawing));
}

// In the editor, and not saved yet: whether that shall be stored, and the update with it, is for the user to say.
bool isBeingEdited(int drawing) { return state().editor && state().editor->drawing == drawing && all().HasUnsavedChanges(); }

bool noteUpdated(int drawing) {
    leaveSnapshot(drawing);
    countForAutosave();
    // An issued drawing keeps that state and is marked as changed after it.
    return changeEntryQuietly(drawing, [&](db_drawing_c_tag& entry) {
        if (entry.issue & STATUS_ISSUED) entry.issue |= STATUS_CHANGED_AFTER_ISSUE;
        setChange(entry, CHANGE_UPDATED);
        today(entry.modified);
        if (DrawingDb_c* db = openOne(drawing)) noteShown(*db);
    });
}

}  // namespace

std::optional<OtherScale_s> TakeOtherScale() { return std::exchange(otherScale(), {}); }

bool IsOfLostMark(int drawing) {
    const auto* const entry = model().Get<db_drawing_c_tag>(drawing);
    return entry && isSuperfluous(*entry);
}

bool HasItsObject(int drawing) {
    db_drawing_c_tag entry;
    // A drawing without an object, such as a plan, passes as long as its entry is there and not
    // all of it was deleted.
    return all().ReadDrawingEntry(drawing, entry) && changeSince(entry) != CHANGE_ALL_DELETED && !isSuperfluous(entry) &&
           (!entry.object || model().Find(entry.object));
}

namespace {

std::vector<Vector_c> signedPlaces(int world) {
    std::vector<Vector_c> places;
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, world))
        if (const auto* d = state().current->store.Get<drDimension_s>(id)) places.insert(places.end(), d->clouds.begin(), d->clouds.end());
    return places;
}

}  // namespace

KeptSigns_c::KeptSigns_c(int world) : world(world), known(signedPlaces(world)) {}

// When it ends, it removes signs from places where there were none when it began. Places are
// compared, not ids, so a sign survives if its dimension was replaced by another one that has it
// at the same point.
KeptSigns_c::~KeptSigns_c() {
    const auto isNew = [this](const Vector_c& place) {
        return std::ranges::none_of(known, [&place](const Vector_c& p) { return geometry::Distance(p, place) < 0.01; });
    };
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, world))
        if (drDimension_s d; all().ReadRecord(id, d) && std::erase_if(d.clouds, isNew)) state().current->store.Update(d);
}

void followSettings(int viewId) {
    DrawingDb_c& db = *state().current;
    const drView_s* view = db.ViewById(viewId);
    if (!view || !state().modelLibrary) return;
    const drDrawing_s d = db.Properties();
    // A view with nothing in it yet is new. This has to be asked before showWanted puts parts in.
    const bool isNew = all().GetObjectIds(0, view->world).empty() && view->curve.empty();
    // Changed settings are no change of the model, so what they bring in gets no signs. It ends
    // with the function, after tellNew has signed its own.
    const KeptSigns_c signs(view->world);
    const OwnDimensions_t dimensions = ownDimensions();
    showWanted(*view, d.kind);
    forgetHiddenPlaces(*db.ViewById(viewId));
    noteCutParts(*db.ViewById(viewId));
    takeLookAgain(*db.ViewById(viewId));
    // The parts have followed the settings, but a frozen drawing gets no new grids, dimensions or
    // marks.
    if (lockOf(db.drawing) & LOCK_FROZEN) return;
    if (isNew) addGrids(viewId, d);
    tellNew(viewId, d, dimensions);
    noteUntouched(dimensions, all().GetViews());
}

void DrawingCreation_i::BeginUpdateRun() { state().batch = true; }
void DrawingCreation_i::EndUpdateRun() { state().batch = false; }
void DrawingCreation_i::BeginDrawingUpdate(int) {}
void DrawingCreation_i::EndDrawingUpdate(int) {}

// Only without its file: what is there may hold work by hand, however it came to be called empty.
bool DrawingCreation_i::NeedsRecreation(unsigned status, int drawing) {
    db_drawing_c_tag entry;
    if (!(status & STATUS_EMPTY) || !all().ReadDrawingEntry(drawing, entry)) return false;
    std::error_code error;
    // If the disk can't be asked, that doesn't mean that the file is missing, and the drawing
    // isn't made again.
    return entry.file.empty() || (!std::filesystem::exists(drawingsFolder() + entry.file, error) && !error);
}

bool DrawingCreation_i::UpdateDrawing(int drawing, int, int&) {
    if ((lockOf(drawing) & LOCK_LOCKED) || !HasItsObject(drawing)) return false;
    // Asked before WorkOn_c takes over the drawing, since the answer depends on what is in the
    // editor and whether it has unsaved changes at that moment.
    const bool isEdited = isBeingEdited(drawing);
    WorkOn_c work(drawing);
    if (!work) return false;
    if (!updateWhole()) {
        work.Leave(true);
        return false;
    }
    if (isEdited) noteUpdate(*state().current);
    // A drawing that is being edited counts as done without being written to its file; its entry
    // isn't changed here either.
    const bool stored = isEdited || (all().SaveDrawing(drawing, 0) && noteUpdated(drawing));
    work.Leave(true);
    return stored;
}

// Texts alone: quantities and marks
bool DrawingCreation_i::RefreshDrawing(int drawing, bool partsOnly) {
    // New texts alone wouldn't do when the drawing has to turn to another object, so the whole
    // update runs.
    if (const auto* entry = model().Get<db_drawing_c_tag>(drawing); entry && successorOf(*entry)) {  // it shows another object from now on
        int keepRequest = 0;
        return UpdateDrawing(drawing, entry->kind, keepRequest);
    }
    const bool isEdited = isBeingEdited(drawing);
    WorkOn_c work(drawing);
    if (!work) return false;
    if (!partsOnly)
        for (const int type : {GR_O_MARK, GR_O_TEXT})
            for (const int id : all().GetObjectIds(type)) all().PostEvent(GR_E_REBUILD, 0, id, all().GetViewOfObject(id), type);
    all().DispatchEvents();
    if (isEdited) {
        // If parts have changed as well, fresh texts don't bring the drawing up to date, so it
        // isn't noted as updated and goes on asking for an update.
        if (!(all().GetDrawingStatus(drawing) & (STATUS_PARTS_CHANGED | STATUS_EMPTY))) {  // that takes an update
            countUpdate(*state().current);
            noteUpdate(*state().current);
            state().current->store.Journal().Commit();
        }
        work.Leave(true);
        return true;
    }
    // The entry is changed only after the drawing has been saved, so the list doesn't tell of an
    // update that isn't in the file.
    const bool stored = all().SaveDrawing(drawing, 0) && changeEntryQuietly(drawing, [drawing](db_drawing_c_tag& entry) {
                            const bool partsChanged = entry.bits & (STATUS_PARTS_CHANGED | STATUS_EMPTY);  // that takes an update
                            if (entry.issue & STATUS_ISSUED) entry.issue |= STATUS_CHANGED_AFTER_ISSUE;
                            if (!partsChanged) setChange(entry, CHANGE_UPDATED);
                            today(entry.modified);
                            noteQuantity(drawing);
                        });
    if (stored) {
        leaveSnapshot(drawing);
        countForAutosave();
    }
    work.Leave(true);
    return stored;
}

}  // namespace drawings
