/*
 * Converts stored values into the text of dialog fields and typed text back into stored values,
 * for quantities, lengths, lists of lengths, dates and temperatures. The functions near the end
 * choose a formatter class by quantity or unit system, build it for one callback and let it run.
 * The type name decides whether a value is a text or a number in memory. Answers are pointers into
 * static storage, so they must be used before the next call of the same kind. Formatters that work
 * in feet and inches change shared conversion settings while they run.
 */
#include "dialogs/controls/unit_formatters.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "base/kit/kit_formatter.h"
#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "base/tools/conversion_settings.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/unit_settings.h"
#include "corpa/model/model.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/object/object_dialogs.h"
#include "fenestra/dialogs.h"
#include "fundora/date.h"
#include "fundora/text.h"

namespace {

// Quantity codes that this code treats specially; others go straight to the unit settings. none
// leaves a value unconverted, whole limits a macro to integers, and the two date codes add the
// time of day.
constexpr int whole = -2, none = -1, length = 10, dimension = 14, temperature = 300, perTemperature = 310, dateTime = 402,
              dateTimeSeconds = 403;

// No point of the model lies farther out, and what is drawn so large can't be shown.
std::optional<double> withinReach(std::optional<double> millimetres) {
    // The limit itself still passes, 2e11 doesn't. A NaN fails the comparison and is dropped as
    // well.
    constexpr double farthest = 1e11;
    return millimetres && std::abs(*millimetres) <= farthest ? millimetres : std::nullopt;
}

// The smallest int is left out on purpose, as it stands for no date: -2147483648 is refused,
// -2147483647 and 2147483647 pass.
bool fitsIntoInteger(auto number) {  // as which attributes keep whole numbers and dates
    return number > std::numeric_limits<int32_t>::min() && number <= std::numeric_limits<int32_t>::max();
}

// Formatters return addresses of these members, so an Answer_s has to outlive the formatter that
// fills it.
struct Answer_s {  // what a formatter has handed out, until its next call
    std::string text;
    double number = 0;
    int date = 0;
};

// Common ground of the unit formatters: reads the value according to its type name, handles the
// brackets that mark differing objects, and keeps the answer. Derived classes supply the
// conversion.
class untBaseFormatter_c : public kitFormatter_c {
public:
    // answer is held by reference and stays with the caller; a local one would leave the returned
    // pointer dangling.
    untBaseFormatter_c(const char* dialog, const char* field, const void* value, const char* typeName, int quantity, Answer_s& answer)
        : kitFormatter_c(dialog, field, value, typeName), quantity(quantity), answer(answer) {}

protected:
    const void* AcceptValue() override {  // what the user types counts for all selected objects
        // A field that isn't in the unmarked state gets its own pointer back, unchanged and not
        // copied.
        if (!value || !od_is_attribute_unmarked(dialog, field)) return value;
        od_set_attribute_mark(dialog, field);
        std::string before;  // it was shown in brackets, and what the user makes of it may still have them
        // If the field was empty there was nothing in brackets, so brackets that the user typed
        // belong to the text and stay.
        return Text(diaFieldGetString(field, before) && !before.empty() ? Unbracketed() : Typed());
    }

    // A macro value is a text that holds the number, even for lengths and temperatures. Reading it
    // through Stored would take characters for a double.
    bool IsMacro() const { return tool_strcmp(typeName, "QZ_MACRO") == 0; }
    bool IsCharField() const { return tool_strcmp(typeName, "proCharField") == 0; }
    // For parsing and accepting, value is the typed text whatever the type name says; for
    // formatting it is a text only for macros and char fields.
    DString_c Typed() const { return static_cast<const char*>(value); }
    DString_c Unbracketed() const {
        DString_c text = Typed();
        untUnbracket(&text);
        return text;
    }
    // Only for formatting, and only when the value is neither a macro nor a char field.
    double Stored() const { return *static_cast<const double*>(value); }

