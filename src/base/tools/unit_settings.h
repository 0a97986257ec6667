#pragma once

// The units and decimals that the user has chosen, for everything that shows or reads a quantity. "fundora/units.h" tells the quantity
// codes; -1 means none.

#include <functional>
#include <string>
#include <string_view>

#include "base/tools/dstring.h"
#include "fundora/units.h"

units::UnitSettings_c& untGetUnitSettings();                                // one for the process; it follows the options
std::string untFormatUnitValue(int quantity, double value, int precision);  // precision 1: without zeros at the end
double untParseUnitValue(int quantity, std::string_view text);
std::string untGetUnitLabel(int quantity);  // "mm", in the user's language; empty when there is none

const char* untUnitFormat(int decimals);  // "%.2f", until the next call
bool untBracket(DString_c* text);         // [text]; false for null
bool untUnbracket(DString_c* text);       // without its brackets when it has both; false when there is no text
bool untListUnbracket(DString_c* text);   // without any at its ends

using untOptionListener_t = std::function<void(const std::string& option, int value)>;
untOptionListener_t untMakeUnitOptionListener1();  // for all integer options: units
untOptionListener_t untMakeUnitOptionListener2();  // decimals
