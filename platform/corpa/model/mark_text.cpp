/*
 * Writes the mark of an object as prefix, separator and number. markText picks the options for its
 * kind, formatNumbers puts the numbers into the format, and inLetters spells a number for %s. When
 * a format can't be used, formatNumbers answers an empty text and markText falls back to plain
 * digits, so a numbered object still gets a mark that shows its number.
 */
#include "corpa/model/mark_text.h"

#include <algorithm>
#include <span>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/model/number_run.h"
#include "fundora/common.h"
#include "fundora/text.h"

namespace model {

namespace {

// Without options every text is empty; an empty format holds no conversion, so the marks then come
// out in plain digits.
std::string option(const char* name) { return options::Instance() ? options::Instance()->GetString(name) : std::string(); }

struct Number_s {
    int value;
    const char* letters;  // the option with its valid characters; null: digits only
};

// As the columns of a table are counted: A … Z, AA, AB … Empty without two different letters.
std::string inLetters(int number, const char* letters) {
    std::vector<std::string> all;
    for (const char c : letters ? option(letters) : std::string()) {
        // Bytes of the form 10xxxxxx continue a character, so a letter of two bytes stays one
        // entry and isn't torn apart in a mark.
        if ((c & 0xC0) == 0x80 && !all.empty())
            all.back() += c;  // the rest of a UTF-8 character
        else
            all.emplace_back(1, c);
    }
    // Drops repeated letters and keeps the first: "ABCA" counts as A, B, C. With a letter twice,
    // two numbers could get the same text.
    for (auto one = all.begin(); one != all.end();) one = std::find(all.begin(), one, *one) == one ? one + 1 : all.erase(one);
    // No letters would mean a division by zero below, and a single one a text as long as the
    // number is high.
    if (all.size() < 2) return {};
    std::string text;
    // Takes one off at each step because there is no letter for zero. With A to Z, 28 gives 27 %
    // 26 = 1, a B, and 27 / 26 = 1 is left, which gives an A before it: "AB". Zero gives an empty
    // text.
    for (size_t left = static_cast<size_t>(number); left > 0; left = (left - 1) / all.size()) text.insert(0, all[(left - 1) % all.size()]);
    return text;
}

// Empty when the format doesn't hold exactly one conversion for each number: then different objects would get the same mark.
std::string formatNumbers(const std::string& format, std::span<const Number_s> numbers) {
    std::string text;
    size_t next = 0;
    for (size_t i = 0; i < format.size(); ++i) {
        // "%%" puts one percent sign into the mark, and the second is skipped.
        if (format[i] != '%' || format.compare(i, 2, "%%") == 0) {
            text += format[i];
            i += format[i] == '%';
            continue;
        }
        if (next == numbers.size()) return {};
        const Number_s& number = numbers[next++];
        // Accepts zeros and then one digit for the width, so "%03d" is taken whole. "%10d" is cut
        // to "%10" and "%-3d" to "%-"; neither ends in a known letter, and the format is refused.
        // What reaches FormatText thus takes exactly the one int that it is given.
        size_t end = std::min(format.find_first_not_of('0', i + 1), format.size());
        if (end < format.size() && format[end] >= '1' && format[end] <= '9') ++end;
        const std::string conversion = format.substr(i, end + 1 - i);
        const bool isInDigits = conversion.ends_with('d') || conversion.ends_with('i') || conversion.ends_with('u');
        // %s needs letters: a number without them, or with too few, makes the whole format fail.
        const std::string told = conversion == "%s" ? inLetters(number.value, number.letters)
                                 : isInDigits       ? tools::FormatText(conversion.c_str(), number.value)
                                                    : std::string();
        if (told.empty()) return {};
        text += told;
        i = end;
    }
    return next == numbers.size() ? text : std::string();
}

// Cast units have formats of their own.
std::string formatOfAssemblies(const char* ofSteel, const char* ofCastUnits, int object) {
    // The model is asked about the object only when the two formats differ.
    std::string steel = option(ofSteel), castUnits = option(ofCastUnits);
    return steel != castUnits && object && Model_i::Get()->IsCastUnit(object) ? castUnits : steel;
}

}  // namespace

std::string markText(int kind, const db_number_s& number, int object) {
    if (number.number == 0) return {};
    // The slash stands in when there are no options at all; an option that is set to nothing
    // leaves prefix and number side by side.
    const std::string start =
        number.prefix + (options::Instance() ? option(kind == BARS ? "QZ_REBAR_NUMBER_SEPARATOR" : "QZ_PART_NUMBER_SEPARATOR") : "/");
    if (number.family) {
        const std::string format = formatOfAssemblies("QZ_ASSEMBLY_FAMILY_POSITION_NUMBER_FORMAT_STRING",
                                                      "QZ_CAST_UNIT_FAMILY_POSITION_NUMBER_FORMAT_STRING", object);
        const Number_s both[] = {{number.family, "QZ_VALID_CHARS_FOR_ASSEMBLY_FAMILY_POSITION_NUMBERS"},
                                 {number.familyNumber, "QZ_VALID_CHARS_FOR_ASSEMBLY_FAMILY_QUALIFIER"}};
        const std::string told = formatNumbers(format, both);
        // Family 3 with number 2 becomes "3-2" when the format doesn't take both.
        return start + (told.empty() ? std::to_string(number.family) + "-" + std::to_string(number.familyNumber) : told);
    }
    const std::string format = kind == PARTS  ? option("QZ_PART_POSITION_NUMBER_FORMAT_STRING")
                               : kind == BARS ? option("QZ_REBAR_POSITION_NUMBER_FORMAT_STRING")
                                              : formatOfAssemblies("QZ_ASSEMBLY_POSITION_NUMBER_FORMAT_STRING",
                                                                   "QZ_CAST_UNIT_POSITION_NUMBER_FORMAT_STRING", object);
    // Bars have no letters, so a format with %s falls back to digits for them.
    const Number_s one{number.number, kind == PARTS        ? "QZ_VALID_CHARS_FOR_PART_POSITION_NUMBERS"
                                      : kind == ASSEMBLIES ? "QZ_VALID_CHARS_FOR_ASSEMBLY_POSITION_NUMBERS"
                                                           : nullptr};
    // Number 12 with prefix "P" and separator "/" gives "P/012" by "%03d"; "%d-%d" asks for a
    // second number and ends as "P/12".
    const std::string told = formatNumbers(format, {&one, 1});
    return start + (told.empty() ? std::to_string(number.number) : told);
}

}  // namespace model
