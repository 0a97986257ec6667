#pragma once

int dia_browse_reference_file(int which);   // 1: for the older dialog
int dia_subdivide_reference_model(int id);  // 0: the selected one; 1 done
int diaShowReferenceObjectOld();
