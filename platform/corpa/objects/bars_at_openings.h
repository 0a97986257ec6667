#pragma once

// Bars that lie along an edge of an opening, or end at it, belong to that opening.

#include <map>
#include <set>
#include <vector>

#include "corpa/objects/part_shapes.h"
#include "corpa/records/rebar.h"

namespace model::objects {

// A bar goes with what it was drawn along, or up to: so far beside it. Past an opening its ends keep their length, up to that of an
// anchorage; what reaches farther ends at something else. Bent bars keep their legs.
constexpr double BesideEdge = 150, LongestAnchorage = 1000, LongestLeg = 2000, LargestCover = 80;

// The openings that these bars trim: the nearest one of the first bar, and that of the last one, and those at which they end. How far they
// go with each. Starters end somewhere beside their wall's bars: at an opening only if all of them do.
std::map<size_t, double> TrimmedBy(const db_rebar_s&, const Shapes_t& part, const std::vector<Change_s>& openings,
                                   bool areStarters = false);
// Of one that isn't a rectangle only that piece beside which a row of bars lies: those at an octagon or an oval end at different places.
Change_s PieceBeside(const db_rebar_s&, const Change_s& opening);
// Stirrups along an edge of an opening, as those of a lintel, make one cage with the bars in them: all of these belong to it. By bars.
using Cages_t = std::map<int, std::set<size_t>>;
Cages_t CagesAt(const Ids_t& bars, const std::vector<Change_s>& openings);
void AddCages(const Cages_t&, int bar, std::map<size_t, double>& trimmed);
bool IsFlatMesh(const db_rebar_s&);
std::vector<Vector_c> LastOfRow(const db_rebar_s&);  // of equal bars, where their range ends. Empty: there is no such row
bool GoesThrough(const geometry::Extrema_c& opening, const geometry::Extrema_c& leg, Axis_t);

}  // namespace model::objects
