#pragma once

// Views as pictures. Answers are 1 when done, 0 when not; a file is then left as it was.

#include <array>
#include <functional>
#include <memory>
#include <string>

#include "pixela/raster.h"
#include "view/kit/dzx_types.h"

struct GlWindowRow;

struct glRasterDeleter_t {
    void operator()(ras_image_s* raster) const { ras_destroy(raster); }
};
using glRaster_t = std::unique_ptr<ras_image_s, glRasterDeleter_t>;

struct LargeBitmapJob {
    double paperWidth = 297, paperHeight = 210;  // millimetres
    int resolution = 600;                        // dots for an inch
    int sampling = 1;                            // 1 to 16; lines and symbols are so many times as thick
    bool smoothLines = false;
    std::array<dzxColour_s, 4> background{{{1, 1, 1}, {1, 1, 1}, {1, 1, 1}, {1, 1, 1}}};  // of the corners
    std::function<bool(double done)> progress;                                            // true: stop
};

// What a 3-D window shows along its longer side, on paper. Null: the size is absurd, nothing can be drawn, or it was stopped.
glRaster_t glRenderLargeBitmap(const LargeBitmapJob&, const GlWindowRow&);
int glWriteLargeBitmap(int view, int resolution, double paperWidth, double paperHeight, bool smoothLines, int sampling, bool onWhite,
                       const std::string& file);  // PNG; the user sees the progress and may cancel

// To an output of the rendering kit; 0 is the clipboard. The sides are rounded up to multiples of 32.
int glRenderWindowBitmap(int view, int width, int height, bool smoothLines, bool onWhite, int output = 0);

int glWriteWindowPicture(const char* workarea, const std::string& file);  // PNG of any window, 2-D or 3-D, as it is on the screen
