#pragma once

// The kit dialogs of the current object dialog on the screen. od_open_object_dialog of dialog_classes.h opens them.

#include <string>

int od_display_object_kit_dialog(const std::string& kitDialog, int subDialog);  // with its title; 1 for the main one of a numbered object
void od_raise_object_kit_dialog(const std::string& kitDialog);  // with OK and Apply, which the rules of connections switch off
void od_close_object_kit_dialogs();                             // of the dialog object last shown
void od_refresh_get_menu();                                     // the saved settings, in the current kit dialog
