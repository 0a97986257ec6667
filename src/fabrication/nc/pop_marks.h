#pragma once

#include <vector>

struct Vector_c;

int NcPopMarkPointsCallback(int part, std::vector<Vector_c>& points);  // how many
