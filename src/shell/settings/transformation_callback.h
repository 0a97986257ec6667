#pragma once

// The one copy of the current coordinate system. The geometry library and all sibling libraries read and change it here.

#include "geometry/plain.h"

using applTransformationListener_t = void (*)(const geoTransformation_t&);

void applInstallTransformationCallbacks();  // at start-up, before any geometry; tests that use the current system call it too

// Called after each change of the current system, whichever library made it; the newest listener first. A second time is ignored.
void applAddTransformationListener(applTransformationListener_t);
