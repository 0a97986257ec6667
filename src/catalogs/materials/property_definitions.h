#pragma once

// The further properties of materials: which there are, and for which types and design codes. The callbacks of such tables serve the
// dialogs of materials and of profiles alike. They send "FORMAT_VALUE_COLUMN_CELL" and "FORMAT_PROPERTY_DEFINITION_CELL" with a
// diaCellFormat_s, and "SORT_PROPERTY_TABLE" with the name of the clicked column, a std::string.

#include <cstdint>
#include <string_view>

struct diaCellFormat_s {
    int callbackType;  // as of all format callbacks
    const char *column, *value;
    const void* result = nullptr;  // the answer; null leaves the cell as it is
};

struct dia_material_property_definitions_t {  // labels by their keys
    int32_t id;
    char category[32], materialType[32], designCode[32], name[256], label[256], quantity[32];
    int32_t orderNumber;
};

void diaFormatPropertyDefinitionCell(diaCellFormat_s&);

// What a property holds: pdbPropertyKind_e or a quantity, by the key of its label.
const char* diaQuantityLabel(int quantity);  // empty for others
int diaQuantityOfLabel(std::string_view label);
