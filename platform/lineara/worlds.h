#pragma once

// Worlds, the windows that show them, changed areas, colours, and the groups of a world.

struct dxkworld_s;
struct dxkwindow_s;
struct dxkgroup_s;
struct dxksegment_s;
struct pxlmap_s;
struct pxlmapset_s;

// Worlds
dxkworld_s* dxw_createworld(const char* name);  // the existing one of that name, if there is one
int dxw_deleteworld(dxkworld_s*);               // its windows stay, and show nothing
dxkworld_s* dxw_findworld(const char* name);
const char* dxw_getworldname(dxkworld_s*);
int dxw_setworldbackground(dxkworld_s*, int colour);  // starts as colour 0
int dxw_setcurrentworld(dxkworld_s*);                 // ends an open segment
dxkworld_s* dxw_getcurrentworld();                    // never null: a nameless world stands in when none was set

// Of the current world
int ziv_w_clrworld();                  // drops the overlay and marks all for repaint; segments stay
int ziv_w_dsegworld();                 // deletes every segment; groups stay
int dxs_deletesegment_all(int erase);  // the same; erase 0 leaves noting the area to the caller
int dxw_invalidateworld();
int dxw_invalidateworld_area(double x0, double y0, double x1, double y1);  // an empty or reversed area notes nothing
int dxw_invalidateworld_bounding(dxksegment_s*);                           // the segment's world, which need not be the current one
int ziv_w_flush();                                                         // hands the noted areas of all windows to the presenters

// Windows. The dialog kit makes one for each work area and keeps the aspect ratio.
dxkwindow_s* dxw_createwindow(dxkworld_s*, const char* workarea);
int dxw_deletewindow(dxkwindow_s*);
int dxw_setwindowsize(dxkwindow_s*, int width, int height);                           // pixels
int dxw_setwindowarea(dxkwindow_s*, double x0, double y0, double x1, double y1);      // what is visible of the world
int dxw_setwindoworiginal(dxkwindow_s*, double x0, double y0, double x1, double y1);  // what 100 % means for visible ranges
int dxw_redrawwindow(dxkwindow_s*);                                                   // hands all of it to the presenters at once

// Kept for the current world, without effect
int dxw_enablebuffering();
int dxw_disablebuffering();
int dxw_getsegmentbuffersize();
int dxw_setsegmentbuffersize(int bytes);

// The colour table: 256 entries of red, green and blue from 0 to 1; values beyond are clamped. Defining a colour repaints every world.
int dxw_getcolor(int index, double* red, double* green, double* blue);
int dxw_definecolor_rgb(int index, double red, double green, double blue);

// 0 normal, 2 exclusive-or: a primitive that equals one in the overlay removes it, so drawing a rubber band again erases it.
int ziv_w_setdispf(int function);
int ziv_g_setxorcol(int colour);  // colour of exclusive-or graphics

// Rasters under the segments of a window (pixela/map.h). The scales enlarge the map.
pxlmapset_s* dxm_createmapset(const char* name, pxlmap_s*);
int dxm_deletemapset(pxlmapset_s*);  // leaves all windows; the map stays
int dxm_addwindowtomapset(pxlmapset_s*, dxkwindow_s*, double scaleX, double scaleY);
int dxm_removewindowfrommapset(pxlmapset_s*, dxkwindow_s*);

int ziv_b_bell();
void ziv_free(void*);  // arrays that the kit handed out

// Groups. Drawing calls take world coordinates; what is drawn moves with the origin of its group.
dxkgroup_s* dxw_createsegmentgroup(double x, double y);  // in the current world, scale 1; not made current
dxkgroup_s* ziv_w_cregroup(dxkworld_s*);                 // at (0, 0)
dxkgroup_s* dxw_getcurrentsegmentgroup();
int dxw_setcurrentsegmentgroup(dxkgroup_s*);         // makes its world current too
int ziv_w_selectgroup(dxkgroup_s*);                  // the same
int dxw_deletesegmentgroup(dxkgroup_s*, int erase);  // with its segments; the first group of a world is only emptied
int dxw_getsegmentgroup_origin(dxkgroup_s*, double* x, double* y);
int dxw_setsegmentgroup_origin(dxkgroup_s*, double x, double y);
int ziv_w_setgrouporigin(dxkgroup_s*, double x, double y, double scaleX, double scaleY);
int dxw_setsegmentgroupvisibility(dxkgroup_s*, int visible);   // a hidden group is neither painted, written nor picked
int dxw_setsegmentgroupispickable(dxkgroup_s*, int pickable);  // the group as an object; its segments are picked all the same
dxkworld_s* ziv_w_inqgroupworld(dxkgroup_s*);
int dxw_getsegmentgroupbox(dxkgroup_s*, double* x0, double* y0, double* x1, double* y1);  // of what it shows; 1 when that is nothing

// With the current group
int dxw_translategrouptoworld(double x, double y, double* worldX, double* worldY);
int dxw_translateworldtogroup(double x, double y, double* groupX, double* groupY);
