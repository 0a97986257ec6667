#pragma once

// Callbacks of fields in object dialogs whose values come from catalogs. All answer 0.

// Menus. One that depends on another is found by its name when the last argument is empty.
int diaFillBoltStandardList(const char* dialog, const char* field);
int diaFillBoltSizeList(const char* dialog, const char* standardField, const char* sizeField);
int diaFillBoltTypeList(const char* dialog, const char* field);
int diaFillStudStandardList(const char* dialog, const char* field);
int diaFillStudSizeList(const char* dialog, const char* standardField, const char* sizeField);
int diaFillStudLengthList(const char* dialog, const char* sizeField, const char* lengthField);
int diaFillHoleTypeList(const char* dialog, const char* field);
int diaFillHoleDirectionList(const char* dialog, const char* typeField, const char* directionField);

// Text fields, and the buttons beside them
int diaSelectProfileForFieldCB(const char* dialog, const char* field, const char* checkBox);
int diaSelectMaterialForFieldCB(const char* dialog, const char* field, const char* checkBox);
int diaSelectRebarCatalogCB(const char* dialog, const char* button, const char* parameter);
int diaSelectComponentCB(const char* dialog, const char* button, const char* field);
int diaSelectComponentStandardFileCB(const char* dialog, const char* button, const char* field);
