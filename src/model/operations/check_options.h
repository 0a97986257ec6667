#pragma once

// The check marks of the menus. The dialog kit keeps their values; these operations make a value work. An unknown entry does nothing.

int ApplyCheckOption(const char* item, int showStatus, int byUser);  // mouse, selection and pours; only the user is asked. 1
int ApplyViewCheckItem(const char* item);                            // what is displayed, and how. 1
void ShowCheckOptionStatus(const char* item, bool isTicked);         // "Smart select is on"
void SetPoursAndPourBreaksDisplay(bool on);

void UpdateAdaptivityCheckOptions();  // ticks what the selected bars, surfaces or components have in common
