#pragma once

#include <string>
#include <string_view>

// A plain text as the pages of a PDF file, in rows and columns: each character stands in the middle of its cell, whatever the font. What is
// longer than a row goes on in the next one; a form feed begins a page. Lengths in millimetres. False: not written.
struct TextGrid_s {
    double paperWidth, paperHeight;
    double width, height;  // of the printed area, in the middle of the paper
    int columns, rows;
};
bool WriteTextGrid(const std::string& pdfFile, std::string_view text, const std::string& font, const TextGrid_s&);
