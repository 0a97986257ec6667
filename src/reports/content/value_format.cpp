/*
 * Writes the numbers of template fields as text. tplValueFormatter_s carries the value with its
 * decimals and accuracy, and Format chooses the way by the quantity: a division by a unit's
 * factor, fractions of inches, temperatures, leading zeroes, or dates and times. Units that the
 * template leaves open come from the user's unit settings. False means that there is no text, and
 * the caller then decides what to show. Imperial lengths switch global conversion settings for a
 * moment and put them back.
 */
#include "reports/content/value_format.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/dstring.h"
#include "base/tools/unit_settings.h"
#include "fundora/conversion.h"
#include "fundora/date.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "fundora/units.h"

namespace {

// The rows come from quantities.inc. The code finds the user's unit in the settings, and factorOf
// gives the divisor for a unit's name.
struct Quantity_s {
    std::string_view name;
    int code;
    double (*factorOf)(std::string_view unit);
    // units holds entries of the form " label=name", each with a space before it; otherwise is the
    // name for a label that isn't among them.
    std::string_view otherwise, units;
};
constexpr Quantity_s quantities[] = {
#include "reports/content/quantities.inc"
};

// A list of distances shares the row of Length and so its units. Null tells Format to try the
// quantities that aren't converted by a factor.
const Quantity_s* findQuantity(std::string_view name) {
    const auto found = std::ranges::find(quantities, name == "DistanceList" ? "Length" : name, &Quantity_s::name);
    return found == std::end(quantities) ? nullptr : found;
}

constexpr int mostDecimals = 30;

std::string plain(double number, int decimals) {
    // 0.125 with 2 decimals would print as 0.12; the hair of 1e-8 makes it 0.13. It takes the sign
    // of the number, so -0.125 becomes -0.13.
    const double hair = 1e-6 * std::pow(10, -std::min(decimals, mostDecimals));  // halves go up, as everywhere else
    const std::string text = tools::FormatText("%.*f", std::min(decimals, mostDecimals), number + std::copysign(hair, number));
    // -0.04 with 1 decimal prints as "-0.0": nothing but zeroes follows the sign, so the sign
    // goes.
    return text.starts_with('-') && text.find_first_not_of("-0.") == text.npos ? text.substr(1) : text;  // no "-0.0"
}

// 293.15 comes back as "293.15" and 68 as "68". The point stops the erasing, so the zeroes of
// "100." stay.
std::string trimmed(double number) {
    std::string text = plain(number, 12);
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text;
}

std::string imperialLength(const tplValueFormatter_s& formatter, std::string_view unit) {
    const auto isOn = [](const char* option) { return int(optOptions_c::Get().GetBool(option)); };
    // The old settings are read before they are changed, because they are global and other code
    // converts with them. Nothing may return between here and the two lines that restore them.
    const bool onlyInches = formatter.hasNoFeet || unit == "inch-frac", hadOnlyInches = conversion::get_use_only_inches();
    const int hadUnits = conversion::get_units();
    conversion::set_units(4);
    conversion::set_use_only_inches(onlyInches);
    std::string text = conversion::CreateValueTextForReport(
        1, formatter.value, formatter.accuracy,
        {unit != "ft_in", onlyInches, isOn("QZR_USE_ZERO_FEET_VALUE"), isOn("QZR_USE_NO_FEET_SYMBOL"), isOn("QZR_USE_NO_FEET_SEPARATOR"),
         isOn("QZR_USE_ZERO_INCH_VALUE"), isOn("QZR_USE_NO_INCH_SYMBOL"), isOn("QZR_USE_ZERO_INCH_FOR_FRACTIONS"), formatter.decimals});
    conversion::set_units(hadUnits);
    conversion::set_use_only_inches(hadOnlyInches);
    // A text whose inch sign already stands at the end stays as it is.
    if (const size_t mark = text.find('"'); mark != text.npos && mark + 1 < text.size()) {  // 2"3/4 becomes 2 3/4"
        std::ranges::replace(text, '"', ' ');
        text += '"';
    }
    return text;
}

// The formatter is a copy because its value is replaced by each distance in turn. 100, 100, 250
// gives "2*" with the text of 100, then that of 250. out changes only if every distance could be
// written.
bool formatDistances(tplValueFormatter_s one, std::string_view unit, std::string& out) {
    std::vector<double> distances;
    models().ParseList(one.text, distances);
    std::string all, item;
    for (auto run = distances.begin(); run != distances.end();) {
        one.value = *run;
        // Each distance is compared with the first of its run, not with its neighbour, so small
        // differences can't add up within one run.
        const auto end = std::find_if(run + 1, distances.end(), [&](double other) { return std::abs(other - one.value) >= 0.001; });
        if (!one.FormatLength(unit, item)) return false;
        all += (all.empty() ? "" : " ") + (end - run > 1 ? std::to_string(end - run) + '*' : "") + item;
        run = end;
    }
    if (all.empty()) return false;
    out = all;
    return true;
}

void replaceAll(std::string& text, std::string_view letters, int number) {
    // The width follows the letters: 5 for "dd" becomes "05".
    const std::string digits = tools::FormatText("%0*d", int(letters.size()), number);
    StdStringReplaceAll(text, letters, digits);
}

}  // namespace

