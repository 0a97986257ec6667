#pragma once

// The fonts of the kit. Lengths are in heights of a capital letter. For the kit's own sources only.

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "lineara/shape.h"

namespace lineara {

struct Glyph_s {
    double advance = 0;
    bool filled = false;  // contours to fill, even-odd; else lines
    std::vector<std::vector<Point_s>> contours;
    double low = 0, high = 0;  // of the contours
    bool borrowed = false;     // from another font of the machine
};

class Font_c {
public:
    virtual ~Font_c() = default;
    const Glyph_s& Glyph(char32_t);
    const std::string& Name() const { return name; }
    bool IsStroke() const { return stroke; }
    double CapitalsOfEm() const { return capitals; }  // height of a capital letter by that of the font

    struct Face_s {  // of the machine, that stands for the name; stroke fonts have no family
        std::string family;
        bool bold = false, italic = false;
    };
    const Face_s& Face() const { return found; }

protected:
    Face_s found;
    Font_c(std::string fontName, bool isStroke) : name(std::move(fontName)), stroke(isStroke) {}
    virtual Glyph_s Load(char32_t) = 0;
    double capitals = 0.7;

private:
    std::string name;
    bool stroke;
    std::map<char32_t, Glyph_s> glyphs;
};

bool IsStrokeFont(std::string_view name);
int FindStrokeFont(const std::string& name);  // a number for FontAt, or -1 when its file cannot be read
int FindSystemFont(const std::string& name);  // what stands for it, when there is no such font
Font_c& FontAt(int number);

std::u32string Characters(std::string_view utf8);   // wrong bytes count as Latin-1
double TextLength(Font_c&, std::string_view utf8);  // at height 1
Box_s TextBox(Font_c&, std::string_view utf8);      // at height 1: from the base line to the capitals, and what goes beyond

}  // namespace lineara
