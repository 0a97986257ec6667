#pragma once

// A number of a rule file: "D" leaves the value to its default, and gives -2147483648.0. Texts without a number give 0.
double cmdParseNumberOrDefault(const char* text);
