#pragma once

// The popup menu of the views, made for what is selected.

int gr_update_selection_dependent_commands(int force);  // chooses it, and enables the commands that show properties. 1
const char* gr_get_model_popup_menu_name();
const char* gr_get_drawing_popup_menu_name();
void grdrAttachModePopup();  // to the drawing's window
