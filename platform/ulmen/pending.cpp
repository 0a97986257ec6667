/*
 * Reports either display call to pendingCall by name and answers 0.
 */
#include "fundora/pending_call.h"
#include "ulmen/display.h"

int kitSetDisplayHandler(kitDisplayHandler_t) { return pendingCall("kitSetDisplayHandler"), 0; }
int kitDisplay(const char*, ...) { return pendingCall("kitDisplay"), 0; }
