#pragma once

// The work of frames.h, in several files: parts that stand in one piece are a thing, which goes along whole when a bay gets another width.

#include <map>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "corpa/objects/alike_measures.h"
#include "corpa/objects/frames.h"
#include "corpa/objects/straight_member.h"
#include "corpa/records/part.h"

namespace model::objects {

class Things_c {
public:
    Things_c(const std::vector<Reach_s>& all, const Vector_c& direction, const GridPlan_s& plan, BayShift_c& shift, const Stairs_c& stairs,
             const Trusses_c& trusses)
        : all(all), direction(direction), plan(plan), shift(shift), stairs(stairs), trusses(trusses) {
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    }
    ThingWays_s Ways();

private:
    static constexpr double OnLine = 50, AtLine = 350, Narrow = 500, Before = 100;
    static constexpr double Steep = 0.02, Falling = 0.004;

    struct Thing_s {
        Ids_t parts;
        double low = geometry::Extrema_c::big, high = -geometry::Extrema_c::big;
        std::map<size_t, double> lines;     // at which it ends, and where
        std::optional<double> heldAt = {};  // the line where a wall ends that one of them touches
        bool IsNarrow() const { return high - low < Narrow; }
    };
    struct Run_s {
        const Reach_s *first, *last;
    };
    struct Wall_s {
        const Reach_s* reach;
        Ids_t beside;
        std::set<size_t> lines;   // at which it stands
        bool canStretch = false;  // between what holds its ends
        bool isOfShaft = false;
    };
    using Place_t = std::tuple<std::string, double, double>;      // of what is alike, in height and along the axis
    using Row_t = std::map<double, std::vector<const Reach_s*>>;  // by their place along the axis: those in line with each other

    // --- What makes one thing, and how far it goes: frames.cpp
    // A stair from line to line goes with that at which more of it ends, and the landing at the other one gets longer. Empty: a flight ends
    // there.
    Ids_t landingAtOtherLine(const Thing_s& stair);
    // What stands in a bay that keeps its width goes with that, whatever railing leads on from there: this gets longer or shorter.
    std::vector<Thing_s> partedAtRails(const Thing_s& thing);
    std::vector<Thing_s> thingsAmong(const Ids_t&);
    std::optional<double> wayOf(const Thing_s& one);
    double wayOfPlace(double low, double high) const;
    // Over the line at its other end, where the bay has got too narrow for it.
    bool isPushedOut(const Thing_s& one);
    // Loads lie on what carries them. One that ends at nothing within its bay, as drifted snow and stored goods do, keeps its size.
    void keepLoad(const Reach_s& load);
    Ids_t partsAt(const Vector_c& p) const;

    // --- What stands and lies around a part: things_around.cpp
    static bool isOpening(int id);
    static int castOf(int id);
    static bool isAcross(const Reach_s& one);
    static bool isBody(const Reach_s& one);
    static bool isFloor(const Reach_s& one);  // or an opening in one
    bool isWall(const Reach_s& one) const;    // of concrete
    bool isLevel(const Reach_s& one);
    bool isSloping(const Reach_s& one, double least = Steep) const;  // as rafters, arches and diagonals
    static bool isStripFooting(const Reach_s& one);
    bool isAtLineAlong(const Vector_c& p, double near) const;  // which runs in the direction of the change
    Vector_c ofGrid(const Vector_c& p) const;
    std::vector<double> waysOfPoints(const Reach_s& one, double low, double high) const;
    std::map<size_t, double> linesOf(double low, double high) const;
    bool isOpenBay(double from, double to) const;  // and no gate or door
    const Member_s* memberOf(const Reach_s& one);
    const std::vector<geometry::Extrema_c>& piecesOf(const Reach_s& one);  // boxes along the grid, of each leg
    static double gapOf(int id);
    bool touch(const Reach_s& one, const Reach_s& other);
    bool hangsBefore(const Member_s& a, const Member_s& b);  // as the leaf of a gate before its post
    std::vector<const Reach_s*> findBeside(const Reach_s& one);
    const std::vector<const Reach_s*>& beside(const Reach_s& one);  // what touches it
    std::vector<const Reach_s*> membersUnder(const Reach_s& post) const;
    std::vector<const Reach_s*> postsNear(const Reach_s& one);  // in the same wall
    bool isAtFrame(const Vector_c& p, int self);                // or ends before it, as rails on a flange do
    // With the pieces that go on in line with it, end to end
    const Run_s& runOf(const Reach_s& one);
    bool goesOn(const Reach_s& one);
    // A knee rail or a toe board passes posts of its railing that go on above it.
    std::vector<const Reach_s*> postsUnder(const Reach_s& rail);
    const Reach_s* postAt(const Reach_s& rail, double end);      // or with the end on its flange
    const Reach_s* postPassed(const Reach_s& rail, double end);  // shortly before it ends
    const Reach_s* padAt(const Reach_s& beam, double end);  // or a wide footing, pier or beam, on a line farther away than others reach
    // Concrete near this place on which a beam lies with a bearing plate and grout between them
    std::vector<const Reach_s*> bearersUnder(const Reach_s& beam, double at);

