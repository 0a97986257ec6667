#pragma once

int dia_screw_open_dialog();
int dia_welding_open_dialog();
bool dia_show_weld_numbering_dialog();

// Around attribute files
int dia_screw_refresh_after_load();
int dia_welding_restore_applied();  // from the record that files hold
int dia_welding_store_applied();
