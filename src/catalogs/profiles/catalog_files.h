#pragma once

// Saving the profile catalog, profdb.bin: in the model's folder, or in the folder that QZ_PROFDB names. That one also renews the model's
// own catalog, if it has one. True when all was written.

namespace catalogs {
class ProfileManager_i;
}

bool diaCatalogFileActionForKind2(catalogs::ProfileManager_i*, int kind);  // 1: the model's folder, 2: the other one
bool diaCatalogFileActionForKind4(catalogs::ProfileManager_i*, int kind);  // 4: the model's folder, 1: the other one
bool diaUseNewProfiles();             // into the model's folder and for good: a cancel goes back to this state. Parts show them
bool diaSaveProfilesToModelFolder();  // the same, and tells the user what fails
