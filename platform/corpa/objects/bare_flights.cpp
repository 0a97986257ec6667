/*
 * Picks out sloped parts that climb between levels in two or more stretches, with landings in
 * between. Each reach is first reduced to a foot, a head and half a width, if its points and slope
 * allow. Each end is then followed from flight to flight, up from the head and down from the foot,
 * until a level is met. All reaches must be stored before this search, since another one can be
 * the next flight, the landing or a column in the way.
 */
#include "corpa/objects/bare_flights.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <unordered_map>
#include <utility>

#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/straight_member.h"

namespace model::objects {

namespace {

// The slopes are rise over run: a rise of 300 needs a run of about 286 to 7500.
constexpr double LeastHeight = 300, Flattest = 0.04, Steepest = 1.05;  // from a ramp to a stair
constexpr double SameHeight = 5, OnLevel = 130;
constexpr double LeastLanding = 600, MostLanding = 2500;

double inPlan(const Vector_c& a, const Vector_c& b) { return std::hypot(b.x - a.x, b.y - a.y); }

std::optional<BareFlight_s> flightOf(const Reach_s& one) {
    const db_part_s* const part = one.points.size() == 2 || one.points.size() == 4 ? read<db_part_s>(one.id) : nullptr;
    if (!part || one.high - one.low < LeastHeight) return std::nullopt;
    std::vector<Vector_c> low, high;
    for (const Vector_c& p : one.points) {
        if (p.z < one.low + SameHeight) low.push_back(p);
        if (p.z > one.high - SameHeight) high.push_back(p);
    }
    // Half the points at the bottom, half at the top; one in between fails the count. None is in
    // both lists, as LeastHeight is far more than twice SameHeight.
    if (low.size() != high.size() || low.size() * 2 != one.points.size()) return std::nullopt;
    // With two points front and back are the same one, so the width is 0.
    const BareFlight_s flight{one.id, (low.front() + low.back()) / 2, (high.front() + high.back()) / 2,
                              inPlan(low.front(), low.back()) / 2};
    const double run = inPlan(flight.foot, flight.head), rise = flight.head.z - flight.foot.z;
    // An upright part has no run and fails at Steepest, which also keeps goesOn from dividing by
    // zero.
    if (rise < Flattest * run || rise > Steepest * run || (one.points.size() == 2 && IsOfBracing(one.id))) return std::nullopt;
    return flight;
}

class Landings_c {
public:
    // Keeps pointers into `all`, which must outlive this object.
    explicit Landings_c(const std::vector<Reach_s>& all) {
        for (const Reach_s& one : all) {
            const std::optional<BareFlight_s> flight = flightOf(one);
            if (flight) flights.emplace(one.id, *flight);
            reaches.emplace(one.id, &one);
        }
    }

    std::vector<BareFlight_s> Flights() {
        std::vector<BareFlight_s> found;
        // With both ends at a level it needs no landing and is left out.
        for (const auto& [id, flight] : flights)
            if (!(isAtLevel(flight, false) && isAtLevel(flight, true)) && leadsToLevel(flight, false) && leadsToLevel(flight, true))
                found.push_back(flight);
        return found;
    }

private:
    static const Vector_c& endOf(const BareFlight_s& flight, bool isUp) { return isUp ? flight.head : flight.foot; }
    bool isAtLevel(const BareFlight_s& flight, bool isUp) const {
        return reaches.at(flight.id)->shift->IsOnLine(endOf(flight, isUp).z, OnLevel);
    }

    // The recursion ends without a guard against circles: each next flight begins within
    // SameHeight of this end and goes on the same way, up or down, by nearly LeastHeight or more.
    bool leadsToLevel(const BareFlight_s& flight, bool isUp) {
        if (isAtLevel(flight, isUp)) return true;
        if (const auto found = known.find({flight.id, isUp}); found != known.end()) return found->second;
        const Vector_c& end = endOf(flight, isUp);
        geometry::Extrema_c landing;
        landing.Add(end);
        landing.Grow(MostLanding);
        // Wide in plan but thin in height, so that flights and slabs of other storeys stay out.
        landing.min.z = end.z - OnLevel;
        landing.max.z = end.z + OnLevel;
        const Ids_t there = Model_i::Get()->ObjectsInBox(landing);
        const bool isDrawn = std::ranges::any_of(there, [this](int id) { return liesLevel(id); });
        const bool leads = !passesColumn(end) && std::ranges::any_of(there, [&](int id) {
            const auto next = flights.find(id);
            return next != flights.end() && goesOn(flight, next->second, isUp, isDrawn) && leadsToLevel(next->second, isUp);
        });
        return known[{flight.id, isUp}] = leads;
    }

    // From a landing. Where it goes on at once, or back in its own plane, both are lengths of a rafter or diagonals.
    static bool goesOn(const BareFlight_s& flight, const BareFlight_s& next, bool isUp, bool isLandingDrawn) {
        const Vector_c &end = endOf(flight, isUp), &begin = endOf(next, !isUp), run = flight.head - flight.foot,
                       other = next.head - next.foot;
        if (std::abs(end.z - begin.z) > SameHeight || inPlan(end, begin) > MostLanding) return false;
        // The sine of the angle in plan: 0 for straight on and for straight back, 1 for a right
        // angle; 0.3 is about 17 degrees.
        const double turn = std::abs(run.x * other.y - run.y * other.x) / std::hypot(run.x, run.y) / std::hypot(other.x, other.y);
        constexpr double leastTurn = 0.3;
        // A gap of 1200 needs something flat nearby, whatever the turn; a gap of 0 needs the turn
        // instead.
        return inPlan(end, begin) > LeastLanding ? isLandingDrawn : turn > leastTurn;
    }

    bool liesLevel(int id) const {
        // This `known` hides the field of that name.
        const auto known = reaches.find(id);
        return known != reaches.end() && known->second->high - known->second->low < PointTolerance && known->second->points.size() > 1;
    }

    // As at the diagonals of a tower
    bool passesColumn(const Vector_c& end) const {
        constexpr double under = 300;
        return std::ranges::any_of(MembersAt(end, reaches), [&end](const Member_s& other) {
            return other.IsAlong({0, 0, 1}) && other.reach->low < end.z - under && other.reach->high > end.z + under;
        });
    }

    std::map<int, BareFlight_s> flights;
    std::unordered_map<int, const Reach_s*> reaches;
    std::map<std::pair<int, bool>, bool> known;  // whether they lead to a level
};

}  // namespace

std::vector<BareFlight_s> BareFlightsAtLandings(const std::vector<Reach_s>& all) { return Landings_c(all).Flights(); }

}  // namespace model::objects
