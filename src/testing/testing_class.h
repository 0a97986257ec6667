#pragma once

#include "comra/comra.h"

cmrClass_s qztMakeTestingClass();  // "TestingApiVG210": QzTestingApi for programs outside
