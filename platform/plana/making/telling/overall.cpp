// How large the whole is, and how it lies to the grid.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/firm_options.h"
#include "plana/making/axis.h"
#include "plana/making/what_to_dimension.h"
#include "plana/outdated.h"
#include "plana/state.h"

using geometry::Dot;
using geometry::Extrema_c;

namespace drawings {

// Adds the lines that tell the size of the main part and of the whole assembly, the place of its
// work points, and its distance from the grid. GatherOverall and GatherGrid go through both axes
// of the view and append chains to `chains`; GatherOverall calls GatherKnockOff for the lengthwise
// axis. Both take lengths from the X direction of the first view, so a view that is turned still
// knows which of its axes runs along the part. GatherOverall reads `turned` and `stiles`, which
// GatherRings and GatherSecondaries fill, so these have to run before it.
void Gatherer_c::GatherOverall() {
    for (const Axis_t axis : {X, Y}) {
        if (!IsFirstToShow(axis) || IsOfLeg()) continue;
        // The absolute value lets a view that looks from the other side count as well. The limit
        // allows a deviation of about 0.8 degrees.
        const bool lengthwise = std::abs(Dot(directionOf(view, axis), directionOf(FirstView(), X))) > 0.9999;
        const int part = parts.front(), way = lengthwise ? Along : Across;  // the settings have the same bits
        if (lengthwise && settings.create_knock_off_dims) GatherKnockOff(axis);
        // The setting counts from 1, with 0 for unset: 0 and 1 both give side 0, and 3 gives side
        // 2.
        const int side = std::max(settings.main_dimension_side - 1, 0);
        // With parts set round a tube, a view along its length gets no overall line of the main
        // part, on either axis.
        const bool isToldInFront = !turned.empty() && std::abs(Dot(directionOf(view, X), directionOf(FirstView(), X))) < 0.01;
        const auto* record = model().Get<db_part_s>(part);
        const bool isTwisted = !lengthwise && record && record->warping1 != record->warping2;  // the box around it tells nothing
        if (settings.main_part_extrema & way && !isToldInFront && !isTwisted)                  // a tube is as wide as it is high
            chains.push_back({.kind = Chain_s::Overall,
                              .axis = axis,
                              .points = {cornerOf(part, main, false, false), cornerOf(part, main, axis == X, axis == Y)},
                              .below = true,
                              .side = side});
        if (lengthwise && settings.main_work_points) {
            Chain_s work{.kind = Chain_s::Overall, .axis = axis, .points = WorkPoints(), .below = true};
            const auto isOutside = [&](const Feature_s& f) {
                return f.point.*axis < main.min.*axis - same || f.point.*axis > main.max.*axis + same;
            };
            if (!isTurnedOn("QZ_WORKING_POINTS_VALID_ALSO_OUTSIDE_PART")) std::erase_if(work.points, isOutside);
            const auto isEnd = [&](const Feature_s& f) {
                return std::min(std::abs(f.point.*axis - main.min.*axis), std::abs(f.point.*axis - main.max.*axis)) < same;
            };
            // Work points that all lie at the ends would repeat the length: for a part from 0 to
            // 6000, points at 0 and 6000 add nothing, but 0 and 5900 do. This also holds back a
            // chain whose points were all removed.
            if (!std::ranges::all_of(work.points, isEnd)) chains.push_back(work);
        }
        const bool isFrame = !lengthwise && settings.assembly_extrema && !stiles.empty();  // its width is no part's own
        if (!(settings.assembly_extrema & way) && !isFrame) continue;
        // Starts from the main part's own corners and moves outwards. Another part takes over an
        // end if it stands out by more than `same`, so on a tie the main part keeps it.
        Feature_s first = cornerOf(part, main, false, false), last = cornerOf(part, main, axis == X, axis == Y);
        for (const int other : parts) {
            Extrema_c own;
            if (!extentIn(view.system, other, own)) continue;
            if (own.min.*axis < first.point.*axis - same) first = cornerOf(other, own, false, false);
            if (own.max.*axis > last.point.*axis + same) last = cornerOf(other, own, axis == X, axis == Y);
        }
        Chain_s whole{.kind = Chain_s::Overall, .axis = axis, .points = {first, last}, .below = true};
        whole.isCheck = true;
        chains.push_back(whole);
    }
}

// Where the part lies between the lines of the grid, as long as all pieces lie there alike.
void Gatherer_c::GatherGrid() {
    const bool isWanted = settings.GridDimension || settings.GridToPartEnds || settings.GridToCenterline || settings.FloorLevelToPart;
    if (!isWanted || !view.part_id) return;
    for (const Axis_t axis : {X, Y}) {
        const std::vector<GridPlace_s> places = gridPlaces(view.system, axis);
        if (places.empty() || !IsFirstToShow(axis) || !areEqualInGrid(view, axis)) continue;
        const bool lengthwise = std::abs(Dot(directionOf(view, axis), directionOf(FirstView(), X))) > 0.9999;
        Chain_s like{.kind = Chain_s::OfOne, .axis = axis, .below = true};
        like.inside = like.beyond = like.ofGrid = true;
        // A setting of 0 or 1 leaves the choice to the axis, 3 for X and 2 for Y.
        like.side = settings.GridDimensionSide > 1 ? settings.GridDimensionSide : axis == X ? 3 : 2;
        // Both of these defaults come out as low. Side 2 on X or side 3 on Y gives high, and the
        // grid points and the part's corners below then change over together.
        const bool isLow = (like.side == 3) == (axis == X);
        const auto pointOf = [&](const GridPlace_s& place) {
            const int word = isLow ? GRID_LOW : GRID_HIGH;
            return Feature_s{place.plane, word, featureAt(place.plane, word, view).value_or(Vector_c{})};
        };
        // A line whose points lie within 1 of each other along the axis is dropped, as there is no
        // distance to tell. The points must not be empty.
        const auto add = [&](const std::vector<Feature_s>& points) {
            Chain_s chain = like;
            chain.points = points;
            const auto [first, last] = std::ranges::minmax(points, {}, [axis](const Feature_s& f) { return f.point.*axis; });
            if (last.point.*axis - first.point.*axis > 1) chains.push_back(chain);
        };
        const int part = parts.front();
        const Feature_s low = axis == X ? cornerOf(part, main, false, !isLow) : cornerOf(part, main, !isLow, false),
                        high = axis == X ? cornerOf(part, main, true, !isLow) : cornerOf(part, main, !isLow, true);
        const GridPlace_s *first = nearestOf(places, main.min.*axis), *last = nearestOf(places, main.max.*axis);
        // The first place decides for the whole axis whether it holds levels or grid lines. Levels
        // have their own setting, and grid lines are tied to the ends lengthwise.
        if (places.front().isLevel ? settings.FloorLevelToPart : settings.GridToPartEnds && lengthwise) {
            const double toFirst = first ? std::abs(first->at - main.min.*axis) : 1e9,
                         toLast = last ? std::abs(last->at - main.max.*axis) : 1e9;
            // Two different lines give one chain through both ends. If one line is nearest to
            // both, or one end has none, the nearer end is told: with a single line at 0 and a
            // part from 200 to 6200, that is the 200 to its low end. A missing line counts as 1e9
            // away and so loses.
            if (first && last && first != last && std::max(toFirst, toLast) > 1)  // else its length tells all
                add({pointOf(*first), low, high, pointOf(*last)});
            else if (first == last ? first != nullptr : !first || !last)
                add(toFirst <= toLast ? std::vector{pointOf(*first), low} : std::vector{pointOf(*last), high});
        }
        if (settings.GridToCenterline && !lengthwise && !places.front().isLevel)
            if (const auto middle = featureAt(parts.front(), WORK_START, view))
                if (const GridPlace_s* nearest = nearestOf(places, (*middle).*axis))
                    add({pointOf(*nearest), {parts.front(), WORK_START, *middle}});
        // Lines are taken up to `gridReach` past either end of the part, and at least two are
        // needed for a distance between them.
        std::vector<Feature_s> lines;
        for (const GridPlace_s& place : places)
            if (place.at > main.min.*axis - gridReach && place.at < main.max.*axis + gridReach) lines.push_back(pointOf(place));
        if (settings.GridDimension && lines.size() > 1) add(lines);
    }
}

// Tells how far the work points lie from the ends of the main part. Unless the setting asks for
// the ends alone, all points go to Add as a single chain; otherwise each point gets a short chain
// of its own, appended directly.
void Gatherer_c::GatherKnockOff(Axis_t axis) {
    constexpr int onlyEnds = 1;
    Chain_s whole{.kind = Chain_s::OfOne, .axis = axis, .points = WorkPoints(), .below = true};
    whole.isKnockOff = true;
    if (settings.KnockOffDimensionsType != onlyEnds) return Add(whole);
    const double middle = (main.min.*axis + main.max.*axis) / 2;
    for (const Feature_s& f : WorkPoints()) {
        // The middle decides to which end a point belongs. In a part from 0 to 6000, a point at
        // 5990 is paired with the corner at 6000 and tells 10.
        const bool isFar = f.point.*axis > middle;
        Chain_s end{.kind = Chain_s::OfOne,
                    .axis = axis,
                    .points = {f, cornerOf(parts.front(), main, isFar && axis == X, isFar && axis == Y)},
                    .below = true};
        end.inside = end.isKnockOff = true;
        // A point that lies at its end within `same` would give a length of nothing.
        if (std::abs(end.points[0].point.*axis - end.points[1].point.*axis) > same) chains.push_back(end);
    }
}

}  // namespace drawings
