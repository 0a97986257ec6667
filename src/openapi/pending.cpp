#include "fundora/pending_call.h"
#include "openapi/model/dialog_events.h"

int dotdiaNotifySetSettings() { return pendingCall("dotdiaNotifySetSettings"), 1; }
