#pragma once

#include <span>

int numRunNumbering(int full, std::span<const int> objects);  // none: the whole model
int numIsSavingBeforeNumbering();                             // the model is saved and opened again before it is numbered
