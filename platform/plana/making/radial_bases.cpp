/*
 * Dimensions the column bases on anchor plans that stand on askew grid lines: the distances along
 * each such line, and the angles between lines that cross at one point. The grid lines are read
 * from the view and sorted by angle, then each askew one collects its bases, and these lead to the
 * crossings that serve as middles for the angles. What was made is noted in the drawing's store as
 * two comma lists, the dimension sets and the bases. A later run compares the bases with that note
 * and replaces the sets only where they differ, unless it is told that all is new.
 */
#include "plana/making/radial_bases.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <map>
#include <numbers>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "corpa/records/grid.h"
#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/round_walls.h"
#include "plana/state.h"

using geometry::Cross;
using geometry::Dot;

namespace drawings {

namespace {

// Points nearer to each other than this count as one place, and a point nearer than this to a line
// stands on it.
constexpr double same = 1;

struct Line_s {  // of the grid
    int grid = 0;
    Vector_c on, way;  // upwards, or to the right
    double angle = 0;  // from 0 to half a turn
    std::vector<Feature_s> bases{};
    // As way has the length 1, the z of this product is the distance from the line. The line
    // counts as endless, so that a base beyond its drawn ends is held, too.
    bool Holds(const Vector_c& p) const { return std::abs(Cross(way, p - on).z) < same; }
    // Measured against the axes of the view: 0.005 is the sine of about 0.3 degrees.
    bool IsAskew() const { return std::min(std::abs(way.x), std::abs(way.y)) > 0.005; }
    bool IsAcross(const Line_s& other) const { return std::abs(Cross(way, other.way).z) > 0.005; }
    // Only for lines that pass IsAcross: the divisor is the sine of the angle between them. With
    // on (0, 0), way (1, 0) and another line through (5, -3) going (0, 1), the quotient is 5 / 1
    // and the crossing (5, 0).
    Vector_c Crossing(const Line_s& other) const { return on + way * (Cross(other.on - on, other.way).z / Cross(way, other.way).z); }
};

std::vector<Line_s> linesIn(const drView_s& view) {
    std::vector<Line_s> lines;
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) {
        const auto* drawn = state().current->store.Get<drGridLine_s>(id);
        const auto* plane = drawn ? model().Get<db_plane_s>(drawn->model) : nullptr;
        // A line whose ends coincide has no direction to normalise.
        if (!plane || !(drawn->places & GRID_SHOWN) || drawn->points[0] == drawn->points[1]) continue;
        Line_s line{plane->grid, drawn->points[0], geometry::Normalised(drawn->points[1] - drawn->points[0])};
        // Two lines drawn in opposite directions must get the same angle: (-0.6, -0.8) becomes
        // (0.6, 0.8). Where y is practically zero, x decides.
        if (line.way.y < -1e-6 || (line.way.y < 1e-6 && line.way.x < 0)) line.way = -line.way;
        // A level line may keep a tiny negative y, and its angle would then lie just below 0.
        line.angle = std::max(std::atan2(line.way.y, line.way.x), 0.0);
        lines.push_back(line);
    }
    // tellAngles goes from each line to its neighbour and relies on this order.
    std::ranges::sort(lines, {}, &Line_s::angle);
    return lines;
}

// Those that stand on it, but on none of the lines across it in its grid: at these crossings the grid itself has told their place.
void findBases(std::vector<Line_s>& lines, const std::map<int, Feature_s>& columns) {
    for (Line_s& line : lines) {
        if (!line.IsAskew()) continue;
        for (const auto& [column, foot] : columns) {
            const auto isToldAcross = [&](const Line_s& other) {
                return other.grid == line.grid && other.IsAcross(line) && other.Holds(foot.point);
            };
            if (foot.object && line.Holds(foot.point) && std::ranges::none_of(lines, isToldAcross)) line.bases.push_back(foot);
        }
    }
}

// Beside its line, where its figures are free
int tellAlong(const drView_s& view, const Line_s& line, std::vector<Feature_s> points, const drDimension_s& pattern) {
    // The bases come in the order of the map, and the crossings were appended after them.
    std::ranges::sort(points, {}, [&line](const Feature_s& f) { return Dot(f.point, line.way); });
    // Read before a set is made, so that a new set doesn't count as an obstacle to itself.
    const std::vector<Rect_s> taken = takenIn(view.world);
    constexpr std::array distances{4.0, -4.0, 8.0, -8.0};  // on paper
    // By reference, since the last distance is recognised by its address below.
    for (const double& distance : distances) {
        // The direction turned left by a quarter, or right for a negative distance: (0.6, 0.8)
        // gives (-0.8, 0.6) at 4 and (0.8, -0.6) at -4.
        const Vector_c aside = Vector_c{-line.way.y, line.way.x, 0} * (distance < 0 ? -1.0 : 1.0);
        const int set = tiedSet(view.world, points, aside, std::abs(distance), pattern);
        // The last distance is accepted even if its figures cover something: a crowded set is
        // preferred to none.
        if (!set || &distance == &distances.back() || !coversAny(set, taken)) return set;
        all().DeleteObjectById(set);
    }
    return 0;
}

// From each line to the next, on one arc half round the middle
std::vector<int> tellAngles(const drView_s& view, const std::vector<Line_s>& lines, const Vector_c& middle, double reach,
                            const drDimension_s& pattern) {
    const std::vector<Rect_s> taken = takenIn(view.world);
    std::vector<int> sets;
    // Tries arcs of different radius until no set covers anything; the sets of the last try stay
    // in any case. With a reach of 6000 the first arc has a radius of 2100.
    for (const double share : {0.35, 0.45, 0.25, 0.65}) {
        for (const int set : sets) all().DeleteObjectById(set);
        sets.clear();
        const auto at = [&](const Vector_c& way) { return Feature_s{0, 0, middle + way * (share * reach)}; };
        for (size_t i = 0; i < lines.size(); ++i) {
            // After the last line comes the first one turned by half a turn, so the angles add up
            // to 180 degrees: lines at 30, 90 and 150 give 60 three times.
            const Vector_c next = i + 1 < lines.size() ? lines[i + 1].way : -lines[0].way;
            const std::vector<Feature_s> points{at(lines[i].way), at(next), {0, 0, middle}};
            if (const int set = angleSet(view.world, points, share * reach / view.scale, pattern)) sets.push_back(set);
        }
        if (std::ranges::none_of(sets, [&taken](int set) { return coversAny(set, taken); })) break;
    }
    return sets;
}

// Goes through the lines first, for the distances, and collects their crossings on the way; the
// angles follow once each middle knows its farthest base.
std::vector<int> tell(const drView_s& view, const std::vector<Line_s>& lines, const drDrawing_s& d) {
    struct Middle_s {
        Vector_c at;
        double reach = 0;
    };
    std::vector<Middle_s> middles;
    std::vector<int> sets;
    for (const Line_s& line : lines) {
        std::vector<Feature_s> points = line.bases;
        for (const Feature_s& base : line.bases) {
            const Line_s* nearest = nullptr;
            const auto away = [&](const Line_s& other) { return geometry::Distance(line.Crossing(other), base.point); };
            // A base is measured from the crossing nearest to it, and only lines of its own grid
            // count.
            for (const Line_s& other : lines)
                if (other.grid == line.grid && other.IsAcross(line) && (!nearest || away(other) < away(*nearest))) nearest = &other;
            if (!nearest) continue;
            const Vector_c crossing = line.Crossing(*nearest);
            const auto isThere = [&crossing](const auto& place) { return geometry::Distance(place, crossing) < same; };
            // Several bases may share a crossing, which must not give a second point at the same
            // place.
            if (std::ranges::none_of(points, isThere, &Feature_s::point)) points.push_back({0, 0, crossing});
            auto middle = std::ranges::find_if(middles, isThere, &Middle_s::at);
            if (middle == middles.end()) middle = middles.insert(middle, {crossing});
            middle->reach = std::max(middle->reach, away(*nearest));
        }
        // True only if a crossing was added: one base and its crossing are 2 points against 1,
        // while two bases without a crossing are 2 against 2 and get no set.
        if (points.size() > std::max<size_t>(line.bases.size(), 1))
            if (const int set = tellAlong(view, line, points, patternOf(d.dimensions))) sets.push_back(set);
    }
    for (const Middle_s& middle : middles) {
        // Lines of other grids count here as well, and the copy keeps them sorted by angle.
        std::vector<Line_s> through;
        std::ranges::copy_if(lines, std::back_inserter(through), [&](const Line_s& line) { return line.Holds(middle.at); });
        constexpr int angle = 3;
        constexpr size_t fewest = 3;  // a grid alone is square
        if (through.size() >= fewest)
            std::ranges::copy(tellAngles(view, through, middle.at, middle.reach, patternOf(d.dimensions, angle)), std::back_inserter(sets));
    }
    return sets;
}

// An empty list is written as 0, so that the note has two words to read back in any case.
std::string listOf(const auto& numbers) {
    std::string list;
    for (const int number : numbers) list += (list.empty() ? "" : ",") + std::to_string(number);
    return list.empty() ? "0" : list;
}

}  // namespace

