/*
 * Holds in one object all that turns the loads on a frame into pieces on its bars and walls. Loads
 * enter by Add, which sends each type to its own method; an area is made into a panel, SharesAt
 * tells which carriers take how much of a force at a point, and the pieces gather in result.
 * Methods also speak to each other through fields such as isOnWall and isBeside, which tell of the
 * load or point at hand, so loads must be worked through one after the other.
 */
#pragma once

// Loads are spread over the bars and walls that carry them. Each group of operations has a source of its own, which tells what it is for.

#include <array>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

#include "calvix/spread.h"
#include "calvix/spreading/carriers.h"
#include "corpa/records/load.h"
#include "geometry/geo_box_index.h"

namespace analysis::spreading {

// Bars and nodes go by their index throughout, so the frame must not change while an object lives.
// Even const methods can write to passes, which matters if threads were to share one.
class Spreader_c {
public:
    // Keeps references to the frame and the loads instead of copies, so both have to outlive the
    // object.
    Spreader_c(const Frame_s& frame, const Ids_t& loads, int weightGroup);
    std::vector<Load_s> Spread();
    Ids_t Acting();

private:
    // spreader.cpp
    void Add(const db_load_s& load);
    // The reference is good until the next piece is added, since result may move as it grows.
    // Without a load, the piece keeps the group and load that it starts with.
    Load_s& Make(int kind, int object, const db_load_s* load);
    void Miss(const db_load_s*);

    // chosen_parts.cpp
    int CarrierOf(const db_load_s& load) const;
    const std::vector<int>& BarsFor(const db_load_s* load) const;
    bool Passes(const db_load_s& load, int part) const;

    // nearest_bars.cpp
    Hit_s BarAt(const Vector_c& p, const db_load_s* load, const Vector_c* along = nullptr) const;
    Hit_s PieceAt(const Vector_c& p, const Vector_c& force, const Hit_s& hit) const;
    Hit_s BarUnder(const Vector_c& force, const Vector_c& p, const db_load_s* load) const;

    // forces.cpp
    Vector_c BesideAxis(const Hit_s& hit, const Vector_c& p, const Vector_c& force, const db_load_s& load, double& aside);
    void AddForce(const Vector_c& p, const Vector_c& force, const Vector_c& moment, const db_load_s& load);
    void TakeIntoGround(const Hit_s& hit, const Vector_c& force, const db_load_s& load);
    void Put(const Hit_s& hit, const Vector_c& force, const Vector_c& moment, const db_load_s* load);

    // tenths.cpp
    void AddTenths(const Tenths_s& tenths, const db_load_s* load);

    // lines.cpp
    void AddLine(const db_load_s& load);
    void AddRoof(const db_load_s& load);
    void AddTorsion(const Line_s& line);
    std::vector<Shares_t> SharesBetween(const Line_s& line, const std::vector<Vector_c>& places);
    bool AddToBarsAlong(const Line_s& line);

    // lines_across.cpp
    std::pair<Hit_s, Hit_s> SquarelyTo(const Vector_c& p, Hit_s one, Hit_s other) const;
    void KeepCrossings(std::vector<Hit_s>& hits, const Vector_c& along) const;
    void AddInPieces(const Line_s& line);

    // walls.cpp
    const Wall_s* WallBelow(const Wall_s& wall) const;
    std::vector<int> HoldersOf(const Wall_s& wall, const Area_s& area, const Wall_s* below);
    void FindWalls();
    std::vector<Side_s> SidesOf(const db_load_s& load, const Panel_s& panel, const Vector_c& origin) const;
    Hit_s On(const Wall_s& wall, const Vector_c& at, double distance) const;

    // joints.cpp
    std::vector<std::pair<int, int>> MetAt(int node) const;
    std::vector<std::pair<int, int>> MetAround(int node, double depth, const Vector_c& n) const;
    Vector_c WayOf(int bar) const;

    // bracing.cpp
    bool IsHinged(const Bar_s& bar) const;
    bool IsTipOfChevron(const Bar_s& bar, int node, const Vector_c& way, const Vector_c& n) const;
    End_e EndOf(const Bar_s& bar, bool isStart, const db_load_s& load, const Vector_c& n) const;
    bool IsBraceWithin(const db_load_s& load, const Vector_c& n, const Bar_s& bar) const;
    void FindBracesOfWall(Panel_s& panel) const;
    void FindBracesBelow(Panel_s& panel, const Vector_c& n) const;
    bool MayBrace(const Bar_s& bar, const Vector_c& n) const;

