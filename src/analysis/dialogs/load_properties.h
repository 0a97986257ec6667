#pragma once

// Properties of loads. False or 0: the dialog was not shown.

bool diaDisplayPointLoadDialog();
bool diaDisplayLineLoadDialog();
bool diaDisplayAreaLoadDialog();
bool diaDisplayUniformLoadDialog();
bool diaDisplayTemperatureLoadDialog();
int diaDisplayLoadDialogForType(const char* type);  // "loadm_pointload"
int diaDisplayLoadMLoadGroupDialog();
int diaOpenCombinationsDialog();  // 8: not shown, others 0
