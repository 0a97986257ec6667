#include "dialogs/framework/dialog_factories.h"
#include "fundora/pending_call.h"

// Dialog classes

// Others
PENDING_CALLBACK(dia_named_view_cancel_cb);

// Property dialogs filled from their objects
int dia_set_dialog_from_point(int) { return pendingCall("dia_set_dialog_from_point"), 0; }

// Snap toolbar and snap settings
PENDING_CALLBACK(qz_pick_types_okCB);

int diaShowPickTypesDialog() { return pendingCall("diaShowPickTypesDialog"), 0; }

int dia_select_component_cb(const char*, const char*, const char*) { return pendingCall("dia_select_component_cb"), 0; }
PENDING_DIALOG(diaProfileImportConfirmation_ci);
