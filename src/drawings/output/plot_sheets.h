#pragma once

// Plots one drawing, sheet by sheet: as it is in the editor, else opened for it.

#include <functional>
#include <string>

#include "drawings/output/device_choice.h"

bool plot_drawing_sheets(int drawing, const std::string& nameKey, const std::string& file,
                         const plotChoice_s&);                                    // whether all were written
std::string plot_sheet_file_name(const std::string& file, int sheet, int count);  // "A1_3.pdf" for sheet 2 of several

// Runs work with the drawing current and ready for output: without view frames, and if wanted with lines that end at texts and marks. False
// also when it cannot be opened.
bool plotWithOpenDrawing(int drawing, bool clipsLines, const std::function<bool()>& work);
void plot_set_plot_date(int drawing);  // today, where such dates are kept
