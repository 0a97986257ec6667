#pragma once

// Bitmap views: a scene drawn once more, off the screen. Each has a kit window of its own. The order of work: create, set size and
// depth, set a renderer, copy the camera, render, detach the renderer, take the picture, delete.

#include "view/kit/dzx_types.h"

struct ras_image_s;

int dzx_bitmapcreate(int context, int* view, dzxPlace_t = dzxPlace_t::current());
int dzx_bitmapdelete(int context, int view);
int dzx_bitmapsetsize(int context, int view, int width, int height);  // 1 to 16,384
int dzx_bitmapsetdepth(int context, int view, int kind);              // 1: 24 bits, 2: 16 bits
int dzx_bitmapsetrenderer(int context, int view, int device, int renderer);
int dzx_bitmapdetachrenderer(int context, int view, int device, int renderer);

int dzx_bitmapcopycamera(int context, int view, int sourceWindow);
int dzx_bitmapsetposition(int context, int view, DxPoint_s);
int dzx_bitmapsetdirection(int context, int view, DxPoint_s);
int dzx_bitmapsetup(int context, int view, DxPoint_s);
int dzx_bitmapsetscale(int context, int view, double metresForPixel);
// The bitmap is the part of a larger picture that has its top left corner at (left, top), and the camera is that of the larger picture.
// Such tiles join without seams in both projections, background and fog included. A size of 0 makes it a whole picture again.
int dzx_bitmapsettile(int context, int view, int left, int top, int wholeWidth, int wholeHeight);

int dzx_bitmaprender(int context, int view, int scene, int sceneContext);  // DZ_ERROR_FAILED when no picture could be made

int dzx_viewtoraster(int context, int view, ras_image_s** raster);                           // the caller destroys it; null after a failure
using dzxBitmapOutput_t = int(int target, int width, int height, const unsigned char* rgb);  // 0: done
void dzx_bitmapsetoutput(dzxBitmapOutput_t*);                                                // null, as at first: the clipboard
int dzx_bitmapoutput(int context, int view);                                                 // target 0
int dzx_bitmapoutputto(int context, int view, int target);

void dzx_dropbitmaps();  // at the last stop
