#pragma once

// The pictures that drawings show, each read once, for as long as something drawn shows it.

#include <string>

struct ras_image_s;

void kit_acquire_bitmap(const std::string& name);  // found in the folders of GRK_SYMBOLPATH
void kit_release_bitmap(const std::string& name);
ras_image_s* AcquireBitmapCallback(const char* name);  // for the 2-D kit: null for a picture that can't be read
