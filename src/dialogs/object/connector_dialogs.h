#pragma once

int dia_screw_open_dialog();
int dia_welding_open_dialog();
bool dia_show_weld_numbering_dialog();

// Around attribute files
int diaRefreshBoltDialogLists();
int diaCopyWeldAttributesToDialog();  // from the record that files hold
int diaCopyWeldAttributesFromDialog();
