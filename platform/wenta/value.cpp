/*
 * Converts held values between text, int and double for the getters and for free functions. A
 * getter leaves the held value alone and returns 0 if there is one; for an empty value it returns
 * 1 and still gives "" or 0.
 */
#include "wenta/value.h"

#include <charconv>
#include <cmath>
#include <limits>

#include "fundora/text.h"

namespace Wenta {

double LeadingNumber(const std::string& text) {
    // from_chars takes no blanks or plus in front. "+12.5 mm" gives 12.5, and text without a
    // number leaves the 0.
    const size_t first = std::min(text.find_first_not_of(" \t+"), text.size());
    double number = 0;
    std::from_chars(text.data() + first, text.data() + text.size(), number);
    return std::isfinite(number) ? number : 0;
}

std::string TextOf(const Value_c::Held_t& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const auto* integer = std::get_if<int>(&value)) return std::to_string(*integer);
    if (const auto* number = std::get_if<double>(&value)) return tools::ShortestNumber(*number);
    return {};
}

double NumberOf(const Value_c::Held_t& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return LeadingNumber(*text);
    if (const auto* integer = std::get_if<int>(&value)) return *integer;
    if (const auto* number = std::get_if<double>(&value)) return *number;
    return 0;
}

int Value_c::GetText(const char** text) {
    const auto* own = std::get_if<std::string>(&value);
    // The pointer refers to this object's own memory, so a later change of the value can make it
    // invalid.
    if (!own) shown = TextOf(value);
    *text = own ? own->c_str() : shown.c_str();
    return GetType() == 0;
}

int Value_c::GetDouble(double* number) {
    *number = NumberOf(value);
    return GetType() == 0;
}

int Value_c::GetInt(int* number) {
    // Cuts towards zero, -2.7 to -2, then limits the number so that the conversion can't overflow.
    const double n = std::trunc(NumberOf(value));
    constexpr double limit = std::numeric_limits<int>::max();
    *number = static_cast<int>(std::clamp(n, -limit, limit));
    return GetType() == 0;
}

}  // namespace Wenta
