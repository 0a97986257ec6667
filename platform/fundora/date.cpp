/*
 * Formats, reads and splits points in time given as seconds since 1970. Everything going out
 * passes through one breakdown into day, month, year and time, either in local time or in UTC, and
 * then through shared date and time writers. Reading goes the other way: digits are gathered into
 * numbers, assigned to day, month and year by their order and size, and turned into seconds only
 * if they form a real date. The wall-clock functions use the UTC breakdown in both directions, so
 * the typed figures return unchanged.
 */
#include "fundora/date.h"

#include <chrono>
#include <ctime>
#include <vector>

#include "fundora/text.h"

namespace {

struct Moment_s {
    int day = 0, month = 0, year = 0, hour = 0, minute = 0, second = 0;
};

// The C library counts months from 0 and years from 1900; both are corrected here, so the rest
// works with ordinary numbers.
Moment_s parts(int64_t seconds, bool local) {
    const time_t time = seconds;
    std::tm broken{};
    local ? localtime_r(&time, &broken) : gmtime_r(&time, &broken);
    return {broken.tm_mday, broken.tm_mon + 1, broken.tm_year + 1900, broken.tm_hour, broken.tm_min, broken.tm_sec};
}

std::string dateText(const Moment_s& m, bool imperial) {
    return imperial ? tools::FormatText("%02d/%02d/%04d", m.month, m.day, m.year)
                    : tools::FormatText("%02d.%02d.%04d", m.day, m.month, m.year);
}

std::string timeText(const Moment_s& m, bool imperial, bool withSeconds = true) {
    // Maps 0 to 12, 12 to 12 and 13 to 1, so midnight reads 12 am and noon 12 pm.
    const int hour = imperial ? (m.hour + 11) % 12 + 1 : m.hour;
    std::string text =
        withSeconds ? tools::FormatText("%02d:%02d:%02d", hour, m.minute, m.second) : tools::FormatText("%02d:%02d", hour, m.minute);
    if (imperial) text += m.hour < 12 ? " am" : " pm";
    return text;
}

int64_t now() { return tools::current_time_ms() / 1000; }

// Reads numbers with at most so many digits, each but the last followed by one of the separators; what is left stays in the text.
std::vector<int> readNumbers(std::string_view& text, size_t count, std::string_view separators) {
    // Returns nothing at all if a number is missing, also behind a separator, so 9.6. fails as a
    // whole. Four digits is the limit for a number; a fifth stays in the text.
    std::vector<int> numbers;
    for (;;) {
        size_t digits = 0;
        int number = 0;
        for (; digits < text.size() && digits < 4 && text[digits] >= '0' && text[digits] <= '9'; ++digits)
            number = 10 * number + text[digits] - '0';
        if (digits == 0) return {};
        text.remove_prefix(digits);
        // The minus sign only marks the length: 2021-06-09 gives -2021, 6 and 9. Callers can thus
        // tell a full year from a short one, and a four-digit day, month or hour fails the range
        // check later.
        numbers.push_back(digits == 4 ? -number : number);  // a year of four digits
        if (numbers.size() == count || text.empty() || separators.find(text.front()) == std::string_view::npos) return numbers;
        text.remove_prefix(1);
    }
}

}  // namespace

int64_t tools::current_time_ms() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch()).count();
}

void tools::get_current_date(int& day, int& month, int& year) {
    const Moment_s m = parts(now(), true);
    day = m.day;
    month = m.month;
    year = m.year;
}

void tools::get_current_time(int& hour, int& minute, int& second) {
    const Moment_s m = parts(now(), true);
    hour = m.hour;
    minute = m.minute;
    second = m.second;
}

std::string tools::get_current_date_string(bool imperial) { return dateText(parts(now(), true), imperial); }
std::string tools::get_current_time_string(bool imperial) { return timeText(parts(now(), true), imperial); }
std::string tools::get_current_date_time_string(bool imperialDate, bool imperialTime) {
    return get_date_time_string(now(), imperialDate, imperialTime);
}

std::string tools::get_date_time_string(int64_t moment, bool imperialDate, bool imperialTime) {
    if (moment == 0) return {};
    const Moment_s m = parts(moment, true);
    return dateText(m, imperialDate) + " " + timeText(m, imperialTime);
}

std::string tools::get_date_time_string_without_seconds(int64_t moment, bool imperialDate, bool imperialTime) {
    if (moment == 0) return {};
    const Moment_s m = parts(moment, true);
    return dateText(m, imperialDate) + " " + timeText(m, imperialTime, false);
}

// The offset is that of the given moment, so a summer and a winter moment can differ by an hour.
int64_t tools::GetLocalTimeOffsetFromUTC(int64_t moment) {
    const time_t time = moment;
    std::tm local{};
    localtime_r(&time, &local);
    return local.tm_gmtoff;
}

