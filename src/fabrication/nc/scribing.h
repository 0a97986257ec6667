#pragma once

#include <vector>

struct Vector_c;

int NcScribingLinesCallback(int part, std::vector<Vector_c>& points);  // ends of lines, by two; how many
void NcResetScribingSettings();                                        // reads them again at the next use
