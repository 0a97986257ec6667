/*
 * Answers 1 from application_init after passing the name to pendingCall.
 */
#include "fundora/pending_call.h"

extern "C" __attribute__((visibility("default"))) int application_init(int, char**) { return pendingCall("application_init"), 1; }
