/*
 * Writes integers through a printf format taken from an option, after checking that it consumes at
 * most that one int, and doubles with up to three decimals.
 */
#include "reports/inquiry/number_format.h"

#include <algorithm>
#include <string_view>

#include "fundora/text.h"

namespace {

constexpr size_t longestFormat = 200;

bool isUsable(std::string_view format) {
    if (format.size() > longestFormat) return false;
    bool hasNumber = false;
    while (true) {
        // find gives npos when no percent sign is left; min turns that into the whole size, so the
        // rest is dropped and the format accepted.
        format.remove_prefix(std::min(format.find('%'), format.size()));
        if (format.empty()) return true;
        format.remove_prefix(1);
        const auto skip = [&](std::string_view letters, size_t most) {
            const size_t count = std::min({format.find_first_not_of(letters), format.size(), most});
            format.remove_prefix(count);
            return count;
        };
        if (skip("%", 1)) continue;
        if (hasNumber) return false;
        skip("-+ #0", format.size());
        skip("0123456789", 3);
        // A dot needs a digit after it, so "%.2d" passes and "%.d" is refused, as is "*", which
        // would read a second argument.
        if (skip(".", 1) && !skip("0123456789", 3)) return false;
        if (!skip("diuoxX", 1)) return false;
        hasNumber = true;
    }
}

}  // namespace

std::string io_inquire_format_number(const std::string& format, int number) {
    return format.empty() || !isUsable(format) ? std::to_string(number) : tools::FormatText(format.c_str(), number);
}

std::string io_inquire_plain_number(double value) {
    std::string text = tools::FormatText("%.3f", value);
    // "12.500" becomes "12.5"; "3.000" becomes "3." and then loses its point; -0.0001 is printed
    // as "-0.000" and ends as "0".
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text == "-0" ? "0" : text;
}
