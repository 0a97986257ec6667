#pragma once

#include "dialogs/attributes/attribute_files.h"

// The settings of the options dialog as one named file, NAME.opt: all lines of its four records (option_records.h).

bool SaveOptionFile(const char* name);                                // of the model. After a failure the user's answer
bool diaReadOptionFile(const char* name, bool mayBeMissing = false);  // into the records and the open dialog. One that isn't whole changes
                                                                      // nothing, and the user is told
void diaLoadStandardOptionsForModel(bool isForced);  // "standard", if there is one; forced: also for a model with options of its own
int diaOptionSettingsLoad(const dia_attr_dialog_t&, const char* set);  // 0 unless the options dialog is displayed
int diaOptionSettingsSave(const dia_attr_dialog_t&, const char* set);