    // The pointer is good until answer.text is assigned again, which may move its buffer.
    const void* Text(const DString_c& text) {
        answer.text = text.String();
        return answer.text.c_str();
    }
    const void* Shown(DString_c text) {  // in brackets while the selected objects differ
        if (od_is_attribute_unmarked(dialog, field)) untBracket(&text);
        return Text(text);
    }
    // A plain double picks this overload, an optional one the next, which turns an empty optional
    // into null.
    const void* Number(double number) { return &(answer.number = number); }
    // What is no number is refused, and the field keeps its value: a slip of the finger must not move a part to 0.
    const void* Number(std::optional<double> read) { return read ? Number(*read) : nullptr; }
    const void* Text(const char* format, std::optional<double> read) { return read ? Text(tools::FormatText(format, *read)) : nullptr; }
    // 6" and 1'-2"3/4 are the same whatever the unit.
    std::optional<double> Length(std::string_view text) const {
        const bool isMarked = text.find_first_of("'\"") != text.npos;
        // Marked texts go to the feet-and-inches parser, bare numbers are taken in the user's
        // unit. Either way the result is in millimetres, and one out of reach is treated like an
        // unreadable one.
        return withinReach(isMarked ? conversion::ParseLength(text) : units::ParseMetricValue(untGetUnitSettings(), text, quantity));
    }
    // Keeps trailing zeros: 2.5 with two decimals gives "2.50".
    std::string WithDecimals(double number) const { return tools::FormatText("%.*f", untGetUnitSettings().GetDecimals(quantity), number); }
    // The stored value is the shown one times this factor. With a factor of 10, 15 on the screen
    // is 150 in store.
    double Factor() const { return units::GetConversionFactor(untGetUnitSettings(), quantity); }

    int quantity;
    Answer_s& answer;
};

// Any quantity
// ------------------------------------------------------------------------------------------------------------------------------

class untCommonFormatter_c : public untBaseFormatter_c {
    using untBaseFormatter_c::untBaseFormatter_c;

    // Macros are shown in brackets while the objects differ; plain numbers are not. An empty macro
    // gives null rather than a converted 0.
    const void* FormatValue() override {
        if (!value) return nullptr;
        if (IsMacro()) {
            const DString_c text = Typed();
            return text.IsEmpty() ? nullptr : Shown(quantity == none ? text : Metric(text.ToDouble()));
        }
        return quantity == none ? value : Text(Metric(Stored()));
    }

    const void* ParseValue() override {
        if (!value || Typed().IsEmpty()) return nullptr;
        // Without a quantity there is nothing to convert: a macro's text is copied into the
        // answer, and any other value is returned as it came.
        if (quantity == none) return IsMacro() ? Text(Typed()) : value;
        const DString_c text = Unbracketed();
        const auto number = units::ParseMetricValue(untGetUnitSettings(), text, quantity);
        if (!IsMacro()) return Number(number);
        // Only macros of whole quantities are checked: "3.5" is refused, "4" is stored as
        // "4.0000000000". A text that can't be read leaves number empty and isn't caught here; the
        // Text call below turns it into null.
        const bool isRefused = number && quantity == whole && (*number != std::trunc(*number) || !fitsIntoInteger(*number));
        return isRefused ? nullptr : Text("%.10f", number);
    }

protected:
    DString_c Metric(double number) const { return units::ConvertDoubleValueToString(untGetUnitSettings(), quantity, number); }
};

// Lengths
// -----------------------------------------------------------------------------------------------------------------------------------

class untBaseLengthFormatter_c : public untBaseFormatter_c {
protected:
    using untBaseFormatter_c::untBaseFormatter_c;

    // Gets millimetres whatever the storage; derived classes choose unit and notation.
    virtual DString_c ToText(double millimetres) = 0;

    // Sorts out the three forms of storage: a double in memory, a macro text, which may get
    // brackets, and a char field, which gives null if its text isn't readable.
    const void* FormatValue() override {
        if (!value) return nullptr;
        if (!IsMacro() && !IsCharField()) return Text(ToText(Stored()));
        const DString_c text = Typed();
        if (IsMacro()) return text.IsEmpty() ? nullptr : Shown(ToText(text.ToDouble()));
        return IsReadable(text) ? Text(ToText(text.ToDouble())) : nullptr;
    }
    // Any content will do here; the metrical formatter narrows this to numbers, so that words in a
    // char field aren't shown as a length of 0.
    virtual bool IsReadable(const DString_c& text) const { return text.HasText(); }
};

class untMetricalLengthFormatter_c : public untBaseLengthFormatter_c {
public:
    using untBaseLengthFormatter_c::untBaseLengthFormatter_c;

private:
    DString_c ToText(double millimetres) override { return units::ConvertDoubleValueToString(untGetUnitSettings(), quantity, millimetres); }
    bool IsReadable(const DString_c& text) const override { return text.IsFloat() || text.IsInteger(); }

