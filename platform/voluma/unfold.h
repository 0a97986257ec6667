#pragma once

#include "voluma/builder.h"

namespace solids {

// A bent part laid flat, with its cuts. False, and the body as it was, when it has no bends.
bool Unfold(Body_s&, bool neutralAxis);

}  // namespace solids
