#pragma once

// The part dialogs and their buttons. Apply keeps the values for new parts, Modify gives them to the selected parts, Get takes those of the
// first selected one.

struct dia_part_dialog_entry_t;

// Each shows its applied values. Names of object dialogs; without one the usual one. 1 shown
int dia_open_beam_dialog_for_command(const char* objectDialog);
int dia_open_column_dialog_for_command(const char* objectDialog);
int dia_open_plate_dialog_for_command(const char* objectDialog);  // "contourplate", "foldedplate", "concrete_slab"
int dia_open_crosssection_dialog();
int dia_open_twin_profile_dialog();
bool diaShowSurfacingDialog();
void diaRefreshSurfacingDialogFields();

// Of the current dialog, which is that of the row. 0 done; 1 a field is wrong, and the user was told.
int dia_part_dialog_apply(dia_part_dialog_entry_t&);
int dia_part_dialog_modify(dia_part_dialog_entry_t&);  // one step to undo