    const void* ParseValue() override {
        if (!value || Typed().IsEmpty()) return nullptr;
        const auto millimetres = Length(Unbracketed().String());
        if (!IsMacro() && !IsCharField()) return Number(millimetres);
        const int decimals = untGetUnitSettings().GetDecimals(quantity);  // fewer than were typed would change the length
        // The decimals of the unit are the lower limit and at least 6 the upper: a setting of 2
        // gives the limits 2 and 6, a setting of 8 gives 8 and 8.
        return millimetres ? Text(tool_ftoa_trimmed(decimals, std::max(decimals, 6), *millimetres)) : nullptr;
    }
};

void useChosenInches(int quantity) {  // with or without feet
    constexpr int withoutFeet = 6;
    // The last two digits of the unit code tell the unit: 1006 % 100 is 6 and turns feet off, 1005
    // leaves the setting alone. It is never turned back here, so a caller needs its settings
    // restored afterwards.
    if (untGetUnitSettings().GetUnit(quantity) % 100 == withoutFeet) conversion::set_use_only_inches(true);
}

// Sets up feet and inches in the constructor, so that the settings already hold when Format calls
// the conversions.
class untImperialLengthFormatter_c : public untBaseLengthFormatter_c {
public:
    untImperialLengthFormatter_c(const char* dialog, const char* field, const void* value, const char* typeName, int quantity,
                                 Answer_s& answer, bool modelDimension)
        : untBaseLengthFormatter_c(dialog, field, value, typeName, quantity, answer) {
        conversion::set_units(4);
        conversion::set_input_case(1);
        useChosenInches(quantity);
        // Sets how fine the fractions may be. The dimension quantity takes precedence over
        // modelDimension, and other lengths go down to 1/128.
        conversion::set_max_fractions(quantity == dimension ? 16 : modelDimension ? conversion::GetMaxFractionsInModelDimension() : 128);
    }

private:
    DString_c ToText(double millimetres) override { return conversion::auto_create_value_text(1, millimetres, 3, 0); }

    const void* ParseValue() override {
        if (!value || Typed().IsEmpty()) return nullptr;
        // Uses ParseLength for bare numbers too, unlike Length, since the constructor has already
        // set how they are to be read.
        const auto millimetres = withinReach(conversion::ParseLength(Unbracketed()));
        // Texts get exactly four decimals, so 1" is stored as "25.4000"; numbers keep their full
        // precision.
        return IsMacro() || IsCharField() ? Text("%.4f", millimetres) : Number(millimetres);
    }

    // Members are initialised before the constructor's body runs, so this one takes in the
    // settings as they were before the body changes them. Moved into the body after the set calls,
    // it would keep the wrong ones.
    ConversionSettings_c restored;
};

// Lists of lengths such as "2*150 300", where a count before the asterisk repeats the value. They
// are stored as text in millimetres.
class untListFormatter_c : public untBaseFormatter_c {
public:
    using untBaseFormatter_c::untBaseFormatter_c;

    // Wraps the whole run, as formatting, parsing and accepting all need the same settings for the
    // model library's lists.
    const void* Format(int callbackType) override {
        const ConversionSettings_c restored;
        const bool before = conversion::get_use_imperial_units_input(), isImperial = untGetUnitSettings().IsImperialInput(quantity);
        conversion::set_units(isImperial ? 4 : 1);  // the chosen unit, which may not be that of the environment
        conversion::set_use_imperial_units_input(isImperial);
        if (isImperial) {
            useChosenInches(quantity);
            conversion::set_max_fractions(128);
            conversion::set_input_case(1);
        }
        const void* const result = untBaseFormatter_c::Format(callbackType);
        // This setting is put back by hand, so a return between the change and this line would
        // leave it altered for other dialogs.
        conversion::set_use_imperial_units_input(before);
        return result;
    }

private:
    static constexpr int internal = 0, ofUser = 1;

