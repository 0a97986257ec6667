#pragma once

// What the dialog kit reads and writes in its registry passes here. Arguments as for das_initregistry.

int applRegistryReadOverride(const char* key, const char* name, int type, void* out, const void* standard);  // 1: answered here
int applRegistryWriteFilter(const char* key);                                                                // 1: don't store
int applResetOldToolbars();  // hides the toolbars of an older layout, once
