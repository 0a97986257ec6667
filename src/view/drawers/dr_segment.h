#pragma once

// How much of an object's segment a new drawing keeps: 5 usually, 10 for handles, 7 while picking.
void drSetSegmentLevel(int level);
