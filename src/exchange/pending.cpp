#include "exchange/exchange_macros.h"
#include "fundora/pending_call.h"

int user_macro_4(const component::qz_macro_t&) { return pendingCall("user_macro_4"), 0; }
int user_macro_5(const component::qz_macro_t&) { return pendingCall("user_macro_5"), 0; }
int macro_7(const component::qz_macro_t&) { return pendingCall("macro_7"), 0; }
int macro_8(const component::qz_macro_t&) { return pendingCall("macro_8"), 0; }
void qz_begin_macro_run() { pendingCall("qz_begin_macro_run"); }
