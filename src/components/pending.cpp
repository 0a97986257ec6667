#include "components/autoconnection/rules_dialogs.h"
#include "fundora/pending_call.h"

void diaRefreshAutoConnectionRules() { pendingCall("diaRefreshAutoConnectionRules"); }
void diaRefreshAutoDefaultRules() { pendingCall("diaRefreshAutoDefaultRules"); }
