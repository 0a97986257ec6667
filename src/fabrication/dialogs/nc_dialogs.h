#pragma once

int diaShowNcDialog();

// After a set of the dialog was loaded
bool diaInitializeNcFileSettings();
bool diaInitializeNcHeaders();
bool diaInitializePopMarks();
bool diaInitializeScribings();
