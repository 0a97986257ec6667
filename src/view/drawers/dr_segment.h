#pragma once

// How much of an object's segment a new drawing keeps: 5 usually, 10 for handles, 7 while picking.
int drGetSegmentLevel();
void drSetSegmentLevel(int level);
