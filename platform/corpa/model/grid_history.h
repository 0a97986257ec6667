#pragma once

// How the grids were at each save before which they had changed. So the import of a copy tells what each side has done to them since both
// were one model. Only for the sources of this folder.

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "corpa/records/grid.h"
#include "corpa/store/store.h"

namespace model {

struct GridState_s {  // with the identifiers of the model that it comes from
    store::Guid_s guid;
    db_grid_s grid;
    std::vector<std::pair<store::Guid_s, db_plane_s>> planes;
};
using GridStates_t = std::vector<GridState_s>;

GridStates_t GridsIn(const store::Store_c&);
std::optional<GridStates_t> GridsThen(const store::Store_c&, int stamp);  // as a file had them that was saved then; none: nobody knows

void beginGridHistory();    // of a model that has none: with what was loaded
std::string gridHistory();  // with the grids as they are now
constexpr const char* gridBlock = "grids";

}  // namespace model