    // --- What runs from line to line, and so makes no thing: things_of_frame.cpp
    bool standsOnLines(const Reach_s& one);  // columns and what leads from one to the other, or as far as wide footings meet there
    bool standsOnLoose(const Reach_s& one);  // as a railing on a platform does, though it stands on a line
    // But not where the next piece of a rail goes on, unless the frame holds it there.
    std::map<size_t, double> linesWhereEnds(const Reach_s& one);
    size_t linesReached(const Reach_s& one);
    // From one to another, or over some that carry it.
    bool reachesLines(const Reach_s& one);
    bool isCarriedAt(const Reach_s& one, double line);
    bool reachesLinesWithOthers(const Reach_s& one);  // that go on in line with it, as the lengths of a ramp or of a chord do
    bool runsOn(const Reach_s& one) const;            // a stringer ends at its landing, whatever line is near
    // From a splice in the bay, where one of the frame ends: they are as one piece.
    bool goesOnToLine(const Reach_s& one);
    bool isBetweenLengths(const Reach_s& one);  // of the frame, as the middle of a chord is that comes in three
    // A hand rail all along a bay, or past a line, as one does that ends at a stair: its posts stand on the frame and keep to their lines.
    bool isRailOfFrame(const Reach_s& one);
    // And on nothing else there, as an aisle step does on a row of seats: that holds none of its ends.
    bool liesOnLonger(const Reach_s& one, const Vector_c& end);
    // The bottom chord of a lattice purlin ends somewhere in the bay. It is as long as the diagonals need that hold it on the other chord,
    // which reaches the lines. Empty: it is no such chord.
    Ids_t websAbove(const Reach_s& chord);
    bool standsAlongFooting(const Reach_s& wall);  // which holds none of its ends, as precast panels show

    // --- What goes together though it may not touch, such as both posts of a gate: things_together.cpp
    // What lies on posts of its own ends at these, though the next lines may be near, as long as nothing there holds it.
    void findPlatforms();
    // Two posts under a beam that goes on, or between two rails.
    void findGates();
    // Two posts with a header between them and nothing below it, where the rails of the wall end.
    void findDoorways();
    // Two beams between the same two others, as round the hatch or the unit on a roof. Joists between two girders are none.
    void findOpenings();
    bool isOfWindow(int post);
    void findPads();
    // Pads and posts some grout below the foot of a post, or below the floor on which that stands.
    Ids_t under(Vector_c foot, int self);
    // Between two pieces of one wall.
    void findDoors();
    // Equal ones side by side, as for pipes, that lie closer to each other than to a line.
    void findRowsOfOpenings();
    bool isPlank(const Reach_s& one) const;  // that lies across
    // Neither steel nor concrete, such as solar modules: they come in one size.
    bool isBoughtPlate(const Reach_s& one, const db_part_s& part) const;
    // Of precast floors, and plates that are bought: they stay as wide as they are made, each with the nearest line, as far as the next one
    // and its openings.
    void findPlanks();

