#pragma once

// The palette of representations, and the colours that follow from what an object is. Indexes are 0 to 7 and 58 to 64.

#include <functional>

struct dia_object_representation_table_t;

std::function<void(bool)> diaReprMakeEightColorsListener();  // of QZ_USE_EIGHT_COLORS_IN_MODELING_VIEWS: half as many automatic colours

bool diaGetPaletteColor(int index, int& red, int& green, int& blue);  // to 255; false, and grey, for other indexes

struct diaAutomaticColor_s {
    int index = 1;  // -1: none
    int kind = 0;   // the row's code; for all attributes and all limits the first of their range
};
// isReference: an object of another model, which has no class.
diaAutomaticColor_s diaComputeAutomaticColor(int id, int objectClass, const dia_object_representation_table_t&, bool isReference);
