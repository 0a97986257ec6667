/*
 * Lays out a text as polylines, moving a pen along the base line by the advance of each glyph, and
 * measures texts with the same font.
 */
#include "lineara/strokes.h"

#include "lineara/fonts.h"

namespace lineara {

namespace {

// A negative index means that the stroke font is not there; Arial then stands in.
Font_c& strokeFont() {
    const int found = FindStrokeFont("romsim");
    return FontAt(found < 0 ? FindSystemFont("Arial") : found);
}

}  // namespace

std::vector<std::vector<Vector_c>> TextStrokes(std::string_view text) {
    Font_c& font = strokeFont();
    std::vector<std::vector<Vector_c>> strokes;
    double pen = 0;
    for (const char32_t letter : Characters(text)) {
        const Glyph_s& glyph = font.Glyph(letter);
        for (const auto& contour : glyph.contours) {
            std::vector<Vector_c>& stroke = strokes.emplace_back();
            for (const Point_s p : contour) stroke.push_back({pen + p.x, p.y, 0});
            // Outlines get their first point again at the end to close them; the strokes of a line
            // font stay open.
            if (glyph.filled && !stroke.empty()) stroke.push_back(stroke.front());
        }
        pen += glyph.advance;
    }
    return strokes;
}

double StrokeTextLength(std::string_view text) { return TextLength(strokeFont(), text); }

}  // namespace lineara
