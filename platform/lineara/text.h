#pragma once

// Texts in two kinds of font. Stroke fonts ("romsim", "romsim8", "fixfont", "romco") are lines drawn with the pen; every other name is a
// font of the machine, drawn as outlines. In both, the height is that of a capital letter, the position the left end of the base line,
// the angle in radians, and width / height the horizontal scale (width 0: the font's own). Lengths are the same on every machine, screen
// and paper.

#include <string>
#include <vector>

// Stroke fonts. Colour 0: the pen's.
int dxg_settext(const char* font, int colour, int lineWidth, int, double width, double height, double slant);  // -1: no such font
int dxg_text(double x, double y, double angle, const char* text);
double dxg_gettextlength(const char* text);

// Fonts of the machine. An unknown name stands for "Arial".
int dxr_settext(const char* font, double width, double height, int colour, int opaque);  // opaque has no effect
int dxr_settext_font(const char* font);
int dxr_settext_size(double width, double height);
int dxr_settext_color(int colour, int background);
int dxr_text(double x, double y, double angle, const char* text);
double dxr_gettextlength(const char* text);

// Attribute texts: the font of a slot, in pixels whatever the zoom
int ziv_a_settext(int slot, int, int);
int dxa_text(double x, double y, double angle, const char* text);

// Loading a font into a slot (0 to 255): describe, query, make a library, load
struct dxafont_s;
struct dxaglib_s;
dxafont_s* dxa_createdescriptor();
int dxa_setdefaults(dxafont_s*);
int dxa_setfontfamily(dxafont_s*, const char*);
int dxa_setsize_pixel(dxafont_s*, int);
int dxa_queryafonts(dxafont_s*, int* count, dxafont_s*** found);  // the array goes back with ziv_free, each font with deletedescriptor
dxaglib_s* dxa_createglibdescriptor(dxafont_s*);
int dxa_loadfont(int slot, dxaglib_s*);
int dxa_deleteglibdescriptor(dxaglib_s*);
int dxa_deletedescriptor(dxafont_s*);

namespace lineara {

bool IsFont(const std::string& name);  // also families with a metric twin here, and a trailing " Bold" or " Italic"

}  // namespace lineara
