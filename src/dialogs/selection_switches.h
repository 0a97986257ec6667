#pragma once

// The toggles that say what the user can pick, packed into masks.

int diaGetSelectionSwitchMask();
bool diaSetSelectionSwitchMask(int mask);
int diaGetAnalysisSwitchMask();
bool diaSetAnalysisSwitchMask(int mask);
