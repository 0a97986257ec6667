#pragma once

// Texts in 3-D views, on symbol layers: they face the viewer and keep their size in pixels. Points are metres, offsets pixels with y up.
// Answers are 0 when done, -2 without such a font or text.

#include <string>

#include "view/kit/dzx_types.h"

// These two answer the new handle; 0: none. The size is in points; without a face it is the system's font.
// Character sets: 1 western, 2 Japanese, 3 traditional Chinese.
int glTextCreateFont(int glWorld, int layer, int size, dzxColour_s text, dzxColour_s background, const std::string& face,
                     int characterSet = 0, bool switchD = true);
int glTextCreate(int font, const std::string& text, DxPoint_s at, double dx, double dy);

int glTextSetFontSwitch(int font, bool on);  // switch A, for the letters that it hasn't drawn yet
int glTextDeleteFont(int font);              // with its texts

int glTextDelete(int text);
int glTextMove(int text, DxPoint_s to);
int glTextSetOffset(int text, double dx, double dy);

struct glTextExtents_t {
    double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
};
int glTextGetExtents(int text, glTextExtents_t&);
int glTextCountCharacters(int text);
int glTextGetInstance(int text, int character);  // 0 for one that can't be drawn, or without such a text; -1 out of range
