#pragma once

// The points and lines of all that a view tells are gathered one kind of thing after the other; the constructor has their order. For the
// sources of this folder.

#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "plana/making/axis.h"
#include "plana/making/what_to_dimension.h"
#include "plana/view_map.h"

namespace drawings {

constexpr double same = 0.05;       // millimetres of the model
constexpr double square = 0.99999;  // cosine: what stands more askew would get shorter distances than it has
const double askew = std::sqrt(1 - square * square);
constexpr double farthestArc = 120;  // on paper: a rafter that is welded to its small ridge plate is far longer than any sheet

enum Ways_e { Along = 1, Across = 2 };  // bits, as the settings have them

class Gatherer_c : public ToTell_s {
public:
    Gatherer_c(const drView_s&, const drPartDimensioning_s& s);

private:
    struct Stair_s {
        std::vector<Feature_s> slope;  // below the steps, from its lower end to the upper one; empty: it is no stair
        std::vector<Feature_s> inner;  // corners between steps, as long as they lie equally far from the slope
    };

    class Lines_c {
    public:
        Lines_c(const Chain_s& ofOthers, const std::map<int, Alike_s>& alike);
        void Put(int object, const std::vector<Feature_s>& points, int count = 1);
        std::vector<Chain_s> AllToWeld() const;
        std::vector<Chain_s> All() const;

    private:
        const std::map<int, Alike_s> alike;
        std::vector<std::pair<Alike_s, Chain_s>> lines;
    };

    // The leaves of a wall, or the bars of one layer: what reaches equally far across the line that measures them shares that line.
    struct Layers_s {
        double from, to;  // across the line
        Chain_s chain;
    };

    struct Face_s {  // of the concrete, also in its openings: where it lies, and from where to where on the other axis
        double at, from, to;
        bool IsBeside(const geometry::Extrema_c& box, Axis_t across) const {
            return to > box.min.*across - same && from < box.max.*across + same;
        }
    };

    // what_to_dimension.cpp
    void AddNeighbours();  // lines stand beyond them, too, and beyond the starters of the part
    bool IsStarter(const geometry::Extrema_c& bars) const;
    void Add(Chain_s chain);                // the ends of the main part need no dimension of their own
    void AddSkewed(const Skewed_s& group);  // unless an equal one lies before or behind it
    void AddAngle(const Skewed_s& angle);   // the same
    void Occupy(const geometry::Extrema_c& box);

    // cuts.cpp
    void GatherCuts();
    bool IsSkewedEnd(const Cut_s& cut) const;
    void TellOpenings(const Cut_s& cut, Chain_s& upper, Chain_s& lower);
    void LeaveOutContained();
    void JoinNotches();
    void GatherTaper();  // how high or wide the small end is
    void SetByAxis(Chain_s& across) const;
    void GatherJoints();  // between its pours

    // corners_of_cuts.cpp
    std::vector<Feature_s> Telling(const Cut_s& whole, Axis_t) const;
    static std::optional<std::vector<Feature_s>> lineOfEnd(const Cut_s& cut);
    void LeaveToRadii(Cut_s& cut, Axis_t) const;
    static bool IsRound(const Cut_s& cut);  // it is told by how far it reaches on each side

    // legs.cpp
    void GatherShortLegs(int part, const Cut_s& bend, std::vector<Chain_s>& legs) const;
    bool IsOfLeg() const;                      // a section along one leg of a bent part: the other ones only stand in its way
    std::vector<Feature_s> EndsOfLeg() const;  // where it is sawn off, else where it is bent

    // figures.cpp
    void GatherFigures();
    std::optional<long> FallBeside(const Turn_s& upright) const;  // in hundredths of a degree; none: neither leg stands upright
    static bool IsSquare(const Turn_s& turn);
    bool IsFittedToTube(const Turn_s& turn) const;

    // holes.cpp
    void GatherHoles();
    bool IsFacedInAnyView(int bolts) const;
    bool IsClearest(int bolts, Axis_t) const;
    bool IsToldAcross(const Holes_s& holes, Axis_t) const;
    std::set<int> BoltsInMain() const;                     // and in what is cast with it
    bool IsCentred(const geometry::Extrema_c& box) const;  // on the main part, across it
    void LeaveMainBetweenHoles();
    bool IsInCentredPlate(int bolts, Axis_t) const;

    // holes_on_arcs.cpp
    std::optional<Vector_c> AxisOfArc() const;
    void GatherAlongArc(const std::vector<Feature_s>& holes);

    // rings.cpp
    void GatherRings();
    void GatherRing(const std::vector<int>& ring);
    Feature_s OnOutline(const Feature_s& ofBox, const Vector_c& along) const;

