#pragma once

// Trusses and lattice girders: which bars are their webs, and which chords hold them.

#include "corpa/objects/place.h"

namespace model::objects {

// A tube between two chords, one above the other: the workshop welds the whole truss. Ties that lie between two trusses are no such.
bool IsOfTruss(int chord, int member);

// Does a chord hold that end of a bar? It runs past it, or it is the flattest of all that end in the last node of a truss. All are tubes.
bool HoldsEnd(int id, const PartAxes_s& chord, int member, const PartAxes_s& bar, const Vector_c& end);

// The posts of a truss are no columns: what comes to their ends is the chord's.
bool EndsAtChord(int post, const PartAxes_s& axes, const Vector_c& place, const Ids_t& around);

// A post of tube between chords of another section, which more tubes hold apart: it is no column of theirs either.
bool IsPostOfTruss(int post, const PartAxes_s& axes, int chord, const PartAxes_s& own);

// A tube that is welded between the flanges of two chords, as in a lattice girder of beams, or an angle on the stems of two tees. It takes
// more of them to make one: what braces a storey are one or two. One chord may be a tube if diagonals tell the girder from a railing, and
// angles are welded to flanges if there are posts among them, too.
bool IsWebOfGirder(int id, const PartAxes_s& bar, int chord);

// Diagonals come to its ends, too. Where a stair's knee rail ends there is no chord.
bool IsPostOfGirder(int post, const PartAxes_s& axes, const Vector_c& place, double near, const Ids_t& around);

// What comes to the web of a beam where a post of tube stands on it, or hangs from it, is the beam's.
bool IsHeldBesidePost(const PartAxes_s& own, const Vector_c& end, int post, const PartAxes_s& axes, const Ids_t& around);

}  // namespace model::objects
