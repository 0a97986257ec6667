/*
 * Settles how texts reach a DXF or DWG output: the code page, the size factors, the default font
 * and, through a callback, a style with a font file for each font met while drawing. The callback
 * resolves a font once through the conversion file, the registry and the options, and keeps the
 * result in the shared map `styles`. plotTextStyles_c empties that map and registers the callback,
 * so it has to exist before the window is drawn and until the drawing is done.
 */
#include "drawings/output/cad_texts.h"

#include <algorithm>
#include <map>

#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "base/process/appl_single_byte.h"
#include "base/tools/code_page.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/tool_scan.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/registry.h"
#include "fundora/text.h"
#include "lineara/dwg.h"

namespace {

// The position counts: plot_codepage_number returns index + 1, so an entry put in the middle
// renumbers those behind it.
constexpr const char* codePages[] = {
    // from 1
    "acsii",     "iso8859-1", "iso8859-2", "iso8859-3", "iso8859-4", "iso8859-5", "iso8859-6", "iso8859-7", "iso8859-8",
    "iso8859-9", "dos437",    "dos850",    "dos852",    "dos855",    "dos857",    "dos860",    "dos861",    "dos863",
    "dos864",    "dos865",    "dos869",    "dos932",    "mac-roman", "big5",      "ksc5601",   "johab",     "dos866",
    "ansi_1250", "ansi_1251", "ansi_1252", "gb2312",    "ansi_1253", "ansi_1254", "ansi_1255", "ansi_1256", "ansi_1257",
    "ansi_874",  "ansi_932",  "ansi_936",  "ansi_949",  "ansi_950",  "ansi_1361", "ansi_1200", "ansi_1258",
};
// Number of "ansi_1252" in codePages, counted from 1; it has to follow when entries before it
// change.
constexpr int westernEurope = 30;

struct expTextStyle_t {
    std::string name;
    plotCadFont_s font;
};
// Map nodes stay where they are when others are added, so the name pointers that the callback
// returns hold until clear().
std::map<std::string, expTextStyle_t> styles;  // by font; of the file that is being written

std::string option(const char* name) { return optOptions_c::Get().GetString(name); }
// Zero and negative values count as not set and give 1, so a text can't shrink to nothing.
double factorOf(const char* name) {
    const double factor = optOptions_c::Get().GetDouble(name);
    return factor < 0.0001 ? 1 : factor;
}

std::string conversionFile() {
    const std::string file = option("QZ_DXF_FONT_CONVERSION_FILE");
    return toolExpandVariables(file.empty() ? "%GRK_FONTPATH%/dxf_fonts.cnv" : file, "%", "%",
                               [](const std::string& name) { return std::optional(option(name.c_str())); });
}

// "Arial = arial.ttf * 1.1 * 0.9" gives the file "arial.ttf", height 1.1 and width 0.9. The name
// must match exactly, including case. A line without a file name doesn't end the search, but its
// factors stay unless a later matching line replaces them.
plotCadFont_s plot_find_converted_font(const std::string& font) {
    plotCadFont_s found;
    for (const std::string& line : tool_read_lines(conversionFile())) {
        const size_t sign = line.find('=');
        if (sign == line.npos || tools::Trimmed(line.substr(0, sign)) != font) continue;
        const std::string value = line.substr(sign + 1);
        const size_t height = value.find('*'), width = height == value.npos ? height : value.find('*', height + 1);
        if (height != value.npos) found.heightFactor = tool_atof(value.c_str() + height + 1);
        if (width != value.npos) found.widthFactor = tool_atof(value.c_str() + width + 1);
        found.file = tools::Trimmed(std::string_view(value).substr(0, height));
        if (!found.file.empty()) break;
    }
    return found;
}

// Called for a font as often as the output asks, but the style is defined just at the first
// request. The factors are multiplied into what the output passes in, not assigned. A null font
// shares the entry of the empty name.
const char* plot_text_style_cb(dwgoutput_s* output, const char* font, double, double, double* heightFactor, double* widthFactor) {
    const auto [entry, isNew] = styles.try_emplace(font ? font : "");
    expTextStyle_t& style = entry->second;
    if (isNew) {
        style = {plot_text_style_name(entry->first), plot_find_dxf_font(entry->first)};
        dwgdirect_definetextstyle(output, style.name.c_str(), style.font.file.c_str());
    }
    if (heightFactor) *heightFactor *= style.font.heightFactor;
    if (widthFactor) *widthFactor *= style.font.widthFactor;
    return style.name.c_str();
}

}  // namespace