    // secondaries.cpp
    bool IsCastWithMain(int part) const;
    void GatherSecondaries();
    std::vector<Feature_s> HeightsOfInclined(int plate, const Vector_c& normal) const;
    bool IsSetOutFromItsEdge(int part) const;
    bool IsAtEnd(const geometry::Extrema_c& box) const;
    bool StandsOnSide(const geometry::Extrema_c& box) const;  // of the main part, as a plate that leans out over its end
    bool IsOneOfFlight(int part, const Vector_c& normal) const;
    bool StandsBetween(int part, const geometry::Extrema_c& box) const;
    bool IsBarBeside(int part, const geometry::Extrema_c& box) const;
    std::vector<int> BarsBeside() const;
    bool IsRung(int part, const geometry::Extrema_c& box) const;
    bool IsPositionWanted(int part) const;

    // treads.cpp
    Stair_s StairOf(int part) const;
    void GatherTread(int part, const geometry::Extrema_c& own, Lines_c& lines);
    void LeaveOutTreads();
    void TellSteps(const std::vector<Feature_s>& row);
    void TellSlope(const std::vector<Feature_s>& row);
    void TellLean(const std::vector<Feature_s>& row);
    std::optional<std::pair<Feature_s, Feature_s>> EndsOfPlate(int plate) const;
    bool IsFin(int plate) const;
    bool IsSteep(int plate) const;  // against the main part

    // askew.cpp
    std::vector<Feature_s> WorkPoints() const;
    void TellAngle(const Feature_s& from, const Feature_s& to);  // of an edge against the main part
    std::vector<Feature_s> EndsOf(int part) const;               // of its reference line
    bool IsBarAskew(int part) const;
    bool IsAskewOnTube(const Vector_c& normal) const;  // no view shows the plate, or its holes, square or from the edge
    int SideOf(const geometry::Extrema_c& box) const;  // of the main part, for a line along it
    // Of plates that stand beside each other round a tube each has a line of its own, or nobody could tell them apart.
    static void PutClear(const Chain_s& one, std::vector<Chain_s>& lines);
    void TellSlantOfBar(int part);
    bool IsRepeated(int plate, double height);
    void TellSlant(const Feature_s& low, const Feature_s& high);
    void TellAngleAtFoot(const Feature_s& foot, const Feature_s& tip);  // of a plate that stands on a face of the main part
    void TellAngleRoundTube(int plate);
    void GatherAskew(int plate, const Vector_c& normal, bool isAtEnd);

    // lines.cpp
    void JoinNeighbours();
    static void Put(const Chain_s& one, const geometry::Extrema_c& box, std::vector<Layers_s>& layers);
    void LeaveOutRepeated();
    void JoinRows();

    // bars.cpp
    std::vector<std::pair<int, geometry::Extrema_c>> BarsInView();
    void GatherBars();
    static bool IsOutermost(const Feature_s& end, const std::vector<Feature_s>& covered, Axis_t);  // so the cover tells it
    bool RunAskew(int group) const;                    // and straight, as beside the corners of openings
    std::vector<Feature_s> StrandsOf(int bars) const;  // that the view cuts
    void GatherStrands();                              // where each lies, in one section
    void GatherEachGroup(bool areMarked);              // how far each stays from the faces, in the first view that can tell

    // sections.cpp
    std::vector<Face_s> FacesAcross(Axis_t) const;
    void GatherCover(const std::vector<Feature_s>& ends, Axis_t);
    std::vector<std::vector<Feature_s>> LeavesAcross(Axis_t) const;
    void GatherSection();
    void GatherPlate(int plate);  // that the section shows square: how the main part stands on it

    // overall.cpp
    void GatherOverall();
    void GatherGrid();
    void GatherKnockOff(Axis_t);  // how much the part is shorter than its reference line

    // views.cpp
    bool IsSeenEdgeOn(int plate) const;  // in this view before all others
    bool IsSeenAlongMain() const;
    bool LooksAlong(const drView_s& other) const;  // the line of sight of this view, from before or behind
    bool IsFirstToShowDepth() const;               // lengthwise, along this line of sight
    bool IsFirstToShow(Axis_t) const;
    const drView_s& FirstView() const;

    const drView_s& view;
    const ViewMap_c map;
    const drPartDimensioning_s& settings;
    std::map<std::string, std::vector<Feature_s>> treads;       // by mark: their lower left corners
    std::vector<std::pair<std::string, double>> askewPlates{};  // marks and heights of those whose holes are told
    std::set<int> turned;                                       // parts that stand round a tube
    std::set<std::pair<long, long>> angles;                     // between them, as they are told
    double angleLine = 0;                                       // the outermost one, on paper from the axis of the tube
    std::vector<int> stiles;                                    // bars beside the main part, along it
    std::vector<Feature_s> section;                             // corners of the concrete that the view cuts
    std::set<std::pair<int, int>> chords;                       // of these, by object and word: ends of chords of round openings
};

// views.cpp
Vector_c directionOf(const drView_s&, Axis_t);  // in the model
bool shows(const drView_s&, const Vector_c& direction);

}  // namespace drawings
