/*
 * Formats the current local date and time, with the month first or a twelve-hour clock when the
 * option string concerned is not empty.
 */
#include "exchange/fem/fem_dates.h"

#include <ctime>

#include "exchange/api/parameters.h"

namespace {

// `otherwise` stands in when the local time or its formatting fails.
std::string now(const char* format, const char* otherwise) {
    const std::time_t time = std::time(nullptr);
    std::tm local{};
    char text[32];
    return localtime_r(&time, &local) && std::strftime(text, sizeof text, format, &local) ? text : otherwise;
}

}  // namespace

std::string fem_date_text() {
    return qz_get_option_string("QZ_IMPERIAL_DATE").empty() ? now("%d.%m.%Y", "00.00.0000") : now("%m/%d/%Y", "00/00/0000");
}

std::string fem_time_text() {
    return qz_get_option_string("QZ_IMPERIAL_TIME").empty() ? now("%H:%M:%S", "00:00:00") : now("%I:%M:%S %p", "00:00:00");
}
