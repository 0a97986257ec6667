#pragma once

// Pictures made of pixels: rows from the top, bytes red, green, blue (and alpha for 32 bits), no padding. Whoever creates a raster
// releases it with ras_destroy. Sides of 1 to 65,535 pixels, at most 2 GB.
// Operations answer 0, or -1 when they refused or failed; creations answer null. Coordinates outside a raster are clipped.

struct ras_image_s;

ras_image_s* ras_create(int width, int height, int depth, int flags);     // black and opaque. 1, 8, 16 and 24 bits are kept as RGB
ras_image_s* ras_open(const char* path, int);                             // PNG, JPEG, BMP, TIFF, GIF or XBM, told by the content
ras_image_s* ras_create_hbitmap(ras_image_s* bitmap, void* device, int);  // a copy; only the first argument counts
int ras_destroy(ras_image_s*);                                            // null is harmless

// Formats: 1 BMP, 2 TIFF, 3 JPEG, 25 PNG. After a failure an old file of that name is still there, and no new one.
int ras_write(ras_image_s*, const char* path, int format);

int ras_getwidth(ras_image_s*);
int ras_getheight(ras_image_s*);
int ras_getdepth(ras_image_s*);  // as asked for at creation
int ras_getflags(ras_image_s*);

// A pixel's value is blue * 65536 + green * 256 + red (+ alpha * 16777216 for 32 bits).
int ras_setpixel(ras_image_s*, int x, int y, unsigned value);
unsigned ras_getpixel(ras_image_s*, int x, int y);

// Rows of 3 * width bytes; what lies outside the raster is left alone, on both sides.
int ras_getdata(ras_image_s*, int x, int y, int width, int height, unsigned char* rgb);

// The rectangle of `from` fills all of `to`. ras_scale takes the nearest pixel when growing and the average when shrinking,
// ras_scale_avgc always the average of the covered pixels, weighted by area.
int ras_scale(ras_image_s* to, ras_image_s* from, int x, int y, int width, int height);
int ras_scale_avgc(ras_image_s* to, ras_image_s* from, int x, int y, int width, int height);

// For painters: the bytes of the raster and of one row.
unsigned char* ras_pixels(ras_image_s*);
int ras_stride(ras_image_s*);
