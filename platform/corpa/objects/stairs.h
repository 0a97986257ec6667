#pragma once

// What hangs between the levels of a grid of which a bay or a storey gets another size: steps stay even, landings stay where flights meet,
// and railings as high above them as they are. Doors stay as wide.

#include <optional>
#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

#include "corpa/objects/grid_bays.h"
#include "corpa/records/object.h"
#include "geometry/plain.h"

namespace model::objects {

struct Reach_s {  // a part, load or component, and from where to where it reaches along an axis of the grid
    int id = 0;
    std::vector<Vector_c> points;
    double low = 0, high = 0;
    const BayShift_c* shift = nullptr;  // of the lines and levels that may pull at it
};

class Stairs_c {
public:
    Stairs_c(const std::vector<Reach_s>& all, const Vector_c& direction, const std::vector<double>& floors);
    bool IsAlongFlight(const Reach_s&) const;  // as stringers are
    bool IsStep(int id) const { return flightOf.contains(id) && !inOnePiece.contains(id); }
    bool AreOfOneFlight(int step, int other) const { return flightOf.at(step) == flightOf.at(other); }
    std::vector<Ids_t> Flights() const;  // their steps, and one of the flight that begins on the landing above
    void FollowLevels();                 // once it is known what the shift shares out between them

    // How far each point of a part goes that belongs to a stair or a railing; else none. `usual`: as other parts there.
    std::vector<double> WaysOf(const Reach_s&, const BayShift_c::Ends_s& usual) const;
    // Where its points come by these ways. A flight in one piece stays as thick as it is.
    std::vector<Vector_c> PointsOf(const Reach_s&, const std::vector<double>& ways) const;

private:
    struct Flight_s {
        std::vector<Vector_c> steps;  // their middles, from the floor below them to the floor above
        const BayShift_c *shift = nullptr, *ofFoot = nullptr;
        int piece = 0;  // of concrete, to which they belong; the stringer or slab on which they will lie
        double halfWidth = 0;
        geometry::Extrema_c around;
        bool isWinding = false;
        std::optional<Vector_c> axis = {};                // of one that is round
        double from = 0, to = 0;                          // how far these floors go
        bool beginsBetween = false, endsBetween = false;  // two levels, on a landing

        void ReachAround();
        double Way(double step) const;
        bool IsBeyond(const Vector_c&) const;
        double StepOf(const Vector_c& ofItself) const;
        double ShareAlong(const Vector_c&) const;  // in plan
        double WayAlong(const Vector_c&) const;    // of what is parallel to it
        double Rise() const;
        double NewRise() const;
        double Pitch() const;
        double NewPitch() const;
    };
    struct Spot_s {
        const Flight_s* on = nullptr;
        double way = 0, ofLevel = 0;  // of what slopes there, of what lies level: beyond the last step that is on the floor
        double ofStringer = 0;        // which ends at the floor, about where the last step does
        double above = 0;             // the flight

        bool IsAtLanding() const;  // between two levels
    };
    void findFlights();
    const BayShift_c* levelsOf(const BayShift_c* own, const Vector_c& last, const Vector_c& next) const;
    bool liesLevelAt(const Vector_c& landing, double within) const;
    bool standsOnFlight(const Reach_s& post) const;
    std::optional<double> wayOfBeamBeside(const Reach_s& post) const;
    bool carriesRail(const Reach_s& post) const;
    bool isOnSlabOfLevel(const Vector_c& floor) const;
    double stepsMissing(const Flight_s&, bool isUp) const;
    void goOnToFloors();
    void endAtLandings();
    void reachLandings();
    void shareLevels();
    void placeFloors();
    void noteUnevenFlights() const;
    struct Level_s {
        double at, way;
    };
    std::optional<Level_s> levelBeyond(const Flight_s&, bool isUp) const;
    const Flight_s* nextFlight(const Flight_s&) const;
    std::optional<Spot_s> onFlight(const Vector_c&) const;
    std::optional<Spot_s> onLanding(const Vector_c&) const;
    std::optional<double> wayOfLanding(const Reach_s& slab) const;
    std::optional<double> wayOfLandingUnder(const Vector_c& foot) const;
    std::optional<double> wayOfFoot(const Vector_c&) const;
    std::vector<double> waysInOnePiece(const Reach_s& stair, std::span<const Flight_s> own) const;
    std::optional<double> wayOfPosts(const Reach_s& rail) const;
    std::optional<double> wayOfRailBefore(const Reach_s& level) const;
    std::optional<double> wayOfLevelRail(const Reach_s& rail, const Vector_c& end) const;
    bool holdsOther(const Reach_s& post) const;
    bool endsAtSlopes(const Reach_s& beam) const;
    const Flight_s* parallelTo(const Reach_s&) const;
    const Flight_s* flightAtCorner(const Reach_s&, const Vector_c& end) const;
    void keepCorners(const Reach_s&, const std::vector<double>& ways, std::vector<Vector_c>& points) const;
    void keepParallel(const Reach_s& stringer, std::vector<Vector_c>& points) const;
    void keepOnFloor(const Reach_s& stringer, std::vector<Vector_c>& points) const;
    bool endsLevel(const Reach_s& stringer, const Vector_c& end) const;

    const std::vector<Reach_s>& all;
    const std::vector<double>& floors;  // how high they are
    const Vector_c direction;
    const bool isUpright;
    std::unordered_map<int, const Reach_s*> reaches;
    std::vector<Flight_s> flights;
    std::unordered_map<int, size_t> flightOf;                       // steps
    std::unordered_map<int, std::pair<size_t, size_t>> inOnePiece;  // stairs of concrete: their first flight, and how many
    std::unordered_map<int, size_t> bareFlights;                    // stringers and slabs without steps
    std::unordered_map<int, double> posts;                          // of railings between two levels, of doors; how far they go
};

// Since the last call: one step of each flight that has other risers now than the one below its landing, and hadn't before.
Ids_t TakeUnevenFlights();

// Those that end at a floor whose top was there before, by one of their parts. Empty also where all their steps are even now.
Ids_t StairsWithAnotherLastStep(int floor, const geometry::Extrema_c& before);

}  // namespace model::objects