    // Takes a list from one notation to the other, and is empty if the list can't be read. With a
    // factor of 1 the model library does both halves; with another factor the units are converted
    // here and the library only sees millimetres.
    std::optional<DString_c> Convert(const DString_c& list, int from, int to) const {
        // The model library knows millimetres, feet and inches, but none of the other units.
        const double factor = untGetUnitSettings().IsImperialInput(quantity) ? 1 : Factor();
        std::vector<double> values;
        if (factor != 1 && from == ofUser) {
            // With a factor of 10, "2*15 30" becomes "2*150 300 ", is read as 150, 150, 300 and
            // joined to "2*150 300".
            const std::optional<std::string> converted = InMillimetres(list.String());
            if (!converted || !model::Model_i::Get()->ParseList(*converted, values, internal)) return std::nullopt;
            return Joined(values);
        }
        // A factor other than 1 leaves only the way to the user here, so the list is read as
        // internal and divided afterwards: 150, 150, 300 turn into "2*15 30".
        if (!model::Model_i::Get()->ParseList(list.String(), values, factor == 1 ? from : internal)) return std::nullopt;
        if (factor == 1) return model::Model_i::Get()->FormatList(values, to);
        for (double& value : values) value /= factor;
        return Joined(values);
    }

    // Converts only the part behind the asterisk and copies the count as typed: with a factor of
    // 10, "3*10" gives "3*100". One unreadable item voids the whole list, since leaving it out
    // would shift the others.
    std::optional<std::string> InMillimetres(const std::string& list) const {
        std::string converted;
        for (const std::string& item : conversion::SplitLengthList(list)) {
            const size_t value = item.find('*') + 1;  // 0 without a count
            const auto millimetres = Length(std::string_view(item).substr(value));
            if (!millimetres) return std::nullopt;
            converted += item.substr(0, value) + tool_ftoa_trimmed(0, 8, *millimetres) + ' ';
        }
        return converted;
    }

    // Writes runs of equal neighbours as count and value: 150, 150, 300 gives "2*150 300", but
    // 150, 300, 150 stays three items because their order matters. An empty vector gives an empty
    // text.
    static DString_c Joined(const std::vector<double>& values) {
        DString_c list;
        for (auto first = values.begin(), next = first; first != values.end(); first = next) {
            // Starts behind first, so each run has at least one value and the loop moves on.
            // Values are compared exactly, and slightly different ones stay apart.
            next = std::find_if(first + 1, values.end(), [=](double value) { return value != *first; });
            if (list.HasText()) list += ' ';
            if (next - first > 1) list += (std::to_string(next - first) + '*').c_str();
            list += tool_ftoa_trimmed(0, 8, *first);
        }
        return list;
    }

    const void* FormatValue() override {
        if (!value || Typed().IsEmpty()) return nullptr;
        const auto list = Convert(Typed(), internal, ofUser);
        return list ? Shown(*list) : nullptr;
    }

    const void* ParseValue() override {
        DString_c text = Typed();
        untListUnbracket(&text);
        // An empty text isn't sent to the library; like an unreadable one it gives null.
        const auto list = text.HasText() ? Convert(text, ofUser, internal) : std::nullopt;
        return list ? Text(*list) : nullptr;
    }

    // Replaces the base version so that a list can be refused before the field is marked as
    // changed for all selected objects.
    const void* AcceptValue() override {
        if (!value) return nullptr;
        const DString_c text = Unbracketed();
        // Without the item that can't be read, all that follow it would stand elsewhere.
        if (std::string readable; conversion::check_length_list_value(text, readable) != 0) {
            msgShowMessage1Dialog("dialog_err", "list_not_readable", text, msgWarning);
            return nullptr;
        }
        // What has to fit is the stored form, not the typed one: with a factor of 10, "15" is
        // stored as "150" and needs one more character. untListFitsField shows the message itself.
        if (const auto list = Convert(text, ofUser, internal); list && !untListFitsField(field, *list)) return nullptr;
        // Comes after the checks, so a refused list leaves the mark as it was.
        if (od_is_attribute_unmarked(dialog, field)) od_set_attribute_mark(dialog, field);
        return Text(text);
    }
};

class untBaseLengthTextFormatter_c : public untBaseFormatter_c {  // lengths that are always held as texts
protected:
    using untBaseFormatter_c::untBaseFormatter_c;

