#pragma once

// The one place where texts change their encoding for the system's own interfaces. Texts in memory are UTF-8; where older names say "ANSI"
// they mean them, and bytes that are no UTF-8 are read in the code page of the user's language. Wide texts are UTF-16.

#include <string>

#include "base/tools/dstring.h"

// Into the caller's buffer; false when an argument is missing or the text does not fit, terminator included.
bool cpAnsiToWide(const char* text, char16_t* buffer, int length);
bool tool_wide_to_ansi(const char16_t* text, char* buffer, int length);
bool cpUtf8ToWide(const char* text, char16_t* buffer, int length);
bool cpWideToUtf8(const char16_t* text, char* buffer, int length);
int cpAnsiToWideLength(const char* text);  // with the terminator; 0 for null
int cpWideToAnsiLength(const char16_t* text);

std::string StdStringFromWide(const char16_t* text);
std::u16string StdWStringFromAnsi(const char* text);
std::string StdStringAnsiToUtf8(const std::string& text);  // for files and peers that want UTF-8
std::string StdStringUtf8ToAnsi(const std::string& text);  // from them
std::string StdWStringToUtf8(const std::u16string& text);  // these two throw std::range_error("bad conversion") for malformed texts
std::u16string StdWStringFromUtf8(const std::string& text);
bool DStringToWide(const DString_c& text, std::u16string& wide);
bool WideToDString(const std::u16string& wide, DString_c& text);

// The user's language
// ----------------------------------------------------------------------------------------------------------------------

int cpExportCodePageNumber();                  // of exported files: 932, 950, 936, 1250 or 1252
int cpGetExportCodePageName(DString_c& name);  // as drawing exports name it, "dos932"; 0, and no change, for a language without one
int cpThreadLanguageClass();                   // 22 Japanese, 24 and 31 Chinese (Taiwan, PRC), 28 Polish, else 30
const char* cpThreadLanguageCode();            // "enu", "deu" …, "none"
std::string cpThreadLocaleName();              // "en-US"

// File names
// -------------------------------------------------------------------------------------------------------------------------------

std::string cpMakeFileName(const char* text);  // with '_' for each of < > : " / \ * ? |
bool cpIsValidFileName(const char* text);      // none of them in it
int cpFreeText(char** text);
