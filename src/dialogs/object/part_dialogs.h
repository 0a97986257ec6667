#pragma once

// Properties of new parts, as the commands that make them show them. Names of object dialogs; without one the usual one.

int dia_open_beam_dialog_for_command(const char* objectDialog);
int dia_open_column_dialog_for_command(const char* objectDialog);
int dia_open_plate_dialog_for_command(const char* objectDialog);  // "contourplate", "foldedplate", "concrete_slab"
int dia_open_crosssection_dialog();
int dia_open_twin_profile_dialog();
int dia_open_chamfer_dialog_for_command();  // of corners
int dia_chamfer_open_and_get();             // of edges
bool diaShowSurfacingDialog();
void diaRefreshChamferEndEnables();
void diaRefreshSurfacingDialogFields();
void diaSetPourPhaseEnables(int castUnitType);  // in the current dialog
