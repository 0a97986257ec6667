#include "fundora/pending_call.h"
#include "misc/user_feedback.h"

bool uxpStartupStep() { return pendingCall("uxpStartupStep"), false; }
