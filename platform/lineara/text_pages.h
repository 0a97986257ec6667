#pragma once

#include <string>
#include <string_view>

// A plain text as the pages of a PDF file, in millimetres. Lines keep their columns in a font of equal widths; the size is 10 points, or
// less where the longest line asks for it. A form feed begins a page. False: not written.
bool WriteTextPages(const std::string& pdfFile, std::string_view text, const std::string& font, double width, double height);
