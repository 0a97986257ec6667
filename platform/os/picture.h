#pragma once

// Cursors that the program draws itself, and pictures on the clipboard. Kept in memory; a presenter may show and pass them on.

#include <cstdint>
#include <vector>

namespace os {

struct CursorPicture_s {
    int kind = 0;
    int hotX = 0, hotY = 0;
    int width = 0, height = 0;
    std::vector<uint32_t> rgba;  // rows from the top
    bool inverted = false;       // inverts what lies below
};
void RegisterCursor(CursorPicture_s);        // replaces the picture of its kind
const CursorPicture_s* GetCursor(int kind);  // null: the system's arrow or cross

void SetClipboardPicture(int width, int height, std::vector<uint8_t> rgb);  // a size that does not fit the pixels empties it
bool GetClipboardPicture(int& width, int& height, std::vector<uint8_t>& rgb);

}  // namespace os
