#pragma once

// Connections that are alike ("corpa/objects/precedents.h") are built as the first one of them: its application's commands are noted, and
// given again at the other places. Nobody has to ask for so many lengths and faces a second time.

#include <functional>

struct db_joint_c_tag;

// What `run` answers, or did for the precedent.
int jntmRunAsPrecedent(const db_joint_c_tag& connection, const std::function<int()>& run);
int jntmCountRuns();  // how many applications have run, since the program began
