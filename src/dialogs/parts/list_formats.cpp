/*
 * Brings lists typed into text fields into one normal form. A list is cut into tokens at white
 * space, a normaliser rewrites each token or answers an empty text, and what remains is joined
 * again. The format callbacks choose between these normalisers and the general list formatter by
 * the value of another field. When such a field changes, the list is read and set back, so that it
 * passes through formatting again.
 */
#include "dialogs/parts/list_formats.h"

#include <algorithm>
#include <iterator>
#include <sstream>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/tool_dstring.h"
#include "corpa/objects/bolts.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/unit_formatters.h"
#include "dialogs/parts/bolt_fields.h"
#include "fundora/conversion.h"
#include "fundora/log.h"
#include "fundora/text.h"

namespace {

constexpr int length = 10;
enum { toText = 1, toValue = 2, accept = 3 };

using Normaliser_t = std::string (*)(const std::string& token);  // empty: unreadable

// Runs of white space count as one gap, so no token is empty and a blank list gives none.
std::vector<std::string> tokensOf(const std::string& list) {
    std::istringstream words(list);
    return {std::istream_iterator<std::string>(words), {}};
}

std::string repetition(const std::string& token) {
    const size_t star = token.find('*');
    const std::optional<int> count = star == token.npos ? 1 : tools::ReadInteger(token.substr(0, star));
    // Without a star, npos + 1 wraps to 0 and the whole token is read as the value.
    const std::optional<double> value = tools::ReadNumber(token.substr(star + 1));
    if (!count || !value) return "";
    return (star == token.npos ? "" : std::to_string(*count) + '*') + tool_ftoa_trimmed(1, 6, *value);
}

std::string integer(const std::string& token) {  // of a repetition its count, of a fraction its whole part
    // "3*50" gives "3" and "2.7" gives "2": the text is cut, not rounded.
    const std::optional<int> value = tools::ReadInteger(token.substr(0, token.find_first_of(".*")));
    return value ? std::to_string(*value) : "";
}

std::string normalised(const std::string& list, Normaliser_t normalise) {
    std::string text;
    for (const std::string& token : tokensOf(list))
        if (const std::string item = normalise(token); !item.empty()) text += (text.empty() ? "" : " ") + item;
    // An empty list, or one with nothing readable in it, becomes the normaliser's zero, so the
    // answer isn't left empty.
    return text.empty() ? normalise("0") : text;
}

const void* refuse(const char* typed) {
    msgShowMessage1Dialog("dialog_err", "list_not_readable", typed, msgWarning);
    return nullptr;
}

const void* formatPlainList(const char* field, int type, const char* list, Normaliser_t normalise) {
    // Both callbacks share this buffer, so an answer holds only until the next list is formatted
    // here.
    static std::string answer;  // the kit reads it after the call
    if (type < toText || type > accept) {
        logPrintf(1, "Illegal format value: %d", type);
        return nullptr;
    }
    if (!list) return nullptr;
    // Only on acceptance does one unreadable token refuse the whole list; the other two types drop
    // it silently.
    if (type == accept && std::ranges::any_of(tokensOf(list), &std::string::empty, normalise)) return refuse(list);
    answer = normalised(list, normalise);
    return type != accept || untListFitsField(field, answer) ? answer.c_str() : nullptr;
}

int numberOf(const char* field) {
    int32_t number = 0;
    diaGetFieldValue(field, &number);
    return number;
}

const void* dia_format_bolt_distx_cb(const char* dialog, const char* field, int type, const char* list, const char* typeName) {
    // In a circle this field holds a count, not distances, so it must not be converted as a
    // length.
    const bool isCount = field == std::string_view("sp_distx") && numberOf("sp_rastertype") == model::objects::BOLTS_IN_CIRCLE;
    return isCount ? formatPlainList(field, type, list, integer) : untApplyListFormatter(dialog, field, type, list, typeName, length);
}

const void* dia_format_point_angle_cb(const char* dialog, const char* field, int type, const char* list, const char* typeName) {
    return numberOf("angle_radio") ? formatPlainList(field, type, list, repetition)
                                   : untApplyListFormatter(dialog, field, type, list, typeName, length);
}

int dia_change_format_type_cb(const char* dialog, const char* changed, const char* field) {  // that field is formatted anew
    const diaCurrentDialogScope_c scope{dialog};
    // The text itself doesn't change here; setting it is what brings it under the new rule. "3*50"
    // can so become "3".
    if (std::string text; !field || !diaFieldGetString(field, text) || !diaSetFieldValue(field, text.c_str())) return 0;
    if (field != std::string_view("sp_distx")) return 0;
    dia_screw_label_distances();
    return diaEnableOnCB(dialog, changed, "sp_group_enable");
}

}  // namespace

DA_CALLBACK(dia_format_bolt_distx_cb);
DA_CALLBACK(dia_format_point_angle_cb);
DA_CALLBACK(dia_change_format_type_cb);

std::string dia_format_repetition_list(const std::string& list) { return normalised(list, repetition); }
std::string dia_format_integer_list(const std::string& list) { return normalised(list, integer); }

std::string dia_format_distance_list(const std::string& list) {
    constexpr size_t limit = 80;
    std::string text;
    for (const std::string& token : tokensOf(list)) {
        // For "2*100" the prefix is "2*". With neither sign, prefixEnd + 1 wraps to 0 and the
        // prefix is empty.
        const size_t colon = token.find(':'), prefixEnd = colon == token.npos ? token.find('*') : colon;
        std::vector<double> values;
        if (!models().ParseList(token.substr(colon + 1), values) || values.empty()) continue;
        const std::string item = token.substr(0, prefixEnd + 1) + conversion::Format("%f", values.front()) + ' ';
        // The blank behind the item counts. A text of 72 takes an item of 7, making 79, but not
        // one of 8. That item and all after it are left out whole.
        if (text.size() + item.size() >= limit) {
            msgShowByMode("dialog_err", "field_length_exceeded", msgPromptAndBell);
            return text;
        }
        text += item;
    }
    return text;
}
