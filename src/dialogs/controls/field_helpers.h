#pragma once

// Fields of the current dialog, for dialog classes. False when the dialog has no such field or the kit refuses.

#include <string>

#include "base/tools/dstring.h"

bool diaFieldGetValue(const DString_c& field, void* value);
bool diaFieldGetString(const DString_c& field, std::string& text);  // at most 1024 bytes, as it is set
std::string diaFieldText(const char* field);                        // the same; empty when it fails
bool diaFieldGetValues();                                           // all of them into the dialog's record
bool diaFieldSetValue(const DString_c& field, const void* value);
bool diaFieldSetInt(const DString_c& field, int value);
bool diaFieldSetDouble(const DString_c& field, double value);
bool diaFieldSetString(const DString_c& field, const DString_c& text);
bool diaFieldSetValues();
bool diaFieldSetAttribute0(const DString_c& field, bool sensitive);
bool diaFieldSetAttribute1(const DString_c& field, bool visible);
bool diaFieldSetAttribute2(const DString_c& field, bool editable);
bool diaFieldSetLabelText(const DString_c& field, const DString_c& text);
bool diaGetObjectName(DString_c& name, int kitObject);  // empty when there is no such object