bool tplValueFormatter_s::SetDecimals(int count) {
    // A count below 1 leaves the decimals as they were.
    if (!(count >= 1)) return false;
    decimals = count;
    return true;
}

// Keeps the denominator: "1/16" gives 16. Up to two characters count as no accuracy, without a
// warning, and so does a denominator that can't be read.
int tplValueFormatter_s::SetAccuracy(std::string_view given) {
    accuracy = 0;
    if (given.size() <= 2) return 0;
    if (given.starts_with("1/")) return accuracy = tools::ReadInteger(given.substr(2)).value_or(0);
    // The dialog appears once while the program runs, the log line every time; otherwise each
    // field of a long list would open one.
    if (static bool hasWarned = false; !std::exchange(hasWarned, true))
        kit_dad_displayquestiondialog(diaGetLabelText("albl_Warning"), "main_frame", "warning",
                                      diaGetLabelText("albl_Invalid_accuracy_setting_in_template"), diaGetLabelText("albl_OK"), nullptr,
                                      nullptr, nullptr, nullptr, nullptr);
    logPrintf(1, "Invalid accuracy setting in template field formatting. The setting must be fractional, eg. \"1/16\". Received %s.\n",
              std::string(given).c_str());
    return 0;
}

bool tplValueFormatter_s::FormatDivided(double factor, double number, std::string& out) const {
    // Written with a negation so that NaN is refused like 0; out then stays untouched.
    if (!(factor > 0.001)) return false;
    out = plain(number / factor, decimals);
    return true;
}

bool tplValueFormatter_s::FormatLength(std::string_view unit, std::string& out) const {
    if (unit == "inch-frac" || unit == "ft-frac" || unit == "ft_in") {
        const std::string length = imperialLength(*this, unit);
        if (length.empty()) return false;
        out = length;
        return true;
    }
    // The rounded value decides: 999.96 with 1 decimal is 1000.0 and becomes "1.0" in metres, not
    // "100.0" in centimetres.
    if (unit == "cm/m") return FormatDivided(tools::ReadNumber(plain(value, decimals)).value_or(0) >= 1000 ? 1000 : 10, value, out);
    return FormatDivided(conversion::GetLengthUnitConversionFactorByName(unit), value, out);
}

