#pragma once

// The further properties of materials: which there are, and for which types and design codes.

#include <cstdint>

struct diaCellFormat_s;

struct dia_material_property_definitions_t {  // labels by their keys
    int32_t id;
    char category[32], materialType[32], designCode[32], name[256], label[256], quantity[32];
    int32_t orderNumber;
};

void diaFormatPropertyDefinitionCell(diaCellFormat_s&);
