#pragma once

// A program changes a frame part by part, and until it has changed the last one, the parts stand askew to each other. So their connections
// wait for the first call that is no further change: the commit, for instance, or a question for a length.

#include <functional>

int dotChangeInTurn(const std::function<int()>& change);  // of one part; answers what that does
void dotBuildWaitingConnections(const char* call);        // that is about to run, unless it may be the next change
