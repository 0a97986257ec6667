/*
 * Turns millimetres into metric or feet-and-inches text and reads typed lengths back into
 * millimetres, steered by one process-wide settings record. On the way out, callers describe the
 * wanted look in a form whose defaults come from those settings, and a single routine rounds and
 * writes it. On the way in, a small scanner walks the text, and the parser decides between feet,
 * inches, a named unit and plain millimetres. List functions cut a text into single lengths first
 * and test them with that same parser. Unit factors are lookups in a shared table.
 */
#include "fundora/conversion.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <numeric>

#include "fundora/text.h"
#include "fundora/unit_table.h"

namespace {

constexpr double inch = 25.4;

// Shared by writing and reading alike. maxFractions is set only through asDenominator, so it stays
// at 1 or more, and split_imperial can divide by it. A modelFractions of 0 means not set, and its
// getter then answers 16.
struct {
    bool imperialOutput = false, imperialInput = false;
    bool optionOutput = false;
    int maxFractions = 16, modelFractions = 0, inputCase = 0;
    bool onlyInches = false, zeroInches = false, markAfterFractions = false, plainNumbers = false;
} settings;

// Clamps first and then drops to the next lower power of two, so 20 gives 16, 0 gives 1 and 500
// gives 128. The clamp also keeps negative numbers from turning into huge unsigned ones.
int asDenominator(int value) { return static_cast<int>(std::bit_floor(static_cast<unsigned>(std::clamp(value, 1, 128)))); }

// Writing ----------------------------------------------------------------------------------------------------------------------------

struct Form_s {
    // The initializers read the settings whenever a form is built, so an empty {} means the look
    // the user has chosen now, and a caller overrides only what it needs. A form kept for later
    // would not follow a change of the settings.
    int denominator = settings.maxFractions;
    int decimals = -1;  // of the inches, in place of a fraction
    bool onlyInches = settings.onlyInches;
    bool zeroFeet = false, zeroInches = settings.zeroInches, zeroInchesBeforeFraction = false;
    bool feetMark = true, separator = true, inchMark = true, markAfterFraction = settings.markAfterFractions;
};

// Counts the whole length in the smallest step and splits that integer, so rounding carries by
// itself into inches and feet. With sixteenths, 374.65 mm are 236 steps: 1 foot takes 192, 2
// inches take 32, and the 12 left over reduce to 3/4, written 1'-2"3/4.
std::string imperialText(double mm, const Form_s& form) {
    // With decimals the step is a power of ten, so 2 decimals count hundredths of an inch and the
    // denominator plays no part.
    const double steps = form.decimals >= 0 ? std::pow(10, form.decimals) : form.denominator;  // for each inch
    constexpr double noise = 1e-3;  // a measured half goes the way of a typed one
    const double rounded = std::floor(std::abs(mm) / inch * steps + 0.5 + noise);
    // Written as a negated comparison so that NaN ends here too; the casts to int64_t below need a
    // finite number in range.
    if (!(rounded < 1e15)) return tools::ShortestNumber(mm / inch) + '"';  // no length of a building
    const auto total = static_cast<int64_t>(rounded), perInch = static_cast<int64_t>(steps);
    const int64_t feet = form.onlyInches ? 0 : total / (12 * perInch);
    const int64_t rest = total - feet * 12 * perInch, whole = rest / perInch, part = rest % perInch;

    // From here on a remainder is either a fraction or decimals, never both.
    const bool fraction = part != 0 && form.decimals < 0;
    const bool showFeet = feet != 0 || (form.zeroFeet && !form.onlyInches);
    // Zero inches appear where their absence would mislead: 12 1/2 inches become 1'-0"1/2, and a
    // length of zero still gives 0". A bare half inch is 1/2" unless the form asks for the zero,
    // and a full foot stays 1' unless zeroInches is set.
    const bool showInches =
        whole != 0 || (part != 0 && !fraction) || (fraction ? showFeet || form.zeroInchesBeforeFraction : !showFeet || form.zeroInches);

    // The sign depends on the rounded total, so a tiny negative length that rounds to nothing is
    // written without a minus.
    std::string text = mm < 0 && total != 0 ? "-" : "";
    if (showFeet) text += std::to_string(feet) + (form.feetMark ? "'" : "");
    // Without the separator, the foot mark alone keeps the two numbers apart; if that is switched
    // off as well, a blank has to do it, or 1 and 2 would read as 12.
    if (showFeet && (showInches || fraction)) text += form.separator ? "-" : form.feetMark ? "" : " ";
    if (showInches) text += std::to_string(whole);
    // The remainder is padded with zeros to the full count of decimals: 5 hundredths become .05,
    // not .5.
    if (showInches && form.decimals > 0) text += tools::FormatText(".%0*lld", form.decimals, static_cast<long long>(part));
    // Decides the single place of the inch mark: between whole inches and fraction, as in 2"3/4,
    // or after the fraction, as in 2 3/4". A fraction without whole inches can only carry it
    // behind.
    const bool markBehind = !showInches || form.markAfterFraction;
    if (fraction) {
        // The part is not zero here, so the divisor is at least 1 and the fraction comes out
        // reduced: 12/16 gives 3/4.
        const int64_t divisor = std::gcd(part, perInch);
        if (showInches) text += markBehind || !form.inchMark ? " " : "\"";
        text += std::to_string(part / divisor) + "/" + std::to_string(perInch / divisor);
    }
    // Feet standing alone get no inch mark, and a fraction gets one here only if it was not
    // already written before it.
    if (form.inchMark && (fraction ? markBehind : showInches)) text += '"';
    return text;
}

// The first conversion of a printf format for a number: what stands before it, itself without length letters, what follows
struct NumberFormat_s {
    std::string before, conversion, after;
};
// Undoes the doubling of percent signs in text that never passes through printf. A percent sign is
// dropped and the character behind it kept, whatever it is; the length check covers one at the
// very end.
std::string literal(std::string_view text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '%') ++i;  // "%%"
        if (i < text.size()) out += text[i];
    }
    return out;
}
// Accepts only a conversion that takes exactly one number. A star for width or precision is not
// among the skipped characters, so it ends up as the type and is refused, as are %s and anything
// with more than 11 flag, width and precision characters. Length letters are dropped, so %lf and
// %ld come back as %f and %d, and Format adds what its own argument needs.
std::optional<NumberFormat_s> splitFormat(std::string_view format) {
    size_t begin = format.find('%');
    while (begin != std::string_view::npos && begin + 1 < format.size() && format[begin + 1] == '%') begin = format.find('%', begin + 2);
    if (begin == std::string_view::npos) return std::nullopt;
    const size_t letters = std::min(format.find_first_not_of("+- #0123456789.", begin + 1), format.size());
    const size_t type = std::min(format.find_first_not_of("hlLq", letters), format.size());
    // The end test must come first, since the next one reads the character at that position.
    if (type == format.size() || !std::strchr("fFeEgGdi", format[type]) || letters - begin > 12) return std::nullopt;
    return NumberFormat_s{literal(format.substr(0, begin)), std::string(format.substr(begin, letters - begin)) + format[type],
                          literal(format.substr(type + 1))};
}

