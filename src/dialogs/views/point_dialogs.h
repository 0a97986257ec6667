#pragma once

// What construction points, lines and circles need besides the picks.

int diaShowPointRasterDialog();
int diaShowPointDistDialog();
int diaShowPointNumberDialog();
int diaShowPointAngleDialog();
bool diaShowConstructionDialog(const char* dialog, const char* definition);  // "dia_construction_line", "dia_construction_circle"
