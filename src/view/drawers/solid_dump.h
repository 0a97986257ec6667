#pragma once

#include <set>
#include <string>

// Writes the solids of parts, bolts and surface treatments as text into model.zsol (model.sol with QZ_DO_NOT_COMPRESS_SOLID_DUMP) in the
// current folder: of all objects when the parameter holds "_all", else of the selected ones. The user is told when that fails. 0
int glExportSolidDump(const char* parameter);

std::set<int> glObjectsWithSolids(bool wholeModel);  // that are written for the whole model or for what is selected
bool glWriteSolidDump(const std::string& path, bool isCompressed, const std::set<int>& ids);  // a file that was there stays when it fails
