/*
 * Keeps maps as a tree: a map owns its levels and a level its entries, while rasters are only
 * pointed to and are not freed here. Each object sits in its own unique_ptr, so pointers handed
 * out stay valid when the vectors grow.
 */
#include "pixela/map.h"

pxlmap_s* map_new(const char* name) { return new pxlmap_s{name ? name : "", {}, {}}; }

int map_delete(pxlmap_s* map) {
    if (!map) return -1;
    for (pxlmapset_s* set : map->sets) set->map = nullptr;
    delete map;
    return 0;
}

pxllevel_s* map_add_level(pxlmap_s* map) { return map ? map->levels.emplace_back(std::make_unique<pxllevel_s>()).get() : nullptr; }

pxlentry_s* map_add_file(pxllevel_s* level, const char* name, ras_image_s* raster, double x, double y, double scale) {
    // Written as !(scale > 0) so that NaN is refused along with zero and negative values.
    if (!level || !raster || !(scale > 0)) return nullptr;
    return level->entries.emplace_back(new pxlentry_s{level, name ? name : "", raster, x, y, scale}).get();
}

int map_move_entry(pxlentry_s* entry, double x, double y) {
    if (!entry) return -1;
    entry->x = x;
    entry->y = y;
    return 0;
}

int map_remove_entry(pxlentry_s* entry) {
    if (!entry) return -1;
    // Erasing frees the entry, so the caller's pointer is dead afterwards.
    std::erase_if(entry->level->entries, [entry](const auto& e) { return e.get() == entry; });
    return 0;
}

int mapset_setbgcolors(pxlmapset_s* set, int count, const int* colours) {
    if (!set || count < 1 || !colours) return -1;
    set->background = colours[0];
    return 0;
}
