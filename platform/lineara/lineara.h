#pragma once

// The 2-D graphics kit: keeps plane pictures (drawings, wire-frame views, previews, rubber bands), finds what lies under a point, and
// hands the same picture to a screen, a raster, a printer or a DXF file.
//
//   world     a plane, y up, with an overlay for cursors
//     group     origin and scale; one for each view of a drawing. Each world has a nameless first one at (0, 0)
//       segment   one for each object or piece: layer, class, pick id, visible, detectable
//         primitives   lines, arcs, fills, texts, symbols, bitmaps
//   window    a part of a world in a work area of some pixels
//
// Operations answer 0 when done, creations null when they failed, unless their comment says otherwise. Handles belong to the kit: one
// that it no longer knows is refused. Texts are UTF-8. Nothing is drawn on a screen by these calls: presenter.h does that.
// User-interface thread only.

#include "lineara/dwg.h"
#include "lineara/output.h"
#include "lineara/pick.h"
#include "lineara/presenter.h"
#include "lineara/primitives.h"
#include "lineara/segments.h"
#include "lineara/symbols.h"
#include "lineara/text.h"
#include "lineara/worlds.h"
