/*
 * Follows flights of stairs down from the steps that a plan already shows, and tells whether a
 * part belongs to the deep end of one. Steps are known by their geometry: a short, level reference
 * line, with profile and rounded length as their sort. Two shown steps of a sort give the way from
 * one to the next, which withWholeFlights repeats downwards until a step is missing;
 * isOfDeepFlight answers for a single part. Both work in global coordinates, held by a
 * SystemScope, and only for views straight from above.
 */
#include "plana/making/whole_flights.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/resources.h"
#include "plana/state.h"

using geometry::Distance;

namespace drawings {

namespace {

struct Step_s {
    int part = 0;
    Vector_c middle;
};
using Sort_t = std::pair<std::string, long>;  // profile, length

// The heights are compared as z, so the caller must have set the global system. The length is
// rounded, so that steps of 899.7 and 900.2 are of one sort.
std::optional<std::pair<Sort_t, Step_s>> stepOf(int id) {  // what could be one
    constexpr double widest = 3500, level = 2;
    const auto* part = model().Get<db_part_s>(id);
    const std::vector<Vector_c> line = part ? state().modelLibrary->GetReferenceLine(id) : std::vector<Vector_c>();
    if (line.size() != 2 || std::abs(line[0].z - line[1].z) > level || Distance(line[0], line[1]) > widest) return {};
    return std::pair(Sort_t(part->profile, std::lround(Distance(line[0], line[1]))), Step_s{id, (line[0] + line[1]) / 2});
}

constexpr double LeastRise = 100, MostRise = 350;

// The upper limit of the rise is missing here, because the caller looks only among steps below
// MostRise. A way of 270 along and 180 up passes.
bool isNextStep(const Vector_c& way) {
    constexpr double leastGoing = 50, mostGoing = 450;
    const double going = std::hypot(way.x, way.y);
    return way.z > LeastRise && going > leastGoing && going < mostGoing;
}

// Finds the step of that sort whose middle lies less than 5 from the given point, or gives 0. The
// box only narrows the search; the distance decides.
int stepAt(const Vector_c& middle, const Sort_t& sort) {
    constexpr double same = 5;
    geometry::Extrema_c around;
    around.Add(middle);
    around.Grow(same);
    for (const int id : state().modelLibrary->ObjectsInBox(around))
        if (const auto step = stepOf(id); step && step->first == sort && Distance(step->second.middle, middle) < same) return id;
    return 0;
}

// The limit allows a tilt of about 0.8 degrees.
bool looksDown(const drCoordinateSystem_s& view) {
    return geometry::Normalised(geometry::Cross(view.xPoint - view.origin, view.yPoint - view.origin)).z > 0.9999;
}

}  // namespace

std::vector<int> withWholeFlights(std::vector<int> shown, const drCoordinateSystem_s& view, const drBox_s& box, const std::string& filter) {
    if (!looksDown(view) || !state().modelLibrary) return shown;
    const geometry::SystemScope global{geoTransformation_t()};
    std::map<Sort_t, std::vector<Step_s>> sorts;
    for (const int id : shown)
        if (const auto step = stepOf(id)) sorts[step->first].push_back(step->second);
    std::set<int> known;  // once there is a flight
    // Depth is not tested, since the steps looked for lie below the box. Outline and filter still
    // hold.
    const auto isSeen = [&](int id) {
        geometry::Extrema_c own;
        return extentIn(view, id, own) && own.max.x > box.min.x && own.min.x < box.max.x && own.max.y > box.min.y &&
               own.min.y < box.max.y && callbacks().PassesFilter(filter, id);
    };
    for (auto& [sort, steps] : sorts) {
        const auto height = [](const Step_s& step) { return step.middle.z; };
        // Both binary searches below need the steps in order of height.
        std::ranges::sort(steps, {}, height);
        for (const Step_s& low : steps) {
            // For a step at height 0 these are the steps above 100 and below 350; both limits are
            // excluded.
            const auto above = std::ranges::upper_bound(steps, low.middle.z + LeastRise, {}, height);
            const auto end = std::ranges::lower_bound(steps, low.middle.z + MostRise, {}, height);
            const auto next = std::find_if(above, end, [&](const Step_s& high) { return isNextStep(high.middle - low.middle); });
            if (next == end) continue;
            if (known.empty()) known.insert(shown.begin(), shown.end());
            const Vector_c way = next->middle - low.middle;
            // From steps at 3000 and 3180 the search goes on at 2820, then 2640. It ends at a gap,
            // at a step that isn't seen, or at one listed already. Because of the last, only the
            // lowest shown step of a flight leads further, and no step is added twice.
            for (Vector_c at = low.middle - way;; at -= way) {
                const int id = stepAt(at, sort);
                if (!id || !isSeen(id) || !known.insert(id).second) break;
                shown.push_back(id);
            }
        }
    }
    return shown;
}

bool isOfDeepFlight(const drView_s& view, int part) {
    if (view.part_id || !looksDown(view.system) || !state().modelLibrary || !model().Get<db_part_s>(part)) return false;
    constexpr double least = 0.36, steepest = 2;  // 20 to 63 degrees
    const geometry::SystemScope global{geoTransformation_t()};
    const auto isDeepStep = [&view](int id) {
        geometry::Extrema_c own;
        // Deep means that even the top of the step is not above the bottom of the box.
        return stepOf(id) && extentIn(view.system, id, own) && own.max.z <= view.box.min.z;
    };
    if (isDeepStep(part)) return true;
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    if (line.size() != 2) return false;
    const Vector_c way = line[1] - line[0];
    const double run = std::hypot(way.x, way.y), rise = std::abs(way.z);
    // With a run of 2700, the rise must lie between 972 and 5400. A column has hardly any run and
    // fails the second test.
    if (rise < least * run || rise > steepest * run) return false;
    constexpr int globalBox = 3;
    geometry::Extrema_c box;
    if (!state().modelLibrary->GetExtrema(part, globalBox, box)) return false;
    // A stringer counts only if a deep step near it is shown in this view.
    return std::ranges::any_of(state().modelLibrary->ObjectsInBox(box),
                               [&](int id) { return isDeepStep(id) && all().GetDrawingObjectOf(id, view.world); });
}

}  // namespace drawings
