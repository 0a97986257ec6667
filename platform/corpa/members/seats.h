#pragma once

// Members that lie on others, hang under them, stand on them or run along them.

#include <cmath>

#include "corpa/objects/place.h"

namespace model::objects {

constexpr double MostSunkBolted = 1.6;  // a sixteenth of an inch; as in the programs of basic joints

// Does the end of a beam lie on the other one, or hang right under it? Flat, or turned about its axis: then it is told so. It may also
// rise over the other one: then a tapered plate lies between them.
bool IsSeated(int bar, PartAxes_s own, const Vector_c& end, int id, const PartAxes_s& carrier, double mostSunk = MostSunkBolted,
              double mostGap = 5, double steepest = 0.21);

// The same of a beam that may taper: at its end it is as high as it is there.
bool IsEndSeated(int id, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& carrier);

// A purlin that hangs over a beam, as over a tapered one that is lower there, is told so; and so deep in it, as where its rafter has got
// another profile.
constexpr double HighestAbove = 80;
double DeepestIn(const PartAxes_s& purlin);
bool HangsOver(int bar, const PartAxes_s& own, const Vector_c& end, int id, const PartAxes_s& carrier);
int HungUnder(int id, const PartAxes_s& own, const Vector_c& end);  // over which it hangs; 0: none

// Does it stand in the beam on which it lay, or a little above it, as that or itself has got another profile or place? It is told so, and
// not spliced to the next one there.
bool HasLeftCarrier(int id, const PartAxes_s& own, const Vector_c& end, const Ids_t& around);

// The short bars that lie along under a joist, on the beams that carry it: the workshop welds them to the joist.
Ids_t SeatsUnder(int joist, const PartAxes_s& own);
bool IsSeatOf(int seat, int joist);

// Does the end of a rafter lie under a purlin, but beside it? Then that rests on the rafter, which ends at something else.
bool EndsBesideWhatLiesOnIt(const Vector_c& end, const PartAxes_s& upper);

// Do two purlins run side by side there, one in the other, as where they lap over a beam?
bool LapAt(const Vector_c& at, const PartAxes_s& one, const PartAxes_s& other);
// The same of those that stand in each other by the edges of their sheets only: they spring into place.
bool AreNested(int one, int other);

// Does a rail run along a flange of that column, outside of it? It may stand a little in it, where the column has got another profile: then
// it is told so.
constexpr double MostAskewBolted = 0.053, MostAskewTold = 0.21;  // sines: up to 3 degrees bolts draw it to the flange
constexpr double MostGapBolted = 5, MostGapTold = 20;
bool RunsAlongside(const PartAxes_s& own, const Vector_c& at, int id, PartAxes_s column, double mostAskew = MostAskewBolted,
                   double mostGap = MostGapBolted);
int ColumnAlongside(int id, const PartAxes_s& own, const Vector_c& end, double mostAskew = MostAskewBolted,
                    double mostGap = MostGapBolted);  // 0: none

// Does a rail for a crane, or another bar too low for bolts between its faces, lie along a flange there? Splice plates would rise above it.
bool LiesAlongFlange(int id, const PartAxes_s& own, const Vector_c& end);

// Does the end of a post stand on a flange of that beam, or under it?
constexpr double SteepestFlange = 37 * M_PI / 180, SteepestRail = 60 * M_PI / 180;  // of stairs
bool StandsOnFlange(const PartAxes_s& post, const Vector_c& end, const PartAxes_s& beam, double steepest = SteepestFlange);

// Does the end of a bar stand in a wider tube, as a stake in its socket? Nobody can weld or bolt it to what lies below that.
bool EndsInSocket(int id, const PartAxes_s& own, const Vector_c& end);

// Does a rod pass through a hole of its size, as between purlins, where its nuts hold it? Rungs and balusters are welded into theirs.
bool PassesThroughHole(int rod, const PartAxes_s& own, int other);
bool EndsBehindHole(int rod, const PartAxes_s& own, const Vector_c& end);

}  // namespace model::objects
