#pragma once

#include <string>

constexpr unsigned jointStatusCancelled = 4;  // by the user: the model library takes back what the run has changed

// The status word of the component that runs: cleared before it begins, filled while it works, read when it is done.
int jointStatusAddBits(unsigned bits);  // 1
int jointStatusReset();                 // 1; the reason, too
unsigned jointStatusGet();

// What the component has last told the user: with a warning or a failure this is why.
void jointStatusSetReason(const std::string& text);
// While connections follow a change, the next one may still mend what one lacks: what remains is told at the end, not at once.
bool jointStatusIsTold();
int jointStatusWarn(const std::string& key);  // a message of the group "joint"; 1
const std::string& jointStatusReason();
