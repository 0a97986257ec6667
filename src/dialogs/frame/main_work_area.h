#pragma once

int diaSetupMainWorkArea(const char* popupMenu);  // "main_world", with a popup menu; null: "debug_menu". 0
void diaApplyDrawingFrames();                     // hands the values of their dialog to the drawing library