    virtual std::string ToText(double millimetres) = 0;
    virtual std::optional<double> ToMillimetres(const DString_c& text) = 0;

    // The stored text is always in millimetres, so it can be read as a number without regard to
    // the user's unit.
    const void* FormatValue() override { return Typed().IsEmpty() ? nullptr : Text(ToText(Typed().ToDouble())); }
    const void* ParseValue() override {
        const auto millimetres = Typed().IsEmpty() ? std::nullopt : ToMillimetres(Typed());
        // Keeps at least one and at most six decimals in the stored text.
        return millimetres ? Text(tool_ftoa_trimmed(1, 6, *millimetres)) : nullptr;
    }
    // Skips the marking and brackets of the base class; the typed text goes on as it is.
    const void* AcceptValue() override { return value; }
};

class untMetricalLengthTextFormatter_c : public untBaseLengthTextFormatter_c {
public:
    using untBaseLengthTextFormatter_c::untBaseLengthTextFormatter_c;

private:
    // 1234 with a factor of 10 and one decimal is shown as "123.4".
    std::string ToText(double millimetres) override { return WithDecimals(millimetres / Factor()); }
    std::optional<double> ToMillimetres(const DString_c& text) override { return Length(text.String()); }
};

// Makes the same settings as the length formatter for feet and inches, but with 1/128 as the fixed
// limit for fractions.
class untImperialLengthTextFormatter_c : public untBaseLengthTextFormatter_c {
public:
    untImperialLengthTextFormatter_c(const char* dialog, const char* field, const void* value, const char* typeName, int quantity,
                                     Answer_s& answer)
        : untBaseLengthTextFormatter_c(dialog, field, value, typeName, quantity, answer) {
        conversion::set_units(4);
        useChosenInches(quantity);
        conversion::set_max_fractions(128);
        conversion::set_input_case(1);
    }

private:
    std::string ToText(double millimetres) override { return conversion::auto_create_value_text(1, millimetres, 3, 0); }
    std::optional<double> ToMillimetres(const DString_c& text) override { return withinReach(conversion::ParseLength(text)); }

    // Initialised before the constructor's body, so it holds the settings from before the changes.
    ConversionSettings_c restored;
};

// Dates: 0 and the smallest int stand for none
// --------------------------------------------------------------------------------------------------

constexpr int noDate = std::numeric_limits<int>::min();

// Both markers for no date give an empty text. The int64_t lets callers pass times beyond the
// range of int.
std::string dateText(int64_t time, bool withTime, bool withSeconds) {
    if (time == 0 || time == noDate) return "";
    optOptions_c& options = optOptions_c::Get();
    return tools::get_date_time_string_ex(time, {withTime, withSeconds, options.IsImperialDate(), options.IsImperialTime()});
}

// Reads with the same date and time options that dateText writes with, so that a shown date can be
// typed back.
int64_t parseDate(const DString_c& text) {
    optOptions_c& options = optOptions_c::Get();
    return tools::parse_date_string(text, options.IsImperialDate(), options.IsImperialTime());
}

class untDateFormatter_c : public untBaseFormatter_c {
public:
    using untBaseFormatter_c::untBaseFormatter_c;

private:
    const void* FormatValue() override {
        // Seconds imply the time of day; a quantity that is neither of the two date codes shows
        // the day alone.
        const bool withSeconds = quantity == dateTimeSeconds;
        // The stored text holds the time as a decimal number. One without digits in front reads as
        // 0 and is shown as empty.
        return Typed().IsEmpty() ? nullptr
                                 : Text(dateText(std::strtoll(Typed(), nullptr, 10), withSeconds || quantity == dateTime, withSeconds));
    }

