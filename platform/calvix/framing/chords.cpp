/*
 * Moves the ends of steep bars onto the axes of flat ones that they stop short of. For an end of a
 * part it first looks for a column whose middle the end lies in, then for reasons to leave the end
 * alone, and last for the nearest chord. Candidates are read from a copy of the bars, and from
 * boxes and bodies made before the first move, so a bar moved earlier doesn't change what later
 * ones find.
 */
#include "calvix/framing/builder.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "calvix/bodies.h"
#include "calvix/state.h"
#include "geometry/geo_box_index.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"

// Members of trusses go on to the axes of the chords.

using geometry::Distance;
using geometry::Dot;

namespace analysis::framing {

// Columns, posts and braces that stop at the face of a beam reach its axis, so that neither bends the line of the other one.
void Builder_c::ExtendToChords() {
    const std::vector<Bar_s> before = frame.bars;
    const geoBoxIndex_c boxes = BoxesWithBodies();
    constexpr double flat = 0.3, inLine = 5;
    for (size_t own = 0; own < before.size(); ++own) {
        Bar_s& bar = frame.bars[own];
        const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
        if (steepnessOf(bar) < flat || bar.reach < 0 || bar.isExact || bar.keepsAxis || !part || isMoved(*part)) continue;
        for (const bool isLast : {false, true}) {
            // Where a bent part goes on to its next piece there is no end to move.
            if (!(isLast ? bar.IsLast() : bar.IsFirst())) continue;
            Vector_c& end = isLast ? bar.b : bar.a;
            const Vector_c out = geometry::Normalised(isLast ? bar.b - bar.a : bar.a - bar.b);
            const auto moveTo = [&](const Vector_c& place) {
                // Asked before the move, since IsLast depends on the length. If a bar of 3000 is
                // drawn back to 2950, whole must shrink with it, or 2950 > 2999.9 would fail and
                // the bar would no longer count as the last.
                const bool hasEndOfPart = bar.IsLast();
                end = place;
                if (hasEndOfPart) bar.whole = std::min(bar.whole, bar.before + bar.Length());
            };
            const auto isColumnBesideLine = [&](uint32_t i) {  // its own line, and the end is in its middle
                const Bar_s& column = before[i];
                return column.part != bar.part && isUpright(column) && !isUpright(bar) && geometry::Length(column.toMiddle) > inLine &&
                       !AreApart(bar.part, column.part) &&
                       geometry::DistanceToSegment(end, column.a + column.toMiddle, column.b + column.toMiddle) < inLine;
            };
            const std::vector<uint32_t> here = boxes.FindAround(end, inLine);
            if (const auto column = std::ranges::find_if(here, isColumnBesideLine); column != here.end()) {
                // toMiddle leads from the column's axis to its middle, so taking it off puts the
                // end on the axis.
                moveTo(end - before[*column].toMiddle);
                continue;
            }
            const auto isSteeperOne = [&](uint32_t i) {  // which has the end on its axis already
                return before[i].part != bar.part && staysFor(bar, before[i]) &&
                       geometry::DistanceToSegment(end, before[i].a, before[i].b) < inLine;
            };
            const auto goesOn = [&](uint32_t i) {  // from a splice below or above the beam
                const Bar_s& next = before[i];
                // Both ends of the other bar, measured outwards from this end. Of a length of 2000
                // more than 1998 must remain, so it runs nearly in line; it must also start about
                // here and go on past the reach.
                const auto [from, to] = std::minmax({Dot(next.a - end, out), Dot(next.b - end, out)});
                return next.part != bar.part && to - from > 0.999 * next.Length() && std::abs(from) <= packing && to > bar.reach &&
                       geometry::DistanceToSegment(end, next.a, next.b) < bar.reach;
            };
            if (std::ranges::any_of(here, isSteeperOne) || std::ranges::any_of(boxes.FindAround(end, packing), goesOn)) continue;
            const auto isOtherHalf = [&](uint32_t i) {  // of a Λ or V: drawn to the middle of a beam, both go to one place of its line
                const Bar_s& other = before[i];
                return other.part != bar.part && steepnessOf(other) >= flat && !staysFor(other, bar) &&
                       std::min(Distance(end, other.a), Distance(end, other.b)) < inLine;
            };
            const bool hasOtherHalf = std::ranges::any_of(here, isOtherHalf);
            const Body_s drawnOut = bodies[own].DrawnOut(isLast, bar.reach);
            double least = 1e300;
            Vector_c onNearest;
            for (const uint32_t i : boxes.FindAround(end, bar.reach + packing)) {
                const Bar_s& chord = before[i];
                if (chord.part == bar.part || chord.reach < 0 || steepnessOf(chord) >= flat || AreApart(bar.part, chord.part)) continue;
                if (gapBetween(drawnOut, bodies[i]) > packing) continue;
                const double depth = chord.reach + geometry::Length(chord.toMiddle);
                Vector_c onChord = chord.At(geometry::PlaceOnSegment(end, chord.a, chord.b));
                if (hasOtherHalf) {
                    const Vector_c aside = geometry::Normalised(geometry::Cross(out, chord.b - chord.a));
                    // The nearest place on the chord is taken here, not the one where the bar's
                    // line would cross it, so that both halves come together. It must lie within
                    // the depth and at most 5 mm out of the plane of bar and chord.
                    if (Distance(end, onChord) > depth || std::abs(Dot(onChord - end, aside)) > inLine) continue;
                } else {
                    Bar_s drawn = bar;
                    drawn.a = end;
                    // A slanting bar has a longer way to the same depth: 150 at a steepness of
                    // 0.6, with a reach of 50, gives 250 + 50 + 1 = 301.
                    drawn.b = end + out * (depth / std::max(steepnessOf(bar), flat) + bar.reach + 1);
                    double onDrawn = 0, place = 0;
                    if (nearestPlaces(drawn, chord, onDrawn, place) > inLine) continue;
                    // The place on the bar's own line, not on the chord's, so that the bar keeps
                    // its direction.
                    onChord = drawn.At(onDrawn);
                }
                if (Distance(end, onChord) >= least) continue;
                least = Distance(end, onChord);
                onNearest = onChord;
            }
            if (least < 1e300) moveTo(onNearest);
        }
    }
}

}  // namespace analysis::framing
