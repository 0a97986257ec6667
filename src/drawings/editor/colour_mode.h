#pragma once

// Whether the drawing editor shows black and white, grey or colours.

bool gr_choose_color_mode(const char* menuEntry);  // false: it is none of the four
void gr_update_color_mode_toggles();               // the menu, after the drawing library
