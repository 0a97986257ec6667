#pragma once

// Code pages, UTF-16, letter case and the locale identifier. Texts in memory are UTF-8; the C locale of the process stays "C.UTF-8".

#include <string>
#include <string_view>

namespace os {

// Broken bytes are taken as 1252.
std::string FromCodePage(std::string_view bytes, int codePage);
std::string ReadAsUtf8(std::string_view fileBytes, int codePage);  // byte-order mark, else valid UTF-8, else the code page

std::u16string ToUtf16(std::string_view utf8);  // broken sequences become U+FFFD, in both directions
std::string FromUtf16(std::u16string_view);
std::u32string ToUtf32(std::string_view utf8);
bool IsUtf8(std::string_view);

bool SetThreadLocale(int id);    // 1033, 1041, 2052 …, also plain languages (9, 7, 12 …); false for unknown ones
int GetThreadLocale();           // as it was set; 1033 at start
std::string LocaleName(int id);  // "en-US"; empty for unknown ones
int AnsiCodePage();              // what "ANSI" means in files of that locale

// By which names of files are compared: in small letters, with accents joined that archives from other systems write behind their letter
std::string NameKey(std::string_view name);
int CompareNoCase(std::string_view a, std::string_view b);  // below, equal to or above 0
std::string ToLower(std::string_view);
std::string ToUpper(std::string_view);

}  // namespace os
