/*
 * Answers the raster and map functions without doing their work: each one passes its own name to
 * pendingCall and returns a fixed value, null for pointers and 0 for numbers. No argument is read
 * and no state is kept here, so null may be passed anywhere. Many signatures are the same as in
 * map.cpp and raster.cpp, so one program can link this set or those two, not both.
 */
#include "fundora/pending_call.h"
#include "pixela/map.h"
#include "pixela/raster.h"

// The comma operator runs pendingCall first, drops whatever it answers and returns the value on
// the right, so the expression would compile even with a void pendingCall.
ras_image_s* ras_create(int, int, int, int) { return pendingCall("ras_create"), nullptr; }
ras_image_s* ras_open(const char*, int) { return pendingCall("ras_open"), nullptr; }
ras_image_s* ras_create_hbitmap(ras_image_s*, void*, int) { return pendingCall("ras_create_hbitmap"), nullptr; }
// 0 is also the answer for success in raster.h and map.h, so a caller goes on as if the call had
// succeeded.
int ras_destroy(ras_image_s*) { return pendingCall("ras_destroy"), 0; }
int ras_write(ras_image_s*, const char*, int) { return pendingCall("ras_write"), 0; }
// With width and height 0, a caller's loop over the pixels runs zero times.
int ras_getwidth(ras_image_s*) { return pendingCall("ras_getwidth"), 0; }
int ras_getheight(ras_image_s*) { return pendingCall("ras_getheight"), 0; }
int ras_getdepth(ras_image_s*) { return pendingCall("ras_getdepth"), 0; }
int ras_getflags(ras_image_s*) { return pendingCall("ras_getflags"), 0; }
int ras_setpixel(ras_image_s*, int, int, unsigned) { return pendingCall("ras_setpixel"), 0; }
unsigned ras_getpixel(ras_image_s*, int, int) { return pendingCall("ras_getpixel"), 0; }
int ras_getdata(ras_image_s*, int, int, int, int, unsigned char*) { return pendingCall("ras_getdata"), 0; }
int ras_setdata(ras_image_s*, int, int, int, int, const unsigned char*) { return pendingCall("ras_setdata"), 0; }
int ras_copy(ras_image_s*, int, int, ras_image_s*, int, int, int, int) { return pendingCall("ras_copy"), 0; }
int ras_scale(ras_image_s*, ras_image_s*, int, int, int, int) { return pendingCall("ras_scale"), 0; }
int ras_scale_avgc(ras_image_s*, ras_image_s*, int, int, int, int) { return pendingCall("ras_scale_avgc"), 0; }
int ras_setprogress(int (*)(const char* text, int step, int total)) { return pendingCall("ras_setprogress"), 0; }
int ras_setcachesize(int) { return pendingCall("ras_setcachesize"), 0; }
unsigned char* ras_pixels(ras_image_s*) { return pendingCall("ras_pixels"), nullptr; }
int ras_stride(ras_image_s*) { return pendingCall("ras_stride"), 0; }
pxlmap_s* map_new(const char*) { return pendingCall("map_new"), nullptr; }
int map_delete(pxlmap_s*) { return pendingCall("map_delete"), 0; }
pxllevel_s* map_add_level(pxlmap_s*) { return pendingCall("map_add_level"), nullptr; }
pxlentry_s* map_add_file(pxllevel_s*, const char*, ras_image_s*, double, double, double) { return pendingCall("map_add_file"), nullptr; }
int map_move_entry(pxlentry_s*, double, double) { return pendingCall("map_move_entry"), 0; }
int map_remove_entry(pxlentry_s*) { return pendingCall("map_remove_entry"), 0; }
ras_image_s* map_entry_raster(pxlentry_s*) { return pendingCall("map_entry_raster"), nullptr; }
int mapset_setbgcolors(pxlmapset_s*, int, const int*) { return pendingCall("mapset_setbgcolors"), 0; }