void dimensionRadialBases(const drView_s& view, const drDrawing_s& d, bool isNew) {
    const std::string key = keyOf(Note_e::RadialBases, view.id);
    const model::store::Value_t noted = state().current->store.Meta(key);
    const auto* before = std::get_if<std::string>(&noted);
    if (!d.views.IsAnchorPlanDrawing || !isFromAbove(view) || (!isNew && !before)) return;
    std::vector<Line_s> lines = linesIn(view);
    findBases(lines, columnsOnAnchors(view));
    // Sorted and without duplicates, so that the same bases give the same text, also where one
    // stands on two askew lines.
    std::set<int> bases;
    for (const Line_s& line : lines)
        for (const Feature_s& base : line.bases) bases.insert(base.object);
    std::istringstream in(before ? *before : "");
    std::string sets, told;
    in >> sets >> told;
    if (!isNew && told == listOf(bases)) return;  // figures go with their columns and lines
    std::istringstream former(sets);
    for (std::string set; std::getline(former, set, ',');)
        if (const int id = std::atoi(set.c_str()); state().current->store.Get<drDimensionSet_s>(id) && !isSetKept(id))
            all().DeleteObjectById(id);
    // Without bases the note is still written, as two zeros, so that later runs go on looking
    // after this view.
    const std::vector<int> now = bases.empty() ? std::vector<int>() : tell(view, lines, d);
    state().current->store.SetMeta(key, listOf(now) + ' ' + listOf(bases));
}

}  // namespace drawings
