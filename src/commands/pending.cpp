#include "commands/kit/fenestra_interface.h"
#include "fundora/pending_call.h"

const char* kit_das_getstring(const char* key) { return pendingCall("kit_das_getstring"), das_getstring(key); }
int kit_dao_findobject(int parent, const char* cls, const char* name, int position) {
    return pendingCall("kit_dao_findobject"), dao_findobject(parent, cls, name, position);
}
fnk_error kit_dad_setcurrentdialog(const char* dialog) { return pendingCall("kit_dad_setcurrentdialog"), dad_setcurrentdialog(dialog); }
