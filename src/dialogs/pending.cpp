#include "dialogs/dialog_kit_helpers.h"
#include "dialogs/dialog_manager.h"
#include "dialogs/object_dialogs.h"
#include "fundora/pending_call.h"

char* diaSaveCurrentDialog() { return pendingCall("diaSaveCurrentDialog"), nullptr; }
bool diaRestoreCurrentDialog(char**) { return pendingCall("diaRestoreCurrentDialog"), false; }
bool diaGetFieldValues() { return pendingCall("diaGetFieldValues"), false; }
bool diaSetFieldValues() { return pendingCall("diaSetFieldValues"), false; }
bool diaDialogManager_c::IsDialogDisplayed(const DString_c&) { return pendingCall("diaDialogManager_c::IsDialogDisplayed"), false; }
bool diaDialogManager_c::SendCommand(const DString_c&, const DString_c&) { return pendingCall("diaDialogManager_c::SendCommand"), false; }
diaDialogManager_c* diaGetDialogManager() { return pendingCall("diaGetDialogManager"), nullptr; }
od_object_dialog_t** od_current_object_dialog() {
    static od_object_dialog_t* none;
    return pendingCall("od_current_object_dialog"), &none;
}
bool od_select_object_dialog_for_dialog(const char*) { return pendingCall("od_select_object_dialog_for_dialog"), false; }
int od_find_class_and_apply(int, od_object_dialog_t**) { return pendingCall("od_find_class_and_apply"), 0; }
int od_set_dialog_fieldvalues_by_class(int, od_object_dialog_t**) { return pendingCall("od_set_dialog_fieldvalues_by_class"), 0; }
bool od_is_attribute_unmarked(const char*, const char*) { return pendingCall("od_is_attribute_unmarked"), false; }
int od_set_attribute_mark(const char*, const char*) { return pendingCall("od_set_attribute_mark"), 0; }
