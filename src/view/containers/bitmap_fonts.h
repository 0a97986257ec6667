#pragma once

// Texts in 3-D views, on symbol layers. Metres. Answers are 0 when done.

#include <string>

#include "view/kit/dzx_types.h"

// These two answer the new handle; 0: none.
int glTextCreateFont(int glWorld, int layer, int size, dzxColour_s text, dzxColour_s background, const std::string& face);
int glTextCreate(int font, const std::string& text, DxPoint_s at, double dx, double dy);

int glTextSetFontSwitch(int font, bool on);
int glTextDelete(int text);
int glTextDeleteFont(int font);
