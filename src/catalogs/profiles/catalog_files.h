#pragma once

namespace catalogs {
class ProfileManager_i;
}

bool diaCatalogFileActionForKind2(catalogs::ProfileManager_i*, int kind);  // 1: saves the catalog into the model folder
