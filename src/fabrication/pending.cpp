#include "base/kit/callback.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/nc/scribing.h"
#include "fundora/pending_call.h"

int NcScribingLinesCallback(int, std::vector<Vector_c>&) { return pendingCall("NcScribingLinesCallback"), 0; }

// NC file settings and the NC files dialog
PENDING_CALLBACK(diaModifyValueBCB);
PENDING_CALLBACK(diaScribingCB);
PENDING_CALLBACK(diaSetFieldSensitivityOnElementTableSelectedCB);
PENDING_CALLBACK(diaTableContentDoubleClickCB);
PENDING_CALLBACK(diaAddElementBCB);
PENDING_CALLBACK(diaRemoveElementsBCB);
PENDING_CALLBACK(diaSelectedTableContentDoubleClickCB);
PENDING_CALLBACK(diaMoveElementUpBCB);
PENDING_CALLBACK(diaMoveElementDownBCB);

// NC header, pop-mark and scribing settings
PENDING_CALLBACK(diaAdvOptForPopMarksRadioButtonCB);
PENDING_CALLBACK(diaAddScribingCB);
PENDING_CALLBACK(diaDeleteScribingCB);
void NcResetScribingSettings() { pendingCall("NcResetScribingSettings"); }
bool diaInitializeScribings() { return pendingCall("diaInitializeScribings"), false; }
