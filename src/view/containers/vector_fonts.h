#pragma once

// Fonts whose letters are geometry: strokes from a file, or the filled outlines of an installed font. The pen starts at x = 0.

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "os/font.h"

class glVectorFont_c {
public:
    // In the units of the file, from the base line. None: it can't be opened; of a damaged one the letters before the damage count.
    static std::optional<glVectorFont_c> LoadStrokes(const std::string& path);
    // In units of the font's height, from the top of the line.
    static std::optional<glVectorFont_c> FromOutlines(const os::LogicalFont_s&);

    // Letters beyond ASCII that a file lacks are the outlines of the system's font; other missing ones are skipped.
    std::vector<std::array<double, 4>> Segments(std::string_view utf8) const;   // x, y twice
    std::vector<std::array<double, 6>> Triangles(std::string_view utf8) const;  // none from strokes

private:
    struct Glyph_s {
        double advance = 0;
        std::vector<std::array<double, 4>> segments;
        std::vector<std::array<double, 6>> triangles;
    };
    const Glyph_s* Find(char32_t) const;
    template <class Shape_t>
    std::vector<Shape_t> Draw(std::string_view, std::vector<Shape_t> Glyph_s::*) const;

    std::optional<os::Font_c> outlines;
    double height = 1, top = 0;  // of the outlines, in their pixels: what becomes 1, and where y is 0
    char32_t firstOutline = U' ';
    mutable std::unordered_map<char32_t, Glyph_s> glyphs;  // outlines come here when they are first drawn
};

const glVectorFont_c* glGetStrokeFont();  // that of 3-D views, read once; null when it is missing
