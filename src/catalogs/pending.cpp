#include "catalogs/components/element_catalog.h"
#include "fundora/pending_call.h"

int catalogShowElementCatalogDialog() { return pendingCall("catalogShowElementCatalogDialog"), 1; }
