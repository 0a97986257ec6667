#pragma once

int dotdiaOpenPluginDialog(const char* dialog);
int dotdiaOpenDialogAndGet(const char* dialog);        // with the values of the selected object; 1
int dotdiaLoadPluginDialogValues(const char* dialog);  // what was applied in it, without showing it
