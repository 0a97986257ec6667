#pragma once

#include <string>

#include "corpa/model/model.h"

// Short ways to an open model, for tests of the commands that work on it.

inline model::Model_i& models() { return *model::Model_i::Get(); }
int addBeam(double y);  // as one undo step
int beams();            // how many there are
std::string frameTitle();
std::string lastModel();  // with which the open dialog begins
