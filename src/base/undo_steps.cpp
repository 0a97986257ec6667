#include "base/undo_steps.h"

#include "base/model_library.h"

void cmdCloseUndoStep() { models().CommitChanges(); }
