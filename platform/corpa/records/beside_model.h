#pragma once

// While an editor is open, what it works on stands beside the model: the working copy of a component with all that it contains, or the beam
// that shows a cross section. It is drawn and can be selected; lists, numbers, drawings and files leave it out.

#include "corpa/records/object.h"

namespace productmodel {

void SetBesideModel(int id);  // 0: no editor is open
bool IsBesideModel(int id);
Ids_t ShownObjectIds(int type = DB_OBJECT);  // as Structural().ObjectIds, with what stands beside the model

}  // namespace productmodel
