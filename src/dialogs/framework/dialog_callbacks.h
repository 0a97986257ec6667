#pragma once

// The callbacks that bring the standard buttons and the events of fields to a dialog object (common_dialog.h).

int diaOkBCB(const char* dialog);      // 0 accepted and closed, 1 it stays
int diaCancelBCB(const char* dialog);  // these two: 1 when a dialog object was removed
int diaCloseBCB(const char* dialog);

// Offers to get something that is missing from the online content service; "": its first page. The kit's status.
int diaAskInstallFromDepotra(const char* title, const char* messageKey, const char* address, bool showAddress);