std::string tools::ctime(int64_t moment) {
    const time_t time = moment;
    std::tm local{};
    char text[64] = "";
    std::string result = localtime_r(&time, &local) && asctime_r(&local, text) ? text : "";
    // asctime_r ends its text with a line break, which is removed here.
    if (result.ends_with('\n')) result.pop_back();
    return result;
}

// Asks for the UTC breakdown; local time would move the typed date near midnight. withSeconds
// counts only together with withTime.
std::string tools::get_date_time_string_ex(int64_t wallClock, DateForm_s form) {
    if (wallClock == 0) return {};
    const Moment_s m = parts(wallClock, false);
    return dateText(m, form.imperialDate) + (form.withTime ? " " + timeText(m, form.imperialTime, form.withSeconds) : "");
}

// One part other than 0 is enough to write the date, and the parts are not checked.
std::string tools::get_date_string(int day, int month, int year, bool imperial) {
    return day || month || year ? dateText({day, month, year}, imperial) : "";
}

// A leading four-digit number means year, month, day whatever the imperial flag says; otherwise
// the flag decides which of the first two is the month. 9.6.21 is 9 June 2021, or 6 September with
// the flag. The unnamed parameter has no effect, since am and pm are recognized from the text.
int64_t tools::parse_date_string(std::string_view text, bool imperialDate, bool) {
    text = Trimmed(text);
    const std::vector<int> date = readNumbers(text, 3, "./-");
    if (date.size() != 3) return 0;
    const bool yearFirst = date[0] < 0;
    int year = yearFirst ? -date[0] : std::abs(date[2]);
    // Only years written with fewer than four digits are completed: 69 becomes 2069, 70 becomes
    // 1970, and three digits stay as they are.
    if (!yearFirst && date[2] >= 0) year += year >= 100 ? 0 : year >= 70 ? 1900 : 2000;
    const int month = yearFirst || !imperialDate ? date[1] : date[0];
    const int day = yearFirst ? date[2] : imperialDate ? date[1] : date[0];

    // Only a blank or a T may separate date and time, so other characters right behind the year
    // make the text unreadable.
    if (!text.empty() && text.front() != ' ' && text.front() != 'T') return 0;
    text = Trimmed(text.starts_with('T') ? text.substr(1) : text);
    std::vector<int> time;
    // A time needs at least hours and minutes. The resize below fills missing seconds with 0, and
    // a date alone gets midnight.
    if (!text.empty() && (time = readNumbers(text, 3, ":.")).size() < 2) return 0;
    time.resize(3);
    if (text = Trimmed(text); !text.empty()) {
        // Setting this bit turns an upper-case letter into lower case, so A and a count alike.
        const char half = text.front() | 0x20;
        if ((half != 'a' && half != 'p') || (text.size() > 1 && (text.substr(1) != "m" && text.substr(1) != "M")) || time[0] < 1 ||
            time[0] > 12)
            return 0;
        // 12 am becomes 0, 12 pm stays 12 and 3 pm becomes 15.
        time[0] = time[0] % 12 + (half == 'p' ? 12 : 0);
    }
    return DateAndTimeToSeconds(day, month, year, time[0], time[1], time[2]);
}

int64_t tools::DateAndTimeToSeconds(int day, int month, int year, int hour, int minute, int second) {
    using namespace std::chrono;
    const year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
    // Checks the signed values, since the calendar types store day and month unsigned; ok() then
    // refuses dates such as 30 February.
    const bool inRange = day >= 1 && month >= 1 && year >= 1 && year <= 9999 && hour >= 0 && hour < 24 && minute >= 0 && minute < 60 &&
                         second >= 0 && second < 60;
    if (!inRange || !date.ok()) return 0;
    // Whole days since 1970 times 86400 plus the time: 2 January 1970 at 01:00 gives 90000. No
    // time zone enters.
    return sys_days(date).time_since_epoch().count() * 86400ll + hour * 3600 + minute * 60 + second;
}

// The result is true for every input.
bool tools::GetDateAndTimePrimitives(int64_t seconds, bool local, int& day, int& month, int& year, int& hour, int& minute, int& second) {
    const Moment_s m = parts(seconds, local);
    day = m.day;
    month = m.month;
    year = m.year;
    hour = m.hour;
    minute = m.minute;
    second = m.second;
    return true;
}

// Rounds down to the start of the day before 1970 too: -1 gives -86400, where a plain remainder
// would leave 0, the next day.
tools::Date_c::Date_c(int64_t wallClock) : seconds(wallClock - (wallClock % 86400 + 86400) % 86400) {}
// A time in the text is read but then cut off; unreadable text gives 0, for which GetString
// returns an empty text.
tools::Date_c::Date_c(std::string_view text, bool imperialDate, bool imperialTime)
    : Date_c(parse_date_string(text, imperialDate, imperialTime)) {}
std::string tools::Date_c::GetString(bool imperial) const { return get_date_time_string_ex(seconds, {.imperialDate = imperial}); }
