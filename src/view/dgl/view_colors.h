#pragma once

#include <functional>

std::function<void(bool)> dglMakeEightColorsListener();  // of QZ_USE_EIGHT_COLORS_IN_MODELING_VIEWS
bool dglGetMaterialFlagMode();                           // the drawers ask for two-sided materials
