#pragma once

// The list of drawings in the model. Only for the sources of this folder.

namespace model {

void dropLostFromDrawingList();  // it is no step to undo, so it may name what one has taken away

}  // namespace model
