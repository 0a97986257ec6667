#include "drawings/output/plot_devices.h"
#include "fundora/pending_call.h"

void prdb_define_tables() { pendingCall("prdb_define_tables"); }
void prdb_create_tables() { pendingCall("prdb_create_tables"); }
