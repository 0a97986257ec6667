#pragma once

#include <vector>

struct Vector_c;

int NcPopMarkPointsCallback(int part, std::vector<Vector_c>& points);  // how many
bool NcResetPopMarkRules();                                            // reads them again at the next use
