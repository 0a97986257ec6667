/*
 * Import entry points that do no work: each passes its own name to pendingCall and returns 0,
 * whatever its argument.
 */
#include "exchange/exchange_formats.h"
#include "fundora/pending_call.h"

int initialize_import(int) { return pendingCall("initialize_import"), 0; }
int monorail_import(int) { return pendingCall("monorail_import"), 0; }
int stan3d_import(int) { return pendingCall("stan3d_import"), 0; }
int bus_import(int) { return pendingCall("bus_import"), 0; }
int column_data_import(int) { return pendingCall("column_data_import"), 0; }
