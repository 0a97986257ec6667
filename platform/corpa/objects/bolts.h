#pragma once

// Bolt groups: from the texts of the dialog to places, and from places to lengths and solids.

#include <cmath>
#include <functional>
#include <string>
#include <vector>

#include "corpa/objects/geometry.h"
#include "corpa/records/connectors.h"
#include "indexa/bolts.h"
#include "voluma/solid.h"

namespace model::objects {

constexpr size_t MostBolts = 100;

enum BoltShape_e {
    BOLTS_LISTED = 0,    // x and y list the coordinates of each bolt
    BOLTS_IN_ARRAY = 1,  // distances between columns and rows; rows lie evenly about the axis
    BOLTS_IN_CIRCLE = 2  // x: number of bolts, y: diameter
};

// In the group's own system; empty: unreadable texts or more than 100 bolts.
std::vector<Vector_c> MakeBoltPositions(const std::string& x, const std::string& y, int shape);
// Back to texts. `offset`: how far the group they describe has to be moved.
void DescribeBoltPositions(const std::vector<Vector_c>&, std::string& x, std::string& y, int& shape, double offset[2]);

void ToArray(int group);  // a list of places that make a grid: with its distances, which are easier to change. The bolts stay

void WithoutParts(db_bolt_s&, const std::function<bool(int part)>& isGone);  // the others keep their slots

struct BoltSizes_s {  // of the parts that a bolt is made of, by the catalog or else by common proportions
    double diameter = 0, length = 0;
    double head = 0, headWidth = 0;
    double nut[2] = {}, nutWidth = 0;                       // thickness; 0: none
    double washer[3] = {}, washerWidth = 0;                 // the first under the head, the others under the nuts
    bool stud = false, countersunk = false;                 // a countersunk head lies within what it holds, level with it
    bool rod = false;                                       // the catalog gives it no head: another nut takes its place
    double above = 0;                                       // so far a rod stands over the washer under its upper nut
    ::catalogs::Screw_s screwRow, nutRow[2], washerRow[3];  // of the catalog; without a name when it has none
};
// Of the shortest bolt that is long enough. Valid until the next call.
const BoltSizes_s& SizesOf(const db_bolt_s&, double grip);
bool AreAnchors(const db_bolt_s&);  // they go on into concrete: those of one part, and longer rods through several
// 3/4", where lengths are in inches and it is a size of that system; empty for M20 and M27, which are called so everywhere.
std::string InchSizeOf(double diameter);

// Holes reach so far from a bolt's place, both ways, and on through the wall in which they would end.
double CutLengthOf(const db_bolt_s&);                 // 100 mm unless the group has one
double CutLengthThrough(const db_bolt_s&, int part);  // with which all go through the nearest wall of that part; 0: some pass it by
struct HoleReach_s {
    double low = 0, high = 0;  // along the axis
};
HoleReach_s ReachOfHole(const db_bolt_s&, const solids::Solid_t& part, const Vector_c& at, const Vector_c& axis);  // global

struct BoltStack_s {  // what one bolt goes through; distances along z of the group, from the bolt's place
    double top = 0, bottom = 0;
    double steel = 0;  // of all parts together
    int parts = 0;
    std::vector<bool> isThrough{};  // by the group's list of parts

    double Grip() const {  // it draws them together, so that lengths don't hang on a tenth of a millimetre between them
        constexpr double drawnTogether = 0.5;
        return std::abs(top - bottom - steel) < drawnTogether ? steel : top - bottom;
    }
};
BoltStack_s StackOf(const db_bolt_s&, const Vector_c& at);
// Of all bolts of a stored group. Remembered until the group or one of its parts changes; valid until the next call.
const std::vector<BoltStack_s>& StacksOf(int group);
// Of two clip angles that share a group, each bolt goes through one: this one not through that part, but through the other.
bool GoesThroughTwin(const std::vector<BoltStack_s>&, size_t bolt, size_t part);

bool HasManyBolts(int part);  // so many that who looks at one place does better without the holes elsewhere: "voluma/holes_near.h"
bool MayJoin(int group, int part, int other);  // a group of holes alone doesn't, unless one goes through both
bool EndIn(int group, int concrete);           // anchors or studs, whether or not that part is among those of the group
bool HoldOnePart(int group);                   // or none, though it is to join several; no studs
bool MissTheirOnlyPart(int group);             // some of them, of a group that drills one part alone; no studs
Ids_t PartsMissedBy(int group);                // through which none of its bolts goes, or in which none ends, though it is to hold them
std::vector<Vector_c> HeadsOn(const db_bolt_s&, int part);  // where heads lie on the part, or sunk in it; global
Ids_t PartsAlong(const db_bolt_s&);                         // parts of the model that the bolts hit, from the head on
// An equal bar through which the bolts go after this movement as they go through `part` now, though it may lie otherwise: as the other leg
// of an angle. 0: none
int AlikeThroughWhich(const db_bolt_s&, const geoMatrix4x3_t& by, int part);

}  // namespace model::objects
