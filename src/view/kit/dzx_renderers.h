#pragma once

// Settings of the renderers that draw pictures. DZ_ERROR_RENDERER when there is no such renderer.

#include "view/kit/dzx_types.h"

// A grid of 1 to 64 colours each way, row by row from the top, blended over the view. Alpha does not count.
int dzx_renderersetbackground(int context, int device, int renderer, int width, int height, const dzxColour_s* colours);
int dzx_renderersetsmoothlines(int context, int device, int renderer, bool on);
int dzx_renderersethardware(int context, int device, int renderer, bool on);
int dzx_renderersetpartialrefresh(int context, int device, int renderer, bool on);
int dzx_renderersetswitcha(int context, int device, int renderer, bool on);  // a frame around the view
int dzx_renderersetswitchb(int context, int device, int renderer, bool on);
int dzx_renderersetswitchc(int context, int device, int renderer, bool on);
