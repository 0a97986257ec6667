/*
 * Holds the flag in memory; a value other than 0 or 1 is reported but stored all the same.
 */
#include "dialogs/questions/cancel_dialog.h"

#include "fundora/log.h"

namespace {
int isAllowed = 1;
}

int diaGetCancelDialogAllowed() { return isAllowed; }

int diaSetCancelDialogAllowed(int value) {
    if (value != 0 && value != 1) mainReportAssert("Value == 0 || Value == 1", "dia_canceldialog", __LINE__);
    return isAllowed = value;
}
