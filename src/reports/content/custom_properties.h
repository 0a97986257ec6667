#pragma once

#include <string>

#include "wenta/interfaces.h"

class tplObject_c;

// What plug-ins answer for names that begin with "CUSTOM.". type: 1 integer, 2 double, 3 text, 0 any.
bool tplGetCustomPropertyValue(tplObject_c&, const std::string& name, int type, Wenta::DtValue*);
