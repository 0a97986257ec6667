#pragma once

#include <string>

// The catalog as the model has it: a file of its own in the model folder.
std::string diaMaterialCatalogPath();
void diaReportMaterialSaveError(int result);  // of mdbMaterialManager_i::SaveDatabase; 0 tells nothing
