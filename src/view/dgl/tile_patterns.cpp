/*
 * Turns the tiles of a surface treatment into coloured rectangles: the first covers the whole
 * pattern in the joint colour and the tiles come after it, so the gaps between them are left as
 * joints.
 */
#include "view/dgl/tile_patterns.h"

#include "corpa/objects/tiles.h"

std::optional<dglTiles_t> dglGetTilesOf(const db_surface_s& surface) {
    const auto laid = model::objects::TilesOf(surface);
    if (!laid) return {};
    // Splits a packed colour from its third byte down: 0x102030 gives 16, 32 and 48.
    const auto partsOf = [](int colour) { return std::array<int, 3>{colour >> 16 & 255, colour >> 8 & 255, colour & 255}; };
    dglTiles_t tiles{laid->width, laid->height, {{{0, 0, laid->width, laid->height}, partsOf(laid->jointColour)}},
                     laid->x,     laid->y,      laid->rotation};
    for (const auto& tile : laid->tiles) tiles.entries.push_back({{tile.x, tile.y, tile.width, tile.height}, partsOf(laid->tileColour)});
    return tiles;
}
