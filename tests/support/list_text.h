#pragma once

#include <algorithm>
#include <string>

// A list's columns may get wider without a test noticing: each run of blanks becomes one.
inline std::string squeezed(std::string text) {
    const auto areBlanks = [](char a, char b) { return a == ' ' && b == ' '; };
    text.erase(std::unique(text.begin(), text.end(), areBlanks), text.end());
    return text;
}
