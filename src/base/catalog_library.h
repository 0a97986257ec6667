#pragma once

#include "indexa/catalogs.h"

// What the catalogs of the open model hold; null while none is loaded.
inline catalogs::ProfileManager_i* profiles() { return catalogs::ProfileCatalogs_i::Get()->GetProfileManager(); }
inline mdbMaterialManager_i* materials() { return catalogs::MaterialCatalog_i::Get()->GetMaterialManager(); }
