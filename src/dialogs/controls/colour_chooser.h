#pragma once

#include <cstdint>

bool diaChooseColour(int* red, int* green, int* blue);  // 0 to 255; -1 in one of them: none to begin with. False when cancelled

// The sixteen colours that the user has mixed himself, for this run. They come into being with the first chooser, or by clearing.
bool diaGetCustomColours(uint32_t (&colours)[16]);        // false when there are none
bool diaSetCustomColours(const uint32_t (&colours)[16]);  // sixteen times black is refused
int diaClearCustomColours();                              // 1
bool diaHasCustomColours();
