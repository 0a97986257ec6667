#pragma once

#include "corpa/records/rebar.h"

namespace model::objects {

// Reinforcement that was copied or moved without its part, perhaps to another of its faces: a cover that leads out of the concrete there
// turns, and hooks with it.
void CoverWhereItHasCome(int bars);

void BeginWithRange(db_rebar_s&);        // the first bar stands where the range begins, wherever along it the shape was drawn
void BeginAtHandle(int id, int handle);  // one that was moved by hand: where that is the beginning of a range, its bars go there

}  // namespace model::objects
