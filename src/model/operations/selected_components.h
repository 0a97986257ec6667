#pragma once

// The selected components, up to the first other object. 0: nothing was done.

int e3DisplaySelectedJoints();      // their symbols
int e3ShowSelectedJointsContent();  // what they have made
int e3ExplodeSelectedJoints();
