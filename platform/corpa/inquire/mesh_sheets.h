#pragma once

// How many sheets of the catalog meshes take when they are laid and cut.

#include <utility>
#include <vector>

#include "corpa/records/rebar.h"

namespace catalogs {
struct Mesh_s;
}

namespace model {

std::pair<double, double> MeshSize(const db_rebar_s& mesh);  // of a rectangle as given, else that from which it is cut
int CountMeshPieces(const db_rebar_s& mesh);                 // that openings leave of it, loose wires beside them not counted
double MeshArea(const db_rebar_s& mesh);                     // without the openings that cut it
const ::catalogs::Mesh_s* SheetOf(const db_rebar_s& mesh);   // null: the catalog has none

// For each mesh, the sheets that are begun for it. They are laid in strips, each over two spaces of the next one, and every piece is cut
// whole from one sheet: a new one, or what is left of one of these, if that is large enough.
std::vector<int> CountSheets(const Ids_t& meshes);

}  // namespace model