bool tplValueFormatter_s::Format(std::string_view quantity, std::string_view unit, std::string& out) const {
    // A unit such as "mm|ft_in" names the metric one before the bar and the imperial one after it.
    if (const size_t bar = unit.find('|'); bar != unit.npos)
        unit = conversion::get_use_imperial_units() ? unit.substr(bar + 1) : unit.substr(0, bar);
    if (quantity.empty()) return FormatDivided(1, value, out);
    if (const Quantity_s* converted = findQuantity(quantity)) {
        const std::string name = unit.empty() ? tplDefaultUnit(quantity) : std::string(unit);
        if (quantity == "Length") return FormatLength(name, out);
        if (quantity == "DistanceList") return formatDistances(*this, name, out);
        const double perUnit = quantity == "Stress" ? 1e6 : 1;  // the model has N/mm²
        return FormatDivided(converted->factorOf(name), value * perUnit, out);
    }
    // The value is in degrees Celsius: 20 gives 293.15 or 68. Other units have no text here, and
    // the decimals of the field don't count.
    if (quantity == "Temperature") {
        if (unit != "Kelvin" && unit != "Fahrenheit") return false;
        out = trimmed(unit == "Kelvin" ? value + 273.15 : value * 1.8 + 32);
        return true;
    }
    if (quantity == "LeadingZeroes") {
        // The decimals serve as the width: 7.9 with 4 gives "0007". Adding 0.0 turns the -0.0 that
        // -0.4 is cut to into 0, which would else show a minus.
        out = tools::FormatText("%0*.0f", std::min(decimals, mostDecimals), std::trunc(value) + 0.0);
        return true;
    }

    constexpr std::string_view localMark = "_local";
    const bool isLocal = quantity.ends_with(localMark);
    if (isLocal) quantity.remove_suffix(localMark.size());
    const bool hasDate = quantity == "Date" || quantity == "Date&&Time", hasTime = quantity == "Time" || quantity == "Date&&Time";
    if (!hasDate && !hasTime) return false;
    const std::string format = !unit.empty() ? std::string(unit) : hasDate ? tplDefaultDateFormat() : tplDefaultTimeFormat();
    return tplFormatDateTime(value, format, isLocal, hasDate, hasTime, out);
}

std::string tplDefaultUnit(std::string_view quantity) {
    const Quantity_s* converted = findQuantity(quantity);
    const std::string label = converted ? units::GetLabel(untGetUnitSettings(), converted->code) : "";
    if (label.empty()) return {};
    constexpr std::string_view prefix = "albl_Units_";
    // The space before the label keeps "m=" from being found inside "mm=". The min keeps substr
    // from throwing when a label is shorter than the prefix.
    const std::string entry = ' ' + label.substr(std::min(prefix.size(), label.size())) + '=';
    const size_t at = converted->units.find(entry);
    if (at == std::string_view::npos) return std::string(converted->otherwise);
    const std::string_view name = converted->units.substr(at + entry.size());
    // The name ends at the next space; for the last entry find gives npos and the whole rest is
    // taken.
    return std::string(name.substr(0, name.find(' ')));
}

bool tplIsKnownFormat(std::string_view quantity, std::string_view unit) {
    const tplValueFormatter_s usual{.value = 1000, .text = "1000"};  // some values have no text in any unit
    std::string text;
    // Temperature always counts as known, since Format refuses units other than Kelvin and
    // Fahrenheit.
    return quantity == "Temperature" || usual.Format(quantity, unit, text);
}

std::string tplDefaultDateFormat() { return optOptions_c::Get().IsImperialDate() ? "mm/dd/yyyy" : "dd.mm.yyyy"; }
// tplFormatDateTime compares these texts as a whole to choose between 12 and 24 hours, so a change
// here must be made there too.
std::string tplDefaultTimeFormat() { return optOptions_c::Get().IsImperialDate() ? "hh:mm:ss:am/pm" : "hh:mm:ss"; }

bool tplFormatDateTime(double seconds, std::string_view format, bool local, bool date, bool time, std::string& out) {
    constexpr double year10000 = 253402300800;
    // No date is stored as 0: the text is empty, but that is an answer and no failure.
    if (seconds < 0.9) {
        out.clear();
        return true;
    }
    int day, month, year, hour, minute, second;
    // The limit is tested before the cast, and its negation also stops NaN, which has no int64_t
    // value.
    if (!(seconds < year10000) || !tools::GetDateAndTimePrimitives(int64_t(seconds), local, day, month, year, hour, minute, second))
        return false;
    // With time alone the text starts empty, otherwise the "mm" of "hh:mm:ss" would be replaced by
    // the month.
    std::string text(date ? format : "");
    // The long year goes first; "yy" would otherwise match twice in "yyyy" and make 2024 into
    // 2424.
    replaceAll(text, "yyyy", year);
    replaceAll(text, "yy", year % 100);
    replaceAll(text, "mm", month);
    replaceAll(text, "dd", day);
    if (date && time) text += ' ';
    if (time && (format == "mm/dd/yyyy" || format == "hh:mm:ss:am/pm" || format == "yyyy/mm/dd"))
        text += tools::FormatText("%02d:%02d:%02d%s", (hour + 11) % 12 + 1, minute, second, hour < 12 ? "am" : "pm");
    else if (time)
        text += tools::FormatText("%02d:%02d:%02d", hour, minute, second);
    out = text;
    return true;
}