int plot_codepage_number(std::string_view name) {
    // The projection makes a std::string of each entry, so that texts are compared and not
    // pointers. The table is in lower case, hence AsciiLower.
    const auto found = std::ranges::find(codePages, tools::AsciiLower(name), [](const char* page) { return std::string(page); });
    return found == std::end(codePages) ? 0 : static_cast<int>(found - codePages) + 1;
}

bool plot_set_codepage(dwgoutput_s* output) {
    DString_c name;
    if (cpGetExportCodePageName(name)) {
        const int number = plot_codepage_number(name.String());
        if (number && dwgdirect_setcodepage(output, number) == 0) return true;
    }
    msgShowMessageDialog("plotdip", "LanguageNotFound");
    dwgdirect_setcodepage(output, westernEurope);
    return false;
}

void plot_set_text_factors(dwgoutput_s* output) {
    dwgdirect_settextsizefactor_height(output, factorOf("QZ_DXF_TEXT_HEIGHT_FACTOR"));
    // The 0.85 comes on top of the option: with a factor of 1 texts get 0.85 of their width.
    dwgdirect_settextsizefactor_width(output, factorOf("QZ_DXF_TEXT_WIDTH_FACTOR") * 0.85);
}

void plot_set_default_font(dwgoutput_s* output) {
    if (const std::string font = option("QZ_DXF_FONT_NAME"); !font.empty()) dwgdirect_setdefaulttextstyle(output, font.c_str());
}

// The first source that yields a file wins: conversion file, registry entry "<font> (TrueType)",
// option, and at last ARIAL.TTF, so the file is never empty. The factors come from the conversion
// file alone, even if the file name is found elsewhere.
plotCadFont_s plot_find_dxf_font(const std::string& font) {
    plotCadFont_s found = plot_find_converted_font(font);
    if (found.file.empty())
        found.file = tools::GetFileName(
            tools::reg_query_string_value(2, "SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion\\Fonts", font + " (TrueType)"));
    if (found.file.empty()) found.file = option("QZ_DXF_FONT_NAME");
    if (found.file.empty()) found.file = "ARIAL.TTF";
    if (applIsSingleByteLanguage()) found.file = tools::AsciiUpper(found.file);
    // Written as a negated comparison so that NaN also becomes 1, like zero and negative factors.
    if (!(found.heightFactor > 0.01)) found.heightFactor = 1;
    if (!(found.widthFactor > 0.01)) found.widthFactor = 1;
    return found;
}

// For single-byte languages "Courier New" becomes "COURIER_NEW"; for others the name stays as it
// is.
std::string plot_text_style_name(std::string font) {
    if (!applIsSingleByteLanguage()) return font;
    std::ranges::replace_if(
        font, [](char c) { return c == ' ' || c == '\n' || c == '\r'; }, '_');
    return tools::AsciiUpper(font);
}

// With the option set a null callback is registered, and no style is defined here.
plotTextStyles_c::plotTextStyles_c(dwgoutput_s* output) {
    styles.clear();
    const bool isOn = !optOptions_c::Get().GetBool("QZ_DISABLE_DXF_FONT_STYLE_HANDLING");
    dwgdirect_settextstylecallback(output, isOn ? plot_text_style_cb : nullptr);
}
plotTextStyles_c::~plotTextStyles_c() { styles.clear(); }
