#pragma once

// What templates may ask for, as "contentattributes.lst" of model, project, firm or the template editor lists it. All answer false for an
// attribute that is not listed.

#include <string>

bool GetContentAttributeInfo(const std::string& name, std::string (&texts)[3], int& decimals);  // unit type, unit, data type
bool GetContentAttributeUnitType(const std::string& name, int& unitType);                       // 1 angle, 2 area … 21; else 0
bool ContentAttributeIsFloat(const std::string& name);
bool ContentAttributeIsNumeric(const std::string& name);

bool FindContentAttributesFile(std::string& path);
void ReleaseContentAttributes();  // the next model may have another list
