#pragma once

#include <functional>

#include "corpa/records/rebar.h"

namespace model::objects {

// Another part in which they lie, as long as none of them lies in their own part, where they have one, or beside it. 0: there is none
int OtherConcreteAround(int bars);

// Bars that come up into a wall or column out of the concrete on which it stands, each of them at its first and its last place
Ids_t StartersIn(int part);
// Bars from below lap with those of the original, and none do with those of its copy, though that stands on concrete.
bool HasLostLapBelow(int copy, int original);
// The concrete below the part out of which they come. 0: there is none, or it is too thin for them
int ConcreteOfStarters(int bars, int part);

// In concrete that stays while their own part moves, as starters may
bool StandInOthers(int bars, const std::function<bool(int)>& isMoving);

// Reinforcement that was copied or moved without its part. In other concrete it belongs to that. At another face of its own part a cover
// that leads out of the concrete turns, and hooks with it.
void SettleWhereItHasCome(int bars);

void BeginWithRange(db_rebar_s&);  // the first bar stands where the range begins, wherever along it the shape was drawn
// Who moves a corner of bent bars along their range, or the end of straight ones where it begins, means that beginning: else all of them
// would lean. Answers the handle to move.
int MeantHandle(int id, int handle, const Vector_c& by);
void BeginAtHandle(int id, int handle);  // one that was moved by hand: where that is the beginning of a range, its bars go there

}  // namespace model::objects
