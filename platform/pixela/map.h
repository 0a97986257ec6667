#pragma once

// Maps: rasters at places of a plane. A map set (worlds.h of the 2-D kit) puts a map under the segments of a window.
// The rasters stay the caller's and must outlive their entries.

#include <memory>
#include <string>
#include <vector>

struct ras_image_s;

struct pxllevel_s;
struct pxlmapset_s;

struct pxlentry_s {
    pxllevel_s* level;
    std::string name;
    ras_image_s* raster;
    double x, y;   // upper left corner, in units of the plane
    double scale;  // units of one pixel
};

struct pxllevel_s {
    std::vector<std::unique_ptr<pxlentry_s>> entries;
};

struct pxlmap_s {  // later levels lie on top
    std::string name;
    std::vector<std::unique_ptr<pxllevel_s>> levels;
    std::vector<pxlmapset_s*> sets;  // that show it
};

struct pxlmapset_s {
    std::string name;
    pxlmap_s* map;        // null once the map is deleted
    int background = -1;  // colour index of the 2-D kit; -1 none
};

pxlmap_s* map_new(const char* name);
int map_delete(pxlmap_s*);  // 0, as all that answer int; -1 for what does not exist
pxllevel_s* map_add_level(pxlmap_s*);
pxlentry_s* map_add_file(pxllevel_s*, const char* name, ras_image_s*, double x, double y, double scale);
int map_move_entry(pxlentry_s*, double x, double y);
int map_remove_entry(pxlentry_s*);
int mapset_setbgcolors(pxlmapset_s*, int count, const int* colours);  // the first colour counts
