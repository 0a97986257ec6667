#pragma once

// The tiles of a surface treatment, from its pattern: "Running bond;tile_length=240;tile_height=71;joint_width=10;…"

#include <optional>

#include "corpa/records/part.h"
#include "view/dgl/solid_faces.h"

std::optional<dglTiles_t> dglGetTilesOf(const db_surface_s&);  // none: it has no tiles, or a pattern that nobody can draw
