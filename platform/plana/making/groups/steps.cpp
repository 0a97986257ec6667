// Flights of stairs get a line of their own.

#include "plana/making/groups/lines.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/state.h"

namespace drawings {

// Treads of a stair that climbs along the axis. Its place is told by the first one, how they follow by a line of their own: 17x270=4590.
std::vector<ChainLine_s> takeSteps(std::vector<Feature_s>& points, Axis_t axis) {
    constexpr double same = 2, lowest = 100, highest = 260, shortest = 150, longest = 500;  // rise and going
    constexpr size_t fewest = 3;
    struct Step_s {
        Feature_s place;
        std::string sort;
        Vector_c middle;  // in the model
    };
    std::vector<Step_s> steps;
    // Reference lines are read in the system of the model from here on, so z is the true height
    // whatever way the view looks.
    const geometry::SystemScope global{geoTransformation_t()};
    for (const Feature_s& f : points) {
        const auto* part = model().Get<db_part_s>(f.object);
        const std::vector<Vector_c> line = part ? state().modelLibrary->GetReferenceLine(f.object) : std::vector<Vector_c>();
        // Treads are straight and level. A point whose object isn't a part has an empty line and
        // drops out here, too.
        if (line.size() != 2 || std::abs(line[1].z - line[0].z) > same) continue;
        steps.push_back(
            {f, part->profile + ' ' + std::to_string(std::lround(geometry::Distance(line[0], line[1]))), (line[0] + line[1]) / 2});
    }
    // Equal treads come together, from low to high. The binary search and both early ends of the
    // loops below depend on it.
    std::ranges::stable_sort(steps, {}, [](const Step_s& step) { return std::pair(step.sort, std::lround(step.middle.z)); });
    std::vector<bool> areTaken(steps.size());
    // The next place is reckoned from the last step found, so small deviations don't add up along
    // the flight. A second tread at the same place isn't taken, as the expected place has moved on
    // by then.
    const auto flightFrom = [&](size_t first, size_t second) {  // as far as each step follows the one before as the second does the first
        std::vector<size_t> flight{first, second};
        const Vector_c way = steps[second].middle - steps[first].middle;
        for (size_t i = second + 1; i < steps.size() && steps[i].sort == steps[first].sort; ++i) {
            const Vector_c next = steps[flight.back()].middle + way;
            if (steps[i].middle.z > next.z + same) break;
            if (!areTaken[i] && geometry::Distance(steps[i].middle, next) < same) flight.push_back(i);
        }
        return flight;
    };
    std::vector<ChainLine_s> flights;
    for (size_t first = 0; first < steps.size(); ++first) {  // those of several stairs lie between each other
        std::vector<size_t> longestFlight;
        const auto isTooLow = [&](const Step_s& step) {
            return step.sort == steps[first].sort && step.middle.z <= steps[first].middle.z + lowest;
        };
        // Skips treads of the same sort up to 100 above the first, such as those beside it in
        // another stair.
        const auto next = std::partition_point(steps.begin() + long(first), steps.end(), isTooLow);
        for (auto i = size_t(next - steps.begin()); !areTaken[first] && i < steps.size() && steps[i].sort == steps[first].sort; ++i) {
            const Vector_c way = steps[i].middle - steps[first].middle;
            if (way.z >= highest) break;
            const double going = std::hypot(way.x, way.y);
            // The going must also show along the axis. Treads 270 apart and 170 higher each make a
            // flight along X if they climb that way, but none along Y.
            if (areTaken[i] || going <= shortest || going >= longest ||
                std::abs(steps[i].place.point.*axis - steps[first].place.point.*axis) <= shortest)
                continue;
            if (std::vector<size_t> flight = flightFrom(first, i); flight.size() > longestFlight.size()) longestFlight = std::move(flight);
        }
        // Nothing is marked as taken yet, so these treads can still be part of another flight.
        if (longestFlight.size() < fewest) continue;
        ChainLine_s flight{{}, false, true, true};
        for (const size_t i : longestFlight) {
            flight.points.push_back(steps[i].place);
            // Keeps a tread out of later flights; as the lowest free tread of its sort comes
            // first, a flight isn't found again from its middle.
            areTaken[i] = true;
        }
        flights.push_back(flight);
    }
    for (const ChainLine_s& flight : flights)
        std::erase_if(points, [&](const Feature_s& f) {
            // The first tread stays in the chain to tell where the flight begins; the other treads
            // go with all their points. This waits until all flights are known.
            return f.object != flight.points.front().object && std::ranges::count(flight.points, f.object, &Feature_s::object);
        });
    return flights;
}

}  // namespace drawings
