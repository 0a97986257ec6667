#pragma once

// Members that lean against others, and hold them upright.

#include "corpa/objects/place.h"

namespace model::objects {

bool IsOfBracing(int part);                // angles, flats, rods and round tubes
bool LeansAgainst(int part, int support);  // as a brace does, and no rail of a stair
bool Leans(int id, const PartAxes_s& bar, int support, const PartAxes_s& carrier);
bool IsBrace(const PartAxes_s& bar, const Vector_c& supportAxis);
bool IsFlatBrace(int id, const PartAxes_s& bar, const PartAxes_s& column);  // those between two columns brace them however little they rise
bool IsTieRod(int id, const PartAxes_s& bar, const PartAxes_s& support);    // between two beams, however squarely it meets them
bool IsSkewBeam(int id, const PartAxes_s& bar, const PartAxes_s& support);  // a level beam that meets another one at a sharp angle

// Pipes that leave another one, or a level tube, at whatever angle are welded to it. Their far ends are free, also behind bends: braces are
// held there.
bool AreBranchesOfPipe(const Ids_t& branches, int pipe, const Vector_c& at);

// Two angles, flats or channels that brace as one, with room for a gusset between them: drawn as twins or one by one.
bool AreBackToBack(int one, const PartAxes_s& a, int other, const PartAxes_s& b);

// Columns of portals and masts lean a little. For the beam or brace that ends there they are columns like others.
bool IsLeaningColumn(int id, const PartAxes_s& column, const PartAxes_s& beam);
bool EndsAtLeaningColumn(int part, int column);

// The bracing of a roof or a floor leans against beams; that of a wall stands over them.
bool LeansInPlan(int id, const PartAxes_s& brace, const PartAxes_s& beam);

// Bracing that lies flat ends at the beams and chords that it braces, and carries none of them.
bool IsWindBraceOf(int brace, const PartAxes_s& axes, const PartAxes_s& beam);

bool EndsAsBraceAt(int id, const PartAxes_s& bar, const Vector_c& place);

}  // namespace model::objects
