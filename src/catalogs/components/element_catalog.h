#pragma once

int catalogShowElementCatalogDialog();  // 1