// Reading ----------------------------------------------------------------------------------------------------------------------------

class Scanner_c {  // over a typed length
public:
    // Holds only a view, so the text must outlive the scanner. That makes copies cheap, and the
    // parsers copy a scanner to look ahead or to go back.
    explicit Scanner_c(std::string_view text) : rest(tools::Trimmed(text)) {}

    bool Take(char c) {
        if (!rest.starts_with(c)) return false;
        rest.remove_prefix(1);
        return true;
    }
    // With nothing but blanks left, the search finds no position and the minimum with the size
    // empties the rest.
    void SkipBlanks() { rest.remove_prefix(std::min(rest.find_first_not_of(" \t"), rest.size())); }
    bool AtEnd() const { return rest.empty(); }
    // A point or comma counts as a digit here because .5 is a valid start of a number.
    bool AtDigit() const {
        return !rest.empty() && (std::isdigit(static_cast<unsigned char>(rest.front())) || rest.front() == '.' || rest.front() == ',');
    }

    // Moves past blanks even when the answer is no, so a caller that wants another reading must
    // restore its scanner.
    bool AtLetter() {
        SkipBlanks();
        return !rest.empty() && std::isalpha(static_cast<unsigned char>(rest.front()));
    }
    std::string_view Rest() const { return rest; }

