#pragma once

// Results in the units that the user has chosen for them. The analysis library tells N, Nmm, mm, mm² and N/mm².

#include <string>

enum analysisResultUnit_e { ANALYSIS_WAY = 13, ANALYSIS_AREA = 21, ANALYSIS_FORCE = 101, ANALYSIS_STRESS = 123, ANALYSIS_MOMENT = 201 };

double analysisResultFactor(analysisResultUnit_e);                                     // the library's value = shown * factor
std::string analysisResultText(analysisResultUnit_e, double ofLibrary, int decimals);  // "12.50 kN"