    const void* ParseValue() override {
        if (!value) return nullptr;
        const int64_t time = parseDate(Typed());
        // No such day, or one that can't be kept: the field keeps the one that it has.
        if ((time == 0 && Typed().HasText()) || (IsMacro() && !fitsIntoInteger(time))) return nullptr;
        // An emptied field is stored as the smallest int in a macro and as 0 elsewhere. Since the
        // check above refuses that smallest int as a macro's time, it can't arise from a typed
        // date.
        return Text(std::to_string(time == 0 && IsMacro() ? noDate : time));
    }
};

// Works on an int in memory instead of a text, and stands apart from the unit formatters because
// it needs neither quantity nor brackets.
class InputDateFormatter_c : public kitFormatter_c {
public:
    InputDateFormatter_c(const char* dialog, const char* field, const void* value, const char* typeName, Answer_s& answer)
        : kitFormatter_c(dialog, field, value, typeName), answer(answer) {}

private:
    const void* FormatValue() override {
        if (!value) return nullptr;
        answer.text = dateText(*static_cast<const int*>(value), false, false);
        return answer.text.c_str();
    }

    const void* ParseValue() override {
        const DString_c text = static_cast<const char*>(value);
        // A bare whole number is taken as the stored date value itself and not parsed as a day.
        const int64_t date = text.IsInteger() ? text.ToInt() : parseDate(text);
        // Numbers that don't fit into an int become 0, and 0 counts as no date, so these,
        // unreadable texts and empty ones all give null.
        answer.date = fitsIntoInteger(date) ? static_cast<int>(date) : 0;
        return answer.date == 0 ? nullptr : &answer.date;
    }

    const void* AcceptValue() override { return value; }

    Answer_s& answer;
};

// Temperatures
// ------------------------------------------------------------------------------------------------------------------------------------

class Temperature_c : public untBaseFormatter_c {
protected:
    using untBaseFormatter_c::untBaseFormatter_c;

    // ToDisplay and FromDisplay must undo each other, or a value would drift each time it is shown
    // and accepted.
    virtual double ToDisplay(double stored) = 0;
    virtual double FromDisplay(double shown) = 0;

    const void* FormatValue() override {
        if (!value || (IsMacro() && Typed().IsEmpty())) return nullptr;
        // The unit's number of decimals applies to the shown value, after the conversion.
        return Text(WithDecimals(ToDisplay(IsMacro() ? Typed().ToDouble() : Stored())));
    }

    const void* ParseValue() override {
        // An emptied macro is accepted and keeps its empty text, whereas a number in memory can't
        // be empty and is refused.
        if (!value || Typed().IsEmpty()) return IsMacro() ? value : nullptr;
        // A decimal comma is allowed: "21,5" reads as 21.5.
        const auto shown = tools::ReadNumber(Unbracketed().ReplaceChar(',', '.').String());
        if (!shown) return nullptr;
        return IsMacro() ? Text("%.10f", FromDisplay(*shown)) : Number(FromDisplay(*shown));
    }

    // Takes the quantity as an argument because derived classes ask for a fixed one, whatever
    // quantity the formatter was given.
    static double FactorOf(int quantity) { return units::GetConversionFactor(untGetUnitSettings(), quantity); }
};

// For points on the scale, where the zero of the unit counts; the next class is for differences,
// which are only scaled.
class untTemperatureFormatter_c : public Temperature_c {
public:
    using Temperature_c::Temperature_c;

private:
    double ToDisplay(double stored) override { return untKelvinToDisplay(stored); }
    double FromDisplay(double shown) override { return untDisplayToKelvin(shown); }
};

class untTemperatureDifferenceFormatter_c : public Temperature_c {
public:
    using Temperature_c::Temperature_c;

private:
    // No 273.15 is taken off here: a difference of 0 stays 0 in every unit.
    double ToDisplay(double stored) override { return stored / FactorOf(temperature); }
    double FromDisplay(double shown) override { return shown * FactorOf(temperature); }
};

class untPerTemperatureFormatter_c : public Temperature_c {
public:
    using Temperature_c::Temperature_c;

private:
    // A factor of 0 or less would make the division meaningless, so the stored value is shown as
    // it is.
    double ToDisplay(double stored) override { return FactorOf(perTemperature) > 0 ? stored / FactorOf(perTemperature) : stored; }
    double FromDisplay(double shown) override { return shown * FactorOf(perTemperature); }
};

// Makes a formatter, lets it run, and keeps its answer until the next one of its kind.
template <class Formatter, class... More>
const void* run(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName, More... more) {
    // Static within a template, so each formatter type has an answer of its own. The formatter is
    // gone when the function returns, but its answer stays until the same type runs again, even
    // for another field.
    static Answer_s answer;
    return Formatter(dialog, field, value, typeName, more..., answer).Format(callbackType);
}

}  // namespace

