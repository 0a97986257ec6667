#pragma once

#include "geometry/plain.h"

int gr_customize_rebar_location(const Vector_c& point, const char* command);  // which bar of a group is shown. "CLICK", "REFRESH"
