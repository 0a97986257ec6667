#pragma once

#include "comra/comra.h"

cmrClass_s comMakeCrossSectionClass();  // "XCrossSectionVG210": a profile of the catalog, for programs that choose sections
