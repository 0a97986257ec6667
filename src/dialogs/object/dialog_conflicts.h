#pragma once

// Attributes that objects.inp defines in another way than the open model does.

int diaCreateObjectDialogConflicts();   // begins to collect them; 1
int diaDeleteObjectDialogConflicts();   // 1
int diaDiagnoseAttributeDefinitions();  // lets the user compare them
