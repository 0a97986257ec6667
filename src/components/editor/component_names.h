#pragma once

// Names in the component editor.

#include "base/tools/dstring.h"

int diaCustomObjectNameChanged(const char* dialog, const char* name);  // the dialogs that create and save a component check it. 0
bool diaIsValidCustomComponentName(const std::string& name);           // free, no dialog's own, and fit for a file
bool CanFormulasName(const std::string& variable);                     // "=Out" and "my size" they can't
bool MakeParameterName(DString_c& name, int& number, int category);    // "P" and a free number; "MP" for category 1
