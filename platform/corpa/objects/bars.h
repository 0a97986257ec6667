#pragma once

// From the record of reinforcement to its bars: sizes and hooks from the catalog, the geometry from Armora. Points are in the system
// of the record.

#include <array>
#include <functional>
#include <utility>

#include "armora/bars.h"
#include "corpa/records/rebar.h"

namespace model::objects {

struct Bars_s {
    std::vector<reinforcement::Bar_s> longitudinal, cross;  // only meshes have cross bars
    std::vector<char> debonded;                             // for each longitudinal one; empty: none is
};
Bars_s MakeBars(const db_rebar_s&, bool isLocal = false);  // the record is in the current system, not as it is stored
// After its points: what a record says by codes, so that bars, covers and hooks turn with them, or become their mirror image.
void TurnWithPoints(db_rebar_s&, const db_rebar_s& before, const geoMatrix4x3_t& by);
void CoverInSpace(db_rebar_s&);  // new bars: where their corners lie in no plane, each leg has its cover on two sides
// New bars: hooks of a straight one turn away from the face beside which it lies.
void HookIntoConcrete(db_rebar_s&, const std::function<double(const Vector_c&, const Vector_c&)>& concreteBetween);
// New bent bars: legs whose cover would lead out of the part have it on their other side. Asks how much concrete lies between two points.
// New bent meshes: what lies outermost has the cover.
void CoverLegs(db_rebar_s&, const std::function<double(const Vector_c&, const Vector_c&)>& concreteBetween);
// New bars: the faces where they end askew. Asks how far the concrete goes on from a point.
void FindSkewEnds(db_rebar_s&, const std::function<double(const Vector_c&, const Vector_c& direction)>& concreteFrom);
void TurnSkewEnds(db_rebar_s&, const geoMatrix4x3_t& by);  // after its points, when its part has got another shape
void ForgetLegs(db_rebar_s&);                              // it gets other corners
void DrawLegsInCover(db_rebar_s&);  // the same bar, whose points have the cover of such legs: it can be divided and joined
bool CoverLegsAs(db_rebar_s&, const db_rebar_s& drawn);  // with its own cover, to the sides where the other one lies. False: it can't
bool IsMirrorImage(const db_rebar_s&);                   // its covers count to other sides than those of a bar with these points
std::vector<Vector_c> MeshOutline(const db_rebar_s&);    // closed: the last point is the first one

struct MeshHoles_s {  // where openings of the part cut a flat mesh
    Vector_c origin, x, y;
    std::vector<std::vector<Vector_c>> holes;
};
MeshHoles_s MeshHoles(const db_rebar_s&);

bool IsMesh(const db_rebar_s&);
bool IsTooFine(const db_rebar_s&);  // a mesh or a group with more bars than are made; those of a group then lie farther apart
double BarDiameter(const std::string& grade, const std::string& size);  // nominal; without a catalog entry the number in the size
std::vector<double> BarDiameters(const std::string& grade, const std::string& sizes);  // "2*8 10": 8, 8, 10
db_hook_s HookOfCatalog(const db_rebar_s&, const db_hook_s&);                          // standard hooks take their values from the catalog
db_hook_s CompleteHook(const db_rebar_s&, const db_hook_s&);                           // and keep their length when that gets others
int ShapeCount(const db_rebar_s&);  // polygons that are shapes; the next one is the line of places
bool Distribution(const db_rebar_s&, Vector_c& a, Vector_c& b);
Vector_c RowOf(const db_rebar_s&);  // from the first one of equal bars to the last one. None: they aren't such
// Where to ask for the concrete around bars, as shares of a leg and of the row: starters may leave their part before their middle, and at
// the beginning of their row another wall may stand.
constexpr std::array<std::pair<double, double>, 8> PlacesOnBars{
    {{0.1, 0}, {0.5, 0}, {0.9, 0}, {0.1, 0.5}, {0.3, 0.1}, {0.5, 0.7}, {0.7, 0.3}, {0.9, 0.9}}};
reinforcement::Spacing_s SpacingOf(const db_rebar_s&);  // of a group
// The range of a group has got another length. Where its list of spacings filled it, the widest ones take up the difference.
void SpreadAsBefore(db_rebar_s&, const db_rebar_s& before);

}  // namespace model::objects
