#include "reports/inquiry/number_format.h"

#include <regex>

#include "fundora/text.h"

std::string io_inquire_format_number(const std::string& format, int number) {
    static const std::regex usable("([^%]|%%)*(%[-+ #0]*[0-9]{0,3}(\\.[0-9]{1,3})?[diuoxX]([^%]|%%)*)?");
    if (format.empty() || !std::regex_match(format, usable)) return std::to_string(number);
    return tools::FormatText(format.c_str(), number);
}

std::string io_inquire_plain_number(double value) {
    std::string text = tools::FormatText("%.3f", value);
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text == "-0" ? "0" : text;
}