    // below_slabs.cpp
    void FindBarsBelow(Panel_s& panel, const Area_s& slab) const;
    int NextOf(const std::vector<int>& bars, int except, const Vector_c& p, const Vector_c& way, const Vector_c& n) const;

    // panels.cpp
    static Panel_s PlaneOf(const db_load_s& load, const Vector_c& n, const Vector_c& edge);
    void TakeBars(Panel_s& panel, const db_load_s& load, const Vector_c& origin, const std::vector<int>& among) const;
    double WayToJoists(const Panel_s& panel, const db_load_s& load, const Vector_c& origin, const std::vector<int>& among) const;
    Panel_s PanelAt(const db_load_s& load, const Vector_c& origin, const Vector_c& n, const Vector_c& edge,
                    const std::vector<int>& among) const;
    Panel_s PanelOf(const db_load_s& load, const std::vector<Vector_c>& p, const std::vector<int>& among) const;

    // joists.cpp
    bool StandsByItself(const Bar_s& bar) const;
    bool IsJoist(const Panel_s& panel, int i) const;
    void SpanAcrossJoists(Panel_s& panel, const db_load_s& load) const;

    // roofs.cpp
    void TakeArches(Panel_s& panel) const;
    bool ChooseRoofOrCeiling(Panel_s& panel, const db_load_s& load) const;
    bool RunsAbove(int one, int other) const;
    bool CrossesFloor(int brace) const;
    std::vector<int> PurlinsOn(int rafter) const;
    bool LiesUnder(int bar, const std::vector<int>& rafters) const;
    void FollowSlope(Panel_s& panel, const db_load_s& load) const;
    std::vector<int> RaftersUnder(const Panel_s& panel, const Bar_s& purlin) const;
    void LeaveOtherStoreys(Panel_s& panel, double low, double high) const;

    // next_carriers.cpp
    Hit_s FirstOf(const Hit_s& bar, const Hit_s& wall) const;
    // What it returns may not exist or may lie beyond. SharesAt asks to both sides along each
    // axis, and if only one axis has two hits that exist and aren't beyond, it uses that one
    // alone.
    Hit_s Towards(const Panel_s& panel, const Vector_c& p, const Vector_c& way) const;
    const std::vector<int>& RowOf(const Panel_s& panel, const Vector_c& p, const Vector_c& way) const;
    Hit_s TowardsWall(const Panel_s& panel, const Vector_c& p, const Vector_c& way) const;
    Hit_s NearestWall(const Panel_s& panel, const Vector_c& p) const;
    Hit_s TowardsOneOf(const std::vector<int>& bars, const Panel_s& panel, const Vector_c& p, const Vector_c& way) const;
    Hit_s Nearest(const Panel_s& panel, const Vector_c& p) const;
    Hit_s NearestOf(const Panel_s& panel, const std::vector<int>& bars, const Vector_c& p) const;
    // Where it finds one, SharesAt halves the load between this and the nearest.
    Hit_s EquallyNear(const Panel_s& panel, const Vector_c& p, const Hit_s& nearest) const;
    // Gives the lever of a floor that reaches out: with the hit at 500 and the one behind at 2000,
    // the hit takes 1.25 and the one behind -0.25.
    Hit_s Behind(const Panel_s& panel, const Vector_c& p, const Hit_s& hit) const;

    // shares.cpp
    double ReachingOut(const Panel_s& panel, const Vector_c& p, const Hit_s& last, double way, const Hit_s& one, const Hit_s& other) const;
    std::array<double, 4> AwayFrom(const Panel_s& panel, const Around_s& around) const;
    std::optional<Vector_c> AcrossOf(const Panel_s& panel, const Hit_s& hit) const;
    // Gives back around as it was unless all four new hits exist and none lies beyond.
    Around_s SquareTo(const Panel_s& panel, const Vector_c& p, const Around_s& around) const;
    // The shares add up to 1, lifting ones counted as negative, unless the list is empty. Between
    // two bars, at 1000 from one and 3000 from the other, they are 0.75 and 0.25. Not const, as it
    // sets isOnWall and isBeside.
    Shares_t SharesAt(const Panel_s& panel, const db_load_s& load, const Vector_c& p, bool mustSurround);

