#include "clashcheck/clash_worker.h"
#include "fundora/pending_call.h"

int clashStopWorker() { return pendingCall("clashStopWorker"), 0; }
