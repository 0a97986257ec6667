#pragma once

// Notes go along with their parts, and texts with what their leader lines point to; texts without one go with the hole at which they were
// set, or the part on or beside which they stand. For the library's own sources.

#include <functional>

#include "plana/commands/helpers.h"
#include "plana/lost_by_hand.h"
#include "plana/making/hand_shapes.h"
#include "plana/records.h"

namespace drawings {

void tieNote(int text);                                                          // to the nearest corner of the object that it tells of
bool isTied(int text);                                                           // and nobody has moved it since
void followNotes(const drView_s& before, const drView_s&, const HandShapes_c&);  // these have moved already

// The copy of a text in the drawing of another object: tied to what stands for its thing there, it goes to that with its view.
void passTie(int text, const std::function<int(int)>& roleOf);
void passLevel(int text, const drText_s& original, const drView_s& before);

// As something in the view goes `way`, and stands as far from it on paper as before
Motion_s withThing(const Vector_c& thing, const Vector_c& way, const drView_s& before, const drView_s& now);

LostByHand_s& lostIn(const drView_s&);  // to add to what the user is told of the update

}  // namespace drawings
