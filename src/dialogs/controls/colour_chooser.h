#pragma once

// The sixteen colours that the user has mixed himself.

#include <cstdint>

bool diaGetCustomColours(uint32_t (&colours)[16]);  // false when there are none
bool diaSetCustomColours(const uint32_t (&colours)[16]);
int diaClearCustomColours();
bool diaHasCustomColours();
