/*
 * Takes a font name apart into face, weight and slant for the font box and joins the answer into
 * such a name again. The callback does this for a field, then passes its check box to
 * diaEnableOnCB.
 */
#include "dialogs/controls/font_chooser.h"

#include <algorithm>
#include <string>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/tools/dstring.h"
#include "dialogs/controls/field_helpers.h"
#include "fundora/misc.h"
#include "lineara/text.h"

const char* diaChooseFont(const char* dialog, const char* current) {
    constexpr int points = 12, regular = 400, semiBold = 600, bold = 700;
    // chosen owns the text that is returned, so a later choice overwrites it.
    static std::string owner = "main_frame", chosen;
    if (dialog) owner = dialog;

    const std::string text = current ? current : "";
    const size_t boldAt = text.find(" Bold"), italicAt = text.find(" Italic");
    // npos is the largest size, so min finds whichever style word comes first, or keeps the whole
    // text: "Arial Bold Italic" gives "Arial".
    std::string face = tools::CutUtf8(text.substr(0, std::min(boldAt, italicAt)), 31);
    int weight = boldAt != text.npos ? bold : regular, isItalic = italicAt != text.npos;
    if (!dad_choosefont(owner.c_str(), &face, &weight, &isItalic, points)) return nullptr;
    // A weight of 600 is also written as " Bold" and therefore comes back as 700 the next time.
    chosen = face + (weight >= semiBold ? " Bold" : "") + (isItalic ? " Italic" : "");
    return chosen.c_str();
}

bool diaCheckFontName(const char* font) {
    return font && (font == std::string_view("romsim") || font == std::string_view("fixfont") || lineara::IsFont(font));
}

namespace {

int dia_select_font_cb(const char* dialog, const char*, const char* fieldAndCheckBox) {  // the latter, where it has a name of its own
    const auto names = StdStringSplit(fieldAndCheckBox ? fieldAndCheckBox : "", ' ', true);
    if (names.empty()) return -1;
    const std::string& field = names[0];
    std::string current;
    diaFieldGetString(field.c_str(), current);
    const char* chosen = diaChooseFont(dialog, current.c_str());
    if (!chosen) return -1;
    diaFieldSetString(field.c_str(), tools::CutUtf8(chosen, 43));
    // "font box" names the check box itself; "font" alone means "font_enable".
    return diaEnableOnCB(dialog, field.c_str(), (names.size() > 1 ? names[1] : field + "_enable").c_str());
}

}  // namespace

DA_CALLBACK(dia_select_font_cb);
DA_CALLBACK_AS(gratPanelSelectFontCB, dia_select_font_cb);
