/*
 * Turns text into line segments or triangles by setting glyphs one after another along x. Two
 * sources fill the same glyph table: a stroke file when it is loaded, and the outlines of a font
 * one character at a time when they are first asked for. Find writes to that table although it is
 * const, so threads that share a font must take turns.
 */
#include "view/containers/vector_fonts.h"

#include <cmath>
#include <fstream>
#include <locale>

#include "os/text.h"
#include "view/containers/polygon_sets.h"
#include "view/scene/graphics_primitives.h"

// A file has a block for each character, from 0 on: its advance, then "0 x y" to move the pen or "1 x y" to draw, and -1.
std::optional<glVectorFont_c> glVectorFont_c::LoadStrokes(const std::string& path) {
    std::ifstream file(path);
    if (!file) return std::nullopt;
    file.imbue(std::locale::classic());
    glVectorFont_c font;
    double advance = 0;
    for (char32_t code = 0; file >> advance; ++code) {
        Glyph_s& glyph = font.glyphs[code];
        glyph.advance = advance;
        std::optional<std::array<double, 2>> pen;
        double x = 0, y = 0;
        // The pen is empty at the start of a character, so a draw before the first move gives no
        // segment but sets the pen.
        for (int command = 0; file >> command && command != -1 && file >> x >> y; pen = {x, y})
            if (command == 1 && pen) glyph.segments.push_back({x, y, (*pen)[0], (*pen)[1]});
    }
    font.firstOutline = 128;
    // Characters from 128 on without an advance count as missing, so that Find can fetch their
    // outlines instead.
    std::erase_if(font.glyphs, [&](const auto& glyph) { return glyph.first >= font.firstOutline && glyph.second.advance == 0; });
    font.outlines = os::Font_c::Open({.height = -100});
    font.height = 72;  // of its capitals, which are 1 in the files
    return font;
}

std::optional<glVectorFont_c> glVectorFont_c::FromOutlines(const os::LogicalFont_s& description) {
    glVectorFont_c font;
    if (!description.height || !(font.outlines = os::Font_c::Open(description))) return std::nullopt;
    font.height = std::abs(static_cast<double>(description.height));
    font.top = font.outlines->Metrics().ascent;
    return font;
}

const glVectorFont_c::Glyph_s* glVectorFont_c::Find(char32_t code) const {
    if (const auto known = glyphs.find(code); known != glyphs.end()) return &known->second;
    if (!outlines || code < firstOutline) return nullptr;

    glPolygonSet_c polygons;
    for (const auto& contour : outlines->Outline(code, height / 200)) {
        glTessContour_t polygon;
        // With height 100 and top 80, a point with y = 30 comes out at (30 - 80) / 100 = -0.5. For
        // a stroke font top is 0, so y stays relative to the base line.
        for (const os::OutlinePoint_s& p : contour) polygon.push_back({p.x / height, (p.y - top) / height});
        polygons.Add(std::move(polygon));
    }
    Glyph_s& glyph = glyphs[code];
    glyph.advance = outlines->Advance(code) / height;
    // A font made from outlines starts at the space. A stroke font starts at 128 and gets segments
    // alone, like the letters from its file.
    if (firstOutline == U' ') polygons.Triangulate(glyph.triangles);
    polygons.BoundaryEdges(glyph.segments);
    return &glyph;
}

template <class Shape_t>
std::vector<Shape_t> glVectorFont_c::Draw(std::string_view text, std::vector<Shape_t> Glyph_s::*shapes) const {
    std::vector<Shape_t> drawn;
    double pen = 0;
    for (const char32_t code : os::ToUtf32(text)) {
        const Glyph_s* glyph = Find(code);
        if (!glyph) continue;
        for (Shape_t shape : glyph->*shapes) {
            for (size_t x = 0; x < shape.size(); x += 2) shape[x] += pen;
            drawn.push_back(shape);
        }
        pen += glyph->advance;
    }
    return drawn;
}

std::vector<std::array<double, 4>> glVectorFont_c::Segments(std::string_view text) const { return Draw(text, &Glyph_s::segments); }
std::vector<std::array<double, 6>> glVectorFont_c::Triangles(std::string_view text) const { return Draw(text, &Glyph_s::triangles); }

const glVectorFont_c* glGetStrokeFont() {
    // A failed read is remembered too, so a file that turns up later isn't noticed.
    static const std::optional<glVectorFont_c> font = glVectorFont_c::LoadStrokes(glGetFontPath());
    return font ? &*font : nullptr;
}
