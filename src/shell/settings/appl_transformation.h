#pragma once

#include "geometry/plain.h"

void applInstallTransformationCallbacks();  // the current coordinate system is the same in all libraries
bool applAddTransformationListener(void (*listener)(const geoTransformation_t*));
