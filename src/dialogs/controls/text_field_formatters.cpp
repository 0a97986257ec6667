/*
 * Formats and parses fields whose stored value is itself a text: yes/no, whole numbers, free text,
 * quantities with units, and parameter names. The value member holds the text that comes in, and
 * what goes out is a pointer into one of two static strings, one for each class. Parsing gives
 * null for what it can't read as a number. The name formatter also asks the table's dialog whether
 * a name is taken, and has a new one made if so.
 */
#include "dialogs/controls/text_field_formatters.h"

#include <algorithm>
#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/tools/conversion_settings.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/unit_settings.h"
#include "components/editor/component_names.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/misc.h"
#include "fundora/text.h"

namespace {

// The formatters hand out pointers into these, so the strings must outlive them. Each new answer
// overwrites the previous one of its class.
std::string fieldAnswer, nameAnswer;

DString_c asText(const void* value) { return static_cast<const char*>(value); }

const char* keep(std::string& answer, const DString_c& text) {
    answer = tools::CutUtf8(text.String(), 255);
    return answer.c_str();
}

// What can't be read counts 0, and a slip of the finger must not make the value 0.
const char* keepNumber(const DString_c& typed, double read, const DString_c& text) {
    // A 0 is believed only if the user typed a zero and no other digit: "0,00" passes, while
    // "abc", which also reads as 0, gives null.
    const bool isZero = typed.String().find('0') != std::string::npos && typed.String().find_first_of("123456789") == std::string::npos;
    return read != 0 || isZero ? keep(fieldAnswer, text) : nullptr;
}

}  // namespace

const void* diaTextFieldFormatter_c::Format(int callbackType) {
    if (asText(value).IsEmpty()) return nullptr;
    // Declared before the settings change and alive until Format has returned, so that the
    // imperial input settings below hold for this one call.
    const ConversionSettings_c restored;
    conversion::set_units(4);
    conversion::set_max_fractions(128);
    conversion::set_input_case(1);
    return kitFormatter_c::Format(callbackType);
}

const void* diaTextFieldFormatter_c::AcceptValue() { return keep(fieldAnswer, asText(value)); }

const void* diaTextFieldFormatter_c::ParseValue() {
    const DString_c typed = asText(value);
    switch (kind) {
        // Whatever isn't the label for yes, upper or lower case aside, is stored as "albl_No", an
        // unknown word included.
        case diaValueYesNo: return keep(fieldAnswer, typed.CompareNoCase(diaGetLabelText("albl_Yes")) == 0 ? "albl_Yes" : "albl_No");
        case diaValueInteger: {
            const std::string text = tools::AsciiLower(typed.String());
            const bool isCoded = text.starts_with("0x") || text.starts_with('o');  // hexadecimal, octal
            // Coded numbers skip ReadInteger and are left to ToInt. The result is stored in
            // decimal, whatever the notation typed.
            return isCoded || tools::ReadInteger(text) ? keepNumber(typed, typed.ToInt(), DString_c(typed.ToInt())) : nullptr;
        }
        case diaValueText: return keep(fieldAnswer, typed);
        default: break;
    }
    const double read = untParseUnitValue(kind, typed);
    return keepNumber(typed, read, tool_ftoa_trimmed(0, 12, read));
}

const void* diaTextFieldFormatter_c::FormatValue() {
    const DString_c stored = asText(value);
    switch (kind) {
        case diaValueYesNo: return keep(fieldAnswer, diaGetLabelText(stored == "albl_Yes" ? "albl_Yes" : "albl_No"));
        case diaValueInteger:
        case diaValueText: return keep(fieldAnswer, stored);
        default: return keep(fieldAnswer, untFormatUnitValue(kind, stored.ToDouble(), 0));
    }
}

// Replaces blanks one for one, "rod size" becoming "rod_size", so the length stays the same.
const void* untVariableTableVariableNameFormatter_c::AcceptValue() { return keep(nameAnswer, asText(value).ReplaceChar(' ', '_')); }

const void* untVariableTableVariableNameFormatter_c::ParseValue() {
    diaParameterNameCheck_t check{asText(value)};
    if (diaDialogManager_c* const manager = diaGetDialogManager()) {
        int category = 0, number = 0;
        // The dialog answers through the addresses it is given, and check and category are read
        // right after. Without a dialog manager the name is kept unchecked.
        manager->SendCommandData(dialog, "CHECK_PARAMETER_NAME", &check);
        manager->SendCommandData(dialog, "GET_CATEGORY", &category);
        if (check.found) msgShowInfoLabel("albl_ParameterAlreadyExists");
        // An empty name gets a made one too, but without the message, which is meant for
        // duplicates.
        if (check.found || check.name.IsEmpty()) MakeParameterName(check.name, number, category);
    }
    return keep(nameAnswer, check.name);
}

const void* untVariableTableVariableNameFormatter_c::FormatValue() { return keep(nameAnswer, asText(value)); }
