#pragma once

#include <functional>

std::function<void(bool)> diaReprMakeEightColorsListener();  // of QZ_USE_EIGHT_COLORS_IN_MODELING_VIEWS: half as many automatic colours