    // --- Walls, and shafts made of them: things_of_walls.cpp
    // At which a wall ends, or which it passes shortly before.
    std::optional<double> lineAtEnd(const Reach_s& wall, double end) const;
    // The line where another wall ends, and this one begins.
    std::optional<double> lineBeside(const Reach_s& wall, const Reach_s& other) const;
    std::map<int, Wall_s> looseWalls();
    // A wall that runs from line to line has its doors at a distance from the nearest line, with the pieces between and above them.
    void stretchBesideDoors(std::map<int, Wall_s>& walls);
    // Walls that touch each other, or have a door between them, go in one piece, and neither floors nor beams hold one of them. Where they
    // would tie two lines together, the longest gets another length: rather one that runs on alone than one of two side by side, as a
    // shaft has them.
    void findCores();
    // Beside another line, on which a beam ends that comes from a line. Null: on none, or the beam is part of a platform.
    const Reach_s* postAtEnd(const Reach_s& beam);
    // Where this wall or post begins.
    bool endsAt(const Reach_s& one, const Reach_s& wall) const;
    bool isLowAt(const Reach_s& one, const Reach_s& other) const;
    bool isHighAt(const Reach_s& one, const Reach_s& other) const;

    // --- What divides a bay evenly: things_in_rows.cpp
    Place_t placeOf(const Reach_s& one);
    bool isPostOfStair(const Reach_s& one);  // also where its railing goes on round a gallery
    // A railing on a stringer that keeps to its line: it doesn't go with the steps that end close beside it.
    bool isOnStringer(const Reach_s& one);
    bool isWallOfCore(const Reach_s& one);  // with others to one side of it
    // Beams, posts and cross walls in a row at equal distances go on dividing their bay.
    void findRows();
    // Of those that don't divide their bay, two keep their distance if they take up to half of it, and more if it is always the same.
    void keepTogether(std::vector<const Reach_s*>& row);
    // With others that go their own ways: those that divide a bay, and flights
    bool isSetOut(int id);
    // Beams that all do keep to their lines, even where nothing there carries the girders between them.
    bool lieOnLines(const auto& places) const;
    void addPurlin(const Reach_s& one);
    bool isSplicedInBay(const Reach_s& girder);
    const Reach_s* girderUnder(const Reach_s& purlin);  // null: none that slopes, or passes a line
    Run_s lengthsOf(const Reach_s& girder);             // that slope on as one, as those of a ramp; else itself
    // Those at equal distances keep to that where none lies on a line between them, and the outermost stay as far from the ends of their
    // girder.
    void keepDistances(const Reach_s& girder, const Row_t& purlinsThere);
    // They share the bay at whatever distances they lie, also when something touches them. Two may be the headers of a roof light.
    void findPurlins();
    void findPurlinsOnNodes();  // of trusses, and their posts
    // Null: it doesn't lie on a slope of the frame, nor on a girder that passes some. Not `isOfFrame`: on any slope.
    const BayShift_c* linesOfRoof(const Reach_s& one, bool isOfFrame = true);
    const BayShift_c* linesOfRoof(const Thing_s& one);               // of purlins, and posts between chords; null: it is none
    const BayShift_c* linesOfNode(const Reach_s& chord, double at);  // of a truss; null: no diagonal ends there
    bool isHeld(int id);                                      // by the frame: a beam at both ends or on two girders, a post at its head
    bool liesOnFrame(const Reach_s& joist);                   // whatever its overhangs
    bool isOnJoist(const Reach_s& post);                      // of such a row, or hangs from it
    bool isAtWall(const Vector_c& end, const Reach_s& beam);  // along which it may lie elsewhere, as on that of a shaft
    // Or on a line, as chequer plates and wall panels do.
    bool endsOnRow(const Reach_s& plate, double edge, const std::unordered_set<int>& row);
    double evenly(const BayShift_c& lines, double at);
    bool isHeldAtEnds(const Reach_s& one);  // by lines or the frame; of several lengths only the outer ends are
    // Also when they are joined by pieces between them, as wind posts by rails. False: they belong to something else, as to a stair.
    bool shareOut(const Thing_s& thing);
    std::optional<double> wayOfBeamOn(const Thing_s& post);  // of one that divides a bay and lies on its head
    // What touches beams or posts that divide a bay, or a piece between them, goes with the nearest of those. So does what stands close
    // beside such a post, as beside a line.
    std::optional<double> wayOfRowAt(const Thing_s& thing);
    // The frame of a chimney or a unit on a roof stays as wide as it is. So the joists on which it stands keep their distance, and with
    // them those that go on behind a girder. False: it stands on none
    bool holdJoistsUnder(const Thing_s& frame);
    void shareBesideFrames();  // what is left there

