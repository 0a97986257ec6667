/*
 * Passes lines, texts and symbols of 2-D views to the kit. Points come in the current coordinate
 * system and go through drToDisplay, which takes them to global and then into the display system
 * of the current view. Colour, line type and selected font are state of the kit that lasts from
 * call to call, so they are set before the drawing that needs them. Fonts have to be loaded into
 * their slots before texts select them.
 */
#include "view/drawers/dr_kernel.h"

#include <numbers>

#include "base/kit/groups.h"
#include "base/kit/symbol_libraries.h"
#include "base/options/opt_options.h"
#include "fundora/conversion.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "shell/startup/appl_language.h"
#include "view/space/view_state.h"
#include "view/world/current_world.h"
#include "view/world/world_views.h"

namespace {

constexpr int viewFont = 10;  // slot

bool loadViewFont() {
    // A size below 1 counts as unset and becomes 9.
    const int wanted = optOptions_c::Get().GetInt("QZ_DEFAULT_FONT_SIZE"), size = wanted < 1 ? 9 : wanted;
    const std::string family = optOptions_c::Get().GetString("QZ_DEFAULT_FONT");
    // The first font that loads wins, as the later calls are then skipped. The last attempt drops
    // the wanted size, in case the font exists but not in that size.
    return (!family.empty() && ndr_load_font(viewFont, family.c_str(), size)) ||
           (applGetLanguage() == "JAPANESE" && ndr_load_font(viewFont, "ＭＳ Ｐゴシック", size)) ||
           ndr_load_font(viewFont, "MS Sans Serif", size) || ndr_load_font(viewFont, "MS Sans Serif", 9);
}

}  // namespace

// Fonts

int ndr_init_fonts() {
    const bool isLoaded = loadViewFont();
    // Slots 20 to 23 get 9, 18, 36 and 72 pixels. A failure here doesn't change the answer, which
    // is about the view font alone.
    for (int i = 0; i < 4; ++i) ndr_load_font(20 + i, "Times New Roman", 9 << i);
    return isLoaded;
}

// Asks for the fonts that match a descriptor and loads the first one. Both descriptors made here,
// the matches and their array are released on the way out, whether or not loading worked.
int ndr_load_font(int slot, const char* family, int pixels) {
    dxafont_s* wanted = dxa_createdescriptor();
    dxa_setdefaults(wanted);
    dxa_setfontfamily(wanted, family);
    dxa_setsize_pixel(wanted, pixels);
    int count = 0;
    dxafont_s** found = nullptr;
    // The query runs as the argument of the assertion: taking the assertion out would take the
    // query with it, and count would stay 0.
    qzAssert(dxa_queryafonts(wanted, &count, &found) == 0, "dxa_queryafonts() == 0");
    bool isLoaded = false;
    if (count > 0) {
        if (dxaglib_s* library = dxa_createglibdescriptor(found[0]); qzAssert(library, "library")) {
            isLoaded = dxa_loadfont(slot, library) == 0;
            dxa_deleteglibdescriptor(library);
        }
        for (int i = 0; i < count; ++i) dxa_deletedescriptor(found[i]);
        ziv_free(found);
    }
    dxa_deletedescriptor(wanted);
    return isLoaded;
}

// Lines

bool drGetDisplaySystem(int world, geoTransformation_t& system) {
    // The cache is read into a local, so that the caller's system stays untouched when the cache
    // holds another view. World 0 skips the cache and can't match an answer of 0.
    if (geoTransformation_t cached; world && wrld_get_display_system_cache(cached) == world) {
        system = cached;
        return true;
    }
    return wrld_get_view_display_transformation(world, system);
}

Vector_c drToDisplay(const Vector_c& point) {
    geoTransformation_t display;
    if (!drGetDisplaySystem(wrld_get_current_world(), display)) return point;
    // Both steps are needed: the display system is defined in global coordinates, while the point
    // is in the current system.
    return geometry::TransformPoint(display.toLocal, geometry::ToGlobal(point));
}

int drSetColour(int colour) {
    kit_dxg_setcolor(colour);
    return 1;
}

void drSetSystemColour(int colour) { kit_dxg_setcolor(colour + 20); }

int ndr_move_to(const Vector_c& point) {
    const Vector_c to = drToDisplay(point);
    return kit_dxg_move_world(to.x, to.y);
}

int ndr_draw_to(const Vector_c& point) {
    const Vector_c to = drToDisplay(point);
    return kit_dxg_line_world(to.x, to.y);
}

int ndr_polyline(std::span<const Vector_c> points, int lineType) {
    kit_ziv_g_setlt(lineType == 0 || lineType == 2 || lineType == 3 ? lineType + 1 : lineType);
    // The first point only moves the pen, and each later one draws a line to it. One point
    // therefore draws nothing, and no points still set the line type.
    for (size_t i = 0; i < points.size(); ++i) (i ? ndr_draw_to : ndr_move_to)({points[i].x, points[i].y, 0});
    return static_cast<int>(points.size());
}

// Texts and symbols

int ndr_text_at(const Vector_c& point, double radians, const std::string& text) {
    const Vector_c at = drToDisplay(point);
    return kit_dxa_text_world(at.x, at.y, radians, text.c_str());
}

// Texts use whichever font was selected last, so this comes before each text that is meant to have
// the view font.
void ndr_select_view_font() { ziv_a_settext(viewFont, 1, 0); }

void ndr_draw_text(double x, double y, double degrees, const std::string& text) {
    ndr_select_view_font();
    ndr_text_at({x, y, 0}, degrees * std::numbers::pi / 180, text);
}

std::string ndr_format_values(std::span<const double> values, int decimals, const char* format) {
    if (values.size() != 1 && values.size() != 4) return {};
    if (format) {
        std::string text = format;
        // Each pass also halves the doubled per cent signs that remain, so the places for the four
        // values need 1, 2, 4 and 8 of them. The decimals are not used here.
        for (const double value : values) text = conversion::Format(text.c_str(), value);
        return text;
    }
    const std::string usual = "%." + std::to_string(decimals < 0 ? 2 : decimals) + "f";
    const auto value = [&](size_t i) { return conversion::Format(usual.c_str(), values[i]); };
    return values.size() == 1 ? value(0) : value(0) + " (" + value(1) + ", " + value(2) + ", " + value(3) + ")";
}

void ndr_draw_value_text(double x, double y, double degrees, std::span<const double> values, int decimals, const char* format) {
    // A count other than one or four gives an empty text, not an error.
    ndr_draw_text(x, y, degrees, ndr_format_values(values, decimals, format));
}

int ndr_draw_symbol(int number, const Vector_c& point, int mode, double width, double height, double angle, double slant) {
    // The library is selected again for each symbol, as the numbers count within the library that
    // is set.
    const Vector_c at = drToDisplay(point);
    return kit_dxg_setsymbollibrary("bramix") && kit_dxg_symbol_world(number, at.x, at.y, mode, width, height, angle, slant) == 0;
}

int ndr_set_text_attributes(const char* font, int colour, int lineWidth, int third, double height, double widthFactor, double slant) {
    return kit_dxg_settext_world(font, colour, lineWidth, third, height, widthFactor, slant);
}

int ndr_draw_text_cb(double x, double y, double angle, const char* text) { return kit_dxg_text_world(x, y, angle, text); }
double ndr_text_length(const char* text) { return text ? kit_dxg_gettextlength(text) : 0; }
