#pragma once

// The pictures that drawings show, each read once, for as long as something drawn shows it.

#include <string>

struct ras_image_s;

void kit_acquire_bitmap(const std::string& name);  // found in the folders of GRK_SYMBOLPATH
void kit_release_bitmap(const std::string& name);

// For the 2-D kit, while it paints one. Null for a picture that can't be read. Previews show some that nobody has acquired.
ras_image_s* AcquireBitmapCallback(const char* name);
int ReleaseBitmapCallback(const char* name);
