#pragma once

// The tiles of a surface treatment, from its pattern: "Running bond;tile_length=240;tile_height=71;joint_width=10;…"

#include <optional>
#include <vector>

#include "corpa/records/part.h"

namespace model::objects {

struct Tiles_s {  // a cell that repeats on the surface, in millimetres
    struct Tile_s {
        double x, y, width, height;
    };
    double width = 0, height = 0;
    std::vector<Tile_s> tiles{};          // what sticks out of the cell comes in again on the other side
    double joint = 0;                     // between two of them
    int tileColour = 0, jointColour = 0;  // red, green and blue in one number
    double x = 0, y = 0, rotation = 0;    // where it starts from the object's origin; degrees
};
std::optional<Tiles_s> TilesOf(const db_surface_s&);  // none: it has no tiles, or a pattern that nobody can draw

}  // namespace model::objects
