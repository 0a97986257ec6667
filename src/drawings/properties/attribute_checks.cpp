/*
 * Checks the values of a property dialog and gives the key of a message for the first one that is
 * wrong, or null when none is. gr_check_dialog_attributes picks the check by the type of the
 * dialog, and casts the untyped attribute set to the struct that belongs to it. With onlyEnabled,
 * a value that is switched off is passed over; without it, values are judged whether on or off.
 * The helpers here keep to that rule, and the checks called elsewhere get the flag handed on.
 */
#include "drawings/properties/attribute_checks.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <string_view>

#include "base/kit/symbol_libraries.h"
#include "base/tools/tool_dstring.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/dimensions/dimension_sets.h"
#include "drawings/properties/layout_attributes.h"
#include "drawings/properties/marks/section_marks.h"
#include "drawings/properties/views/view_creation.h"
#include "fundora/conversion.h"
#include "lineara/primitives.h"
#include "plana/drawings.h"

namespace {

// The least distance, or height, that a value may have.
const char* tooSmall(double value, int isEnabled, bool onlyEnabled, const char* message) {
    // Written as a negation so that a value that is no number at all, NaN, fails too. A height of
    // 0.5 gives the message, unless it is switched off and onlyEnabled is set.
    return !(value >= 1) && (isEnabled || !onlyEnabled) ? message : nullptr;
}
// Several dialogs share this struct, so the caller brings the message that fits its own.
const char* checkPlacing(const void* set, bool onlyEnabled, const char* message) {
    const auto& placing = *static_cast<const gr_txpl_at_t*>(set);
    return tooSmall(placing.text_freepl_min, placing.text_freepl_min_en, onlyEnabled, message);
}
const char* checkWeldMark(const void* set, bool onlyEnabled) {
    const auto& mark = *static_cast<const grat_weld_mark_at_t*>(set);
    return tooSmall(mark.text_height, mark.text_height_en, onlyEnabled, "text_attr_err_height");
}
const char* checkDrawnWeld(const void* set, bool onlyEnabled) {
    const auto& mark = *static_cast<const gr_wld_at_t*>(set);
    return tooSmall(mark.wheight, mark.wheight_enable, onlyEnabled, "text_attr_err_height");
}
const char* checkWeldPlacing(const void* set, bool onlyEnabled) {
    const auto& placing = *static_cast<const gr_wldpl_at_t*>(set);
    return tooSmall(placing.weld_freepl_min, placing.weld_freepl_min_en, onlyEnabled, "WeldPlacingIllegalMinimalDistance");
}

// Digits beside the value of a dimension would be read as a part of it.
bool isNumber(std::string_view text) {
    while (text.starts_with(' ')) text.remove_prefix(1);
    while (text.ends_with(' ')) text.remove_suffix(1);
    // Needed before the test below, which would be true for an empty text. Blanks alone are thus
    // no number.
    if (text.empty()) return false;
    // Without imperial units just digits count: " 12 " is a number, "1.5" and "12 x" are not.
    if (!conversion::getenv_imperial()) return std::ranges::all_of(text, tool_isdigit);
    // With imperial units the first and last characters decide, not those between. 1'-6" is a
    // number, but so is 3x4; "2 pcs" is not.
    return tool_isdigit(text.front()) && text.find_last_of("0123456789'-\"/") == text.size() - 1;
}
const char* checkPrefix(std::string_view text, bool isValueHidden) {
    // A bare number is refused even when the value is hidden. Otherwise the last character counts,
    // and only beside a visible value: "No 5" is refused, "No 5 " with a blank behind it passes.
    if (isNumber(text)) return "DimPrefixPostfixHasDigit";
    return !text.empty() && tool_isdigit(text.back()) && !isValueHidden ? "PrefixEndsWithNumber" : nullptr;
}
const char* checkPostfix(std::string_view text, bool isValueHidden) {
    // The mirror of the prefix: here the first character stands next to the value, so "2x" is
    // refused and " 2x" passes.
    if (isNumber(text)) return "DimPrefixPostfixHasDigit";
    return !text.empty() && tool_isdigit(text.front()) && !isValueHidden ? "PostfixBeginsWithNumber" : nullptr;
}
const char* checkDimension(const void* set, bool onlyEnabled) {
    const auto& d = *static_cast<const gr_dim_at_t*>(set);
    // The tests run in this order and stop at the first message, so the user is told of one
    // problem at a time.
    const char* message = tooSmall(d.dim_text_height, d.dim_height_en, onlyEnabled, "dim_attr_err_dim_text_height");
    if (!message && (d.Prefix_en || !onlyEnabled)) message = checkPrefix(d.aPrefix, d.DimensionTextHidden);
    if (!message && (d.Postfix_en || !onlyEnabled)) message = checkPostfix(d.aPostfix, d.DimensionTextHidden);
    if (!message && (d.PlateSideMarkSize_en || !onlyEnabled) && !(d.PlateSideMarkSize >= 0.001)) message = "PlateSideMarkSizeIsNegative";
    return message;
}
const char* checkDimensionPlacing(const void* set, bool onlyEnabled) {
    const auto& placing = *static_cast<const gr_dimpl_at_t*>(set);
    return tooSmall(placing.dim_freepl_min, placing.dim_freepl_min_en, onlyEnabled, "dimpl_attr_err_dim_freepl_min");
}

bool isSymbol(const std::string& name) {  // "bramix@12"
    const size_t at = name.find('@');
    // The library has to be set first, as the number is then looked up in it. A name without @
    // means symbol 0 of the library so named.
    return kit_dxg_setsymbollibrary(name.substr(0, at)) && dxg_existsymbol(at == name.npos ? 0 : std::atoi(name.c_str() + at + 1));
}

template <class Set>
const char* checkText(const void* from, bool onlyEnabled, std::string_view dialog) {
    const Set& set = *static_cast<const Set*>(from);
    // Height, arrow and font are common to the dialogs that come here. What follows depends on the
    // dialog's name, because text, symbols and level marks share one struct.
    if (const char* message = tooSmall(set.height, set.height_enable, onlyEnabled, "text_attr_err_height")) return message;
    if ((set.arrow_height_enable || !onlyEnabled) && !(set.arrow_height >= 0.1)) return "err_arrow_height";
    if ((set.arrow_width_enable || !onlyEnabled) && !(set.arrow_width >= 0.1)) return "err_arrow_width";
    // CheckFont gets a copy, so the set keeps the name as it was entered.
    std::string font = set.font_name;
    if ((set.font_enable || !onlyEnabled) && !drawings::Drawings_i::Get()->CheckFont(font)) return "err_font_name";
    // Decided at compile time: a set without this member has no such text to check, and the code
    // below would not compile for it.
    if constexpr (requires { set.aLevelMarkPostfix; }) {
        if (dialog == "symbol_dial" && (set.text_enable || !onlyEnabled) && !isSymbol(set.text_io)) return "no_symbol";
        if (dialog != "level_dial") return nullptr;
        // For level marks the text is a prefix to the level, so the rules for dimensions hold. The
        // postfix is looked at only when the prefix is right.
        const char* message = set.text_enable || !onlyEnabled ? checkPrefix(set.text_io, set.LevelMarkTextHidden) : nullptr;
        if (message || !(set.LevelMarkPostfix_en || !onlyEnabled)) return message;
        return checkPostfix(set.aLevelMarkPostfix, set.LevelMarkTextHidden);
    }
    return nullptr;
}

const char* checkView(const void* set, bool onlyEnabled) {
    const auto& view = *static_cast<const gr_view_at_t*>(set);
    constexpr double smallestScale = 1e-7, smallestGap = 0.09;
    // The conditions are worked out first and then searched in this order, so the scale is
    // reported before the extents. Depths are measured to opposite sides: with depth_neg 500, a
    // depth_pos of -200 is right, and -600 is not, as the far side would lie before the near one.
    // Equal limits pass.
    const struct {
        int enable;
        bool isRight;
        const char* message;
    } checks[] = {
        {view.scale_en, view.view_scale >= smallestScale, "view_attr_err_view_scale"},
        {view.cut_param_en, view.cut_length >= smallestGap, "view_attr_err_cut_length"},
        {view.cut_param_en, view.cut_min_dist >= 1, "view_attr_err_cut_min_dist"},
        {view.size_mode_en, view.depth_pos >= -view.depth_neg, "view_attr_err_depth"},
        {view.size_mode_en, view.xmin <= view.xmax, "view_attr_err_x"},
        {view.size_mode_en, view.ymin <= view.ymax, "view_attr_err_y"},
    };
    const auto failed = std::ranges::find_if(checks, [=](const auto& check) { return !check.isRight && (check.enable || !onlyEnabled); });
    return failed == std::end(checks) ? nullptr : failed->message;
}

const char* checkSections(const void* set, bool onlyEnabled) {
    const auto& section = *static_cast<const gr_dc_at_t*>(set);
    // The scale may lie between 1e-7 and 1e7, since it and its reciprocal must both reach 1e-7.
    // The test for more than zero comes first and keeps the division from being made with zero.
    const struct {
        int enable;
        bool isRight;
        const char* message;
    } checks[] = {
        {section.cut_scale_en, section.cut_scale > 0 && std::min(section.cut_scale, 1 / section.cut_scale) >= 1e-7, "dc_err_scale"},
        {section.cut_param_en, section.cut_length >= 0.09, "dc_err_cut_length"},
        {section.cut_param_en, section.cut_min_dist >= 1, "dc_err_cut_min_dist"},
        {section.cut_depth_en, -section.cut_depth_minus <= section.cut_depth_plus, "dc_err_cut_depth"}};
    const auto failed = std::ranges::find_if(checks, [=](const auto& check) { return !check.isRight && (check.enable || !onlyEnabled); });
    // The mark's symbol is checked last, when the values of the view itself are right.
    return failed == std::end(checks) ? gr_csym_check(section.SectionMark, onlyEnabled) : failed->message;
}

}  // namespace

