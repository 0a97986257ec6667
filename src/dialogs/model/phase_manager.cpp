#include "dialogs/model/phase_manager.h"

#include "dialogs/framework/dialog_manager.h"

int diaShowPhaseManager() { return diaShowDialogByName("diaPhaseManager"), 1; }