    // floors.cpp
    Shares_t SharesOf(const Panel_s& panel, const db_load_s& load, const Vector_c& p, bool mustSurround);
    Shares_t SharesOn(const Floor_s& floor, const Vector_c& p);
    const Floor_s* FloorAt(const db_load_s& load, const Vector_c& way, const Vector_c& p);

    // surfaces.cpp
    void AddSurface(const db_load_s& load);
    Vector_c WayToCarriers(const db_load_s& load, const std::vector<Vector_c>& p);
    Ids_t Passed(const db_load_s& load, const std::vector<Vector_c>& p, const Panel_s& panel, size_t first) const;

    // pieces.cpp
    void GivePiece(const Piece_s& piece, const Vector_c& force, const Panel_s& panel, const db_load_s& load, const Shares_t& shares,
                   Given_s& given);
    std::vector<double> EndsOfPieces(const Panel_s& panel, const Vector_c& way, double from, double to, double longest) const;
    bool SpreadPanel(const db_load_s& load, const std::vector<Vector_c>& p, const Panel_s& panel, int pieces = 20,
                     const Counts_t& counts = {});

    // temperatures.cpp
    bool Covers(const db_load_s& load, const Bar_s& bar, const Vector_c& middle) const;
    bool IsWarmed(int part, int group) const;
    void AddTemperature(const db_load_s& load);

    // weights.cpp
    void AddWeights();

    // slabs.cpp
    std::vector<int> Touched(const Area_s& area);
    std::vector<int> Under(const Area_s& area, const std::vector<int>& touched) const;
    std::vector<int> Below(const Area_s& area, const std::vector<int>& touched) const;
    std::vector<int> ColumnsWithin(const Area_s& area, const Panel_s& panel, const std::vector<int>& touched, const db_load_s& load) const;
    // Writes to load, and the panel may point into walls, so it must not outlive this object.
    Panel_s PanelOn(const Area_s& area, db_load_s& load, const Vector_c& way);
    void AddOnArea(const Area_s& area, const db_analysis_part_s& part, int group, const Vector_c& pressure);
    bool LiesBetweenFeet(const Area_s& area, const Panel_s& panel) const;
    // Needs the same load and panel as the SpreadPanel before it, so that what lifts meets the
    // carriers that were pressed.
    void TakeOpenings(const Area_s& area, const db_load_s& load, const Panel_s& panel);

    const Frame_s& frame;
    const Ids_t& ids;
    const int group;                                             // of the parts' weight
    std::vector<int> every;                                      // bar
    std::unordered_map<int, std::vector<int>> barsOf;            // each part
    std::multimap<int, int> linked;                              // nodes
    // Empty until the first call of Touched. The keys are x and y divided by 5000 and rounded
    // down, and a long bar is listed in several.
    std::map<std::pair<int, int>, std::vector<int>> cells;       // bars by squares of the plan
    const geoBoxIndex_c floorBoxes;                              // by area
    // Panels can keep a pointer into this, so it may not grow while one is in use.
    std::vector<Wall_s> walls;                                   // that stand on the ground, from below
    std::map<std::tuple<int, int, int>, Grounded_s> intoGround;  // by wall, load and load group
    // SharesAt sets it when a wall takes a share. If no piece came of such a load, Spread makes
    // one for the ground.
    bool isOnWall = false;                                       // some of the present load
    // True where neither axis of the panel has carriers on both sides of the point.
    bool isBeside = false;                                       // the last piece lies beyond the parts that carry it
    double farthestAside = 0;
    double carriedAside = 0, carried = 0;                // of the present load on a surface: each force by its way to them, and the forces
    std::map<int, Floor_s> floors;                       // area, of the present load
    std::pair<int, Vector_c> floorsOf;                   // its id and direction
    // A part that is in both sets gets only the piece for carryingBelow.
    std::set<int> carryingBelow, spanned;                // parts that no slab touches: with a load of one, and without
    mutable std::map<std::pair<int, int>, bool> passes;  // load and part
    // Spread and AddOnArea tell new pieces by the size before and after, so nothing may be removed
    // in between.
    std::vector<Load_s> result;
    std::string grounded;
};

}  // namespace analysis::spreading
