#include "components/autoconnection/rules_dialogs.h"
#include "components/commands/imperial_input.h"
#include "components/inp/icon_menu.h"
#include "components/rpc/rpclib.h"
#include "fundora/pending_call.h"

void diaRefreshAutoConnectionRules() { pendingCall("diaRefreshAutoConnectionRules"); }
void diaRefreshAutoDefaultRules() { pendingCall("diaRefreshAutoDefaultRules"); }
int rpc_CloseAllConnections() { return pendingCall("rpc_CloseAllConnections"), 0; }
int defFillComponentIconMenu() { return pendingCall("defFillComponentIconMenu"), 0; }
void ucmdSetImperialInput(bool) { pendingCall("ucmdSetImperialInput"); }
