/*
 * Holds one RGB picture for the whole process; setting replaces it, and getting copies it out, so
 * the caller's pixels are its own.
 */
#include "os/picture.h"

namespace {

struct {
    int width = 0, height = 0;
    std::vector<uint8_t> rgb;
} clipboard;

}  // namespace

void os::SetClipboardPicture(int width, int height, std::vector<uint8_t> rgb) {
    // 3ull makes the product 64 bits wide before the sizes are multiplied: 2 x 2 pixels need 12
    // bytes.
    const bool fits = width > 0 && height > 0 && rgb.size() == 3ull * width * height;
    clipboard = fits ? decltype(clipboard){width, height, std::move(rgb)} : decltype(clipboard){};
}

bool os::GetClipboardPicture(int& width, int& height, std::vector<uint8_t>& rgb) {
    if (clipboard.rgb.empty()) return false;
    width = clipboard.width;
    height = clipboard.height;
    rgb = clipboard.rgb;
    return true;
}
