#pragma once

// What a dialog has applied beside its record (attribute_files.h) belongs to the model: the next one begins with the program's values.
//     [[maybe_unused]] static const bool isForgotten = diaForgetWithModel([] { applied = {}; });

bool diaForgetWithModel(void (*forget)());  // true
void diaForgetValuesOfModel();              // when it is closed
