#pragma once

int diaSetupMainWorkArea(const char* popupMenu);  // "main_world", with a popup menu; null: "debug_menu". 0
bool diaPourRepresentation();                     // the current view shows concrete as it is poured, or no longer
