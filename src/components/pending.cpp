#include "base/kit/callback.h"
#include "components/autoconnection/rules_dialogs.h"
#include "components/autoconnection/settings_dialogs.h"
#include "components/editor/catalog_picker.h"
#include "components/editor/component_dialog_files.h"
#include "components/editor/component_names.h"
#include "components/editor/component_versions.h"
#include "components/editor/creation_settings.h"
#include "components/editor/custom_object_wizard.h"
#include "components/editor/editor_dialogs.h"
#include "components/editor/save_component.h"
#include "components/master/import_check.h"
#include "fundora/pending_call.h"

void diaRefreshAutoConnectionRules() { pendingCall("diaRefreshAutoConnectionRules"); }
void diaRefreshAutoDefaultRules() { pendingCall("diaRefreshAutoDefaultRules"); }

// Others
PENDING_CALLBACK(help_CB);

// Rule tree views and their editing commands
PENDING_CALLBACK(diaSelectNoConnectionCB);
PENDING_CALLBACK(diaAutoConnectionSetupTreeCB);
PENDING_CALLBACK(diaTreeSelectACB);

// Automatic connection and defaults setup dialogs
PENDING_CALLBACK(diaChangeAutoconnectionStructCB);
PENDING_CALLBACK(diaApplyAutoconnectionSetupCB);
PENDING_CALLBACK(diaCloseAutoConnectionRulesDialogCB);
PENDING_CALLBACK(diaChangeZoveVurazoruStructCB);
PENDING_CALLBACK(diaApplyZoveVurazoruSetupCB);
PENDING_CALLBACK(diaCloseZoveVurazoruRulesDialogCB);
PENDING_CALLBACK(diaDisplaySelectedADRootCB);

// Rules dialogs
PENDING_CALLBACK(diaAutoConnectionRulesAddCB);
PENDING_CALLBACK(diaAutoConnectionRulesAddActivCB);
PENDING_CALLBACK(diaAutoConnectionRulesDeleteCB);
PENDING_CALLBACK(diaAutoConnectionRulesOKCB);

int diaShowAutoConnectionSetupDialog() { return pendingCall("diaShowAutoConnectionSetupDialog"), 0; }
int diaShowZoveVurazoruSetupDialog() { return pendingCall("diaShowZoveVurazoruSetupDialog"), 0; }
int smImportModelCheck(int&) { return pendingCall("smImportModelCheck"), 0; }
