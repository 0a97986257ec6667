#pragma once

// Formatted texts and typed numbers that do not depend on the locale of the process: '.' is the decimal point, whatever a library has set.

#include <cstdarg>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace tools {

std::string FormatText(const char* format, ...) __attribute__((format(printf, 1, 2)));
std::string FormatTextVA(const char* format, va_list) __attribute__((format(printf, 1, 0)));

std::string_view Trimmed(std::string_view text);          // without blanks, tabs and line ends on both sides
std::optional<double> ReadNumber(std::string_view text);  // the whole text is one finite number, blanks around it allowed
std::optional<int> ReadInteger(std::string_view text);
std::string ShortestNumber(double value);  // reads back to exactly this value

void CopyUtf8(std::span<char> field, std::string_view text);  // as many whole characters as there is room for; zeros fill the rest

// For keywords and names in files: only A to Z have a case. What users write in any language is folded by os/text.h.
std::string AsciiLower(std::string_view text);
std::string AsciiUpper(std::string_view text);
bool EqualIgnoringCase(std::string_view a, std::string_view b);

}  // namespace tools
