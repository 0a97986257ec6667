#pragma once

class diaDialogManager_c;

void diaRegisterDialogFactories(diaDialogManager_c*);  // which class serves which dialog
