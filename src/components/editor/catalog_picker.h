#pragma once

// The component catalog, to choose one from. callback names who gets its number: "ACConnectionBrowserCB" diaACConnectionPicked,
// "RETURN_SELECTED_ELEMENT_FOR_AC" diaAutoConnectionSetPickedComponent.
int diaOpenComponentCatalogPicker(const char* callback);  // 0: not opened
