#pragma once

// On which of the chosen devices a drawing goes, how the paper lies, at which scale and on how many sheets.

#include <array>
#include <string>
#include <vector>

#include "drawings/output/plot_devices.h"

struct plotSettings_s {  // of a run
    std::vector<std::string> devices;
    bool isScaleGiven = false;  // else as large as the paper allows; a whole drawing not larger than drawn
    double scale = 1;
    int orientation = 2;  // plotOrientation_e
    bool isMultisheet = false;
    bool isVisibleArea = false;  // of the drawing in the editor
    int copies = 1;
};

struct plotPaper_s {
    double width = 0, height = 0;
};

struct plotOrigin_s {
    double x = 0, y = 0;
};

struct plotChoice_s {
    PlotDeviceEntry device{};
    bool isPortrait = true;  // the paper lies as its size tells
    double scale = 1;
    plotPaper_s paper, window;  // as it lies; the window is what the drawing may cover. Of several sheets: what each of them shows
    plotOrigin_s origin;        // of the window, from the lower left corner
};

// False after a message, or when one of the devices is no longer in the table.
bool plotdip_choose_device(int drawing, const plotSettings_s&, plotChoice_s&);

plotPaper_s plotdip_paper_size(const PlotDeviceEntry&, plotPaper_s own);  // own: for devices whose paper is as large as the drawing
int plotdip_sheet_count(double length, double paperLength);
using plotPens_t = std::array<int, 256>;  // by colour
plotPens_t plotdip_pen_table(const PlotDeviceEntry&);
plotPens_t plotdip_screen_pens();  // in 0.1 mm, of the first device
bool plotdip_colour_print_available();
