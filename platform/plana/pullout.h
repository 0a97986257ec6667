#pragma once

// What element 60 of a mark content keeps: how the mark shows the bar that it tells of.

#include <cstdint>

enum drPulloutScale_e { PULLOUT_AS_IN_VIEW = 1, PULLOUT_SCALED, PULLOUT_SCALED_APART };
enum drPulloutSide_e { PULLOUT_LEVEL = 0, PULLOUT_UPRIGHT = 1, PULLOUT_AS_SEEN = 3 };  // its longest leg, or as the view sees it

struct drPullout_s {
    int32_t scaleType = PULLOUT_SCALED, gap = 0;
    double scale = 1, scaleX = 1, scaleY = 1;  // 1: as in the view
    int32_t side = PULLOUT_LEVEL;
    int32_t exaggeration = 0, endMarks = 1, dimensions = 0, bendingRadius = 0, bendingAngle = 0;
    int32_t gap2 = 0;
    char name[80] = "";
    int32_t placeholders = 0;
};
static_assert(sizeof(drPullout_s) == 144);
