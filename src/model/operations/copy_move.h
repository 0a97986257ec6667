#pragma once

int cmdMoveByDrag(const char* world, const char* workarea, double pressX, double pressY, double releaseX,
                  double releaseY);  // the selection
