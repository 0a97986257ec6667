#pragma once

void OpenDialogOfPluginObject(int id);  // with its values

// Between the dialog of a drawing plug-in and those of the selected objects that it has made. Both answer true.

bool GetPluginDialogValuesFromSelection(const char* dialog);  // from the first one
bool ApplyPluginDialogValuesToSelection(const char* dialog);
