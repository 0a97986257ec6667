#include "fundora/pending_call.h"
#include "reports/content/profile_names.h"

void tplSetProfileNameDesignationMode(int) { pendingCall("tplSetProfileNameDesignationMode"); }
void tplSetProfileNameDecimals(int) { pendingCall("tplSetProfileNameDecimals"); }
void tplSetImperialProfileNameDecimals(int) { pendingCall("tplSetImperialProfileNameDecimals"); }
