/*
 * Brings noted grid places up to date when the grid has changed but parts already stand on its new
 * lines. NoteUse records where parts begin and end; CatchUp compares the noted places with the
 * present lines and shifts a place only if its old line is bare, parts end at the new one, and
 * that offset isn't simply how this building is made. Its early returns leave `places` untouched.
 */
#include "corpa/objects/caught_up.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <vector>

#include "corpa/objects/access.h"
#include "corpa/objects/stairs.h"
#include "corpa/records/load.h"

namespace model::objects {

// Loads are left out, here and in the tests below, so they don't make a line count as used.
void NoteUse(GridPlaces_t& places, const Vector_c& direction, const GridArea_s& area) {
    for (const Reach_s& one : ReachesIn(area, direction))
        if (!read<db_load_s>(one.id)) NoteUse(places, one.low, one.high);
}

void CatchUp(GridPlaces_t& places, const GridPlaces_t& now, const Vector_c& direction, const GridArea_s& area) {
    const auto isIn = [](const GridPlaces_t& among, double at) {
        return std::ranges::any_of(among, [at](const GridPlace_s& place) { return std::abs(place.at - at) < PointTolerance; });
    };
    const auto hasStayed = [&](const GridPlace_s& place) { return isIn(now, place.at); };
    const bool isAlone = db().Ids(DB_RASTER).size() == 1;  // else it may have come there with another grid
    if (!isAlone || std::ranges::all_of(places, hasStayed)) return;
    const std::vector<Reach_s> all = ReachesIn(area, direction);
    const bool isUpright = std::abs(direction.z) > 0.99;
    constexpr double construction = 500;
    const auto isInside = [&area](const Reach_s& one) {  // no rail of a wall
        constexpr double beside = 500;
        geometry::Extrema_c reach;
        for (const Vector_c& p : one.points) reach.Add(area.Of(p));
        const Vector_c middle = (reach.min + reach.max) / 2;
        const auto isBetween = [](const std::vector<double>& lines, double at) {
            const auto [low, high] = std::ranges::minmax(lines);
            return at > low + beside && at < high - beside;
        };
        // This has to come first: the lowest and highest of an empty list can't be taken.
        return std::ranges::none_of(area.plan.at | std::views::take(2), &std::vector<double>::empty) &&
               isBetween(area.plan.at[0], middle.x) && isBetween(area.plan.at[1], middle.y);
    };
    // Flat along the direction. For heights it also has to lie more than 500 inside the outermost
    // lines of the plan.
    const auto isLevel = [&](const Reach_s& one) { return one.high - one.low < PointTolerance && (!isUpright || isInside(one)); };
    const auto endsAt = [&all](double at) {
        return std::ranges::any_of(all, [at](const Reach_s& one) {
            return !read<db_load_s>(one.id) && std::min(std::abs(one.low - at), std::abs(one.high - at)) < PointTolerance;
        });
    };
    const auto isBare = [&](double at) {  // nor hangs a floor under it, nor stands a wall beside it
        return !endsAt(at) && std::ranges::none_of(all, [&](const Reach_s& one) {
            // For heights only what lies below counts: with a line at 3000, a floor at 2700 keeps
            // it from being bare, unless a present line is at 2700 too.
            const bool isBeside = one.low > at - construction && one.low < at + (isUpright ? 0 : construction);
            return isBeside && !isIn(now, one.low) && isLevel(one) && !read<db_load_s>(one.id);
        });
    };
    const auto isAlikeAt = [&all](const Reach_s& one, double at) {
        const db_part_s* const part = one.high - one.low < PointTolerance ? read<db_part_s>(one.id) : nullptr;
        return part && std::ranges::any_of(all, [&](const Reach_s& other) {
                   const db_part_s* const there =
                       std::max(std::abs(other.low - at), std::abs(other.high - at)) < PointTolerance ? read<db_part_s>(other.id) : nullptr;
                   return there && there->profile == part->profile;
               });
    };
    // As far from other lines, too, as outer walls stand from theirs, and floors from their levels, if only with the beams between columns.
    const auto isBuiltSo = [&](const GridPlace_s& line, double to) {
        const double way = to - line.at;
        return std::abs(way) < construction && std::ranges::any_of(places, [&](const GridPlace_s& other) {
                   // Places are told apart by address, so `line` has to be an element of `places`
                   // and not a copy.
                   return &other != &line && std::ranges::any_of(all, [&](const Reach_s& one) {
                       const double out = one.low - other.at;
                       return (std::abs(std::abs(out) - std::abs(way)) < PointTolerance && isLevel(one)) ||
                              (std::abs(out - way) < PointTolerance && isAlikeAt(one, to));
                   });
               });
    };
    const auto liesOnNew = [&](const Reach_s& one) {
        return one.high - one.low < PointTolerance && isIn(now, one.low) && !isIn(places, one.low) && read<db_part_s>(one.id);
    };
    if (std::ranges::count_if(all, liesOnNew) < 2) return;  // one part may lie there by chance
    // Places change during the loop, while neighbours and counts are judged by the old state.
    const GridPlaces_t before = places;
    for (size_t i = 0; i < before.size(); ++i) {
        if (hasStayed(before[i]) || !isBare(before[i].at)) continue;
        // The lower limit is the previous place as already shifted, the upper one the next as it
        // was, so places keep their order and don't meet.
        const double low = i ? places[i - 1].at : -Endless, high = i + 1 < before.size() ? before[i + 1].at : Endless;
        const auto awayFrom = [at = before[i].at](const GridPlace_s& line) { return std::abs(line.at - at); };
        const auto isItsOwn = [&](const GridPlace_s& line) {
            const auto isCloser = [&](const GridPlace_s& other) { return std::abs(line.at - other.at) < awayFrom(line); };
            // With equal counts, lines match by index. Otherwise a line belongs to the old place
            // nearest to it: with places at 3000 and 6000, a line at 5000 is no match for 3000.
            return before.size() == now.size() ? &line == &now[i] : std::ranges::none_of(before, isCloser);
        };
        const GridPlace_s* nearest = nullptr;
        for (const GridPlace_s& line : now) {
            const bool isBeside = line.at > low + PointTolerance && line.at < high - PointTolerance;
            if (isBeside && isItsOwn(line) && endsAt(line.at) && (!nearest || awayFrom(line) < awayFrom(*nearest))) nearest = &line;
        }
        // If no line qualifies, the place keeps its old value.
        if (nearest && !isBuiltSo(places[i], nearest->at)) places[i].at = nearest->at;
    }
}

}  // namespace model::objects
