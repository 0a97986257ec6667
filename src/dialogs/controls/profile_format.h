#pragma once

// Profiles between the model and the user. The dimensions of a parametric one, "PL12.7*152.4", are stored in millimetres, and shown and
// typed in the user's units. Other names stay as they are. Fields name dia_format_param_prof_callback as their FORMATCALLBACK.

#include <string>

#include "base/tools/dstring.h"

class diaFormatParamProfString_c {  // conversions answer whether their result has a text
public:
    bool AcceptInput(const char* dialog, const char* field, const char* typed, std::string& result) const;
    bool ConvertFromCurrentUnits(const char* text, DString_c& result) const;
    bool ConvertToCurrentUnits(const char* text, std::string& result) const;

    static bool IsImperialQuantity(int quantity);
    static bool IsParametricProfile(const std::string& text);
};
