#pragma once

// Fields that show and read their values in the user's units. Descriptions name the format callbacks of value_formats.cpp; a dialog that is
// built at run time attaches one of these for any quantity: {"PFORMATCALLBACK", da_bind<diaFormatQuantity<20>>}.

#include "dialogs/controls/unit_formatters.h"

int diaLengthUnitChancedCB(const char* dialog, const char* unitMenu);  // "Optionmenu_N": may "Decimals_N" be typed?

template <int quantity>
const void* diaFormatQuantity(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    return untApplyCommonFormatter(dialog, field, type, value, typeName, quantity);
}

template <int quantity>
const void* diaFormatLength(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    return untCreateLengthFormatter(dialog, field, type, value, typeName, quantity, false);
}

template <int quantity>
const void* diaFormatList(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    return untApplyListFormatter(dialog, field, type, value, typeName, quantity);
}

template <int quantity>
const void* diaFormatDate(const char* dialog, const char* field, int type, const void* value, const char* typeName) {
    return untApplyDateFormatter(dialog, field, type, value, typeName, quantity);
}
