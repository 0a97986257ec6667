#pragma once

// How far the active analysis model agrees with the building model and with its last calculation.

int vamStatusDialogShow();  // 0 shown and filled, else 8
void vamStatusDialogClose();
int diaAnalysisModelStatusCB(const char* dialog, const char* field, int reason, const char* command);  // "refresh": 0 when it is shown
