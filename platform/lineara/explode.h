#pragma once

// Primitives as lines and regions: what painting, picking and boxes have in common. For the kit's own sources only.

#include "lineara/content.h"

namespace lineara {

class Font_c;

struct Seen_s {                      // how the graphics are looked at
    double unitsPerPixel = 1;        // of the graphics
    double pixelsPerMillimetre = 4;  // for what has a constant size
    double range = 0;                // the V of visible ranges
    bool letters = true;             // false: each text is one region, its box
    double fineness = 8;             // arcs keep to their chords by this part of a pixel
};

enum class Region_e { Fill, Letters, TextBox, Picture };

struct Shapes_i {  // receives the pieces of a primitive, in order, in the coordinates of the graphics
    virtual ~Shapes_i() = default;
    virtual void Strip(const Look_s&, std::span<const Point_s>) = 0;
    virtual void Stroke(const Look_s& look, std::span<const Point_s> ofLetter) { Strip(look, ofLetter); }
    virtual void Dot(const Look_s& look, Point_s p) {
        const Point_s twice[]{p, p};
        Strip(look, twice);
    }
    virtual void Region(const Look_s&, Region_e, std::span<const std::vector<Point_s>> contours) = 0;  // closed, even-odd
    virtual bool Text(const Look_s&, Font_c&, const char*, const Transform_s&) { return false; }  // taken whole; else its shapes follow
    virtual void Bitmap(const Look_s& look, const char* /*name*/, Point_s p, Point_s size) {
        const std::vector<Point_s> frame{p, {p.x + size.x, p.y}, p + size, {p.x, p.y + size.y}, p};
        Region(look, Region_e::Picture, {&frame, 1});
    }
};

bool IsInRange(const Look_s&, const Seen_s&);
void Explode(const Graphics_s&, const Record_s&, const Seen_s&, Shapes_i&);  // whatever its visible range

// Symbols that were drawn keep their look: each reading of a library makes new definitions.
struct SymbolRecord_s;
int DefineSymbol(std::vector<SymbolRecord_s>);
const std::vector<SymbolRecord_s>& SymbolAt(int definition);

}  // namespace lineara
