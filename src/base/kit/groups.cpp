/*
 * Takes places in the coordinates of the current group, translates them to the world and hands
 * them to the graphics kit. Two values outlive a call: the place of the last move, with which an
 * arc compares its end, and the sort of font from the last text setting, which decides how texts
 * are drawn and measured. So the move has to come before its arc, and the setting before its text.
 */
#include "base/kit/groups.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "base/options/opt_options.h"
#include "fundora/log.h"
#include "plana/drawings.h"

namespace {

struct Point_s {
    double x = 0, y = 0;
};
// Noted even when the place is none, and in the group's coordinates, since the arc compares it
// with its own untranslated end.
Point_s lastMove;              // as it was given
bool isFontOfMachine = false;  // of the next texts

bool isPlace(double x, double y) {
    constexpr double farthest = 1e11;
    return std::abs(x) < farthest && std::abs(y) < farthest;  // false for what is no number
}

Point_s toWorld(double x, double y) {
    Point_s world;
    kit_dxw_translategrouptoworld(x, y, &world.x, &world.y);
    return world;
}

}  // namespace

int kit_dxg_move_world(double x, double y) {
    lastMove = {x, y};
    // The default point already counts as world coordinates, so it isn't translated.
    const Point_s to = isPlace(x, y) ? toWorld(x, y) : Point_s();
    return kit_dxg_move(to.x, to.y);
}

int kit_dxg_line_world(double x, double y) {
    if (!isPlace(x, y)) return 0;
    const Point_s to = toWorld(x, y);
    return kit_dxg_line(to.x, to.y);
}

int kit_dxg_arc_world(double x, double y, double arc) {
    constexpr double shortest = 0.01;
    // Both distances must be small: after a move to (5, 5) an arc to (5.005, 5.002) is left out,
    // one to (5.005, 5.2) is drawn. Lines and arcs drawn in between don't change the place
    // compared.
    if (std::abs(lastMove.x - x) <= shortest && std::abs(lastMove.y - y) <= shortest) return 0;
    if (!isPlace(x, y)) return 0;
    const Point_s to = toWorld(x, y);
    return kit_dxg_arc(to.x, to.y, arc);
}

int kit_dxg_fill_world(int count, const double* x, const double* y, double* arc) {
    static std::vector<double> worldX, worldY;  // as long as the longest so far
    if (count > static_cast<int>(worldX.size())) {
        worldX.resize(count);
        worldY.resize(count);
    }
    for (int i = 0; i < count; ++i) {
        // The kit is called only after the loop, so a bad point late in the outline leaves nothing
        // half drawn.
        if (!isPlace(x[i], y[i])) return 0;
        kit_dxw_translategrouptoworld(x[i], y[i], &worldX[i], &worldY[i]);
    }
    return kit_dxg_fill(count, worldX.data(), worldY.data(), arc);
}

int kit_dxg_symbol_world(int symbol, double x, double y, int mode, double width, double height, double angle, double slant) {
    if (!isPlace(x, y)) return -1;
    const Point_s at = toWorld(x, y);
    // The kit and the recorder take the height before the width, the other way round than the
    // parameters here.
    const int result = kit_dxg_symbol(symbol, at.x, at.y, mode, height, width, angle, slant);
    // The recorder gets the group's coordinates, not the translated ones, and whatever the kit has
    // answered.
    if (drSymbolRecorder_c& recorder = drawings::Drawings_i::Get()->SymbolRecorder(); recorder.IsActive())
        recorder.Add({x, y, 0}, height, width, angle, slant);
    return result;
}

// --- Texts

bool kit_is_stroke_font(std::string_view name) {
    static constexpr std::array<std::string_view, 4> strokeFonts{"romsim", "romsim8", "fixfont", "romco"};
    return std::ranges::find(strokeFonts, name) != strokeFonts.end();
}

double kit_text_height_factor() { return optOptions_c::Get().GetDouble("QZ_TEXT_HEIGHT_FACTOR"); }

kitFont_t kit_resolve_font(const char* font, double height, double widthFactor) {
    constexpr size_t longestName = 31;
    const std::string_view standard = "romsim";
    // Null becomes the empty name, which is no stroke font and so ends as a font of the machine.
    std::string name = font ? font : "";
    if (name.size() > longestName) {
        logPrintf(1, "Font name: %s too long. Using %s instead\n", font, standard.data());
        name = standard;
    }
    height = std::max(height, 0.001);
    // Taken before the sign is lost. A factor of -0.8 gives 0.8 for both sorts of fonts; 0.8 gives
    // 0.8 for a stroke font but 1.0 for one of the machine.
    const bool isNegative = widthFactor < 0;
    const double width = std::max(std::abs(widthFactor), 0.1);
    if (kit_is_stroke_font(name)) return {std::move(name), height, width, false};
    return {std::move(name), height * kit_text_height_factor(), isNegative ? width : 1.0, true};
}

int kit_dxg_settext_world(const char* font, int colour, int lineWidth, int third, double height, double widthFactor, double slant) {
    const kitFont_t f = kit_resolve_font(font, height, widthFactor);
    isFontOfMachine = f.isOfMachine;
    // The kit wants a width, not a factor: height 3 and factor 0.8 give 2.4.
    const double width = f.height * f.widthFactor;
    return f.isOfMachine ? kit_dxr_settext(f.name.c_str(), width, f.height, colour, 0)
                         : kit_dxg_settext(f.name.c_str(), colour, lineWidth, third, width, f.height, slant);
}

int kit_dxg_text_world(double x, double y, double angle, const char* text) {
    if (!isPlace(x, y) || !text || !*text) return 0;
    const Point_s at = toWorld(x, y);
    return (isFontOfMachine ? kit_dxr_text : kit_dxg_text)(at.x, at.y, angle, text);
}

// Measures with the sort of font that would draw the text, else the length wouldn't fit it.
double kit_dxg_gettextlength(const char* text) { return (isFontOfMachine ? kit_dxr_gettextlength : kit_calls::dxg_gettextlength)(text); }

int kit_dxa_text_world(double x, double y, double angle, const char* text) {
    if (!isPlace(x, y) || !text || !*text) return 0;
    const Point_s at = toWorld(x, y);
    return dxa_text(at.x, at.y, angle, text);
}
