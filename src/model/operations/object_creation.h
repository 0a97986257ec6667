#pragma once

#include <string>

#include "corpa/store/record.h"

int ApplyCreationDialog(model::store::Record_s& object, const std::string& dialog);  // its user attributes, to a new object
void ApplyCommonObjectDialog(int id, int selectionType);                             // the same for reference models, bars and planes
