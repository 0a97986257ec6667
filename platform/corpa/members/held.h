#pragma once

// What holds members together already: connections, and bolts and welds by hand.

#include "corpa/objects/place.h"

namespace model::objects {

Ids_t HeldWith(int part);  // by its bolts and welds

// By its components but one, with what these have made, and perhaps by hand: to itself, and to plates that hold it. Only what lies beside
// another part, or in it: a rail may have hundreds of bars.
enum ByHand_e { ByComponentsAlone, AlsoByHand };
Ids_t JoinedBeside(int part, int exceptBy, int beside, ByHand_e);
Ids_t HeldByHand(int part);

bool HasFailed(int component);  // and has made nothing

// Since its parts have changed it can't be made: its last run has failed, or its bolts go into a tube, where nobody gets at their nuts.
bool IsOutdated(int component);

// By a component, or by hand: bolted or welded to each other, to the same piece, or to plates that hold each other. A brace also where
// its gusset hangs on another bar.
bool AreJoined(int a, const PartAxes_s& own, const Vector_c& end, int b);

// By a component that carries the part there, whatever else has come to that place since then
bool IsCarriedAt(int id, const PartAxes_s& own, bool atEnd);

// Directly, or by a chain of others, as two beams side by side are that end at the same columns
bool HangTogether(int one, int other);
bool HangTogetherIn(const geometry::Extrema_c& place, int one, int other);  // by what holds them there

// Two beams that end over one post, to which somebody has welded or bolted both
bool AreHeldByPost(int one, int other, const Vector_c& end);

// Do two beams go on as each other there, spliced by whatever holds them?
bool AreSplicedAt(const Vector_c& at, double near, int one, int other);

}  // namespace model::objects
