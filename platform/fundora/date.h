#pragma once

// Two kinds of time, never mixed. A moment is seconds since 1970 UTC (file times, locks, saves). A wall-clock value is a date that the
// user typed, stored as if it were UTC, so that everybody sees what was typed. 0 stands for none in both.
// Forms: dd.mm.yyyy or mm/dd/yyyy, and hh:mm:ss or hh:mm:ss am; joined by one blank, so that the seconds stand at position 16 to 18.

#include <cstdint>
#include <string>
#include <string_view>

namespace tools {

int64_t current_time_ms();  // milliseconds since 1970 UTC

void get_current_date(int& day, int& month, int& year);  // local; the day first
void get_current_time(int& hour, int& minute, int& second);
std::string get_current_date_string(bool imperial);
std::string get_current_time_string(bool imperial);
std::string get_current_date_time_string(bool imperialDate = false, bool imperialTime = false);

// Moments, in local time
std::string get_date_time_string(int64_t moment, bool imperialDate = false, bool imperialTime = false);
std::string get_date_time_string_without_seconds(int64_t moment, bool imperialDate, bool imperialTime);
int64_t GetLocalTimeOffsetFromUTC(int64_t moment = current_time_ms() / 1000);  // seconds, east positive, with summer time
std::string ctime(int64_t moment);                                             // "Wed Jun  9 14:03:11 2021", no line end

// Wall-clock values, without any shift
struct DateForm_s {
    bool withTime = false, withSeconds = false, imperialDate = false, imperialTime = false;
};
std::string get_date_time_string_ex(int64_t wallClock, DateForm_s);
std::string get_date_string(int day, int month, int year, bool imperial);  // empty when all are 0
// Takes one or two digits, '.', '/' or '-' between them, two-digit years (70 to 99 are 19xx), yyyy-mm-dd, a time behind; 0 when it is no
// date.
int64_t parse_date_string(std::string_view text, bool imperialDate, bool imperialTime);
int64_t DateAndTimeToSeconds(int day, int month, int year, int hour, int minute, int second);  // 0 when there is no such time

// The parts of either kind: local for a moment, not local for a wall-clock value.
bool GetDateAndTimePrimitives(int64_t seconds, bool local, int& day, int& month, int& year, int& hour, int& minute, int& second);

class Date_c {  // a wall-clock date without its time
public:
    explicit Date_c(int64_t wallClock);
    Date_c(std::string_view text, bool imperialDate, bool imperialTime);
    std::string GetString(bool imperial) const;
    int64_t Seconds() const { return seconds; }

private:
    int64_t seconds;
};

}  // namespace tools
