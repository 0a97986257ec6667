#pragma once

// Dialogs docked to the main frame. The registry and the menu entry of the bar's name remember whether it is shown.

bool diaShowDialogBar(const char* bar, const char* definition, void* record);
bool diaHideDialogBar(const char* bar);
bool diaForgetDialogBar(const char* bar);  // the user has closed it: only remembers that
