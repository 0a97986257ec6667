#pragma once

// Railings, ladders, gates and stairs: rails and posts, and which of them goes on past the other.

#include <utility>
#include <vector>

#include "corpa/objects/place.h"

namespace model::objects {

bool IsRail(int id, const PartAxes_s& bar);  // a slender tube, also a post

// A rail, a rod or a diagonal that ends at a low post of tube, or passes it: no brace, however steep the stair.
bool IsOfRailing(int id, const PartAxes_s& bar, int post, const PartAxes_s& column);

bool IsToeBoard(int id, const PartAxes_s& bar);  // if there are posts: a level flat

// A low post, or what such posts hold above their feet: rails, rods, small angles and toe boards. No chord of a truss is one.
bool BelongsToRailing(int id);

// Low posts hold it, or nothing that is modelled. No diagonals of a truss end at it, and no rafters, as under a purlin.
bool IsHandRail(int id, const PartAxes_s& rail);
// Two lengths of railing with a gap between them, as over the joint of a bridge, and no post that holds both
bool EndApart(int rail, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& next);
// Does a rail that its posts hold end free, with a gap before that column or the rail of another railing, or beside a beam?
bool EndsBefore(int rail, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& axes);
bool IsRailOfLadder(int id, const PartAxes_s& rail);

// The chord of a truss, or an edge beam, along which a rail runs from end to end. -1: it goes on past its end. 0: there is none
int ChordAlong(int rail, const PartAxes_s& own);

// A rail that is wider than the post at whose head it ends finds no wall there, and lies on it. Over the low posts of a railing, which it
// closes, that needs no greater width.
bool CoversHead(int rail, const PartAxes_s& own, const Vector_c& end, int post, const PartAxes_s& column);

// A tube that ends over the middle of a post: is that its last one, or does another tube go on there?
enum OverPost_e { NOT_OVER_POST = 0, OVER_LAST_POST, GOES_ON_OVER_POST };
OverPost_e EndsOverPost(int rail, int post);

// Does a rail end over the head of a slender post? No splice plates find room there.
bool IsOverPost(const Vector_c& end, const PartAxes_s& rail);

// Does a hand rail run past that column, in front of it?
bool RunsPast(const PartAxes_s& rail, const Vector_c& end, const PartAxes_s& column);

// The posts of a railing through which a knee rail passes, and where
std::vector<std::pair<int, Vector_c>> PostsPassed(int id, const PartAxes_s& own);

// Tubes hold posts of tube. Under another section there is a plate, on a round one a fin: if it is wide enough and runs on beyond that. On
// a column's head it may be narrower, and end over the middle.
bool MayHoldPost(int beam, const PartAxes_s& axes, int post, const PartAxes_s& own, const Vector_c& end);

// Of two slender tubes, as those of a railing: nothing else is there, but perhaps a post below.
bool IsCornerOfRailing(int id, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& next, const Ids_t& around);

// The corner of a gate or a door leaf: its rail carries the stile there. What stands beyond that, with a gap, holds the hinges.
bool IsBeyondOwnCorner(int id, const PartAxes_s& own, const Vector_c& end, int other, const PartAxes_s& main, const Ids_t& around);

// The post of a railing on the stringer of a stair: of its landing, which goes on as a flight; right where it does; or of a flight
enum OnStringer_e { NOT_ON_STRINGER = 0, ON_LANDING, ON_KNEE, ON_FLIGHT };
OnStringer_e StandsOnStringer(int post, int beam);

// The beam at whose side a post of a railing begins, with its wall at that of the beam. 0: none
int BeamBesideFoot(int post, const PartAxes_s& own);
bool TouchesEdgesAlone(int post, int beam);  // it stands beside: of thin flanges, on which hardly any weld carries it

// Where the flight of a stair goes on as its landing, between channels
bool IsKneeOfStringer(int one, const PartAxes_s& a, int other, const PartAxes_s& b);

}  // namespace model::objects
