#include "fundora/pending_call.h"
#include "view/selection/selection_table.h"

void selt_init() { pendingCall("selt_init"); }
