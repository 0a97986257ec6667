#pragma once

// Leader lines of marks, which have more settings than those of texts.

#include "plana/trees/tree.h"

namespace drawings {

struct LeaderLook_s {
    double shoulder = 0;  // along the text, before the line turns to what it points to
    double shortest = 0;  // shorter ones are left out
};
void drawLeaderLines(Tree_c&, const drObject_c& owner, int colour, const drArrow_s&, const LeaderBegin_t&, const LeaderLook_s&);

}  // namespace drawings
