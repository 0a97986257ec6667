#pragma once

// Pictures of tiles, for textures that no file holds. Their name says all:
//
//     "tlsObject 2-" and for each of the two, one over the other, x, y, width, height, angle and radius ("%f-") and red, green and blue
//     ("%d-"); then the width and height of the whole, which repeats in both directions.
//
// Lengths are of one unit, angles in degrees about the tile's corner, and nothing is below 0.

#include <string_view>

#include "pixela/raster.h"

namespace lumora {
ras_image_s* MakeTiles(std::string_view name);  // null: it names no tiles
}