    // Takes the longest run of number characters and consumes it only if it reads as a number;
    // otherwise the position stays. Signs are not in the run, which is why 1-2-3/4 stops at each
    // hyphen.
    std::optional<double> Number() {
        std::string digits(rest.substr(0, rest.find_first_not_of("0123456789.,eE")));
        const size_t length = digits.size();
        // A comma is the decimal sign only where no point occurs: 14,5 is read as 14.5. Swapping
        // one character for another leaves the length to be removed correct.
        if (const size_t comma = digits.find(','); comma != std::string::npos && digits.find('.') == std::string::npos) digits[comma] = '.';
        const auto value = tools::ReadNumber(digits);
        if (value) rest.remove_prefix(length);
        return value;
    }

private:
    std::string_view rest;
};

// [whole] [" or - or blank] [part/parts] ["]: a number that is followed by '/' is a fraction's upper part.
struct Inches_s {
    double value = 0;
    bool marked = false, fraction = false;
};
// Reads whole inches, a fraction or both, and notes whether an inch mark was seen. For 2 3/4" the
// value is 2, then 3 is read as the upper part and 4 as the lower, giving 2.75 and marked. Text
// may be left behind the fraction, so callers must check AtEnd.
std::optional<Inches_s> readInches(Scanner_c& scanner) {
    Inches_s inches;
    auto number = scanner.Number();
    if (!number) return std::nullopt;
    // Captures by reference on purpose: number holds the first number in one call and the second
    // in the other.
    const auto readFraction = [&] {  // behind its '/'
        const auto below = scanner.Number();
        // Refusing zero here keeps the division below defined.
        if (!below || *below <= 0) return false;
        inches.value += *number / *below;
        inches.fraction = true;
        // Take stands first so that a mark behind the fraction is consumed even if one was already
        // found before it.
        inches.marked = scanner.Take('"') || inches.marked;
        return true;
    };
    if (scanner.Take('/')) return readFraction() ? std::optional(inches) : std::nullopt;
    inches.value = *number;
    scanner.SkipBlanks();
    inches.marked = scanner.Take('"');
    scanner.SkipBlanks();
    if (scanner.Take('-')) scanner.SkipBlanks();
    if (scanner.AtEnd()) return inches;
    // Whatever follows whole inches must be a complete fraction, so 2 3 without a slash is
    // unreadable.
    number = scanner.Number();
    if (!number || !scanner.Take('/') || !readFraction()) return std::nullopt;
    return inches;
}

// 12-6 is 12 feet and 6 inches, as 12-6-1/2 and 12-6 1/2 begin; 14-3/4 are inches.
bool takeHyphenOfFeet(Scanner_c& scanner) {
    // Tries the hyphen on a copy and moves the real scanner only when all tests pass. In 14-3/4
    // the 3 is followed by a slash, so the hyphen stays for readInches; in 12-18 the 18 is too
    // large for inches beside feet.
    Scanner_c ahead = scanner;
    if (!ahead.Take('-')) return false;
    const auto inches = ahead.Number();
    return inches && *inches < 12 && !ahead.Take('/') && scanner.Take('-');
}

// Tells how a number without marks is read. Input case 1 extends inches to metric input as long as
// the output is imperial.
bool isImperialInput() { return settings.imperialInput || (settings.inputCase == 1 && settings.imperialOutput); }

}  // namespace

// Settings ---------------------------------------------------------------------------------------------------------------------------

