#pragma once

// The way to a screen: a presenter hears which areas changed and paints them when it likes. Without one everything works the same.

#include <array>
#include <string>

struct dxkworld_s;
struct dxkwindow_s;
struct ras_image_s;
typedef struct _cairo cairo_t;

namespace lineara {

struct Area_s {
    double x0, y0, x1, y1;
};

struct Presenter_i {
    virtual ~Presenter_i() = default;
    virtual void OnDirty(dxkwindow_s*, const Area_s&) {}  // this world area of the window looks different now
    virtual void OnBell() {}
};

void Attach(Presenter_i*);
void Detach(Presenter_i*);

void Paint(dxkwindow_s*, cairo_t*, const Area_s* only = nullptr);  // maps, world, overlay, highlights; in window pixels, y down
ras_image_s* Picture(dxkwindow_s*);                                // the same in a new raster, the caller's
// On the screen the pens of this world are as wide as in print: in 0.1 mm by colour, its unit being 1 mm. All 0: as usual.
void ShowPenWidths(dxkworld_s*, const std::array<int, 256>& widths);
std::string Dump(dxkworld_s*);  // groups, segments and primitives as text, for tests

}  // namespace lineara
