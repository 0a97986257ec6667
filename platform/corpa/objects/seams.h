#pragma once

// Where the seams of a weld run. Global coordinates.

#include <optional>
#include <vector>

#include "corpa/objects/co_weld.h"

namespace model::objects {

// Seam 1 above, 2 below the line. A weld with a polygon has it as its one path; others run where the parts touch.
std::vector<WeldCrossSection_s> SeamOf(const db_weld_s&, int seam);

// Of the longest stretch of its first seam, where a symbol stands. Without one, where its parts meet. Remembered until one of them changes.
std::optional<Vector_c> MiddleOfSeam(const db_weld_s&);

bool HasSeam(const db_weld_s&, int seam);  // it has a type or a size

// The same as far as it is welded, and on the side where the sizes of this seam hold: with AISC marks those below the line are the arrow's.
// Where only the other side can be welded, as on a polygon, the only seam lies there.
std::vector<WeldCrossSection_s> WeldedSeamOf(const db_weld_s&, int seam);
double WeldedLengthOf(const db_weld_s&, int seam);

// The cross section that the user drew for it: x along `a`, y along `b` of its runs. Empty, and 0: there is none that encloses something.
std::vector<Vector_c> OwnSectionOf(const db_weld_s&, int seam);
double OwnSectionAreaOf(const db_weld_s&, int seam);

bool LieApart(int part, int other);  // too far for any weld between them
// Likewise, also where one ends between the flanges of the other, before its web, or touches it with a tip alone
bool JoinsNothing(const db_weld_s&);
bool HasNoLength(const db_weld_s&);  // they may lie closer, but no seam runs where they should touch

}  // namespace model::objects