int conversion::get_units() { return settings.imperialOutput ? 4 : 1; }
void conversion::set_units(int units) { settings.imperialOutput = units == 4; }
bool conversion::get_use_imperial_units() { return settings.imperialOutput; }
void conversion::set_use_imperial_units(bool imperial) { settings.imperialOutput = imperial; }
bool conversion::get_use_imperial_units_input() { return settings.imperialInput; }
void conversion::set_use_imperial_units_input(bool imperial) { settings.imperialInput = imperial; }
int conversion::get_input_units() { return settings.imperialInput ? 4 : 1; }
bool conversion::getenv_imperial() { return settings.optionOutput; }
// Sets the option and the output units together, but a later set_units changes only the units, so
// getenv_imperial still tells the option.
void conversion::SetEnvImperial(bool imperial) { settings.optionOutput = settings.imperialOutput = imperial; }
void conversion::SetEnvImperialInput(bool imperial) { settings.imperialInput = imperial; }
int conversion::get_max_fractions() { return settings.maxFractions; }
void conversion::set_max_fractions(int denominator) { settings.maxFractions = asDenominator(denominator); }
int conversion::GetMaxFractionsInModelDimension() { return settings.modelFractions > 0 ? settings.modelFractions : 16; }
void conversion::SetMaxFractionsInModelDimension(int denominator) {
    // Zero and negative values reset to unset instead of being clamped to 1.
    settings.modelFractions = denominator > 0 ? asDenominator(denominator) : 0;
}
int conversion::get_input_case() { return settings.inputCase; }
void conversion::set_input_case(int inputCase) { settings.inputCase = inputCase; }
bool conversion::get_use_only_inches() { return settings.onlyInches; }
void conversion::set_use_only_inches(bool only) { settings.onlyInches = only; }
void conversion::SetDisplayZeroInches(bool display) { settings.zeroInches = display; }
void conversion::EnableDisplayInchMarkAfterFractions(bool after) { settings.markAfterFractions = after; }
void conversion::set_no_of_input(int count) { settings.plainNumbers = count != 0; }

// Writing ----------------------------------------------------------------------------------------------------------------------------

std::string conversion::auto_create_value_text(int kind, double mm, int decimals, int width) {
    const bool isImperial = kind == 1 && settings.imperialOutput;
    std::string text = isImperial ? imperialText(mm, {}) : tools::FormatText("%.*f", std::clamp(decimals, 0, 16), mm);
    // Trailing zeros go only if there is a point, else 100 would shrink to 1. 12.50 becomes 12.5,
    // and 12.00 becomes 12. whose point the next line removes.
    if (!isImperial && text.find('.') != std::string::npos) text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    // A small negative value such as -0.001 with two decimals has become -0 by now.
    if (text == "-0") text = "0";
    // Pads but never cuts a longer text; a width of 1000 or more is ignored.
    if (const auto missing = width - static_cast<int>(text.size()); missing > 0 && width < 1000) text.insert(0, missing, ' ');
    return text;
}

// Denominator and inch mark come from the caller, while only-inches, zero inches and the place of
// the mark still follow the settings.
std::string conversion::create_value_text(int, double mm, int maxFractions, bool inchMark, int, int) {
    Form_s form;
    form.denominator = asDenominator(maxFractions);
    form.inchMark = inchMark;
    return imperialText(mm, form);
}

// The template decides nearly everything; from the settings come only the place of the inch mark
// and, for an accuracy of 0, the denominator.
std::string conversion::CreateValueTextForReport(int, double mm, int accuracy, const ValueFormatSettings_t& wanted) {
    Form_s form;
    // Not forced to a power of two, unlike the denominators in the settings: an accuracy of 10
    // gives tenths.
    form.denominator = accuracy > 0 ? std::min(accuracy, 1024) : settings.maxFractions;
    if (!wanted.fractional) form.decimals = std::clamp(wanted.decimals, 0, 9);
    form.onlyInches = wanted.onlyInches;
    form.zeroFeet = wanted.zeroFeet;
    form.feetMark = !wanted.noFeetSymbol;
    form.separator = !wanted.noFeetSeparator;
    form.zeroInches = wanted.zeroInch;
    form.inchMark = !wanted.noInchSymbol;
    form.zeroInchesBeforeFraction = wanted.zeroInchForFractions;
    return imperialText(mm, form);
}

// Imperial output replaces the conversion as a whole, so its width and precision have no effect
// there. A format without a usable number conversion comes back as plain text and the value is not
// used.
std::string conversion::Format(const char* format, double value) {
    const auto parts = splitFormat(format);
    if (!parts) return literal(format);
    if (settings.imperialOutput && !settings.plainNumbers) return parts->before + imperialText(value, {}) + parts->after;
    std::string conversion = parts->conversion;
    const bool integer = conversion.back() == 'd' || conversion.back() == 'i';
    // llround returns long long, so the conversion must say so: %5d becomes %5lld. The value is
    // rounded, not cut, and 2.6 gives 3.
    if (integer) conversion.insert(conversion.size() - 1, "ll");
    const std::string number =
        integer ? tools::FormatText(conversion.c_str(), std::llround(value)) : tools::FormatText(conversion.c_str(), value);
    return parts->before + number + parts->after;
}