const void* untApplyCommonFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName,
                                    int quantity) {
    return run<untCommonFormatter_c>(dialog, field, callbackType, value, typeName, quantity);
}

const void* untCreateLengthFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName,
                                     int quantity, bool modelDimension) {
    // Chosen by the output setting for formatting and parsing alike; the length texts below go by
    // the input setting.
    if (!untGetUnitSettings().IsImperialOutput(quantity))
        return run<untMetricalLengthFormatter_c>(dialog, field, callbackType, value, typeName, quantity);
    // Has its own static answer, since run passes the answer as the last argument and this
    // constructor expects modelDimension behind it.
    static Answer_s answer;
    return untImperialLengthFormatter_c(dialog, field, value, typeName, quantity, answer, modelDimension).Format(callbackType);
}

const void* untApplyListFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName,
                                  int quantity) {
    return run<untListFormatter_c>(dialog, field, callbackType, value, typeName, quantity);
}

const void* untApplyDateFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName,
                                  int quantity) {
    return run<untDateFormatter_c>(dialog, field, callbackType, value, typeName, quantity);
}

const void* untApplyInputDateFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName) {
    return run<InputDateFormatter_c>(dialog, field, callbackType, value, typeName);
}

const void* untApplyTemperatureFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName,
                                         int quantity) {
    return run<untTemperatureFormatter_c>(dialog, field, callbackType, value, typeName, quantity);
}

const void* untApplyTemperatureDifferenceFormatter(const char* dialog, const char* field, int callbackType, const void* value,
                                                   const char* typeName, int quantity) {
    return run<untTemperatureDifferenceFormatter_c>(dialog, field, callbackType, value, typeName, quantity);
}

const void* untApplyPerTemperatureFormatter(const char* dialog, const char* field, int callbackType, const void* value,
                                            const char* typeName, int quantity) {
    return run<untPerTemperatureFormatter_c>(dialog, field, callbackType, value, typeName, quantity);
}

const void* untApplyLengthTextFormatter(const char* dialog, const char* field, int callbackType, const void* value, const char* typeName) {
    // Checked once here, because the formatters below make a text of value without testing it.
    if (!value) return nullptr;
    if (untGetUnitSettings().IsImperialInput(length))
        return run<untImperialLengthTextFormatter_c>(dialog, field, callbackType, value, typeName, length);
    return run<untMetricalLengthTextFormatter_c>(dialog, field, callbackType, value, typeName, length);
}

bool untListFitsField(const char* field, std::string_view list) {
    const int size = field ? dad_getfieldsize(field) : 0;  // with the end of the text; 0 in a table
    // The size counts the end of the text: a field of 10 holds a list of up to 9 bytes. Without a
    // field or a known size, any length fits.
    const bool fits = size <= 0 || std::ssize(list) < size;
    if (!fits) msgShowMessageDialog("dialog_err", "list_too_long");
    return fits;
}

// 293.15 is shown as 20 with unit code 30000 and as 68 with 30001; other codes show the kelvin
// value. A new unit must be added in untDisplayToKelvin too.
double untKelvinToDisplay(double kelvin) {
    switch (untGetUnitSettings().GetUnit(temperature)) {
        case 30000: return kelvin - 273.15;
        case 30001: return (kelvin - 273.15) * 1.8 + 32;
    }
    return kelvin;
}

// Reverses untKelvinToDisplay: with code 30001, 68 gives 36 / 1.8 = 20, and with 273.15 added,
// 293.15.
double untDisplayToKelvin(double shown) {
    switch (untGetUnitSettings().GetUnit(temperature)) {
        case 30000: return shown + 273.15;
        case 30001: return (shown - 32) / 1.8 + 273.15;
    }
    return shown;
}
