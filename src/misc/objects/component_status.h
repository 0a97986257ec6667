#pragma once

constexpr unsigned jointStatusCancelled = 4;  // by the user: the model library takes back what the run has changed

// The status word of the component that runs: cleared before it begins, filled while it works, read when it is done.
int jointStatusAddBits(unsigned bits);  // 1
int jointStatusReset();                 // 1
unsigned jointStatusGet();
