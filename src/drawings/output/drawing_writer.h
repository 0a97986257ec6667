#pragma once

// Writes one sheet of the open drawing to a printer, a PDF, DXF or DWG file. A failed one leaves no file.

#include <array>
#include <string>
#include <string_view>

#include "drawings/output/device_choice.h"

constexpr std::string_view plotTitleStart = "Vorsk Girdex drawing - ";  // of a PDF; the drawing's key follows

struct plotSheet_s {  // which of several; 0 is the leftmost, the lowest
    int columns = 1, rows = 1, x = 0, y = 0;
};

struct plotHelpPen_s {  // of lines that help in the editor
    int pen;
    int isPrinted;  // 0 no, 1 yes, 2 only that its areas hide what lies below them
};
std::array<plotHelpPen_s, 3> plot_help_pens();

struct plotRectangle_s {
    double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
};

bool plotdip_setup_device(const PlotDeviceEntry&, plotPaper_s paper, int copies);  // makes it the current output; false: no printer
void plot_set_area_mode(bool isVisibleArea);                                       // of the drawing in the editor
bool plotdip_visible_area(plotRectangle_s&);                                       // false: no window shows it
plotRectangle_s plot_sheet_area(plotRectangle_s whole, const plotSheet_s&, double width, double height);  // in units of the drawing

bool plot_out_drawing(int drawing, const std::string& nameKey, const std::string& file, const plotChoice_s&, const plotSheet_s&);
