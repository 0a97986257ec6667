#include "base/kit/callback.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fundora/pending_call.h"

// NC file settings and the NC files dialog
PENDING_CALLBACK(diaModifyValueBCB);
PENDING_CALLBACK(diaSetFieldSensitivityOnElementTableSelectedCB);
PENDING_CALLBACK(diaTableContentDoubleClickCB);
PENDING_CALLBACK(diaSelectedTableContentDoubleClickCB);

// NC header, pop-mark and scribing settings
PENDING_CALLBACK(diaAdvOptForPopMarksRadioButtonCB);
