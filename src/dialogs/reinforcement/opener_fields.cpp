/*
 * Reads a named value out of a button's parameter text, and copies texts to and from dialog fields
 * whatever their type. The type of a field is told by its size in bytes, so callers need to know
 * just its name.
 */
#include "dialogs/reinforcement/opener_fields.h"

#include <cstdint>

#include "base/kit/fenestra_interface.h"
#include "base/tools/dstring.h"
#include "dialogs/controls/field_helpers.h"
#include "fundora/text.h"

namespace {

bool isNumber(const std::string& field) { return dad_getfieldsize(field.c_str()) == sizeof(double); }  // no text is that short
bool isInteger(const std::string& field) { return dad_getfieldsize(field.c_str()) == sizeof(int32_t); }

}  // namespace

std::string diaButtonParameter(std::string_view parameter, std::string_view key) {
    constexpr std::string_view blanks = " \t", ends = " \t;";
    // A hit counts only at the start or after a blank or semicolon, and with "=" behind it.
    // Looking for "field" thus passes over "subfield = x" and goes on to the next hit.
    for (size_t at = parameter.find(key); at != parameter.npos; at = parameter.find(key, at + 1)) {
        const size_t equals = parameter.find_first_not_of(blanks, at + key.size());
        if ((at && ends.find(parameter[at - 1]) == ends.npos) || equals == parameter.npos || parameter[equals] != '=') continue;
        const size_t from = parameter.find_first_not_of(blanks, equals + 1);
        if (from == parameter.npos) return "";
        const bool isQuoted = parameter[from] == '"';
        // A quoted value runs to the next quote, a bare one to a space or semicolon, and either to
        // the end of the text if that is missing. In field = "two words" the quotes stand at 8 and
        // 18, which gives 18 - 8 - 1 = 9 characters.
        const size_t to = parameter.find_first_of(isQuoted ? "\"" : " ;", from + isQuoted);
        return std::string(parameter.substr(from + isQuoted, to == parameter.npos ? to : to - from - isQuoted));
    }
    return "";
}

std::string diaReadFieldAsText(const std::string& field) {
    std::string text;
    double number = 0;
    int32_t whole = 0;
    if (field.empty()) return text;
    if (isNumber(field)) return diaFieldGetValue(field, &number) ? tools::FormatText("%.10g", number) : text;
    if (isInteger(field)) return diaFieldGetValue(field, &whole) ? std::to_string(whole) : text;
    diaFieldGetString(field, text);
    return text;
}

// Text that is no number writes 0 to a numeric field, and an integer field loses the fraction:
// "12.7" becomes 12.
bool diaWriteFieldFromText(const std::string& field, const std::string& text) {
    if (field.empty()) return false;
    const double number = tools::ReadNumber(text).value_or(0);
    if (isNumber(field)) return diaFieldSetDouble(field, number);
    return isInteger(field) ? diaFieldSetInt(field, int(number)) : diaFieldSetString(field, text);
}
