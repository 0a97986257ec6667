#pragma once

// The component catalog, to choose one from. callback names who gets its number; "ACConnectionBrowserCB": diaACConnectionPicked.
int diaOpenComponentCatalogPicker(const char* callback);  // 0: not opened