// The caller must give a row whose DialogType matches its pCurrentAttributes: the cast is not
// verified, and a wrong pair would read one struct as another. A new case needs the same care.
// Types that aren't listed have nothing to check and pass.
const char* gr_check_dialog_attributes(const gr_attr_dialog_t& row, bool onlyEnabled) {
    const void* set = row.pCurrentAttributes;
    switch (row.DialogType) {
        case 4: return CheckLayoutAttributes(*static_cast<const gr_dl_at_t*>(set), onlyEnabled);
        case 5:
        case 141: return gr_dv_check_attributes(*static_cast<const gr_dv_at_t*>(set), onlyEnabled);
        case 6: return checkSections(set, onlyEnabled);
        case 7: return gr_dcd_check_attributes(*static_cast<const gr_dcd_at_t*>(set), onlyEnabled);
        // Gets the parent's name as well, unlike its neighbours.
        case 8: return gr_dd_check_attributes(*static_cast<const gr_dd_at_t*>(set), onlyEnabled, row.pParentName);
        case 9: return gr_ddpl_check_attributes(*static_cast<const gr_ddpl_at_t*>(set), onlyEnabled);
        // The placing dialogs differ here in nothing but the message, which names the value in the
        // dialog's own terms.
        case 14: return checkPlacing(set, onlyEnabled, "dpmpl_err_text_freepl_min");
        case 16: return checkPlacing(set, onlyEnabled, "dsmpl_err_text_freepl_min");
        case 49: return checkPlacing(set, onlyEnabled, "djmpl_err_text_freepl_min");
        case 60: return checkPlacing(set, onlyEnabled, "dnpmpl_err_text_freepl_min");
        case 40: return gr_csym_check(*static_cast<const gr_csym_at_t*>(set), onlyEnabled);
        case 20: return checkView(set, onlyEnabled);
        case 25:
        case 26:
        case 51:
        case 61: return checkPlacing(set, onlyEnabled, "vmpl_err_text_freepl_min");
        case 36:
        case 38:
        case 82: return checkPlacing(set, onlyEnabled, "txpl_attr_err_text_freepl_min");
        case 33: return checkDimension(set, onlyEnabled);
        case 34: return checkDimensionPlacing(set, onlyEnabled);
        // The dialog's name goes along, since this type alone doesn't tell whether the text is a
        // symbol or a level mark.
        case 37: return checkText<gr_text_at_t>(set, onlyEnabled, row.pDialogName);
        case 81: return checkText<gr_revision_at_t>(set, onlyEnabled, row.pDialogName);
        case 41:
        case 54: return checkWeldMark(set, onlyEnabled);
        case 45: return checkDrawnWeld(set, onlyEnabled);
        case 42:
        case 46:
        case 47: return checkWeldPlacing(set, onlyEnabled);
        case 99: return checkPlacing(set, onlyEnabled, "SurfaceTreatmentMarkPlacingIllegalMinimalDistance");
        default: return nullptr;
    }
}
