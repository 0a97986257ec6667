/*
 * Writes a double with %g, so 1234567.0 becomes "1.23457e+06".
 */
#include "base/tools/number_text.h"

#include "fundora/text.h"

std::string tools::DoubleToString(double value) { return FormatText("%g", value); }
