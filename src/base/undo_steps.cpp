#include "base/undo_steps.h"

#include <memory>

#include "corpa/records/crud.h"

void cmdCloseUndoStep() { std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Commit(); }
