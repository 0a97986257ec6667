#include "base/kit/callback.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/nc/nc_profile_names.h"
#include "fabrication/nc/pop_marks.h"
#include "fabrication/nc/scribing.h"
#include "fundora/pending_call.h"

std::function<void(bool)> ncMakeFlatDesignationListener() {
    return pendingCall("ncMakeFlatDesignationListener"), [](bool) {};
}
int NcPopMarkPointsCallback(int, std::vector<Vector_c>&) { return pendingCall("NcPopMarkPointsCallback"), 0; }
int NcScribingLinesCallback(int, std::vector<Vector_c>&) { return pendingCall("NcScribingLinesCallback"), 0; }

// NC file settings and the NC files dialog
PENDING_CALLBACK(diaModifyValueBCB);
PENDING_CALLBACK(diaNCFilesTableCB);
PENDING_CALLBACK(diaEditNCFileSettingsCB);
PENDING_CALLBACK(diaAddNCFileSettingsCB);
PENDING_CALLBACK(diaEditNCFileSettingsActivateCB);
PENDING_CALLBACK(diaDeleteNCFileSettingsCB);
PENDING_CALLBACK(diaNcHeaderCB);
PENDING_CALLBACK(diaPopMarkCB);
PENDING_CALLBACK(diaScribingCB);
PENDING_CALLBACK(diaCreateNCFileCB);
PENDING_CALLBACK(diaSetDstvAndPeddimatSensitivityCB);
PENDING_CALLBACK(diaNCLocationBrowseCB);
PENDING_CALLBACK(diaSetDSTVListAndFilesSensitivityCB);
PENDING_CALLBACK(diaAddHoleSizeCB);
PENDING_CALLBACK(diaDeleteHoleSizeCB);
PENDING_CALLBACK(diaMoveItemUpBCB);
PENDING_CALLBACK(diaMoveItemDownBCB);
PENDING_CALLBACK(diaSetFieldSensitivityOnElementTableSelectedCB);
PENDING_CALLBACK(diaTableContentDoubleClickCB);
PENDING_CALLBACK(diaAddElementBCB);
PENDING_CALLBACK(diaRemoveElementsBCB);
PENDING_CALLBACK(diaSelectedTableContentDoubleClickCB);
PENDING_CALLBACK(diaMoveElementUpBCB);
PENDING_CALLBACK(diaMoveElementDownBCB);
PENDING_CALLBACK(diaCreateNCFileSettingsCB);

// NC header, pop-mark and scribing settings
PENDING_CALLBACK(diaAddPopMarkCB);
PENDING_CALLBACK(diaDeletePopMarkCB);
PENDING_CALLBACK(diaAdvOptForPopMarksCheckBoxCB);
PENDING_CALLBACK(diaAdvOptForPopMarksRadioButtonCB);
PENDING_CALLBACK(diaAddScribingCB);
PENDING_CALLBACK(diaDeleteScribingCB);
PENDING_CALLBACK(diaDefaultValuesCB);
PENDING_CALLBACK(diaMoveHeaderUpCB);
PENDING_CALLBACK(diaMoveHeaderDownCB);
bool NcResetPopMarkRules() { return pendingCall("NcResetPopMarkRules"), true; }
void NcResetScribingSettings() { pendingCall("NcResetScribingSettings"); }
int diaShowNcDialog() { return pendingCall("diaShowNcDialog"), 0; }
bool diaInitializeNcFileSettings() { return pendingCall("diaInitializeNcFileSettings"), false; }
bool diaInitializeNcHeaders() { return pendingCall("diaInitializeNcHeaders"), false; }
bool diaInitializePopMarks() { return pendingCall("diaInitializePopMarks"), false; }
bool diaInitializeScribings() { return pendingCall("diaInitializeScribings"), false; }
