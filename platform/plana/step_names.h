#pragma once

#include <string>

namespace drawings {

void NameNextStep(std::string name);  // of the open drawing: what undo and redo tell of it
std::string TakeStepName();           // the name that no step has got yet

}  // namespace drawings
