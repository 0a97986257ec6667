#pragma once

// The picture on the clipboard. Kept in memory; a presenter may pass it on.

#include <cstdint>
#include <vector>

namespace os {

void SetClipboardPicture(int width, int height, std::vector<uint8_t> rgb);  // a size that does not fit the pixels empties it
bool GetClipboardPicture(int& width, int& height, std::vector<uint8_t>& rgb);

}  // namespace os
