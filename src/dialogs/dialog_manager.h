#pragma once

#include "base/tools/dstring.h"

class diaDialogManager_c {
public:
    bool IsDialogDisplayed(const DString_c& dialog);                      // makes it the kit's current dialog when it is
    bool SendCommand(const DString_c& dialog, const DString_c& command);  // what the dialog answers; false unless it is displayed
};
bool diaCreateDialogManager();              // in place of an older one, whose dialogs end
diaDialogManager_c* diaGetDialogManager();  // null before start-up and after shutdown
bool diaShowDialogByName(const char* dialog);
bool diaCloseDialogByName(const char* dialog);
