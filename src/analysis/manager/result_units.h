#pragma once

// Results in the units that the user has chosen for them. The analysis library tells N, Nmm, mm, mm² and N/mm².

#include <string>

#include "geometry/plain.h"

enum analysisResultUnit_e { ANALYSIS_WAY = 13, ANALYSIS_AREA = 21, ANALYSIS_FORCE = 101, ANALYSIS_STRESS = 123, ANALYSIS_MOMENT = 201 };

double analysisResultFactor(analysisResultUnit_e);                                     // the library's value = shown * factor
std::string analysisResultText(analysisResultUnit_e, double ofLibrary, int decimals);  // "12.50 kN"
std::string analysisLengthText(double mm, bool withUnit = false);                      // "8900 mm", as the user's lengths; 29'-2 3/8"
std::string analysisPositionText(const Vector_c&);                                     // "0, 5000, 8000"
