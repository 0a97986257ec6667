#pragma once

#include <string>

#include "base/model_library.h"

// Short ways to an open model, for tests of the commands that work on it.

int addBeam(double y);  // as one undo step
int beams();            // how many there are
std::string frameTitle();
std::string lastModel();  // with which the open dialog begins
