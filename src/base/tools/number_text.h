#pragma once

// Numbers as texts of files and interfaces: digits, '-' and '.', whatever the user's regional settings. ("fundora/text.h" has more.)

#include <cstdint>
#include <locale>
#include <string>

namespace tools {

struct NumberToStringBehavior
    : std::numpunct<char> {  // for streams: stream.imbue(std::locale(stream.getloc(), new NumberToStringBehavior))
protected:
    char do_decimal_point() const override { return '.'; }
    std::string do_grouping() const override { return {}; }
};

inline std::string IntToString(int value) { return std::to_string(value); }
inline std::string Int64ToString(int64_t value) { return std::to_string(value); }
inline std::string DoubleToString(int value) { return IntToString(value); }
std::string DoubleToString(double value);  // six significant digits, a whole number without decimals

}  // namespace tools
