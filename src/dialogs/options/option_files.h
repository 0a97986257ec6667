#pragma once

#include "dialogs/attributes/attribute_files.h"

void diaLoadStandardOptionsForModel(
    bool isForced);  // the options dialog's file "standard"; forced: also for a model with options of its own
int diaOptionSettingsLoad(const dia_attr_dialog_t&, const char* set);  // 0 unless the options dialog is displayed
int diaOptionSettingsSave(const dia_attr_dialog_t&, const char* set);
