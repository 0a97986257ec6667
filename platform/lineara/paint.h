#pragma once

// Painting a world with cairo: on a screen, a raster or a page. For the kit's own sources only.

#include <cairo.h>

#include <array>

#include "lineara/content.h"

struct ras_image_s;

namespace lineara {

using LineClip_t = int(double* x0, double* y0, double* x1, double* y1, dxksegment_s*);

struct Ink_s {
    double red = 0, green = 0, blue = 0;
    bool visible = true;
    bool covers = false;  // though it isn't visible: its areas hide what lies below them
    double widthFactor = 1;
};
using Inks_t = std::array<Ink_s, 256>;
constexpr double coverMargin = 0.3;  // millimetres on paper: what covers hides the lines along its edge, too
LineClip_t* UserLineClip();          // null: none

Inks_t ScreenInks();  // the kit's colours

struct Sheet_s {
    cairo_t* cairo;
    Transform_s place;               // from the world to user space, without rotation
    Box_s area;                      // of the world
    double pixelsPerMillimetre = 4;  // of user space
    double lineWidth = 1;            // of pen width 1, in user space
    double range = 0;                // the V of visible ranges
    bool screen = true;              // with overlay and highlights
    const Inks_t* inks;
    LineClip_t* lineClip = nullptr;
};

void PaintWorld(dxkworld_s*, const Sheet_s&);
cairo_surface_t* ToSurface(ras_image_s*);
ras_image_s* ToRaster(cairo_surface_t*);  // 24 bits

}  // namespace lineara
