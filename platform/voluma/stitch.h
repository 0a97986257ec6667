#pragma once

// Faces that were computed one by one become one surface again. For the library's own sources.

#include "voluma/mesh.h"

namespace solids {

// Within `region`: points nearer than `within` become the first of them, edges are divided at the points that they pass as near, and each
// face loses what then runs there and back (strips without width). Only after that are its loops sorted into outlines and holes, so they
// may come in any order. A closed mesh stays closed. False when the loops of a face do not close; the mesh is then spoilt.
bool Stitch(Mesh_s&, const geometry::Extrema_c& region, double within);

// Edges that pass each other nearer than `within` get a corner there, which Stitch then makes a common one.
void MarkCrossings(Mesh_s&, double within);

}  // namespace solids
