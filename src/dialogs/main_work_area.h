#pragma once

int diaSetupMainWorkArea(const char* popupMenu);  // "main_world", with a popup menu; null: "debug_menu". 0