// Works in one integer count, so a carry reaches inches and feet: 374.65 mm with sixteenths give
// 1, 2, 3 and 4. The setting for only inches has no influence.
bool conversion::split_imperial(double mm, int& feet, int& inches, int& numerator, int& denominator) {
    const auto total = static_cast<int64_t>(std::min(std::round(std::abs(mm) / inch * settings.maxFractions), 1e12));
    // For a part of 0 the divisor is the full denominator, so a length without a fraction yields 0
    // over 1.
    const auto part = static_cast<int>(total % settings.maxFractions), divisor = std::gcd(part, settings.maxFractions);
    feet = static_cast<int>(total / settings.maxFractions / 12);
    inches = static_cast<int>(total / settings.maxFractions % 12);
    numerator = part / divisor;
    denominator = settings.maxFractions / divisor;
    return mm >= 0;
}

// Reading ----------------------------------------------------------------------------------------------------------------------------

std::optional<double> conversion::ParseLength(std::string_view text) {
    Scanner_c scanner(text);
    const double sign = scanner.Take('-') ? -1 : 1;
    if (sign > 0) scanner.Take('+');
    scanner.SkipBlanks();
    if (!scanner.AtDigit()) return std::nullopt;

    const Scanner_c begin = scanner;
    const auto number = scanner.Number();
    const bool isFeet = number && scanner.Take('\'');
    // The hyphen test runs only if there is no foot mark, because it may consume the hyphen.
    if (isFeet || (number && takeHyphenOfFeet(scanner))) {
        scanner.SkipBlanks();
        if (scanner.Take('-')) scanner.SkipBlanks();
        if (scanner.AtEnd()) return sign * *number * 12 * inch;
        const auto inches = readInches(scanner);
        // Hyphenated numbers alone are no proof of feet: 12-6 needs a foot mark, an inch mark or
        // imperial input, else it is refused.
        if (!inches || !scanner.AtEnd() || !(isFeet || inches->marked || isImperialInput())) return std::nullopt;
        return sign * (*number * 12 + inches->value) * inch;
    }
    if (number && scanner.AtLetter()) {  // "20 mm" are millimetres whatever the units
        const double unit = units::FactorByName(10, scanner.Rest());
        return unit > 0 ? std::optional(sign * *number * unit) : std::nullopt;
    }
    // The number read above may be the upper part of a fraction, as in 3/4, so reading starts
    // again from the first digit.
    scanner = begin;
    const auto inches = readInches(scanner);
    if (!inches || !scanner.AtEnd()) return std::nullopt;
    if (inches->marked || isImperialInput()) return sign * inches->value * inch;
    return inches->fraction ? std::nullopt : std::optional(sign * inches->value);  // millimetres have no fractions
}

double conversion::convert_input_length_value(std::string_view text) { return ParseLength(text).value_or(0); }

