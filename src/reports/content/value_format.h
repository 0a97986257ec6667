#pragma once

// A value of a template field as a text in a unit. Values come in the units of the model, dates in seconds.

#include <string>
#include <string_view>

struct tplValueFormatter_s {
    int decimals = 0;
    int accuracy = 0;  // denominator of imperial fractions; 0 the usual one
    double value = 0;
    std::string text;        // of a "DistanceList"
    bool hasNoFeet = false;  // 18" in place of 1'-6"

    bool SetDecimals(int count);        // false below 1
    int SetAccuracy(std::string_view);  // "1/16"; warns of other forms

    // Quantities as in contentattributes.lst. An empty unit is the user's; "kg|lbf" is the first one, in imperial units the second. Of
    // dates it is the format, "dd.mm.yyyy".
    // False, and `out` stays, for an unknown quantity or unit.
    bool Format(std::string_view quantity, std::string_view unit, std::string& out) const;
    bool FormatLength(std::string_view unit, std::string& out) const;
    bool FormatDivided(double factor, double number, std::string& out) const;
};

std::string tplDefaultUnit(std::string_view quantity);  // empty: none
bool tplIsKnownFormat(std::string_view quantity, std::string_view unit);
std::string tplDefaultDateFormat();
std::string tplDefaultTimeFormat();
bool tplFormatDateTime(double seconds, std::string_view format, bool local, bool date, bool time, std::string& out);
