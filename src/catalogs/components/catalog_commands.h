#pragma once

// Custom components in the catalog of components, which must be open. The texts are empty.

int catalogEditSelectedCustomComponent(const char* text);
int catalogShowExportDialog(const char* text);
int catalogShowImportDialog(const char* text);