    // --- What runs between things, and gets longer or shorter with them: things_between.cpp
    // Those that lie at a thing go with that.
    std::vector<double> waysOfCorners(const Reach_s& floor, const std::unordered_map<int, double>& known);
    // Gratings and plates that meet between two lines go on doing so, also with no beam below.
    void meetInBays(ThingWays_s& found);
    BayShift_c::Ends_s waysOfEnds(const Reach_s& one, const std::unordered_map<int, double>& known);
    // What runs from a line to a core, and the pieces beside a door, which keeps its width.
    void stretchBetween(ThingWays_s& found);
    // Where the next length of a rail goes on between two posts, of which the ways are known. None: no such joint
    std::optional<double> wayOfJoint(const Reach_s& rail, double end, const std::unordered_map<int, double>& known);
    // Rails from post to post, or from a line to a post, end there whatever ways these go. So do footings from pad to pad, and walls from
    // pier to pier.
    void followPosts(ThingWays_s& found);
    // A strip footing stays under its wall, also with a floor between them.
    void stayUnderWalls(ThingWays_s& found);
    // A hand rail that ends between two lines reaches as far past its last post as before.
    void endBesidePosts(ThingWays_s& found);
    // Two lengths of a railing still meet: over their post, else where the one ends that keeps its length.
    void meetOverPosts(ThingWays_s& found);
    // Along a flight that gets longer its steps stay even, and so do the posts and rails on it.
    void followStringers(ThingWays_s& found);

    // Posts of trusses, and the lengths of chords that end there
    void stayAtNodes(ThingWays_s& found);

    // --- Equal bars close to each other, as those of a rack before an intake: things_of_racks.cpp
    using Rack_t = std::vector<const Reach_s*>;  // in their order, within one bay
    std::vector<Rack_t> findRacks(const std::unordered_map<int, double>& ofRailings);
    // They share the room between the outermost ones. So spacers between two of them get as long as their gap, and rods still join them
    // all.
    void spreadRacks(ThingWays_s& found, const std::unordered_map<int, double>& ofRailings);
    void followRack(const Rack_t& rack, ThingWays_s& found);

    const std::vector<Reach_s>& all;
    const Vector_c direction;
    const GridPlan_s& plan;
    BayShift_c& shift;
    const Stairs_c& stairs;
    const Trusses_c& trusses;
    std::unordered_map<int, const Reach_s*> reaches;
    std::unordered_map<int, std::optional<Member_s>> members;
    std::unordered_map<int, std::vector<geometry::Extrema_c>> pieces;
    std::unordered_map<int, Run_s> runs;
    std::unordered_map<int, bool> reachingRuns;  // by their first pieces
    std::unordered_map<int, bool> setOut;
    std::unordered_map<int, std::vector<const Reach_s*>> neighbours;
    std::unordered_set<int> loose;      // what doesn't run from line to line
    std::unordered_set<int> onPosts;    // of these, what ends near two lines
    std::unordered_set<int> handRails;  // along the frame, on posts that stand on it
    std::unordered_set<int> ofWindows, jambs;
    std::unordered_map<int, Ids_t> goesWith;
    std::unordered_map<int, int> footingOf;              // the post that stands on it alone
    std::vector<std::pair<int, int>> doors;              // the pieces of wall beside them
    std::vector<std::vector<const Reach_s*>> withDoors;  // walls, in their pieces
    std::unordered_map<int, double> heldAt;              // walls: the line where another one ends that they touch
    std::set<int> spanning;                              // from a line to a core
    AlikeMeasures_c alike;
    std::set<Place_t> even;
    std::map<double, double> asideOf;  // where they would be even: what else stands there goes along
    std::unordered_set<int> purlins;
    std::unordered_map<int, double> ofRow;  // the way of purlins at equal distances
    // Joists, by profile, height and place: how far from where they would be even
    std::map<std::pair<std::string, double>, std::map<double, double>> underFrames;
    std::unordered_set<int> rows, between;  // what divides a bay evenly, and the pieces that end there
    std::unordered_map<int, double> ways;
};

}  // namespace model::objects
