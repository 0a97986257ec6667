#include "base/kit/callback.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fundora/pending_call.h"

// Prompts for the elements of hard stamps. The shipped dialog edits them in its table.
PENDING_CALLBACK(diaModifyValueBCB);
PENDING_CALLBACK(diaSetFieldSensitivityOnElementTableSelectedCB);
PENDING_CALLBACK(diaTableContentDoubleClickCB);
PENDING_CALLBACK(diaSelectedTableContentDoubleClickCB);
