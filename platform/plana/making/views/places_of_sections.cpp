// Where a section through concrete is cut: through openings, recesses and corbels, and where stirrups are seen.

#include "plana/making/views/sections.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/cut_views.h"
#include "plana/making/recesses.h"
#include "plana/making/shapes.h"
#include "plana/making/stirrups.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

using geometry::Dot;

namespace drawings {

namespace {

// From where to where a corbel that is cut at this place stands out farthest. None: none is cut there.
std::optional<std::pair<double, double>> corbelAt(const drView_s& view, const Vector_c& toward, double place) {
    // The first part in this list is the main one, which is skipped below. The first other
    // concrete part that reaches over the place decides, and later ones are not looked at.
    const std::vector<int> parts = partsIn(view);
    const geometry::Extrema_c main = mainExtent(view);
    const Vector_c middle = (main.min + main.max) / 2;
    for (const int part : parts) {
        const solids::Solid_t solid = part != parts.front() && state().modelLibrary->IsConcrete(part) ? plainSolid(part) : nullptr;
        std::vector<std::pair<double, double>> corners;  // how far out, and where along the main part
        for (const Vector_c& vertex : solid ? solid->vertices : std::vector<Vector_c>()) {
            // What lies along `toward` is taken off, so `across` measures only how far a corner is
            // from the middle line of the main part, in the drawing or in depth, whichever is
            // more.
            const Vector_c p = geometry::TransformPoint(systemOf(view.system).toLocal, vertex), way = p - middle,
                           across = way - toward * Dot(way, toward);
            corners.emplace_back(std::max(std::hypot(across.x, across.y), std::abs(across.z)), Dot(p, toward));
        }
        if (corners.empty()) continue;
        const auto along = [](const auto& corner) { return corner.second; };
        const auto [first, last] = std::ranges::minmax(corners, {}, along);
        if (place < first.second || place > last.second) continue;
        // Only corners within 1 of the farthest stay, and their range is the outer face. If a
        // corbel runs from 1000 to 1400 but its outermost corners from 1200 to 1400, the latter is
        // returned, and a cut at 1100 is known to go through the slope.
        const double farthest = std::ranges::max(corners).first;
        std::erase_if(corners, [farthest](const auto& corner) { return corner.first < farthest - 1; });
        const auto [from, to] = std::ranges::minmax(corners, {}, along);
        return std::pair(from.second, to.second);
    }
    return {};
}

// Beside its middle a section would show a round opening lower than it is.
double throughRoundOpening(const drView_s& view, const Vector_c& toward, double wanted) {
    // Moves only if the wanted place is within the radius: with a centre at 1000 and a radius of
    // 200, 1150 becomes 1000 and 1250 stays. Of several openings the one with the nearest centre
    // is taken.
    double place = wanted, least = std::numeric_limits<double>::max();
    for (const Turn_s& turn : turnsOf(mainPartOf(view.part_id), view.system)) {
        if (!turn.isWhole || turn.points.empty()) continue;
        const double middle = Dot(turn.centre, toward), away = std::abs(middle - wanted);
        if (away > geometry::Distance(turn.centre, turn.points.front()) || away >= least) continue;
        least = away;
        place = middle;
    }
    return place;
}

// A place more than 1 inside a recess stays where it is. Otherwise it goes to the nearest middle,
// however far that is: with a recess from 400 to 600, 450 stays and 700 becomes 500.
double throughRecess(const drView_s& view, const Vector_c& toward, double wanted) {
    double place = wanted, least = std::numeric_limits<double>::max();
    for (const Recess_s& recess : recessesIn(view)) {
        const auto [low, high] = std::minmax({Dot(recess.box.min, toward), Dot(recess.box.max, toward)});
        const double middle = (low + high) / 2, away = wanted > low + 1 && wanted < high - 1 ? 0 : std::abs(middle - wanted);
        if (away >= least) continue;
        least = away;
        place = away > 0 ? middle : wanted;
    }
    return place;
}

}  // namespace

// Finds the nearest place in a piece of wall between doors. In a wall from 0 to 5000 with a door
// from 1000 to 2000, a wanted 1500 could go to 500 or 2600 and goes to 500, which is nearer.
double besideDoors(const drView_s& view, const Vector_c& toward, double wanted) {
    const geometry::Extrema_c main = mainExtent(view);
    const Vector_c across{-toward.y, toward.x, 0};
    const auto reach = [](const geometry::Extrema_c& box, const Vector_c& way) {
        return std::minmax({Dot(box.min, way), Dot(box.max, way)});
    };
    const auto [low, high] = reach(main, across);
    std::vector<std::pair<double, double>> doors;
    for (const Cut_s& cut : cutsOf(mainPartOf(view.part_id), view.system)) {
        const auto [from, to] = reach(cut.box, across);
        const bool isThrough = cut.box.min.z < main.min.z + 1 && cut.box.max.z > main.max.z - 1;
        // A door goes through the whole thickness and reaches an edge of the wall; a window
        // touches neither edge and is left out.
        if (cut.name.starts_with('c') && isThrough && (from < low + 1 || to > high - 1)) doors.push_back(reach(cut.box, toward));
    }
    std::ranges::sort(doors);
    constexpr double besideEdge = 600, narrow = 100;  // farther than the section looks
    const auto [begin, end] = reach(main, toward);
    double from = begin, place = wanted, least = std::numeric_limits<double>::max();
    // Stands for a door at the end of the wall, so that the piece after the last real door is
    // looked at as well.
    doors.emplace_back(end, end);
    for (const auto& [first, last] : doors) {  // the wall before each of them
        if (const double width = first - from; width > narrow) {
            // Half the width limits the distance from the edge, as std::clamp needs a lower bound
            // that is not above the upper one.
            const double edge = std::min(besideEdge, width / 2), near = std::clamp(wanted, from + edge, first - edge);
            const double nearest = wanted > from && wanted < first ? wanted : near;
            if (std::abs(nearest - wanted) < least) {
                least = std::abs(nearest - wanted);
                place = nearest;
            }
        }
        // The maximum keeps overlapping doors from moving the start of the next piece back into a
        // door.
        from = std::max(from, last);
    }
    return place;
}

// A section through concrete is cut where its stirrups are seen, and not through the slope of a corbel. It looks so far behind its plane.
double placeOfCut(const drView_s& view, const Vector_c& toward, double middle, double depth) {
    // Each step starts from the place that the one before it gave: first out of the doors, then to
    // a round opening, then to a recess, which has the last word.
    const double wanted = throughRecess(view, toward, throughRoundOpening(view, toward, besideDoors(view, toward, middle)));
    const Stirrups_c stirrups(mainPartOf(view.part_id), view.system, toward);
    double usual = stirrups.Before(wanted);
    const double nearest = stirrups.Nearest(usual);  // as those of a footing beside the door above it
    // The nearest stirrups are taken only if none stand within the depth behind the usual place,
    // and only if going there would not land in a door.
    if (!stirrups.Stand(usual - depth, usual) && besideDoors(view, toward, nearest) == nearest) usual = nearest;
    const auto corbel = corbelAt(view, toward, usual);
    const auto isInside = [&corbel](double place) { return place > corbel->first + 1 && place < corbel->second - 1; };
    if (!corbel || isInside(usual)) return usual;
    // Tries the middle of the outer face first, then places nearer its ends: for 1200 to 1400
    // these are 1300, 1350, 1250, 1400 and 1200. Stirrups may move each of them, so it is checked
    // afterwards. If none fits, the usual place stands.
    for (const double share : {0.5, 0.75, 0.25, 1.0, 0.0})
        if (const double place = stirrups.Before(std::lerp(corbel->first, corbel->second, share)); isInside(place)) return place;
    return usual;
}

}  // namespace drawings
