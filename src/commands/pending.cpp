#include "commands/kit/fenestra_interface.h"
#include "fundora/pending_call.h"

const char* kit_das_getstring(const char* key) { return pendingCall("kit_das_getstring"), das_getstring(key); }
int kit_dao_findobject(int parent, const char* cls, const char* name, int position) {
    return pendingCall("kit_dao_findobject"), dao_findobject(parent, cls, name, position);
}
fnk_error kit_dad_setcurrentdialog(const char* dialog) { return pendingCall("kit_dad_setcurrentdialog"), dad_setcurrentdialog(dialog); }
fnk_error kit_dad_displaydialog_direct(const char* dialog, const char* definition, void* record) {
    return pendingCall("kit_dad_displaydialog_direct"), dad_displaydialog(dialog, definition, record);
}
fnk_error kit_dad_deletedialog(const char* dialog) { return pendingCall("kit_dad_deletedialog"), dad_deletedialog(dialog); }
int kit_dad_getdialogstate(const char* dialog) { return pendingCall("kit_dad_getdialogstate"), dad_getdialogstate(dialog); }
fnk_error kit_dad_getfieldvalue(const char* field, void* value) {
    return pendingCall("kit_dad_getfieldvalue"), dad_getfieldvalue(field, value);
}
fnk_error kit_dad_setfieldvalue(const char* field, const void* value) {
    return pendingCall("kit_dad_setfieldvalue"), dad_setfieldvalue(field, value);
}
fnk_error kit_dad_setfieldvisible(const char* field, int visible) {
    return pendingCall("kit_dad_setfieldvisible"), dad_setfieldvisible(field, visible);
}
fnk_error kit_dad_setoptionmenuliststring(const char* field, const char* const* labels, const char* const* values, int count) {
    return pendingCall("kit_dad_setoptionmenuliststring"), dad_setoptionmenuliststring(field, nullptr, labels, values, count);
}
fnk_error kit_dam_enableaction(const char* action) { return pendingCall("kit_dam_enableaction"), dam_enableaction(action); }
fnk_error kit_dam_disableaction(const char* action) { return pendingCall("kit_dam_disableaction"), dam_disableaction(action); }
fnk_error kit_dam_setcheckvalue(const char* entry, int value) {
    return pendingCall("kit_dam_setcheckvalue"), dam_setcheckvalue(entry, value);
}
fnk_error kit_dad_displaydialog(const char* dialog, const char* definition, void* record) {
    return pendingCall("kit_dad_displaydialog"), dad_displaydialog(dialog, definition, record);
}
int kit_dad_displayquestiondialog(const char* title, const char* frame, const char* bitmap, const char* message, const char* button1,
                                  const char* button2, const char* button3, const char* button4, const char* button5, const char* button6) {
    return pendingCall("kit_dad_displayquestiondialog"),
           dad_displayquestiondialog(title, frame, bitmap, message, button1, button2, button3, button4, button5, button6);
}
fnk_error kit_daf_setframetitle(const char* frame, const char* title) {
    return pendingCall("kit_daf_setframetitle"), daf_setframetitle(frame, title);
}
fnk_error kit_daf_setstatusbartext(const char* frame, const char* field, const char* text) {
    return pendingCall("kit_daf_setstatusbartext"), daf_setstatusbartext(frame, field, text);
}
fnk_error kit_daf_refreshframe(const char* frame) { return pendingCall("kit_daf_refreshframe"), daf_refreshframe(frame); }
fnk_error kit_das_readail(const char* path, int (*check)(int, const char*)) {
    return pendingCall("kit_das_readail"), das_readail(path, check);
}
