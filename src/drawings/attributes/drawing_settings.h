#pragma once

// Attribute files of drawing dialogs.

#include <string>

bool grLoadResource(const char* dialog, void* record, const char* file);
bool LoadAttributeFileInto(const char* dialog, void* record, const char* name);  // without the ending

bool RunAttributeConverter(const std::string& path);  // writes an old drawing setting anew, into the model's attributes. Always true
void grRegisterDrawingSettingUpgrade();               // old files are converted when they are read
