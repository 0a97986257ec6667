#pragma once

#include "plana/selection.h"

int sel_get_hierarchic_level();     // 0 to 9
void sel_reset_hierarchic_level();  // picks take objects as they are, not what they are part of

// What was picked becomes what is selected: by the level, the component, assembly or task that holds it. wantsOne: the click is for one
// object.
void sel_filter_picked_list(drSelection_t& picked, bool& wantsOne, double x1, double y1, double x2, double y2);
