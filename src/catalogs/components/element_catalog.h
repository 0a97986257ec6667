#pragma once

int catalogShowElementCatalogDialog();     // 1
bool catalogRefreshComponentCatalog();     // after components have changed
void catalogShowPublishInCatalogDialog();  // for the selected component