// Rewrites every @ as a star, cuts at separators and then glues back the pieces that belong to one
// length. No piece is checked for being readable; check_length_list_value does that.
std::vector<std::string> conversion::SplitLengthList(std::string_view text) {
    std::string list(text);  // 6 @ 20' is 6*20'
    for (size_t at = list.find('@'); at != std::string::npos; at = list.find('@', at)) {
        // The blanks on both sides go with the sign, so that 6 @ 20' does not fall apart at them.
        // An @ at the very start has no position before it and is handled apart.
        const size_t from = at ? list.find_last_not_of(' ', at - 1) + 1 : 0,
                     to = std::min(list.find_first_not_of(' ', at + 1), list.size());
        list.replace(at = from, to - from, "*");
    }
    std::vector<std::string> items;
    const auto isWhole = [](std::string_view item) {  // so a fraction may follow: 6 1/2, but not 0 1/2, where a list begins
        return std::isdigit(static_cast<unsigned char>(item.back())) && item.find('/') == std::string_view::npos && item != "0";
    };
    // Runs after each word, so it also catches inches completed by a fraction: in 22' 6 1/2" the 6
    // waits, takes 1/2" and then joins 22'. A joined item ends in an inch mark, so a following 4"
    // starts a new length.
    const auto addInches = [&items] {  // 22' 6" is one length
        if (items.size() < 2 || !items.back().ends_with('"') || !items[items.size() - 2].ends_with('\'')) return;
        if (items.back().find_first_of("'*-") != std::string::npos) return;
        items[items.size() - 2].append(" ").append(items.back());
        items.pop_back();
    };
    for (std::string_view rest = list; !rest.empty();) {
        const size_t end = std::min(rest.find_first_of(" \t\r\n;"), rest.size());
        // Separators in a row give empty words; skipping them keeps items non-empty, which isWhole
        // relies on when it looks at the last character.
        if (const std::string_view word = rest.substr(0, end); !word.empty()) {
            const bool isFraction = std::isdigit(static_cast<unsigned char>(word.front())) && word.find('/') != std::string_view::npos &&
                                    word.find_first_of("'-*") == std::string_view::npos;
            if (isFraction && !items.empty() && isWhole(items.back()))
                items.back().append(" ").append(word);
            else
                items.emplace_back(word);
            addInches();
        }
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return items;
}

// One bad item does not stop the rest from being collected. The output is emptied before the list
// is read, so the list must not be a view of it. An empty list counts as readable.
int conversion::check_length_list_value(std::string_view list, std::string& cleaned) {
    cleaned.clear();
    bool sound = true;
    for (const std::string& item : SplitLengthList(list)) {
        const size_t star = item.find('*');
        const bool isCounted = star == std::string::npos || tools::ReadInteger(item.substr(0, star)).value_or(0) > 0;
        // Without a star the position is npos, and adding 1 wraps to 0, so the whole item is
        // parsed.
        if (isCounted && ParseLength(item.substr(star + 1)))
            cleaned.append(cleaned.empty() ? "" : " ").append(item);
        else
            sound = false;
    }
    return sound ? 0 : 1;
}

// Factors ----------------------------------------------------------------------------------------------------------------------------

double conversion::GetLengthUnitConversionFactorByName(std::string_view unit) { return units::FactorByName(10, unit); }
double conversion::GetAngleUnitConversionFactorByName(std::string_view unit) { return units::FactorByName(5, unit); }
double conversion::GetAreaUnitConversionFactorByName(std::string_view unit) { return units::FactorByName(20, unit); }
double conversion::GetAreaPerLengthUnitConversionFactorByName(std::string_view unit) { return units::FactorByName(22, unit); }
double conversion::GetVolumeUnitConversionFactorByName(std::string_view unit) { return units::FactorByName(30, unit); }
double conversion::GetMassUnitConversionFactorByName(std::string_view unit) { return units::FactorByName(102, unit); }
double conversion::GetMassPerLengthUnitConversionFactorByName(std::string_view unit) { return units::FactorByName(113, unit); }
double conversion::GetMassPerLength3UnitConversionFactorByName(std::string_view unit) { return units::FactorByName(131, unit); }
double conversion::GetLength2UnitConversionFactorByName(std::string_view unit) { return units::FactorByName(31, unit); }
double conversion::GetLength4UnitConversionFactorByName(std::string_view unit) { return units::FactorByName(40, unit); }
double conversion::GetLength6UnitConversionFactorByName(std::string_view unit) { return units::FactorByName(60, unit); }
double conversion::GetForceUnitConversionFactorByName(std::string_view unit) { return units::FactorByName(100, unit); }
double conversion::GetForcePerLengthUnitConversionFactorByName(std::string_view unit) { return units::FactorByName(110, unit); }
double conversion::GetForceLengthUnitConversionFactorByName(std::string_view unit) { return units::FactorByName(200, unit); }
double conversion::GetForceLengthPerLengthUnitConversionFactorByName(std::string_view unit) { return units::FactorByName(205, unit); }
double conversion::GetForcePerLengthUnitConversionFactor2ByName(std::string_view unit) { return units::FactorByName(120, unit); }
double conversion::GetForcePerLength2UnitConversionFactor2ByName(std::string_view unit) { return units::FactorByName(122, unit); }
// Same lookup as GetForceUnitConversionFactorByName, so both give equal answers.
double conversion::GetOldForceUnitConversionFactor(std::string_view unit) { return units::FactorByName(100, unit); }
