#pragma once

// Fields that the dialogs of options and preferences share. They are those of the current dialog.

int diaFillBoltStandardMenu();                      // "sp_standard"; 1
int diaFillBoltSizeMenu();                          // "sp_size", by the chosen standard; 0 when that can't be read
int diaSetBoltSizeField();                          // from QZ_BOLT_SIZE; 1
int diaSetBoltStandardField(const char* standard);  // with both menus and the size; 0 when a step fails

// The kit's status; 12 refused.
int diaFormatProjectNorthValueCB(const char* dialog, const char* field);  // into 0 … 360
int diaFormatSkewLimitValueCB(const char* dialog, const char* field);     // 0 … 90, and that of beams never above that of columns

bool diaGetDirectModificationSwitch();
void diaSetDirectModificationSwitch(bool);  // in menu, toolbar and options
