#pragma once

// What a workshop has to make of a part, as one view sees it: cuts and holes, taken from its solid. For the library's own sources.

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "plana/making/features.h"
#include "voluma/query_interface.h"
#include "voluma/solid.h"

struct db_bolt_s;

namespace drawings {

struct Cut_s {  // the faces of one cut, a skewed end, the outline of a contour plate, or where legs of a bent beam meet
    std::string name;
    std::vector<Feature_s> corners;
    geometry::Extrema_c box;
    int edgeOn = 0;  // faces that the view shows as lines: the more, the better it tells the shape
    bool isCurved = false;
    std::vector<geometry::Extrema_c> openings{};       // that a tube running askew has in several walls: the nearest first; else none
    std::vector<geometry::Extrema_c> pieces{};         // of its faces, each in one go: a window that goes through a tube has two
    bool isOpenInFront = false, isOpenBehind = false;  // it ends in the steel at a floor that one sees from there
    bool LooksThrough() const;                         // the view, at the openings
};
std::vector<Cut_s> cutsOf(int part, const drCoordinateSystem_s&);
std::vector<Feature_s> legEndsOf(int part, const drCoordinateSystem_s&);  // both ends of a bent steel beam, on its centre line
int firstCornerOf(int cut);                                               // its word; the others follow
int wordOfOther(int word,
                const std::map<int, int>& cuts);  // of the same corner or turn, where another cut has taken over; by first corners
// Where two cuts meet, each has the corner. A distance along `along` is to go with the one that made the face across it.
void tieToMakers(std::vector<Feature_s>&, const drView_s&, const Vector_c& along);
// The corner with this word when those don't count that another cut has made: they come in where this one runs into it.
std::optional<Vector_c> madeCorner(int part, int word, const drView_s&, const Vector_c& along);
// Cuts are named after what made them. In place of those that the dimensions of a view measured before come their likes in the parts that
// it shows now.
void tieToOwnCuts(const drView_s&);
bool isOnLowerSide(int part, const drCoordinateSystem_s&, const Vector_c& corner);  // of its outline
bool isSection(const drView_s&);
bool extentBetween(const drView_s&, int object, geometry::Extrema_c&);       // of what lies between its planes; false: nothing does
void fitSection(drView_s&, const std::vector<int>& objects, double margin);  // through concrete: to what lies between its planes
struct CutArea_s {                                                           // that a section cuts out of a part
    std::vector<Feature_s> corners;
    std::set<int> chords;  // words of those where it cuts a round opening beside its middle
};
CutArea_s sectionOf(int part, const drView_s&);

struct Turn_s {  // what straight dimensions can't tell: a rounding or bend that the view shows as an arc, a skewed end, or slots on a slope
    enum Leg_e { ANY, SQUARE, LENGTH };  // from a square end, or from the length of the part: a skewed end is there twice
    int word = 0;
    Vector_c centre;
    std::vector<Vector_c> points;  // one: on the middle of the arc. Two: on the legs of the angle, counter-clockwise
    int count = 1;                 // equal roundings
    Leg_e from = ANY;
    bool isWhole = false;     // a circle: one tells its diameter
    bool isBevel = false;     // along an edge
    bool isCompound = false;  // an end that is skewed both ways: each view tells the angle that it sees
    bool IsAngle() const { return points.size() == 2; }
};
bool isTurn(int word);  // else it is that of a corner
std::vector<Turn_s> turnsOf(int part, const drCoordinateSystem_s&);
struct Round_s {    // a rounding, a bend, a round cut or a hole, which the view sees along its axis
    int word = 0;   // one for all that the same cut or group of bolts has made in the part …
    int place = 0;  // … and which of them
    Vector_c centre;
    double radius = 0;
};
bool isRound(int word);  // among the words of turns
std::vector<Round_s> roundsOf(int part, const drCoordinateSystem_s&, unsigned solidMode = solids::ModeUsual);
// Where the edges of its holes reach farthest to the sides: a diameter can be picked there.
std::vector<Feature_s> rimsOf(int part, const drCoordinateSystem_s&);
bool isBentIn(int part, const drCoordinateSystem_s&);                      // and the view shows it
std::optional<Vector_c> normalOf(int plate, const drCoordinateSystem_s&);  // of length 1; none: the part is not flat

struct Holes_s {  // of one bolt group; bolts that miss the parts are not among them
    int bolts = 0;
    std::vector<Feature_s> centres;
    geometry::Extrema_c box;
    Vector_c axis;      // of length 1
    double facing = 0;  // 1: the view looks along them
    double diameter = 0;
};
std::vector<Holes_s> holesOf(const std::vector<int>& parts, const drCoordinateSystem_s&);
bool leansIn(const Vector_c& axis);  // of a hole, in the system of a view: along none of its axes
// Studs need no holes, but somebody has to know where they are welded on.
std::vector<Holes_s> studsOf(const std::vector<int>& objects, const drCoordinateSystem_s&);
std::vector<Holes_s> holesAndStudsIn(const drView_s&);
bool isSlottedIn(const db_bolt_s&, const std::vector<int>& parts);  // in one of them
double widenedIn(const db_bolt_s&, const std::vector<int>& parts);  // by how much holes that stay round are larger in one of them
std::string holeText(int bolts, int world);                         // "4 Ø22"; slots "4 Ø22x40"
struct Sink_s {                                                     // of a countersunk bolt, as the view sees it
    Vector_c centre, axis;
    double diameter = 0;

    bool IsInFront() const { return axis.z > 0; }  // it opens towards the viewer
};
std::vector<Sink_s> countersinksOf(int bolts, int part, const drCoordinateSystem_s&);  // none when it looks from aside
bool isStud(int bolts);

solids::Solid_t plainSolid(int part);  // with its cuts, without holes; null: it has none
bool isBestViewOfCut(const drView_s&, int part, const std::string& cut);
// From where to where a part reaches along `up`, there where it meets the point's line across it; both in the system of the view.
std::optional<std::pair<double, double>> reachAt(int part, const drCoordinateSystem_s&, const Vector_c& p, const Vector_c& up);
std::vector<int> partsIn(const drView_s&);  // of the model, without neighbours; the main one first

// Each thing is told once: in the view of the same object with the highest score, of nearly equal ones in the first.
// A view that doesn't show it answers `unseen`.
inline constexpr double unseen = -1e18;
bool isBestView(const drView_s&, const std::function<double(const drView_s&)>& score);
double scoreIn(const drView_s&, const geometry::Extrema_c& box,
               double clearness);  // of equally clear views the one in which it lies in front
double scoreOfHoles(const drView_s&, int bolts);
bool isBestViewOfHoles(const drView_s&, int bolts);

}  // namespace drawings
