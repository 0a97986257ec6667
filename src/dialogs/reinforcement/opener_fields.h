#pragma once

// A selection dialog gives what was chosen to fields of the dialog that opened it. Which ones, the parameter of its button tells.

#include <string>
#include <string_view>

std::string diaButtonParameter(std::string_view parameter, std::string_view key);  // "key = value; other = \"two words\""; empty: none

// Fields of the current dialog, be they texts or numbers
std::string diaReadFieldAsText(const std::string& field);  // empty without such a field
bool diaWriteFieldFromText(const std::string& field, const std::string& text);
