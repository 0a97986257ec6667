#pragma once

// Parameters and factors of design codes, as tables show them. What they mean is known to the engine; it tells their kind, and whether
// there are options to choose from. Tables and files hold them as texts: numbers in metres and N/m², options by their number.

#include <string>
#include <utility>
#include <vector>

enum vamDesignKind_e {  // others are plain numbers
    DESIGN_LENGTH = 2,
    DESIGN_FACTOR,
    DESIGN_CODED,  // a text that the analysis model numbers, as are the lists
    DESIGN_STRENGTH,
    DESIGN_LIST,
    DESIGN_LENGTHS,
    DESIGN_FACTORS
};
bool vamIsCodedKind(int kind);

std::string vamDesignName(const std::string& key);  // in the user's language, with its description
std::string vamDesignUnit(int kind);
std::vector<std::pair<std::string, std::string>> vamDesignOptions(const std::string& optionKey);  // values and what is shown

// What a format callback answers for such a value; valid until the next call.
const char* vamFormatDesignValue(const char* dialog, const char* field, int callbackType, const char* text, int kind,
                                 const std::string& optionKey);
