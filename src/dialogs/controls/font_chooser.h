#pragma once

// Fonts as fields hold them: "Arial", "Arial Bold", "Arial Bold Italic".

// Over this dialog; null: over the one before. The choice is valid until the next call; null when cancelled.
const char* diaChooseFont(const char* dialog, const char* current);
bool diaCheckFontName(const char* font);  // texts can be drawn in it
