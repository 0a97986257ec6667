/*
 * Converts design values between their stored texts and what the user sees, by the kind that the
 * engine reports. The kind selects a quantity for the unit formatters and for the unit label.
 * Values with options are shown by their label, coded texts pass through unchanged, and the others
 * are formatted and parsed as numbers or lists.
 */
#include "analysis/design/design_values.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/unit_settings.h"
#include "calvix/analysis.h"
#include "dialogs/controls/unit_formatters.h"
#include "fundora/text.h"

namespace {

constexpr double metre = 1000;

// Quantity number for the unit formatters. The answer -2 stands for no quantity; callers test for
// less than 1 and then show no unit or treat the value as a plain number.
int quantityOf(int kind) {
    switch (kind) {
        case DESIGN_LENGTH:
        case DESIGN_LENGTHS: return 10;
        case DESIGN_FACTOR:
        case DESIGN_FACTORS: return 400;
        case DESIGN_STRENGTH: return 122;
        default: return -2;
    }
}

const void* formatNumber(const char* dialog, const char* field, int type, const void* value, int kind) {
    return kind == DESIGN_LENGTH ? untCreateLengthFormatter(dialog, field, type, value, "", quantityOf(kind), false)
                                 : untApplyCommonFormatter(dialog, field, type, value, "", quantityOf(kind));
}

}  // namespace

// DESIGN_STRENGTH lies between DESIGN_CODED and DESIGN_LIST in the enum, so a single range from
// the first to the last would take it in.
bool vamIsCodedKind(int kind) { return kind == DESIGN_CODED || (kind >= DESIGN_LIST && kind <= DESIGN_FACTORS); }

// A label that comes back as its own key has no translation, so such a description is left out.
std::string vamDesignName(const std::string& key) {
    const std::string name = diaGetLabelText(key.c_str()), descriptionKey = key + "_Desc",
                      description = diaGetLabelText(descriptionKey.c_str());
    return !key.starts_with("albl_") || description.empty() || description == descriptionKey ? name : name + " - " + description;
}

std::string vamDesignUnit(int kind) { return vamIsCodedKind(kind) || quantityOf(kind) < 1 ? "" : untGetUnitLabel(quantityOf(kind)); }

std::vector<std::pair<std::string, std::string>> vamDesignOptions(const std::string& optionKey) {
    std::vector<std::pair<std::string, std::string>> options;
    // A key without '|' is not passed to the engine. The empty result tells callers that the value
    // is typed.
    if (optionKey.find('|') != optionKey.npos)
        for (const auto& [label, value] : analysis::Analysis_i::Get()->GetOptionList(optionKey))
            options.emplace_back(std::to_string(value), diaGetLabelText(label.c_str()));
    return options;
}

const char* vamFormatDesignValue(const char* dialog, const char* field, int type, const char* text, int kind,
                                 const std::string& optionKey) {
    enum Type_e { SHOW = 1, READ, ACCEPT };
    static std::string answer;
    if (!text || type < SHOW || type > ACCEPT) return nullptr;
    if (const auto options = vamDesignOptions(optionKey); !options.empty()) {  // chosen, not typed
        // Going through a number lets "3.0" find the option "3". A text that is no number becomes
        // -1, and nullptr is the answer unless there is such an option.
        const int chosen = static_cast<int>(tools::ReadNumber(text).value_or(-1));
        const auto found = std::ranges::find(options, std::to_string(chosen), &std::pair<std::string, std::string>::first);
        return type == SHOW && found != options.end() ? (answer = found->second).c_str() : nullptr;
    }
    if (type == ACCEPT || kind == DESIGN_CODED) return text;
    if (vamIsCodedKind(kind)) return static_cast<const char*>(untApplyListFormatter(dialog, field, type, text, "", quantityOf(kind)));
    const bool isPlain = quantityOf(kind) < 1;
    // A stored length of 0.25 goes to the formatter as 250, and 250 read back is divided to 0.25
    // again.
    const double scale = kind == DESIGN_LENGTH ? metre : 1;
    if (type == SHOW) {
        const std::optional<double> number = tools::ReadNumber(text);
        if (!number) return nullptr;
        if (isPlain) return (answer = tool_ftoa_trimmed(0, 10, *number)).c_str();
        const double value = *number * scale;
        return static_cast<const char*>(formatNumber(dialog, field, type, &value, kind));
    }
    // Has to live until the return, as read may point into it.
    const std::optional<double> plain = isPlain ? tools::ReadNumber(text) : std::nullopt;
    const auto* const read =
        isPlain ? plain ? &*plain : nullptr : static_cast<const double*>(formatNumber(dialog, field, type, text, kind));
    return read ? (answer = tool_ftoa_trimmed(1, 10, *read / scale)).c_str() : nullptr;
}
