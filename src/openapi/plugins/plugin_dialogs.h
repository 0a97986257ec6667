#pragma once

int dotdiaOpenPluginDialog(const char* dialog);
int dotdiaLoadPluginDialogValues(const char* dialog);  // what was applied in it, without showing it
