#pragma once

// The tiles of a surface treatment as the views draw them.

#include <optional>

#include "corpa/records/part.h"
#include "view/dgl/solid_faces.h"

std::optional<dglTiles_t> dglGetTilesOf(const db_surface_s&);  // none: it has no tiles, or a pattern that nobody can draw
