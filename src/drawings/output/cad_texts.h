#pragma once

// Texts of DXF and DWG files: code page, sizes, and for each font that a drawing uses the style and the font file that CAD programs know.

#include <string>

struct dwgoutput_s;

bool plot_set_codepage(dwgoutput_s*);             // false: there was none for the language; after a message it is "ansi_1252"
int plot_codepage_number(std::string_view name);  // 0 unknown
void plot_set_text_factors(dwgoutput_s*);
void plot_set_default_font(dwgoutput_s*);

// From "dxf_fonts.cnv", which maps a font in each line: font = file * height factor * width factor
struct plotCadFont_s {
    std::string file;
    double heightFactor = 1, widthFactor = 1;
};
plotCadFont_s plot_find_dxf_font(const std::string& font);
std::string plot_text_style_name(std::string font);

class plotTextStyles_c {  // while it lives, the output asks for the style of each font; one file at a time
public:
    explicit plotTextStyles_c(dwgoutput_s*);
    ~plotTextStyles_c();
    plotTextStyles_c(const plotTextStyles_c&) = delete;
    plotTextStyles_c& operator=(const plotTextStyles_c&) = delete;
};
